// A document that has no pages yet: what stands on them, and their size.
#pragma once

#include "layout/elements/Paragraph.h"

namespace qox::Layout {

struct PageFormat {
  Unit width = 24480, height = 31680;
  Sides<Unit> margins{{2880, 2880, 2880, 2880}};
};

class Section final : public ContentNode {
public:
  static constexpr Kind kKind = Kind::section;
  Section() : ContentNode(kKind) {}
};

struct FlowDocument {
  FlowDocument() { style->Set<&ResolvedFormat::size>(ToUnits({11})); }

  PageFormat page;
  std::shared_ptr<Style> style = std::make_shared<Style>();  // of new paragraphs
  Section body;
};

}  // namespace qox::Layout

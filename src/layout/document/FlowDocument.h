// A document that has no pages yet: what stands on them, and their size.
#pragma once

#include "layout/elements/Paragraph.h"

namespace qox::Layout {

struct PageFormat {
  Unit width = 24480, height = 31680;
  Sides<Unit> margins{{2880, 2880, 2880, 2880}};
};

// Begins on a new page. Paragraphs stand here.
class Section final : public ContentNode {
public:
  static constexpr Kind kKind = Kind::section;
  explicit Section(const PageFormat& format = {}) : ContentNode(kKind), page(format) {}

  PageFormat page;
};

struct FlowDocument {
  struct Sections final : ContentNode {
    Sections() : ContentNode(Kind::document) {}
  };

  FlowDocument() {
    style->Set<&ResolvedFormat::size>(ToUnits({11}));
    sections.Add<Section>();
  }
  Section& GetBody() { return *As<Section>(sections.Last()); }  // where the document is written on

  std::shared_ptr<Style> style = std::make_shared<Style>();  // of new paragraphs
  Sections sections;                                         // one at least
};

}  // namespace qox::Layout

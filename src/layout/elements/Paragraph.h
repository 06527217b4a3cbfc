// Paragraphs and the text in them.
#pragma once

#include <string>

#include "layout/model/LayoutElement.h"
#include "layout/styles/ListStyle.h"
#include "layout/values/Rare.h"

namespace qox::Layout {

class TextRun final : public Element {
public:
  static constexpr Kind kKind = Kind::text_run;
  TextRun(std::string utf8, std::shared_ptr<Style> given_style)
      : Element(kKind), text(std::move(utf8)), style(std::move(given_style)) {}

  std::string text;
  std::shared_ptr<Style> style;  // never null
};

// What programs may look for in the logical structure: a part of the text that has a name.
struct NamedPart {
  std::string id, name;
};

class Paragraph final : public ContentNode {
public:
  static constexpr Kind kKind = Kind::paragraph;
  explicit Paragraph(std::shared_ptr<Style> given_style) : ContentNode(kKind), style(std::move(given_style)) {}

  std::shared_ptr<Style> style;  // never null
  Rare<ListItem> item;           // of a list
  Rare<NamedPart> part;          // that it belongs to
};

}  // namespace qox::Layout

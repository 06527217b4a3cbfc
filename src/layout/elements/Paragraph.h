// Paragraphs and the text in them.
#pragma once

#include <string>

#include "layout/model/LayoutElement.h"
#include "layout/styles/ResolvedFormat.h"

namespace qox::Layout {

class TextRun final : public Element {
public:
  static constexpr Kind kKind = Kind::text_run;
  // Without a format, the text has the one of its paragraph.
  explicit TextRun(std::string utf8, std::shared_ptr<ResolvedFormat> own_format = nullptr)
      : Element(kKind), text(std::move(utf8)), format(std::move(own_format)) {}

  std::string text;
  std::shared_ptr<ResolvedFormat> format;
};

class Paragraph final : public ContentNode {
public:
  static constexpr Kind kKind = Kind::paragraph;
  explicit Paragraph(std::shared_ptr<ResolvedParagraph> given_format)
      : ContentNode(kKind), format(std::move(given_format)) {}

  std::shared_ptr<ResolvedParagraph> format;  // never null
};

}  // namespace qox::Layout

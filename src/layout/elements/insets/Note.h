// A footnote: what it says stands at the bottom of the page, its number in the line that it is a child of.
#pragma once

#include "layout/model/LayoutElement.h"
#include "layout/styles/Style.h"

namespace qox::Layout {

class Note final : public ContentNode {
public:
  static constexpr Kind kKind = Kind::note;
  explicit Note(std::shared_ptr<Style> number_style) : ContentNode(kKind), style(std::move(number_style)) {}

  std::shared_ptr<Style> style;  // of its number in the line; never null
  std::string mark;              // instead of a number; then it isn't counted
};

}  // namespace qox::Layout

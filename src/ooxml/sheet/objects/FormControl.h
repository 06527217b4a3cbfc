// Controls of forms on sheets. Their drawing tells their text and their place; what they are and whether they are
// checked stands in a part of its own.
#pragma once

#include "layout/elements/insets/Canvas.h"
#include "ooxml/drawing/objects/DrawingObject.h"
#include "ooxml/formula/SheetFormula.h"

namespace qox::Sheets {

struct FormControl {
  enum class Kind : uint8_t { other, check_box, radio, list, label, group };

  Kind kind = Kind::other;
  bool is_checked = false;
  StringRef items = {};   // the cells that a list shows
  uint32_t selected = 0;  // of them, from 1; 0: none
};

std::optional<FormControl> ReadControl(const XML::Node& control, const opc::Part& sheet);  // x:control

// Leaves room for the mark in front of the text.
void MakeRoom(const FormControl& control, OOXML::DrawingObject& drawing, Layout::Area place);
// The mark, or what is selected in a list: `values` are those of its cells.
void DrawState(const FormControl& control, const std::vector<Calc::Scalar>& values, Layout::Area place,
               const std::shared_ptr<Layout::Style>& style, Layout::Canvas& into);

}  // namespace qox::Sheets

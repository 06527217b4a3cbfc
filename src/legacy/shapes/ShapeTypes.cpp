/*
 * Looks up the outline of an old shape by its code and writes it as a VML shape type. The table is
 * read once from built-in text, on the first lookup, and then serves each later one. FindShapeType
 * gives a pointer into that table, which stays valid until the program ends. AddShapeType turns
 * the row it gets into nodes, and a code without a row adds nothing to the tree.
 */
#include "legacy/shapes/ShapeTypes.h"

#include <algorithm>

#include "base/core/BuiltinData.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/v.h"

namespace qox::Legacy {

namespace {

namespace v = XML::v;

// Rows keep the order of the text, so that text must be sorted by code for the binary search in
// FindShapeType. A line with fewer than five columns or without a number in front is skipped.
std::vector<ShapeType> ReadTable() {
  std::vector<ShapeType> types;
  for (const StringRef line : BuiltinOldShapes().Split('\n')) {
    std::vector<StringRef> columns = line.Split('\t');  // code, name, then those of a type
    uint32_t code = 0;
    if (columns.size() < 5 || !columns[0].ParseUInt32(&code)) continue;
    // Without this a row of five columns would have no columns[5] to read; now its formulas are
    // empty.
    columns.resize(6);  // most types have no formulas
    types.push_back({static_cast<uint16_t>(code), columns[2], columns[3], columns[4], columns[5]});
  }
  return types;
}

bool HasRoundCorners(uint16_t code) {
  constexpr uint16_t kRound[] = {e_shape_round_rectangle, e_shape_ellipse, 116, 120};
  return std::ranges::find(kRound, code) != std::end(kRound);
}

// Octagon, cross, cube, bevel, scrolls, pairs of brackets and braces: their corners keep their form in long shapes.
bool IsStretchedInTheMiddle(uint16_t code) {
  constexpr uint16_t kStretched[] = {10, 11, 16, 84, 97, 98, 185, 186};
  return std::ranges::find(kStretched, code) != std::end(kStretched);
}

}  // namespace

const ShapeType* FindShapeType(uint16_t code) {
  static const std::vector<ShapeType> types = ReadTable();
  // Gives the first row whose code isn't below the wanted one, so the code must still be compared:
  // a gap in the table leads to the next higher row.
  const auto found = std::ranges::lower_bound(types, code, {}, &ShapeType::code);
  return found != types.end() && found->code == code ? &*found : nullptr;
}

std::string GetShapeTypeId(uint16_t code) { return "_x0000_t" + std::to_string(code); }

const XML::Node* AddShapeType(XML::Tree& tree, const XML::Node& parent, uint16_t code) {
  const ShapeType* type = FindShapeType(code);
  if (!type) return nullptr;
  const XML::Node& shape = tree.Insert(parent, v::el::shapetype);
  tree.Set(shape, v::Shapetype::id, GetShapeTypeId(code));
  tree.Set(shape, v::Shapetype::coordsize, "21600,21600");
  tree.Set(shape, v::Shapetype::o_spt, code);
  if (!type->adjust_values.empty()) tree.Set(shape, v::Shapetype::adj, type->adjust_values);
  tree.Set(shape, v::Shapetype::path, type->path);
  const XML::Node& stroke = tree.Insert(shape, v::el::stroke);
  tree.Set(stroke, v::Stroke::joinstyle, HasRoundCorners(code) ? XML::tok::round : XML::tok::miter);
  if (!type->formulas.empty()) {
    const XML::Node& formulas = tree.Insert(shape, v::el::formulas);
    for (const StringRef formula : type->formulas.Split(';'))
      tree.Set(tree.Insert(formulas, v::el::f), v::F::eqn, formula);
  }
  const XML::Node& path = tree.Insert(shape, v::el::path);
  if (!type->text_boxes.empty()) tree.Set(path, v::Path::textboxrect, type->text_boxes);
  if (IsStretchedInTheMiddle(code)) tree.Set(path, v::Path::limo, "10800,10800");
  if (type->IsWordArt()) {
    SetVmlFlag(tree, path, v::Path::textpathok, true);
    const XML::Node& text = tree.Insert(shape, v::el::textpath);
    SetVmlFlag(tree, text, v::TextPath::on, true);
    SetVmlFlag(tree, text, v::TextPath::fitshape, true);
  }
  return &shape;
}

}  // namespace qox::Legacy

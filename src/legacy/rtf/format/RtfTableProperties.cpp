/*
 * Turns RTF table, row and cell formats into WordprocessingML property nodes. Each public function
 * inserts one properties node under the given parent and fills it from its format; table and row
 * share the helpers for spacing and alignment. Most lengths count only if their companion unit
 * field says twips. Enumerated values lie in the format as token codes and are cast back on the
 * way out. Children of tblPr and tcPr are added in schema sequence, so a new one belongs at its
 * own place, not at the end.
 */
#include "legacy/rtf/format/RtfTableProperties.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "legacy/parts/WordNodes.h"
#include "legacy/rtf/format/RtfProperties.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;
namespace tok = XML::tok;
using rtf::Cell, rtf::Row;
using XML::Name;
using XML::Node;

enum Unit : int32_t { e_unit_fiftieths = 2, e_unit_twips = 3 };

XML::Token AsToken(int32_t value) { return static_cast<XML::Token>(value); }

// A length whose unit is not twips counts as 0, so 50 with unit 2 gives 0 and is not mistaken for
// 50 twips.
template <class Field>
int32_t GetTwips(const RtfFormat<Field>& format, Field length, Field unit) {
  return format.Get(unit) == e_unit_twips ? format.Get(length) : 0;
}

void PutWidth(XML::Tree& tree, const Node& parent, Name element, int32_t width, XML::Token unit = tok::dxa) {
  const Node& node = tree.Put(parent, element);
  SetNumber(tree, node, w::TblWidth::w.name, width);
  SetToken(tree, node, w::TblWidth::type.name, unit);
}

// Whether one was written. Without a width only those count that say there is none.
template <class Field>
void PutBorders(XML::Tree& tree, const Node& parent, Name all, const RtfHeader& header, const RtfFormat<Field>& format,
                std::initializer_list<std::pair<Field, Name>> sides) {
  for (const auto& [side, element] : sides) {
    // The width field lies e_border_width places after the side's own field, so reordering the
    // field enum breaks this without a compile error.
    const auto width = static_cast<Field>(static_cast<size_t>(side) + e_border_width);
    const int32_t kind = format.Get(side);
    const bool is_thin = !format.Has(width) && kind != kUnstatedBorder;  // as thin as lines get
    // A stated width of 0 drops the border, except for nil, which has to be written to say there
    // is no line. Gather is called only here, so no container is asked for unless a side
    // qualifies.
    if (format.Has(side) && (is_thin || format.Get(width) != 0 || AsToken(kind) == tok::nil))
      PutRtfBorder(tree, Gather(tree, parent, all), element, header, format, side);
  }
}

void PutRowSpacing(XML::Tree& tree, const Node& properties, const RtfRowFormat& format) {
  // One spacing has to serve all four sides, so the largest wins: 20, 0, 45 and 0 twips give 45.
  const int32_t space = std::max({GetTwips(format, Row::space_top, Row::space_top_unit),
                                  GetTwips(format, Row::space_left, Row::space_left_unit),
                                  GetTwips(format, Row::space_bottom, Row::space_bottom_unit),
                                  GetTwips(format, Row::space_right, Row::space_right_unit)});
  if (space > 0) PutWidth(tree, properties, el::tblCellSpacing, space);
}

void PutRowAlignment(XML::Tree& tree, const Node& properties, const RtfRowFormat& format) {
  XML::Token side = AsToken(format.Get(Row::alignment, static_cast<int32_t>(tok::left)));
  // In a right-to-left row the sides change places: an unstated alignment counts as left and comes
  // out as right, a stated right comes out as left. Centre stays.
  if (format.Get(Row::right_to_left) && side != tok::center) side = side == tok::left ? tok::right : tok::left;
  SetToken(tree, tree.Insert(properties, el::jc), kVal, side);
}

// Half of what lies between two cells is the usual margin at their sides.
int32_t GetSideMargin(const RtfRowFormat& format, Row margin, Row unit) {
  // A margin stated as 0 twips stays 0. The gap stands in only when the margin is missing or in
  // another unit, and a negative gap counts as 0.
  return format.Has(margin) && format.Get(unit) == e_unit_twips ? format.Get(margin)
                                                                : std::max(format.Get(Row::gap), 0);
}

void PutRowMargins(XML::Tree& tree, const Node& properties, const RtfRowFormat& format) {
  const Node& margins = tree.Insert(properties, el::tblCellMar);
  if (const int32_t top = GetTwips(format, Row::margin_top, Row::margin_top_unit))
    PutWidth(tree, margins, el::top, top);
  // Left and right are written even when 0, while top and bottom are left out then.
  PutWidth(tree, margins, el::left, GetSideMargin(format, Row::margin_left, Row::margin_left_unit));
  if (const int32_t bottom = GetTwips(format, Row::margin_bottom, Row::margin_bottom_unit))
    PutWidth(tree, margins, el::bottom, bottom);
  PutWidth(tree, margins, el::right, GetSideMargin(format, Row::margin_right, Row::margin_right_unit));
}

void PutPlace(XML::Tree& tree, const Node& properties, const RtfRowFormat& format) {
  // Stating one of these, even as 0, makes the table float. The distances from left and right are
  // not among them and cannot do so alone.
  constexpr Row kOfFloating[] = {Row::from_top, Row::from_bottom, Row::horizontal, Row::vertical,
                                 Row::x,        Row::y,           Row::x_kind,     Row::y_kind};
  if (std::ranges::none_of(kOfFloating, [&](Row field) { return format.Has(field); })) return;
  const Node& node = tree.Insert(properties, el::tblpPr);
  constexpr std::pair<Row, Name> kDistances[] = {{Row::from_left, w::TblPPr::leftFromText.name},
                                                 {Row::from_right, w::TblPPr::rightFromText.name},
                                                 {Row::from_top, w::TblPPr::topFromText.name},
                                                 {Row::from_bottom, w::TblPPr::bottomFromText.name}};
  for (const auto& [field, attribute] : kDistances)
    if (format.Get(field) > 0) SetNumber(tree, node, attribute, format.Get(field));
  const auto name = [&](Name attribute, Row field, XML::Token other) {
    SetToken(tree, node, attribute, AsToken(format.Get(field, static_cast<int32_t>(other))));
  };
  name(w::TblPPr::horzAnchor.name, Row::horizontal, tok::text);
  name(w::TblPPr::vertAnchor.name, Row::vertical, tok::margin);
  // An offset of 0 is treated like a missing one: the named position is written instead, left
  // unless stated.
  if (format.Get(Row::x) != 0)
    SetNumber(tree, node, w::TblPPr::tblpX.name, format.Get(Row::x));
  else
    name(w::TblPPr::tblpXSpec.name, Row::x_kind, tok::left);
  if (format.Get(Row::y) != 0)
    SetNumber(tree, node, w::TblPPr::tblpY.name, format.Get(Row::y));
  else if (AsToken(format.Get(Row::y_kind)) != tok::inline_)
    name(w::TblPPr::tblpYSpec.name, Row::y_kind, tok::top);
  // Reached only for a floating table, because of the return above.
  if (format.Get(Row::no_overlap)) SetToken(tree, tree.Insert(properties, el::tblOverlap), kVal, tok::never);
}

}  // namespace

void PutRtfTable(XML::Tree& tree, const Node& table, const RtfHeader& header, const RtfRowFormat& format) {
  const Node& properties = tree.Insert(table, el::tblPr);
  PutPlace(tree, properties, format);
  if (format.Get(Row::right_to_left)) tree.Insert(properties, el::bidiVisual);
  // A width of 5000 with unit 2 is written as pct, which is 100 percent in fiftieths; with unit 3
  // it is 5000 twips. Units below 2 give no width.
  if (format.Get(Row::width) > 0 && format.Get(Row::width_unit) >= e_unit_fiftieths)
    PutWidth(tree, properties, el::tblW, format.Get(Row::width),
             format.Get(Row::width_unit) == e_unit_twips ? tok::dxa : tok::pct);
  PutRowAlignment(tree, properties, format);
  PutRowSpacing(tree, properties, format);
  // Without an indent in twips it is worked out from the row's left edge plus the left cell
  // margin: -108 and a gap of 108 give 0.
  const int32_t indent = format.Get(Row::indent_unit) == e_unit_twips
                             ? format.Get(Row::indent)
                             : format.Get(Row::left) + GetSideMargin(format, Row::margin_left, Row::margin_left_unit);
  PutWidth(tree, properties, el::tblInd, indent);
  PutBorders(tree, properties, el::tblBorders, header, format,
             {{Row::top, el::top},
              {Row::left_border, el::left},
              {Row::bottom, el::bottom},
              {Row::right, el::right},
              {Row::inner_horizontal, el::insideH},
              {Row::inner_vertical, el::insideV}});
  PutRtfShading(tree, properties, header,
                {format.Get(Row::pattern), format.Get(Row::shading), format.Get(Row::pattern_colour),
                 format.Get(Row::fill_colour)});
  if (!format.Get(Row::auto_fit))
    SetToken(tree, tree.Insert(properties, el::tblLayout), w::TblLayoutType::type.name, tok::fixed);
  PutRowMargins(tree, properties, format);
}

const Node& PutRtfRow(XML::Tree& tree, const Node& row, const RtfRowFormat& format) {
  const Node& properties = tree.Insert(row, el::trPr);
  if (format.Get(Row::keep)) tree.Insert(properties, el::cantSplit);
  // The sign carries the rule: -400 becomes exactly 400, 400 becomes at least 400, and 0 writes
  // nothing.
  if (const int32_t height = format.Get(Row::height)) {
    const Node& node = PutNumber(tree, properties, el::trHeight, std::abs(height));
    SetToken(tree, node, w::Height::hRule.name, height < 0 ? tok::exact : tok::atLeast);
  }
  if (format.Get(Row::header)) tree.Insert(properties, el::tblHeader);
  PutRowSpacing(tree, properties, format);
  PutRowAlignment(tree, properties, format);
  return properties;
}

const Node& PutRtfCell(XML::Tree& tree, const Node& cell, const RtfHeader& header, const RtfCellFormat& format,
                       int width) {
  const Node& properties = tree.Insert(cell, el::tcPr);
  const int32_t unit = format.Get(Cell::width_unit), own = format.Get(Cell::width);
  // The cell's own width counts only when positive and in one of the two known units; otherwise
  // the caller's width is written as twips.
  if (own > 0 && unit == e_unit_fiftieths)
    PutWidth(tree, properties, el::tcW, own, tok::pct);
  else
    PutWidth(tree, properties, el::tcW, own > 0 && unit == e_unit_twips ? own : width);
  if (const int32_t upper = format.Get(Cell::upper))
    SetToken(tree, tree.Insert(properties, el::vMerge), kVal, AsToken(upper));
  PutBorders(tree, properties, el::tcBorders, header, format,
             {{Cell::top, el::top}, {Cell::left, el::left}, {Cell::bottom, el::bottom}, {Cell::right, el::right}});
  PutRtfShading(tree, properties, header,
                {format.Get(Cell::pattern), format.Get(Cell::shading), format.Get(Cell::pattern_colour),
                 format.Get(Cell::fill_colour)});
  constexpr std::tuple<Cell, Cell, Name> kMargins[] = {{Cell::margin_top, Cell::margin_top_unit, el::top},
                                                       {Cell::margin_left, Cell::margin_left_unit, el::left},
                                                       {Cell::margin_bottom, Cell::margin_bottom_unit, el::bottom},
                                                       {Cell::margin_right, Cell::margin_right_unit, el::right}};
  // A margin of 0 or less is left out, so tcMar is asked for only once a side has a positive size.
  for (const auto& [margin, margin_unit, element] : kMargins)
    if (const int32_t size = GetTwips(format, margin, margin_unit); size > 0)
      PutWidth(tree, Gather(tree, properties, el::tcMar), element, size);
  // Left to right, top to bottom is the default direction, so it is left out just like an unset
  // one.
  if (const XML::Token flow = AsToken(format.Get(Cell::flow)); flow != XML::Token{} && flow != tok::lrTb)
    SetToken(tree, tree.Insert(properties, el::textDirection), kVal, flow);
  SetToken(tree, tree.Insert(properties, el::vAlign), kVal,
           AsToken(format.Get(Cell::vertical, static_cast<int32_t>(tok::top))));
  if (format.Get(Cell::hide_mark)) tree.Insert(properties, el::hideMark);
  return properties;
}

}  // namespace qox::Legacy

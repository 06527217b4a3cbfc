/*
 * Reads table styles from the XML of a presentation into SlideTableStyle. SlideTableStyles reads
 * its whole list when it is constructed, and Find looks there before it turns to the builtin
 * styles. ReadTableStyle also serves SlideTableLook, which reads a table's own style over a named
 * one. Nothing is resolved here: references to the theme and colours stay as stated until a cell
 * needs them.
 */
#include "ooxml/slide/tables/SlideTableStyle.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "ooxml/slide/tables/BuiltinTableStyles.h"

namespace qox::Slides {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
using XML::Node;

// The place in this list is the index into SlideTableStyle::parts, and SlideTableLook lays parts
// over each other in that order. Moving a name changes which part wins.
constexpr XML::Name kParts[] = {a::el::wholeTbl, a::el::band1V,  a::el::band2V,   a::el::band1H,  a::el::band2H,
                                a::el::firstCol, a::el::lastCol, a::el::firstRow, a::el::lastRow, a::el::nwCell,
                                a::el::neCell,   a::el::swCell,  a::el::seCell};
static_assert(std::size(kParts) == kTableParts);
// SlideTableLook reads the lines by TableEdge, so the order has to match that enumeration.
constexpr XML::Name kEdges[] = {a::el::left, a::el::top, a::el::right, a::el::bottom, a::el::insideH, a::el::insideV};
static_assert(std::size(kEdges) == kTableEdges);

std::optional<OOXML::FlowStyleReference> ReadReference(const Node* reference) {
  if (!reference) return {};
  return OOXML::FlowStyleReference{reference->Get(a::StyleMatrixReference::idx).value_or(0),
                                   OOXML::FindColor(*reference)};
}

void ReadFills(const Node& parent, const opc::Part& part, SlideTableStyle::Part& into) {
  if (const Node* fill = parent.Child(a::el::fill)) into.fill = OOXML::FindFill(*fill, &part);
  into.theme_fill = ReadReference(parent.Child(a::el::fillRef));
}

// Both the reference and the own line are kept; GetBorder prefers the theme's line if it finds
// one. A side with neither still counts as stated and hides the line of a part below.
SlideTableStyle::Line ReadLine(const Node& side, const opc::Part& part) {
  SlideTableStyle::Line line{.own = {}, .theme = ReadReference(side.Child(a::el::lnRef))};
  if (const Node* own = side.Child(a::el::ln)) {
    line.own = OOXML::ReadOutline(*own, &part);
    line.is_double = own->Get(a::LineProperties::cmpd) == tok::dbl;
  }
  return line;
}

SlideTableStyle::Part ReadPart(const Node& stated, const opc::Part& part) {
  SlideTableStyle::Part result;
  if (const Node* cell = stated.Child(a::el::tcStyle)) {
    ReadFills(*cell, part, result);
    const Node* borders = cell->Child(a::el::tcBdr);
    for (size_t i = 0; i < kTableEdges; ++i)
      if (const Node* side = Descend(borders, kEdges[i])) result.lines[i] = ReadLine(*side, part);
  }
  if (const Node* text = stated.Child(a::el::tcTxStyle)) {
    const auto get = [text](auto attribute) -> std::optional<bool> {
      const auto value = text->Get(attribute);
      // Anything but on and off, or no value at all, stays unset, so that the parts below decide.
      return value == tok::on ? std::optional(true) : value == tok::off ? std::optional(false) : std::nullopt;
    };
    result.bold = get(a::TableStyleTextStyle::b);
    result.italic = get(a::TableStyleTextStyle::i);
    result.text = OOXML::FindColor(*text);
    const Node* font = text->Child(a::el::fontRef);
    // The colour within fontRef counts only if the text states none directly.
    if (!result.text && font) result.text = OOXML::FindColor(*font);
  }
  return result;
}

}  // namespace

// A part that the style states replaces the one in `into` as a whole, without merging; parts it
// leaves out stay. That lets a table's own style change a few parts of a named one.
void ReadTableStyle(const Node& style, const opc::Part& part, SlideTableStyle& into) {
  for (size_t i = 0; i < kTableParts; ++i)
    if (const Node* stated = style.Child(kParts[i])) into.parts[i] = ReadPart(*stated, part);
  // emplace clears an earlier background before the new one is read.
  if (const Node* background = style.Child(a::el::tblBg)) ReadFills(*background, part, into.background.emplace());
}

SlideTableStyles::SlideTableStyles(opc::Part& part) {
  const Node* list = part.Content().Root().Child(a::el::tblStyleLst);
  for (const Node* style = list ? list->First() : nullptr; style; style = style->Next())
    ReadTableStyle(*style, part, m_own[style->Get(a::TableStyle::styleId).value_or(StringRef()).ToStdString()]);
}

const SlideTableStyle* SlideTableStyles::Find(StringRef id) const {
  // Styles of the presentation come first, so one of them can take the place of a builtin one with
  // the same id.
  const auto own = m_own.find(id.ToStdString());
  return own == m_own.end() ? FindBuiltinTableStyle(id) : &own->second;
}

}  // namespace qox::Slides

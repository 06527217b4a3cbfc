/*
 * Works out background, borders and text format of a table's cells from the table style. Get turns
 * a place into a set of parts, such as bands, first row or corners, and a set of table edges that
 * the cell touches. Make then lays these parts over each other in the order of
 * SlideTableStyle::parts, so that later ones win. Cells with equal sets share one look in m_looks.
 * MakeBorder also serves for lines that cells state themselves.
 */
#include "ooxml/slide/tables/SlideTableLook.h"

#include "graphics/pixel/Color32.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/values/Record.h"

namespace qox::Slides {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
using Layout::Border;
using Layout::Direction;
using XML::Node;

constexpr uint32_t kLeft = 1, kTop = 2, kRight = 4, kBottom = 8;  // edges of the table that a cell lies at

const Border kPlainLine{.thickness = 40, .color = 0xFF000000};  // where nobody knows the style

constexpr uint32_t Bit(TablePart part) { return 1u << static_cast<uint32_t>(part); }

// Lays one ARGB colour over another. An opaque one wins outright, and over nothing the upper one
// keeps its own alpha. Otherwise they mix: with 0x80 on top, 128 / 255 or about half of the way
// from the lower to the upper colour.
uint32_t Cover(uint32_t below, uint32_t above) {
  const uint32_t alpha = above >> 24;
  if (alpha == 0xFF || !(below >> 24)) return above;
  return Common::LerpRGBA(below, above | 0xFF000000, alpha / 255.0);
}

}  // namespace

Border MakeBorder(const OOXML::FlowOutline& line, const OOXML::ColorContext& colors) {
  constexpr XML::Emu kUsualWidth = 12700;
  constexpr OOXML::TokenRow<Layout::LineKind> kKinds[] = {{tok::dot, Layout::LineKind::dots},
                                                          {tok::sysDot, Layout::LineKind::dots},
                                                          {tok::dash, Layout::LineKind::dashes},
                                                          {tok::sysDash, Layout::LineKind::near_dashes},
                                                          {tok::lgDash, Layout::LineKind::dashes},
                                                          {tok::dashDot, Layout::LineKind::dash_dot},
                                                          {tok::lgDashDot, Layout::LineKind::dash_dot},
                                                          {tok::sysDashDot, Layout::LineKind::dash_dot},
                                                          {tok::lgDashDotDot, Layout::LineKind::dash_dot_dot},
                                                          {tok::sysDashDotDot, Layout::LineKind::dash_dot_dot}};
  // Without a fill there is nothing to draw, whatever the width says.
  if (!line.fill) return {};
  // A missing width counts as 12700 EMU, one point. Dashes that are not in the list come out as a
  // plain line.
  return {.thickness = OOXML::ToUnits(line.width.value_or(kUsualWidth)),
          .color = GetPlainColor(*line.fill, colors),
          .kind = OOXML::Map(kKinds, line.dash, Layout::LineKind::plain)};
}

SlideTableLook::SlideTableLook(const Node* properties, const opc::Part& part, const SlideTableStyles& styles,
                               const OOXML::ColorContext& colors, uint32_t rows, uint32_t columns)
    : m_colors(colors), m_rows(rows), m_columns(columns) {
  // Without properties neither a style nor plain lines are set, so Get returns looks without
  // either.
  if (!properties) return;
  using Properties = a::TableProperties;
  const auto is_on = [properties](auto flag) { return properties->Get(flag).value_or(false); };
  m_first_row = is_on(Properties::firstRow), m_last_row = is_on(Properties::lastRow);
  m_first_column = is_on(Properties::firstCol), m_last_column = is_on(Properties::lastCol);
  m_row_bands = is_on(Properties::bandRow), m_column_bands = is_on(Properties::bandCol);
  // The style is copied, because a table's own tableStyle may be read over it below, and the one
  // that `styles` holds serves other tables, too.
  if (const Node* id = properties->Child(a::el::tableStyleId))
    if (const SlideTableStyle* named = styles.Find(id->Text())) m_style = *named;
  if (const Node* own = properties->Child(a::el::tableStyle)) {
    if (!m_style) m_style.emplace();
    ReadTableStyle(*own, part, *m_style);
  }
  // Comes last, as a style may come from the id or from the table itself. Plain lines are for
  // tables with properties but no style from either.
  m_has_plain_lines = !m_style;
}

// Collects the parts that a cell belongs to; bit i stands for entry i of SlideTableStyle::parts. A
// cell counts as last by where its span ends, but as first by where it begins.
uint32_t SlideTableLook::FindParts(const TablePlace& place) const {
  const bool is_first_row = m_first_row && place.row == 0, is_first_column = m_first_column && place.column == 0,
             is_last_row = m_last_row && m_rows > 1 && place.last_row + 1 == m_rows,
             is_last_column = m_last_column && place.last_column + 1 == m_columns;
  uint32_t parts = Bit(TablePart::whole);
  const auto add = [&](bool is_in, TablePart part) { parts |= is_in ? Bit(part) : 0; };
  if (m_column_bands && !is_first_column)
    parts |= Bit((place.column - m_first_column) % 2 ? TablePart::column_2 : TablePart::column_1);
  if (m_row_bands && !is_first_row) {
    const bool is_second = (place.row - m_first_row) % 2;
    add(is_second, TablePart::row_2);
    // The first column takes part in the second band of rows, but not in the first.
    add(!is_second && !is_first_column, TablePart::row_1);
  }
  add(is_first_column, TablePart::first_column);
  add(is_last_column, TablePart::last_column);
  add(is_first_row, TablePart::first_row);
  add(is_last_row, TablePart::last_row);
  add(is_first_row && is_first_column, TablePart::top_left);
  // In a table of one column, the corners on the right would be the same cells as those on the
  // left; the left ones win.
  add(is_first_row && is_last_column && m_columns > 1, TablePart::top_right);
  add(is_last_row && is_first_column, TablePart::bottom_left);
  add(is_last_row && is_last_column && m_columns > 1, TablePart::bottom_right);
  return parts;
}

const CellLook& SlideTableLook::Get(const TablePlace& place) {
  const uint32_t parts = FindParts(place);
  const uint32_t edges = (place.column == 0 ? kLeft : 0) | (place.row == 0 ? kTop : 0) |
                         (place.last_column + 1 == m_columns ? kRight : 0) |
                         (place.last_row + 1 == m_rows ? kBottom : 0);
  // The lowest four bits hold the edges, the others the parts. An inner cell with nothing but the
  // whole table has the key 1 << 4 = 16, and 17 at the left edge. References handed out stay valid
  // while the map grows, as a std::map does not move its entries.
  const auto [look, is_new] = m_looks.try_emplace(parts << 4 | edges);
  if (is_new) look->second = Make(parts, edges);
  return look->second;
}

CellLook SlideTableLook::Make(uint32_t parts, uint32_t edges) const {
  CellLook look;
  if (m_has_plain_lines) look.border = {{kPlainLine, kPlainLine, kPlainLine, kPlainLine}};
  if (!m_style) return look;
  // The background of the table lies below all parts, so translucent fills of parts mix with it.
  if (m_style->background) look.background = GetFill(*m_style->background, 0);
  for (size_t i = 0; i < kTableParts; ++i)
    if (m_style->parts[i] && parts >> i & 1) LayOver(*m_style->parts[i], edges, i == 0, look);
  return look;
}

// Lines inside of the table come first: those of its edges lie on top. Those of a part lie around each of its cells.
void SlideTableLook::LayOver(const SlideTableStyle::Part& part, uint32_t edges, bool is_whole, CellLook& look) const {
  // A part without a fill lets the colour below through.
  look.background = GetFill(part, look.background);
  const auto set = [&](TableEdge edge, Direction side, bool is_there) {
    // A line that the part does not state leaves the one from below. One stated as invisible does
    // replace it.
    const auto& line = part.lines[static_cast<size_t>(edge)];
    if (line && is_there) look.border[side] = GetBorder(*line);
  };
  set(TableEdge::inside_level, Direction::up, !(edges & kTop));
  set(TableEdge::inside_level, Direction::down, !(edges & kBottom));
  set(TableEdge::inside_upright, Direction::left, !(edges & kLeft));
  set(TableEdge::inside_upright, Direction::right, !(edges & kRight));
  set(TableEdge::left, Direction::left, !is_whole || edges & kLeft);
  set(TableEdge::top, Direction::up, !is_whole || edges & kTop);
  set(TableEdge::right, Direction::right, !is_whole || edges & kRight);
  set(TableEdge::bottom, Direction::down, !is_whole || edges & kBottom);
  // These are optional values: an explicit "not bold" also counts and overrides a bold part below,
  // while an unset one changes nothing.
  if (part.bold) look.text.bold = part.bold;
  if (part.italic) look.text.italic = part.italic;
  if (part.text) look.text.fill = *part.text;
}

uint32_t SlideTableLook::GetFill(const SlideTableStyle::Part& part, uint32_t below) const {
  // A copy, since the colour of the reference becomes the placeholder colour that the theme's
  // entry refers to, for this one fill only.
  OOXML::ColorContext colors = m_colors;
  const OOXML::FlowFillProperties* fill = part.fill ? &*part.fill : nullptr;
  if (const auto& reference = part.theme_fill) {
    if (reference->color) colors.placeholder = Resolve(*reference->color, m_colors);
    // The theme's entry goes before the part's own fill, which stays in use if the theme has none
    // of that index.
    if (const auto* themed = m_colors.theme.formats.GetFill(reference->index)) fill = themed;
  }
  return fill ? Cover(below, GetPlainColor(*fill, colors)) : below;
}

Border SlideTableLook::GetBorder(const SlideTableStyle::Line& line) const {
  OOXML::ColorContext colors = m_colors;
  const OOXML::FlowOutline* drawn = &line.own;
  if (const auto& reference = line.theme) {
    if (reference->color) colors.placeholder = Resolve(*reference->color, m_colors);
    if (const auto* themed = m_colors.theme.formats.GetLine(reference->index)) drawn = themed;
  }
  Border border = MakeBorder(*drawn, colors);
  // Thickness is a third of the stated width, so 38100 EMU in all gives about that of a line of
  // 12700.
  if (line.is_double) border.thickness /= 3, border.kind = Layout::LineKind::two;
  return border;
}

}  // namespace qox::Slides

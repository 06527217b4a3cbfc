#include "ooxml/word/tables/TableLook.h"

#include <algorithm>
#include <ranges>

#include "io/schema/office/Tokens.h"
#include "ooxml/values/Lengths.h"
#include "ooxml/word/format/WordBorder.h"

namespace qox::OOXML {

namespace {

namespace w = XML::w;
namespace tok = XML::tok;
using Layout::Border;
using Layout::Direction;
using XML::Node;

constexpr XML::Emu kSideMargin = 108 * kEmuPerTwip;  // of cells that nobody gave one

void ReadBorders(const Node& borders, const WordColors& colors, GridBorders& into) {
  constexpr std::pair<XML::Name, std::optional<Border> GridBorders::*> kSides[] = {
      {w::el::left, &GridBorders::left},
      {w::el::start, &GridBorders::left},
      {w::el::top, &GridBorders::top},
      {w::el::right, &GridBorders::right},
      {w::el::end, &GridBorders::right},
      {w::el::bottom, &GridBorders::bottom},
      {w::el::insideH, &GridBorders::between_rows},
      {w::el::insideV, &GridBorders::between_columns}};
  for (const auto& [name, side] : kSides)
    if (const Node* border = borders.Child(name)) into.*side = ReadBorder(*border, colors);
}

void ReadMargins(const Node& margins, CellFormat& into) {
  constexpr std::pair<XML::Name, std::optional<XML::Emu> CellFormat::*> kSides[] = {
      {w::el::left, &CellFormat::left_margin}, {w::el::start, &CellFormat::left_margin},
      {w::el::top, &CellFormat::top_margin},   {w::el::right, &CellFormat::right_margin},
      {w::el::end, &CellFormat::right_margin}, {w::el::bottom, &CellFormat::bottom_margin}};
  for (const auto& [name, side] : kSides) {
    const Node* margin = margins.Child(name);
    if (const auto twips = margin ? margin->Get(w::TblWidth::w) : std::nullopt) into.*side = *twips * kEmuPerTwip;
  }
}

// Properties of tables and of cells: they share what cells take from them.
void ReadFormat(const Node& properties, const WordColors& colors, CellFormat& into) {
  for (const XML::Name name : {w::el::tblBorders, w::el::tcBorders})
    if (const Node* borders = properties.Child(name)) ReadBorders(*borders, colors, into.borders);
  for (const XML::Name name : {w::el::tblCellMar, w::el::tcMar})
    if (const Node* margins = properties.Child(name)) ReadMargins(*margins, into);
  if (const Node* shading = properties.Child(w::el::shd)) into.shading = colors.ReadShading(*shading).value_or(0);
  if (const Node* vertical = properties.Child(w::el::vAlign)) into.vertical = vertical->Get(w::VerticalJc::val);
}

uint32_t ReadBand(const Node* properties, XML::Name name, uint32_t otherwise) {
  const Node* size = properties ? properties->Child(name) : nullptr;
  return size ? static_cast<uint32_t>(std::clamp(size->Get(w::DecimalNumber::val).value_or(1), 1, 1000)) : otherwise;
}

// An edge of the region takes its outer line, all else the line between.
void TakeBorders(const GridBorders& from, const CellPlace& place, uint32_t row, uint32_t column, uint32_t end_row,
                 uint32_t end_column, Layout::BoxBorder& into) {
  const auto take = [&into](Direction side, const std::optional<Border>& border) {
    if (border) into[side] = *border;
  };
  take(Direction::left, place.column <= column ? from.left : from.between_columns);
  take(Direction::right, place.end_column >= end_column ? from.right : from.between_columns);
  take(Direction::up, place.row <= row ? from.top : from.between_rows);
  take(Direction::down, place.end_row >= end_row ? from.bottom : from.between_rows);
}

}  // namespace

TableLook::TableLook(const WordDocument& document, const Node* properties, uint32_t rows, uint32_t columns)
    : m_document(document), m_rows(rows), m_columns(columns) {
  m_whole.cell.left_margin = m_whole.cell.right_margin = kSideMargin;
  const Node* named = properties ? properties->Child(w::el::tblStyle) : nullptr;
  const auto id = named ? named->Get(w::String::val) : std::nullopt;
  if (const WordStyle* style = id ? document.styles.Find(tok::table, *id) : nullptr) ReadStyle(*style);
  if (!properties) return;
  ReadFormat(*properties, document.context.colors, m_whole.cell);
  ReadLook(properties->Child(w::el::tblLook));
  m_row_band = ReadBand(properties, w::el::tblStyleRowBandSize, m_row_band);
  m_column_band = ReadBand(properties, w::el::tblStyleColBandSize, m_column_band);
}

// Its bases first. The chain has no circle.
void TableLook::ReadStyle(const WordStyle& style) {
  std::vector<const WordStyle*> chain;
  for (const WordStyle* next = &style; next; next = next->base) chain.push_back(next);
  for (const WordStyle* one : chain | std::views::reverse) {
    ReadPart(*one->node, m_whole);
    const Node* properties = one->node->Child(w::el::tblPr);
    m_row_band = ReadBand(properties, w::el::tblStyleRowBandSize, m_row_band);
    m_column_band = ReadBand(properties, w::el::tblStyleColBandSize, m_column_band);
    for (XML::Walk walk(*one->node); const Node* part = walk.Next();)
      if (const auto kind = part->GetName() == w::el::tblStylePr ? part->Get(w::TblStylePr::type) : std::nullopt)
        ReadPart(*part, kind == tok::wholeTable ? m_whole : m_parts[*kind]);
  }
}

void TableLook::ReadPart(const Node& node, Part& into) const {
  for (const XML::Name name : {w::el::tblPr, w::el::tcPr})
    if (const Node* properties = node.Child(name)) ReadFormat(*properties, m_document.context.colors, into.cell);
  if (const Node* run = node.Child(w::el::rPr)) Overlay(into.run, ReadRunProperties(*run, m_document.context));
  if (const Node* paragraph = node.Child(w::el::pPr))
    OverlayParagraph(into.paragraph, ReadParagraphProperties(*paragraph, m_document.context.colors));
}

// Newer programs write a name for each bit.
void TableLook::ReadLook(const Node* look) {
  if (!look) return;
  const uint32_t bits = look->Get(w::TblLook::val).value_or(0);
  m_first_row = look->Get(w::TblLook::firstRow).value_or(bits & 0x20);
  m_last_row = look->Get(w::TblLook::lastRow).value_or(bits & 0x40);
  m_first_column = look->Get(w::TblLook::firstColumn).value_or(bits & 0x80);
  m_last_column = look->Get(w::TblLook::lastColumn).value_or(bits & 0x100);
  m_row_bands = !look->Get(w::TblLook::noHBand).value_or(bits & 0x200);
  m_column_bands = !look->Get(w::TblLook::noVBand).value_or(bits & 0x400);
}

// The parts that the cell lies in, the strongest last
std::vector<TableLook::Region> TableLook::ListRegions(const CellPlace& place) const {
  std::vector<Region> regions;
  const auto add = [&](bool counts, XML::Token kind, uint32_t row, uint32_t column, uint32_t end_row,
                       uint32_t end_column) {
    const auto part = counts ? m_parts.find(kind) : m_parts.end();
    if (part != m_parts.end()) regions.push_back({&part->second, row, column, end_row, end_column});
  };
  const bool in_first_row = m_first_row && place.row == 0, in_last_row = m_last_row && place.end_row >= m_rows;
  const bool in_first_column = m_first_column && place.column == 0,
             in_last_column = m_last_column && place.end_column >= m_columns;
  if (m_column_bands && !in_first_column && !in_last_column) {
    const uint32_t band = (place.column - m_first_column) / m_column_band,
                   begin = m_first_column + band * m_column_band;
    add(true, band % 2 ? tok::band2Vert : tok::band1Vert, 0, begin, m_rows, begin + m_column_band);
  }
  if (m_row_bands && !in_first_row && !in_last_row) {
    const uint32_t band = (place.row - m_first_row) / m_row_band, begin = m_first_row + band * m_row_band;
    add(true, band % 2 ? tok::band2Horz : tok::band1Horz, begin, 0, begin + m_row_band, m_columns);
  }
  add(in_last_column, tok::lastCol, 0, m_columns - 1, m_rows, m_columns);
  add(in_first_column, tok::firstCol, 0, 0, m_rows, 1);
  add(in_last_row, tok::lastRow, m_rows - 1, 0, m_rows, m_columns);
  add(in_first_row, tok::firstRow, 0, 0, 1, m_columns);
  add(in_first_row && in_first_column, tok::nwCell, 0, 0, 1, 1);
  add(in_first_row && in_last_column, tok::neCell, 0, m_columns - 1, 1, m_columns);
  add(in_last_row && in_first_column, tok::swCell, m_rows - 1, 0, m_rows, 1);
  add(in_last_row && in_last_column, tok::seCell, m_rows - 1, m_columns - 1, m_rows, m_columns);
  return regions;
}

TableLook::Look TableLook::Get(const CellPlace& place, const CellNodes& nodes) const {
  Look look{{}, m_whole.cell, {m_whole.run, m_whole.paragraph}};
  TakeBorders(m_whole.cell.borders, place, 0, 0, m_rows, m_columns, look.border);
  for (const Region& region : ListRegions(place)) {
    Overlay(look.format, region.part->cell);
    Overlay(look.text.run, region.part->run);
    OverlayParagraph(look.text.paragraph, region.part->paragraph);
    TakeBorders(region.part->cell.borders, place, region.row, region.column, region.end_row, region.end_column,
                look.border);
  }
  if (nodes.row) {
    CellFormat row;
    ReadFormat(*nodes.row, m_document.context.colors, row);
    Overlay(look.format, row);
    TakeBorders(row.borders, place, 0, 0, m_rows, m_columns, look.border);
  }
  if (nodes.cell) {
    CellFormat own;
    ReadFormat(*nodes.cell, m_document.context.colors, own);
    Overlay(look.format, own);
    if (nodes.last != nodes.cell) {
      CellFormat lowest;
      if (nodes.last) ReadFormat(*nodes.last, m_document.context.colors, lowest);
      own.borders.bottom = lowest.borders.bottom;
    }
    TakeBorders(own.borders, place, place.row, place.column, place.end_row, place.end_column, look.border);
  }
  look.text.background = look.format.shading.value_or(0);
  return look;
}

}  // namespace qox::OOXML

/*
 * Works out the borders, margins, shading and text format of a table cell by laying formats over
 * one another, the weakest first. The constructor reads the style chain and then the table's own
 * properties into one part for the whole table and one for each kind of place, such as the first
 * row. Last it notes which parts are both wanted and have a format. Get then combines these for a
 * single place with what the row and the cell state themselves, and changes nothing in the object.
 * Since later layers replace earlier ones, the order of the calls is the order of precedence.
 */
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

// A twip is a twentieth of a point, so this is 5.4 points. Top and bottom margins have no such
// default and stay unset.
constexpr XML::Emu kSideMargin = 108 * kEmuPerTwip;  // of cells that nobody gave one

// Of lines that look raised or lowered
uint32_t ChooseRelief(Layout::Unit spacing) { return spacing > 0 ? 0xFFF0F0F0 : 0xFF000000; }

// "none" takes nothing away from a cell, unless it has a colour; "nil" does.
bool IsSilent(const Node& border, const WordColors& colors) {
  // The parent matters because "none" in w:tblBorders isn't silent: there it replaces the line of
  // a weaker layer.
  return border.Get(w::Border::val) == tok::none && border.Parent()->GetName() == w::el::tcBorders &&
         !colors.Read(border.Get(w::Border::color), {}, {}, {});
}

void ReadBorders(const Node& borders, const WordColors& colors, uint32_t relief, GridBorders& into) {
  constexpr std::pair<XML::Name, std::optional<Border> GridBorders::*> kSides[] = {
      {w::el::start, &GridBorders::left},
      {w::el::left, &GridBorders::left},
      {w::el::top, &GridBorders::top},
      {w::el::end, &GridBorders::right},
      {w::el::right, &GridBorders::right},
      {w::el::bottom, &GridBorders::bottom},
      {w::el::insideH, &GridBorders::between_rows},
      {w::el::insideV, &GridBorders::between_columns}};
  // Where both names of a side are present, left and right win over start and end, as they come
  // later in the list.
  for (const auto& [name, side] : kSides)
    if (const Node* border = borders.Child(name); border && !IsSilent(*border, colors))
      into.*side = ReadBorder(*border, colors, relief);
}

// Shares of something count as nothing.
XML::Emu ReadLength(const Node& node) {
  // Without a type the number counts as twips: 115 gives 115 * 635 = 73025 EMU. Percentages and
  // automatic widths give 0.
  const auto type = node.Get(w::TblWidth::type);
  const bool is_length = !type || type == tok::dxa || type == tok::nil;
  return is_length ? node.Get(w::TblWidth::w).value_or(0) * kEmuPerTwip : 0;
}

void ReadMargins(const Node& margins, CellFormat& into) {
  constexpr std::pair<XML::Name, std::optional<XML::Emu> CellFormat::*> kSides[] = {
      {w::el::start, &CellFormat::left_margin},  {w::el::left, &CellFormat::left_margin},
      {w::el::top, &CellFormat::top_margin},     {w::el::end, &CellFormat::right_margin},
      {w::el::right, &CellFormat::right_margin}, {w::el::bottom, &CellFormat::bottom_margin}};
  // A margin stated as a share is set to 0, not left unset, so it still replaces an inherited one.
  for (const auto& [name, side] : kSides) {
    if (const Node* margin = margins.Child(name)) into.*side = ReadLength(*margin);
  }
}

// Properties of tables and of cells: they share what cells take from them.
void ReadFormat(const Node& properties, const WordColors& colors, Layout::Unit spacing, CellFormat& into) {
  // The relief depends on the spacing, so w:tblCellSpacing has to be read before any borders. That
  // is why ReadPlace is called ahead of ReadFormat and ReadPart.
  const uint32_t relief = ChooseRelief(spacing);
  for (const XML::Name name : {w::el::tblBorders, w::el::tcBorders})
    if (const Node* borders = properties.Child(name)) ReadBorders(*borders, colors, relief, into.borders);
  if (const Node* borders = properties.Child(w::el::tcBorders)) {
    if (const Node* line = borders->Child(w::el::tl2br)) into.falling = ReadBorder(*line, colors, relief);
    if (const Node* line = borders->Child(w::el::tr2bl)) into.rising = ReadBorder(*line, colors, relief);
  }
  for (const XML::Name name : {w::el::tblCellMar, w::el::tcMar})
    if (const Node* margins = properties.Child(name)) ReadMargins(*margins, into);
  // A w:shd that yields no colour is stored as 0 and not as unset, so that it takes away the fill
  // of a weaker layer.
  if (const Node* shading = properties.Child(w::el::shd)) into.shading = colors.ReadShading(*shading).value_or(0);
  if (const Node* vertical = properties.Child(w::el::vAlign)) into.vertical = vertical->Get(w::VerticalJc::val);
}

// Without the element the earlier size stays. One that is there is held to 0 to 3: 5 becomes 3,
// while -1 or a missing value becomes 0 and turns the bands off.
uint32_t ReadBand(const Node* properties, XML::Name name, uint32_t otherwise) {
  const Node* size = Descend(properties, name);
  return size ? static_cast<uint32_t>(std::clamp(size->Get(w::DecimalNumber::val).value_or(0), 0, 3)) : otherwise;
}

// At an edge a cell takes the outer line, elsewhere the one between.
void TakeBorders(const GridBorders& from, const Layout::Sides<bool>& edges, Layout::BoxBorder& into) {
  const auto take = [&](Direction side, const std::optional<Border>& outer, const std::optional<Border>& between) {
    // A line that isn't set leaves what weaker layers put there, so a layer can change one side
    // alone. A cell in the middle, with no edge on its left, gets between_columns there and not
    // the left line.
    if (const std::optional<Border>& border = edges[side] ? outer : between) into[side] = *border;
  };
  take(Direction::left, from.left, from.between_columns);
  take(Direction::right, from.right, from.between_columns);
  take(Direction::up, from.top, from.between_rows);
  take(Direction::down, from.bottom, from.between_rows);
}

}  // namespace

// Style before table, so that the table's own properties win. FindUsedParts has to come last, as
// it needs the parts, the switches of w:tblLook and the band sizes. The document is kept by
// reference and must outlive this object.
TableLook::TableLook(const WordDocument& document, const Node* properties, TableSize size)
    : m_document(document), m_size(size) {
  m_whole.cell.left_margin = m_whole.cell.right_margin = kSideMargin;
  const Node* named = Descend(properties, w::el::tblStyle);
  ReadStyle(document.styles.FindOrDefault(tok::table, named ? named->Get(w::String::val) : std::nullopt));
  if (properties) {
    ReadPlace(*properties);
    ReadFormat(*properties, document.context.colors, spacing, m_whole.cell);
    ReadLook(properties->Child(w::el::tblLook));
    m_row_band = ReadBand(properties, w::el::tblStyleRowBandSize, m_row_band);
    m_column_band = ReadBand(properties, w::el::tblStyleColBandSize, m_column_band);
  }
  FindUsedParts();
}

// Its bases first. The chain has no circle.
void TableLook::ReadStyle(const WordStyle& style) {
  std::vector<const WordStyle*> chain;
  for (const WordStyle* next = &style; next && next->node; next = next->base) chain.push_back(next);
  for (const WordStyle* one : chain | std::views::reverse) {
    if (one->GetName() == "Normal Table") continue;  // it is what cells have anyway
    const Node* properties = one->node->Child(w::el::tblPr);
    if (properties) ReadPlace(*properties);
    ReadPart(*one->node, m_whole);
    m_row_band = ReadBand(properties, w::el::tblStyleRowBandSize, m_row_band);
    m_column_band = ReadBand(properties, w::el::tblStyleColBandSize, m_column_band);
    // There is one Part for each kind along the whole chain, so a derived style's first row is
    // laid over that of its base and keeps what it doesn't state itself.
    for (XML::Walk walk(*one->node); const Node* part = walk.Next();)
      if (const auto kind = part->GetName() == w::el::tblStylePr ? part->Get(w::TblStylePr::type) : std::nullopt)
        ReadPart(*part, kind == tok::wholeTable ? m_whole : m_parts[*kind]);
  }
}

// Called for each style and then for the table, so a later one replaces just what it states. A
// spacing of 20 twips in the file becomes 40 twips here; a negative one becomes 0, which Get takes
// for cells without gaps.
void TableLook::ReadPlace(const Node& properties) {
  // The file states half of it.
  if (const Node* node = properties.Child(w::el::tblCellSpacing)) spacing = std::max(2 * ToUnits(ReadLength(*node)), 0);
  if (const Node* node = properties.Child(w::el::tblInd)) indent = ReadLength(*node);
  if (const Node* node = properties.Child(w::el::jc)) place = node->Get(w::Jc::val);
}

void TableLook::ReadPart(const Node& node, Part& into) const {
  for (const XML::Name name : {w::el::tblPr, w::el::tcPr})
    if (const Node* properties = node.Child(name))
      ReadFormat(*properties, m_document.context.colors, spacing, into.cell);
  if (const Node* run = node.Child(w::el::rPr)) Overlay(into.run, ReadRunProperties(*run, m_document.context));
  if (const Node* paragraph = node.Child(w::el::pPr))
    OverlayParagraph(into.paragraph, ReadParagraphProperties(*paragraph, m_document.context.colors));
  // An empty element doesn't count as a format. Once a base style has brought one, the flag stays
  // set for those derived from it.
  for (const XML::Name name : {w::el::tcPr, w::el::rPr, w::el::pPr})
    if (const Node* format = node.Child(name)) into.has_format |= format->First() != nullptr;
  // Row properties aren't merged here: the element of a derived style takes the place of its
  // base's.
  if (const Node* row = node.Child(w::el::trPr)) into.row = row;
}

// Newer programs write a name for each bit. Where they write some, the others are as below.
void TableLook::ReadLook(const Node* look) {
  // Without the element the defaults of Switches hold: row bands and nothing else.
  if (!look) return;
  const auto first_row = look->Get(w::TblLook::firstRow), last_row = look->Get(w::TblLook::lastRow),
             first_column = look->Get(w::TblLook::firstColumn), last_column = look->Get(w::TblLook::lastColumn),
             no_rows = look->Get(w::TblLook::noHBand), no_columns = look->Get(w::TblLook::noVBand);
  const bool has_names = first_row || last_row || first_column || last_column || no_rows || no_columns;
  // 0x4A0 is 0x400 + 0x80 + 0x20: first row, first column and row bands, but no column bands. If
  // just firstRow="0" is written, the first row is off, while the first column and the row bands
  // stay on.
  const uint32_t bits = has_names ? 0x4A0 : look->Get(w::TblLook::val).value_or(0x4A0);
  m_wanted.first_row = first_row.value_or(bits & 0x20);
  m_wanted.last_row = last_row.value_or(bits & 0x40);
  m_wanted.first_column = first_column.value_or(bits & 0x80);
  m_wanted.last_column = last_column.value_or(bits & 0x100);
  // The last two bits say no, so they are turned round: with 0x4A0, bit 0x200 is clear and rows
  // have bands, bit 0x400 is set and columns have none.
  m_wanted.row_bands = !no_rows.value_or(bits & 0x200);
  m_wanted.column_bands = !no_columns.value_or(bits & 0x400);
}

// Bands begin behind the first row only where that looks different.
void TableLook::FindUsedParts() {
  const auto has = [&](XML::Token kind) {
    const Part* part = FindPart(kind);
    return part && part->has_format;
  };
  // The values stand in the order of the members of Switches. Testing the band sizes here keeps
  // FindRowPart and FindColumnPart from dividing by 0.
  m_used = {m_wanted.first_row && has(tok::firstRow),
            m_wanted.last_row && has(tok::lastRow),
            m_wanted.first_column && has(tok::firstCol),
            m_wanted.last_column && has(tok::lastCol),
            m_wanted.row_bands && m_row_band && (has(tok::band1Horz) || has(tok::band2Horz)),
            m_wanted.column_bands && m_column_band && (has(tok::band1Vert) || has(tok::band2Vert))};
}

const TableLook::Part* TableLook::FindPart(XML::Token kind) const {
  const auto part = m_parts.find(kind);
  return part == m_parts.end() ? nullptr : &part->second;
}

TableLook::Region TableLook::FindRowPart(const CellPlace& place) const {
  const bool ends = place.end_row >= m_size.rows;
  // A part of rows reaches across the whole table, so its left and right edges are at the first
  // and last cells. Top and bottom count as edges unless a branch below says otherwise, as for the
  // last row.
  Region region{nullptr, {{place.index == 0, true, place.is_last, true}}};
  if (IsHeader(place.row) && m_used.first_row) {
    region.edges[Direction::up] = place.row == 0;
    // Several header rows form one block, with inner lines between them. A cell that reaches down
    // to its end or past it gets the lower edge.
    region.edges[Direction::down] = ends || place.end_row >= m_size.header_rows;
    region.part = FindPart(tok::firstRow);
  } else if (IsLast(place.row) && m_used.last_row) {
    region.part = FindPart(tok::lastRow);
  } else if (m_used.row_bands) {
    // Rows above `begin` were taken by the first branch, so the subtractions can't wrap. With one
    // header row and bands of 2, rows 1 and 2 are band 1 and rows 3 and 4 band 2: (3 - 1) / 2 = 1
    // is odd, and (3 - 1) % 2 = 0 makes row 3 an upper edge.
    const uint32_t begin = m_used.first_row ? m_size.header_rows : 0;
    region.edges[Direction::up] = (place.row - begin) % m_row_band == 0;
    region.edges[Direction::down] = ends || (place.end_row - begin) % m_row_band == 0;
    region.part = FindPart((place.row - begin) / m_row_band % 2 ? tok::band2Horz : tok::band1Horz);
  }
  return region;
}

TableLook::Region TableLook::FindColumnPart(const CellPlace& place) const {
  // A part of columns runs from top to bottom, so it has its upper and lower edges where the table
  // ends.
  Region region{nullptr, {{true, place.row == 0, true, place.end_row >= m_size.rows}}};
  if (place.index == 0 && m_used.first_column) {
    region.part = FindPart(tok::firstCol);
  } else if (place.is_last && m_used.last_column) {
    region.part = FindPart(tok::lastCol);
  } else if (m_used.column_bands) {
    // This counts cells, not grid columns: a cell across two columns takes one step in the bands.
    // A used first column is left out, so with bands of 1 the cell at index 1 is in band 1 and
    // that at index 2 in band 2. Index 0 can't wrap, as it took the first branch then.
    const uint32_t index = place.index - m_used.first_column;
    region.edges[Direction::left] = index % m_column_band == 0;
    region.edges[Direction::right] = place.is_last || (index + 1) % m_column_band == 0;
    region.part = FindPart(index / m_column_band % 2 ? tok::band2Vert : tok::band1Vert);
  }
  return region;
}

const TableLook::Part* TableLook::FindCorner(const CellPlace& place) const {
  // Corners go by what the table wants, even if the style has no format for the row or column that
  // meet there. A lone cell in its row counts as the left corner.
  const bool is_left = place.index == 0 && m_wanted.first_column, is_right = place.is_last && m_wanted.last_column;
  if (IsHeader(place.row) && m_wanted.first_row && (is_left || is_right))
    return FindPart(is_left ? tok::nwCell : tok::neCell);
  if (IsLast(place.row) && m_wanted.last_row && (is_left || is_right))
    return FindPart(is_left ? tok::swCell : tok::seCell);
  return nullptr;
}

// Bands don't change text.
void TableLook::AddText(const CellPlace& place, CellText& text) const {
  // From weak to strong: where first column and first row state the same thing, the row wins, and
  // the corner wins over both. The text already holds what the whole table says.
  const Part* parts[] = {place.index == 0 && m_wanted.first_column ? FindPart(tok::firstCol) : nullptr,
                         place.is_last && m_wanted.last_column ? FindPart(tok::lastCol) : nullptr,
                         IsHeader(place.row) && m_wanted.first_row ? FindPart(tok::firstRow) : nullptr,
                         IsLast(place.row) && m_wanted.last_row ? FindPart(tok::lastRow) : nullptr, FindCorner(place)};
  for (const Part* part : parts) {
    if (!part) continue;
    Overlay(text.run, part->run);
    OverlayParagraph(text.paragraph, part->paragraph);
  }
}

// The strongest part comes last: the bands, then columns, rows and corners.
TableLook::Look TableLook::Get(const CellPlace& place, const Node* properties, const Node* row_exceptions,
                               const Node* last) const {
  constexpr Edges kAll{{true, true, true, true}};
  const bool is_outer = spacing == 0;  // else its cells only take inner lines
  const Edges of_table{{place.index == 0 && is_outer, place.row == 0 && is_outer, place.is_last && is_outer,
                        place.end_row >= m_size.rows && is_outer}};
  Look look{{}, m_whole.cell, {m_whole.run, m_whole.paragraph}};
  TakeBorders(m_whole.cell.borders, of_table, look.border);
  const auto read_own = [&](const Node* own_properties, const Edges& edges, const Node* lowest_properties) {
    if (!own_properties) return;
    CellFormat own;
    ReadFormat(*own_properties, m_document.context.colors, spacing, own);
    Overlay(look.format, own);
    // Below a merged cell the line of its last piece counts. Without `last` the cell's own lower
    // line is dropped and that of the weaker layers stays, which does no harm to callers that take
    // just the sides, such as ReadLines.
    if (lowest_properties != own_properties) {
      CellFormat lowest;
      if (lowest_properties) ReadFormat(*lowest_properties, m_document.context.colors, spacing, lowest);
      own.borders.bottom = lowest.borders.bottom;
    }
    TakeBorders(own.borders, edges, look.border);
  };
  // Row exceptions win over the whole table but lose to the parts of the style that follow. Each
  // row takes their top and bottom lines, never the one between rows.
  read_own(row_exceptions, {{place.index == 0, true, place.is_last, true}}, row_exceptions);
  const Region row = FindRowPart(place), column = FindColumnPart(place);
  // The same region may be a band or an outer column or row, and these differ in strength. For the
  // first cell of a used header row and first column, the loop skips both bands and applies first
  // column, first row and corner in turn.
  const bool is_column_band = !(place.index == 0 && m_used.first_column) && !(place.is_last && m_used.last_column);
  const bool is_row_band = !(IsHeader(place.row) && m_used.first_row) && !(IsLast(place.row) && m_used.last_row);
  const Region none{};
  for (const Region& region : {is_row_band ? row : none, is_column_band ? column : none, is_column_band ? none : column,
                               is_row_band ? none : row, Region{FindCorner(place), kAll}}) {
    if (!region.part) continue;
    Overlay(look.format, region.part->cell);
    TakeBorders(region.part->cell.borders, region.edges, look.border);
  }
  AddText(place, look.text);
  read_own(properties, kAll, last);
  // This must follow the cell's own properties, so that the text gets the fill that finally won.
  look.text.background = look.format.shading.value_or(0);
  return look;
}

Layout::BoxBorder TableLook::GetOuterBorder() const {
  // Lines of the whole table alone, without parts or row exceptions. With spacing, these are the
  // ones that Get keeps from the cells.
  Layout::BoxBorder border;
  TakeBorders(m_whole.cell.borders, {{true, true, true, true}}, border);
  return border;
}

std::vector<const Node*> TableLook::ListRowProperties(uint32_t row) const {
  std::vector<const Node*> found;
  // The part depends on the row alone, so any cell of one row's height serves for asking.
  const Part* part = FindRowPart({row, 0, row + 1, 1}).part;
  for (const Node* properties : {part ? part->row : nullptr, m_whole.row})
    if (properties) found.push_back(properties);
  return found;
}

}  // namespace qox::OOXML

/*
 * Turns the modifiers at the end of a table row into the properties of table, row and cell. An
 * OldRow is built first: it takes edges and cells from the table definition and keeps the
 * modifiers, which the Put functions then walk again with ForEach, picking the codes of their own
 * level. TableEdges, the grid of the table, tells how many columns a cell spans and how many a row
 * leaves free at its ends.
 */
#include "legacy/word/styles/OldTableFormat.h"

#include <algorithm>

#include "legacy/word/format/BorderAndShading.h"
#include "legacy/word/format/OldNames.h"

namespace qox::Legacy {

namespace {

namespace w = XML::w;
namespace el = XML::w::el;
using XML::Name;
using XML::Node;

constexpr uint16_t kDefinition = 0xD608;

// The row's own modifiers come before those of the piece, so where two set the same thing, the
// piece has the last word.
template <class Take>
void ForEach(const ModifierLists& modifiers, ModifierForm form, Take take) {
  Modifier modifier;
  for (const Bytes part : {modifiers.own, modifiers.piece})
    for (Modifiers list(part, form); list.Next(modifier);)
      if (modifier.IsOfTable()) take(modifier);
}

const Node& PutWidth(XML::Tree& tree, const Node& parent, Name element, int width, StringRef unit = "dxa") {
  const Node& node = tree.Put(parent, element);
  SetNumber(tree, node, w::TblWidth::w.name, width);
  SetText(tree, node, w::TblWidth::type.name, unit);
  return node;
}

// Six of one size: top, left, bottom, right, those between rows, those between cells
void PutBorders(XML::Tree& tree, const Node& borders, Bytes codes) {
  constexpr Name kSides[] = {el::top, el::left, el::bottom, el::right, el::insideH, el::insideV};
  // The length of the operand tells the size of a border: 48 bytes make six of 8, 24 make six of
  // 4. WriteBorder gets the size as the length of its part.
  const size_t size = codes.size() / std::size(kSides);
  for (size_t i = 0; i < std::size(kSides); ++i)
    WriteBorder(tree, tree.Put(borders, kSides[i]), codes.subspan(i * size, size));
}

// Byte 2 has one bit for each of kSides, in that order, and all chosen sides share the width at 4.
// For example, 0x0A with 108 sets left and right to 108.
void PutMargins(XML::Tree& tree, const Node& margins, const Modifier& modifier) {
  constexpr Name kSides[] = {el::top, el::left, el::bottom, el::right};
  for (size_t i = 0; i < std::size(kSides); ++i)
    if (modifier.Get<uint8_t>(2) >> i & 1) PutWidth(tree, margins, kSides[i], modifier.Get<int16_t>(4));
}

void PutFloating(XML::Tree& tree, const Node& properties, const Modifier& modifier) {
  const int value = modifier.Get<int16_t>(), byte = modifier.Get<uint8_t>();
  // w:tblpPr is gathered only once a code needs it. PutTableFormat passes on codes that aren't
  // handled here either, and those must not leave an empty element behind.
  const auto set = [&](Name attribute, int number) {
    SetNumber(tree, Gather(tree, properties, el::tblpPr), attribute, number);
  };
  // A position is either a named place or a distance. An empty name means that the value is a
  // distance.
  const auto place = [&](StringRef name, Name named, Name number) {
    if (name.empty())
      set(number, value);
    else
      SetText(tree, Gather(tree, properties, el::tblpPr), named, name);
  };
  switch (modifier.code) {
    case 0x940E:
      return place(GetHorizontalPlace(value), w::TblPPr::tblpXSpec.name, w::TblPPr::tblpX.name);
    case 0x940F:
      return place(GetVerticalPlace(value), w::TblPPr::tblpYSpec.name, w::TblPPr::tblpY.name);
    case 0x9410:
      return set(w::TblPPr::leftFromText.name, value);
    case 0x9411:
      return set(w::TblPPr::topFromText.name, value);
    case 0x941E:
      return set(w::TblPPr::rightFromText.name, value);
    case 0x941F:
      return set(w::TblPPr::bottomFromText.name, value);
    // One byte holds both anchors, the horizontal one in the top two bits and the vertical one in
    // the two below: 0x60 gives 1 and 2.
    case 0x360D: {
      const Node& node = Gather(tree, properties, el::tblpPr);
      if (const StringRef name = GetHorizontalAnchor(byte >> 6); !name.empty())
        SetText(tree, node, w::TblPPr::horzAnchor.name, name);
      if (const StringRef name = GetVerticalAnchor(byte >> 4 & 3); !name.empty())
        SetText(tree, node, w::TblPPr::vertAnchor.name, name);
      return;
    }
    default:
      return;
  }
}

// Shading of cells comes in three modifiers, for 22 cells each; older ones have 2 bytes for a cell.
void PutCellShading(XML::Tree& tree, const Node& properties, const Modifier& modifier, size_t cell) {
  constexpr std::pair<uint16_t, size_t> kFirstCells[] = {{0xD612, 0},  {0xD670, 0},  {0xD616, 22}, {0xD671, 22},
                                                         {0xD60C, 44}, {0xD672, 44}, {0xD609, 0}};
  const auto* row = std::ranges::find(kFirstCells, modifier.code, &std::pair<uint16_t, size_t>::first);
  if (row == std::end(kFirstCells) || cell < row->second) return;
  // Cell 25 in 0xD616 begins at (25 - 22) * 10 = 30. A length that isn't a multiple of 10 shows
  // that the modifier has 2 bytes for a cell.
  const size_t size = modifier.code == 0xD609 || modifier.operand.size() % 10 ? 2 : 10,
               at = (cell - row->second) * size;
  // The list may end before the row does; a cell behind its end gets no shading from it.
  if (at + size <= modifier.operand.size()) PutShading(tree, properties, modifier.operand.subspan(at, size));
}

// Of the text in the first cell. A wide cell alone that begins far right is the remains of a table that lay elsewhere.
int FindIndent(const std::vector<int>& edges, int margin) {
  // Edges 6000 and 12000 with a margin of 108 make one cell 6000 wide with an indent of 6108; both
  // are above 5000, so 800 is used. With edges 6000 and 10000 the cell is narrower and 6108 stays.
  // There must be at least one edge.
  constexpr int kFar = 5000, kOfRemains = 800;
  const int indent = edges.front() + margin;
  return edges.size() == 2 && edges.back() - edges.front() > kFar && indent > kFar ? kOfRemains : indent;
}

}  // namespace

// A later definition replaces an earlier one, and one without cells is passed over. So edges are
// either empty, like cells, or one more than these, which PutCellFormat relies on when it reads
// the edge behind a cell.
OldRow::OldRow(const ModifierLists& modifiers, ModifierForm form) : modifiers(modifiers) {
  const bool is_old = form != ModifierForm::word_97;
  ForEach(modifiers, form, [&](const Modifier& modifier) {
    if (modifier.code != kDefinition || modifier.Get<uint8_t>() == 0) return;
    ByteReader reader(modifier.operand);
    const size_t count = reader.Read<uint8_t>();
    edges.clear();
    cells.assign(count, {});
    for (size_t i = 0; i <= count; ++i) edges.push_back(reader.Read<int16_t>());
    for (OldTableCell& cell : cells) {
      cell.flags = reader.Read<uint16_t>();
      // Only the two bits for merging to the left are kept. With the others cleared, PutCellFormat
      // finds no direction, alignment or upper merge in them.
      if (is_old) cell.flags &= 3;
      if (!is_old) cell.width = reader.Read<uint16_t>();
      cell.borders = reader.ReadBytes(is_old ? 8 : 16);
    }
  });
  // Once sorted, neighbouring edges never give a negative width, and front and back are the outer
  // edges of the row.
  std::ranges::sort(edges);
}

void PutTableFormat(XML::Tree& tree, const Node& properties, const FormatSource& source, const OldRow& row) {
  const Node& margins = tree.Put(properties, el::tblCellMar);
  int gap = 0, left = 0, right = 0;
  // Stays empty until a modifier states an indent, so that a stated 0 differs from none at all.
  std::optional<int> indent;
  bool fits = false;
  ForEach(row.modifiers, source.file.GetForm(), [&](const Modifier& modifier) {
    const int value = modifier.Get<int16_t>(), byte = modifier.Get<uint8_t>();
    switch (modifier.code) {
      case 0xF614:
        if (const StringRef unit = GetWidthUnit(byte); !unit.empty() && unit != "nil")
          PutWidth(tree, properties, el::tblW, modifier.Get<int16_t>(1), unit);
        break;
      case 0xF661:
        indent = modifier.Get<int16_t>(1);
        break;
      case 0x9602:
        gap = value;
        break;
      case 0xD605:
      case 0xD613:
        PutBorders(tree, Gather(tree, properties, el::tblBorders), modifier.operand);
        break;
      case 0xD634:
        PutMargins(tree, margins, modifier);
        if (modifier.Get<uint8_t>(2) & 2) left = modifier.Get<int16_t>(4);
        if (modifier.Get<uint8_t>(2) & 8) right = modifier.Get<int16_t>(4);
        break;
      case 0xD633:
        PutWidth(tree, properties, el::tblCellSpacing, modifier.Get<int16_t>(4));
        break;
      case 0x3615:
        fits = byte == 1;
        break;
      case 0x5400:
      case 0x548A:
        if ((byte & 3) < 3) PutValue(tree, properties, el::jc, GetJustification(byte & 3));
        break;
      case 0x3465:
        PutValue(tree, properties, el::tblOverlap, byte == 1 ? "never" : "overlap");
        break;
      case 0x560B:
      case 0x5664:
        if (value != 0) tree.Put(properties, el::bidiVisual);
        break;
      case 0x563A:
        // TableNormal is the default table style and applies without being named.
        if (const std::string id = source.styles.GetId(static_cast<uint16_t>(value));
            !id.empty() && id != "TableNormal")
          PutValue(tree, properties, el::tblStyle, id);
        break;
      case 0xD660:
        PutShading(tree, properties, modifier.operand);
        break;
      default:
        PutFloating(tree, properties, modifier);
    }
  });
  // This has to wait for the end of the modifiers, as the left margin may come in any place among
  // them. A first edge of -108 with a margin of 108 gives 0, and then no w:tblInd is written.
  if (!indent && !row.edges.empty()) indent = FindIndent(row.edges, left ? left : gap);
  if (indent.value_or(0) != 0) PutWidth(tree, properties, el::tblInd, *indent);
  SetText(tree, tree.Put(properties, el::tblLayout), w::TblLayoutType::type.name, fits ? "autofit" : "fixed");
  // The gap stands in where the modifiers gave no margin for a side.
  PutWidth(tree, margins, el::left, left ? left : gap);
  PutWidth(tree, margins, el::right, right ? right : gap);
}

void PutRowFormat(XML::Tree& tree, const Node& row_node, const FormatSource& source, const OldRow& row,
                  const TableEdges& edges) {
  const Node& properties = tree.Insert(row_node, el::trPr);
  ForEach(row.modifiers, source.file.GetForm(), [&](const Modifier& modifier) {
    const int value = modifier.Get<int16_t>(), byte = modifier.Get<uint8_t>();
    switch (modifier.code) {
      case 0x3403:
      case 0x3466: {
        const Node& node = tree.Put(properties, el::cantSplit);
        // The bare element means yes, so no has to be spelled out.
        if (byte == 0) SetText(tree, node, kVal, "false");
        break;
      }
      case 0x3404:
        if (byte == 1) tree.Put(properties, el::tblHeader);
        break;
      case 0x9407:
        if (value != 0) {
          // The sign tells the rule: -400 is exactly 400, 400 is at least 400. A height of 0 sets
          // nothing.
          const Node& height = PutNumber(tree, properties, el::trHeight, std::abs(value));
          SetText(tree, height, w::Height::hRule.name, value < 0 ? "exact" : "atLeast");
        }
        break;
      case 0xD605:
      case 0xD613:
        // Borders of one row are an exception to those of the table, so they go to w:tblPrEx of
        // the row and not to w:trPr.
        PutBorders(tree, Gather(tree, Gather(tree, row_node, el::tblPrEx), el::tblBorders), modifier.operand);
        break;
      default:
        break;
    }
  });
  // Without a definition there is neither a front nor a back to read below.
  if (row.edges.empty()) return;
  if (const size_t before = edges.CountBefore(row.edges.front())) PutNumber(tree, properties, el::gridBefore, before);
  if (const size_t behind = edges.CountBehind(row.edges.back())) PutNumber(tree, properties, el::gridAfter, behind);
}

void PutCellFormat(XML::Tree& tree, const Node& properties, const FormatSource& source, const OldRow& row, size_t cell,
                   const TableEdges& edges) {
  constexpr Name kSides[] = {el::top, el::left, el::bottom, el::right};
  if (cell >= row.cells.size()) return;
  const OldTableCell& own = row.cells[cell];
  // Measured from the edges and not taken from the cell's stored width, so that it agrees with the
  // span, which is counted from the same edges.
  PutWidth(tree, properties, el::tcW, row.edges[cell + 1] - row.edges[cell]);
  if (const size_t span = edges.Count(row.edges[cell], row.edges[cell + 1]); span > 1)
    PutNumber(tree, properties, el::gridSpan, span);
  // Bit 0 decides: 1 and 3 begin a merged cell, 2 goes on with it.
  if (own.flags & 3) PutValue(tree, properties, el::hMerge, own.flags & 1 ? "restart" : "continue");
  if (own.GetMerge() & 1) PutValue(tree, properties, el::vMerge, own.GetMerge() == 3 ? "restart" : "continue");
  if (const StringRef name = GetTextDirection(own.flags >> 2 & 7); !name.empty() && name != "lrTb")
    PutValue(tree, properties, el::textDirection, name);
  if (const StringRef name = GetCellAlignment(own.flags >> 7 & 3); !name.empty() && name != "top")
    PutValue(tree, properties, el::vAlign, name);
  if (own.flags >> 12 & 1) tree.Put(properties, el::tcFitText);
  if (own.flags >> 13 & 1) tree.Put(properties, el::noWrap);
  const size_t size = own.borders.size() / 4;
  for (size_t i = 0; i < 4 && size > 0; ++i) {
    const Bytes border = own.borders.subspan(i * size, size);
    // A border made up of nothing but 0 and 0xFF bytes is left out, so that the table's own border
    // shows there.
    if (std::ranges::any_of(border, [](unsigned char byte) { return byte != 0 && byte != 0xFF; }))
      WriteBorder(tree, tree.Put(Gather(tree, properties, el::tcBorders), kSides[i]), border);
  }
  // Runs after the definition's values, because these modifiers are meant to replace them.
  ForEach(row.modifiers, source.file.GetForm(), [&](const Modifier& modifier) {
    // Stands before the test of the range, since shading is a list by cell and its first two bytes
    // aren't a range.
    PutCellShading(tree, properties, modifier, cell);
    // Byte 0 is the first cell and byte 1 the one behind the last: 1 and 3 mean cells 1 and 2.
    const bool is_meant = modifier.Get<uint8_t>(0) <= cell && cell < modifier.Get<uint8_t>(1);
    if (!is_meant) return;
    // Unlike above, "top" is written here, as it may have to replace another alignment from the
    // definition.
    if (modifier.code == 0xD62C)
      if (const StringRef name = GetCellAlignment(modifier.Get<uint8_t>(2)); !name.empty())
        PutValue(tree, properties, el::vAlign, name);
    if (modifier.code == 0xD632) PutMargins(tree, Gather(tree, properties, el::tcMar), modifier);
    // Byte 2 chooses the sides as in PutMargins, and the 8 bytes from 3 on are the one border for
    // all of them.
    if (modifier.code == 0xD62F)
      for (size_t i = 0; i < 4; ++i)
        if (modifier.Get<uint8_t>(2) >> i & 1)
          WriteBorder(tree, tree.Put(Gather(tree, properties, el::tcBorders), kSides[i]),
                      ByteFields(modifier.operand).GetPart(3, 8));
  });
}

}  // namespace qox::Legacy

/*
 * Reads where an object lies on a sheet and turns that into a rectangle in layout units.
 * ReadAnchor takes corners, place and size as the file has them, IsOnSheet tells whether they fit
 * together, and Find measures them against a grid. Find ignores a second corner without a first
 * one, so IsOnSheet has to be asked before.
 */
#include "ooxml/sheet/objects/SheetAnchor.h"

#include "io/schema/office/a.h"
#include "io/schema/office/x.h"
#include "io/schema/office/xdr.h"
#include "ooxml/values/Lengths.h"

namespace qox::Sheets {

namespace {

namespace a = XML::a;
namespace xdr = XML::xdr;
using XML::Node;

constexpr double kOldColumn = 1024;

// Clamps before it converts, so that huge offsets can't leave the range of layout units. With 317
// instead of 317.5 the result stays just below kMostUnits; 914400 becomes 2880.
int64_t ToLength(XML::Emu emu) {
  constexpr XML::Emu kMost = XML::Emu{Layout::kMostUnits} * 317;  // 317.5 to the unit
  return OOXML::ToUnits(std::clamp(emu, -kMost, kMost));
}

template <class T>
T ReadNumber(const Node& marker, XML::Name name) {
  const Node* number = marker.Child(name);
  return number ? XML::ParseValue<T>(number->Text().Trim(" \r\n\t"), XML::Form::plain).value_or(0) : 0;
}

std::optional<CellCorner> ReadCorner(const Node* marker) {
  if (!marker || !marker->Child(xdr::el::col) || !marker->Child(xdr::el::row)) return {};
  // The file counts from 0, cells here from 1, so column 2 becomes 3. Without the limit,
  // 4294967295 + 1 would wrap to 0; with it, the result is one beyond the last row or column,
  // which IsOnSheet refuses.
  const auto row = ReadNumber<uint32_t>(*marker, xdr::el::row), column = ReadNumber<uint32_t>(*marker, xdr::el::col);
  return CellCorner{{std::min(row, kMostRows) + 1, std::min(column, kMostColumns) + 1},
                    ReadNumber<XML::Emu>(*marker, xdr::el::colOff),
                    ReadNumber<XML::Emu>(*marker, xdr::el::rowOff)};
}

}  // namespace

SheetAnchor ReadAnchor(const Node& anchor) {
  SheetAnchor result;
  const auto find = [&anchor](XML::Name name, XML::Name other) {
    const Node* corner = anchor.Child(name);
    return ReadCorner(corner ? corner : anchor.Child(other));
  };
  result.from = find(xdr::el::from, XML::x::el::from);
  result.to = find(xdr::el::to, XML::x::el::to);
  if (const Node* place = anchor.Child(xdr::el::pos))
    result.place = {place->Get(a::Point2D::x).value_or(0), place->Get(a::Point2D::y).value_or(0)};
  if (const Node* size = anchor.Child(xdr::el::ext))
    result.size = {size->Get(a::PositiveSize2D::cx).value_or(0), size->Get(a::PositiveSize2D::cy).value_or(0)};
  return result;
}

bool SheetAnchor::IsOnSheet() const {
  const auto is_on_sheet = [](const std::optional<CellCorner>& corner) {
    return !corner || (corner->cell.row <= kMostRows && corner->cell.column <= kMostColumns);
  };
  // One corner alone needs a width or a height, and a line has just one of them. A second corner
  // without the first is refused.
  return is_on_sheet(from) && is_on_sheet(to) && (from ? to || size.x > 0 || size.y > 0 : !to);
}

CellPlace SheetAnchor::GetEnd() const { return to ? to->cell : from ? from->cell : CellPlace{1, 1}; }

SheetArea SheetAnchor::Find(const Grid& grid, bool has_old_offsets) const {
  const auto find_x = [&](const CellCorner& corner) {
    // The grid may have fewer columns than the anchor names; such a corner moves into the last
    // one.
    const uint32_t column = std::min(corner.cell.column, grid.CountColumns());
    const int64_t width = grid.GetWidth(column);
    const int64_t offset =
        has_old_offsets ? std::llround(double(width) * (double(corner.right) / kOldColumn)) : ToLength(corner.right);
    return grid.GetLeft(column) + std::clamp<int64_t>(offset, 0, width);
  };
  const auto find_y = [&](const CellCorner& corner) {
    const uint32_t row = std::min(corner.cell.row, grid.CountRows());
    return grid.GetTop(row) + std::clamp<int64_t>(ToLength(corner.down), 0, grid.GetHeight(row));
  };
  SheetArea area{ToLength(place.x), ToLength(place.y), ToLength(size.x), ToLength(size.y)};
  if (from) area.x = find_x(*from), area.y = find_y(*from);
  // Needs area.x and area.y from the line above. With one corner, the size from the file stays.
  if (from && to) area.width = find_x(*to) - area.x, area.height = find_y(*to) - area.y;
  return area;
}

}  // namespace qox::Sheets

/*
 * Paints what lies behind and between the cells of a table: backgrounds, diagonals, frames and
 * shared lines. DrawTableGround splits the rows into runs of equal shift, mirrors the columns of
 * right-to-left tables and hands each run to a GroundDrawer. That one fills the cells first, then
 * gathers the lines where cells meet, keeps the stronger of two borders, joins equal pieces and
 * draws the strongest last. Tables with space between their cells share no lines: there the table
 * and its cells get frames instead.
 */
#include "layout/paginate/tables/TableBorders.h"

#include <algorithm>
#include <array>

#include "layout/drawing/ContentHandler.h"

namespace qox::Layout {
namespace {

constexpr Border kNone;

// Kinds of lines weigh as much as in word processors, so that documents look the same. The rest count once.
int64_t GetWeight(const Border& border) {
  // Indexed by the value of the kind, so the order here must follow it. A line of kind 2 and
  // thickness 4 weighs 40 and beats one of kind 3 and thickness 30, which weighs 30.
  static constexpr uint8_t factors[] = {1, 3, 10, 1, 1, 1, 8, 9, 1, 1, 11, 12, 13, 14, 15, 16};
  if (!border.IsVisible()) return 0;
  const auto kind = static_cast<size_t>(border.kind);
  return int64_t{border.thickness} * (kind < std::size(factors) ? factors[kind] : 1);
}

// Green counts most, red least.
std::array<uint32_t, 3> GetBrightness(uint32_t color) {
  // The sums are compared in turn, a later one only where those before are equal. Pure red gives
  // {255, 0, 0} and pure blue {255, 255, 0}, so between lines of equal weight the red one wins.
  const uint32_t red = color >> 16 & 0xFF, green = color >> 8 & 0xFF, blue = color & 0xFF;
  return {red + blue + 2 * green, blue + 2 * green, green};
}

// The lighter one, or else the brighter one.
bool IsWeaker(const Border& one, const Border& other) {
  const int64_t weight = GetWeight(one), other_weight = GetWeight(other);
  return weight != other_weight ? weight < other_weight : GetBrightness(one.color) > GetBrightness(other.color);
}

// When neither is weaker, `one` stays, so the upper or left cell wins where it is passed first.
// The result refers to an argument, which has to outlive it.
const Border& GetStronger(const Border& one, const Border& other) { return IsWeaker(one, other) ? other : one; }

class GroundDrawer {
public:
  GroundDrawer(const Table& table, const std::vector<RowPart>& parts, const std::vector<Unit>& columns,
               iContentHandler& drawing)
      : m_table(table), m_parts(parts), m_columns(columns), m_drawing(drawing) {
    // Rows may be divided differently: cells over columns 0-1 and 2 in one row, and 0 and 1-2 in
    // another, give the edges 0, 1, 2 and 3.
    for (const RowPart& part : parts)
      for (const Slot& slot : table.GetSlots(part.row))
        m_edges.insert(m_edges.end(), {slot.column, slot.column + slot.columns});
    std::ranges::sort(m_edges);
    m_edges.erase(std::ranges::unique(m_edges).begin(), m_edges.end());
  }

  void Draw() {
    if (m_table.cell_spacing > 0) DrawAround();
    for (size_t part = 0; part < m_parts.size(); ++part) FillCells(part);
    if (m_table.cell_spacing > 0) return;
    // One round more than there are parts, for the line below the last. All lines are gathered
    // before the first is drawn, as their order depends on strength, not on place.
    for (size_t part = 0; part <= m_parts.size(); ++part) AddLevelLines(part);
    for (const uint32_t column : m_edges) AddUprightLines(column);
    // Where lines cross, the stronger one is seen.
    std::ranges::stable_sort(m_lines, IsWeaker, &Line::border);
    for (const Line& line : m_lines) DrawLine(line.border, line.from, line.to, m_drawing);
  }

private:
  using Slot = Table::Slot;

  // Does the cell go on from the part above?
  bool GoesOn(size_t part, const Slot& slot) const {
    // The row before must stand directly above. Where row 5 follows a repeated header, a cell that
    // began in row 3 doesn't go on, but is painted anew from here.
    return part > 0 && slot.first_row < m_parts[part].row && m_parts[part - 1].row + 1 == m_parts[part].row;
  }

  void FillCells(size_t part) {
    for (const Slot& slot : m_table.GetSlots(m_parts[part].row)) {
      const uint32_t color = slot.cell->background >> 24 ? slot.cell->background : m_table.background;
      const bool is_crossed = slot.cell->falling || slot.cell->rising;
      const bool is_framed = m_table.cell_spacing > 0;
      if ((!(color >> 24) && !is_crossed && !is_framed) || GoesOn(part, slot)) continue;
      size_t last = part;
      // A cell is painted once, down to the last of its rows that follow each other here. If it
      // covers rows 2 to 4 and only 2 and 3 have parts, it ends at the bottom of row 3.
      while (last + 1 < m_parts.size() && m_parts[last + 1].row == m_parts[last].row + 1 &&
             m_parts[last + 1].row < m_table.GetEndRow(slot))
        ++last;
      // Mirrored columns descend, so the first edge of a slot may be its right one.
      const auto [left, right] = std::minmax(m_columns[slot.column], m_columns[slot.column + slot.columns]);
      const Unit top = m_parts[part].top;
      const Area area = Shrink({left, top, right - left, m_parts[last].bottom - top}, slot);
      if (color >> 24) m_drawing.FillRect(area, color);
      AddDiagonal(slot.cell->falling, {area.x, area.y}, {area.width, area.height});
      AddDiagonal(slot.cell->rising, {area.x, area.y + area.height}, {area.width, -area.height});
      if (is_framed) DrawFrame(area, 1, [&](Direction side) { return GetCellBorder(m_table, slot, side); });
    }
  }

  Area Shrink(Area area, const Slot& slot) const {
    Sides<Unit> spacing = GetCellSpacing(m_table, slot);
    if (m_table.right_to_left) std::swap(spacing[Direction::left], spacing[Direction::right]);
    for (Unit& side : spacing.of) side = -side;
    area = Grow(area, spacing);
    // Spacing that is wider than the cell would make its size negative.
    return {area.x, area.y, std::max(area.width, 0), std::max(area.height, 0)};
  }

  // Each line lies along an edge, within the area by its whole width or by a part of it: 1 / `parts`.
  template <class Get>
  void DrawFrame(Area area, Unit parts, const Get& get) {
    BoxBorder border;
    Sides<Unit> within;
    for (const Direction side : {Direction::left, Direction::up, Direction::right, Direction::down}) {
      border[side] = get(side);
      border[side].distance = 0;
      within[side] = -border[side].GetWidth() / parts;
    }
    // Lines and their insets change sides together, or a thick line would be set in by the width
    // of the one across from it.
    if (m_table.right_to_left) {
      std::swap(border[Direction::left], border[Direction::right]);
      std::swap(within[Direction::left], within[Direction::right]);
    }
    DrawBorder(border, Grow(area, within), m_drawing);
  }

  void DrawAround() {
    const Unit left = std::min(m_columns.front(), m_columns.back()),
               right = std::max(m_columns.front(), m_columns.back());
    // Needs at least one part, which DrawTableGround ensures. Each run of equally shifted rows
    // gets a frame of its own.
    const Area area{left, m_parts.front().top, right - left, m_parts.back().bottom - m_parts.front().top};
    if (m_table.background >> 24) m_drawing.FillRect(area, m_table.background);
    DrawFrame(area, 2, [&](Direction side) { return m_table.border[side]; });
  }

  void AddDiagonal(const Rare<Border>& line, Vec from, Vec way) {
    if (!line || !line->IsVisible()) return;
    auto shape = std::make_shared<Shape>();
    shape->stroke = line->color;
    shape->width = line->thickness;
    shape->MoveTo({});
    shape->LineTo(way);
    m_drawing.MoveBy(from);
    m_drawing.AddShape(std::move(shape));
    m_drawing.MoveBy(Vec{} - from);
  }

  const Border& GetSide(const Slot* slot, Direction side) const {
    return slot ? GetCellBorder(m_table, *slot, side) : kNone;
  }

  // Above a part, or below the last one.
  void AddLevelLines(size_t part) {
    const Unit y = part < m_parts.size() ? m_parts[part].top : m_parts.back().bottom;
    Line line;
    for (size_t edge = 0; edge + 1 < m_edges.size(); ++edge) {
      const uint32_t column = m_edges[edge];
      // Neighbours are found through the parts, not by counting rows: the lower border of a
      // repeated header meets the upper one of whichever row comes next.
      const Slot* below = part < m_parts.size() ? m_table.FindSlot(column, m_parts[part].row) : nullptr;
      const Slot* above = part > 0 ? m_table.FindSlot(column, m_parts[part - 1].row) : nullptr;
      const bool is_inside = below && GoesOn(part, *below);
      const Border& border =
          is_inside ? kNone : GetStronger(GetSide(above, Direction::down), GetSide(below, Direction::up));
      Continue(line, border, {m_columns[column], y}, {m_columns[m_edges[edge + 1]], y});
    }
    // Continue stores a line only when another begins, so this pushes out the last one.
    Continue(line, kNone, {}, {});
  }

  // On the left of a column, or on the right of the last one.
  void AddUprightLines(uint32_t column) {
    Line line;
    for (const RowPart& part : m_parts) {
      const Slot* right = m_table.FindSlot(column, part.row);
      // The column is unsigned, so 0 has to be kept from wrapping around.
      const Slot* left = column > 0 ? m_table.FindSlot(column - 1, part.row) : nullptr;
      const bool is_inside = left && right && left->cell == right->cell;
      const Border& border =
          is_inside ? kNone : GetStronger(GetSide(left, Direction::right), GetSide(right, Direction::left));
      Continue(line, border, {m_columns[column], part.top}, {m_columns[column], part.bottom});
    }
    Continue(line, kNone, {}, {});
  }

  struct Line {
    Border border;
    Vec from, to;
  };

  // Pieces of equal lines are drawn as one.
  void Continue(Line& line, const Border& border, Vec from, Vec to) {
    if (border == line.border && from == line.to) {
      line.to = to;
      return;
    }
    // Mirrored columns run from right to left: pieces 100 to 60 and 60 to 0 join as 100 to 0 and
    // are turned here. Turning them earlier would break the comparison with `line.to`.
    if (line.from.x > line.to.x) std::swap(line.from, line.to);
    if (line.border.IsVisible()) m_lines.push_back(line);
    line = {border, from, to};
  }

  const Table& m_table;
  const std::vector<RowPart>& m_parts;
  const std::vector<Unit>& m_columns;
  iContentHandler& m_drawing;
  std::vector<uint32_t> m_edges;  // columns where a cell begins or ends: lines change only there
  std::vector<Line> m_lines;
};

}  // namespace

Sides<Unit> GetCellSpacing(const Table& table, const Table::Slot& slot) {
  // Two neighbours give half each, and the outer edges have no neighbour to share with. With 20,
  // the first cell of a row keeps 20 on its left and 10 on its right.
  const Unit whole = table.cell_spacing, half = whole / 2;
  if (whole <= 0) return {};
  return {{slot.column == 0 ? whole : half, slot.first_row == 0 ? whole : half,
           slot.column + slot.columns == table.CountColumns() ? whole : half,
           table.GetEndRow(slot) == table.CountRows() ? whole : half}};
}

const Border& GetCellBorder(const Table& table, const Table::Slot& slot, Direction side) {
  const Rare<BoxBorder>& own = slot.cell->border;
  // A side that is set but not visible doesn't hide the line of the table.
  if (own && (*own)[side].IsVisible()) return (*own)[side];
  // Even the outermost cells take the inner lines here, as the table's own border is drawn apart
  // from them, around the whole.
  if (table.cell_spacing > 0)
    return side == Direction::left || side == Direction::right ? table.between_columns : table.between_rows;
  switch (side) {
    case Direction::left:
      return slot.column == 0 ? table.border[side] : table.between_columns;
    case Direction::right:
      return slot.column + slot.columns == table.CountColumns() ? table.border[side] : table.between_columns;
    case Direction::up:
      return slot.first_row == 0 ? table.border[side] : table.between_rows;
    case Direction::down:
      break;
  }
  return table.GetEndRow(slot) == table.CountRows() ? table.border[side] : table.between_rows;
}

void DrawTableGround(const Table& table, const std::vector<RowPart>& parts, const std::vector<Unit>& columns,
                     iContentHandler& drawing) {
  if (parts.empty()) return;
  // Rows that stand elsewhere have no lines in common.
  const auto other = std::ranges::find_if(parts, [&](const RowPart& part) { return part.shift != parts[0].shift; });
  if (other != parts.end()) {
    // Shifts of 0, 0, 30, 0 end up as three runs. A cell that reaches over such a break is painted
    // again in the next run, with a line on top.
    DrawTableGround(table, {parts.begin(), other}, columns, drawing);
    return DrawTableGround(table, {other, parts.end()}, columns, drawing);
  }
  if (const Vec shift{parts[0].shift, 0}; shift.x) {
    std::vector<RowPart> unmoved = parts;
    // Without a shift left, the inner call goes on to draw instead of moving again.
    for (RowPart& part : unmoved) part.shift = 0;
    drawing.MoveBy(shift);
    DrawTableGround(table, unmoved, columns, drawing);
    return drawing.MoveBy(Vec{} - shift);
  }
  if (!table.right_to_left) return GroundDrawer(table, parts, columns, drawing).Draw();
  std::vector<Unit> mirrored;
  // Only the places turn, while column numbers keep their order: 0, 40, 100 become 100, 60, 0.
  for (const Unit place : columns) mirrored.push_back(columns.back() - place);
  GroundDrawer(table, parts, mirrored, drawing).Draw();
}

}  // namespace qox::Layout

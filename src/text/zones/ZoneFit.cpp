/*
 * Matches zones and tables with the lines of text around them, and removes lines that a zone
 * replaces. Comparisons with zones take place in the frame of a layer, and changed boxes are
 * turned back to the page. The Fitter first notes which zone owns which run, then goes through the
 * zones, layers and blocks and grows or trims each box, so a later block meets the box that
 * earlier ones have left. TurnTable and TrimTable work on the page itself.
 */
#include "text/zones/ZoneFit.h"

#include <algorithm>
#include <iterator>
#include <unordered_map>

#include "text/layout/Fits.h"

namespace qox::PDF::Text {
namespace {

double WidthOf(const Rect& r) noexcept { return r.x2 - r.x1; }
double HeightOf(const Rect& r) noexcept { return r.y2 - r.y1; }

bool IsMostlyInside(const Rect& box, const Rect& zone) noexcept {
  Rect both;
  return both.IntersectRect(box, zone) && WidthOf(both) > 0.8 * WidthOf(box) && HeightOf(both) > 0.8 * HeightOf(box);
}

// Owners are settled in the constructor, against the zones before any of them grows, and they keep
// one zone from taking lines of another. They are found by the address of a run, so the blocks
// must stay unchanged while a Fitter is in use.
class Fitter {
public:
  Fitter(std::vector<Zone>& zones, std::span<const Layer> layers) : m_zones(zones), m_layers(layers) {
    for (const Layer& layer : layers) {
      for (const Block& block : *layer.blocks) {
        for (const Line& line : block.lines) {
          for (const RunPtr& run : line.runs) AssignToZone(*run, layer);
        }
      }
    }
  }

  void Fit() {
    for (m_zone = 0; m_zone < m_zones.size(); ++m_zone) {
      for (const Layer& layer : m_layers) {
        for (const Block& block : *layer.blocks) Fit(block, layer);
      }
    }
  }

private:
  enum Relation { e_apart, e_belongs, e_sticks_out_beside, e_sticks_out_above };

  void AssignToZone(const Run& run, const Layer& layer) {
    double best = 0;
    for (size_t i = 0; i < m_zones.size(); ++i) {
      const Rect zone = m_zones[i].box.Transform(layer.to_frame);
      Rect both;
      if (!IsMostlyInside(run.box, zone) || !both.IntersectRect(run.box, zone)) continue;
      // The zone with the largest share of the run owns it; between equal shares the earlier zone
      // does.
      if (WidthOf(both) * HeightOf(both) <= best) continue;
      best = WidthOf(both) * HeightOf(both);
      m_owners[&run] = i;
    }
  }

  void Fit(const Block& block, const Layer& layer) {
    Rect& on_page = m_zones[m_zone].box;
    const Rect zone = on_page.Transform(layer.to_frame);
    // Only paragraphs can be dismissed this early. A single line beside the zone goes on, since
    // Relate lets equations reach a little beyond their edges.
    if (Rect both; block.IsParagraph() && !both.IntersectRect(block.box, zone)) return;
    // All lines of the block are judged by the zone as it was before the block, while the changes
    // gather here. One line's growth therefore can't draw in the next.
    Rect fitted = zone;
    for (const Line& line : block.lines) {
      const bool is_lone_run = !block.IsParagraph() && line.runs.size() == 1;
      Apply(Relate(line, zone, is_lone_run), line.box, fitted);
    }
    // Trimming from two sides can leave nothing between the edges; the zone then keeps its box.
    if (fitted.x1 < fitted.x2 && fitted.y1 < fitted.y2 && !fitted.Equals(zone))
      on_page = fitted.Transform(layer.to_frame.Inverse());
  }

  Relation Relate(const Line& line, const Rect& zone, bool is_lone_run) const {
    // One run that another zone owns is enough to keep the whole line out.
    for (const RunPtr& run : line.runs) {
      if (const auto owner = m_owners.find(run.get()); owner != m_owners.end() && owner->second != m_zone)
        return e_apart;
    }
    const Rect& box = line.box;
    const ZoneKind kind = m_zones[m_zone].kind;
    Rect near = zone, both;
    if (kind == ZoneKind::equation && !both.IntersectRect(box, zone)) {
      const double reach = std::min(0.025 * HeightOf(zone), 0.15 * HeightOf(box));
      near.Inflate(reach, reach);
    }
    // A line wholly inside asks for no change, so it counts as apart too. Past this point the
    // shared part is filled in, and the tests below measure it.
    if (zone.ContainsRect(box) || !both.IntersectRect(box, near)) return e_apart;

    // The line crosses just one of the lower and upper edges. With a zone from 100 to 200 and a
    // line from 195 to 207, only 5 of 12 are shared, less than the half that such a line needs.
    const bool sticks_out_above = (box.y1 > zone.y1 && box.y2 > zone.y2) || (box.y1 < zone.y1 && box.y2 < zone.y2);
    const bool is_strict = is_lone_run || sticks_out_above;
    // Tables take in lines more readily: one 200 wide has to share over 50 with a table, but over
    // 130 with other kinds.
    const double wanted = (kind == ZoneKind::table ? 0.25 : 0.65) * WidthOf(box);
    const bool belongs = kind == ZoneKind::equation
                             ? BelongsToEquation(box, zone, both, is_strict)
                             : WidthOf(both) > wanted && (!is_strict || HeightOf(both) > 0.5 * HeightOf(box));
    if (belongs) return e_belongs;
    // A run alone in its block can make a zone grow, but never pushes an edge back.
    if (is_lone_run) return e_apart;
    if (sticks_out_above) return e_sticks_out_above;
    return WidthOf(both) < 0.15 * WidthOf(zone) ? e_sticks_out_beside : e_apart;
  }

  // Small pieces of a formula count only next to others of it.
  bool BelongsToEquation(const Rect& box, const Rect& zone, const Rect& both, bool is_strict) const {
    const bool fits_down = !is_strict || HeightOf(both) > 0.5 * HeightOf(box);
    const bool fits_along = WidthOf(both) > 0.1 * WidthOf(box);
    if (!fits_down && !fits_along) return false;
    // Fitting in just one direction makes the line a piece, which must also be small and stand
    // near a run that the zone owns.
    const bool is_piece = fits_down != fits_along;
    if (is_piece) {
      const bool is_small = fits_along ? 0.8 * WidthOf(box) <= WidthOf(both) && WidthOf(box) <= 0.25 * WidthOf(zone) &&
                                             HeightOf(box) <= 0.5 * HeightOf(zone)
                                       : 0.9 * HeightOf(box) <= HeightOf(both) && WidthOf(box) <= 0.5 * HeightOf(zone);
      if (!is_small) return false;
    }
    // Both ends count together: 10 on the left and 15 on the right are too much for a zone 100
    // wide.
    const double outside = std::max(zone.x1 - box.x1, 0.0) + std::max(box.x2 - zone.x2, 0.0);
    if (outside >= 0.25 * WidthOf(zone)) return false;
    return !is_piece || std::any_of(m_owners.begin(), m_owners.end(), [&](const auto& owned) {
      return owned.second == m_zone && GapBetween(owned.first->box, box) < 1.5 * WidthOf(owned.first->box);
    });
  }

  static void Apply(Relation relation, const Rect& line, Rect& zone) {
    constexpr double kDistance = 1;  // from a line that doesn't belong to the zone
    if (relation == e_belongs) {
      zone = Unite(zone, line);
    } else if (relation == e_sticks_out_beside) {
      // The edge moves inwards only, to one unit from the line: a right edge at 300 goes to 294
      // for a line that begins at 295.
      if (line.x1 < zone.x1 && line.x2 < zone.x2) zone.x1 = std::max(zone.x1, line.x2 + kDistance);
      if (line.x1 > zone.x1 && line.x2 > zone.x2) zone.x2 = std::min(zone.x2, line.x1 - kDistance);
    } else if (relation == e_sticks_out_above) {
      if (line.y1 > zone.y1) zone.y2 = std::min(zone.y2, line.y1 - kDistance);
      if (line.y1 < zone.y1) zone.y1 = std::max(zone.y1, line.y2 + kDistance);
    }
  }

  std::vector<Zone>& m_zones;
  std::span<const Layer> m_layers;
  std::unordered_map<const Run*, size_t> m_owners;
  size_t m_zone = 0;
};

}  // namespace

void FitZones(std::vector<Zone>& zones, std::span<const Layer> layers) { Fitter(zones, layers).Fit(); }

void TakeText(const Zone& zone, const Layer& layer) {
  const Rect box = zone.box.Transform(layer.to_frame);
  std::vector<Block> kept;
  for (Block& block : *layer.blocks) {
    const auto is_inside = [&box](const Line& line) { return IsMostlyInside(line.box, box); };
    if (std::none_of(block.lines.begin(), block.lines.end(), is_inside)) {
      kept.push_back(std::move(block));
      continue;
    }
    // Each unbroken series of lines that stay becomes one block. If the third of four lines is
    // taken, the first two form one and the fourth another.
    bool goes_on = false;
    for (Line& line : block.lines) {
      const bool stays = !is_inside(line);
      if (stays && !goes_on) kept.emplace_back();
      if (stays) kept.back().Add(std::move(line));
      goes_on = stays;
    }
  }
  *layer.blocks = std::move(kept);
}

void TurnTable(Table& table, uint32_t turns) {
  table.turns = turns;
  std::vector<double>&rows = table.row_separators, &columns = table.column_separators;
  // Each pass makes one quarter turn: columns, counted from the last, become rows, and rows become
  // columns. In a table of 2 rows and 3 columns, the cell at row 0, column 2 moves to row 0,
  // column 0 of 3 rows and 2 columns. The counts are swapped only after the cells, which need the
  // old number of columns. The boxes stay where they are on the page.
  for (; turns > 0; --turns) {
    for (TableCell& cell : table.cells) {
      const int32_t last = table.columns - 1;
      cell = {cell.box, last - cell.last_column, last - cell.first_column, cell.first_row, cell.last_row};
    }
    std::swap(table.rows, table.columns);
    std::reverse(columns.begin(), columns.end());
    std::swap(rows, columns);
  }
}

void TrimTable(Table& table, const Rect& content, std::span<const Layer> layers) {
  constexpr double kDistance = 1;
  Rect& box = table.box;
  for (const Layer& layer : layers) {
    const Matrix2D to_page = layer.to_frame.Inverse();
    for (const Block& block : *layer.blocks) {
      for (const Line& line : block.lines) {
        const Rect r = line.box.Transform(to_page);
        Rect both;
        // The box shrinks as the loop runs, so lines that it no longer touches have no further
        // effect.
        if (!both.IntersectRect(r, box) || content.ContainsRect(r)) continue;
        // The content is never cut. With its left edge at 100, a line that ends at 80 moves the
        // table's edge to 81, and one that ends at 99.5 moves it to 100, not 100.5.
        if (r.x2 <= content.x1) box.x1 = std::max(box.x1, std::min(content.x1, r.x2 + kDistance));
        if (r.x1 >= content.x2) box.x2 = std::min(box.x2, std::max(content.x2, r.x1 - kDistance));
        if (r.y1 >= content.y2) box.y2 = std::min(box.y2, std::max(content.y2, r.y1 - kDistance));
        if (r.y2 <= content.y1) box.y1 = std::max(box.y1, std::min(content.y1, r.y2 + kDistance));
      }
    }
  }
}

}  // namespace qox::PDF::Text

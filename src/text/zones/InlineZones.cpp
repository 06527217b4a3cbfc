// Zones that stand in a line of text, such as formulas.
#include <algorithm>

#include "text/zones/ZoneFit.h"

namespace qox::PDF::Text {
namespace {

// Where the zone belongs among the runs of the line; 0 in front of them, and none behind the last one.
std::optional<size_t> FindPlace(const Rect& zone, const Line& line) {
  const double height = zone.y2 - zone.y1, line_height = line.box.y2 - line.box.y1;
  const double shared = std::min(zone.y2, line.box.y2) - std::max(zone.y1, line.box.y1);
  if (zone.x2 <= line.box.x1 || zone.x1 >= line.box.x2 || height >= 2 * line_height) return std::nullopt;
  if (shared <= 0 || (shared <= 0.6 * height && shared <= 0.6 * line_height)) return std::nullopt;
  if (zone.x1 < line.box.x1) return zone.x2 < line.box.x2 ? std::optional<size_t>(0) : std::nullopt;
  if (zone.x2 > line.box.x2) return std::nullopt;
  for (size_t i = 1; i < line.runs.size(); ++i) {
    const Rect &before = line.runs[i - 1]->box, &next = line.runs[i]->box;
    if (before.x1 <= zone.x1 && (before.x2 <= zone.x1 || zone.x2 <= next.x2)) return i;
  }
  return std::nullopt;
}

}  // namespace

bool InsertIntoLine(RunPtr& zone, const Layer& layer) {
  for (Block& block : *layer.blocks) {
    // Paragraphs are passed over, so the one line at the front is all that a block tried here is
    // asked for. The zone is moved from only on success; after false the caller still holds it.
    if (block.IsParagraph()) continue;
    Line& line = block.lines[0];
    const std::optional<size_t> place = FindPlace(zone->box, line);
    if (!place) continue;
    zone->size = line.size;
    line.Insert(*place, std::move(zone));
    block.box = line.box;
    return true;
  }
  return false;
}

void FindMargins(const Line& line, std::vector<Zone>& zones) {
  // This value stands for "no text run seen"; the lower edge of the first run then serves as the
  // baseline.
  double baseline = -1e300;
  for (const RunPtr& run : line.runs) {
    if (!IsZone(*run)) baseline = std::max(baseline, run->baseline);
  }
  // The last run is left out, as InsertIntoLine puts no zone behind it. Between two neighboring
  // zones the gap is noted once, as the left distance of the second.
  for (size_t i = 0; i + 1 < line.runs.size(); ++i) {
    const Run &run = *line.runs[i], &next = *line.runs[i + 1];
    if (!IsZone(run) || (i == 0 && IsZone(next))) continue;
    Zone& zone = zones[GetZoneIndex(run.fragments[0].glyphs[0].position)];
    if (i) zone.left = run.box.x1 - line.runs[i - 1]->box.x2;
    if (!IsZone(next)) zone.right = next.box.x1 - run.box.x2;
    zone.bottom = run.box.y1 - (baseline > -1e300 ? baseline : line.runs[0]->box.y1);
  }
}

}  // namespace qox::PDF::Text

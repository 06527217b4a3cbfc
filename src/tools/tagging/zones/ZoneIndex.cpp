/*
 * Finds the zone in which a piece of page content lies. ZoneIndex collects the zones that can take
 * content, with a normalized copy of each rect, and BandIndex sorts these boxes into horizontal
 * bands so that a lookup tests few of them. The index is a snapshot holding raw pointers: build it
 * after the rects are moved to the page, and do not use it once its zones are dissolved or
 * removed.
 */
#include "tools/tagging/zones/ZoneIndex.h"

#include <algorithm>
#include <cmath>

namespace qox::PDF::structure_zones {
namespace {

constexpr size_t kMostBands = 256;

bool TakesText(ZoneType type) {
  return type == ZoneType::span || type == ZoneType::list_label || type == ZoneType::text_line ||
         type == ZoneType::page_number;
}
bool TakesGraphics(ZoneType type) {
  return type == ZoneType::span || type == ZoneType::image || type == ZoneType::graphic;
}

// All of it, or at least that part in both directions
bool Covers(const Rect& zone, const Rect& content, double part) {
  Rect shared;
  return zone.ContainsRect(content) ||
         (shared.IntersectRect(zone, content) && shared.x2 - shared.x1 >= part * (content.x2 - content.x1) &&
          shared.y2 - shared.y1 >= part * (content.y2 - content.y1));
}

}  // namespace

double GetArea(const Rect& rect) { return std::abs((rect.x2 - rect.x1) * (rect.y2 - rect.y1)); }

double GetSharedArea(const Rect& a, const Rect& b) {
  Rect shared;
  return shared.IntersectRect(a, b) ? GetArea(shared) : 0;
}

// Ten boxes between y 0 and 100 make ten bands of 10 units, and a box from 25 to 47 is listed in
// bands 2 to 4. Boxes need y1 <= y2, or they would land in no band.
BandIndex::BandIndex(std::span<const Rect> boxes) : m_bands(std::clamp(boxes.size(), size_t(1), kMostBands)) {
  if (boxes.empty()) return;
  m_bottom = boxes[0].y1;
  double top = boxes[0].y2;
  for (const Rect& box : boxes) m_bottom = std::min(m_bottom, box.y1), top = std::max(top, box.y2);
  if (top > m_bottom) m_bands_per_unit = static_cast<double>(m_bands.size()) / (top - m_bottom);
  for (uint32_t i = 0; i < boxes.size(); ++i)
    for (size_t band = GetBand(boxes[i].y1); band <= GetBand(boxes[i].y2); ++band) m_bands[band].push_back(i);
}

size_t BandIndex::GetBand(double y) const {
  const double band = (y - m_bottom) * m_bands_per_unit;
  // Values beyond the ends fall into the first or last band, as does the top edge itself.
  return band > 0 ? static_cast<size_t>(std::min(band, static_cast<double>(m_bands.size() - 1))) : 0;
}

std::span<const uint32_t> BandIndex::GetAt(double y) const { return m_bands[GetBand(y)]; }

ZoneIndex::ZoneIndex(StructureZone& page) {
  Add(page, nullptr);
  m_bands = std::make_unique<BandIndex>(m_boxes);
}

// Everything below a header or footer remembers the outermost one. m_places and m_boxes grow
// together, so one index serves both.
void ZoneIndex::Add(StructureZone& zone, StructureZone* artifact) {
  if (!artifact && IsArtifact(zone)) artifact = &zone;
  if (HasArea(zone.rect) && (TakesText(zone.type) || TakesGraphics(zone.type))) {
    m_places.push_back({&zone, artifact});
    m_boxes.push_back(zone.rect);
    m_boxes.back().Normalize();
    if (zone.type == ZoneType::image) m_images.push_back(&zone);
  }
  for (const auto& kid : zone.kids) Add(*kid, artifact);
}

StructureZone* ZoneIndex::Find(bool is_text, const Rect& content) const {
  constexpr double kNearlyAll = 0.85, kHalf = 0.5;
  StructureZone* const zone = FindCovering(is_text, content, kNearlyAll);
  // Zones in whole numbers cut through small letters, which their words would lack.
  return zone || !is_text ? zone : FindCovering(is_text, content, kHalf);
}

StructureZone* ZoneIndex::FindCovering(bool is_text, const Rect& content, double part) const {
  const Place* best = nullptr;
  double best_score = 0;
  for (const uint32_t i : m_bands->GetAt((content.y1 + content.y2) / 2)) {  // a zone that covers it covers its middle
    const Place& place = m_places[i];
    if (!(is_text ? TakesText(place.zone->type) : TakesGraphics(place.zone->type))) continue;
    if (!Covers(m_boxes[i], content, part)) continue;
    const double shared = GetSharedArea(m_boxes[i], content);
    // Content without area stops here, which also keeps the division below from dividing by zero.
    if (shared <= 0) continue;
    // Favours the tightest zone: content of area 10 wholly inside scores 1.05 in a zone of 200 but
    // 1.5 in one of 20.
    const double score = shared / GetArea(m_boxes[i]) + shared / GetArea(content);
    // A zone of the text proper beats one in a header or footer whatever the scores; between two
    // of the same sort the higher score wins, and the earlier one on a tie.
    const bool is_better = !best || (!best->artifact == !place.artifact ? score > best_score : !place.artifact);
    if (is_better) best = &place, best_score = score;
  }
  // Content in a header or footer is given to that zone as a whole, not to the span within it.
  return !best ? nullptr : best->artifact ? best->artifact : best->zone;
}

}  // namespace qox::PDF::structure_zones

/*
 * Builds and tidies the tree of zones that the reader fills and StructureOutput writes. A zone
 * owns its kids and points back to its parent, and Add keeps the two in step. DissolveSpans lifts
 * marks out of spans, and RemoveEmptyZones drops branches that hold no written content, so both
 * belong before the output.
 */
#include "tools/tagging/zones/StructureZone.h"

#include <algorithm>
#include <cmath>

namespace qox::PDF::structure_zones {

ZoneType GetZoneType(StringRef name) {
  static constexpr std::pair<const char*, ZoneType> kNames[] = {
      {"heading", ZoneType::heading},
      {"paragraph", ZoneType::paragraph},
      {"textLine", ZoneType::text_line},
      {"list", ZoneType::list},
      {"listItem", ZoneType::list_item},
      {"table", ZoneType::table},
      {"tr", ZoneType::row},
      {"td", ZoneType::data_cell},
      {"th", ZoneType::header_cell},
      {"textbox", ZoneType::text_box},
      {"image", ZoneType::image},
      {"graphic", ZoneType::graphic},
      {"group", ZoneType::group},
      {"toc", ZoneType::toc},
      {"tocItem", ZoneType::toc_item},
      {"header", ZoneType::header},
      {"footer", ZoneType::footer},
      {"pageNumber", ZoneType::page_number},
      {"span", ZoneType::span},
  };
  // The match is exact, including case. Labels and bodies of list items have no name here, since
  // their keys in the description identify them.
  for (const auto& [known, type] : kNames)
    if (name == known) return type;
  return ZoneType::unknown;
}

// The reference stays valid while the parent gains more kids, because the vector moves pointers
// and not zones.
StructureZone& StructureZone::Add(std::unique_ptr<StructureZone> kid) {
  kid->parent = this;
  return *kids.emplace_back(std::move(kid));
}

// Swapped corners still count as area, since their differences multiply to a number other than
// zero.
bool HasArea(const Rect& rect) {
  const double area = (rect.x2 - rect.x1) * (rect.y2 - rect.y1);
  return std::isfinite(area) && area != 0;
}

void DissolveSpans(StructureZone& zone) {
  std::vector<std::unique_ptr<StructureZone>> old;
  // The kids are taken out first so that Add can refill the list while the old one is walked.
  // Order is kept: a span with marks 1 and 2 followed by mark 3 leaves 1, 2, 3.
  old.swap(zone.kids);
  for (std::unique_ptr<StructureZone>& kid : old) {
    DissolveSpans(*kid);
    if (kid->type != ZoneType::span) {
      zone.Add(std::move(kid));
      continue;
    }
    for (std::unique_ptr<StructureZone>& content : kid->kids) zone.Add(std::move(content));
  }
}

namespace {

bool HasContent(const StructureZone& zone) {
  if (zone.type == ZoneType::mark) return static_cast<bool>(zone.owner);
  return StandsForAnnotation(zone) || std::ranges::any_of(zone.kids, [](const auto& kid) { return HasContent(*kid); });
}

void RemoveUnwrittenMarks(StructureZone& zone) {
  std::erase_if(zone.kids, [](const auto& kid) { return kid->type == ZoneType::mark && !kid->owner; });
  for (const auto& kid : zone.kids) RemoveUnwrittenMarks(*kid);
}

}  // namespace

bool RemoveEmptyZones(StructureZone& zone) {
  if (zone.type == ZoneType::mark) return !zone.owner;
  // A table with content anywhere keeps even its empty cells, since dropping one would shift its
  // neighbours into other columns.
  if (StandsForAnnotation(zone) || (zone.type == ZoneType::table && HasContent(zone))) {
    RemoveUnwrittenMarks(zone);
    return false;
  }
  std::erase_if(zone.kids, [](const auto& kid) { return RemoveEmptyZones(*kid); });
  return zone.kids.empty();
}

}  // namespace qox::PDF::structure_zones

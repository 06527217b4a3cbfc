// Finds the zone that a piece of content belongs to.
#pragma once

#include <span>

#include "tools/tagging/zones/StructureZone.h"

namespace qox::PDF::structure_zones {

// Boxes by their height on the page, so that only those are looked at that lie beside a place.
class BandIndex {
public:
  explicit BandIndex(std::span<const Rect> boxes);
  std::span<const uint32_t> GetAt(double y) const;  // in their order

private:
  size_t GetBand(double y) const;

  double m_bottom = 0, m_bands_per_unit = 0;
  std::vector<std::vector<uint32_t>> m_bands;
};

class ZoneIndex {
public:
  explicit ZoneIndex(StructureZone& page);

  // Null when there is none. For what lies in a header or footer, that one.
  StructureZone* Find(bool is_text, const Rect& content) const;
  const std::vector<StructureZone*>& GetImages() const noexcept { return m_images; }

private:
  struct Place {
    StructureZone* zone;
    StructureZone* artifact;  // the header or footer around it, or null
  };
  void Add(StructureZone& zone, StructureZone* artifact);
  StructureZone* FindCovering(bool is_text, const Rect& content, double part) const;

  std::vector<Place> m_places;
  std::vector<Rect> m_boxes;
  std::vector<StructureZone*> m_images;
  std::unique_ptr<BandIndex> m_bands;
};

double GetSharedArea(const Rect& a, const Rect& b);
double GetArea(const Rect& rect);

}  // namespace qox::PDF::structure_zones

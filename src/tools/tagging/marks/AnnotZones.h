// The annotations of a page among its zones.
#pragma once

#include "pdf/doc/Page.h"
#include "tools/tagging/zones/StructureZone.h"

namespace qox::PDF::structure_zones {

class AnnotZones {
public:
  // Gives the zones that name an annotation theirs.
  AnnotZones(const Page& page, StructureZone& zones);

  std::vector<SDF::Obj*> GetFreeLinks() const;  // that nobody has named
  // Puts each link around the marks that it covers, once spans are gone, and all others at the end of the page.
  void Place();

private:
  void Assign(StructureZone& zone);
  void PlaceLink(StructureZone& host, SDF::Obj& link, StructureZone& first_mark);

  StructureZone& m_zones;
  std::vector<SDF::Obj*> m_annots;  // in their order; null for those that have a place
};

}  // namespace qox::PDF::structure_zones

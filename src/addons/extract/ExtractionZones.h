// Which parts of pages programs look at:
//
//   "InclusionZones": [null, [[x1, y1, x2, y2], ...]], "ExclusionZones": [...]
//
// Each page has its place in the arrays. Zones are in the page's own space.
#pragma once

#include <map>
#include <vector>

#include "base/values/Options.h"
#include "graphics/vector/PathStorage.h"
#include "graphics/vector/Quad.h"
#include "pdf/doc/Page.h"

namespace qox::PDF {

struct ExtractionZones {
  std::vector<Rect> included{}, excluded{};  // without the first ones: the whole page
};
std::map<uint32_t, ExtractionZones> ReadExtractionZones(OptionsBase& options);  // by page number

// What is left of a page
class ExtractionArea {
public:
  ExtractionArea(const Page& page, const ExtractionZones& zones);
  double GetShare(const Quad& quad);  // of what the quad covers: 0 to 1

private:
  PathStorage m_area;
};

}  // namespace qox::PDF

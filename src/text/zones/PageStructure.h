// What recognized zones make of the text of a page.
#pragma once

#include <vector>

#include "text/layout/Blocks.h"
#include "text/zones/Zone.h"

namespace qox::PDF::Text {

struct PageStructure {
  PageZones zones;               // as they fit the text
  std::vector<CellPlace> lines;  // where each line of the page stands
};

}  // namespace qox::PDF::Text

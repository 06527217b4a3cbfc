// Decides where marked content begins and ends: around as much as possible, but never across one end of a text object.
//
//   BT (a) ET BT (b) ET    of one zone: one mark around both
//   BT (a) (c) ET          of two zones: two marks within the text object
//   /Fm Do                 of one zone: a mark around the form; else its copy gets marks
#pragma once

#include "tools/tagging/marks/PageContent.h"

namespace qox::PDF::structure_zones {

// An error for a page with too many forms that need marks inside, as each becomes a copy for each place. Marks get
// their numbers, those of the page and of each form from 0 on. What was joined into another one stays without.
void JoinRuns(Content& page, StructureZone& zones);

}  // namespace qox::PDF::structure_zones

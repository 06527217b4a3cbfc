// Content that gets another place in the order in which a page is painted. It is marked where it stands, and where it
// has to go; then it is taken from the one place to the other. No mark stays.
//
//   /QoxLifted <</Id 7>> BDC ... EMC      /QoxLifted <</Id 7>> DP
#pragma once

#include <string>

#include "editor/page/write/OwnObjects.h"

namespace qox::PDF::Editor {

std::string BeginLifted(uint32_t id);  // up to the next EMC
std::string PlaceLifted(uint32_t id);
void MoveLifted(const Page& page, uint32_t id, OwnObjects& objects);

}  // namespace qox::PDF::Editor

// Content that gets another place in the order in which a page is painted. It is marked where it stands, and where it
// has to go; then it is taken from the one place to the other. Its marks are points, as they needn't fit in with those
// of the content. None of them stays.
//
//   /QoxLifted <</Id 7 /At 1>> DP
#pragma once

#include <string>

#include "editor/page/write/OwnObjects.h"

namespace qox::PDF::Editor {

enum class LiftedMark : uint8_t { end, begin, place };  // the last one is where it has to go
std::string ToOperator(LiftedMark mark, uint32_t id);
void MoveLifted(const Page& page, uint32_t id, OwnObjects& objects);

}  // namespace qox::PDF::Editor

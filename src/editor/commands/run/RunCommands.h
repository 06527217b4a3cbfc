// Runs commands on the current document, one after the other, and tells what each has done.
#pragma once

#include <string>

#include "base/core/StringRef.h"

namespace qox::PDF::Editor {

//   <Command Name="Edit Page"><StartPage>1</StartPage></Command>
//   <Command Name="DeleteObject"><OID>A-B</OID></Command>
//
// gives
//
//   <UlvexServerResults><Commands>
//     <Command Name="Edit Page"><Page>...</Page><Status>OK</Status></Command>
//     <Command Name="DeleteObject"><Status>OK</Status></Command>
//   </Commands></UlvexServerResults>
//
// The first one that fails ends the list with an EditError, which names it. Those before it have done their work.
std::string RunCommands(StringRef commands);

}  // namespace qox::PDF::Editor

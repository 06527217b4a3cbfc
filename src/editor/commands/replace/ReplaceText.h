// The command "Replace Text"
//
//   <Command Name="Replace Text"><MatchCase>true</MatchCase>
//     <Replace><From><Text>colour</Text></From><To><Text>color</Text></To></Replace></Command>
#pragma once

#include "editor/commands/Command.h"

namespace qox::PDF::Editor {

CommandTable GetTextCommands();

}  // namespace qox::PDF::Editor

// Fonts that the document gets in place of others for letters that these don't have. It keeps the list: see
// EditFonts.cpp.
//
//   <Substitute font="Minion" uid="a1b2">Noto Serif</Substitute>    <SubstituteAllChars/>    for all letters
//   <ReplaceDict>fonts.txt</ReplaceDict>                            with lines such as "Minion -> Noto Serif"
#pragma once

#include "editor/commands/Command.h"

namespace qox::PDF::Editor {

void ReadReplacedFonts(CommandRun& run);
void AddReplacedFonts(CommandRun& run);  // to the answer

}  // namespace qox::PDF::Editor

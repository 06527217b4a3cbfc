// Text that has no place in the document yet gets a frame of its own, where the command says. Its story names none:
//
//   <DOC><STORY><p>Read <b>this</b> first.</p></STORY></DOC>
#pragma once

#include <optional>
#include <string>

#include "editor/commands/text/NewFrame.h"

namespace qox::PDF::Editor {

// The first story of a file, if it is one. The file loses it, and is empty when it has no other.
std::optional<NewFrame> TakeNewStory(CommandRun& run, std::string& file);

// Tells callers the numbers of the frame, which is the result, and of its paragraphs.
uint32_t PlaceNewStory(CommandRun& run, uint32_t page, const NewFrame& frame);

}  // namespace qox::PDF::Editor

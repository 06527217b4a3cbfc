// What a frame of text looks like to commands that know it as one object.
#pragma once

#include <functional>

#include "editor/page/edit/ItemEdits.h"
#include "editor/story/Story.h"

namespace qox::PDF::Editor {

struct FrameLook {
  Paint fill{}, stroke{};  // of its first letter
  double line_width = 0;   // of outlines; -1 when letters differ
};
FrameLook GetFrameLook(const Story& story, const Frame& frame, const PageItems& items);

// What earlier edits gave to single letters gives way to what all of the frame gets.
void ChangeOwnLooks(Story& story, const Frame& frame, const std::function<void(Dress& dress)>& change);

}  // namespace qox::PDF::Editor

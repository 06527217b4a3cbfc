// Finds out which paragraphs of a story are read one after the other, so that all of them move when one grows.
#pragma once

#include "editor/recognition/MarkReader.h"

namespace qox::PDF::Editor {

void FindFrames(Story& story, const MarkReader& marks);

}  // namespace qox::PDF::Editor

// Finds the gaps of lines that are no blanks: what stands behind one has a place of its own, where it begins or ends.
#pragma once

#include "editor/recognition/MarkReader.h"

namespace qox::PDF::Editor {

void FindTabs(Story& story, const MarkReader& marks);

}  // namespace qox::PDF::Editor

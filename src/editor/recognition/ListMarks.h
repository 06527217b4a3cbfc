// The marks with which items of lists begin: bullets, numbers, letters.
#pragma once

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

bool IsListItem(const TextLine& line);
// Whether its text stands in several columns. What follows the mark of an item is no column.
bool HasColumns(const TextLine& line);

}  // namespace qox::PDF::Editor

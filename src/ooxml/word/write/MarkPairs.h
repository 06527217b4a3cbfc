// Bookmarks, comments, moved text and fields have a mark at each end. What conditions and loops have left of them:
#pragma once

#include "io/schema/Tree.h"

namespace qox::OOXML {

// Takes out marks that have lost their other end, and those of a second copy, since names and comments stand once.
// What the source has of this stays.
void CleanMarks(XML::Tree& tree, const XML::Node& source, const XML::Node& made);

}  // namespace qox::OOXML

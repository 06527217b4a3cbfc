// Comments: who has said what, and about which text.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// Into the flow document, which has no others, before anything else is built. Where it has none, marks in the text have
// no effect.
void ReadComments(const WordBuild& build);

// The text behind the mark belongs to a comment, or no longer. True for a reference to a comment that hasn't begun: it
// is about this place, and ends with the next call.
bool PassCommentMark(WordBuild& build, const XML::Node& mark);

// The comments that are about the text in hand
const std::vector<int32_t>& GetOpenComments(WordBuild& build);

}  // namespace qox::OOXML

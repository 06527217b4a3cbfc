// Comments: who has said what, and about which text.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// Into the flow document, which has no others, before anything else is built. Where it has none, marks in the text have
// no effect.
void ReadComments(const WordBuild& build);

// The text behind the mark belongs to a comment, or no longer.
void PassCommentMark(WordBuild& build, const XML::Node& mark);

// Whether a comment ends here that no text belongs to, as it is about a picture or about this place. It needs some to
// be seen: what is written before the mark is passed belongs to it.
bool LacksPlace(WordBuild& build, const XML::Node& mark);

// The comments that are about the text in hand, which gives them their place
const std::vector<int32_t>& PlaceComments(WordBuild& build);

}  // namespace qox::OOXML

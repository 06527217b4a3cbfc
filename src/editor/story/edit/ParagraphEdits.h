// Divides the paragraphs of a story, joins them, and says where their lines begin and end. The lines are still to be
// set.
#pragma once

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

size_t FindParagraph(const Story& story, uint32_t line);
size_t FindFrameOf(const Story& story, size_t paragraph);

// What is read from there on begins the next paragraph, which looks like this one. Either of them may be empty, and so
// many that are empty may stand between them.
void DivideParagraph(Story& story, uint32_t line, size_t letter, uint32_t empty = 0);
void JoinParagraphs(Story& story, size_t first);  // with the next one, which is in the same frame
void SetAlignment(Story& story, size_t paragraph, Alignment alignment);
void SetAlignment(Story& story, size_t paragraph, char code);  // as in StyleEntries.h; 0 changes nothing

}  // namespace qox::PDF::Editor

// Sets single lines whose letters have changed.
#pragma once

#include "editor/reflow/Reflow.h"

namespace qox::PDF::Editor {

// One letter behind the other, from a place on the line on, and what follows a tab at its stop. Blanks become wider by
// `stretch`, but for those in front of a tab.
void PlaceLetters(TextLine& line, double begin, double stretch);
uint32_t CountStretched(const TextLine& line);  // blanks
double MeasureLine(const TextLine& line);       // when nothing stretches it

// Whether the line can go on ending with the same word. Then it is set.
bool KeepWords(Story& story, const Paragraph& paragraph, uint32_t line);
// Whether the first word of the next line, which has changed, has room at the end of this one
bool HasRoomForNext(const Story& story, const Paragraph& paragraph, uint32_t line);
// Makes the dots of a line as long as the room that its texts leave, so that it goes on ending where it did. False: it
// has none, or no room for them.
bool FitLeader(Story& story, uint32_t line, WordDivider& divider);
// Dots that look like the old ones, in place of a tab of a line that is set
void FillWithDots(Story& story, TextLine& line, size_t tab, const Letter& old, double pitch, WordDivider& divider);
// The rest of the line moves along. What stands behind a tab stays, as long as it can. False: it doesn't fit.
bool SetLine(Story& story, const Paragraph& paragraph, uint32_t line, const ReflowSettings& settings);

}  // namespace qox::PDF::Editor

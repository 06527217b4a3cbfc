// The text of frames as lists, while it goes from one frame to another.
#pragma once

#include <vector>

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

struct ParagraphText {
  Paragraph paragraph;
  std::vector<TextLine> lines;
};
using ParagraphTexts = std::vector<ParagraphText>;

// By frames. The story has no text until it gets it back.
std::vector<ParagraphTexts> TakeText(Story& story);
void PutText(Story& story, std::vector<ParagraphTexts> texts);

bool IsEmpty(const ParagraphTexts& texts);
// What has no room in its frame, whose last baseline may stand at the bottom. It stays a part of its paragraph, as the
// name tells.
ParagraphTexts TakeFrom(ParagraphTexts& texts, double bottom);
// Its lines begin and end as far from the edges as before. In a frame that is as wide, they stay as they are.
void Fit(ParagraphText& text, const Stretch& from, const Stretch& to, double top);
void Append(ParagraphTexts& texts, ParagraphTexts more);  // parts of one paragraph become one

}  // namespace qox::PDF::Editor

/*
 * Reads and changes the look of a frame of text, letter by letter, along the lines of its
 * paragraphs. GetFrameLook sums up the letters that aren't blank as one look. ChangeOwnLooks
 * rewrites the dresses of letters that have one and marks their lines and the story as changed.
 */
#include "editor/commands/objects/FrameLook.h"

#include <cmath>

#include "editor/story/LetterLooks.h"

namespace qox::PDF::Editor {
namespace {

template <class Lines, class Visit>
void ForEachLine(Lines& lines, const Story& story, const Frame& frame, Visit visit) {
  // The lines of a frame are one unbroken stretch, and the frame must have at least one paragraph.
  for (uint32_t i = story.paragraphs[frame.begin].begin; i < story.paragraphs[frame.end - 1].end; ++i) visit(lines[i]);
}

}  // namespace

FrameLook GetFrameLook(const Story& story, const Frame& frame, const PageItems& items) {
  const LetterLooks looks(story, items);
  FrameLook look;
  const Letter* last = nullptr;
  ForEachLine(story.lines, story, frame, [&](const TextLine& line) {
    for (const Letter& letter : line.letters) {
      if (letter.IsBlank() || (last && LookAlike(story, *last, letter))) continue;
      // Widths of 1 and 1.0004 count as equal, 1 and 1.001 don't. Once the width is -1 it stays
      // so, as no real width comes near it.
      constexpr double kSame = 0.0005;
      const double width = looks.GetLineWidth(letter);
      if (!last)
        look = {looks.GetFill(letter), looks.GetStroke(letter), width};
      else if (std::abs(width - look.line_width) >= kSame)
        look.line_width = -1;
      last = &letter;
    }
  });
  return look;
}

void ChangeOwnLooks(Story& story, const Frame& frame, const std::function<void(Dress& dress)>& change) {
  ForEachLine(story.lines, story, frame, [&](TextLine& line) {
    for (Letter& letter : line.letters) {
      // Dress 0 is a letter without a look of its own, so there is nothing to give way.
      if (letter.dress == 0) continue;
      Dress dress = story.GetDress(letter);
      change(dress);
      const uint32_t number = story.AddDress(dress);
      if (number == letter.dress) continue;
      letter.dress = number;
      line.is_moved = story.is_changed = true;
    }
  });
}

}  // namespace qox::PDF::Editor

/*
 * Counts the lines that fit between the end of a paragraph and the nearest thing below it, be it
 * the margin, other text, a path or a picture.
 */
#include "editor/reflow/Room.h"

#include <algorithm>
#include <cmath>

#include "editor/recognition/Paragraphs.h"
#include "tools/content/ContentWalk.h"

namespace qox::PDF::Editor {
namespace {

// The nearest height below the paragraph at which a path or a picture begins. What the paragraph stands on is none.
double FindTopBelow(const Story& story, const Paragraph& paragraph, double bottom) {
  const TextLine& last = story.lines[paragraph.end - 1];
  ContentWalk walk([&](const Element& element) {
    Rect box;
    if (!IsPaintingElement(element) || element.GetType() == Element::e_text || element.GetType() == Element::e_form ||
        !element.GetBBox(box))
      return;
    box = ToFrame(box, last.along);
    if (box.x1 < paragraph.right && box.x2 > paragraph.left && box.y2 < last.y) bottom = std::max(bottom, box.y2);
  });
  walk.AddPage(story.page);
  return bottom;
}

}  // namespace

uint32_t CountFreeLines(const Story& story, const Paragraph& paragraph) {
  const TextLine& last = story.lines[paragraph.end - 1];
  if (!(paragraph.spacing > 0)) return 0;
  constexpr double kApart = 1.5;  // lines: so far paragraphs stay from each other
  const Rect page = ToFrame(story.page.GetCropBox(), last.along);
  double bottom = page.y1 + 2 * kLeastMargin;
  // Only lines that overlap the paragraph's width count. With a spacing of 12, one at 200 lets the
  // paragraph go down to 218.
  for (const TextLine& line : story.lines)
    if (line.along == last.along && line.y < last.y - paragraph.spacing / 2 && !line.letters.empty() &&
        line.begin < paragraph.right && line.end > paragraph.left)
      bottom = std::max(bottom, line.y + kApart * paragraph.spacing);
  // When text alone leaves no room, the content of the page needn't be walked through.
  if (last.y - bottom < paragraph.spacing) return 0;
  bottom = FindTopBelow(story, paragraph, bottom);
  constexpr double kMost = 1000;
  // The 0.01 keeps a gap of just three lines from counting as two when the division comes out
  // slightly below 3.
  return static_cast<uint32_t>(std::clamp((last.y - bottom) / paragraph.spacing + 0.01, 0., kMost));
}

}  // namespace qox::PDF::Editor

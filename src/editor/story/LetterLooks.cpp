/*
 * Says how letters look now: paints and line widths that an edit has put into the dress come
 * first, then those in the graphics state of the item that shows the letter.
 */
#include "editor/story/LetterLooks.h"

namespace qox::PDF::Editor {

bool LookAlike(const Story& story, const Letter& a, const Letter& b) {
  return a.dress == b.dress && a.covers == b.covers && story.FindLook(a.position) == story.FindLook(b.position) &&
         story.GetFont(a).GetSDFObj() == story.GetFont(b).GetSDFObj();
}

double LetterLooks::GetSize(const TextLine& line, const Letter& letter) const {
  const Look* const look = m_story.FindLook(letter.position);
  // A height of 12, a dress size of 1.5 and a line at half its old scale give 9.
  return look ? look->height * m_story.GetDress(letter).size * line.GetChange() : 0;
}

Paint LetterLooks::GetPaint(const Letter& letter, bool fill) const {
  const Dress& dress = m_story.GetDress(letter);
  if (const std::optional<Paint>& own = fill ? dress.fill : dress.stroke) return *own;
  const PageItem* const item = m_items.Find(letter);
  // A line width from an edit is enough for an outline: the stroke paint of the state counts then,
  // though the item isn't stroked.
  if (!item || !(fill ? item->IsFilled() : item->IsStroked() || dress.line_width)) return {};
  const GState& state = *item->state;
  return fill ? Paint{state.GetFillColorSpace(), state.GetFillColor()}
              : Paint{state.GetStrokeColorSpace(), state.GetStrokeColor()};
}

double LetterLooks::GetLineWidth(const Letter& letter) const {
  const Dress& dress = m_story.GetDress(letter);
  if (dress.line_width) return *dress.line_width;
  const PageItem* const item = m_items.Find(letter);
  return item && GetPaint(letter, false).space ? item->state->GetLineWidth() : 0;
}

}  // namespace qox::PDF::Editor

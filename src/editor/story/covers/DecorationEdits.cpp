/*
 * Adds and removes lines under or through chosen letters, each line being a filled path with a
 * cover that its letters refer to by number. What kind of line a cover is follows from its
 * thickness and height alone, so nothing else has to be stored. Decorate clears the range first,
 * then adds one path and one cover for it. Undecorate only takes letters out of covers and splits
 * a cover cut in the middle; the paths get their new length, or go, when PlaceCoverLines runs
 * afterwards.
 */
#include "editor/story/covers/DecorationEdits.h"

#include <algorithm>
#include <set>
#include <span>

#include "editor/story/LetterLooks.h"
#include "editor/story/covers/CoverEdits.h"
#include "graphics/vector/PathCodes.h"

namespace qox::PDF::Editor {
namespace {

// Of the size: so high above the place of a line, which is the lower edge of its letters
constexpr double kBaseline = 0.21;

bool IsOfKind(const Cover& cover, DecorationKind kind) {
  if (cover.paths.empty() || cover.areas.empty()) return false;
  constexpr double kThickest = 0.5, kLowest = kBaseline + 0.1;  // of the size; bars behind text are none
  // Both margins count from the place of the line, so their sum is the thickness and half their
  // difference the height of the middle. At size 10, a box from 4 to 5 above it is 1 thick with
  // its middle at 4.5, over the limit of 3.1, and so strikes through.
  const Cover::Area& area = cover.areas.front();
  const bool is_above = (area.above - area.below) / 2 > kLowest * area.size;
  return area.above + area.below < kThickest * area.size && is_above == (kind == DecorationKind::strike_through);
}

std::optional<uint32_t> FindDecoration(const Story& story, const Letter& letter, DecorationKind kind) {
  for (const uint32_t cover : story.cover_sets[letter.covers])
    if (IsOfKind(story.covers[cover], kind)) return cover;
  return {};
}

// On the page, from the first letter to the last one
Quad GetLineQuad(const TextLine& line, const Letter& first, const Letter& last, DecorationKind kind) {
  const double size = line.size * line.scale, middle = line.y + kBaseline * size + GetUsualOffset(kind, size),
               half = GetUsualThickness(size) / 2;
  // Letters and lines are placed along and across the direction of the text, so the box is upright
  // there, and the matrix turns it onto the page.
  const Rect box{first.x, middle - half, last.x + last.advance * line.scale, middle + half};
  return ToQuad(box, Matrix2D(line.along.x, line.along.y, -line.along.y, line.along.x));
}

PageItem& AddPath(PageItems& items, const Quad& quad, const Paint& paint) {
  // At the end of the order and in no group, so it is drawn over what is there already.
  PageItem& path = items.Add(items.order.size(), nullptr, ItemKind::path);
  path.codes = {e_moveto, e_lineto, e_lineto, e_lineto, e_closepath};
  for (const Point& corner : quad) path.points.insert(path.points.end(), {corner.x, corner.y});
  path.paint = PaintCode::fill;
  if (paint.space) {
    path.state.Edit().SetFillColorSpace(paint.space);
    path.state.Edit().SetFillColor(paint.color);
  }
  path.quad = quad;
  return path;
}

template <class Change>
void ChangeCovers(Story& story, Letter& letter, Change change) {
  // Letters with the same covers share a set, so a copy is changed and the letter gets its number.
  // Sorting makes the order in which covers were added irrelevant.
  std::vector<uint32_t> covers = story.cover_sets[letter.covers];
  change(covers);
  std::ranges::sort(covers);
  letter.covers = story.cover_sets.GetNumber(covers);
}

}  // namespace

bool IsDecorated(const Story& story, const Letter& letter, DecorationKind kind) {
  return FindDecoration(story, letter, kind).has_value();
}

void Decorate(Story& story, PageItems& items, const TextSelection& chosen, DecorationKind kind) {
  Undecorate(story, items, chosen, kind);  // one line lies over all of them
  items.BeginChange();
  const TextItems texts(story, &items);
  const LetterLooks looks(story, items);
  for (const LetterRange& range : chosen) {
    TextLine& line = story.lines[range.line];
    size_t begin = range.begin, end = range.end;
    while (begin < end && line.letters[begin].IsBlank()) ++begin;
    while (end > begin && line.letters[end - 1].IsBlank()) --end;
    // Blanks at the ends get no line, and a range of blanks gets none at all. Blanks between
    // letters are covered like these.
    if (begin == end) continue;
    const Letter &first = line.letters[begin], &last = line.letters[end - 1];
    Quad quad = GetLineQuad(line, first, last, kind);
    Cover cover;
    // Stored before the quad follows its text item, because PlaceCoverLines applies that move
    // itself.
    cover.areas = {MakeArea(line, first, last, quad)};
    if (const PageItem* const text = texts.Find(first))
      for (Point& corner : quad) GetWholeMove(*text).Mult(&corner.x, &corner.y);
    cover.paths = {&AddPath(items, quad, looks.GetFill(first))};
    // The index that the cover is about to get, so it has to be taken before the cover is added.
    const auto number = static_cast<uint32_t>(story.covers.size());
    story.covers.push_back(std::move(cover));
    for (size_t i = begin; i < end; ++i)
      ChangeCovers(story, line.letters[i], [number](std::vector<uint32_t>& covers) { covers.push_back(number); });
  }
}

void Undecorate(Story& story, PageItems& items, const TextSelection& chosen, DecorationKind kind) {
  for (const LetterRange& range : chosen) {
    const std::span<Letter> letters = story.lines[range.line].letters;
    const std::span<Letter> front = letters.first(range.begin), rest = letters.subspan(range.end);
    // Each cover once, however many letters it loses. It stays in the story even without letters,
    // as the numbers of those behind it must not shift.
    std::set<uint32_t> gone;
    for (Letter& letter : letters.subspan(range.begin, range.end - range.begin))
      if (const std::optional<uint32_t> old = FindDecoration(story, letter, kind)) {
        gone.insert(*old);
        ChangeCovers(story, letter, [old](std::vector<uint32_t>& covers) { std::erase(covers, *old); });
      }
    if (!gone.empty()) items.BeginChange();
    for (const uint32_t old : gone) {
      const auto has_old = [&](const Letter& letter) { return FindDecoration(story, letter, kind) == old; };
      // Only a cover with letters left on both sides needs a second one. If letters 0 to 9 lose 3
      // to 5, then 0 to 2 keep the old cover and 6 to 9 get the new one.
      if (std::ranges::none_of(front, has_old) || std::ranges::none_of(rest, has_old)) continue;
      const auto number = static_cast<uint32_t>(story.covers.size());  // of a line that begins anew behind the range
      Cover cover = story.covers[old];
      // A path of its own, or both covers would pull the same one to different places.
      cover.paths = {&CopyPath(items, *cover.paths[0])};
      story.covers.push_back(std::move(cover));
      for (Letter& letter : rest)
        if (has_old(letter))
          ChangeCovers(story, letter,
                       [&](std::vector<uint32_t>& covers) { std::ranges::replace(covers, old, number); });
    }
  }
}

}  // namespace qox::PDF::Editor

/*
 * Turns a rectangle or two points on a page into selected text with its areas and, if asked, HTML.
 * The methods that select clear the last result, let PreparePage read the page unless its text is
 * already held, and write into m_selected through a SelectionOutput. For points, PageBlocks finds
 * a start and an end place; SelectByStruct puts them in text order, snaps and extends them, and
 * Write walks the lines from one to the other. SelectToPageEdge works out a corner of the text and
 * leaves the rest to SelectByStruct.
 */
#include "text/select/SinglePageTextSelection.h"

#include <algorithm>

#include "base/text/ScriptClass.h"

namespace qox::PDF::Text {
namespace {

// Edges that just touch count, so a rectangle without width or height still hits what it lies on.
// Both need x1 <= x2 and y1 <= y2, which is why SelectByRect normalizes its area.
bool Meet(const Rect& a, const Rect& b) noexcept {
  return a.x1 <= b.x2 && b.x1 <= a.x2 && a.y1 <= b.y2 && b.y1 <= a.y2;
}

bool IsPunctuation(const WordView& word, int i) {
  return Uni::IsPunctuationChar(word.GetText()[static_cast<size_t>(i)]);
}

// Back to where the word begins that the place is in, behind its punctuation
int SnapBack(const WordView& word, int glyph) {
  // In "(end!" a place before glyph 3 moves to 1, behind the bracket.
  int i = glyph;
  while (i > 0 && !IsPunctuation(word, i - 1)) --i;
  return i;
}

int SnapForward(const WordView& word, int glyph) {
  const int count = static_cast<int>(word.GetText().size());
  // An end place lies behind the last glyph taken, so the search starts one glyph earlier. In
  // "(end!" 3 becomes 4, while 5 stays: the "!" before it stops the search at 4, and the result
  // never lies before the given place.
  int i = std::max(glyph, 1) - 1;
  while (i < count && !IsPunctuation(word, i)) ++i;
  return std::max(i, glyph);
}

// Snapping uses a glyph number as an index into the UTF-16 text. Where the counts differ, as with
// a glyph that takes two units, the place stays unsnapped.
bool HasSimpleGlyphs(const WordView& word) {
  return word.GetText().size() == static_cast<size_t>(word.GetGlyphCount());
}

TextPlace EndOf(const LineView& line) {
  WordView word = line.GetFirstWord();
  for (WordView next = word.GetNext(); next.IsValid(); next = next.GetNext()) word = next;
  return {line, word, word.GetGlyphCount()};
}

}  // namespace

bool SinglePageTextSelection::PreparePage(const Page& page, const std::atomic<bool>* cancel) {
  // Only the page is compared, so changed extraction options or layers need ReleaseText before
  // they count for the same page.
  if (IsPrepared() && m_page.GetSDFObj() == page.GetSDFObj()) return true;
  ReleaseText();
  if (options.has_own_layers) m_extractor.SetLayers(options.layers);
  m_extractor.right_to_left = options.right_to_left;
  m_extractor.Begin(page, nullptr, options.extraction | e_keep_ligatures, cancel);
  // A cancelled reading may have stopped partway, so its text must not be kept.
  if (cancel && *cancel) {
    ReleaseText();
    return false;
  }
  m_blocks = PageBlocks(m_extractor.GetText(), options.right_to_left);
  // Set last, because IsPrepared goes by it: text and blocks are complete by then.
  m_page = page;
  return true;
}

void SinglePageTextSelection::ReleaseText() {
  m_page = Page();
  m_blocks = PageBlocks();
  m_extractor = TextExtractor();  // it knows layers that may be gone by its next page
}

bool SinglePageTextSelection::IntersectsText(const Rect& area) const {
  for (LineView line = FirstLine(m_extractor.GetText()); line.IsValid(); line = line.GetNext()) {
    if (!Meet(line.GetBox(), area)) continue;
    for (WordView word = line.GetFirstWord(); word.IsValid(); word = word.GetNext()) {
      if (Meet(word.GetBox(), area)) return true;
    }
  }
  return false;
}

bool SinglePageTextSelection::SelectByRect(const Page& page, const Rect& rect, bool whole_line) {
  constexpr double kLettersBetweenWords = 3;
  // Cleared before the page is read, so a failure leaves nothing selected.
  Clear();
  if (!PreparePage(page)) return false;
  Rect area = rect;
  area.Normalize();
  SelectionOutput out(m_selected, options.with_html);
  // 0 while no word has been taken, so that no separator comes before the first one.
  int last_line = 0;
  for (LineView line = FirstLine(m_extractor.GetText()); line.IsValid(); line = line.GetNext()) {
    if (!Meet(line.GetBox(), area)) continue;
    for (WordView word = line.GetFirstWord(); word.IsValid(); word = word.GetNext()) {
      if (!whole_line && !Meet(word.GetBox(), area)) continue;
      if (last_line) last_line == line.number ? out.AddSpace() : out.AddLineBreak();
      last_line = line.number;
      out.Add(word, 0, word.GetGlyphCount(), kLettersBetweenWords);
    }
    // With whole_line, the first line that the area meets is taken in full and the later ones are
    // left out.
    if (whole_line) break;
  }
  out.Finish(options.right_to_left);
  return !m_selected.quads.empty();
}

std::optional<PageBlocks::Range> SinglePageTextSelection::FindPlaces(const Page& page, Point start, Point end) {
  if (!PreparePage(page)) return std::nullopt;
  return m_blocks.Find(start, end, options.starts_anywhere);
}

bool SinglePageTextSelection::SelectByStruct(const Page& page, Point start, Point end) {
  Clear();
  if (!PreparePage(page)) return false;
  std::optional<PageBlocks::Range> range = m_blocks.Find(start, end, options.starts_anywhere);
  if (!range) return false;
  const bool is_backward = range->end.Order() < range->start.Order();
  // Write only goes forward, so the start must not lie behind the end.
  if (is_backward) std::swap(range->start, range->end);
  // The options belong to the ends of the drag, not of the text, so they change sides along with
  // the places.
  const bool snaps_first = is_backward ? options.snaps_end : options.snaps_start;
  const bool snaps_last = is_backward ? options.snaps_start : options.snaps_end;
  if (snaps_first && HasSimpleGlyphs(range->start.word))
    range->start.glyph = SnapBack(range->start.word, range->start.glyph);
  if (snaps_last && HasSimpleGlyphs(range->end.word)) range->end.glyph = SnapForward(range->end.word, range->end.glyph);
  if (range->start.line.number != range->end.line.number) ExtendBeyond(end, is_backward, *range);
  Write(*range);
  return !m_selected.quads.empty();
}

// Who drags far above a line wants all of it, and so does who ends far below.
void SinglePageTextSelection::ExtendBeyond(Point end, bool is_backward, PageBlocks::Range& range) const {
  const LineView& line = is_backward ? range.start.line : range.end.line;
  const Rect box = line.GetBox();
  const double height = box.y2 - box.y1;
  // For a line from y 688 to 698, a backward drag to 708 or higher takes it from its first glyph,
  // and a forward one to 678 or lower takes it to its last.
  if (is_backward && end.y - box.y2 >= height) range.start = {line, line.GetFirstWord(), 0};
  if (!is_backward && box.y1 - end.y >= height) range.end = EndOf(line);
}

void SinglePageTextSelection::Write(const PageBlocks::Range& range) {
  constexpr double kLettersBetweenWords = 6;
  SelectionOutput out(m_selected, options.with_html);
  WordView word = range.start.word;
  for (LineView line = range.start.line; line.IsValid(); line = line.GetNext()) {
    if (line.number != range.start.line.number) word = line.GetFirstWord();
    const bool is_last_line = line.number == range.end.line.number;
    for (; word.IsValid(); word = word.GetNext()) {
      // Both are true for a range within one word, which then gives just the glyphs between the
      // two places.
      const bool is_first = word.word == range.start.word.word, is_last = word.word == range.end.word.word;
      out.Add(word, is_first ? range.start.glyph : 0, is_last ? range.end.glyph : word.GetGlyphCount(),
              kLettersBetweenWords);
      if (is_last) return out.Finish(options.right_to_left);
      if (word.number < word.count) out.AddSpace();
    }
    if (is_last_line) break;
    out.JoinLines(line.GetParagraph() == line.GetNext().GetParagraph(), options.right_to_left);
  }
  out.Finish(options.right_to_left);
}

bool SinglePageTextSelection::SelectToPageEdge(const Page& page, Point from, bool to_end, bool forward) {
  Clear();
  if (!PreparePage(page)) return false;
  LineView line = FirstLine(m_extractor.GetText());
  if (!line.IsValid()) return false;
  while (to_end && line.GetNext().IsValid()) line = line.GetNext();
  const Rect box = (to_end ? EndOf(line).word : line.GetFirstWord()).GetBox();
  const Point corner = to_end ? Point{box.x2, box.y1} : Point{box.x1, box.y2};
  // For a backward drag from page 3 to page 2, `from` is the start on page 3, where both flags are
  // false. On page 2 to_end is true, so the selection starts at the bottom corner and ends at
  // `from`.
  return to_end == forward ? SelectByStruct(page, from, corner) : SelectByStruct(page, corner, from);
}

}  // namespace qox::PDF::Text

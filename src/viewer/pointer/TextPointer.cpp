/*
 * Turns drags, rectangles, search hits and whole pages into a selection held in m_text, and reads
 * it back page by page. For a drag with snapping, SelectSmartly finds the words at both ends,
 * UpdateSnapping decides which ends take whole words, and SelectAlong selects. The options of
 * m_text have to be set before the call that selects. m_whole and m_snapping describe what m_text
 * holds, so Clear resets them together with it.
 */
#include "viewer/pointer/TextPointer.h"

#include <algorithm>

#include "sdf/doc/Document.h"

namespace qox::View {

using PDF::Text::PageBlocks;
using PDF::Text::TextPlace;

namespace {

// Where the text of a page begins and ends
Point FirstCorner(const PDF::Page& page, bool right_to_left) {
  Rect box = page.GetCropBox();
  // After this x1 and y1 are the smaller values, so y2 is the top. A box from (0, 0) to (600, 800)
  // gives (0, 800), or (600, 800) from right to left.
  box.Normalize();
  return {right_to_left ? box.x2 : box.x1, box.y2};
}
// The opposite corner: for the same box (600, 0), or (0, 0) from right to left.
Point LastCorner(const PDF::Page& page, bool right_to_left) {
  Rect box = page.GetCropBox();
  box.Normalize();
  return {right_to_left ? box.x1 : box.x2, box.y1};
}

}  // namespace

TextPointer::TextPointer(const std::shared_ptr<ShownDocument>& shown) : m_doc(shown->GetDoc()), m_text(m_doc) {
  m_text.options.with_html = true;
  // Holds the document weakly, so that a waiting selection does not keep it alive. When it is
  // gone, the task is dropped.
  m_text.run_task = [weak = std::weak_ptr(shown)](const std::shared_ptr<iTask>& task) {
    if (const auto doc = weak.lock())
      doc->Start("words of a page", [task](ShownDocument& shown) {
        // The document may have been closed between queueing and running.
        if (!shown.IsClosed()) task->RunToCompletion();
      });
  };
}

void TextPointer::SetLanguage(bool right_to_left) {
  if (m_text.options.right_to_left == right_to_left) return;
  // The selection was made for the other direction, so it goes. Setting the same direction again
  // keeps it.
  Clear();
  m_text.options.right_to_left = right_to_left;
}

void TextPointer::SetLayers(std::shared_ptr<const PDF::OCG::Context> layers) {
  // Only the pointers are compared: a context that was changed in place is not noticed, so changes
  // have to come as a new object.
  if (m_layers == layers) return;
  // Has to come first, as the next lines replace the context that the options point to.
  m_text.CancelWordPreparation();
  m_layers = std::move(layers);
  m_own_layers = m_layers ? std::make_unique<PDF::OCG::Context>(*m_layers) : nullptr;
  m_text.options.layers = m_own_layers.get();
  m_text.options.has_own_layers = true;
}

void TextPointer::Clear() {
  m_text.ClearSelection();
  m_whole.clear();
  m_snapping = {};
}

bool TextPointer::SelectWhole(uint32_t page) {
  // A page that is already whole is not selected again, which keeps long drags quick. This holds
  // only while m_whole names no page that m_text has dropped.
  if (!m_whole.insert(page).second) return m_text.HasSelection();
  return m_text.SelectByRect(page, m_doc.GetPage(page).GetMediaBox());
}

bool TextPointer::SelectAlong(PagePoint start, PagePoint end, uint32_t mode, bool snaps_start, bool snaps_end) {
  const uint32_t first = std::min(start.page, end.page), last = std::max(start.page, end.page);
  m_text.options.starts_anywhere = mode == e_along_text_from_anywhere;
  m_text.options.snaps_start = snaps_start;
  m_text.options.snaps_end = snaps_end;
  // The pages at the ends are selected in part, so they are no longer whole. When a drag from page
  // 2 to 6 shrinks to 2 to 4, page 3 stays and 4 and 5 are forgotten.
  std::erase_if(m_whole, [=](uint32_t page) { return page <= first || page >= last; });
  m_text.KeepOnly(first, last);
  if (first == last) {
    m_text.SelectByStruct(first, start.point, end.point);
  } else {
    const bool is_forward = start.page < end.page;
    // The third argument is opposite for the two ends, so that each page is selected from its
    // point towards the other end. For a backward drag both turn round.
    m_text.SelectToPageEdge(start.page, start.point, is_forward, is_forward);
    m_text.SelectToPageEdge(end.page, end.point, !is_forward, is_forward);
    for (uint32_t page = first + 1; page < last; ++page) SelectWhole(page);
  }
  return m_text.HasSelection();
}

std::optional<PageBlocks::Range> TextPointer::FindWords(const PagePoint& start, const PagePoint& end) {
  if (start.page == end.page) return m_text.FindPlaces(start.page, start.point, end.point);
  const bool right_to_left = m_text.options.right_to_left;
  // The corners only complete the range on each page. Of the first range just the start is used
  // and of the second just the end, so this does for backward drags as well.
  const auto first = m_text.FindPlaces(start.page, start.point, LastCorner(m_doc.GetPage(start.page), right_to_left));
  const auto last = m_text.FindPlaces(end.page, FirstCorner(m_doc.GetPage(end.page), right_to_left), end.point);
  if (!first || !last) return std::nullopt;
  return PageBlocks::Range{first->start, last->end};
}

bool TextPointer::SelectSmartly(PagePoint start, PagePoint end, uint32_t mode) {
  // SelectAlong sets this too, but the words have to be looked up with it already in place.
  m_text.options.starts_anywhere = mode == e_along_text_from_anywhere;
  // Without words at both ends, the snapping of the last call stays in force.
  if (const auto words = FindWords(start, end)) UpdateSnapping(*words, start, end);
  return SelectAlong(start, end, mode, m_snapping.snaps_start, m_snapping.snaps_end);
}

// Who drags into another word wants it whole, and the one where the drag began, too. Who then goes back within the word
// wants a part of it.
void TextPointer::UpdateSnapping(const PageBlocks::Range& words, const PagePoint& start, const PagePoint& end) {
  Snapping& s = m_snapping;
  const Snapping before = s;
  s.start = {words.start.word.GetBox(), start.page, words.start.glyph};
  s.end = {words.end.word.GetBox(), end.page, words.end.glyph};
  s.has_begun = true;
  // The start itself has moved, so the old state no longer fits. The start will not snap again
  // until Clear; the end may, once it reaches another word.
  if (before.has_begun && (s.start != before.start || s.start.glyph != before.start.glyph)) {
    s.may_snap_start = s.snaps_start = s.snaps_end = false;
    return;
  }
  if (s.start == s.end) {
    s.snaps_end = false;
    // Neither the first nor the last glyph: in a word of 5 glyphs, those from 1 to 3. Coming back
    // to a word where the drag began within gives up snapping the start for good.
    const bool is_within = s.start.glyph != 0 && s.start.glyph != words.start.word.GetGlyphCount() - 1;
    if (s.snaps_start && is_within) s.may_snap_start = s.snaps_start = false;
    return;
  }
  if (s.may_snap_start) s.snaps_start = true;
  // Entering a word snaps the end to it. Within the same word it stays snapped until the mouse
  // turns back: in a forward drag, going from glyph 2 to 3 keeps it, from 3 to 2 ends it.
  if (s.end != before.end) {
    s.snaps_end = true;
  } else if (s.snaps_end) {
    const bool is_backward = start.page == end.page ? words.end.Order() < words.start.Order() : end.page < start.page;
    if (is_backward ? before.end.glyph < s.end.glyph : before.end.glyph > s.end.glyph) s.snaps_end = false;
  }
}

bool TextPointer::SelectInRectangle(const Viewport& view, Rect screen) {
  screen.Normalize();
  // The rectangle is relative to the window and the layout is not, so the scroll position is
  // added. A width or height of 0 counts as 1, so that a thin rectangle still meets a page.
  const IntRect visible = view.VisiblePixels(), area = screen.ToIntRectSnapped();
  const std::vector<const PlacedPage*> pages = view.Layout().GetPagesIn(
      {area.x + visible.x, area.y + visible.y, std::max<int64_t>(area.width, 1), std::max<int64_t>(area.height, 1)});
  // Beside all pages, the earlier selection stays.
  if (pages.empty()) return false;
  m_text.ClearSelection();
  // Cleared along with the selection, or SelectWhole would later skip pages that are no longer
  // selected.
  m_whole.clear();
  for (const PlacedPage* page : pages) {
    const uint32_t number = page->page.number;
    m_text.SelectByRect(number, screen.Transform(view.GetPageMatrix(number).Inverse()));
  }
  return m_text.HasSelection();
}

bool TextPointer::SelectAll(uint32_t num_pages) {
  Clear();
  for (uint32_t page = 1; page <= num_pages; ++page) SelectWhole(page);
  return m_text.HasSelection();
}

bool TextPointer::Select(const TextPart& part) {
  Clear();
  // The old selection is gone by now, even when the part has nothing to select.
  if (part.page < 1 || part.quads.empty()) return false;
  m_text.Select(static_cast<uint32_t>(part.page), {part.quads, part.text.Body(), part.html});
  return true;
}

bool TextPointer::Select(PDF::Text::Highlights highlights) {
  Clear();
  // Gathers all highlights of a page first, so that each page is handed to m_text once, with its
  // quads and text together.
  std::map<uint32_t, PDF::Text::SelectedText> pages;
  for (highlights.Begin(m_doc); highlights.HasNext(); highlights.Next()) {
    PDF::Text::SelectedText& page = pages[static_cast<uint32_t>(highlights.GetCurrentPageNumber())];
    const std::vector<Quad>& quads = highlights.GetCurrentQuads();
    page.quads.insert(page.quads.end(), quads.begin(), quads.end());
    page.text += highlights.GetCurrentTextRange().GetText().Body();
  }
  for (auto& [number, page] : pages) m_text.Select(number, std::move(page));
  return m_text.HasSelection();
}

TextPart TextPointer::GetSelected(uint32_t page) const {
  if (page == 0) page = m_text.GetFirstPage();
  const PDF::Text::SelectedText& selected = m_text.GetSelected(page);
  // A page with nothing selected gives a part whose page is -1, not the number asked for.
  if (selected.quads.empty()) return {};
  return {static_cast<int32_t>(page), selected.quads, UString(selected.text), selected.html};
}

std::shared_ptr<const TextPointer::Areas> TextPointer::GetAreas() const {
  auto areas = std::make_shared<Areas>();
  // A first page of 0 ends the loop at once. Pages without quads get no entry.
  for (uint32_t page = m_text.GetFirstPage(); page && page <= m_text.GetLastPage(); ++page)
    if (const std::vector<Quad>& quads = m_text.GetSelected(page).quads; !quads.empty()) (*areas)[page] = quads;
  return areas;
}

}  // namespace qox::View

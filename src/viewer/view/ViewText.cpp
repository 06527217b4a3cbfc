// Text that is selected or searched in a viewer.
#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "viewer/changes/GoTo.h"
#include "viewer/view/View.h"

namespace qox::View {

// Selects and searches text for the view. Ways to select end in ChangeText, which runs a change on
// the shared TextPointer and then publishes the new areas in m_selected; points of the screen are
// first turned into points of pages. The locks are taken in one order there: the document's,
// m_text_lock, then m_lock. Searches are handed to m_finder and answer through the report that was
// set before.
void View::SetSelectionMode(uint32_t mode) {
  const std::lock_guard lock(m_lock);
  m_selection_mode = mode;
}

uint32_t View::GetSelectionMode() const {
  const std::lock_guard lock(m_lock);
  return m_selection_mode;
}

bool View::ChangeText(const std::function<bool(TextPointer&)>& change) {
  std::shared_ptr<ShownDocument> shown;
  std::shared_ptr<TextPointer> text;
  std::shared_ptr<const PDF::OCG::Context> layers;
  bool right_to_left;
  {
    // Copies what is needed and lets go of m_lock before waiting for the document, since m_lock is
    // taken again at the end, inside the other two locks. Holding it here would reverse that order
    // and could deadlock.
    const std::lock_guard lock(m_lock);
    shown = m_shown;
    text = m_text;
    layers = m_settings->layers;
    right_to_left = m_viewport.Layout().How().right_to_left;
  }
  if (!shown) return false;
  const std::shared_lock reading(shown->GetDocument().lock);
  if (shown->GetDoc().IsXFA()) return false;  // its page only says that it can't be shown
  const std::lock_guard text_lock(m_text_lock);
  text->SetLanguage(right_to_left);
  text->SetLayers(std::move(layers));
  const bool has_selected = change(*text);
  const std::shared_ptr<const TextPointer::Areas> areas = text->GetAreas();
  const std::lock_guard lock(m_lock);
  // Another document may have brought another m_text meanwhile; the areas of the old one must not
  // replace its selection.
  if (text == m_text) m_selected = areas;
  return has_selected;
}

bool View::SelectOnScreen(Point from, Point to) {
  if (GetSelectionMode() != e_in_rectangle) return SelectAlongScreen(from, to, Snap::none);
  const Viewport view = GetViewport();
  return ChangeText([&](TextPointer& text) { return text.SelectInRectangle(view, {from.x, from.y, to.x, to.y}); });
}

bool View::SelectAlongScreen(Point from, Point to, Snap snap) {
  const Viewport view = GetViewport();
  const IntRect visible = view.VisiblePixels();
  const auto find_page = [&](Point p) {
    constexpr double kFar = 1e9;
    // A point may be dragged far outside, and llrint has no defined result for a value like 1e30.
    // Within 1e9 the sum stays in range.
    return view.Layout().GetNearestPage(visible.x + std::llrint(std::clamp(p.x, -kFar, kFar)),
                                        visible.y + std::llrint(std::clamp(p.y, -kFar, kFar)));
  };
  const uint32_t first = find_page(from), last = find_page(to);
  return SelectAlong(view.ScreenToPage(from, first), first, view.ScreenToPage(to, last), last, snap);
}

bool View::SelectAlong(Point from, int64_t first_page, Point to, int64_t last_page, Snap snap) {
  const Viewport view = GetViewport();
  if (!view.Shape().IsPage(first_page) || !view.Shape().IsPage(last_page)) return false;
  const PagePoint start{static_cast<uint32_t>(first_page), from}, end{static_cast<uint32_t>(last_page), to};
  // Any other mode, the rectangle too, counts as e_along_text here, because two points with pages
  // describe a run of text.
  const uint32_t mode = GetSelectionMode() == e_along_text_from_anywhere ? e_along_text_from_anywhere : e_along_text;
  return ChangeText([&](TextPointer& text) {
    if (snap == Snap::smart) return text.SelectSmartly(start, end, mode);
    // Snap::start gives true, false; Snap::both gives true, true; Snap::none gives false, false.
    return text.SelectAlong(start, end, mode, snap == Snap::start || snap == Snap::both,
                            snap == Snap::end || snap == Snap::both);
  });
}

bool View::SelectAll() {
  const uint32_t count = GetViewport().Shape().NumPages();
  return ChangeText([count](TextPointer& text) { return text.SelectAll(count); });
}

bool View::Select(const TextPart& part) {
  // ShowSelected runs only after a successful selection, because it reads the part's first quad.
  return ChangeText([&](TextPointer& text) { return text.Select(part); }) && ShowSelected(part);
}

bool View::Select(const PDF::Text::Highlights& highlights) {
  return ChangeText([&](TextPointer& text) { return text.Select(highlights); }) && ShowSelected(GetSelection(0));
}

// Its first piece comes into the window, if it isn't there.
bool View::ShowSelected(const TextPart& part) {
  const auto page = static_cast<uint32_t>(part.page);
  const Viewport view = GetViewport();
  const Rect piece = BoxOf(part.quads[0]);
  Rect on_screen = piece.Transform(view.GetPageMatrix(page));
  on_screen.Normalize();
  const PlacedPage* const place = view.Layout().Find(page);
  // If the whole piece is already visible, only the current page changes and the view doesn't
  // jump.
  if (place && Rect(0, 0, view.Width(), view.Height()).ContainsRect(on_screen)) {
    SetCurrentPage(page);
  } else {
    Change([&] {
      if (!m_viewport.Shape().IsPage(page)) return false;
      ShowInMiddle(m_viewport, page, piece);
      return true;
    });
    // The view is the copy made before Change, so this is the page that was current earlier.
    OnPageChosen(view.CurrentPage());
  }
  return true;
}

void View::ClearSelection() {
  ChangeText([](TextPointer& text) {
    text.Clear();
    return false;
  });
  const std::lock_guard lock(m_lock);
  if (m_finder) m_finder->ForgetPlace();
}

TextPart View::GetSelection(int64_t page) const {
  std::shared_ptr<TextPointer> text;
  {
    const std::lock_guard lock(m_lock);
    text = m_text;
  }
  if (!text) return {};
  const std::lock_guard text_lock(m_text_lock);
  // Clamping keeps the cast from wrapping: 4294967297 would otherwise ask for page 1.
  return text->GetSelected(static_cast<uint32_t>(std::clamp<int64_t>(page, 0, UINT32_MAX)));
}

std::shared_ptr<const TextPointer::Areas> View::GetSelectedAreas() const {
  static const auto none = std::make_shared<const TextPointer::Areas>();
  const std::lock_guard lock(m_lock);
  // Callers get an empty list instead of null, one object shared by all of them.
  return m_selected ? m_selected : none;
}

void View::PrepareWords(uint32_t page) {
  if (!GetViewport().Shape().IsPage(page)) return;
  // Going through ChangeText gives the text its direction and layers before the words are
  // prepared. False only says that nothing was selected.
  ChangeText([page](TextPointer& text) {
    text.PrepareWords(page);
    return false;
  });
}

bool View::WereWordsPrepared(uint32_t page) const {
  std::shared_ptr<TextPointer> text;
  {
    const std::lock_guard lock(m_lock);
    text = m_text;
  }
  const std::lock_guard text_lock(m_text_lock);
  return text && text->FindPrepared(page);
}

// The corner x1, y1 alone chooses the page, so a rectangle that begins beside a page has no text.
// Neither has a page before PrepareWords.
bool View::HasTextIn(Rect screen) const {
  const Viewport view = GetViewport();
  const PlacedPage* const page = view.FindPageAt({screen.x1, screen.y1});
  std::shared_ptr<TextPointer> text;
  {
    const std::lock_guard lock(m_lock);
    text = m_text;
  }
  if (!page || !text) return false;
  const std::lock_guard text_lock(m_text_lock);
  const PDF::Text::SinglePageTextSelection* const words = text->FindPrepared(page->page.number);
  Rect area = screen.Transform(view.GetPageMatrix(page->page.number).Inverse());
  area.Normalize();
  return words && words->IntersectsText(area);
}

void View::SetFindReport(TextFinder::Report report) {
  const std::lock_guard lock(m_lock);
  m_on_found = std::move(report);
}

void View::FindText(const UString& text, uint32_t mode, int32_t page) {
  std::shared_ptr<ShownDocument> shown;
  std::shared_ptr<TextFinder> finder;
  TextFinder::Question question{.text = text, .mode = mode, .page = page};
  {
    const std::lock_guard lock(m_lock);
    const uint32_t count = m_viewport.Shape().NumPages();
    // A plain comparison would turn a page of -1 into 4294967295 and refuse it, though anything
    // below 1 stands for the current page.
    QOX_REQUIRE_AS("pg_num <= m_doc_shape.ApparentNumPages()", std::cmp_less_equal(page, count),
                   "Page is outside the document's range");
    shown = m_shown;
    finder = m_finder;
    if (page < 1) question.page = static_cast<int32_t>(m_viewport.CurrentPage());
    question.right_to_left = m_viewport.Layout().How().right_to_left;
    question.layers = m_settings->layers;
    question.report = m_on_found;
  }
  if (shown) {
    const std::shared_lock reading(shown->GetDocument().lock);
    if (shown->GetDoc().IsXFA()) shown.reset();
  }
  if (shown) {
    finder->Find(*shown, std::move(question));
  } else if (question.report) {
    // Without a document that can be searched, the report still comes, at once and on the caller's
    // thread, so nobody waits for it in vain.
    question.report(false, {});
  }
}

void View::CancelFindText() {
  const std::lock_guard lock(m_lock);
  if (m_finder) m_finder->Cancel();
}

double View::GetFindProgress() const {
  const std::lock_guard lock(m_lock);
  return m_finder ? m_finder->GetProgress() : 1;
}

}  // namespace qox::View

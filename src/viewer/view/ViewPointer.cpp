// What lies under the pointer: links, annotations, corners to snap to, paragraphs.
#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "text/page/LineWalk.h"
#include "viewer/view/View.h"

namespace qox::View {

using PDF::Annot;

// Answers what lies at a point or along a line of the screen by finding the page there, turning
// the point into page coordinates and looking that page up. Most lookups work on their own copy of
// the viewport and hold a shared pointer to the document, so that neither changes under them;
// those that walk the document's annotations or text also hold its shared lock. Shapes of
// annotations and corners to snap to are kept for each page in m_shapes and m_corners.
// PrepareAnnots has to come before FindPreparedAnnot, while SnapToNearest starts its own
// preparation.
void View::EnableLinks(bool enable) {
  const std::lock_guard lock(m_lock);
  m_finds_links = enable;
  if (m_links) m_links->Enable(enable);
}

std::optional<PDF::Text::WebLink> View::FindLinkAt(Point screen) const {
  const std::lock_guard lock(m_lock);
  const PlacedPage* const page = m_viewport.FindPageAt(screen);
  if (!page || !m_links) return std::nullopt;
  return m_links->FindAt(page->page.number, m_viewport.ScreenToPage(screen, page->page.number));
}

void View::PrepareAnnots(uint32_t page, double distance, double least_width) {
  const std::shared_ptr<ShownDocument> shown = Shown();
  const Viewport view = GetViewport();
  if (!shown || !view.Shape().IsPage(page)) return;
  // The work holds the document only weakly, so waiting work doesn't keep a closed document alive;
  // if it has gone, the result is null. The viewport and both widths are copied, so the shapes fit
  // the view as it was at this call.
  m_shapes.Prepare(*shown, page, [=, weak = std::weak_ptr(shown)](const std::atomic<bool>& cancel) {
    std::shared_ptr<const MouseShapes> result;
    if (const auto doc = weak.lock())
      result = std::make_shared<const MouseShapes>(
          PageShapes(doc->GetDoc().GetPage(page), page, view, least_width, &cancel), distance);
    return result;
  });
}

bool View::WereAnnotsPrepared(uint32_t page) const { return m_shapes.Find(page) != nullptr; }

// Reads only prepared shapes and takes no lock on the document, so a writer can't hold it up. The
// distance is the one given to PrepareAnnots. No page, an unprepared page and a miss all give
// e_unknown.
Annot::Type View::FindPreparedAnnot(Point screen) const {
  const Viewport view = GetViewport();
  const PlacedPage* const page = view.FindPageAt(screen);
  const std::shared_ptr<const MouseShapes> known = page ? m_shapes.Find(page->page.number) : nullptr;
  const AnnotShape* const shape = known ? known->shapes.FindAt(view, screen, known->distance, false) : nullptr;
  return shape ? shape->type : Annot::e_unknown;
}

// Unlike FindPreparedAnnot, this builds the shapes anew at each call, with the distance of the
// caller and the layers of the current settings.
SDF::Obj* View::FindAnnotAt(Point screen, double distance, double least_width) const {
  const std::shared_ptr<ShownDocument> shown = Shown();
  const Viewport view = GetViewport();
  const PlacedPage* const place = view.FindPageAt(screen);
  if (!shown || !place) return nullptr;
  const std::shared_lock reading(shown->GetDocument().lock);
  const uint32_t number = place->page.number;
  const std::shared_ptr<const DrawSettings> settings = GetSettings();
  // The comments shown beside the document come first, so where one of them overlaps an annotation
  // of the document, the comment is found.
  for (const PDF::Page& page : {settings->FindComments(number), shown->GetDoc().GetPage(number)}) {
    if (!page.IsValid()) continue;
    const PageShapes shapes(page, number, view, least_width, nullptr, settings->layers.get());
    if (const AnnotShape* const shape = shapes.FindAt(view, screen, distance, true)) return shape->annot;
  }
  return nullptr;
}

std::vector<SDF::Obj*> View::FindAnnotsAlong(Point from, Point to) const {
  const std::shared_ptr<ShownDocument> shown = Shown();
  if (!shown) return {};
  const std::shared_lock reading(shown->GetDocument().lock);
  const Viewport view = GetViewport();
  const IntRect visible = view.VisiblePixels();
  // Points count from the window's corner and the layout from its own, so the visible origin is
  // added: with visible.x at 300 and from.x at 12.6 this asks for 313. The nearest page is taken,
  // so a line may begin between pages. Only the start chooses the page, wherever the line ends.
  const uint32_t page = view.Layout().GetNearestPage(visible.x + std::llrint(from.x), visible.y + std::llrint(from.y));
  const std::shared_ptr<const DrawSettings> settings = GetSettings();
  std::vector<SDF::Obj*> found;
  for (const PDF::Page& next : {shown->GetDoc().GetPage(page), settings->FindComments(page)}) {
    if (!next.IsValid()) continue;
    // The qualified name calls the free function; without it the member of the same name would
    // hide that one.
    const std::vector<SDF::Obj*> more = qox::View::FindAnnotsAlong(next, view, page, from, to, settings->layers.get());
    found.insert(found.end(), more.begin(), more.end());
  }
  return found;
}

std::vector<SDF::Obj*> View::GetAnnots(uint32_t number) const {
  const std::shared_ptr<ShownDocument> shown = Shown();
  std::vector<SDF::Obj*> annots;
  if (!shown) return annots;
  const std::shared_lock reading(shown->GetDocument().lock);
  for (const PDF::Page& page : {shown->GetDoc().FindPage(number), GetSettings()->FindComments(number)}) {
    const uint32_t count = page.IsValid() ? page.GetNumAnnots() : 0;
    for (uint32_t i = 0; i < count; ++i)
      if (SDF::Obj* const annot = page.GetAnnot(i); Annot(annot).IsValid()) annots.push_back(annot);
  }
  return annots;
}

// A page below 1 means that the annotation itself is asked for its page. The result is 0 if the
// viewport has no such page, which callers test as "none".
uint32_t View::FindPage(const Annot& annot, int64_t page) const {
  if (page < 1) page = annot.GetPage().GetIndex();
  return GetViewport().Shape().IsPage(page) ? static_cast<uint32_t>(page) : 0;
}

// Without a document or a known page, or after an exception, the answer is the annotation's own
// rectangle, which is in page coordinates and not in those of the screen.
Rect View::GetScreenRect(const Annot& annot, int64_t page) const {
  const std::shared_ptr<ShownDocument> shown = Shown();
  try {
    if (const uint32_t number = shown ? FindPage(annot, page) : 0)
      return qox::View::GetScreenRect(GetViewport(), number, annot);
  } catch (const Common::Exception&) {  // callers rely on an answer
  }
  return annot.GetRect();
}

void View::UpdateAnnot(const Annot& annot, int64_t page) {
  const std::shared_ptr<ShownDocument> shown = Shown();
  if (!shown) return;
  const std::shared_lock reading(shown->GetDocument().lock);
  const uint32_t number = FindPage(annot, page);
  if (!number) return;
  // A border reaches beyond the rectangle, and a note may be drawn larger than it.
  Rect area = GetScreenRect(annot, number).Transform(GetViewport().GetPageMatrix(number).Inverse());
  // Page and screen count y in opposite directions, so the transformed corners may have changed
  // places. Uniting and inflating need them in order.
  area.Normalize();
  area = Unite(area, annot.GetRect());
  // One unit more than the border: a width of 3 inflates the area by 4.
  const double border = 1 + annot.GetBorderStyle().width;
  area.Inflate(border, border);
  UpdatePage(number, area);
}

// The first call for a page only starts collecting its corners and returns the point as it came.
// Later calls snap, once the corners are there.
Point View::SnapToNearest(Point screen) {
  const std::shared_ptr<ShownDocument> shown = Shown();
  const Viewport view = GetViewport();
  const PlacedPage* const place = view.FindPageAt(screen);
  if (!shown || !place) return screen;
  const uint32_t page = place->page.number;
  const std::shared_ptr<const PDF::GeometryCollection> corners = m_corners.Find(page);
  if (!corners) {
    m_corners.Prepare(*shown, page, [page, weak = std::weak_ptr(shown)](const std::atomic<bool>&) {
      const auto doc = weak.lock();
      return doc ? std::make_shared<const PDF::GeometryCollection>(doc->GetDoc().GetPage(page)) : nullptr;
    });
    return screen;
  }
  const Point snapped = view.PageToScreen(corners->SnapToNearest(view.ScreenToPage(screen, page), m_snapping), page);
  // Whole pixels: a corner at 41.3, 87.6 gives 41, 88.
  return {std::nearbyint(snapped.x), std::nearbyint(snapped.y)};
}

// The corners are collected without regard to the kinds, so a change applies to pages that are
// already prepared.
void View::SetSnapping(uint32_t kinds) {
  const std::lock_guard lock(m_lock);
  m_snapping = kinds;
}

// Groups the page's lines into paragraphs, then shows the first one that holds the point and is
// big enough. It returns false if none does or if the document stays locked for longer than
// kPatience.
bool View::ShowParagraphAt(Point screen) {
  constexpr int32_t kPatience = 1000;  // milliseconds
  constexpr double kLeastPart = 0.2;   // of the page's width
  constexpr double kSpace = 10;        // around it
  const std::shared_ptr<ShownDocument> shown = Shown();
  const Viewport view = GetViewport();
  const PlacedPage* const place = view.FindPageAt(screen);
  // The lock must be tried last: the guard below adopts it, and a return between a successful try
  // and that guard would leave the document locked.
  if (!shown || !place || !shown->GetDocument().lock.timed_lock_shared(kPatience)) return false;
  const std::shared_lock reading(shown->GetDocument().lock, std::adopt_lock);
  const uint32_t number = place->page.number;
  const PDF::Page page = shown->GetDoc().GetPage(number);
  const Point at = view.ScreenToPage(screen, number);
  PDF::Text::TextExtractor text;
  text.right_to_left = view.Layout().How().right_to_left;
  text.Begin(page, nullptr, 0, nullptr);

  struct Paragraph {
    Rect box;
    int num_lines = 0;
  };
  std::map<int, Paragraph> paragraphs;
  for (PDF::Text::LineView line = FirstLine(text.GetText()); line.IsValid(); line = line.GetNext()) {
    Paragraph& paragraph = paragraphs[line.GetParagraph()];
    // The first line sets the box as it is, because uniting it with the default Rect could stretch
    // the box beyond the text.
    paragraph.box = paragraph.num_lines++ ? Unite(paragraph.box, line.GetBox()) : line.GetBox();
  }
  for (auto& [id, paragraph] : paragraphs) {
    Rect& box = paragraph.box;
    // On a page 612 wide, a paragraph has to be at least 122.4 wide.
    const bool is_wide = box.x2 - box.x1 >= kLeastPart * page.GetPageWidth();
    // The point is tested before the box grows, so the space around a paragraph doesn't count as a
    // hit.
    if (paragraph.num_lines < 2 || !is_wide || !box.Contains(at.x, at.y)) continue;
    box.Inflate(kSpace, kSpace);
    return ShowRect(number, box);
  }
  return false;
}

}  // namespace qox::View

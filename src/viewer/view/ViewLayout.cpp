// Which pages a viewer shows, where and how large.
#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "viewer/changes/GoTo.h"
#include "viewer/tiles/RegionOrder.h"
#include "viewer/view/View.h"

namespace qox::View {

// Keeps the viewer's place in the document, that is page, scroll, zoom, arrangement and window
// size, in m_viewport. Changes that show are made inside Change, whose callback returns whether
// there is something new to see; GetViewport gives out a copy that can be read without the lock.
// SetCurrentPage and ShowRect call OnPageChosen afterwards with the page shown before, so that
// opening actions run, while scrolling doesn't. Where page shapes are read again, the document's
// read lock is taken before Change.
Viewport View::GetViewport() const {
  const std::lock_guard lock(m_lock);
  return m_viewport;
}

void View::SetFit(uint32_t fit) {
  Change([&] {
    if (m_viewport.Fit() == static_cast<PageFit>(fit)) return false;
    m_viewport.SetFit(static_cast<PageFit>(fit));
    return true;
  });
}

void View::SetReferenceFit(uint32_t fit) {
  const std::lock_guard lock(m_lock);
  // Values beyond e_zoom mean no reference fit and are stored as nullopt instead of being cast.
  m_viewport.SetReferenceFit(fit > e_zoom ? std::nullopt : std::optional(static_cast<PageFit>(fit)));
}

void View::ChangeArrangement(const std::function<void(Arrangement&)>& change) {
  Change([&] {
    Arrangement how = m_viewport.Layout().How();
    change(how);
    // The whole arrangement is compared, so setting the values it already has causes no new
    // layout.
    if (how == m_viewport.Layout().How()) return false;
    m_viewport.Arrange(how);
    return true;
  });
}

void View::SetPageBox(uint32_t box) {
  const std::shared_ptr<ShownDocument> shown = Shown();
  // ReadShape reads the document, so the document lock has to be held, and it is taken before
  // Change. Without a document the lock object stays empty.
  const std::shared_lock<Common::RecursiveSharedMutex> reading =
      shown ? std::shared_lock(shown->GetDocument().lock) : std::shared_lock<Common::RecursiveSharedMutex>();
  Change([&] {
    if (m_page_box == box) return false;
    m_page_box = box;
    // Settings are shared as const. A changed copy takes their place, so whoever still holds the
    // old ones doesn't see them change midway.
    auto settings = std::make_shared<DrawSettings>(*m_settings);
    settings->options.box = static_cast<PDF::PageBox>(box);
    m_settings = std::move(settings);
    m_tiles->Clear();
    if (m_thumbs) m_thumbs->Change(m_thumb_options, m_settings);
    if (shown && shown == m_shown) m_viewport.SetShape(ReadShape(*shown), m_viewport.CurrentPage());
    return true;
  });
}

uint32_t View::GetPageBox() const {
  const std::lock_guard lock(m_lock);
  return m_page_box;
}

bool View::OnSize(int32_t width, int32_t height) {
  constexpr int32_t kSmallest = 16;
  return Change([&] {
    // A window of 0 by 0, as before its first layout, counts as 16 by 16, so later divisions and
    // fits have a size to work with.
    width = std::max(width, kSmallest);
    height = std::max(height, kSmallest);
    const IntRect before = m_viewport.VisiblePixels();
    const double zoom = m_viewport.Layout().Zoom();
    m_viewport.SetSize(width, height);
    m_tiles->SetCapacity(GetTileCapacity(width, height, kTileBudget));
    // A new size can alter the zoom as well as the visible part, so both are compared. The tile
    // capacity is set in either case.
    return before != m_viewport.VisiblePixels() || zoom != m_viewport.Layout().Zoom();
  });
}

void View::OnScroll(int32_t dx, int32_t dy) {
  Change([&] {
    const bool has_moved = m_viewport.ScrollBy(dx, dy);
    const uint32_t page = m_viewport.CurrentPage();
    // At the end of the canvas, the last page can't come into the middle.
    const bool is_at_end = (dy > 0 && page < m_viewport.Shape().NumPages()) || (dy < 0 && page > 1);
    // With page 9 of 10 current and the canvas at its lower end, scrolling down moves nothing, yet
    // the search still runs so that page 10 can become current. The result below is then true,
    // because the page has changed.
    if (has_moved || is_at_end) m_viewport.FindCurrentPage();
    return has_moved || page != m_viewport.CurrentPage();
  });
}

void View::ScrollTo(std::optional<double> x, std::optional<double> y) {
  Change([&] {
    const CanvasLayout& layout = m_viewport.Layout();
    const Point now = m_viewport.Scroll();
    // Pixels are divided by the zoom: 300 at a zoom of 2 becomes 150. An axis without a value
    // keeps its present position.
    if (!m_viewport.ScrollTo({x ? *x / layout.ZoomX() : now.x, y ? *y / layout.ZoomY() : now.y})) return false;
    m_viewport.FindCurrentPage();
    return true;
  });
}

bool View::SetCurrentPage(int64_t page) {
  const uint32_t before = GetViewport().CurrentPage();
  {
    const std::lock_guard lock(m_lock);
    // The number is still 64 bits wide here, so a value such as -1 is refused before the cast to
    // uint32_t below.
    if (m_viewport.CurrentPage() == 0 || !m_viewport.Shape().IsPage(page)) return false;
    if (m_viewport.CurrentPage() == page) return true;
  }
  Change([&] {
    const auto number = static_cast<uint32_t>(page);
    const bool from_right = m_viewport.Layout().How().right_to_left;
    const double width =
        m_viewport.Shape().Records()[number - 1].Turned(m_viewport.Layout().How().quarter_turns).Width();
    // Reading from the right starts at the page's right edge: a page 600 wide in a window of 800
    // pixels at a zoom of 2 shows 400 units, so x is 200.
    m_viewport.ShowPage(number, {from_right ? width - m_viewport.Width() / m_viewport.Layout().ZoomX() : 0, 0});
    return true;
  });
  OnPageChosen(before);
  return true;
}

bool View::GoToNextPage(int32_t direction) {
  const Viewport view = GetViewport();
  // Moves by a whole row. In two columns, a step on from page 9 of 10 gives 11, clamped to 10, and
  // a step back from page 1 gives -1, clamped to 1. Signed 64 bits keep that -1 from wrapping
  // round.
  const int64_t step = int64_t{view.Layout().NumColumns()} * direction;
  return SetCurrentPage(std::clamp<int64_t>(view.CurrentPage() + step, 1, view.Shape().NumPages()));
}

bool View::ZoomAt(double x, double y, double zoom) {
  return Change([&] { return m_viewport.ZoomAt(x, y, zoom); });
}

bool View::ShowRect(int64_t page, Rect rect) {
  const uint32_t before = GetViewport().CurrentPage();
  const bool is_shown = Change([&] {
    if (m_viewport.CurrentPage() == 0 || m_viewport.IsEmpty() || !m_viewport.Shape().IsPage(page)) return false;
    FillWith(m_viewport, static_cast<uint32_t>(page), rect);
    return true;
  });
  // Called even if nothing was shown, since it returns at once when the page is the same.
  OnPageChosen(before);
  return is_shown;
}

void View::Rotate(int quarter_turns) {
  Change([&] {
    m_viewport.Rotate(quarter_turns);
    // Pictures drawn for the former turn don't fit the new one.
    m_tiles->Clear();
    return true;
  });
}

void View::SetRightToLeft(bool right_to_left) {
  if (GetViewport().Layout().How().right_to_left == right_to_left) return;
  ChangeArrangement([=](Arrangement& how) { how.right_to_left = right_to_left; });
  ClearSelection();
}

void View::SetDevicePixelDensity(double density, double scale) {
  const std::lock_guard lock(m_lock);
  // A density of 2 gives 320, and a negative one falls back to 96.
  m_device_resolution = density >= 0 ? density * 160 : 96;
  // With a scale of 1, a resolution of 320 gives about 2.67 and 96 gives 0.8. A negative scale
  // counts as 1.
  const double device_scale = m_device_resolution * (4. / 3) / 160 * (scale >= 0 ? scale : 1);
  m_viewport.SetDeviceScale(device_scale);
  auto settings = std::make_shared<DrawSettings>(*m_settings);
  settings->options.device_scale = device_scale;
  m_settings = std::move(settings);
}

double View::GetDeviceResolution() const {
  const std::lock_guard lock(m_lock);
  return m_device_resolution;
}

void View::UpdatePageLayout() {
  const std::shared_ptr<ShownDocument> shown = Shown();
  if (!shown) return;
  const std::shared_lock reading(shown->GetDocument().lock);
  Change([&] {
    if (shown != m_shown) return false;
    const std::shared_ptr<const DocShape> shape = ReadShape(*shown);
    // Unlike ShowAnew, this doesn't compare the shapes first: the old pictures go in any case.
    m_tiles->Clear();
    ForgetPages();
    m_viewport.SetShape(shape, std::clamp(m_viewport.CurrentPage(), 1u, shape->NumPages()));
    return true;
  });
}

uint32_t View::CountVisiblePages() {
  const std::lock_guard lock(m_lock);
  QOX_REQUIRE_AS("_doc", m_shown, "No doc");
  // GetVisiblePage reads this list, so it answers for the moment of the last count, whatever was
  // scrolled since. Callers have to count first.
  m_visible_pages.clear();
  for (const PlacedPage* page : m_viewport.Layout().GetPagesIn(m_viewport.VisiblePixels()))
    m_visible_pages.push_back(page->page.number);
  return static_cast<uint32_t>(m_visible_pages.size());
}

uint32_t View::GetVisiblePage(int64_t index) const {
  const std::lock_guard lock(m_lock);
  QOX_REQUIRE_AS("signed32(m_visible_pages_on_ui.size()) > idx && idx >= 0",
                 index >= 0 && std::cmp_less(index, m_visible_pages.size()), "index out of range");
  return m_visible_pages[static_cast<size_t>(index)];
}

}  // namespace qox::View

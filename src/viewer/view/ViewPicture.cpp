// What a viewer's window shows: the settings of its pictures, and what is drawn when.
#include "base/core/Exception.h"
#include "graphics/vector/Quad.h"
#include "sdf/doc/Document.h"
#include "viewer/view/View.h"

namespace qox::View {

// Composes the window's picture and decides what has to be drawn again. A change of DrawSettings
// alters a copy, which then replaces m_settings. The Update methods mark tiles and remembered page
// data as outdated, and ReadPicture puts tiles, thumbnails, background and selection together in
// m_picture. For thumbnails, GetThumbnail sends a request to the queue, while FindThumbnail looks
// for one at hand. m_lock guards this shared state, and where the document lock is needed too, it
// is taken first.
std::shared_ptr<const DrawSettings> View::GetSettings() const {
  const std::lock_guard lock(m_lock);
  return m_settings;
}

void View::ChangeSettings(const std::function<void(DrawSettings&)>& change, bool draws_again) {
  Change([&] {
    auto settings = std::make_shared<DrawSettings>(*m_settings);
    change(*settings);
    // Thumbnails have neither a border nor a grid.
    const bool changes_pages =
        draws_again && settings->has_border == m_settings->has_border && settings->has_grid == m_settings->has_grid;
    // Has to come before ReportNews, which captures m_settings as it then is.
    m_settings = std::move(settings);
    ReportNews();
    if (draws_again) m_tiles->InvalidateAll();
    // Change is for settings that make thumbnails look different. If just the border or grid
    // differs, or nothing is to be drawn again, the queue merely gets the new settings.
    if (m_thumbs) changes_pages ? m_thumbs->Change(m_thumb_options, m_settings) : m_thumbs->SetSettings(m_settings);
    return draws_again;
  });
}

void View::SetBackgroundColor(uint8_t red, uint8_t green, uint8_t blue, uint8_t alpha) {
  const std::lock_guard lock(m_lock);
  // No tile is invalidated, because ReadPicture hands this colour to DrawWindow each time it
  // composes.
  m_background = Premultiplied(red, green, blue, alpha);
}

void View::SetLayers(const PDF::OCG::Context* layers) {
  const std::lock_guard lock(m_lock);
  m_layers.Set(layers);
}

PDF::OCG::Context* View::GetLayers() {
  const std::lock_guard lock(m_lock);
  return m_layers.Get();
}

void View::UpdateLayers() {
  const std::shared_ptr<ShownDocument> shown = Shown();
  if (!shown) return;
  const std::shared_lock reading(shown->GetDocument().lock);
  const std::lock_guard lock(m_lock);
  // The document may have been exchanged while this waited for the lock, and the layers must not
  // be updated from the old one.
  if (shown == m_shown) m_layers.Update(&shown->GetDocument());
}

void View::Update(bool all) {
  UpdateLayers();
  if (!all) {
    const Viewport view = GetViewport();
    // This is the window's own area in pixels, so pages out of view keep their pictures.
    return UpdateScreen(Rect(0, 0, view.Width(), view.Height()));
  }
  Change([&] {
    m_tiles->InvalidateAll();
    ForgetPages();
    return true;
  });
}

void View::UpdatePage(uint32_t page, const Rect& area) {
  Change([&] {
    if (!m_viewport.Shape().IsPage(page)) return false;
    m_shapes.Forget(page);
    if (m_thumbs) m_thumbs->Forget(page);
    if (m_links) m_links->Forget(page);
    if (m_floating) m_floating->Invalidate(page, area);
    // The record is turned like the view, so that the area lands where the turned tiles show it.
    const PageRecord record = m_viewport.Shape().Records()[page - 1].Turned(m_viewport.Layout().How().quarter_turns);
    Rect shown = area.Transform(record.Matrix());
    // A turn can swap the corners, so they are put in order before they become fractions.
    shown.Normalize();
    // On a page 600 wide, an x1 of 150 becomes 0.25.
    m_tiles->Invalidate(page, {shown.x1 / record.Width(), shown.y1 / record.Height(), shown.x2 / record.Width(),
                               shown.y2 / record.Height()});
    return true;
  });
}

void View::UpdateScreen(Rect area) {
  area.Normalize();
  Change([&] {
    const IntRect visible = m_viewport.VisiblePixels();
    const IntRect r = area.ToIntRectSnapped();
    for (const PlacedPage* page :
         m_viewport.Layout().GetPagesIn({r.x + visible.x, r.y + visible.y, r.width, r.height})) {
      m_shapes.Forget(page->page.number);
      if (m_thumbs) m_thumbs->Forget(page->page.number);
      if (m_links) m_links->Forget(page->page.number);
      // Turns a canvas position into a fraction of the page: window pixel 100 with the view
      // scrolled to 500 is canvas pixel 600, and on a page that starts at 400 and is 800 wide this
      // gives 0.25. An area that reaches beyond the page gives values below 0 or above 1.
      const auto share = [](int64_t position, int64_t first, int64_t size) {
        return static_cast<double>(position - first) / static_cast<double>(size);
      };
      // Floating annotations take page coordinates instead of fractions, so the area goes back
      // through the inverse page matrix.
      if (m_floating)
        m_floating->Invalidate(page->page.number,
                               BoxOf(ToQuad(area, m_viewport.GetPageMatrix(page->page.number).Inverse())));
      const IntRect& p = page->pixels;
      m_tiles->Invalidate(
          page->page.number,
          {share(r.x + visible.x, p.x, p.width), share(r.y + visible.y, p.y, p.height),
           share(r.x + r.width + visible.x, p.x, p.width), share(r.y + r.height + visible.y, p.y, p.height)});
    }
    return true;
  });
}

void View::SetFloatingAnnots(FloatingAnnots::Report report, uint32_t options) {
  Change([&] {
    m_on_annot = std::move(report);
    m_annot_options = options;
    // Reads m_on_annot and m_annot_options, so both are set before. With a null report it just
    // ends the floating annotations, and annots_float below becomes false.
    StartFloatingAnnots();
    auto settings = std::make_shared<DrawSettings>(*m_settings);
    settings->annots_float = m_on_annot != nullptr;
    m_settings = std::move(settings);
    m_tiles->InvalidateAll();
    return true;
  });
}

void View::StartFloatingAnnots() {
  // End comes before reset because the object is shared: letting go of this pointer need not
  // destroy it.
  if (m_floating) m_floating->End();
  m_floating.reset();
  if (!m_on_annot || !m_shown) return;
  m_floating = std::make_shared<FloatingAnnots>(m_on_annot, m_annot_options, m_tiles);
  m_floating->Start(*m_shown);
}

void View::SetUpThumbnails(const ThumbOptions& options) {
  const std::lock_guard lock(m_lock);
  const ThumbOptions before = std::exchange(m_thumb_options, options);
  if (options.longest_side <= 0) m_thumb_options.longest_side = before.longest_side;
  if (options.most_bytes == 0) m_thumb_options.most_bytes = before.most_bytes;
  // Written as a negation so that NaN keeps the former value too, as 0 and negative numbers do.
  if (!(options.disk_part > 0)) m_thumb_options.disk_part = before.disk_part;
  if (m_thumbs) m_thumbs->Change(m_thumb_options, m_settings);
}

void View::GetThumbnail(uint32_t page, ThumbQueue::Report report) {
  std::shared_ptr<ThumbQueue> thumbs;
  {
    const std::lock_guard lock(m_lock);
    thumbs = m_thumbs;
  }
  QOX_REQUIRE_AS("NULL != _doc", thumbs, "GetThumbAsync cannot be called before a document is set.");
  // Runs after m_lock is released. The shared pointer keeps the queue alive if the viewer drops it
  // meanwhile.
  thumbs->Request(page, std::move(report));
}

std::shared_ptr<const Thumbnail> View::FindThumbnail(uint32_t page) const {
  std::shared_ptr<ShownDocument> shown;
  std::shared_ptr<ThumbQueue> thumbs;
  {
    const std::lock_guard lock(m_lock);
    shown = m_shown;
    thumbs = m_thumbs;
  }
  if (!thumbs) return nullptr;
  // A thumbnail found here costs no document lock, which FindStored below needs for its page.
  if (auto known = thumbs->Find(page)) return known;
  const std::shared_lock reading(shown->GetDocument().lock);
  return thumbs->FindStored(shown->GetDoc().FindPage(page));
}

uint64_t View::MeasureThumbnail(uint32_t page) {
  std::shared_ptr<const Thumbnail> found = FindThumbnail(page);
  const uint64_t size = found ? found->pixels.size() : 0;
  const std::lock_guard lock(m_lock);
  // Kept for TakeMeasuredThumbnail, so that the picture handed out is the one whose size was told,
  // even if the queue has dropped it since.
  m_measured = {page, std::move(found)};
  return size;
}

std::shared_ptr<const Thumbnail> View::TakeMeasuredThumbnail(uint32_t page) {
  {
    const std::lock_guard lock(m_lock);
    // Empties the store even when it holds another page. In that case, or if nothing had been
    // found, the search runs again.
    const auto measured = std::exchange(m_measured, {});
    if (measured.first == page && measured.second) return measured.second;
  }
  return FindThumbnail(page);
}

void View::CancelThumbnails() {
  std::shared_ptr<ThumbQueue> thumbs;
  {
    const std::lock_guard lock(m_lock);
    thumbs = m_thumbs;
  }
  if (thumbs) thumbs->CancelAll();
}

void View::ForgetThumbnails() {
  const std::lock_guard lock(m_lock);
  if (m_thumbs) m_thumbs->ForgetAll();
}

const uint8_t* View::GetBuffer() {
  const uint8_t* pixels = nullptr;
  // The pointer leads into m_picture, which the next ReadPicture overwrites or moves. It stays
  // null while the viewport is empty.
  ReadPicture([&](const PixelView& picture) { pixels = picture.data; });
  return pixels;
}

void View::ReadPicture(const std::function<void(const PixelView& picture)>& read) {
  const std::lock_guard lock(m_lock);
  if (m_viewport.IsEmpty()) return;
  const int32_t width = m_viewport.Width(), height = m_viewport.Height();
  // Four bytes a pixel: 800 by 600 takes 1,920,000. The casts come before the product, which could
  // overflow 32 bits for a large window.
  m_picture.resize(static_cast<size_t>(width) * static_cast<size_t>(height) * 4);
  const std::array<uint8_t, 3>& paper = m_settings->options.page_color;
  const PixelView window{m_picture.data(), width, height, ptrdiff_t{width} * 4};
  const PictureColors colors{m_background, Premultiplied(paper[0], paper[1], paper[2], 255)};
  DrawWindow(m_viewport, *m_tiles, m_thumbs.get(), colors, window);
  // Marks go over the finished picture, so the tiles stay free of the selection and needn't be
  // drawn again when it changes.
  if (m_selected) MarkAreas(m_viewport, *m_selected, window);
  // Called with m_lock held, so that no other thread composes into m_picture meanwhile. A slow
  // reader holds up the viewer.
  read(window);
}

void View::UpdateBuffer() {
  if (const std::shared_ptr<TilePainter> painter = Painter()) painter->ShowPart();
}

bool View::IsFinishedRendering(bool visible_only) const {
  const std::lock_guard lock(m_lock);
  if (!m_painter) return true;
  // For the visible part the tiles are asked, as the painter may still be busy with others.
  return visible_only ? IsDrawn(m_viewport, *m_tiles) : !m_painter->IsBusy();
}

void View::CancelRendering(bool waits) {
  if (const std::shared_ptr<TilePainter> painter = Painter())
    waits ? painter->CancelAndWait() : void(painter->Cancel());
}

}  // namespace qox::View

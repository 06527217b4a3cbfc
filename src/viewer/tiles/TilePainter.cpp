/*
 * Keeps one task drawing what the store lacks of a requested view. Draw and DrawAgain leave a
 * request in m_next; Run takes it and goes through its regions, and DrawRegion repeats FindJob and
 * DrawJob until nothing is missing there or something newer is wanted. m_lock guards the requests,
 * the current job and the counters, while m_cancel is atomic, so that the renderer can watch it
 * without the lock. The callbacks of the settings run without m_lock, so that they can call the
 * painter.
 */
#include "viewer/tiles/TilePainter.h"

#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"
#include "render/draw/ChunkRenderer.h"
#include "sdf/doc/Document.h"

namespace qox::View {

namespace {

PageImage ImageOf(const PlacedPage& page) {
  return {page.page.number, static_cast<int32_t>(page.pixels.width), static_cast<int32_t>(page.pixels.height)};
}

// What lies beneath the page: its paper, or squares that show where it paints nothing
void FillPaper(const DrawSettings& settings, const PixelBox& area, const PixelView& pixels) {
  constexpr int32_t kSquare = 8;
  constexpr uint8_t kWhite = 255, kGray = 224;
  const std::array<uint8_t, 3>& color = settings.options.page_color;
  // DrawJob has filled the buffer with 255, so plain white paper is there already.
  if (!settings.has_grid && color == std::array<uint8_t, 3>{kWhite, kWhite, kWhite}) return;
  for (int32_t y = 0; y < pixels.height; ++y) {
    uint8_t* pixel = pixels.data + y * pixels.stride;
    for (int32_t x = 0; x < pixels.width; ++x, pixel += 4) {
      // Counted from the corner of the page, so that areas drawn one by one join: with area.x1 =
      // 12 and area.y1 = 0 the first pixel lies in square 12 / 8 = 1, which is gray.
      const bool is_gray = ((x + area.x1) / kSquare + (y + area.y1) / kSquare) % 2;
      for (size_t i = 0; i < 3; ++i) pixel[i] = settings.has_grid ? (is_gray ? kGray : kWhite) : color[2 - i];
    }
  }
}

// Blackens just the sides that lie on the edge of the page. In an image 600 pixels wide, an area
// from 512 to 599 gets its right column, but no left one.
void DrawBorder(const PageImage& page, const PixelBox& area, const PixelView& pixels) {
  const auto blacken = [&](int32_t x, int32_t y) {
    uint8_t* const pixel = pixels.data + y * pixels.stride + ptrdiff_t{x} * 4;
    pixel[0] = pixel[1] = pixel[2] = 0;
    pixel[3] = 255;
  };
  for (int32_t x = 0; x < pixels.width; ++x) {
    if (area.y1 == 0) blacken(x, 0);
    if (area.y2 == page.height - 1) blacken(x, pixels.height - 1);
  }
  for (int32_t y = 0; y < pixels.height; ++y) {
    if (area.x1 == 0) blacken(0, y);
    if (area.x2 == page.width - 1) blacken(pixels.width - 1, y);
  }
}

}  // namespace

// The painter must already belong to a shared_ptr. The task shares it and so keeps it alive; the
// close handler has a weak pointer, which does not.
void TilePainter::Start() {
  m_shown->Start("PDFViewRender", [self = shared_from_this()](ShownDocument& shown) { self->Run(shown); });
  // The document outlives this object only in tasks that have it, too.
  m_shown->OnClose([weak = weak_from_this()] {
    if (const auto self = weak.lock()) self->Cancel();
  });
}

void TilePainter::Draw(const Viewport& view, std::shared_ptr<const DrawSettings> settings, uint64_t budget) {
  {
    const std::lock_guard lock(m_lock);
    m_next = m_last = Request{view, std::move(settings), budget};
    if (m_current && !IsWanted(*m_next, *m_current)) m_cancel = true;
  }
  m_shown->Notify();
}

void TilePainter::DrawAgain() {
  {
    const std::lock_guard lock(m_lock);
    // A waiting request is at least as new as m_last. Cancel leaves m_last alone, so the work can
    // be taken up again after it.
    if (!m_next) m_next = m_last;
  }
  m_shown->Notify();
}

bool TilePainter::IsWanted(const Request& request, const Job& job) const {
  // Compares pointers: another settings object stops the drawing even if its values are equal.
  if (request.settings != job.settings) return false;
  const std::vector<const PlacedPage*> pages = request.view.Layout().GetPagesIn(request.view.VisiblePixels());
  return std::ranges::any_of(pages, [&](const PlacedPage* page) {
    return page->page.number == job.image.page && page->ToImage() == job.to_pixels;
  });
}

bool TilePainter::Cancel() {
  const std::lock_guard lock(m_lock);
  const bool had_work = m_is_busy || m_next;
  m_next.reset();
  m_cancel = true;
  m_changed.notify_all();
  return had_work;
}

void TilePainter::CancelAndWait() {
  Cancel();
  std::unique_lock lock(m_lock);
  // On the drawing thread, say in a callback, this would wait for itself. A new request ends the
  // wait too, since the thread may go straight on with it.
  if (m_thread != std::this_thread::get_id()) m_changed.wait(lock, [this] { return !m_is_busy || m_next; });
}

bool IsDrawn(const Viewport& view, const TileStore& tiles) {
  const IntRect visible = view.VisiblePixels();
  const std::vector<const PlacedPage*> pages = view.Layout().GetPagesIn(visible);
  return std::ranges::all_of(pages, [&](const PlacedPage* page) {
    return !page->IsDrawable() || tiles.IsCurrent(ImageOf(*page), page->PartIn(visible));
  });
}

bool TilePainter::IsBusy() const {
  const std::lock_guard lock(m_lock);
  return m_is_busy || m_next;
}

void TilePainter::ShowPart() {
  std::unique_lock lock(m_lock);
  if (!m_current || m_thread == std::this_thread::get_id()) return;
  // Each caller gets a number, and ShowParts answers up to the highest it has seen: with callers 4
  // and 5 waiting, m_parts_shown = 5 releases both. The end of the job ends the wait as well.
  const uint64_t part = ++m_parts_wanted;
  m_changed.wait(lock, [&] { return !m_current || m_parts_shown >= part; });
}

void TilePainter::Run(ShownDocument& shown) {
  // Also when data was missing, and the thread begins anew.
  struct Busy {
    TilePainter& painter;
    explicit Busy(TilePainter& owner) : painter(owner) {}
    ~Busy() {
      const std::lock_guard lock(painter.m_lock);
      painter.m_is_busy = false;
      painter.m_changed.notify_all();
    }
  };
  while (shown.Wait([this] {
    const std::lock_guard lock(m_lock);
    return m_next.has_value();
  })) {
    Request request;
    {
      const std::lock_guard lock(m_lock);
      // Cancel may have taken it back since Wait looked.
      if (!m_next) continue;
      request = *std::exchange(m_next, std::nullopt);
      m_is_busy = true;
      // Cleared under the lock that takes the request: an earlier Cancel has removed the request,
      // and a later one stays in force.
      m_cancel = false;
      m_thread = std::this_thread::get_id();
    }
    const Busy busy(*this);
    try {
      bool has_drawn = false;
      const std::vector<CanvasRegion> regions = GetRegions(request.view, request.budget);
      for (size_t i = 0; i < regions.size() && !m_cancel; ++i) {
        has_drawn |= DrawRegion(request, regions[i]);
        const std::lock_guard lock(m_lock);
        if (m_next) break;
      }
      // DrawRegion reports the end of what it drew; a request that needed no drawing gets its
      // on_end here.
      if (!has_drawn && request.settings->on_end) request.settings->on_end(m_cancel);
    } catch (const MissingData&) {  // the thread begins anew when it is there
      // Needs the settings, so it comes before the request is moved back for the next run to begin
      // with.
      if (request.settings->on_end) request.settings->on_end(true);
      const std::lock_guard lock(m_lock);
      if (!m_next) m_next = std::move(request);
      throw;
    }
  }
}

bool TilePainter::DrawRegion(const Request& request, const CanvasRegion& region) {
  const DrawSettings& settings = *request.settings;
  bool has_begun = false;
  for (Job job{.settings = request.settings}; !m_cancel && FindJob(region, job);) {
    {
      // Writers get their turn between two pages.
      const ReadLock lock(*m_shown, &m_cancel);
      if (!lock) break;
      if (!has_begun && settings.on_begin) settings.on_begin();
      has_begun = true;
      m_layers = settings.Prepare(m_rasterizer);
      DrawJob(settings, job);
      if (!m_cancel && settings.on_drawn) settings.on_drawn(job.image.page);
    }
    const std::lock_guard lock(m_lock);
    if (m_next) break;
  }
  if (has_begun && settings.on_end) settings.on_end(m_cancel);
  return has_begun;
}

bool TilePainter::FindJob(const CanvasRegion& region, Job& job) {
  std::vector<const PlacedPage*> pages = region.view.Layout().GetPagesIn(region.area);
  const auto distance = [&](const PlacedPage* page) {
    return std::abs(int64_t{page->page.number} - int64_t{region.view.CurrentPage()});
  };
  // From the current page outwards: around page 5 the order 4, 5, 6 becomes 5, 4, 6.
  std::ranges::stable_sort(pages, {}, distance);
  for (const PlacedPage* page : pages) {
    if (!page->IsDrawable()) continue;
    job.image = ImageOf(*page);
    // Also makes the page known to the store in this size, without which Put would refuse the
    // picture. The area is one box around the missing tiles and may take in some that are up to
    // date.
    job.area = m_tiles->FindMissing(job.image, page->PartIn(region.area));
    if (job.area.IsEmpty()) continue;
    job.to_pixels = page->ToImage();
    return true;
  }
  return false;
}

void TilePainter::DrawJob(const DrawSettings& settings, const Job& job) {
  // Taken before the page is read: if it changes while it is drawn, Put sees the later time and
  // leaves the tiles out of date.
  const uint64_t begin = m_tiles->Now();
  const int32_t width = job.area.x2 - job.area.x1 + 1, height = job.area.y2 - job.area.y1 + 1;
  m_pixels.assign(static_cast<size_t>(width) * static_cast<size_t>(height) * 4, 255);
  const PixelView pixels{m_pixels.data(), width, height, ptrdiff_t{width} * 4};
  FillPaper(settings, job.area, pixels);
  {
    const std::lock_guard lock(m_lock);
    m_current = job;
    // A Draw that came since FindJob saw no current job to cancel, so the question is asked again
    // here.
    if (m_next && !IsWanted(*m_next, job)) m_cancel = true;
  }
  // Ends the job on each way out, and after Put, so that those waiting in ShowPart find the
  // finished tiles.
  struct Current {
    TilePainter& painter;
    ~Current() {
      const std::lock_guard lock(painter.m_lock);
      painter.m_current.reset();
      painter.m_changed.notify_all();
    }
  } const current{*this};

  try {
    const PDF::Page page = m_shown->GetDoc().GetPage(job.image.page);
    if (settings.while_drawn) settings.while_drawn(page, job.image.page);
    const PDF::BitmapTarget target{.data = pixels.data,
                                   .width = width,
                                   .height = height,
                                   .stride = pixels.stride,
                                   .components = 4,
                                   .part = {job.area.x1, job.area.y1, job.image.width, job.image.height}};
    PDF::ChunkRenderer renderer(m_rasterizer, page, target, job.to_pixels, nullptr, &m_cancel);
    while (renderer.RenderNext()) ShowParts(renderer, job, pixels, begin);
  } catch (const std::exception& error) {  // what there is of the page shows, or others would wait for it forever
    if (settings.on_error) settings.on_error(error.what());
  }
  if (m_cancel) return;
  const auto stride = static_cast<uint32_t>(pixels.stride);
  settings.options.post_process.Apply({pixels.data, width, height, stride, 4, 8});
  // Comes after the post processing, which could otherwise change the black.
  if (settings.has_border) DrawBorder(job.image, job.area, pixels);
  m_tiles->Put(job.image, job.area, pixels, begin);
}

// Somebody waits for what is drawn so far.
void TilePainter::ShowParts(PDF::ChunkRenderer& renderer, const Job& job, const PixelView& pixels, uint64_t begin) {
  uint64_t wanted;
  {
    const std::lock_guard lock(m_lock);
    if (m_parts_shown == m_parts_wanted) return;
    // Whoever asks while this part is being put gets a higher number and waits for the next one.
    wanted = m_parts_wanted;
  }
  if (job.settings->options.post_process.mode == PDF::ColorPostProcess::e_none) {  // else it has wrong colours
    renderer.ShowPart();
    // Partial tiles stay out of date, so the finished page replaces them.
    m_tiles->Put(job.image, job.area, pixels, begin, true);
  }
  const std::lock_guard lock(m_lock);
  m_parts_shown = wanted;
  m_changed.notify_all();
}

}  // namespace qox::View

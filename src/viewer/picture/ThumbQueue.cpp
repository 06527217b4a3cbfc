/*
 * Orders wait in a queue until Run, on the background thread, takes them one by one and lets Make
 * find or draw the picture. Make tries memory first, then the document's own picture, then the
 * disk, and draws only when these have nothing. m_lock guards the queue, the known pictures and
 * the options; it is held neither while drawing nor while a report runs. m_last_change tells Make
 * whether its result may still be remembered when it is done.
 */
#include "viewer/picture/ThumbQueue.h"

#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"
#include "io/cache/RecentlyUsedCache.h"
#include "io/streams/FilterRW.h"
#include "pdf/image/Image.h"
#include "pdf/image/PixelFilters.h"
#include "render/draw/AnnotPainter.h"
#include "render/draw/PDFDraw.h"
#include "sdf/doc/Document.h"
#include "sdf/thumbs/ThumbCache.h"

namespace qox::View {

namespace {

constexpr size_t kMostKnown = 50;  // in memory

// What the document brings along may have any size, and be damaged.
std::shared_ptr<Thumbnail> ReadEmbedded(const PDF::Page& page) {
  constexpr int kLongestSide = 4096;
  const PDF::Image image(page.GetThumb());
  if (!image.IsValid()) return nullptr;
  auto thumbnail = std::make_shared<Thumbnail>();
  thumbnail->width = image.GetImageWidth();
  thumbnail->height = image.GetImageHeight();
  // Has to come before the resize: it keeps negative sizes out of the casts, and the buffer at
  // 4096 x 4096 x 4 bytes, 64 MiB, at most.
  if (std::min(thumbnail->width, thumbnail->height) < 1 || std::max(thumbnail->width, thumbnail->height) > kLongestSide)
    return nullptr;
  thumbnail->pixels.resize(size_t{4} * static_cast<size_t>(thumbnail->width) * static_cast<size_t>(thumbnail->height));
  PDF::Image2RGBA pixels(PDF::ImageSamples(image), image.GetMask(), image.GetSoftMask(), true, true);
  Filters::FilterReader reader(pixels);
  reader.Read(thumbnail->pixels.data(), thumbnail->pixels.size());
  return thumbnail;
}

std::shared_ptr<Thumbnail> ReadStored(SDF::Obj& page) {
  const Common::BitmapRecord stored = SDF::ThumbCache::GetInstance().GetThumbnail(page);
  if (!stored.data || stored.bytes_per_pixel != 4) return nullptr;
  auto thumbnail = std::make_shared<Thumbnail>();
  thumbnail->width = static_cast<int32_t>(stored.width);
  thumbnail->height = static_cast<int32_t>(stored.height);
  // A stride of 0 means rows without gaps: at a width of 100 the next row starts after 400 bytes.
  // Padding isn't copied, as a Thumbnail has none.
  const size_t row_size = size_t{stored.width} * 4, stride = stored.stride ? stored.stride : row_size;
  for (uint32_t y = 0; y < stored.height; ++y)
    thumbnail->pixels.insert(thumbnail->pixels.end(), stored.data + y * stride, stored.data + y * stride + row_size);
  return thumbnail;
}

// The record only points to the pixels, so the thumbnail must outlive it and stay unchanged
// meanwhile.
Common::BitmapRecord ToRecord(const Thumbnail& thumbnail) {
  Common::BitmapRecord record;
  record.data = thumbnail.pixels.data();
  record.width = static_cast<uint32_t>(thumbnail.width);
  record.height = static_cast<uint32_t>(thumbnail.height);
  record.stride = record.width * 4;
  record.bytes_per_pixel = 4;
  record.size = thumbnail.pixels.size();
  return record;
}

// Paints straight into the pixels that are there, at their size. When `cancel` stops it halfway,
// the picture is spoiled, and Make throws it away.
void DrawAnnots(const PDF::Page& page, const DrawSettings& settings, const std::atomic<bool>& cancel,
                Thumbnail& thumbnail) {
  if (!settings.options.draw_annotations) return;
  PDF::PDFDraw draw;
  draw.SetPageBox(settings.options.box);
  draw.SetImageSize(thumbnail.width, thumbnail.height, false);
  const auto layers = settings.Prepare(draw.GetRasterizer());
  const PDF::PixelTarget target{thumbnail.pixels.data(), thumbnail.width, thumbnail.height,
                                ptrdiff_t{thumbnail.width} * 4, 3};
  const Rect box = PDF::GetDrawnBox(page, nullptr, settings.options.box);
  PDF::AnnotPainter(draw.GetRasterizer(), page, target, draw.CalcDevMtx(page), box, &cancel).DrawAll();
}

}  // namespace

void ThumbQueue::Start(ShownDocument& shown) {
  m_shown = shown.weak_from_this();
  // The thread's function holds a reference to the queue, which thus lives at least as long as
  // Run. The queue must already belong to a shared_ptr.
  shown.Start("Thumb Rendering", [self = shared_from_this()](ShownDocument& doc) { self->Run(doc); });
}

void ThumbQueue::Change(const ThumbOptions& options, std::shared_ptr<const DrawSettings> settings) {
  const std::lock_guard lock(m_lock);
  if (options.uses_disk) {
    SDF::ThumbCache::GetInstance().Configure(true, options.most_bytes, options.disk_part,
                                             static_cast<uint64_t>(options.longest_side));
  }
  m_options = options;
  m_settings = std::move(settings);
  ++m_last_change;  // what is being drawn still has the old ones
  m_known.clear();
}

// Doesn't count as a change: a picture that is being drawn with the old settings is still
// remembered.
void ThumbQueue::SetSettings(std::shared_ptr<const DrawSettings> settings) {
  const std::lock_guard lock(m_lock);
  m_settings = std::move(settings);
}

void ThumbQueue::Request(uint32_t page, Report report) {
  {
    const std::lock_guard lock(m_lock);
    // The exchange leaves `report` empty once the order is queued. If Run has ended, it is still
    // set, and the caller gets null at once, on its own thread.
    if (!m_has_ended) m_orders.push_back({page, std::exchange(report, nullptr)});
  }
  if (report) report(page, nullptr);
  if (const auto shown = m_shown.lock()) shown->Notify();
}

void ThumbQueue::MakeFirst() {
  const auto shown = m_shown.lock();
  if (!shown) return;
  SDF::Document& doc = shown->GetDocument();
  // The report does nothing, as the picture is wanted only for what Make stores on the way. It
  // can't be left empty, because Run calls it without asking.
  if (!doc.crypt.loaded && Common::RecentlyUsedCache::TakesBitmapOf(doc.GetUUID(), doc.file_name))
    Request(1, [](uint32_t, const Thumbnail*) {});
}

void ThumbQueue::CancelAll() {
  std::deque<Order> orders;
  {
    const std::lock_guard lock(m_lock);
    // Taken out under the lock but answered without it, so that a report may call Request again.
    // An order that Run has already taken isn't among them and gets its answer there.
    orders.swap(m_orders);
  }
  for (const Order& order : orders) order.report(order.page, nullptr);
}

std::shared_ptr<const Thumbnail> ThumbQueue::Find(uint32_t page) const {
  const std::lock_guard lock(m_lock);
  const auto known = std::ranges::find(m_known, page, &Known::page);
  return known == m_known.end() ? nullptr : known->thumbnail;
}

std::shared_ptr<const Thumbnail> ThumbQueue::FindStored(const PDF::Page& page) const {
  {
    const std::lock_guard lock(m_lock);
    if (!m_options.uses_disk || !page.IsValid()) return nullptr;
  }
  // Reads the disk after the lock is gone, so others needn't wait for it.
  return ReadStored(*page.GetSDFObj());
}

void ThumbQueue::Forget(uint32_t page) {
  const std::lock_guard lock(m_lock);
  // The count is for all pages: whatever is being drawn now, even another page, is handed out but
  // not remembered.
  ++m_last_change;
  std::erase_if(m_known, [page](const Known& known) { return known.page == page; });
}

void ThumbQueue::ForgetAll() {
  const std::lock_guard lock(m_lock);
  ++m_last_change;
  m_known.clear();
}

std::optional<ThumbQueue::Order> ThumbQueue::TakeOrder() {
  const std::lock_guard lock(m_lock);
  if (m_orders.empty()) return std::nullopt;
  Order order = std::move(m_orders.front());
  m_orders.pop_front();
  return order;
}

void ThumbQueue::PutBack(const Order& order) {
  const std::lock_guard lock(m_lock);
  m_orders.push_front(order);
}

void ThumbQueue::Run(ShownDocument& shown) {
  const auto has_orders = [this] {
    const std::lock_guard lock(m_lock);
    return !m_orders.empty();
  };
  while (shown.Wait(has_orders)) {
    const std::optional<Order> order = TakeOrder();
    // CancelAll may have emptied the queue since Wait looked.
    if (!order) continue;
    std::shared_ptr<const Thumbnail> thumbnail;
    bool is_interrupted = false;
    try {
      if (const ReadLock reading(shown); reading) {
        thumbnail = Make(shown, order->page);
        // No picture while the flag is set means that drawing gave way to someone who wants the
        // document. Without the flag there is none to be had, and the answer is null.
        is_interrupted = !thumbnail && shown.WantedFlag();
      }
    } catch (const std::exception&) {  // then there is none
    } catch (const MissingData&) {     // it is made when the page has arrived
      // The exception leaves Run without the steps at its end: m_has_ended stays false, the order
      // stays first, and new requests are still taken.
      PutBack(*order);
      throw;
    }
    if (is_interrupted && !shown.IsClosed()) {
      PutBack(*order);
      continue;
    }
    order->report(order->page, shown.IsClosed() ? nullptr : thumbnail.get());
  }
  {
    const std::lock_guard lock(m_lock);
    // Set before CancelAll and under the lock: a request either got into the queue earlier and is
    // cancelled below, or sees this and answers itself. None is left without an answer.
    m_has_ended = true;
    m_known.clear();  // it refers to the document
  }
  CancelAll();
}

// Needs the read lock that Run holds. Null when the page doesn't exist, nothing was found or
// drawn, or `cancel` is set.
std::shared_ptr<const Thumbnail> ThumbQueue::Make(ShownDocument& shown, uint32_t number) {
  const PDF::Page page = shown.GetDoc().FindPage(number);
  if (!page.IsValid()) return nullptr;
  ThumbOptions options;
  std::shared_ptr<const DrawSettings> settings;
  uint64_t last_change;
  {
    const std::lock_guard lock(m_lock);
    options = m_options;
    settings = m_settings ? m_settings : std::make_shared<const DrawSettings>();
    last_change = m_last_change;
    const auto known = std::ranges::find(m_known, number, &Known::page);
    // The number alone isn't enough, since another page may have it by now: the object must be the
    // same and its source not stale.
    if (known != m_known.end() && known->source->GetRoot() == page.GetSDFObj() && !known->source->IsStale()) {
      m_known.splice(m_known.begin(), m_known, known);
      return known->thumbnail;
    }
  }
  const bool has_own_colors = settings->options.post_process.mode != PDF::ColorPostProcess::e_none;
  auto source = std::make_unique<SDF::ThumbCacheIdentifier>(*page.GetSDFObj());
  // Embedded and stored pictures have the plain colors, so with colors of its own a page is always
  // drawn, and the result goes neither to the disk nor to the list of recent documents.
  const bool uses_disk = options.uses_disk && !has_own_colors;
  const std::atomic<bool>& cancel = shown.WantedFlag();
  std::shared_ptr<Thumbnail> thumbnail;
  if (options.uses_embedded && !has_own_colors) thumbnail = ReadEmbedded(page);
  if (!thumbnail && uses_disk) thumbnail = ReadStored(*page.GetSDFObj());
  bool has_annots = false;
  if (!thumbnail && options.draws) {
    DrawSettings drawn = *settings;
    // With the disk, the page is drawn and stored without annotations, and DrawAnnots adds them
    // below. Without it, they are drawn along with the page and the later step is skipped. The &=
    // keeps them off where the settings don't want them.
    has_annots = !uses_disk;
    drawn.options.draw_annotations &= has_annots;
    thumbnail = Draw(page, options, drawn, cancel);
    if (thumbnail && uses_disk) SDF::ThumbCache::GetInstance().StoreThumbnail(*page.GetSDFObj(), ToRecord(*thumbnail));
  }
  if (thumbnail && !has_annots) DrawAnnots(page, *settings, cancel, *thumbnail);
  if (!thumbnail || cancel) return nullptr;
  SDF::Document& doc = shown.GetDocument();
  if (number == 1 && !has_own_colors && !doc.crypt.loaded) {  // what encrypted documents show stays theirs
    Common::RecentlyUsedCache::StoreBitmap(doc.GetUUID(), doc.file_name, ToRecord(*thumbnail));
  }
  const std::lock_guard lock(m_lock);
  // The options or the page's look changed while this was made. Whoever asked still gets it, but
  // the next request starts anew.
  if (last_change != m_last_change) return thumbnail;
  std::erase_if(m_known, [number](const Known& known) { return known.page == number; });
  m_known.push_front({number, thumbnail, std::move(source)});
  // One comes in at a time, so dropping the last, the one not asked for the longest, is enough to
  // stay at 50.
  if (m_known.size() > kMostKnown) m_known.pop_back();
  return thumbnail;
}

std::shared_ptr<Thumbnail> ThumbQueue::Draw(const PDF::Page& page, const ThumbOptions& options,
                                            const DrawSettings& settings, const std::atomic<bool>& cancel) {
  PDF::PDFDraw draw;
  PDF::PDFRasterizer& rasterizer = draw.GetRasterizer();
  rasterizer.GetOptions() = settings.options;
  rasterizer.SetHiddenAnnots(settings.hidden);
  const auto layers = settings.layers ? std::make_unique<PDF::OCG::Context>(*settings.layers) : nullptr;
  // The rasterizer gets a bare pointer, so `layers` has to live until GetBitmap is done.
  rasterizer.SetOCGContext(layers.get());
  const std::array<uint8_t, 3>& paper = settings.options.page_color;
  draw.SetDefaultPageColor(paper[0], paper[1], paper[2]);
  draw.SetPageBox(settings.options.box);
  draw.SetCancelFlag(&cancel);
  draw.SetImageSize(options.longest_side, options.longest_side, true, true);
  const PDF::PDFDraw::Bitmap bitmap = draw.GetBitmap(page, PDF::PDFDraw::e_bgra, false, true);
  // A bitmap that was interrupted may be incomplete and mustn't reach the disk, where Make would
  // store it.
  if (cancel) return nullptr;
  auto thumbnail = std::make_shared<Thumbnail>();
  thumbnail->width = static_cast<int32_t>(bitmap.width);
  thumbnail->height = static_cast<int32_t>(bitmap.height);
  for (uint32_t y = 0; y < bitmap.height; ++y) {
    const uint8_t* const row = bitmap.data + size_t{y} * bitmap.stride;
    // Rows are packed without padding, because ToRecord and DrawAnnots count on a stride of four
    // times the width.
    thumbnail->pixels.insert(thumbnail->pixels.end(), row, row + size_t{bitmap.width} * 4);
  }
  return thumbnail;
}

}  // namespace qox::View

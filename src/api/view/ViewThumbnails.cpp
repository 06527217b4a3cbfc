// Small pictures of pages.
#include <cstring>

#include "api/view/Viewer.h"
#include "base/core/Exception.h"
#include "base/sys/Settings.h"

using namespace qox;
using namespace qox::api;
using View::Thumbnail;

QOX_Exception QOX_PDFViewSetupThumbnails(QOX_PDFView view, bool use_embedded, bool generate_at_runtime,
                                         bool use_disk_cache, int32_t thumb_max_side_length,
                                         uint64_t max_abs_cache_size, double max_perc_cache_size) {
  return Guard([&] {
    // Checked before the viewer is touched, so a refused call leaves its thumbnail settings as
    // they were. Without use_disk_cache the global switch doesn't matter.
    QOX_REQUIRE_AS("!use_disk_cache || SDF::DocImpl::IsDiskCachingEnabledByDefault()",
                   !use_disk_cache || Lumosa::GetSwitches().m_disk_caching,
                   "Thumbnail disk caching has been requested, but global disk caching hasbeen disabled via "
                   "SDFDoc::EnableDiskCaching(false)");
    // The values are matched by position, and their order is not that of the parameters: the side
    // length comes before use_disk_cache.
    Viewer(view).SetUpThumbnails({use_embedded, generate_at_runtime, thumb_max_side_length, use_disk_cache,
                                  max_abs_cache_size, max_perc_cache_size});
  });
}
QOX_Exception QOX_PDFViewGetThumbAsync(QOX_PDFView view, int32_t page_num, QOX_PDFViewThumbAsyncHandler proc,
                                       void* data) {
  return Guard([&] {
    // Without a handler nobody could receive the picture, so none is requested and the call still
    // succeeds.
    if (!proc) return;
    // A negative page is requested as 0, but the handler is told the number that the client
    // passed: -2 asks for page 0 and reports -2.
    Viewer(view).GetThumbnail(static_cast<uint32_t>(std::max(page_num, 0)), [=](uint32_t, const Thumbnail* thumbnail) {
      // The pixels belong to the thumbnail, so a handler must copy what it wants to keep. A
      // failure comes as false with null and zero sizes.
      thumbnail ? proc(page_num, true, reinterpret_cast<const char*>(thumbnail->pixels.data()), thumbnail->width,
                       thumbnail->height, data)
                : proc(page_num, false, nullptr, 0, 0, data);
    });
  });
}
// The first of two steps: the caller learns the size here, provides the room, and then calls
// QOX_PDFViewGetThumbInCache.
QOX_Exception QOX_PDFViewGetThumbInCacheSize(QOX_PDFView view, int32_t page_num, uint64_t* result) {
  return Guard([&] { *result = Viewer(view).MeasureThumbnail(static_cast<uint32_t>(page_num)); });
}
QOX_Exception QOX_PDFViewGetThumbInCache(QOX_PDFView view, int32_t page_num, void* buf, uint32_t* width,
                                         uint32_t* height, bool* result) {
  return Guard([&] {
    const auto thumbnail = Viewer(view).TakeMeasuredThumbnail(static_cast<uint32_t>(page_num));
    *result = thumbnail != nullptr;
    // Without a thumbnail only the result is written; buf, width and height keep their old values.
    if (!thumbnail) return;
    // The function isn't told how large buf is, so the caller must have room for all the pixels.
    std::memcpy(buf, thumbnail->pixels.data(), thumbnail->pixels.size());
    *width = static_cast<uint32_t>(thumbnail->width);
    *height = static_cast<uint32_t>(thumbnail->height);
  });
}
QOX_Exception QOX_PDFViewCancelAllThumbRequests(QOX_PDFView view) {
  return Guard([&] { Viewer(view).CancelThumbnails(); });
}
QOX_Exception QOX_PDFViewClearThumbCache(QOX_PDFView view) {
  return Guard([&] { Viewer(view).ForgetThumbnails(); });
}

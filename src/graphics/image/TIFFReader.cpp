/*
 * Opens a TIFF file held in memory through libtiff's client interface and goes to the wanted page.
 * libtiff fetches its data with callbacks that find the bytes and the position in the TIFFReader
 * itself, so the object has to stay at its address for as long as the file is open.
 */
#include "graphics/image/TIFFReader.h"

#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"

namespace qox::Img {
namespace {

constexpr size_t kSmallest = 8;
constexpr tmsize_t kMostAtOnce = 1 << 30;

}  // namespace

TIFFReader::TIFFReader(FileBytes file, int page) : m_file(std::move(file)) {
  QOX_REQUIRE(m_file.size() > kSmallest, "Corrupt TIFF image\n");
  const auto read = [](thandle_t handle, void* to, tmsize_t size) -> tmsize_t {
    auto& self = *static_cast<TIFFReader*>(handle);
    // Taking the smaller value keeps the subtraction from wrapping around.
    const size_t left = self.m_file.size() - std::min<size_t>(self.m_position, self.m_file.size());
    const size_t count = std::min(left, static_cast<size_t>(std::max<tmsize_t>(size, 0)));
    std::memcpy(to, self.m_file.data() + self.m_position, count);
    self.m_position += count;
    // If 100 bytes are asked for and 30 are left, this returns 30, or 100 with 70 zeros once
    // FillUpData was called. A read that finds nothing at all still returns 0 and so fails.
    if (!self.m_fills_up || count == 0) return static_cast<tmsize_t>(count);
    std::memset(static_cast<unsigned char*>(to) + count, 0, static_cast<size_t>(size) - count);
    return size;
  };
  const auto write = [](thandle_t, void*, tmsize_t) -> tmsize_t { return 0; };
  const auto seek = [](thandle_t handle, toff_t offset, int) -> toff_t {
    auto& self = *static_cast<TIFFReader*>(handle);
    // Offsets count from the start of the file, and one beyond its end stops there.
    return self.m_position = std::min<toff_t>(offset, self.m_file.size());
  };
  const auto close = [](thandle_t) { return 0; };
  const auto size = [](thandle_t handle) -> toff_t { return static_cast<TIFFReader*>(handle)->m_file.size(); };
  // 1 means that the message is dealt with, so libtiff doesn't pass it on to its global handlers,
  // which print.
  const auto say_nothing = [](TIFF*, void*, const char*, const char*, va_list) { return 1; };

  TIFFOpenOptions* const options = TIFFOpenOptionsAlloc();
  TIFFOpenOptionsSetErrorHandlerExtR(options, say_nothing, nullptr);
  TIFFOpenOptionsSetWarningHandlerExtR(options, say_nothing, nullptr);
  TIFFOpenOptionsSetMaxSingleMemAlloc(options, kMostAtOnce);
  // The "m" turns off memory mapping, for which no callbacks are given.
  m_tiff = TIFFClientOpenExt("", "rm", this, read, write, seek, close, size, nullptr, nullptr, options);
  TIFFOpenOptionsFree(options);
  QOX_REQUIRE_AS("image != 0", m_tiff, "Failed to open the given TIFF image\n");
  // Opening has read page 0, so page 2 takes two steps.
  for (int i = 0; i < page; ++i) {
    if (TIFFReadDirectory(m_tiff)) continue;
    // The destructor doesn't run when a constructor throws, so the file is closed here.
    TIFFClose(m_tiff);
    QOX_FAIL("Failed to open a page");
  }
}

}  // namespace qox::Img

#include "graphics/metafile/DibPicture.h"

#include "base/core/Exception.h"
#include "graphics/image/ImageFile.h"
#include "graphics/image/RowFilter.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/ReadAllBytes.h"

namespace qox::Meta {

namespace {

constexpr size_t kFileHeader = 14, kShortHeader = 12, kLongHeader = 40;

// The header with the masks or colours behind it
size_t GetHeaderSize(const ByteFields& dib) {
  const auto size = dib.Get<uint32_t>(0);
  if (size == kShortHeader) return size + (dib.Get<uint16_t>(10) <= 8 ? 3u << dib.Get<uint16_t>(10) : 0);
  const auto bits = dib.Get<uint16_t>(14);
  const auto compression = dib.Get<uint32_t>(16), stated = dib.Get<uint32_t>(32);
  const uint32_t colors = stated ? std::min(stated, 256u) : bits <= 8 ? 1u << bits : 0;
  return size_t{size} + (size == kLongHeader && compression == 3 ? 12 : 0) + colors * 4;
}

std::vector<uint8_t> MakeFile(std::span<const uint8_t> header, std::optional<std::span<const uint8_t>> pixels) {
  const size_t header_size = std::min(GetHeaderSize(ByteFields(header)), header.size());
  const std::span<const uint8_t> content = pixels ? *pixels : header.subspan(header_size);
  std::vector<uint8_t> file(kFileHeader);
  file[0] = 'B', file[1] = 'M';
  file.insert(file.end(), header.begin(), header.begin() + static_cast<ptrdiff_t>(header_size));
  const auto begin = static_cast<uint32_t>(file.size());
  file.insert(file.end(), content.begin(), content.end());
  const auto size = static_cast<uint32_t>(file.size());
  std::memcpy(&file[2], &size, sizeof size);
  std::memcpy(&file[10], &begin, sizeof begin);
  return file;
}

DibPicture Draw(const Img::ImageFile& image, std::optional<uint32_t> transparent) {
  const std::vector<unsigned char> samples = Filters::ReadAll(*image.GetDecodedData());
  const auto components = static_cast<size_t>(image.m_num_comps);
  const size_t row_size = image.GetRowSize();
  QOX_REQUIRE(image.m_bps <= 8 && samples.size() / row_size >= image.m_height, "the bitmap is damaged");
  DibPicture picture(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, static_cast<int>(image.m_width),
                                                static_cast<int>(image.m_height)));
  QOX_REQUIRE(cairo_surface_status(picture.get()) == CAIRO_STATUS_SUCCESS, "the bitmap is too large");
  const auto stride = static_cast<size_t>(cairo_image_surface_get_stride(picture.get()));
  for (size_t y = 0; y < image.m_height; ++y) {
    const uint8_t* row = samples.data() + y * row_size;
    auto* out = reinterpret_cast<uint32_t*>(cairo_image_surface_get_data(picture.get()) + y * stride);
    for (size_t x = 0; x < image.m_width; ++x) {
      uint32_t color[4] = {0, 0, 0, 255};
      for (size_t i = 0; i < components && i < 4; ++i) color[i] = Img::GetSample(row, x * components + i, image.m_bps);
      if (image.m_color_space == Img::ImageFile::e_indexed) {
        const size_t entry = color[0] * 3;
        for (size_t i = 0; i < 3; ++i) color[i] = entry + i < image.m_palette.size() ? image.m_palette[entry + i] : 0;
      } else if (components < 3) {
        color[0] = color[1] = color[2] = color[0] * 255 / ((1 << image.m_bps) - 1);
      }
      color[3] = 255;
      if (transparent && (color[0] | color[1] << 8 | color[2] << 16) == (*transparent & 0xFFFFFF)) color[3] = 0;
      for (size_t i = 0; i < 3; ++i) color[i] = color[i] * color[3] / 255;
      out[x] = color[3] << 24 | color[0] << 16 | color[1] << 8 | color[2];
    }
  }
  cairo_surface_mark_dirty(picture.get());
  return picture;
}

}  // namespace

uint32_t GetMeanColor(cairo_surface_t& picture) {
  const auto width = static_cast<size_t>(cairo_image_surface_get_width(&picture)),
             height = static_cast<size_t>(cairo_image_surface_get_height(&picture)),
             stride = static_cast<size_t>(cairo_image_surface_get_stride(&picture));
  uint64_t sums[3] = {};
  for (size_t y = 0; y < height; ++y) {
    const auto* row = reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(&picture) + y * stride);
    for (size_t x = 0; x < width; ++x)
      for (size_t i = 0; i < 3; ++i) sums[i] += row[x] >> 8 * i & 0xFF;
  }
  const uint64_t count = std::max<uint64_t>(width * height, 1);
  return static_cast<uint32_t>(sums[2] / count | sums[1] / count << 8 | sums[0] / count << 16);
}

DibPicture CutOut(cairo_surface_t& picture, Point from, Point size) {
  const int width = cairo_image_surface_get_width(&picture), height = cairo_image_surface_get_height(&picture);
  const bool is_inside =
      from.x >= 0 && from.y >= 0 && size.x >= 1 && size.y >= 1 && from.x + size.x <= width && from.y + size.y <= height;
  if (!is_inside || size == Point{double(width), double(height)}) return nullptr;
  const int left = static_cast<int>(from.x), top = static_cast<int>(from.y), rows = static_cast<int>(size.y);
  DibPicture part(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, static_cast<int>(size.x), rows));
  if (cairo_surface_status(part.get()) != CAIRO_STATUS_SUCCESS) return nullptr;
  cairo_surface_flush(&picture);
  for (int y = 0; y < rows; ++y)
    std::memcpy(cairo_image_surface_get_data(part.get()) + ptrdiff_t{y} * cairo_image_surface_get_stride(part.get()),
                cairo_image_surface_get_data(&picture) + ptrdiff_t{top + y} * cairo_image_surface_get_stride(&picture) +
                    left * 4,
                static_cast<size_t>(size.x) * 4);
  cairo_surface_mark_dirty(part.get());
  return part;
}

void LetThroughBlack(cairo_surface_t& picture) {
  cairo_surface_flush(&picture);
  const int width = cairo_image_surface_get_width(&picture), height = cairo_image_surface_get_height(&picture);
  for (int y = 0; y < height; ++y) {
    auto* row = reinterpret_cast<uint32_t*>(cairo_image_surface_get_data(&picture) +
                                            ptrdiff_t{y} * cairo_image_surface_get_stride(&picture));
    for (int x = 0; x < width; ++x) {
      const uint32_t color = row[x] & 0xFFFFFF;
      row[x] = std::max({color >> 16, color >> 8 & 0xFF, color & 0xFF}) << 24 | color;
    }
  }
  cairo_surface_mark_dirty(&picture);
}

DibPicture ReadBlendedDib(std::span<const uint8_t> header, std::span<const uint8_t> pixels) {
  constexpr int32_t kLargest = 0x4000;
  const ByteFields record(header);
  const auto width = record.Get<int32_t>(4), stated_height = record.Get<int32_t>(8), height = std::abs(stated_height);
  if (record.Get<uint16_t>(14) != 32 || width <= 0 || width > kLargest || height == 0 || height > kLargest)
    return ReadDib(header, pixels);
  const size_t row = size_t{4} * static_cast<size_t>(width);
  if (pixels.size() / row < static_cast<size_t>(height)) return nullptr;
  DibPicture picture(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, width, height));
  if (cairo_surface_status(picture.get()) != CAIRO_STATUS_SUCCESS) return nullptr;
  for (int32_t y = 0; y < height; ++y)
    std::memcpy(cairo_image_surface_get_data(picture.get()) + y * cairo_image_surface_get_stride(picture.get()),
                pixels.data() + static_cast<size_t>(stated_height > 0 ? height - 1 - y : y) * row, row);
  cairo_surface_mark_dirty(picture.get());
  return picture;
}

DibPicture ReadDib(std::span<const uint8_t> header, std::optional<std::span<const uint8_t>> pixels,
                   std::optional<uint32_t> transparent) {
  if (header.size() < kShortHeader) return nullptr;
  try {
    const std::vector<uint8_t> file = MakeFile(header, pixels);
    const auto image = Img::ImageFile::Create(std::make_unique<Filters::ExtBufInputFilter>(file.data(), file.size()));
    if (!image || !image->IsValid()) return nullptr;
    Img::RequireMemoryFor(uint64_t{image->m_width} * image->m_height * 8);
    return Draw(*image, transparent);
  } catch (const Common::BadAllocException&) {
    throw;
  } catch (const Common::Exception&) {
    return nullptr;  // all else is still drawn
  }
}

}  // namespace qox::Meta

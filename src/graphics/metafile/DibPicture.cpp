/*
 * Turns the bitmaps inside metafile records into pictures that a page can draw, and makes changed
 * copies of them. ReadDib puts a file header before the bytes and leaves the decoding to
 * ImageFile, while blended and old bitmaps are unpacked here into red, green, blue and opacity.
 * The functions that cut, hide or recolour bring a picture to these four bytes with ReadPixels and
 * wrap their result in a new PixelPicture, so the picture passed in stays as it was. They
 * dereference their pictures unchecked, so a null from the readers must be caught before it gets
 * there.
 */
#include "graphics/metafile/DibPicture.h"

#include "base/core/Exception.h"
#include "graphics/image/RowFilter.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/ReadAllBytes.h"

namespace qox::Meta {

namespace {

using Img::ImageFile;

constexpr size_t kFileHeader = 14, kShortHeader = 12, kLongHeader = 40;
constexpr size_t kSamples = 4;  // red, green, blue and opacity

// Samples in memory
class PixelPicture final : public ImageFile {
public:
  PixelPicture(uint32_t width, uint32_t height, std::span<const uint8_t> samples) : ImageFile(Img::FileBytes(samples)) {
    m_width = width, m_height = height;
    m_bps = 8, m_num_comps = kSamples, m_color_space = e_rgb, m_has_alpha = true;
    m_dpi_x = m_dpi_y = 96;
  }
  Type GetType() const override { return e_bmp; }
  // The samples are stored as they are drawn, so there is nothing to decode.
  std::unique_ptr<Filters::Filter> GetDecodedData() const override { return GetEncodedData(); }
};

// The header with the masks or colours behind it
size_t GetHeaderSize(const ByteFields& dib) {
  const auto size = dib.Get<uint32_t>(0);
  // The short header has three bytes a colour and no count of them: with 4 bits it is 12 + 3 * 16
  // = 60 bytes.
  if (size == kShortHeader) return size + (dib.Get<uint16_t>(10) <= 8 ? 3u << dib.Get<uint16_t>(10) : 0);
  const auto bits = dib.Get<uint16_t>(14);
  const auto compression = dib.Get<uint32_t>(16), stated = dib.Get<uint32_t>(32);
  // A stated count of 0 means as many colours as the bits allow. With 8 bits and none stated, the
  // long header gives 40 + 256 * 4 = 1064 bytes.
  const uint32_t colors = stated ? std::min(stated, 256u) : bits <= 8 ? 1u << bits : 0;
  return size_t{size} + (size == kLongHeader && compression == 3 ? 12 : 0) + colors * 4;
}

std::vector<uint8_t> MakeFile(std::span<const uint8_t> header, std::optional<std::span<const uint8_t>> pixels) {
  constexpr uint32_t kJpeg = 4, kPng = 5;
  // The limit keeps `subspan` and the copy below inside the header when its colours are cut short.
  const size_t header_size = std::min(GetHeaderSize(ByteFields(header)), header.size());
  const std::span<const uint8_t> content = pixels ? *pixels : header.subspan(header_size);
  const auto compression = ByteFields(header).Get<uint32_t>(16);
  // With these two kinds the content is a whole JPEG or PNG file already, so it goes out without a
  // BMP header.
  if (header_size >= kLongHeader && (compression == kJpeg || compression == kPng))
    return {content.begin(), content.end()};
  std::vector<uint8_t> file(kFileHeader);
  file[0] = 'B', file[1] = 'M';
  file.insert(file.end(), header.begin(), header.begin() + static_cast<ptrdiff_t>(header_size));
  // Where the pixels begin, counted from the start of the file. A header of 40 bytes without
  // colours gives 14 + 40 = 54.
  const auto begin = static_cast<uint32_t>(file.size());
  file.insert(file.end(), content.begin(), content.end());
  const auto size = static_cast<uint32_t>(file.size());
  std::memcpy(&file[2], &size, sizeof size);
  std::memcpy(&file[10], &begin, sizeof begin);
  return file;
}

// All kinds of samples as four bytes a pixel
std::vector<uint8_t> ReadPixels(const ImageFile& image) {
  // Counts the decoded samples and the four-byte copy, which are in memory together. The product
  // is made in 64 bits, as two 32-bit sizes could overflow.
  Img::RequireMemoryFor(uint64_t{image.m_width} * image.m_height * kSamples * 2);
  const std::vector<unsigned char> samples = Filters::ReadAll(*image.GetDecodedData());
  const auto components = static_cast<size_t>(image.m_num_comps);
  const size_t row_size = image.GetRowSize();
  // Dividing the size by the row avoids a product that could overflow. `row_size > 0` has to stand
  // before it, or the division could be by zero.
  QOX_REQUIRE(image.m_bps <= 8 && row_size > 0 && samples.size() / row_size >= image.m_height, "the bitmap is damaged");
  const bool has_alpha = image.m_has_alpha && components == kSamples;
  if (has_alpha && image.m_bps == 8) return samples;
  // The loop writes the first three bytes of each pixel, so the 255 stays as full opacity.
  std::vector<uint8_t> pixels(size_t{image.m_width} * image.m_height * kSamples, 255);
  uint8_t* out = pixels.data();
  for (size_t y = 0; y < image.m_height; ++y) {
    const uint8_t* row = samples.data() + y * row_size;
    for (size_t x = 0; x < image.m_width; ++x, out += kSamples) {
      uint32_t color[kSamples] = {};
      for (size_t i = 0; i < components && i < kSamples; ++i)
        color[i] = Img::GetSample(row, x * components + i, image.m_bps);
      if (image.m_color_space == ImageFile::e_indexed) {
        // The palette has three bytes an entry, so colour 5 begins at byte 15. Entries beyond its
        // end become black.
        const size_t entry = color[0] * 3;
        for (size_t i = 0; i < 3; ++i) out[i] = entry + i < image.m_palette.size() ? image.m_palette[entry + i] : 0;
      } else {
        // Stretches the range to 0 to 255: with 4 bits, 5 becomes 5 * 255 / 15 = 85. With fewer
        // than three components the first one serves for all three colours, which gives grey.
        const auto largest = (1u << image.m_bps) - 1;
        for (size_t i = 0; i < 3; ++i) out[i] = static_cast<uint8_t>(color[components < 3 ? 0 : i] * 255 / largest);
      }
    }
  }
  return pixels;
}

// A copy of which `change` has seen each pixel.
template <class Change>
Picture ChangePixels(const Picture& picture, Change change) {
  // Pixels reach `change` row by row from the top, as four bytes each that it may overwrite.
  // CutAlong counts on this order.
  std::vector<uint8_t> pixels = ReadPixels(*picture);
  for (size_t at = 0; at + kSamples <= pixels.size(); at += kSamples) change(&pixels[at]);
  return std::make_shared<PixelPicture>(picture->m_width, picture->m_height, pixels);
}

// The strongest of the three colours, so it is 0 for pure black alone, and pure blue is as light
// as white.
uint8_t GetLightness(const uint8_t* pixel) { return std::max({pixel[0], pixel[1], pixel[2]}); }

// Undoes a multiplication by the opacity: 64 at opacity 128 becomes 64 * 255 / 128 = 127. Colours
// stronger than their opacity are held at 255, and at opacity 0 the pixel stays as it is, which
// avoids a division by zero.
void Divide(uint8_t* pixel, uint32_t opacity) {
  for (size_t i = 0; i < 3 && opacity; ++i) pixel[i] = static_cast<uint8_t>(std::min(255u, pixel[i] * 255u / opacity));
}

template <class Read>
Picture TryToRead(Read read) {
  try {
    return read();
  } catch (const Common::BadAllocException&) {
    // Lack of memory goes on to the caller, so that it doesn't pass for a bitmap that can't be
    // read.
    throw;
  } catch (const Common::Exception&) {
    return nullptr;  // all else is still drawn
  }
}

}  // namespace

Picture CutOut(const Picture& picture, uint32_t left, uint32_t top, uint32_t width, uint32_t height) {
  if (width == picture->m_width && height == picture->m_height) return picture;
  const std::vector<uint8_t> pixels = ReadPixels(*picture);
  std::vector<uint8_t> part;
  part.reserve(size_t{width} * height * kSamples);
  for (uint32_t y = top; y < top + height; ++y) {
    // Nothing checks the part against the picture here, so `left + width` and `top + height` must
    // not exceed its size. Otherwise the iterators leave the vector.
    const auto row = pixels.begin() + static_cast<ptrdiff_t>((size_t{y} * picture->m_width + left) * kSamples);
    part.insert(part.end(), row, row + static_cast<ptrdiff_t>(size_t{width} * kSamples));
  }
  return std::make_shared<PixelPicture>(width, height, part);
}

Picture HideColor(const Picture& picture, uint32_t color) {
  return ChangePixels(picture, [color = color & 0xFFFFFF](uint8_t* pixel) {
    // Red is the lowest byte on both sides: 0x0000FF hides the pixels 255, 0, 0. Only exact
    // matches disappear.
    if ((pixel[0] | pixel[1] << 8 | pixel[2] << 16) == static_cast<int>(color)) pixel[3] = 0;
  });
}

Picture CutAlong(const Picture& picture, const Picture& mask, bool leaves_white) {
  const std::vector<uint8_t> kept = ReadPixels(*mask);
  size_t number = 0;
  return ChangePixels(picture, [&](uint8_t* pixel) {
    // `number` counts the calls, and `x` has to be taken before `y` moves it on. In a picture 10
    // wide, pixel 23 is at x 3, y 2.
    const size_t x = number % picture->m_width, y = number++ / picture->m_width;
    const bool is_there = x < mask->m_width && y < mask->m_height;
    // `!GetLightness` is true for black. So black mask pixels hide when white is to be left, and
    // all others hide when black is. What the mask doesn't reach is hidden either way.
    if (!is_there || !GetLightness(&kept[(y * mask->m_width + x) * kSamples]) == leaves_white) pixel[3] = 0;
  });
}

Picture LetThroughBlack(const Picture& picture) {
  return ChangePixels(picture, [](uint8_t* pixel) {
    // The pixel 100, 50, 0 gets opacity 100 and becomes 255, 127, 0, which over black looks as
    // before. Black gets opacity 0. An earlier opacity is lost.
    pixel[3] = GetLightness(pixel);
    Divide(pixel, pixel[3]);
  });
}

Picture MakeStencil(const Picture& picture, uint32_t color, bool is_for_white) {
  return ChangePixels(picture, [=](uint8_t* pixel) {
    // Has to be read before the loop puts the one colour over the pixel.
    const uint8_t light = GetLightness(pixel);
    for (size_t i = 0; i < 3; ++i) pixel[i] = static_cast<uint8_t>(color >> 8 * i);
    pixel[3] = is_for_white ? light : static_cast<uint8_t>(255 - light);
  });
}

Picture ReadDib(std::span<const uint8_t> header, std::optional<std::span<const uint8_t>> pixels) {
  if (header.size() < kShortHeader) return nullptr;
  return TryToRead([&]() -> Picture {
    const std::vector<uint8_t> file = MakeFile(header, pixels);
    std::shared_ptr<ImageFile> image =
        ImageFile::Create(std::make_unique<Filters::ExtBufInputFilter>(file.data(), file.size()));
    if (!image || !image->IsValid()) return nullptr;
    // The same 8 bytes a pixel that ReadPixels asks for later, so a bitmap too large for it is met
    // while it is still being read.
    Img::RequireMemoryFor(uint64_t{image->m_width} * image->m_height * 8);
    return image;
  });
}

std::vector<uint8_t> ResolveColors(std::span<const uint8_t> header, std::span<const uint32_t> palette) {
  const ByteFields dib(header);
  const uint32_t bits = dib.Get<uint16_t>(14), stated = dib.Get<uint32_t>(32);
  std::vector<uint8_t> resolved(header.begin(), header.end());
  // Other headers have no 16-bit places to resolve and come back unchanged.
  if (dib.Get<uint32_t>(0) != kLongHeader || header.size() < kLongHeader || bits > 8) return resolved;
  // Cuts off the places, since the colours go there. `dib` still reads them from the header passed
  // in.
  resolved.resize(kLongHeader);
  const size_t most = size_t{1} << bits, count = stated ? std::min<size_t>(stated, most) : most;
  for (size_t i = 0; i < count; ++i) {
    const auto place = dib.Get<uint16_t>(kLongHeader + 2 * i);
    const uint32_t color = place < palette.size() ? palette[place] : 0;
    // Written as blue, green, red and a zero, the order of a BMP palette: 0x00112233 becomes 11 22
    // 33 00.
    for (const int shift : {16, 8, 0, 24}) resolved.push_back(static_cast<uint8_t>(color >> shift));
  }
  return resolved;
}

Picture ReadBlendedDib(std::span<const uint8_t> header, std::span<const uint8_t> pixels) {
  constexpr int32_t kLargest = 0x4000;
  const ByteFields record(header);
  const auto width = record.Get<int32_t>(4), stated_height = record.Get<int32_t>(8);
  // INT32_MIN has no positive counterpart, so `std::abs` would overflow. As 0 it goes to ReadDib
  // with the other unusual sizes.
  const auto height = stated_height == INT32_MIN ? 0 : std::abs(stated_height);
  if (record.Get<uint16_t>(14) != 32 || width <= 0 || width > kLargest || height == 0 || height > kLargest)
    return ReadDib(header, pixels);
  const auto columns = static_cast<size_t>(width), rows = static_cast<size_t>(height);
  if (pixels.size() / (columns * 4) < rows) return nullptr;
  std::vector<uint8_t> samples(columns * rows * kSamples);
  uint8_t* out = samples.data();
  for (size_t y = 0; y < rows; ++y) {
    // A positive height means that the lowest row comes first: of three rows, the top one is read
    // from row 2. Rows of 32-bit pixels need no padding.
    const uint8_t* from = &pixels[(stated_height > 0 ? rows - 1 - y : y) * columns * 4];
    for (size_t x = 0; x < columns; ++x, from += 4, out += kSamples) {
      out[0] = from[2], out[1] = from[1], out[2] = from[0], out[3] = from[3];
      // Needs the opacity in `out[3]`, so it follows the copy.
      Divide(out, out[3]);
    }
  }
  return std::make_shared<PixelPicture>(static_cast<uint32_t>(width), static_cast<uint32_t>(height), samples);
}

Picture ReadOldBitmap(std::span<const uint8_t> bitmap) {
  constexpr size_t kHead = 10;
  const ByteFields record(bitmap);
  const size_t width = record.Get<uint16_t>(2), height = record.Get<uint16_t>(4), row = record.Get<uint16_t>(6);
  const size_t bits = record.Get<uint8_t>(9);
  // A row must hold all its pixels, in whole bytes: 10 pixels of 1 bit need 2. With this and the
  // size of the whole, the loops below stay inside the bitmap.
  if (width == 0 || height == 0 || (bits != 1 && bits != 24 && bits != 32) || row < (width * bits + 7) / 8 ||
      bitmap.size() < kHead + row * height)
    return nullptr;
  return TryToRead([&]() -> Picture {
    Img::RequireMemoryFor(uint64_t{width} * height * kSamples * 2);
    std::vector<uint8_t> samples(width * height * kSamples, 255);
    uint8_t* out = samples.data();
    for (size_t y = 0; y < height; ++y) {
      const uint8_t* const from = &bitmap[kHead + y * row];
      for (size_t x = 0; x < width; ++x, out += kSamples)
        for (size_t i = 0; i < 3; ++i)
          out[i] = bits == 1 ? static_cast<uint8_t>(Img::GetSample(from, x, 1) * 255) : from[x * bits / 8 + 2 - i];
    }
    return std::make_shared<PixelPicture>(static_cast<uint32_t>(width), static_cast<uint32_t>(height), samples);
  });
}

std::shared_ptr<const Cell> ReadOneBitCell(std::span<const uint8_t> header, std::span<const uint8_t> pixels) {
  constexpr int32_t kLargest = 256;
  const ByteFields record(header);
  const auto width = record.Get<int32_t>(4), stated_height = record.Get<int32_t>(8);
  if (width < 1 || width > kLargest || stated_height == 0 || stated_height > kLargest || stated_height < -kLargest)
    return nullptr;
  const int32_t height = std::abs(stated_height);
  // Rows are filled up to 32 bits: 33 pixels take 8 bytes.
  const auto row_size = static_cast<size_t>((width + 31) / 32 * 4);
  Cell cell{{double(width), double(height)}};
  int32_t white_count = width * height;
  for (int32_t y = 0; y < height; ++y) {
    const std::span<const uint8_t> row =
        ByteFields(pixels).GetPart(row_size * static_cast<size_t>(stated_height > 0 ? height - 1 - y : y), row_size);
    // Reading ends at the first row that isn't whole, and what follows counts as white.
    if (row.size() < row_size) break;
    const auto is_black = [&](int32_t x) { return x < width && !Img::GetSample(row.data(), size_t(x), 1); };
    for (int32_t x = 0; x < width; ++x) {
      // Each run of black pixels becomes one rectangle a pixel high. The inner loop stops on a
      // white pixel or at the edge, which the outer `++x` may then pass over: black, black, white,
      // black gives the runs 0 to 2 and 3 to 4.
      const int32_t begin = x;
      while (is_black(x)) ++x;
      white_count -= x - begin;
      if (x == begin) continue;
      cell.path.MoveTo(begin, y), cell.path.LineTo(x, y), cell.path.LineTo(x, y + 1), cell.path.LineTo(begin, y + 1);
      cell.path.Close();
    }
  }
  return white_count ? std::make_shared<const Cell>(std::move(cell)) : nullptr;
}

}  // namespace qox::Meta

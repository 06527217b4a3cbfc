/*
 * Turns the device-independent bitmaps of metafiles into BMP files in memory, or one-bit bitmaps
 * straight into 32-bit pixels. For files, a Dib views the caller's header and bits, is checked
 * with IsValid, and only then converted: run-length data and most 24- and 32-bit pixels are passed
 * on as they are, while lower depths are expanded to 32 bits through a table of colours. Palettes
 * read on the way are kept in the caller's PaletteMemory by bit count, so the order in which
 * bitmaps are converted can change their colours.
 */
#include "io/images/MetafileBitmap.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <utility>

namespace qox::PDF::EMF {
namespace {

// Headers and pixels are copied between files and numbers byte for byte, without swapping.
static_assert(std::endian::native == std::endian::little);

using Bytes = std::span<const unsigned char>;

constexpr uint32_t kOpaque = 0xFF000000;
constexpr uint32_t kNoColor = 0xFFFFFFFF;
constexpr uint32_t kBitFields = 3;             // a kind of compression: none, but masks tell where the colours are
constexpr uint32_t kDefaultResolution = 2835;  // pixels per metre: 72 dots per inch

struct InfoHeader {
  uint32_t size;
  int32_t width;
  int32_t height;  // negative: the top row comes first
  uint16_t planes;
  uint16_t bit_count;
  uint32_t compression;
  uint32_t image_size;
  uint32_t x_resolution;
  uint32_t y_resolution;
  uint32_t colors_used;
  uint32_t colors_important;
};
// The struct is copied whole from and to files, so it must not have padding.
static_assert(sizeof(InfoHeader) == 40);

// Numbers that aren't wholly within the data read as 0.
uint32_t NumberAt(Bytes data, size_t offset) {
  uint32_t number = 0;
  if (offset + sizeof number <= data.size()) std::memcpy(&number, data.data() + offset, sizeof number);
  return number;
}

uint32_t SwapRedAndBlue(uint32_t color) { return (color & 0xFF00) | (color & 0xFF) << 16 | (color >> 16 & 0xFF); }

bool IsGrey(uint32_t color) { return (color & 0xFF) == (color >> 8 & 0xFF) && (color & 0xFF) == (color >> 16 & 0xFF); }

// What the bits 0 and 1 of a mask stand for. Metafiles have the colours of a mask in the opposite order, unless both
// are grey, and the value 1 for full light.
std::array<uint32_t, 2> MaskColors(std::span<const uint32_t> palette) {
  // With fewer than two colours, 0 is opaque black and 1 opaque white.
  if (palette.size() < 2) return {kOpaque, kNoColor};
  std::array<uint32_t, 2> colors{palette[0], palette[1]};
  if (!IsGrey(colors[0]) || !IsGrey(colors[1])) std::swap(colors[0], colors[1]);
  // Each byte of exactly 1 becomes 255: 0x00010101 turns into 0x00FFFFFF. Other values stay.
  for (uint32_t& color : colors)
    for (int shift = 0; shift < 32; shift += 8)
      if ((color >> shift & 0xFF) == 1) color |= uint32_t{0xFF} << shift;
  return colors;
}

// A channel of a 16-bit pixel, spread over the range of a byte
uint32_t Channel(uint32_t pixel, uint32_t mask) {
  // A mask of 0 has no lowest bit to shift down to.
  if (mask == 0) return 0;
  const uint32_t value = (pixel & mask) >> std::countr_zero(mask);
  const int num_bits = std::popcount(mask);
  // From 5 bits on, the upper bits are repeated below: 20 of 5 bits gives 160 | 5 = 165, and 31
  // gives 255. With fewer than 4 bits that shift would be negative, so these are scaled: 2 of 2
  // bits gives 170.
  return num_bits > 4 ? (value << 8 >> num_bits) | value >> (2 * num_bits - 8) : value * 255 / ((1 << num_bits) - 1);
}

// Holds views only: the header and bits must outlive it.
class Dib {
public:
  Dib(Bytes header, Bytes bits) : m_header(header), m_bits(bits) {
    // A header that is too short leaves all fields 0, and IsValid then refuses the width.
    if (header.size() >= sizeof m_info) std::memcpy(&m_info, header.data(), sizeof m_info);
  }

  bool IsValid() const {
    constexpr std::array kBitCounts{1, 4, 8, 16, 24, 32};
    // The absolute value of INT32_MIN doesn't fit into 32 bits. Width and bit count must not be 0
    // either, because Stride() and the bit count serve as divisors later.
    if (m_info.width <= 0 || m_info.height == 0 || m_info.height == INT32_MIN) return false;
    if (std::ranges::find(kBitCounts, m_info.bit_count) == kBitCounts.end()) return false;
    // The end may be missing. When it is more than half, the sizes are wrong: memory for them would be wasted.
    return HasRuns() || Height() <= 2 * m_bits.size() / Stride();
  }

  std::vector<unsigned char> Convert(PaletteMemory& memory, const DibOptions& options) const {
    const Bytes table = ColorTable();
    // Done before the kind of bitmap is looked at, because Colors may also record the palette for
    // later bitmaps, even where this one doesn't need the result.
    const Palette colors = table.empty() ? Palette() : Colors(table, memory, options);
    if (HasRuns()) return File(table, m_bits, m_bits.size());
    // Bytes of the rows at 32 bits a pixel, including the pixels that only pad a row: 10 pixels of
    // 4 bits take 8 bytes, which is 16 pixels or 64 bytes here. For 24 bits the quotient 32 / 24
    // is 1, which leaves the stride as it is.
    const uint64_t size = uint64_t{Height()} * (Stride() / 4) * (32 / m_info.bit_count) * 4;
    if (m_info.bit_count < 24 || (m_info.bit_count == 32 && options.fill_transparent)) {
      const std::vector<uint32_t> pixels = Expand(colors, options.fill_color | kOpaque);
      return File({}, {reinterpret_cast<const unsigned char*>(pixels.data()), 4 * pixels.size()}, size);
    }
    // The limit holds only for uncompressed pixels that are passed on unchanged; 0 or less means
    // no limit. A refusal is an empty result.
    const bool is_refused = options.size_limit > 0 && size > uint64_t(options.size_limit) && m_info.compression == 0;
    return is_refused ? std::vector<unsigned char>() : File({}, m_bits.first(std::min(size, m_bits.size())), size);
  }

private:
  uint32_t Height() const { return static_cast<uint32_t>(std::abs(m_info.height)); }
  // Rows are padded to 4 bytes: 10 pixels of 24 bits take 240 bits, hence 32 bytes. 64 bits keep
  // the product from overflowing.
  uint64_t Stride() const { return (uint64_t{m_info.bit_count} * m_info.width + 31) / 32 * 4; }
  bool HasRuns() const { return m_info.compression != 0 && (m_info.bit_count == 4 || m_info.bit_count == 8); }
  bool HasMasks() const { return m_info.compression == kBitFields; }

  Bytes ColorTable() const {
    const size_t offset = std::max<size_t>(m_info.size, sizeof m_info);
    if (offset >= m_header.size()) return {};
    uint64_t count = m_info.colors_used;
    // 0 stands for a full table, such as 256 colours for 8 bits. From 16 bits on it means that
    // there is none.
    if (count == 0 && m_info.bit_count < 16) count = uint64_t{1} << m_info.bit_count;
    // A table that is cut short counts as far as it has whole 4-byte colours.
    return m_header.subspan(offset, std::min<uint64_t>(4 * count, (m_header.size() - offset) / 4 * 4));
  }

  Palette Colors(Bytes table, PaletteMemory& memory, const DibOptions& options) const {
    // The order decides: first the palette last remembered for this bit count, if the options ask
    // for it, then the logical palette, then the bitmap's own colours. Only the last case updates
    // the memory, and one-bit bitmaps always end there.
    const auto remembered = memory.find(m_info.bit_count);
    if (options.no_logical_palette && m_info.bit_count > 1 && m_info.bit_count < 32 && remembered != memory.end())
      return Pick(table, remembered->second);
    if (!options.logical_palette.empty() && m_info.bit_count > 1 && m_info.bit_count < 16)
      return Pick(table, options.logical_palette);
    Palette colors(table.size() / 4);
    std::memcpy(colors.data(), table.data(), table.size());
    return memory[m_info.bit_count] = colors;
  }

  // The table holds places in a palette, two in each number.
  static Palette Pick(Bytes table, std::span<const uint32_t> palette) {
    Palette colors;
    // The bytes 5, 0, 7, 0 name places 5 and 7. Places beyond the palette add nothing, so the
    // colours after them move up.
    for (size_t i = 0; i + 4 <= table.size(); i += 4)
      for (const int place : {table[i] | table[i + 3] << 8, table[i + 2] | table[i + 1] << 8})
        if (static_cast<size_t>(place) < palette.size()) colors.push_back(palette[place]);
    return colors;
  }

  std::vector<uint32_t> Expand(const Palette& colors, uint32_t fill_color) const {
    const uint32_t width = m_info.width;
    const auto bits_per_pixel = m_info.bit_count;
    std::vector<uint32_t> pixels(uint64_t{Height()} * width);
    const std::vector<uint32_t> by_index = IndexColors(colors);
    // Rows that are missing from the data stay 0, that is transparent.
    for (uint32_t y = 0; y < Height() && y * Stride() < m_bits.size(); ++y) {
      const Bytes row = m_bits.subspan(y * Stride(), std::min(Stride(), m_bits.size() - y * Stride()));
      // The last row may be cut; only pixels that are wholly there are converted.
      const size_t count = std::min<size_t>(width, row.size() * 8 / bits_per_pixel);
      uint32_t* to = &pixels[uint64_t{y} * width];
      if (bits_per_pixel <= 8) {
        // The leftmost pixel is in the highest bits: with 4 bits, pixel 0 is shifted down by 4 and
        // pixel 1 by 0. The table has a power of two as its size, so size - 1 masks one pixel.
        const size_t per_byte = 8 / bits_per_pixel, mask = by_index.size() - 1;
        for (size_t x = 0; x < count; ++x)
          to[x] = by_index[row[x / per_byte] >> (per_byte - 1 - x % per_byte) * bits_per_pixel & mask];
      } else if (bits_per_pixel == 16) {
        for (size_t x = 0; x < count; ++x) to[x] = by_index[row[2 * x] | row[2 * x + 1] << 8];
      } else {
        // Only 32-bit pixels get here, as Convert doesn't expand 24-bit ones. Those whose opacity
        // is 0 take the fill colour; partly transparent ones stay.
        std::memcpy(to, row.data(), 4 * count);
        std::replace_if(
            to, to + count, [](uint32_t pixel) { return !(pixel & kOpaque); }, fill_color);
      }
    }
    return pixels;
  }

  // The colours of all values that a pixel can have.
  std::vector<uint32_t> IndexColors(const Palette& colors) const {
    if (m_info.bit_count > 16) return {};
    // Values for which the palette has no colour show as white.
    std::vector<uint32_t> by_index(size_t{1} << m_info.bit_count, kNoColor);
    if (m_info.bit_count == 16) {
      SpreadColors(by_index);
    } else if (m_info.bit_count == 1) {
      std::ranges::copy(MaskColors(colors), by_index.begin());
    } else {
      std::copy_n(colors.begin(), std::min(colors.size(), by_index.size()), by_index.begin());
    }
    if (m_info.bit_count == 4)
      for (uint32_t& color : by_index) color |= kOpaque;
    return by_index;
  }

  // 16-bit pixels hold 5 bits of each colour and one of opacity, unless masks tell otherwise.
  void SpreadColors(std::vector<uint32_t>& by_pixel) const {
    // Three masks of 4 bytes follow the 40 bytes of the header, hence 52.
    const bool has_masks = HasMasks() && m_header.size() >= 52;
    std::array<uint32_t, 3> masks{0x7C00, 0x03E0, 0x001F};
    for (size_t i = 0; has_masks && i < 3; ++i) masks[i] = NumberAt(m_header, 40 + 4 * i) & 0xFFFF;
    for (uint32_t pixel = 0; pixel < by_pixel.size(); ++pixel) {
      // With masks every pixel is opaque; otherwise the top bit decides.
      const uint32_t opacity = has_masks || pixel & 0x8000 ? kOpaque : 0;
      by_pixel[pixel] =
          opacity | Channel(pixel, masks[0]) << 16 | Channel(pixel, masks[1]) << 8 | Channel(pixel, masks[2]);
    }
  }

  // The pixels may be fewer than `size`; the rest is zeros.
  std::vector<unsigned char> File(Bytes table, Bytes pixels, uint64_t size) const {
    InfoHeader info = m_info;
    // The 16 extra bytes are the four masks appended after the header. Both must change together,
    // or data_offset no longer points at the pixels.
    info.size = HasRuns() ? sizeof info : sizeof info + 16;
    const uint64_t data_offset = 14 + info.size + table.size();
    // The file states its size and offset in 32 bits.
    if (data_offset + size > UINT32_MAX) return {};
    if (!HasRuns()) {
      // Lower depths have been through Expand and are 32-bit pixels by now.
      if (info.bit_count < 24) info.bit_count = 32;
      info.compression = 0;
    }
    info.image_size = static_cast<uint32_t>(size);
    if (info.x_resolution == 0) info.x_resolution = kDefaultResolution;
    if (info.y_resolution == 0) info.y_resolution = kDefaultResolution;

    std::vector<unsigned char> file{'B', 'M'};
    file.reserve(data_offset + size);
    const auto append = [&file](const auto& number) {
      const auto* bytes = reinterpret_cast<const unsigned char*>(&number);
      file.insert(file.end(), bytes, bytes + sizeof number);
    };
    append(static_cast<uint32_t>(data_offset + size));
    append(uint32_t{0});
    append(static_cast<uint32_t>(data_offset));
    append(info);
    if (!HasRuns()) append(Masks());
    file.insert(file.end(), table.begin(), table.end());
    file.insert(file.end(), pixels.begin(), pixels.end());
    // Fills up with zeros where the bits were cut short or Expand left out the padding pixels.
    file.resize(data_offset + size);
    return file;
  }

  std::array<uint32_t, 4> Masks() const {
    if (m_info.bit_count != 32 || !HasMasks()) return {0x0000FF00, 0x00FF0000, 0x000000FF, 0xFF000000};
    std::array<uint32_t, 4> masks;
    const size_t offsets[] = {48, 44, 40, 52};  // blue, green, red, opacity
    for (size_t i = 0; i < 4; ++i) masks[i] = SwapRedAndBlue(NumberAt(m_header, offsets[i]));
    return masks;
  }

  Bytes m_header;
  Bytes m_bits;
  InfoHeader m_info{};
};

}  // namespace

std::vector<unsigned char> DibToImageFile(PaletteMemory& memory, Bytes header, Bytes bits, const DibOptions& options) {
  const Dib dib(header, bits);
  return dib.IsValid() ? dib.Convert(memory, options) : std::vector<unsigned char>();
}

void ExpandDibToPixels(Bytes bits, uint32_t width, int32_t height, std::span<uint32_t> pixels, bool bottom_up,
                       bool invert, std::span<const uint32_t> palette) {
  std::array<uint32_t, 2> colors = MaskColors(palette);
  // Inversion only concerns the default black and white; a given palette stays as it is.
  if (invert && palette.empty()) std::swap(colors[0], colors[1]);
  const size_t stride = (size_t{width} + 31) / 32 * 4;
  // Widened first, so that INT32_MIN has an absolute value too.
  const size_t num_rows = static_cast<size_t>(std::abs(int64_t{height}));
  // Nothing is written unless all rows fit; the division also avoids an overflow of the product.
  if (width == 0 || num_rows > pixels.size() / width) return;
  // Stops at the first row that isn't complete; the pixels of the remaining rows keep what they
  // held.
  for (size_t y = 0; y < num_rows && (y + 1) * stride <= bits.size(); ++y) {
    uint32_t* to = &pixels[(bottom_up ? num_rows - 1 - y : y) * width];
    // The highest bit is the leftmost pixel: x = 9 is in byte 1, shifted down by 6.
    for (size_t x = 0; x < width; ++x) to[x] = colors[bits[y * stride + x / 8] >> (7 - x % 8) & 1];
  }
}

}  // namespace qox::PDF::EMF

/*
 * Decodes BMP pictures into rows of 8-bit RGB, or RGBA when the file has an opacity that is used.
 * The constructor checks the headers and collects sizes, masks and palette in a Layout, which is
 * constant from then on and shared with the filters that GetDecodedData makes. Run-length data is
 * unpacked at once into palette indices; other pixels stay in the file, and Rows converts them one
 * row at a time. GetWidthAndHeight needs no image object, and the constructor relies on it for its
 * first checks.
 */
#include "graphics/image/BMPImage.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "base/core/Exception.h"

namespace qox::Img {
namespace {

using Layout = BMPImage::Layout;

// The numbers are those of the file's compression field. The constructor refuses values that
// aren't listed here.
enum Compression { e_none, e_rle8, e_rle4, e_masks, e_masks_with_alpha = 6 };

constexpr size_t kHeader = 14, kShortHeader = 12, kLongHeader = 40;

void Require(bool is_good) { QOX_REQUIRE_AS("code == BMP_OK", is_good, "BMP decoding failed!"); }

// Stored rows are padded to whole 32-bit words. Five pixels of 24 bits are 120 bits, so 4 words or
// 16 bytes.
size_t StoredRowSize(const Layout& layout) {
  return (size_t{layout.width} * static_cast<size_t>(layout.bits) + 31) / 32 * 4;
}

// Runs: a count and a colour. After a zero: 0 ends the row, 1 the picture, 2 moves on, others count pixels as they are.
// A 4-bit colour is two, in turn.
void Unpack(Layout& layout, bool has_4_bits) {
  // The size comes from the file's header, so it is checked before memory is taken. The product is
  // made in 64 bits because two 32-bit sizes can overflow.
  RequireMemoryFor(uint64_t{layout.width} * layout.height);
  // Filled with zeros, so pixels that are moved over or missing from the data get index 0.
  layout.indices.resize(size_t{layout.width} * layout.height);
  const auto data = layout.file.View().subspan(layout.pixels);
  size_t at = 0;
  uint32_t x = 0, y = 0;
  // Gives zeros behind the end, so a run that is cut off can still be finished.
  const auto next = [&] { return at < data.size() ? data[at++] : uint8_t{0}; };
  const auto put = [&](uint8_t index) {
    // A run that is too long for its row is cut there, not continued in the next row. x still
    // advances.
    if (x < layout.width && y < layout.height) layout.indices[size_t{y} * layout.width + x] = index;
    ++x;
  };
  // The high half comes first: 0x12 gives 1, 2, 1 and so on.
  const auto half = [&](uint8_t pair, int i) { return static_cast<uint8_t>(i % 2 ? pair & 15 : pair >> 4); };
  while (at < data.size() && y < layout.height) {
    const int count = next();
    const uint8_t value = next();
    if (count) {
      for (int i = 0; i < count; ++i) put(has_4_bits ? half(value, i) : value);
    } else if (value == 0) {
      x = 0;
      ++y;
    } else if (value == 1) {
      return;
    } else if (value == 2) {
      x += next();
      y += next();
    } else {
      const size_t begin = at;
      uint8_t pair = 0;
      for (int i = 0; i < value; ++i) {
        if (!has_4_bits || i % 2 == 0) pair = next();
        put(has_4_bits ? half(pair, i) : pair);
      }
      // Pixels stored as they are take an even number of bytes, so three 8-bit ones are followed
      // by a filler. This can put the position one behind the end, which the less-than tests allow
      // for.
      at += (at - begin) % 2;
    }
  }
}

// Has its own position and row buffer, so several can read one Layout independently. The shared
// pointer keeps the Layout alive without the image.
class Rows final : public Filters::BufFilter {
public:
  // The base class is initialized first and still reads the parameter; after the move just
  // m_layout may be used. m_stored depends on it and so has to be declared later.
  Rows(std::shared_ptr<const Layout> layout, size_t pixel_size)
      : BufFilter(nullptr, layout->width * pixel_size, true),
        m_layout(std::move(layout)),
        m_pixel_size(pixel_size),
        m_stored(StoredRowSize(*m_layout)) {}
  const char* GetName() const override { return "BMPRows"; }
  void Flush() override {}

private:
  // Produces one row per call and returns its size in bytes; 0 means the end.
  size_t Process() override {
    const Layout& layout = *m_layout;
    if (m_y == layout.height) return 0;
    // Rows are stored from the bottom up unless the height was negative: with a height of 3 they
    // are read as 2, 1, 0.
    const uint32_t y = layout.is_top_down ? m_y : layout.height - 1 - m_y;
    ++m_y;
    // Filled by Unpack alone, so this is the branch for run-length data.
    if (!layout.indices.empty()) {
      const uint8_t* const row = &layout.indices[size_t{y} * layout.width];
      for (uint32_t x = 0; x < layout.width; ++x) PutColor(x, row[x]);
      return m_buf_size;
    }
    ReadStored(y);
    if (layout.bits <= 8)
      for (uint32_t x = 0; x < layout.width; ++x) PutColor(x, GetIndex(x));
    else
      for (uint32_t x = 0; x < layout.width; ++x) PutMasked(x);
    return m_buf_size;
  }

  // What the file doesn't have is zeros.
  void ReadStored(uint32_t y) {
    const auto file = m_layout->file.View();
    // Computed in 64 bits, as row number times row size can exceed 32.
    const uint64_t begin = m_layout->pixels + uint64_t{y} * m_stored.size();
    const size_t count = begin < file.size() ? std::min<size_t>(m_stored.size(), file.size() - begin) : 0;
    if (count) std::memcpy(m_stored.data(), file.data() + begin, count);
    std::fill(m_stored.begin() + static_cast<ptrdiff_t>(count), m_stored.end(), uint8_t{0});
  }

  uint8_t GetIndex(uint32_t x) const {
    const size_t bit = size_t{x} * static_cast<size_t>(m_layout->bits);
    // The first pixel is in the highest bits. With 4 bits and x = 3 the bit is 12: byte 1, shifted
    // by 8 - 4 - 4 = 0, which is the low half.
    return static_cast<uint8_t>(m_stored[bit / 8] >> (8 - m_layout->bits - static_cast<int>(bit % 8)) &
                                ((1 << m_layout->bits) - 1));
  }

  void PutColor(uint32_t x, uint8_t index) {
    const auto& palette = m_layout->palette;
    uint8_t* const out = mp_buf_begin + size_t{x} * 3;
    // An index without a palette entry becomes black. The palette grows by three bytes at a time,
    // so testing the first one is enough.
    if (size_t{index} * 3 < palette.size())
      std::memcpy(out, &palette[size_t{index} * 3], 3);
    else
      std::memset(out, 0, 3);
  }

  void PutMasked(uint32_t x) {
    const size_t size = static_cast<size_t>(m_layout->bits) / 8;
    const uint32_t pixel = LittleEndian(m_stored).Get(x * size, static_cast<int>(size));
    uint8_t* const out = mp_buf_begin + x * m_pixel_size;
    for (size_t k = 0; k < m_pixel_size; ++k) {
      const uint32_t mask = m_layout->masks[k];
      const int shift = mask ? std::countr_zero(mask) : 0;
      const uint64_t largest = mask >> shift;
      // Scales a field of any width to 0..255. For the mask 0x7C00 the largest value is 31, so 16
      // becomes 16 * 255 / 31 = 131. The 64-bit factor prevents overflow with wide masks, and an
      // empty mask gives 0.
      out[k] = largest ? static_cast<uint8_t>(((pixel & mask) >> shift) * 255ull / largest) : 0;
    }
  }

  std::shared_ptr<const Layout> m_layout;
  size_t m_pixel_size;
  std::vector<uint8_t> m_stored;
  uint32_t m_y = 0;
};

// A picture whose opacities are all 0 has none: the byte was only not used.
bool IsVisible(const Layout& layout) {
  // Meant for 32-bit pixels: the loop steps by 4 bytes.
  const size_t row_size = StoredRowSize(layout);
  const auto file = layout.file.View();
  for (uint64_t row = layout.pixels, y = 0; y < layout.height && row < file.size(); row += row_size, ++y)
    for (size_t x = 0; x < layout.width; ++x)
      if (LittleEndian(file).Get32(row + 4 * x) & layout.masks[3]) return true;
  return false;
}

}  // namespace

BMPImage::BMPImage(FileBytes file) : ImageFile(std::move(file)) {
  const ByteOrder number = LittleEndian(m_file.View());
  Layout layout;
  layout.file = m_file;
  layout.pixels = number.Get32(10);
  int width = 0, height = 0;
  // Pixels must begin inside the file: the subtraction from the file size further down would wrap
  // around otherwise.
  Require(layout.pixels < m_file.size() && GetWidthAndHeight(m_file.View(), width, height));
  layout.width = static_cast<uint32_t>(width);
  layout.height = static_cast<uint32_t>(height);

  const size_t header = number.Get32(kHeader);
  const bool is_short = header == kShortHeader;
  layout.bits = static_cast<int>(number.Get16(kHeader + (is_short ? 10 : 14)));
  // GetWidthAndHeight drops the sign of the height, so it is read again here. Negative means that
  // the top row is stored first.
  layout.is_top_down =
      is_short ? static_cast<int16_t>(number.Get16(20)) < 0 : static_cast<int32_t>(number.Get32(22)) < 0;
  RequireMemoryFor(uint64_t{layout.width} * 8);  // for a row
  const uint32_t compression = is_short ? uint32_t{e_none} : number.Get32(kHeader + 16);
  const int bits = layout.bits;
  Require(bits == 1 || bits == 2 || bits == 4 || bits == 8 || bits == 16 || bits == 24 || bits == 32);
  Require(compression == e_none || (compression == e_rle8 && bits == 8) || (compression == e_rle4 && bits == 4) ||
          ((compression == e_masks || compression == e_masks_with_alpha) && (bits == 16 || bits == 32)));

  const bool has_masks = compression == e_masks || compression == e_masks_with_alpha;
  // From 56 bytes on, the header itself has room for a fourth mask: 40 + 4 * 4.
  const bool has_alpha_mask = compression == e_masks_with_alpha || (has_masks && header >= 56);
  // Used when the file gives no masks: five bits a colour for 16-bit pixels, eight otherwise. The
  // opacity mask is 0, so such pictures have no alpha.
  layout.masks =
      bits == 16 ? std::array<uint32_t, 4>{0x7C00, 0x3E0, 0x1F, 0} : std::array<uint32_t, 4>{0xFF0000, 0xFF00, 0xFF, 0};
  for (size_t k = 0; has_masks && k < (has_alpha_mask ? 4u : 3u); ++k)
    layout.masks[k] = number.Get32(kHeader + kLongHeader + 4 * k);

  if (bits <= 8) {
    const size_t entry = is_short ? 3 : 4, begin = kHeader + header;
    const uint32_t used = is_short ? 0 : number.Get32(kHeader + 32);
    // Some writers forget the palette when they say where the pixels begin.
    if (layout.pixels <= begin) layout.pixels = begin + std::min<size_t>(used ? used : 256, size_t{1} << bits) * entry;
    // Checked again because the line above may have moved the start: with a header of 40 bytes and
    // 256 colours it becomes 54 + 1024 = 1078.
    Require(layout.pixels < m_file.size());
    const size_t room = layout.pixels > begin ? (layout.pixels - begin) / entry : 0;
    // The palette ends at the declared count, at what the bits can address, or at the pixels,
    // whichever comes first.
    const size_t count = std::min<size_t>({used ? used : 256, size_t{1} << bits, room});
    // Entries are stored as blue, green, red; counting k down turns them into RGB.
    for (size_t i = 0; i < count; ++i)
      for (size_t k = 3; k-- > 0;) layout.palette.push_back(static_cast<uint8_t>(number.Get(begin + i * entry + k, 1)));
  }
  constexpr uint64_t kFewest = 64;  // as many times more rows than there are data for are no picture
  // Runs have no fixed row size, so a row can't be found without reading those before it. The size
  // test below doesn't suit them either, as a few bytes can fill many pixels.
  if (compression == e_rle8 || compression == e_rle4)
    Unpack(layout, compression == e_rle4);
  else
    Require((m_file.size() - layout.pixels) * kFewest >= StoredRowSize(layout) * uint64_t{layout.height});

  // IsVisible comes last because it may read the whole picture, and it needs 32-bit pixels.
  m_has_alpha = bits == 32 && layout.masks[3] && IsVisible(layout);
  m_num_comps = m_has_alpha ? 4 : 3;
  m_dpi_x = m_dpi_y = 96;
  m_bps = 8;
  m_color_space = e_rgb;
  m_width = layout.width;
  m_height = layout.height;
  // The Layout is moved from here, so the sizes had to be copied before.
  m_layout = std::make_shared<const Layout>(std::move(layout));
}

// The component count is also the number of bytes per pixel. A new filter starts at the first row.
std::unique_ptr<Filters::Filter> BMPImage::GetDecodedData() const {
  return std::make_unique<Rows>(m_layout, static_cast<size_t>(m_num_comps));
}

// Leaves width and height untouched when it returns false.
bool BMPImage::GetWidthAndHeight(std::span<const unsigned char> file, int& width, int& height) {
  const ByteOrder number = LittleEndian(file);
  const size_t header = number.Get32(kHeader);
  // 26 bytes are the file header of 14 and the shortest header of 12.
  if (file.size() < 26 || file[0] != 'B' || file[1] != 'M') return false;
  int64_t w, h;
  if (header == kShortHeader) {
    if (number.Get16(22) != 1) return false;
    w = static_cast<int16_t>(number.Get16(18));
    h = static_cast<int16_t>(number.Get16(20));
  } else if (header >= kLongHeader) {
    w = static_cast<int32_t>(number.Get32(18));
    h = static_cast<int32_t>(number.Get32(22));
  } else {
    return false;
  }
  // Done in 64 bits, so the lowest 32-bit height can be negated; the result, 2147483648, is then
  // refused as too large for an int.
  h = h < 0 ? -h : h;
  if (w < 1 || h < 1 || h > INT32_MAX) return false;
  width = static_cast<int>(w);
  height = static_cast<int>(h);
  return true;
}

}  // namespace qox::Img

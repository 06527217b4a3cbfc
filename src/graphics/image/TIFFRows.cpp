/*
 * Decodes a TIFF page from top to bottom into the samples that its Layout asks for. A TIFFPlane
 * hands out stored rows from scanlines, tiles or libtiff's RGBA functions, and TIFFRows holds one
 * for the page, or one for each sample if they are stored apart. Process copies rows that fit
 * already. Others are unpacked into m_stored as 32-bit numbers, picked and converted into
 * m_samples, and written by Pack.
 */
#include "graphics/image/TIFFRows.h"

#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"

namespace qox::Img {
namespace {

using Layout = TIFFImage::Layout;

// Rounded up to whole bytes: 10 samples of 1 bit take 17 / 8 = 2.
size_t PackedSize(uint64_t samples, int bits) {
  return static_cast<size_t>((samples * static_cast<unsigned>(bits) + 7) / 8);
}

size_t OutRowSize(const Layout& layout) { return PackedSize(layout.width * layout.OutSamples(), layout.out_bits); }

// Of one row. libtiff gives samples of whole bytes in the machine's order, others with the first bit on top.
void Unpack(const uint8_t* row, int bits, size_t count, size_t step, uint32_t* out) {
  // `step` is the distance between results. With 3 planes, the second one writes to places 1, 4, 7
  // and so on, which brings the samples of a pixel together.
  switch (bits) {
    case 8:
      for (size_t i = 0; i < count; ++i) out[i * step] = row[i];
      return;
    case 16:
      for (size_t i = 0; i < count; ++i) {
        uint16_t sample;
        // Copied rather than read through a cast pointer, as a row of bytes needn't be aligned for
        // larger numbers.
        std::memcpy(&sample, row + 2 * i, 2);
        out[i * step] = sample;
      }
      return;
    case 32:
      for (size_t i = 0; i < count; ++i) std::memcpy(&out[i * step], row + 4 * i, 4);
      return;
    case 24:
      for (size_t i = 0; i < count; ++i) out[i * step] = LittleEndian({row + 3 * i, 3}).Get(0, 3);
      return;
  }
  // Other sizes run across bytes. With 12 bits, two bytes are read for the first sample and 4 bits
  // stay over, so one more byte completes the second. Older bits remain above them in `held` and
  // are masked off.
  uint64_t held = 0;
  int num_held = 0;
  for (size_t i = 0; i < count; ++i) {
    for (; num_held < bits; num_held += 8) held = held << 8 | *row++;
    num_held -= bits;
    out[i * step] = static_cast<uint32_t>(held >> num_held & ((uint64_t{1} << bits) - 1));
  }
}

// In 64 bits, because shifting a 32-bit number by 32 is undefined.
uint32_t Largest(int bits) { return static_cast<uint32_t>((uint64_t{1} << bits) - 1); }

}  // namespace

bool Layout::KeepsRows() const noexcept {
  // Rows of 16 bits are excluded because libtiff gives them in the machine's order and the output
  // has the high byte first. Inversion must concern all samples or none, as Process flips whole
  // bytes.
  return bits == out_bits && bits != 16 && !is_planar && !expands_palette && !is_premultiplied && !is_other_ycc &&
         picked.size() == static_cast<size_t>(samples) && (inverted.empty() || inverted.size() == picked.size());
}

TIFFPlane::TIFFPlane(const Layout& layout, int plane)
    : m_layout(layout), m_reader(layout.file, layout.page), m_plane(static_cast<uint16_t>(plane)) {
  TIFF* const tiff = m_reader.Get();
  // Called after the reader has opened the page, so the zeros only stand in for data that are read
  // from here on.
  m_reader.FillUpData();
  // Lets the codec turn YCbCr into RGB. It has to come before TIFFScanlineSize, whose result
  // depends on it when the colours are stored at a lower resolution.
  if (layout.is_jpeg_ycc) TIFFSetField(tiff, TIFFTAG_JPEGCOLORMODE, JPEGCOLORMODE_RGB);
  const int samples = layout.is_planar ? 1 : layout.samples;
  m_row_size = PackedSize(uint64_t{layout.width} * static_cast<unsigned>(samples), layout.bits);
  if (layout.is_tiled) {
    m_rows_at_once = m_reader.GetField<uint32_t>(TIFFTAG_TILELENGTH, 0);
  } else if (layout.is_other_ycc) {
    // A file may put all rows into one strip and give a huge number for it, so the height is the
    // limit. The second limit of 1 keeps the range valid for a height of 0.
    m_rows_at_once = std::clamp<uint32_t>(m_reader.GetField<uint32_t>(TIFFTAG_ROWSPERSTRIP, layout.height), 1,
                                          std::max(layout.height, 1u));
  }
  QOX_REQUIRE(m_rows_at_once > 0, "Failed to open the given TIFF image\n");
  // TIFFReadScanline writes as many bytes as libtiff counts for a row, so the buffer must not be
  // smaller than that. Tiles and RGBA strips are put together here and need only the computed
  // size.
  if (!layout.is_tiled && !layout.is_other_ycc)
    m_row_size = std::max(m_row_size, static_cast<size_t>(std::max<tmsize_t>(TIFFScanlineSize(tiff), 0)));
  const uint64_t size = uint64_t{m_row_size} * m_rows_at_once;
  RequireMemoryFor(size);
  // The planes exist side by side, so each one checks the sum for all of them.
  RequireMemoryFor(size * (layout.is_planar ? static_cast<unsigned>(layout.samples) : 1));  // for all planes
  if (layout.is_tiled) {
    // The buffers that ReadTiles fills later: a tile as it is stored, and one with 4 bytes for
    // each pixel.
    RequireMemoryFor(static_cast<uint64_t>(std::max<tmsize_t>(TIFFTileSize(tiff), 0)));
    RequireMemoryFor(uint64_t{m_reader.GetField<uint32_t>(TIFFTAG_TILEWIDTH, 0)} * m_rows_at_once * sizeof(uint32_t));
  }
  m_rows.resize(m_row_size * m_rows_at_once);
}

// The pointer is valid until the next call. Rows are counted here, so they can't be skipped or
// asked for again.
const uint8_t* TIFFPlane::Next() {
  // With tiles of 64 rows, y = 130 is row 2 of the block that was read at y = 128.
  const uint32_t y = m_y++, row = y % m_rows_at_once;
  // After a failure nothing more is read and the remaining rows are zeros. Clearing the buffer
  // also removes what a failed read left in it.
  if (row == 0 && (m_is_damaged || !Read(y))) {
    m_is_damaged = true;
    std::fill(m_rows.begin(), m_rows.end(), uint8_t{0});
  }
  return &m_rows[row * m_row_size];
}

bool TIFFPlane::Read(uint32_t y) {
  if (m_layout.is_tiled) return ReadTiles(y);
  const bool is_read =
      m_layout.is_other_ycc ? ReadStripAsRGB(y) : TIFFReadScanline(m_reader.Get(), m_rows.data(), y, m_plane) == 1;
  // ReadTiles keeps this flag itself, because some of its tiles may succeed while others fail.
  m_has_data |= is_read;
  return is_read;
}

// The tiles that make up the next rows.
bool TIFFPlane::ReadTiles(uint32_t y) {
  TIFF* const tiff = m_reader.Get();
  const uint32_t tile_width = m_reader.GetField<uint32_t>(TIFFTAG_TILEWIDTH, 0);
  // A width of 0 would keep the loops below from advancing.
  if (tile_width == 0) return false;
  if (m_layout.is_other_ycc) {
    m_rgba.resize(size_t{tile_width} * m_rows_at_once);
    for (uint32_t x = 0; x < m_layout.width; x += tile_width) {
      if (!TIFFReadRGBATile(tiff, x, y, m_rgba.data())) return false;
      for (uint32_t row = 0; row < m_rows_at_once; ++row)
        for (uint32_t i = 0; i < std::min(tile_width, m_layout.width - x); ++i) {
          // libtiff's RGBA tiles have their bottom row first, counted from the full tile length
          // even at the lower edge of the picture.
          const uint32_t pixel = m_rgba[size_t{m_rows_at_once - 1 - row} * tile_width + i];
          uint8_t* const out = &m_rows[row * m_row_size + size_t{x + i} * 3];
          out[0] = static_cast<uint8_t>(TIFFGetR(pixel));
          out[1] = static_cast<uint8_t>(TIFFGetG(pixel));
          out[2] = static_cast<uint8_t>(TIFFGetB(pixel));
        }
    }
    m_has_data = true;
    return true;
  }
  const size_t tile_row = static_cast<size_t>(TIFFTileRowSize(tiff));
  m_tile.resize(static_cast<size_t>(std::max<tmsize_t>(TIFFTileSize(tiff), 0)));
  size_t at = 0;
  for (uint32_t x = 0; x < m_layout.width; x += tile_width, at += tile_row) {
    const bool is_read = TIFFReadTile(tiff, m_tile.data(), x, y, 0, m_plane) >= 0;
    // A tile that can't be read leaves a gap of zeros. The row of tiles still counts as read, so
    // Next goes on with the following ones.
    if (!is_read) std::fill(m_tile.begin(), m_tile.end(), uint8_t{0});
    m_has_data |= is_read;
    // The last tile usually reaches over the edge: with rows of 100 bytes and tile rows of 64, the
    // second tile gives only 36.
    const size_t count = at < m_row_size ? std::min(tile_row, m_row_size - at) : 0;
    // The second condition stops before the end of the tile buffer if libtiff's sizes don't give
    // the expected number of rows.
    for (size_t row = 0; row < m_rows_at_once && (row + 1) * tile_row <= m_tile.size(); ++row)
      std::memcpy(&m_rows[row * m_row_size + at], &m_tile[row * tile_row], count);
  }
  return true;
}

bool TIFFPlane::ReadStripAsRGB(uint32_t y) {
  // The last strip may be shorter: of 30 rows at y = 90 in a picture 100 high, 10 remain. They
  // stand at the start of the buffer, so the loop below counts down from them.
  const uint32_t count = std::min(m_rows_at_once, m_layout.height - y);
  RequireMemoryFor(uint64_t{m_layout.width} * count * 4);
  m_rgba.resize(size_t{m_layout.width} * m_rows_at_once);
  if (!TIFFReadRGBAStrip(m_reader.Get(), y, m_rgba.data())) return false;
  uint8_t* out = m_rows.data();
  for (uint32_t row = count; row-- > 0;) {  // the last one comes first
    for (uint32_t x = 0; x < m_layout.width; ++x, out += 3) {
      const uint32_t pixel = m_rgba[size_t{row} * m_layout.width + x];
      out[0] = static_cast<uint8_t>(TIFFGetR(pixel));
      out[1] = static_cast<uint8_t>(TIFFGetG(pixel));
      out[2] = static_cast<uint8_t>(TIFFGetB(pixel));
    }
  }
  return true;
}

TIFFRows::TIFFRows(std::shared_ptr<const Layout> layout) : TIFFRows(std::move(layout), false) {
  // The test decodes the page a second time, up to the first pixel that contradicts the file, so
  // it is made only if the file claims premultiplied colours.
  m_takes_alpha_out = m_layout->is_premultiplied && IsPremultiplied();
}

TIFFRows::TIFFRows(std::shared_ptr<const Layout> layout, bool takes_alpha_out)
    : BufFilter(nullptr, OutRowSize(*layout), true), m_layout(std::move(layout)), m_takes_alpha_out(takes_alpha_out) {
  const int planes = m_layout->is_planar ? m_layout->samples : 1;
  // Every plane has its own reader, so each can decode in sequence without the others moving its
  // position.
  for (int i = 0; i < planes; ++i) m_planes.push_back(std::make_unique<TIFFPlane>(*m_layout, i));
  if (m_layout->KeepsRows()) return;
  m_stored.resize(size_t{m_layout->width} * static_cast<size_t>(m_layout->samples));
  m_samples.resize(m_layout->width * m_layout->OutSamples());
}

size_t TIFFRows::Process() {
  const Layout& layout = *m_layout;
  if (m_y == layout.height) return 0;
  ++m_y;
  if (layout.KeepsRows()) {
    const uint8_t* const row = m_planes[0]->Next();
    // Inverting a sample means flipping all of its bits, so one XOR with whole bytes does it for
    // every size.
    const uint8_t flip = layout.inverted.empty() ? 0 : 0xFF;
    for (size_t i = 0; i < m_buf_size; ++i) mp_buf_begin[i] = row[i] ^ flip;
  } else {
    ReadSamples();
    Pack();
  }
  // A damaged picture shows what there is of it, and a page without any keeps its place among others. On its own it
  // would be a blank page that nobody misses.
  if (m_y == layout.height && layout.is_only_page)
    QOX_REQUIRE(std::ranges::any_of(m_planes, [](const auto& plane) { return plane->HasData(); }),
                "Failed to embed TIFF image\n");
  return m_buf_size;
}

void TIFFRows::ReadSamples() {
  const Layout& layout = *m_layout;
  const size_t samples = static_cast<size_t>(layout.samples), planes = m_planes.size();
  // One plane gives width * samples numbers with a step of 1; separate planes give `width` numbers
  // each, with plane i starting at place i.
  for (size_t i = 0; i < planes; ++i)
    Unpack(m_planes[i]->Next(), layout.bits, layout.width * samples / planes, planes, &m_stored[i]);
  uint32_t* out = m_samples.data();
  for (size_t x = 0; x < layout.width; ++x, out += layout.OutSamples()) {
    PickSamples(&m_stored[x * samples], out);
    if (m_takes_alpha_out) TakeAlphaOut(out);
  }
}

void TIFFRows::PickSamples(const uint32_t* stored, uint32_t* out) const {
  const Layout& layout = *m_layout;
  // An expanded palette needs three places for its colour. With the index in place 2, an opacity
  // falls into place 3, where it belongs.
  const size_t first = layout.expands_palette ? 2 : 0;
  for (size_t k = 0; k < layout.picked.size(); ++k) out[first + k] = stored[layout.picked[k]];
  // Positions in `out`, as they were noted while picking. With 8 bits, 0 becomes 255 and 200
  // becomes 55.
  for (const int k : layout.inverted) out[k] = Largest(layout.bits) - out[k];
  if (layout.expands_palette) ExpandPalette(out);
}

// The index was put where blue comes; an opacity follows it.
void TIFFRows::ExpandPalette(uint32_t* samples) const {
  // Kept aside, since the loop overwrites its place with blue.
  const size_t index = samples[2];
  for (size_t k = 0; k < 3; ++k) samples[k] = index < m_layout->palette[k].size() ? m_layout->palette[k][index] : 0;
  // The colours now have the 16 bits of the palette, so the opacity is stretched to match: 128 of
  // 255 becomes 128 * 65535 / 255 = 32896.
  if (m_layout->picked.size() > 1)
    samples[3] = static_cast<uint32_t>(uint64_t{samples[3]} * 0xFFFF / Largest(m_layout->bits));
}

// Whether no colour is lighter than its opacity allows: others were not premultiplied, whatever the file says.
bool TIFFRows::IsPremultiplied() const {
  // The `false` skips this very test, which would otherwise call itself without end, and leaves
  // the colours as stored.
  TIFFRows rows(m_layout, false);
  for (uint32_t y = 0; y < m_layout->height; ++y) {
    // The sample buffers exist here because KeepsRows refuses a layout marked as premultiplied.
    rows.ReadSamples();
    const size_t count = m_layout->OutSamples();
    for (size_t i = 0; i < rows.m_samples.size(); i += count) {
      const uint32_t* const pixel = &rows.m_samples[i];
      if (std::any_of(pixel, pixel + count - 1, [&](uint32_t color) { return color > pixel[count - 1]; })) return false;
    }
  }
  return true;
}

void TIFFRows::TakeAlphaOut(uint32_t* samples) const {
  const size_t last = m_layout->OutSamples() - 1;
  const uint32_t largest = Largest(m_layout->Depth()), alpha = samples[last];
  // Full opacity leaves the colours as they are.
  if (alpha == largest) return;
  // With 8 bits, a colour of 64 at opacity 128 becomes 64 * 255 / 128 = 127. No result exceeds the
  // largest value, because IsPremultiplied found no colour above its opacity. Where the opacity is
  // 0 the colour is unknown; it becomes the largest value, which also avoids a division by zero.
  for (size_t k = 0; k < last; ++k)
    samples[k] = alpha ? static_cast<uint32_t>(uint64_t{samples[k]} * largest / alpha) : largest;
}

void TIFFRows::Pack() {
  const int depth = m_layout->Depth(), out_bits = m_layout->out_bits;
  // The high byte goes first, whatever the machine's order.
  if (out_bits == 16) {
    for (size_t i = 0; i < m_samples.size(); ++i) {
      mp_buf_begin[2 * i] = static_cast<uint8_t>(m_samples[i] >> 8);
      mp_buf_begin[2 * i + 1] = static_cast<uint8_t>(m_samples[i]);
    }
  } else if (out_bits == 8) {
    const uint32_t largest = Largest(depth);
    // Indices must stay the numbers they are, while colours are stretched to the full range: with
    // 3 bits, 5 stays 5 as an index but becomes 5 * 255 / 7 = 182 as a grey. Larger samples lose
    // their low bits, so 4095 of 12 bits becomes 255.
    const bool keeps_values = depth == 8 || (depth < 8 && m_layout->is_indexed);
    for (size_t i = 0; i < m_samples.size(); ++i)
      mp_buf_begin[i] = static_cast<uint8_t>(keeps_values ? m_samples[i]
                                             : depth > 8  ? m_samples[i] >> (depth - 8)
                                                          : m_samples[i] * 255 / largest);
  } else {
    // The loop only sets bits, so those of the previous row have to go first.
    std::memset(mp_buf_begin, 0, m_buf_size);
    size_t at = 0;
    for (const uint32_t sample : m_samples) {
      // The sizes left here are 1, 2 and 4 bits, so a sample doesn't cross a byte. The second one
      // of 4 bits is at bit 4 and is shifted by 8 - 4 - 4 = 0.
      mp_buf_begin[at / 8] |= static_cast<uint8_t>(sample << (8 - static_cast<size_t>(out_bits) - at % 8));
      at += static_cast<size_t>(out_bits);
    }
  }
}

}  // namespace qox::Img

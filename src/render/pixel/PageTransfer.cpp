/*
 * Brings a finished page into a picture, into a file or, packed, into its own memory. These three
 * functions share RowTransfer, which lays the page's colours over a background, applies spot inks
 * and converts between screen and process colours row by row. Rows without inks that stay in
 * screen colours take shorter ways, and PackPage has one more for white paper. The stop flags are
 * looked at between rows, so a stop leaves the rest of the output undone.
 */
#include "render/pixel/PageTransfer.h"

#include <optional>

#include "base/core/Exception.h"
#include "render/pixel/InkColors.h"
#include "render/pixel/PaintedRows.h"
#include "render/pixel/PixelMath.h"
#include "render/pixel/RasterOutputStreamRGBA.h"

namespace qox::PDF {
namespace {

// Squares of 7 pixels, light and dark in turns
uint8_t GetGrid(int64_t x, int64_t y) {
  // The remainder of a negative number is negative, so 14 is added: -1 becomes 13 and falls into
  // the second half. The squares thus go on evenly to the left of and above the grid's origin.
  const auto is_second = [](int64_t i) { return ((i % 14) + 14) % 14 >= 7; };
  return is_second(x) == is_second(y) ? 204 : 253;
}

uint8_t ToGray(uint32_t red, uint32_t green, uint32_t blue) {
  // The weights add up to 255, but the three parts are rounded on their own, hence the clamp.
  return ToByteClamped(Div255(76 * red) + Div255(150 * green) + uint32_t{Div255(29 * blue)});
}

void Unmultiply(uint8_t* color, int components, uint32_t alpha) {
  // Without alpha there is nothing to divide by, and opaque colours are right already. Otherwise
  // 64 at alpha 128 becomes 127; a colour greater than its alpha ends at 255.
  if (alpha == 0 || alpha == 255) return;
  for (int i = 0; i < components; ++i) color[i] = ToByteClamped(color[i] * 255u / alpha);
}

// What RowTransfer::PutPixel does with most pages, for many pixels at once
template <bool kIsWhite>
[[gnu::always_inline]] inline void LayColors(const uint8_t* __restrict pixels, int32_t count, const uint8_t* background,
                                             uint8_t* __restrict out) {
  const uint32_t red = background[0], green = background[1], blue = background[2];
  for (int32_t i = 0; i < count; ++i) {
    uint32_t pixel, below;
    std::memcpy(&pixel, pixels + i * 4, 4);
    std::memcpy(&below, out + i * 4, 4);
    const uint32_t alpha = pixel >> 24, alpha_below = below >> 24, rest = 255 - alpha;
    const auto mix = [&](int shift, uint32_t light) {
      // On white, the light times the rest is just the rest, which saves the division. The limit
      // keeps a sum from running into the bits of the next component.
      return std::min((pixel >> shift & 255) + (kIsWhite ? rest : Div255(light * rest)), 255u) << shift;
    };
    // Of the pixel below just the alpha counts; the light that shines through comes from the
    // background.
    const uint32_t mixed =
        mix(0, blue) | mix(8, green) | mix(16, red) | (alpha + alpha_below - Div255(alpha * alpha_below)) << 24;
    // The order matters: an empty pixel below takes the new one unmixed, then a new one without
    // alpha gives way to what was there. Both are choices of values rather than branches, which
    // lets the loop work on many pixels at once.
    pixel = alpha_below ? mixed : pixel;
    pixel = alpha ? pixel : below;
    std::memcpy(out + i * 4, &pixel, 4);
  }
}

QOX_VECTORIZED void LayColors(const uint8_t* pixels, int32_t count, const uint8_t* background, uint8_t* out) {
  // The bits joined by "and" are 255 only if all three components are.
  const bool is_white = (background[0] & background[1] & background[2]) == 255;
  is_white ? LayColors<true>(pixels, count, background, out) : LayColors<false>(pixels, count, background, out);
}

// One row after the other. Colours are light all the way: red, green, blue, or what is left under the inks.
class RowTransfer {
public:
  // The page and the options are kept as references and must outlive this object.
  RowTransfer(const PixelTarget& page, int components, bool is_red_first, const TransferOptions& options)
      : m_page(page), m_options(options), m_from(page.components), m_to(components), m_is_red_first(is_red_first) {
    // Inks are merged as process colours only if both page and output have these. In the other
    // cases they are light on screen, and Mix or Store multiplies by them.
    if (options.inks) m_inks.emplace(*options.inks, m_from == 4 && m_to == 4 ? 4 : 3, true);
    if (m_inks && m_inks->IsEmpty()) m_inks.reset();
    const std::array<uint8_t, 4>& color = options.page_color;
    for (size_t i = 0; i < 3; ++i) m_background[i] = MulByte(color[i], color[3]);
    if (m_from == 4) {
      const bool is_white = color == std::array<uint8_t, 4>{255, 255, 255, 255};
      std::array<uint8_t, 4> ink{};
      // White skips the conversion, so that it is sure to stay free of ink.
      if (!is_white) ColorSpace::CreateDeviceRGB().Convert2CMYK(m_background.data(), 3, ink.data());
      for (size_t i = 0; i < 4; ++i) m_background[i] = static_cast<uint8_t>(255 - ink[i]);
    }
    // Has room for 4 components per pixel, since Convert may turn 3 into 4 in the same place.
    m_colors.resize(static_cast<size_t>(page.width) * 4);
  }

  bool IsOnWhite() const noexcept {
    const std::array<uint8_t, 4> white{255, 255, 255, 255};
    return m_from == 3 && !m_inks && m_options.blends && !m_options.has_grid && m_options.page_color == white;
  }

  // `out` is what the picture has there.
  void Put(int32_t y, uint8_t* out) {
    const uint8_t* const row = m_page.Row(y);
    if (m_from == 3 && m_to == 3 && !m_inks) return PutColors(y, row, out);
    // The row is walked twice. First the colours of pixels with alpha are gathered without gaps,
    // so that Convert can take them in one call; then the same pixels are visited in the same
    // order and stored. Both loops must skip the same pixels, or colours would land in wrong
    // places.
    size_t drawn = 0;
    for (int32_t x = 0; x < m_page.width; ++x)
      if (row[x * (m_from + 1) + m_from])
        Mix(x, y, row + x * (m_from + 1), out[x * (m_to + 1) + m_to], Color(drawn++, m_from));
    if (m_from == 4 && m_to != 4) Convert(4, 3, drawn);
    if (m_from == 3 && m_to == 4) Convert(3, 4, drawn);
    drawn = 0;
    for (int32_t x = 0; x < m_page.width; ++x, out += m_to + 1) {
      if (const uint8_t alpha = row[x * (m_from + 1) + m_from])
        Store(x, y, alpha, out, Color(drawn++, m_to == 4 ? 4 : 3));
      else if (!m_options.blends)
        std::memset(out, 0, static_cast<size_t>(m_to) + 1);
    }
  }

private:
  uint8_t* Color(size_t i, int components) { return m_colors.data() + i * static_cast<size_t>(components); }
  uint32_t Background(int component, int32_t x, int32_t y) const {
    return m_options.has_grid ? GetGrid(int64_t{x} - m_options.grid_x, int64_t{y} - m_options.grid_y)
                              : m_background[static_cast<size_t>(component)];
  }
  // A picture that has nothing at a pixel gets the page's colour as it is.
  bool IsBlended(uint8_t below) const { return m_options.blends && below; }
  size_t PixelNumber(int32_t x, int32_t y) const {
    return static_cast<size_t>(y) * static_cast<size_t>(m_page.width) + static_cast<size_t>(x);
  }

  // When both have colours for screens nothing is converted.
  void PutColors(int32_t y, const uint8_t* row, uint8_t* out) const {
    // LayColors knows neither the grid nor division by alpha, and leaves blue first; other wishes
    // go pixel by pixel.
    if (m_options.blends && !m_options.has_grid && !m_options.unmultiplies && !m_is_red_first)
      return LayColors(row, m_page.width, m_background.data(), out);
    for (int32_t x = 0; x < m_page.width; ++x) PutPixel(x, y, row + x * 4, out + x * 4);
  }

  void PutPixel(int32_t x, int32_t y, const uint8_t* pixel, uint8_t* out) const {
    // The alpha below is read now, because the copy overwrites it.
    const uint8_t alpha = pixel[3], below = out[3];
    if (alpha == 0 && m_options.blends) return;
    std::memcpy(out, pixel, 4);
    if (alpha < 255 && IsBlended(below)) {
      // The background has red first and the pixel blue first, hence 2 - i.
      for (int i = 0; i < 3; ++i) out[i] = ToByteClamped(pixel[i] + Div255(Background(2 - i, x, y) * (255u - alpha)));
      out[3] = UnionByte(alpha, below);
    }
    if (m_options.unmultiplies) Unmultiply(out, 3, out[3]);
    // Comes last, since the lines before count on blue being first.
    if (m_is_red_first) std::swap(out[0], out[2]);
  }

  // The colour over its background. Without one it stays premultiplied, but for inks that will be converted.
  void Mix(int32_t x, int32_t y, const uint8_t* pixel, uint8_t below, uint8_t* color) const {
    const uint8_t alpha = pixel[m_from];
    InkColors::Color ink;
    // Inks of a page in process colours that goes to the screen or to grey wait for Store, since
    // their merged colour is light on screen and fits only after the conversion.
    const bool has_ink = m_inks && (m_from == 3 || m_to == 4) && m_inks->GetColor(PixelNumber(x, y), alpha, ink);
    for (int i = 0; i < m_from; ++i) {
      uint32_t light = pixel[m_from == 3 ? 2 - i : i];
      if (has_ink && m_from == 4) light = light > ink[i] ? light - ink[i] : 0;
      if (IsBlended(below))
        light += Div255(Background(i, x, y) * (255u - alpha));
      else if (m_from == 4 && m_to != 4 && alpha)
        light = light * 255 / alpha;
      color[i] = ToByteClamped(light);
      if (has_ink && m_from == 3) color[i] = MulByte(color[i], ink[i]);
    }
  }

  void Convert(size_t from, size_t to, size_t count) {
    uint8_t* const colors = m_colors.data();
    // Colours are kept as light, but the colour spaces take and give amounts of ink, so whichever
    // side has 4 components is inverted.
    const auto invert = [&](size_t components) {
      for (size_t i = 0; components == 4 && i < count * 4; ++i) colors[i] = static_cast<uint8_t>(255 - colors[i]);
    };
    invert(from);
    // Input and output are the same buffer, so the conversions have to work in place, also where 3
    // components become 4.
    if (to == 4)
      ColorSpace::CreateDeviceRGB().Convert2CMYK(colors, count * from, colors);
    else
      ColorSpace::CreateDeviceCMYK().Convert2RGB(colors, count * from, colors);
    invert(to);
  }

  void Store(int32_t x, int32_t y, uint8_t alpha, uint8_t* out, uint8_t* color) const {
    // Has to be asked before the output is written, since the answer depends on its old alpha. Mix
    // saw the same value.
    const bool is_blended = IsBlended(out[m_to]);
    const uint8_t both = is_blended ? UnionByte(alpha, out[m_to]) : alpha;
    if (m_from == 4 && m_to != 4) {
      InkColors::Color ink;
      const bool has_ink = m_inks && m_inks->GetColor(PixelNumber(x, y), alpha, ink);
      for (int i = 0; i < 3; ++i) {
        // Undoes the division in Mix. Blended colours weren't divided there and stay as they are.
        if (!is_blended) color[i] = MulByte(color[i], alpha);
        if (has_ink) color[i] = MulByte(color[i], ink[i]);
      }
    }
    if (m_to == 1) color[0] = ToGray(color[0], color[1], color[2]);
    if (m_to == 4)
      for (int i = 0; i < 4; ++i) color[i] = std::min(color[i], both);
    if (m_options.unmultiplies) Unmultiply(color, m_to, both);
    for (int i = 0; i < m_to; ++i)
      out[i] = m_to == 4 ? static_cast<uint8_t>(255 - color[i]) : color[m_to == 3 && !m_is_red_first ? 2 - i : i];
    out[m_to] = both;
  }

  const PixelTarget& m_page;
  const TransferOptions& m_options;
  int m_from, m_to;
  bool m_is_red_first;
  std::optional<InkMerger> m_inks;
  std::array<uint8_t, 4> m_background{};
  std::vector<uint8_t> m_colors;
};

bool IsStopped(const TransferOptions& options) {
  // The flags are just polled and guard no other data, so relaxed loads will do.
  const auto is_set = [](const std::atomic<bool>* flag) { return flag && flag->load(std::memory_order_relaxed); };
  return is_set(options.cancel) || is_set(options.lock_request);
}

// What most callers want: red, green and blue of a page on white paper
QOX_VECTORIZED void PackOnWhite(const uint8_t* __restrict pixels, size_t count, uint8_t* __restrict out) {
  for (size_t i = 0; i < count; ++i) {
    const uint8_t alpha = pixels[4 * i + 3], rest = 255 - alpha;
    // Over white the rest of the light is added to each component: 40 at alpha 100 gives 195, and
    // an empty pixel 255. As the colour is limited to alpha, the sum fits into a byte.
    for (size_t k = 0; k < 3; ++k) out[3 * i + k] = std::min(pixels[4 * i + 2 - k], alpha) + rest;
  }
}

// For a page that hasn't noted it: all of the row, or none if it is all 0
PaintedRows::Part FindPainted(const PixelTarget& page, const uint8_t* row) {
  // Comparing the row with itself one byte further on shows that all bytes equal the first one,
  // which is 0.
  if (row[0] == 0 && std::memcmp(row, row + 1, static_cast<size_t>(page.stride) - 1) == 0) return {};
  return {page.x, page.x + page.width};
}

}  // namespace

bool TransferPage(const PixelTarget& page, const PixelTarget& picture, const TransferOptions& options) {
  const auto is_known = [](int components) { return components == 3 || components == 4; };
  // A picture without memory, of another size or with other components is refused before anything
  // is written.
  if (!picture.first_row || picture.width != page.width || picture.height != page.height ||
      !is_known(page.components) || !(is_known(picture.components) || picture.components == 1))
    return false;
  RowTransfer rows(page, picture.components, false, options);
  for (int32_t y = 0; y < page.height && !IsStopped(options); ++y) rows.Put(y, picture.Row(y));
  return true;
}

void TransferPage(const PixelTarget& page, const std::string& path, const TransferOptions& options) {
  RasterOutputStreamRGBA file(path, page.width, page.height);
  QOX_REQUIRE_AS("dest.Begin()", file.Begin(), "Unable to initialize file for raster output");
  RowTransfer rows(page, 3, true, options);
  for (int32_t y = 0; !file.IsEnd(); ++y, file.Next()) {
    rows.Put(y, file.GetRow().data());
    // The row that was just made isn't flushed when a stop comes in here.
    if (IsStopped(options)) return;
    file.FlushRow();
  }
}

uint32_t PackPage(const PixelTarget& page, const uint8_t* paper, PixelFormat format, const TransferOptions& options) {
  const size_t source_size = GetSourceSize(format), width = static_cast<size_t>(page.width);
  const size_t stride = (width * GetPixelSize(format) + 3) & ~size_t{3};
  std::vector<uint8_t> paper_row(width * source_size), row(paper_row.size()), packed_paper(stride);
  for (size_t i = 0; i < row.size(); ++i) paper_row[i] = paper[i % source_size];
  // The packed paper starts out as zeros, so its padding is 0 as well.
  PackPixels(format, paper_row.data(), width, packed_paper.data());

  RowTransfer transfer(page, static_cast<int>(source_size) - 1, false, options);
  const bool is_on_white = format == e_rgb && transfer.IsOnWhite();
  for (int32_t y = 0; y < page.height && !IsStopped(options); ++y) {
    const uint8_t* const drawn = page.Row(y);
    // Packed rows are written over the page itself from the top. They must not be longer than the
    // page's rows, or they would destroy rows that are still to be read.
    uint8_t* const out = page.first_row + stride * static_cast<size_t>(y);
    const PaintedRows::Part part = page.painted ? (*page.painted)[page.y + y] : FindPainted(page, drawn);
    // PackOnWhite needs an output that ends before the drawn row begins. With 100 pixels and page
    // rows of 400 bytes, packed rows have 300, so this holds from row 3 on; the rows before it
    // take the other way. The copied paper also fills the columns outside of the painted part.
    if (part.IsEmpty() || (is_on_white && out + stride <= drawn)) std::memcpy(out, packed_paper.data(), stride);
    if (part.IsEmpty()) continue;
    if (is_on_white && out + stride <= drawn) {
      const auto begin = static_cast<size_t>(part.begin - page.x), end = static_cast<size_t>(part.end - page.x);
      PackOnWhite(drawn + 4 * begin, end - begin, out + 3 * begin);
    } else {
      // Drawn on a copy of the paper and packed when complete, so it doesn't matter if the output
      // overlaps the drawn row.
      row = paper_row;
      transfer.Put(y, row.data());
      PackPixels(format, row.data(), width, out);
      std::fill(out + width * GetPixelSize(format), out + stride, uint8_t{0});
    }
  }
  return static_cast<uint32_t>(stride);
}

void Unpremultiply(const PixelTarget& picture) {
  // Pictures with other numbers of components, such as grey ones, are left unchanged.
  if (picture.components != 3 && picture.components != 4) return;
  for (int32_t y = 0; y < picture.height; ++y) {
    uint8_t* pixel = picture.Row(y);
    for (int32_t x = 0; x < picture.width; ++x, pixel += picture.PixelSize())
      Unmultiply(pixel, picture.components, pixel[picture.components]);
  }
}

}  // namespace qox::PDF

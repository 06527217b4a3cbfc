// PNG by libpng.
#include <png.h>
#include <zlib.h>

#include <algorithm>
#include <vector>

#include "base/core/Exception.h"
#include "io/codecs/Codecs.h"
#include "io/images/GuardedCall.h"
#include "io/images/ImageCodecs.h"

namespace qox::Filters::PNG {
namespace {

constexpr double kInchesPerMetre = 39.37;

int PngColorType(int color_kind) {
  switch (color_kind) {
    case e_gray_alpha:
      return PNG_COLOR_TYPE_GRAY_ALPHA;
    case e_rgb:
      return PNG_COLOR_TYPE_RGB;
    case e_rgba:
      return PNG_COLOR_TYPE_RGB_ALPHA;
    case e_palette:
      return PNG_COLOR_TYPE_PALETTE;
    default:
      return PNG_COLOR_TYPE_GRAY;
  }
}

// Owns libpng's two structures and runs the calls into libpng under a guard. libpng keeps the
// addresses of this object and of m_guard, so an Encoder must stay where it was made.
class Encoder {
public:
  explicit Encoder(FilterWriter& writer);
  ~Encoder() { png_destroy_write_struct(&png, &info); }

  template <class Call>
  void Run(Call call) {
    if (m_guard.Try(call)) return;
    // An exception caught in a callback of the writer goes on from here; the general message is
    // for errors of libpng itself.
    m_guard.RethrowCaught();
    QOX_FAIL("Error in PNG module");
  }

  png_structp png = nullptr;
  png_infop info = nullptr;

private:
  static Encoder& Of(png_structp png) { return *static_cast<Encoder*>(png_get_io_ptr(png)); }

  FilterWriter& m_writer;
  GuardedCall m_guard;
};

Encoder::Encoder(FilterWriter& writer) : m_writer(writer) {
  const auto fail = [](png_structp png, png_const_charp) { static_cast<GuardedCall*>(png_get_error_ptr(png))->Fail(); };
  // Warnings are dropped. Errors find the guard again through the error pointer given here.
  png_structp png_ptr =
      png_create_write_struct(PNG_LIBPNG_VER_STRING, &m_guard, fail, [](png_structp, png_const_charp) {});
  QOX_REQUIRE_AS("png_ptr", png_ptr, "Failed to initialize PNG module");
  png = png_ptr;
  const auto write = [](png_structp png, png_bytep data, size_t size) {
    Encoder& self = Of(png);
    self.m_guard.CallBack([&] { self.m_writer.WriteBuffer(data, size); });
  };
  const auto flush = [](png_structp png) {
    Encoder& self = Of(png);
    self.m_guard.CallBack([&] { self.m_writer.FlushAll(); });
  };
  png_set_write_fn(png, this, write, flush);
}

void SetPalette(Encoder& encoder, const unsigned char* palette, const unsigned char* alpha, int size) {
  // Only the copy is limited to 256 colours; libpng gets the size as it came and refuses one that
  // the bit depth does not allow.
  std::vector<png_color> colors(std::clamp(size, 0, 256));
  for (png_color& color : colors) {
    color = {palette[0], palette[1], palette[2]};
    palette += 3;
  }
  encoder.Run([&] {
    if (alpha) png_set_tRNS(encoder.png, encoder.info, alpha, size, nullptr);
    png_set_PLTE(encoder.png, encoder.info, colors.data(), size);
  });
}

// Whether most pixels have the colour of the one before, as in text and drawings. Such rows become smaller without a
// filter, and in half the time.
bool IsPlain(const std::vector<unsigned char>& row, size_t pixel_size) {
  // Compares bytes, not whole pixels: a row of 100 RGB pixels has 297 comparisons and is plain
  // from 151 matches on.
  size_t count = 0;
  for (size_t i = pixel_size; i < row.size(); ++i) count += row[i] == row[i - pixel_size];
  return count > row.size() / 2;
}

}  // namespace

// The order of the steps is that of the file: header fields, palette, png_write_info, the rows
// from the top, png_write_end. Rows are read outside Run, so that an exception of the source does
// not meet frames of libpng.
void PNGCompress(FilterWriter& writer, FilterReader& source, uint32_t height, uint32_t width, size_t row_bytes,
                 int color_kind, int bit_depth, const unsigned char* palette, double resolution,
                 const unsigned char* palette_alpha, int palette_size) {
  Encoder encoder(writer);
  encoder.Run([&] {
    encoder.info = png_create_info_struct(encoder.png);
    if (!encoder.info) png_error(encoder.png, "");
    png_set_IHDR(encoder.png, encoder.info, width, height, bit_depth, PngColorType(color_kind), PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    // PNG counts pixels per metre: 72 per inch give 2834.64, rounded to 2835. The cap is the
    // largest integer PNG allows; without it a huge resolution would not fit the conversion. Zero,
    // negative and NaN resolutions give density 0 of unknown unit.
    const png_uint_32 density = resolution > 0 ? std::min(resolution * kInchesPerMetre + 0.5, 0x7FFFFFFF * 1.0) : 0;
    png_set_pHYs(encoder.png, encoder.info, density, density,
                 resolution > 0 ? PNG_RESOLUTION_METER : PNG_RESOLUTION_UNKNOWN);
  });
  if (color_kind == e_palette) SetPalette(encoder, palette, palette_alpha, palette_size);
  encoder.Run([&] {
    png_write_info(encoder.png, encoder.info);
    // This is early enough, because the compression of the pixels starts with the first row.
    png_set_compression_level(encoder.png, GetDefaultFlateCompressionLevel());
    png_set_compression_strategy(encoder.png, Z_DEFAULT_STRATEGY);
  });

  // libpng takes as many bytes as its own row size says, even if row_bytes is smaller; the surplus
  // then stays zero.
  std::vector<unsigned char> row(std::max(row_bytes, png_get_rowbytes(encoder.png, encoder.info)));
  // For palette indexes and other depths, the filters that libpng chooses by itself stay.
  const bool has_filters = bit_depth == 8 && color_kind != e_palette;
  for (uint32_t y = 0; y < height; ++y) {
    source.Read(row.data(), row_bytes);
    encoder.Run([&] {
      // The choice is made anew for each later row, so text and photographs on one page each get
      // what suits them.
      if (has_filters && y > 0)  // the first row prepares for all filters
        png_set_filter(encoder.png, 0,
                       IsPlain(row, png_get_channels(encoder.png, encoder.info)) ? PNG_FILTER_NONE : PNG_FAST_FILTERS);
      png_write_row(encoder.png, row.data());
    });
  }
  encoder.Run([&] { png_write_end(encoder.png, nullptr); });
  writer.FlushAll();
}

// Makes two palette entries for a mask: the one at index paint_one paints, the other is white with
// opacity 0. With luminance_alpha both stay white and the brightness of the colour becomes the
// opacity: (0, 255, 0) gives 150.45, rounded to 150. Otherwise the painting entry has the colour
// itself and opacity 255. A null colour counts as black.
void MakeMaskPalette(unsigned char (&palette_alpha)[2], unsigned char (&palette)[6], const unsigned char* color,
                     bool paint_one, bool luminance_alpha) {
  static constexpr unsigned char kBlack[3] = {};
  if (!color) color = kBlack;
  std::fill(std::begin(palette), std::end(palette), 255);
  palette_alpha[!paint_one] = 0;
  if (luminance_alpha) {
    palette_alpha[paint_one] = static_cast<unsigned char>(color[0] * 0.3 + color[1] * 0.59 + color[2] * 0.11 + 0.5);
  } else {
    palette_alpha[paint_one] = 255;
    std::copy_n(color, 3, palette + 3 * paint_one);
  }
}

}  // namespace qox::Filters::PNG

/*
 * Reads PNG files with libpng, once in the constructor for the properties and again for the
 * samples, each time with a Decoder of its own. The Decoder feeds libpng from memory, turns its
 * errors into exceptions and notes when the file ends too early. Rows is the filter that
 * GetDecodedData returns; it takes row size and height from the fields that the constructor filled
 * in. A file that is cut off among its samples still gives all its rows, with zeros for what is
 * missing.
 */
#include "graphics/image/PNGImage.h"

#include <png.h>

#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"
#include "io/images/GuardedCall.h"

namespace qox::Img {
namespace {

constexpr png_alloc_size_t kMostOfChunk = 16'000'000;
constexpr double kMetresPerInch = 0.0254;

class Decoder {
public:
  explicit Decoder(FileBytes file) : Decoder() {  // from here on, the destructor runs whatever fails
    m_file = std::move(file);
    // One test is enough for both structures, as info stays null when png couldn't be created.
    Check(info != nullptr);
    Run([this] {
      png_set_read_fn(png, this, [](png_structp png, png_bytep to, size_t size) {
        static_cast<Decoder*>(png_get_io_ptr(png))->Read(to, size);
      });
      // A wrong checksum in a critical chunk is ignored, where libpng would otherwise stop with an
      // error; other chunks keep libpng's usual treatment. Like the limit below, it must be set
      // before png_read_info.
      png_set_crc_action(png, PNG_CRC_QUIET_USE, PNG_CRC_DEFAULT);
      png_set_chunk_malloc_max(png, kMostOfChunk);
      png_read_info(png, info);
    });
  }
  // libpng holds pointers to this object and to m_guard, so it must stay where it was built.
  Decoder(const Decoder&) = delete;
  Decoder& operator=(const Decoder&) = delete;
  ~Decoder() { png_destroy_read_struct(&png, &info, nullptr); }

  template <class Call>
  void Run(Call call) {
    Check(m_guard.Try(call));
  }

  // Leaves alone what a file that was cut off doesn't have, and the bits behind the last pixel.
  void ReadRow(unsigned char* row) {
    // After the cut, libpng isn't called any more. A call that fails is forgiven if the file's end
    // was reached during it; an error in the midst of the data is raised.
    if (m_is_cut || m_guard.Try([&] { png_read_row(png, row, nullptr); })) return;
    Check(m_is_cut);
  }

  png_structp png = nullptr;
  png_infop info = nullptr;

private:
  Decoder() {
    const auto fail = [](png_structp png, png_const_charp) {
      static_cast<Filters::GuardedCall*>(png_get_error_ptr(png))->Fail();
    };
    png = png_create_read_struct(PNG_LIBPNG_VER_STRING, &m_guard, fail, [](png_structp, png_const_charp) {});
    info = png ? png_create_info_struct(png) : nullptr;
  }

  static void Check(bool is_good) { QOX_REQUIRE_AS("result->IsValid()", is_good, "Failed to embed PNG image"); }

  void Read(unsigned char* to, size_t size) {
    // At most what is left is taken, so m_position never passes the end and the subtraction can't
    // wrap. If 10 bytes are wanted and 4 are left, 4 are copied, 6 become zero and the file counts
    // as cut.
    const size_t read = std::min(size, m_file.size() - m_position);
    std::memcpy(to, m_file.data() + m_position, read);
    std::memset(to + read, 0, size - read);
    m_position += read;
    m_is_cut |= read < size;
  }

  Filters::GuardedCall m_guard;
  FileBytes m_file;
  size_t m_position = 0;
  bool m_is_cut = false;
};

// Row by row, but interlaced pictures are decoded at once.
class Rows final : public Filters::BufFilter {
public:
  Rows(FileBytes file, size_t row_size, uint32_t height, bool is_interlaced)
      : BufFilter(nullptr, BufferSize(row_size, is_interlaced ? height : 1), true),
        m_decoder(std::move(file)),
        m_row_size(row_size),
        m_rows_left(is_interlaced ? 1 : height) {
    m_decoder.Run([&] {
      // Must come before png_read_update_info. It gives 7 passes for an interlaced picture and 1
      // for others.
      m_passes = png_set_interlace_handling(m_decoder.png);
      png_read_update_info(m_decoder.png, m_decoder.info);
    });
  }
  const char* GetName() const override { return "PNGRows"; }
  void Flush() override {}

private:
  static size_t BufferSize(size_t row_size, uint32_t rows) {
    // Matters to interlaced pictures alone, since the others have one row in memory at a time.
    if (rows > 1) RequireMemoryFor(uint64_t{row_size} * rows);
    return row_size * rows;
  }

  size_t Process() override {
    if (m_rows_left == 0) return 0;
    --m_rows_left;
    // ReadRow can leave bytes untouched, which would otherwise show the row before.
    std::memset(mp_buf_begin, 0, m_buf_size);
    // Each pass adds its pixels to those of the earlier ones, so the buffer must not be cleared in
    // between.
    for (int pass = 0; pass < m_passes; ++pass)
      for (size_t at = 0; at < m_buf_size; at += m_row_size) m_decoder.ReadRow(mp_buf_begin + at);
    return m_buf_size;
  }

  Decoder m_decoder;
  size_t m_row_size;
  uint32_t m_rows_left;  // or fillings of the buffer
  int m_passes = 1;
};

}  // namespace

PNGImage::PNGImage(FileBytes file) : ImageFile(std::move(file)) {
  const Decoder decoder(m_file);
  png_structp png = decoder.png;
  png_infop info = decoder.info;

  const int color_type = png_get_color_type(png, info);
  const bool is_colored = color_type & PNG_COLOR_MASK_COLOR;
  const bool is_indexed = color_type == PNG_COLOR_TYPE_PALETTE;
  m_color_space = is_indexed ? e_indexed : is_colored ? e_rgb : e_gray;
  m_num_comps = png_get_channels(png, info);
  m_has_alpha = color_type & PNG_COLOR_MASK_ALPHA;

  png_bytep alpha = nullptr;
  int num_alpha = 0;
  png_color_16p key = nullptr;
  // For a palette this gives a list of opacities, for other pictures the one transparent colour.
  // It is ignored when the pixels have an opacity of their own.
  if (png_get_tRNS(png, info, &alpha, &num_alpha, &key) && !m_has_alpha) {
    m_has_alpha = true;
    if (is_colored && !is_indexed)
      m_color_key = {key->red, key->green, key->blue};
    else if (!is_indexed)
      m_color_key = {key->gray};
  }
  png_colorp colors = nullptr;
  int num_colors = 0;
  if (is_indexed && png_get_PLTE(png, info, &colors, &num_colors)) {
    for (int i = 0; i < num_colors; ++i) {
      m_palette.insert(m_palette.end(), {colors[i].red, colors[i].green, colors[i].blue});
      // The list may be shorter than the palette, and the colours behind its end are opaque. Five
      // colours with two opacities make 20 bytes, with 255 for the last three.
      if (m_has_alpha) m_palette.push_back(i < num_alpha ? alpha[i] : 255);
    }
  }

  png_uint_32 x = 0, y = 0;
  int unit = PNG_RESOLUTION_UNKNOWN;
  png_get_pHYs(png, info, &x, &y, &unit);
  // Rounded to whole dots per inch: 2835 per metre is 72.009 and becomes 72. Without the chunk
  // both stay 0, which leads to 96 below.
  m_dpi_x = static_cast<uint32_t>(x * kMetresPerInch + 0.5);
  m_dpi_y = static_cast<uint32_t>(y * kMetresPerInch + 0.5);
  if (unit != PNG_RESOLUTION_METER || m_dpi_x == 0 || m_dpi_y == 0) m_dpi_x = m_dpi_y = 96;
  m_bps = png_get_bit_depth(png, info);
  m_height = png_get_image_height(png, info);
  m_width = png_get_image_width(png, info);
}

std::unique_ptr<Filters::Filter> PNGImage::GetDecodedData() const {
  // Eight bytes of signature, eight of chunk length and name, and twelve of other header fields
  // come before it.
  constexpr size_t kInterlace = 28;  // the method's place in the file
  return std::make_unique<Rows>(m_file, GetRowSize(), m_height, m_file.data()[kInterlace] != 0);
}

}  // namespace qox::Img

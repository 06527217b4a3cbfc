// The raster codecs. Decoders are input filters over their source, which they own, and deliver rows of samples without
// padding; the compress functions read rows through a FilterReader and write one whole file.
//
// The rows that a compressor reads are `row_bytes` long, the top one first; when they end early, the last one is
// repeated. Failures are exceptions, and what was written up to then stays in the output.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "io/codecs/Codecs.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"

namespace qox::Filters {

// How the samples of a raster lie in memory, a row at a time.
struct ImageLayout {
  ImageLayout() noexcept = default;
  ImageLayout(uint32_t width, uint32_t height, uint32_t components, int32_t bits_per_component) noexcept;

  uint32_t height = 0;
  uint32_t width = 0;
  uint32_t components = 0;
  int32_t bits_per_component = 0;  // 0, 1, 2, 4, 8 or 16; -16 stands for what is not supported
};

// JPEG (baseline and progressive). `color_transform` is that of PDF, -1 when the stream states none: it tells whether
// 3 or 4 components are coded as YCbCr or YCCK, unless the data say so themselves. Data that end early give the rows
// that can be made of them, damaged headers raise.
class DCTDecode final : public BufFilter {
public:
  explicit DCTDecode(std::unique_ptr<Filter> source, int color_transform = -1);
  ~DCTDecode() override;
  const char* GetName() const override { return "DCTDecode"; }
  void Flush() override {}

  // Reads the header. Reading does it on its own; it is here for those who must know the two numbers before.
  void Initialize();
  bool IsInitialized() const { return m_initialized; }
  int GetNumComponents() const;
  uint32_t GetWidth() const;
  // After the header was read, and before anything else: the picture comes smaller, halved up to three times. That is
  // much faster than to decode all of it.
  void Halve(int times);

private:
  struct Decoder;

  void Start();

  size_t Process() override;

  std::unique_ptr<Decoder> m_decoder;
  bool m_initialized = false;
  bool m_started = false;
  bool m_finished = false;
};

// JPEG 2000: bare codestreams, JP2, JPX and Motion JPEG 2000 files (their first picture).
//
// Asked for the number of components that the data have, it delivers them as they are; asked for 3, for none (-1) or
// for more than there are, it delivers the picture as sRGB. Data damaged behind the headers end early.
class JPXDecode final : public BufFilter {
public:
  enum ColorKind {
    e_other = 0,  // a file whose colours are none of these
    e_cmyk = 1,
    e_rgb = 2,
    e_gray = 3,
    e_single = 4,      // one component that stands for several, as with a palette
    e_codestream = 5,  // no file around the codestream, so that nobody knows
    e_unstated = 6,
  };
  struct ImageProperties {
    uint32_t width;
    uint32_t height;
    uint32_t num_components;  // of the codestream
    uint32_t num_colors;      // of the colour space that the file states, else 0
    uint32_t precision;
    ColorKind color_kind;
  };

  // `with_alpha` adds a fourth component to the sRGB picture. The data's own components come with `bits_per_component`
  // (at most 8), a byte each; `widen` spreads them over the whole range of a byte.
  explicit JPXDecode(std::unique_ptr<Filter> source, int num_components = -1, bool with_alpha = false,
                     int bits_per_component = 8, bool widen = false);
  // For callers who can tell the number of components only when they have seen the headers.
  using ChooseComponents = std::function<int(const ImageProperties&)>;
  JPXDecode(std::unique_ptr<Filter> source, const ChooseComponents& choose, bool with_alpha, int bits_per_component,
            bool widen);
  ~JPXDecode() override;
  const char* GetName() const override { return "JPXDecode"; }
  void Flush() override {}
  uint32_t GetWidth() const;  // of what it delivers
  uint32_t GetHeight() const;

  // Of the colours that the data have by themselves: 1 for grey, 3 for RGB, 4 for CMYK.
  static int GetOwnComponentNum(const ImageProperties& data);

  // Reads the headers of the data that begin `offset` bytes on. False when they are damaged.
  static bool GetImagePropertiesWithOffset(Filter& filter, size_t offset, ImageProperties& properties);

private:
  class Rows;
  class ComponentRows;
  class PictureRows;

  size_t Process() override;

  MemoryFilter m_data;
  std::unique_ptr<Rows> m_rows;
  bool m_finished = false;
};

// JBIG2 as embedded in PDF: the first page, cut or filled up with white to the size given, 0 is black. Damaged data
// raise on the first read.
class JBIG2Decode final : public StridedExtBufFilter {
public:
  // `globals` holds the segments shared with other images and may be null.
  JBIG2Decode(std::unique_ptr<Filter> source, std::unique_ptr<Filter> globals, uint32_t width, uint32_t height);
  const char* GetName() const override { return "JBIG2Decode"; }
  unsigned char* Begin() override;
  size_t Size() override;

private:
  void DecodeOnce();
  bool DecodePage();

  std::unique_ptr<Filter> m_globals;
  std::vector<unsigned char> m_page;
  uint32_t m_height;
  bool m_dec_ok = false;
};

// Halves a raster of 8-bit samples `shift` times in both directions by averaging boxes of pixels.
class ImageHalfDownsample final : public ReadingFilter {
public:
  ImageHalfDownsample(std::unique_ptr<Filter> source, int components, int width, int height, int row_bytes, int shift);
  const char* GetName() const override { return "ImageHalfDownsample"; }

private:
  size_t Process() override;
  void AddRow(uint32_t times);

  size_t m_components;
  size_t m_row_samples;
  size_t m_row_bytes;
  uint32_t m_rows_left;
  int m_shift;
  std::vector<unsigned char> m_row;
  std::vector<uint32_t> m_sums;  // of the samples of a band of rows, column by column
};

// The same for one component and one halving: faster, and its averages are cut, not rounded.
class ImageHalfDownsampleGrayscale final : public ReadingFilter {
public:
  ImageHalfDownsampleGrayscale(std::unique_ptr<Filter> source, int width, int height, int row_bytes);
  const char* GetName() const override { return "ImageHalfDownsampleGrayscale"; }

private:
  size_t Process() override;
  bool ReadRow(std::vector<unsigned char>& row);

  size_t m_width;
  size_t m_row_bytes;
  uint32_t m_rows_left;
  std::vector<unsigned char> m_upper;
  std::vector<unsigned char> m_lower;
};

// Reads a bitmap in memory, which must outlive the filter, and keeps of each pixel the components listed, in that
// order. A negative entry gives a zero sample. Raises when samples are neither of 8 nor of 16 bits.
class ChannelSelectedBitmapFilter : public StridedExtBufFilter {
public:
  ChannelSelectedBitmapFilter(const ImageLayout& layout, ptrdiff_t stride, const unsigned char* data,
                              std::vector<int> channels);
  std::unique_ptr<Filter> CreateInputIterator() override;
  void Reset() override;

protected:
  size_t Process() override;

private:
  void ReadRow(uint32_t y);

  ImageLayout m_layout;
  ptrdiff_t m_bitmap_stride;
  const unsigned char* m_bitmap;
  std::vector<int> m_channels;
  std::vector<unsigned char> m_selected;  // the current row
};

namespace JPEG {

enum ColorKind { e_gray = 0, e_rgb = 1, e_cmyk = 2 };

// `quality` is 1 to 100, negative for the usual one; a `resolution` above 0 (dots per inch) is noted in the file.
void JPEGCompress(Filter& output, FilterReader& source, uint32_t height, uint32_t width, size_t row_bytes,
                  int color_kind, int quality = -1, double resolution = 0, bool progressive = false);

}  // namespace JPEG

namespace JPX {

enum ColorKind { e_gray = 0, e_rgb = 2, e_cmyk = 4 };  // 1 and 3 are the same as 0 and 2; others state no colour

// Rows of 8-bit samples to a file in memory: JP2, or JPX when `jp2` is not set.
std::unique_ptr<MemoryFilter> JPXEncode(FilterReader& source, uint32_t width, uint32_t height, size_t row_bytes,
                                        int color_kind, uint32_t num_components, bool jp2);

}  // namespace JPX

namespace PNG {

enum ColorKind { e_gray = 0, e_gray_alpha = 1, e_rgb = 2, e_rgba = 3, e_palette = 4 };

// `palette` holds `palette_size` RGB triples, `palette_alpha` (or null) as many alpha values. The compression level is
// the library's default for Flate.
void PNGCompress(FilterWriter& writer, FilterReader& source, uint32_t height, uint32_t width, size_t row_bytes,
                 int color_kind, int bit_depth = 8, const unsigned char* palette = nullptr, double resolution = 0,
                 const unsigned char* palette_alpha = nullptr, int palette_size = 256);

// The palette for a 1-bit mask: the entry that `paint_one` chooses paints in `color` (RGB; null is black), the other
// one is transparent. With `luminance_alpha` the painting entry is white and as opaque as the colour is light.
void MakeMaskPalette(unsigned char (&palette_alpha)[2], unsigned char (&palette)[6], const unsigned char* color,
                     bool paint_one, bool luminance_alpha);

}  // namespace PNG

// One ink of a page: a plane of 8-bit samples. The one named "Alpha" is no ink but the page's opacity.
struct SeparationRecord {
  ImageLayout layout;  // its components are the bytes from one pixel to the next
  ptrdiff_t stride;
  const unsigned char* data;
  std::string name;
  std::array<unsigned char, 4> cmyk;  // of the full tint
  uint32_t channel;                   // the byte of each pixel that holds the sample
};

namespace TIF {

enum ColorKind { e_gray = 0, e_gray_alpha = 1, e_rgb = 2, e_rgba = 3, e_cmyk = 4, e_palette = 5 };

struct Resolution {  // dots per inch
  double x;
  double y;
};

class TIFFFile;

// A TIFF file that is written page by page. The filter below the writer must be able to seek and, when there is more
// than one page, to read back what was written.
class TIFFWriter {
public:
  explicit TIFFWriter(FilterWriter& writer);
  ~TIFFWriter();  // an unfinished file stays one

  // Begins a page; `palette` holds 256 RGB triples.
  void SetPageFields(int page, int page_count, uint32_t width, uint32_t height, int color_kind, int bits_per_sample,
                     const unsigned char* palette, double resolution);
  void WriteRows(const unsigned char* rows, uint32_t count, ptrdiff_t stride);
  void EndPage();
  void Close();

private:
  std::unique_ptr<TIFFFile> m_file;
};

// Samples are packed as in TIFF; 1-bit ones are grey with 0 for black. `palette` holds 256 RGB triples.
void TIFFCompress(FilterWriter& writer, FilterReader& source, uint32_t height, uint32_t width, size_t row_bytes,
                  int color_kind, int bits_per_sample, const unsigned char* palette, Resolution resolution);

// The planes together in one image. Without any, nothing is written.
void TIFFCompress(FilterWriter& writer, const std::vector<SeparationRecord>& separations, Resolution resolution);

}  // namespace TIF
}  // namespace qox::Filters

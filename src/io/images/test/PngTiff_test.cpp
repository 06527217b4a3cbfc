/*
 * Writes gradients with PNGCompress, TIFFCompress and TIFFWriter, and reads them back with libpng
 * and libtiff, so the files are judged by other code than that which wrote them. Both formats are
 * lossless here and the samples must match exactly. PNG files stay in strings, where Chunk can
 * pick out single chunks. TIFF files go through a temporary folder, since the Tiff reader opens
 * them by path. The writer has to be able to seek in its target for TIFF, which the failure tests
 * rely on.
 */
#include <gtest/gtest.h>
#include <png.h>
#include <tiffio.h>

#include "base/core/Exception.h"
#include "io/images/test/SampleRaster.h"
#include "io/streams/StdFile.h"
#include "io/streams/test/TempFolder.h"

namespace qox::Filters {
namespace {

constexpr int kWidth = 37, kHeight = 21;

// Some tests fill this by position, so the order of the fields matters.
struct Png {
  int kind;
  int components;
  // Not owned: both arrays have to live until Write returns.
  const unsigned char* palette = nullptr;
  const unsigned char* alpha = nullptr;
  int palette_size = 256;
  int bit_depth = 8;
  double resolution = 96;
};

std::string Write(const Png& png) {
  return CompressRows(Gradient(kWidth, kHeight, png.components), [&png](Filter& output, FilterReader& source) {
    FilterWriter writer(output);
    PNG::PNGCompress(writer, source, kHeight, kWidth, kWidth * png.components, png.kind, png.bit_depth, png.palette,
                     png.resolution, png.alpha, png.palette_size);
  });
}

// On failure the result is libpng's message in place of the samples, so a failed comparison shows
// the reason.
std::string ReadPng(const std::string& file, int format) {
  png_image image{};
  image.version = PNG_IMAGE_VERSION;
  if (!png_image_begin_read_from_memory(&image, file.data(), file.size())) return image.message;
  image.format = format;
  std::string samples(PNG_IMAGE_SIZE(image), '\0');
  return png_image_finish_read(&image, nullptr, samples.data(), 0, nullptr) ? samples : image.message;
}

std::string Chunk(const std::string& file, const std::string& type) {
  const size_t at = file.find(type);
  if (at == std::string::npos) return "none";
  // The four-byte length stands before the type, big-endian. Only its lowest byte is read, which
  // is enough for data below 256 bytes.
  return file.substr(at + 4, static_cast<unsigned char>(file[at - 1]));
}

struct Tiff {
  explicit Tiff(const TempFolder& folder) {
    // The handler is global to the process and stays off after this object is gone.
    TIFFSetErrorHandler(nullptr);  // it takes an alpha plane beside the inks for a fault
    tif = TIFFOpen(folder.Path("t.tif").ConvertToUtf8().c_str(), "r");
  }
  ~Tiff() { TIFFClose(tif); }

  // T must be the type that libtiff stores for the tag, because TIFFGetField writes through an
  // untyped pointer. An absent tag without a default gives zero.
  template <class T>
  T Get(uint32_t tag) const {
    T value{};
    TIFFGetField(tif, tag, &value);
    return value;
  }
  std::string Rows() const {
    std::string rows, row(TIFFScanlineSize(tif), '\0');
    for (uint32_t y = 0; y < Get<uint32_t>(TIFFTAG_IMAGELENGTH); ++y) {
      TIFFReadScanline(tif, row.data(), y, 0);
      rows += row;
    }
    return rows;
  }

  TIFF* tif;
};

template <class Write>
void WriteTiff(const TempFolder& folder, const std::string& rows, Write write) {
  // The file closes when this function returns, before a test opens it for reading.
  StdFile file(folder.Path("t.tif"), StdFile::e_write_mode);
  SmallSource samples(rows, 1000);
  FilterReader source(samples);
  FilterWriter writer(file);
  write(writer, source);
}

std::string Inverted(std::string bytes) {
  for (char& c : bytes) c = ~c;
  return bytes;
}

}  // namespace

TEST(Png, KeepsThePicture) {
  const struct {
    int kind, components, format;
  } kKinds[] = {{PNG::e_gray, 1, PNG_FORMAT_GRAY},
                {7, 1, PNG_FORMAT_GRAY},
                {PNG::e_gray_alpha, 2, PNG_FORMAT_GA},
                {PNG::e_rgb, 3, PNG_FORMAT_RGB},
                {PNG::e_rgba, 4, PNG_FORMAT_RGBA}};
  // Kind 7 has no name here and comes out as gray.
  for (const auto& [kind, components, format] : kKinds) {
    EXPECT_EQ(ReadPng(Write({kind, components}), format), Gradient(kWidth, kHeight, components)) << kind;
  }
}

TEST(Png, ResolutionAndPalette) {
  // 96 dpi are 96 / 0.0254 = 3780 pixels a meter, or 0x0EC4; the last byte, 1, says that the unit
  // is the meter. A resolution of 0 leaves all nine bytes zero.
  EXPECT_EQ(Chunk(Write({PNG::e_gray, 1}), "pHYs"), std::string("\0\0\x0E\xC4\0\0\x0E\xC4\1", 9));
  EXPECT_EQ(Chunk(Write({.kind = PNG::e_gray, .components = 1, .resolution = 0}), "pHYs"), std::string(9, '\0'));

  unsigned char alpha[2], palette[6];
  const unsigned char red[] = {200, 10, 10};
  PNG::MakeMaskPalette(alpha, palette, red, true, false);
  // Two colors at one bit a pixel: index 0 is white and transparent, index 1 the given color and
  // opaque.
  const std::string mask = Write({PNG::e_palette, 1, palette, alpha, 2, 1});
  EXPECT_EQ(Chunk(mask, "PLTE"), "\xFF\xFF\xFF\xC8\x0A\x0A");
  EXPECT_EQ(Chunk(mask, "tRNS"), std::string("\0\xFF", 2));
}

TEST(Png, MaskPalettes) {
  unsigned char alpha[2], palette[6];
  PNG::MakeMaskPalette(alpha, palette, nullptr, false, false);
  // Without a color, index 0 is opaque black and index 1 transparent white.
  EXPECT_EQ((std::vector<int>{alpha[0], alpha[1], palette[0], palette[3]}), (std::vector{255, 0, 0, 255}));
  const unsigned char teal[] = {0, 45, 45};
  PNG::MakeMaskPalette(alpha, palette, teal, true, true);
  // With the last flag the palette is white throughout and the color goes into alpha. 31 matches
  // the usual gray weights for teal: 0.59 * 45 + 0.11 * 45 = 31.5, cut to a whole number.
  EXPECT_EQ((std::vector<int>{alpha[0], alpha[1], palette[0], palette[3]}), (std::vector{0, 31, 255, 255}));
}

TEST(Png, Failures) {
  EXPECT_THROW(Write({.kind = PNG::e_rgb, .components = 3, .bit_depth = 5}), Common::Exception);
  const unsigned char palette[9] = {};
  // One bit can't tell three colors apart.
  EXPECT_THROW(Write({PNG::e_palette, 1, palette, nullptr, 3, 1}), Common::Exception);

  std::string written;
  // The sink takes 64 bytes, less than the file needs.
  SmallSink full(written, 16, 64);
  SmallSource samples(Gradient(kWidth, kHeight, 1), 100);
  FilterReader source(samples);
  FilterWriter writer(full);
  EXPECT_THROW(PNG::PNGCompress(writer, source, kHeight, kWidth, kWidth, PNG::e_gray), Common::Exception);
}

TEST(Tiff, KeepsThePicture) {
  unsigned char palette[768] = {255, 0, 1};
  for (int kind = TIF::e_gray; kind <= TIF::e_palette; ++kind) {
    for (int bits : {8, 1}) {
      if (bits == 1 && kind != TIF::e_gray && kind != TIF::e_rgb) continue;
      // The table gives the components for each kind and is indexed by it, so it depends on the
      // order of the enumerators. At one bit, gray rows have 37 bits in 5 bytes and RGB rows 111
      // bits in 14.
      const int row_bits = kWidth * bits * (const int[]){1, 2, 3, 4, 4, 1}[kind], row_bytes = (row_bits + 7) / 8;
      const std::string rows = Gradient(row_bytes, kHeight, 1);
      TempFolder folder;
      WriteTiff(folder, rows, [&](FilterWriter& writer, FilterReader& source) {
        TIF::TIFFCompress(writer, source, kHeight, kWidth, row_bytes, kind, bits, palette, {72, 300});
      });
      const Tiff tiff(folder);
      const bool is_fax = tiff.Get<uint16_t>(TIFFTAG_COMPRESSION) == COMPRESSION_CCITTFAX4;
      // Just 1-bit gray is written as fax data. There 0 stands for white, so the bytes read back
      // are the inverse of those given.
      EXPECT_EQ(is_fax, bits == 1 && kind == TIF::e_gray);
      EXPECT_EQ(tiff.Get<uint16_t>(TIFFTAG_PHOTOMETRIC) == PHOTOMETRIC_MINISWHITE, is_fax);
      const std::string read = tiff.Rows();
      for (int y = 0; y < kHeight; ++y) {  // without the padding bits of 1-bit rows
        // Whole bytes only: of 37 bits, 32 are compared.
        const std::string row = rows.substr(y * row_bytes, row_bits / 8);
        EXPECT_EQ(read.substr(y * row_bytes, row.size()), is_fax ? Inverted(row) : row) << kind;
      }
      EXPECT_EQ(tiff.Get<float>(TIFFTAG_YRESOLUTION), 300);
      if (kind != TIF::e_palette) continue;
      uint16_t* map[3];
      TIFFGetField(tiff.tif, TIFFTAG_COLORMAP, &map[0], &map[1], &map[2]);
      // The color map has 16 bits a value, and 8-bit values are multiplied by 257: 255 gives 65535
      // and 1 gives 257.
      EXPECT_EQ((std::vector{*map[0], *map[1], *map[2]}), (std::vector<uint16_t>{65535, 0, 257}));
    }
  }
}

TEST(Tiff, SeparationsWithAlphaLast) {
  const std::string samples = Gradient(kWidth, kHeight, 2);
  const auto* data = reinterpret_cast<const unsigned char*>(samples.data());
  const ImageLayout layout(kWidth, kHeight, 2, 8);
  TempFolder folder;
  // The separations bring their own samples, so the source stays empty and unused.
  WriteTiff(folder, "", [&](FilterWriter& writer, FilterReader&) {
    // The last number picks the component in the two-component rows. Alpha is listed first but
    // lands behind the ink, so the file has the same order as `samples`.
    TIF::TIFFCompress(
        writer, {{layout, 2 * kWidth, data, "Alpha", {}, 1}, {layout, 2 * kWidth, data, "Gold leaf", {}, 0}}, {0, 300});
  });
  const Tiff tiff(folder);
  EXPECT_EQ(tiff.Rows(), samples);
  // Alpha doesn't count as an ink.
  EXPECT_EQ(tiff.Get<uint16_t>(TIFFTAG_NUMBEROFINKS), 1);
  EXPECT_STREQ(tiff.Get<const char*>(TIFFTAG_INKNAMES), "Gold leaf");
  // One of the two resolutions is 0, so no unit is stated.
  EXPECT_EQ(tiff.Get<uint16_t>(TIFFTAG_RESOLUTIONUNIT), RESUNIT_NONE);
}

TEST(Tiff, SeveralPages) {
  const std::string rows = Gradient(kWidth, kHeight, 3);
  MemoryFilter file(64, false);
  FilterWriter writer(file);
  TIF::TIFFWriter tiff(writer);
  // Each page goes through SetPageFields, WriteRows and EndPage in this order. Close follows after
  // the last, before the content is taken.
  for (int page = 1; page <= 3; ++page) {
    tiff.SetPageFields(page, 3, kWidth, kHeight, TIF::e_rgb, 8, nullptr, 150);
    tiff.WriteRows(reinterpret_cast<const unsigned char*>(rows.data()), kHeight, kWidth * 3);
    tiff.EndPage();
  }
  tiff.Close();

  TempFolder folder;
  folder.File("t.tif", Contents(file));
  const Tiff read(folder);
  EXPECT_EQ(TIFFNumberOfDirectories(read.tif), 3);
  // Directories count from 0, so this is the third page.
  TIFFSetDirectory(read.tif, 2);
  EXPECT_EQ(read.Rows(), rows);
  EXPECT_STREQ(read.Get<const char*>(TIFFTAG_PAGENAME), "Page 3");
}

TEST(Tiff, Failures) {
  const auto compress = [](int kind, size_t capacity) {
    std::string written;
    SmallSink output(written, 64, capacity);
    SmallSource samples("", 1);
    FilterReader source(samples);
    FilterWriter writer(output);
    TIF::TIFFCompress(writer, source, 8, 8, 8, kind, 8, nullptr, {72, 72});
  };
  // The capacity would be large enough.
  EXPECT_THROW(compress(TIF::e_gray, 5000), Common::Exception);  // which cannot seek
  // This target can seek, so the failure below comes from kind 9.
  MemoryFilter file(64, false);
  FilterWriter writer(file);
  FilterReader source;
  EXPECT_THROW(TIF::TIFFCompress(writer, source, 8, 8, 8, 9, 8, nullptr, {72, 72}), Common::Exception);
}

}  // namespace qox::Filters

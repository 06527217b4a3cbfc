/*
 * Reads the fields of a TIFF page and settles how its samples become those of an ordinary image,
 * without decoding pixels. The constructor fills a Layout in steps: sizes and bits, then the
 * colour space, which may change them, and then the stored samples to pick and their order. For
 * separated pages ReadSeparated does the picking and fills m_inks. The finished layout is shared
 * as const with the TIFFRows that GetDecodedData makes, which do the decoding.
 */
#include "graphics/image/TIFFImage.h"

#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"
#include "graphics/image/PhotoshopInks.h"
#include "graphics/image/TIFFRows.h"

namespace qox::Img {
namespace {

using Layout = TIFFImage::Layout;

// Null means that the scheme isn't accepted, even if libtiff knows it; the constructor makes an
// error of that.
const char* GetCodecName(uint16_t code) {
  switch (code) {
    case COMPRESSION_NONE:
      return "None";
    case COMPRESSION_CCITTRLE:
      return "CCITT RLE";
    case COMPRESSION_CCITTFAX3:
      return "CCITT Group 3";
    case COMPRESSION_CCITTFAX4:
      return "CCITT Group 4";
    case COMPRESSION_LZW:
      return "LZW";
    case COMPRESSION_OJPEG:
      return "Old-style JPEG";
    case COMPRESSION_JPEG:
      return "JPEG";
    case COMPRESSION_ADOBE_DEFLATE:
      return "AdobeDeflate";
    case COMPRESSION_NEXT:
      return "NeXT";
    case COMPRESSION_CCITTRLEW:
      return "CCITT RLE/W";
    case COMPRESSION_PACKBITS:
      return "PackBits";
    case COMPRESSION_THUNDERSCAN:
      return "ThunderScan";
    case COMPRESSION_PIXARLOG:
      return "PixarLog";
    case COMPRESSION_DEFLATE:
      return "Deflate";
    default:
      return nullptr;
  }
}

bool IsFax(uint16_t compression) {
  return compression == COMPRESSION_CCITTRLE || compression == COMPRESSION_CCITTFAX3 ||
         compression == COMPRESSION_CCITTFAX4 || compression == COMPRESSION_CCITTRLEW;
}

// For files that leave the field out. Fax codecs store white as 0, so a single colour is read that
// way with them and as black at 0 with others. Three colours are taken for RGB, and other counts
// are refused.
uint16_t GetPhotometric(const TIFFReader& reader, int colors, uint16_t compression) {
  uint16_t photometric;
  if (TIFFGetField(reader.Get(), TIFFTAG_PHOTOMETRIC, &photometric)) return photometric;
  if (colors == 1) return IsFax(compression) ? PHOTOMETRIC_MINISWHITE : PHOTOMETRIC_MINISBLACK;
  QOX_REQUIRE(colors == 3, "Failed to get photometric interpretation\n");
  return PHOTOMETRIC_RGB;
}

// Floating point is refused for all pictures, signed integers for all but grey ones.
void CheckSampleFormat(uint16_t format, uint16_t photometric) {
  const bool is_gray = photometric == PHOTOMETRIC_MINISWHITE || photometric == PHOTOMETRIC_MINISBLACK;
  QOX_REQUIRE(format != SAMPLEFORMAT_IEEEFP && (format != SAMPLEFORMAT_INT || is_gray),
              "Cannot handle this type of sample format\n");
}

struct Resolution {
  double x, y;
};

// In dots per inch: 100 per centimetre becomes 254. Missing fields count as 96, and values of 0 or
// less end up as 72.
Resolution GetResolution(const TIFFReader& reader) {
  constexpr float kUnlikely = 20000;
  float x = reader.GetField<float>(TIFFTAG_XRESOLUTION, 96), y = reader.GetField<float>(TIFFTAG_YRESOLUTION, 96);
  const uint16_t unit = reader.GetField<uint16_t>(TIFFTAG_RESOLUTIONUNIT, RESUNIT_INCH);
  if (unit == RESUNIT_CENTIMETER) {
    x *= 2.54f;
    y *= 2.54f;
  }
  // Written as a negation so that NaN, which fails every comparison, is caught as well. One
  // unlikely value resets both directions.
  if (unit == RESUNIT_NONE || !(x <= kUnlikely && y <= kUnlikely)) x = y = 96;
  return {x > 0 ? x : 72., y > 0 ? y : 72.};
}

void ReadPalette(const TIFFReader& reader, int bits, Layout& layout) {
  uint16_t* colors[3];
  // The bits are checked first because they give the length of the tables: 8 bits mean 256 entries
  // for each component. The tables belong to the reader and are copied, as the layout outlives it.
  QOX_REQUIRE(bits <= 16 && TIFFGetField(reader.Get(), TIFFTAG_COLORMAP, &colors[0], &colors[1], &colors[2]),
              "Failed to get color map\n");
  for (size_t k = 0; k < 3; ++k) layout.palette[k].assign(colors[k], colors[k] + (size_t{1} << bits));
}

// The samples behind the colours: what they are for, as TIFF says it.
std::vector<uint16_t> GetExtraSamples(const TIFFReader& reader) {
  uint16_t count = 0;
  uint16_t* kinds = nullptr;
  TIFFGetFieldDefaulted(reader.Get(), TIFFTAG_EXTRASAMPLES, &count, &kinds);
  // The array is libtiff's own, so it is copied before the reader closes.
  return kinds ? std::vector<uint16_t>(kinds, kinds + count) : std::vector<uint16_t>();
}

// Samples that libtiff makes RGB are turned by it, as far as it can.
int GetOrientation(const TIFFReader& reader) {
  const bool is_made_rgb = reader.GetField<uint16_t>(TIFFTAG_PHOTOMETRIC, 0) == PHOTOMETRIC_YCBCR &&
                           reader.GetField<uint16_t>(TIFFTAG_COMPRESSION, COMPRESSION_NONE) != COMPRESSION_JPEG;
  // 1 tells callers that nothing is left to turn; with the file's own value they would turn the
  // picture twice. YCbCr in JPEG is decoded by the codec, which doesn't turn it, so there the
  // field still counts.
  return is_made_rgb ? 1 : reader.GetField<uint16_t>(TIFFTAG_ORIENTATION, ORIENTATION_TOPLEFT);
}

// Sizes that the output can have. Other ones, such as 12 bits, are brought to 8 unless a palette
// decides otherwise.
constexpr bool IsWhole(int bits) { return bits == 1 || bits == 2 || bits == 4 || bits == 8 || bits == 16; }

}  // namespace

TIFFImage::TIFFImage(FileBytes file, int page) : ImageFile(std::move(file)) {
  const TIFFReader reader(m_file, page);
  TIFF* const tiff = reader.Get();
  const uint16_t compression = reader.GetField<uint16_t>(TIFFTAG_COMPRESSION, COMPRESSION_NONE);
  const char* const codec = GetCodecName(compression);
  // A name isn't enough, since libtiff can be built without some of its codecs.
  QOX_REQUIRE(codec && TIFFIsCODECConfigured(compression), "Compression scheme is not supported\n");
  m_compression = codec;

  uint16_t samples = 1, bits = 1;
  TIFFGetFieldDefaulted(tiff, TIFFTAG_SAMPLESPERPIXEL, &samples);
  TIFFGetFieldDefaulted(tiff, TIFFTAG_BITSPERSAMPLE, &bits);
  const std::vector<uint16_t> extra = GetExtraSamples(reader);
  // Extra samples stand last in a pixel: with 5 samples and 1 extra, the colours are samples 0 to
  // 3 and the extra one is sample 4.
  const int colors = samples - static_cast<int>(extra.size());
  const uint16_t photometric = GetPhotometric(reader, colors, compression);
  CheckSampleFormat(reader.GetField<uint16_t>(TIFFTAG_SAMPLEFORMAT, SAMPLEFORMAT_UINT), photometric);
  QOX_REQUIRE(bits >= 1 && bits <= 32 && samples >= 1, "Cannot handle this type of sample format\n");

  auto layout = std::make_shared<Layout>();
  layout->file = m_file;
  layout->page = std::max(page, 0);
  // TIFFRows treats a page without any readable data as an error only when this is set.
  layout->is_only_page = page <= 0 && TIFFLastDirectory(tiff);
  QOX_REQUIRE(TIFFGetField(tiff, TIFFTAG_IMAGELENGTH, &layout->height) &&
                  TIFFGetField(tiff, TIFFTAG_IMAGEWIDTH, &layout->width),
              "Image is missing a required field (length, width)\n");
  layout->bits = bits;
  layout->samples = samples;
  // With one sample both arrangements are the same, and the simpler path is taken.
  layout->is_planar =
      samples > 1 && reader.GetField<uint16_t>(TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG) == PLANARCONFIG_SEPARATE;
  layout->is_tiled = TIFFIsTiled(tiff);
  // Samples of 1, 2 or 4 bits keep their size only if they are stored together. So 4 bits in
  // separate planes and 12 bits both come out as 8, while 16 stay 16.
  layout->out_bits = IsWhole(bits) && (bits >= 8 || !layout->is_planar) ? bits : 8;

  switch (photometric) {
    case PHOTOMETRIC_MINISWHITE:
    case PHOTOMETRIC_MINISBLACK:
      m_color_space = e_gray;
      break;
    case PHOTOMETRIC_RGB:
      m_color_space = e_rgb;
      break;
    case PHOTOMETRIC_PALETTE:
      ReadPalette(reader, bits, *layout);
      // An index of more than 8 bits has no place in a palette of bytes, and an index can't be
      // followed by an opacity. In both cases each pixel is replaced by its RGB colour.
      layout->expands_palette = bits > 8 || !extra.empty();
      layout->is_indexed = !layout->expands_palette;
      m_color_space = layout->is_indexed ? e_indexed : e_rgb;
      if (layout->expands_palette) layout->out_bits = bits > 8 ? 16 : 8;
      // TIFF keeps 16 bits for each component, of which the high byte is used: 0xFF00 becomes 255.
      for (size_t i = 0; layout->is_indexed && i < layout->palette[0].size(); ++i)
        for (const auto& component : layout->palette) m_palette.push_back(static_cast<uint8_t>(component[i] >> 8));
      break;
    case PHOTOMETRIC_SEPARATED:
      ReadSeparated(*layout);
      break;
    case PHOTOMETRIC_YCBCR:
      m_color_space = e_rgb;
      // The JPEG codec can give out RGB itself and keeps its rows. Other YCbCr goes through
      // libtiff's RGBA functions, so the layout below describes their result, three samples of 8
      // bits, and no longer what the file stores.
      layout->is_jpeg_ycc = compression == COMPRESSION_JPEG;
      layout->is_other_ycc = !layout->is_jpeg_ycc;
      if (layout->is_other_ycc) {
        char message[1024];
        // Asks libtiff beforehand whether it can convert this page, so that an unsuitable one
        // fails here and not amid the rows.
        QOX_REQUIRE(TIFFRGBAImageOK(tiff, message), "Unexpected YCbCr pixel format");
        layout->bits = layout->out_bits = 8;
        layout->samples = 3;
        layout->is_planar = false;
      }
      break;
    default:
      QOX_FAIL("Unknown color space encountered\n");
  }

  if (m_inks.empty()) {
    // The opacity is the last extra sample that says so; when none says what it is for, the last one.
    const int needed = m_color_space == e_rgb && !layout->expands_palette ? 3 : 1;
    QOX_REQUIRE(layout->samples >= needed, "The image is invalid because it does not contain enough data.");
    // The colours come first, in their stored order. An expanded palette needs just one sample,
    // its index.
    for (int k = 0; k < needed; ++k) layout->picked.push_back(k);
    if (!extra.empty() && !layout->is_other_ycc && colors >= needed) {
      // With three colours and extra samples of which only the second says that it is an opacity,
      // the search starts at the third and stops at index 1, so sample 3 + 1 = 4 is picked.
      size_t alpha = extra.size() - 1;
      while (alpha > 0 && extra[alpha] == EXTRASAMPLE_UNSPECIFIED) --alpha;
      if (extra[alpha] == EXTRASAMPLE_UNSPECIFIED) alpha = extra.size() - 1;
      layout->picked.push_back(colors + static_cast<int>(alpha));
      // This is only what the file claims; TIFFRows compares it with the pixels before it relies
      // on it.
      layout->is_premultiplied = extra[alpha] == EXTRASAMPLE_ASSOCALPHA;
      m_has_alpha = true;
    }
    // The numbers in `inverted` are positions among the picked samples, not stored ones. Here that
    // is the grey, and an opacity stays as it is.
    if (photometric == PHOTOMETRIC_MINISWHITE) layout->inverted = {0};
  }

  m_num_comps = static_cast<int>(layout->OutSamples());
  const Resolution resolution = GetResolution(reader);
  m_dpi_x = resolution.x;
  m_dpi_y = resolution.y;
  m_orientation = GetOrientation(reader);
  m_bps = layout->out_bits;
  m_width = layout->width;
  m_height = layout->height;
  // 8 bytes a sample, because TIFFRows holds the stored and the picked samples as numbers of 32
  // bits.
  RequireMemoryFor(uint64_t{m_width} * layout->samples * 8);  // for a row
  constexpr uint64_t kUsualSamples = 4;
  // Pixels are weighed by their samples: a row of 1000 pixels counts as 2000 with 8 samples and as
  // 250 with one.
  RequireFewPixels(uint64_t{m_width} * layout->samples / kUsualSamples, m_height);
  m_layout = std::move(layout);
}

// CMYK, or inks with names. Further samples are spot inks, named by the editor that made the file, and one opacity.
void TIFFImage::ReadSeparated(Layout& layout) {
  // Opened anew at the same page. The ink names and the editor's blocks are borrowed from this
  // reader, so it has to live until the end of the method.
  const TIFFReader reader(m_file, layout.page);
  TIFF* const tiff = reader.Get();
  const std::vector<uint16_t> extra = GetExtraSamples(reader);
  const int colors = layout.samples - static_cast<int>(extra.size());

  PhotoshopInks known;
  uint32_t size = 0;
  const unsigned char* blocks = nullptr;
  if (TIFFGetField(tiff, TIFFTAG_PHOTOSHOP, &size, &blocks) && blocks) known = ReadPhotoshopInks({blocks, size});

  if (reader.GetField<uint16_t>(TIFFTAG_INKSET, INKSET_CMYK) != INKSET_MULTIINK) {
    QOX_REQUIRE_AS("spp >= 4", layout.samples >= 4, "Separated CMYK image must have at least 4 channels");
    for (const char* name : {"Cyan", "Magenta", "Yellow", "Black"}) m_inks.push_back({name, {}});
    // A first extra sample without a stated use is a spot ink if others follow, which makes this a
    // page of named inks. If it is alone, the page stays CMYK and the sample is taken for the
    // opacity further down.
    m_color_space = extra.size() > 1 && extra[0] == EXTRASAMPLE_UNSPECIFIED ? e_devicen : e_cmyk;
  } else {
    const char* names = nullptr;
    const int count = reader.GetField<uint16_t>(TIFFTAG_NUMBEROFINKS, 0);
    // The names stand one after the other, each with a zero behind it; libtiff has seen to that.
    if (TIFFGetField(tiff, TIFFTAG_INKNAMES, &names) && names)
      for (int i = 0; i < count; ++i, names += std::strlen(names) + 1) m_inks.push_back({names, {}});
    QOX_REQUIRE_AS("m_ink_names.size() >= m_num_comps", static_cast<int>(m_inks.size()) >= std::min(count, colors),
                   "mismatched inks and component numbers");
    m_color_space = e_devicen;
  }
  // A file may name more inks than a pixel has samples; the surplus would point behind the pixel.
  if (static_cast<int>(m_inks.size()) > layout.samples) m_inks.resize(static_cast<size_t>(layout.samples));
  for (int k = 0; k < std::min<int>(colors, static_cast<int>(m_inks.size())); ++k) layout.picked.push_back(k);

  // Noted before the loop, which appends spot inks to m_inks.
  const size_t num_process = m_inks.size();
  int unnamed = 0, alpha = -1;
  // Seven samples with CMYK and extras that are a spot ink, an opacity and another spot ink:
  // samples 4 and 6 are picked in turn, 5 is held back, and the order becomes 0, 1, 2, 3, 4, 6, 5.
  for (size_t i = 0; i < extra.size(); ++i) {
    const int sample = colors + static_cast<int>(i);
    const bool is_only_one = extra.size() == 1 && m_color_space == e_cmyk;
    if (extra[i] != EXTRASAMPLE_UNSPECIFIED || is_only_one) {
      // The first opacity counts. Later ones are left out, since a picture has only one.
      if (alpha < 0) alpha = sample;
    } else if (static_cast<size_t>(sample) < num_process) {  // it has a name already
      layout.picked.push_back(sample);
    } else {
      const bool has_name = i < known.names.size() && !known.names[i].empty();
      // Has to come before the sample is picked: the size of `picked` is then the position that
      // the sample is about to get.
      if (has_name) layout.inverted.push_back(static_cast<int>(layout.picked.size()));
      layout.picked.push_back(sample);
      // `i` counts all extra samples, the opacity included, and the editor's lists are read by it.
      // Inks without a name are numbered on their own, from separation_0.
      m_inks.push_back({has_name ? known.names[i] : "separation_" + std::to_string(unnamed++),
                        i < known.labs.size() ? std::optional<Lab>(known.labs[i]) : std::nullopt});
    }
  }
  // Added after the loop so that the opacity stands last whatever its place in the file, both
  // among the samples and among the inks.
  if (alpha >= 0) {
    layout.picked.push_back(alpha);
    m_inks.push_back({"Alpha", {}});
    m_has_alpha = true;
  }
}

// Each call gives a filter that starts at the first row with readers of its own; only the layout
// is shared.
std::unique_ptr<Filters::Filter> TIFFImage::GetDecodedData() const { return std::make_unique<TIFFRows>(m_layout); }

std::string TIFFImage::GetChannelName(size_t index) const {
  if (m_inks.empty()) return ImageFile::GetChannelName(index);
  return index < m_inks.size() ? m_inks[index].name : std::string();
}

std::optional<ImageFile::Lab> TIFFImage::GetChannelLab(size_t index) const {
  return index < m_inks.size() ? m_inks[index].lab : std::nullopt;
}

int TIFFImage::CountPages(const FileBytes& file) {
  const TIFFReader reader(file);
  // Opening the file has read the first page already, so the count starts at 1. It ends at the
  // first page that can't be read, as it does after the last one.
  int count = 1;
  while (TIFFReadDirectory(reader.Get())) ++count;
  return count;
}

bool TIFFImage::GetWidthAndHeight(const FileBytes& file, int page, int& width, int& height, int& orientation) {
  const TIFFReader reader(file, page);
  orientation = GetOrientation(reader);
  // A missing field gives 0, and a size beyond the range of int comes out negative. The return
  // value rules out both.
  width = reader.GetField<int>(TIFFTAG_IMAGEWIDTH, 0);
  height = reader.GetField<int>(TIFFTAG_IMAGELENGTH, 0);
  return width >= 1 && height >= 1;
}

}  // namespace qox::Img

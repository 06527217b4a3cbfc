/*
 * Writes an image of a document to a stream or a path as JPEG, PNG or TIFF. ExportImage() picks
 * the format, and the function for it either copies the encoded stream or builds a Raster: a size,
 * a layout and a chain of row filters. The rows of a Raster can be read once, so code that needs
 * them twice builds it again. The compressor pulls the rows through the chain at the very end,
 * which is why the layout and the rows have to be changed together. PNGExport holds this state for
 * PNG, where palettes, stencils and opacities meet.
 */
#include "pdf/image/ImageExport.h"

#include <unistd.h>

#include <array>
#include <atomic>
#include <cstring>
#include <optional>

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "base/sys/PathOps.h"
#include "graphics/image/RowFilter.h"
#include "io/images/ImageCodecs.h"
#include "io/streams/ReadAllBytes.h"
#include "io/streams/StdFile.h"
#include "io/streams/TempFile.h"
#include "pdf/image/JPEGSegments.h"
#include "pdf/image/Palette.h"
#include "pdf/image/PixelFilters.h"
#include "pdf/image/Raster.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

using Img::RowFilter;

using Filters::Filter;
using Filters::FilterReader;
using Filters::FilterWriter;

// Owns the source until all of it is written. The flush passes on what the writer still holds, so
// callers need none of their own.
void Copy(std::unique_ptr<Filter> source, FilterWriter& writer) {
  FilterReader reader(*source);
  writer.WriteFilter(reader);
  writer.Flush();
}

// ---- JPEG

bool IsGray(ColorSpace::Type family) { return family == ColorSpace::e_device_gray || family == ColorSpace::e_cal_gray; }
bool IsRGB(ColorSpace::Type family) { return family == ColorSpace::e_device_rgb || family == ColorSpace::e_cal_rgb; }

// An array of the wrong length counts as absent and so as default. Otherwise each component needs
// 0 1: grey with [1 0] fails at i = 0, since 1 is not 0. Such JPEG data can't be copied, because
// the file alone would show the negative.
bool IsDefaultDecode(const SDF::Obj* decode, int components) {
  if (!decode || !decode->IsArray() || decode->Size() != 2 * static_cast<size_t>(components)) return true;
  for (size_t i = 0; i < decode->Size(); ++i) {
    const SDF::Obj& number = *decode->GetAt(i);
    if (!number.IsNumber() || !AlmostEqual(number.GetNumber(), static_cast<double>(i % 2))) return false;
  }
  return true;
}

// The compressor writes to the filter below the writer, so the writer has to give back its window
// first, or bytes would end up in the wrong place. Without an attached filter nothing is written.
void WriteJPEG(const Raster& raster, FilterWriter& writer, double resolution, bool progressive) {
  Filter* const sink = writer.GetAttachedFilter();
  if (!sink) return;
  writer.ReturnWindow();
  FilterReader rows(*raster.rows);
  Filters::JPEG::JPEGCompress(*sink, rows, raster.height, raster.width, raster.RowSize(),
                              raster.components == 1 ? Filters::JPEG::e_gray : Filters::JPEG::e_rgb, -1, resolution,
                              progressive);
}

// PDF lists filters in the order of decoding, so the last one is the nearest to the image:
// [/FlateDecode /DCTDecode] is JPEG data inside Flate.
bool EndsWithJPEG(const SDF::Obj& filters) {
  return (filters.IsArray() ? *filters.GetAt(filters.Size() - 1) : filters).IsName("DCTDecode");
}

// For samples that are what the image shows. Other filters may have been applied to the JPEG data.
void KeepJPEG(const Image& image, FilterWriter& writer, double resolution, bool progressive) {
  constexpr uint64_t kLargeImage = 2048 * 1024;  // pixels: worth to be checked
  if (!EndsWithJPEG(*image.GetSDFObj()->FindObj("Filter")))
    return WriteJPEG(SamplesOf(image), writer, resolution, progressive);
  auto file = image.GetSDFObj()->GetDecodedStream(true);
  // Without a resolution nothing in the data has to change, so they are streamed and `progressive`
  // has no effect.
  if (resolution <= 0) return Copy(std::move(file), writer);
  std::vector<uint8_t> data = ReadAll(*file);
  const auto pixels = static_cast<uint64_t>(image.GetImageWidth()) * static_cast<uint64_t>(image.GetImageHeight());
  // Larger images that are not progressive are compressed anew: 2048 x 1024 pixels reach the
  // limit, 2047 x 1024 do not. The others keep their data and only have the resolution set in
  // them.
  if (pixels >= kLargeImage && !IsProgressiveJPEG(data))
    return WriteJPEG(SamplesOf(image), writer, resolution, progressive);
  SetJPEGResolution(data, resolution);
  writer.WriteBuffer(data.data(), data.size());
  writer.Flush();
}

// JPEG data are kept only for grey and RGB with default decoding, as a Decode array would be lost
// with the PDF. The rest is compressed from samples, among it CMYK JPEG and JPEG 2000.
void ExportAsJPEG(const Image& image, FilterWriter& writer, double resolution, bool progressive) {
  const ColorSpace::Type family = GetColorFamily(image);
  const bool is_jpeg = image.GetCompression() == Image::e_jpeg;
  if (is_jpeg && (IsGray(family) || IsRGB(family)) && IsDefaultDecode(image.GetDecodeArray(), image.GetComponentNum()))
    return KeepJPEG(image, writer, resolution, progressive);
  Raster raster = ToRGB(image);
  // Grey from other encodings stays grey. Width and height still come from ToRGB(); rows and
  // component count are replaced together, since WriteJPEG() chooses the kind of colours by the
  // count.
  if (!is_jpeg && IsGray(family)) {
    raster.components = 1;
    raster.rows = std::make_unique<Image2Gray>(image);
  }
  WriteJPEG(raster, writer, resolution, progressive);
}

// ---- PNG

bool IsPNGFile(const Image& image) { return SDF::HasName(image.GetSDFObj(), "Filter", "PNGCompress"); }

// A soft mask goes before any other mask. An array is a colour key, which has no size of its own
// and therefore fits; no mask at all gives false.
bool HasMaskOfItsSize(const Image& image) {
  SDF::Obj* const soft_mask = image.GetSoftMask();
  SDF::Obj* const mask = soft_mask ? soft_mask : image.GetMask();
  if (!mask || mask->IsArray()) return mask != nullptr;
  const Image other(mask);
  return other.GetImageWidth() == image.GetImageWidth() && other.GetImageHeight() == image.GetImageHeight();
}

// Gathers what PNGCompress() needs and writes it. Write() first settles samples, kind and palette,
// then lets a stencil or an opacity replace them, and reads the rows last. The image and the
// options are held by reference and must outlive the object. Writing uses up the rows, so an
// object is good for one call of Write().
class PNGExport {
public:
  PNGExport(const Image& image, const PNGOptions& options, bool is_embedded)
      : m_image(image), m_options(options), m_is_embedded(is_embedded), m_raster(SamplesOf(image)) {
    m_is_stencil = image.IsImageMask() || (m_raster.bits == 1 && m_raster.components == 1 && options.as_mask);
  }

  void Write(FilterWriter& writer, bool merges_mask) {
    if (merges_mask) {
      // The rows are RGBA from here on. If the stencil stayed on, PaintStencil() would declare
      // them to be indices of a palette.
      m_is_stencil = false;
      Use(ToRGBA(m_image), Filters::PNG::e_rgba);
    } else if (const auto kind = GetNativeKind()) {
      UseSamples(*kind);
    } else {
      UseConverted();
    }
    if (m_is_stencil) {
      PaintStencil();
    } else if (m_options.luminosity_alpha) {
      // Replaces what was chosen above, a merged mask included: what counts now is how light the
      // image is.
      UseOpacity(ToRGB(m_image));
    }
    FilterReader rows(*m_raster.rows);
    Filters::PNG::PNGCompress(writer, rows, m_raster.height, m_raster.width, m_raster.RowSize(), m_kind, m_raster.bits,
                              m_kind == Filters::PNG::e_palette ? m_palette.data() : nullptr, m_options.resolution,
                              m_is_stencil ? m_palette_alpha : nullptr, m_palette_size);
  }

private:
  void Use(Raster raster, Filters::PNG::ColorKind kind) {
    m_raster = std::move(raster);
    m_kind = kind;
  }

  // The kind of colours, when a PNG file can hold the samples as they are
  std::optional<Filters::PNG::ColorKind> GetNativeKind() const {
    const ColorSpace::Type family = GetColorFamily(m_image);
    const int bits = m_raster.bits;
    // Embedded files take no samples of 16 bits as they are. Those fall through to UseConverted(),
    // and so does embedded grey of 2 bits.
    const bool is_plain = bits == 8 || (bits == 16 && !m_is_embedded);
    if (IsRGB(family) && is_plain) return Filters::PNG::e_rgb;
    if (IsGray(family) && (is_plain || bits == 1 || bits == 4 || (bits == 2 && !m_is_embedded)))
      return Filters::PNG::e_gray;
    return std::nullopt;
  }

  void UseSamples(Filters::PNG::ColorKind kind) {
    m_kind = kind;
    const bool widen = m_options.as_mask && !m_image.IsImageMask() && m_raster.bits != 1;
    // A stencil needs bits that pick one of two palette entries. When ApplyDecode() returns true
    // the image is no stencil any more, and with as_mask it goes on as opacities.
    if (ApplyDecode(m_raster, m_image.GetDecodeArray(), widen)) m_is_stencil = false;
    if (m_is_stencil) return;
    if (m_options.as_mask)
      UseOpacity(std::move(m_raster));
    else if (m_is_embedded && kind == Filters::PNG::e_gray)
      UseGrayRamp();
  }

  // Makes the samples the opacity of black. The filter needs the old number of components, 3 for
  // RGB, so it is built before that field gets the new one: 4 for RGBA in embedded files, else 2
  // for grey with alpha.
  void UseOpacity(Raster raster) {
    const int components = m_is_embedded ? 4 : 2;
    raster.rows = std::make_unique<BlackWithAlpha>(std::move(raster.rows), raster.components, components);
    raster.components = components;
    Use(std::move(raster), m_is_embedded ? Filters::PNG::e_rgba : Filters::PNG::e_gray_alpha);
  }

  // The samples stay and become indices into a ramp. With 4 bits there are 16 entries in steps of
  // 255 / 15 = 17, so sample 10 shows as 170; with 1 bit the entries are 0 and 255.
  void UseGrayRamp() {
    m_kind = Filters::PNG::e_palette;
    m_palette_size = 1 << m_raster.bits;
    for (int i = 0; i < m_palette_size; ++i)
      std::memset(&m_palette[static_cast<size_t>(3 * i)], i * (255 / (m_palette_size - 1)), 3);
  }

  // The image's own indices come first, then a palette collected from the RGB colours, then plain
  // RGB. Collecting reads the rows, so the raster is built again for writing; if no palette comes
  // of it, these rows go out as RGB.
  void UseConverted() {
    if (UseIndices()) return;
    Use(ToRGB(m_image), Filters::PNG::e_rgb);
    FilterReader reader(*m_raster.rows);
    const auto colors = PaletteColors::Collect(reader);
    m_raster = ToRGB(m_image);  // the first one is used up
    if (!colors) return;
    std::copy_n(colors->Entries(), m_palette.size(), m_palette.begin());
    m_palette_size = colors->Size();
    m_kind = Filters::PNG::e_palette;
    m_raster.bits = colors->Bits();
    m_raster.components = 1;
    m_raster.rows = std::make_unique<PaletteRows>(std::move(m_raster.rows), *colors, m_raster.width);
  }

  // Indexed images keep their samples. Their palette is what an image of all samples looks like.
  bool UseIndices() {
    const ColorSpace space = m_image.GetImageColorSpace();
    const int bits = m_raster.bits;
    if (space.GetType() != ColorSpace::e_indexed || !(bits == 1 || bits == 4 || bits == 8)) return false;
    // One row with every sample value once, packed like the rows of the image. With 4 bits, value
    // 3 starts at bit 12: byte 1, shift 8 - 4 - 4 = 0, so the row begins with the bytes 01 23 45.
    std::array<uint8_t, 256> all = {};
    for (unsigned i = 0; i < 1u << bits; ++i) {
      const unsigned at = i * static_cast<unsigned>(bits);
      all[at / 8] |= static_cast<uint8_t>(i << (8 - static_cast<unsigned>(bits) - at % 8));
    }
    ImageSamples samples;
    samples.width = 1u << bits;
    samples.height = 1;
    samples.bits = bits;
    samples.space = space;
    samples.decode = m_image.GetDecodeArray();
    samples.data = std::make_unique<Filters::ExtBufInputFilter>(all.data(), all.size());
    Image2RGB colors(std::move(samples));
    // Colour space and Decode array take effect here, in the palette, so the samples themselves
    // must go out undecoded.
    FilterReader(colors).Read(m_palette.data(), m_palette.size());
    m_palette_size = 1 << bits;
    m_kind = Filters::PNG::e_palette;
    return true;
  }

  // The samples stay single bits and pick one of two colours, each with its opacity.
  // m_palette_alpha is filled only here, so Write() hands it on for stencils alone.
  void PaintStencil() {
    uint8_t colors[6];
    Filters::PNG::MakeMaskPalette(m_palette_alpha, colors, m_options.stencil_color, m_options.as_mask,
                                  m_options.luminosity_alpha);
    std::copy(std::begin(colors), std::end(colors), m_palette.begin());
    m_palette_size = 2;
    m_kind = Filters::PNG::e_palette;
  }

  const Image& m_image;
  const PNGOptions& m_options;
  bool m_is_embedded;
  bool m_is_stencil = false;
  Raster m_raster;
  Filters::PNG::ColorKind m_kind = Filters::PNG::e_gray;
  int m_palette_size = 256;
  std::array<uint8_t, 256 * 3> m_palette = {};
  uint8_t m_palette_alpha[2];
};

// The TIFF files written here are marked as having colours that are multiplied with their opacity.
void Premultiply(Raster& raster) {
  const size_t size = raster.RowSize();
  raster.rows =
      std::make_unique<RowFilter>(std::move(raster.rows), size, size, [size](const uint8_t* row, uint8_t* result) {
        for (size_t i = 0; i < size; i += 4) {
          // Red 200 with opacity 128 becomes 25600 / 255, about 100. This counts on RGBA with a
          // byte for each component.
          for (size_t k = i; k < i + 3; ++k) result[k] = static_cast<uint8_t>(Div255(uint32_t{row[k]} * row[i + 3]));
          result[i + 3] = row[i + 3];
        }
      });
}

// libtiff takes samples of 16 bits as the machine has them.
void UseMachineOrder(Raster& raster) {
  const size_t size = raster.RowSize();
  raster.rows =
      std::make_unique<RowFilter>(std::move(raster.rows), size, size, [size](const uint8_t* row, uint8_t* result) {
        for (size_t i = 0; i + 1 < size; i += 2) {
          // The rows have the high byte first: 12 34 is read as 0x1234, which memcpy stores as 34
          // 12 on little-endian machines and as 12 34 on others.
          const auto sample = static_cast<uint16_t>(row[i] << 8 | row[i + 1]);
          std::memcpy(result + i, &sample, 2);
        }
      });
}

}  // namespace

void ExportImageAsPng(const Image& image, FilterWriter& writer, const PNGOptions& options) {
  QOX_REQUIRE_AS("d.w > 0 || d.h > 0", image.GetImageWidth() > 0 && image.GetImageHeight() > 0,
                 "Image width and height must be greater than zero.");
  PNGExport(image, options, false).Write(writer, HasMaskOfItsSize(image));
}

void WritePNG(const Image& image, FilterWriter& writer, const PNGOptions& options, bool include_mask) {
  // A stream that is a PNG file already goes out unchanged, so neither the options nor
  // `include_mask` matter for it.
  if (IsPNGFile(image)) return Copy(image.GetSDFObj()->GetRawStream(true), writer);
  PNGExport(image, options, true).Write(writer, include_mask && (image.GetSoftMask() || image.GetMask()));
}

void ExportImageAsTiff(const Image& image, FilterWriter& writer, double resolution) {
  const ColorSpace::Type family = GetColorFamily(image);
  const bool is_cmyk = family == ColorSpace::e_device_cmyk;
  Raster raster;
  Filters::TIF::ColorKind kind;
  // CMYK keeps its inks and goes without its mask, since merging would turn it into RGBA.
  if (!is_cmyk && HasMaskOfItsSize(image)) {
    raster = ToRGBA(image);
    Premultiply(raster);
    kind = Filters::TIF::e_rgba;
  } else if (is_cmyk || IsRGB(family) || IsGray(family)) {
    raster = SamplesOf(image);
    ApplyDecode(raster, image.GetDecodeArray(), false, false);
    kind = is_cmyk ? Filters::TIF::e_cmyk : IsRGB(family) ? Filters::TIF::e_rgb : Filters::TIF::e_gray;
  } else {
    raster = ToRGB(image);
    kind = Filters::TIF::e_rgb;
  }
  if (raster.bits == 16) UseMachineOrder(raster);
  Filter* const sink = writer.GetAttachedFilter();
  if (!sink) return;
  FilterReader rows(*raster.rows);
  const auto write = [&](FilterWriter& out) {
    Filters::TIF::TIFFCompress(out, rows, raster.height, raster.width, raster.RowSize(), kind, raster.bits, nullptr,
                               {resolution, resolution});
  };
  // libtiff goes back in its output to fill in offsets. A sink that can't seek gets a finished
  // copy from a temporary file instead. The rows last for one pass, so only one of the two calls
  // of write() may run.
  if (sink->CanSeek()) return write(writer);
  SDF::TempFile file;
  {
    // The block ends the writer and the draft before the file is read again, or bytes still
    // buffered could be missing from the copy.
    const auto draft = file.OpenTempFile();
    FilterWriter out(*draft);
    write(out);
  }
  Copy(file.CreateReader(), writer);
}

// The order of the tests matters: a soft mask rules out everything but PNG, even for JPEG and
// CMYK. Without a writer the same tests run, so the type told in advance is the one written later.
ImageFileType ExportImage(const Image& image, FilterWriter* writer, double resolution, bool progressive) {
  const Image::Compression compression = image.GetCompression();
  const bool has_soft_mask = image.GetSoftMask() != nullptr;
  if (!has_soft_mask && image.GetSDFObj()->FindObj("ColorSpace") &&
      (compression == Image::e_jpeg || compression == Image::e_jpx)) {
    if (writer) ExportAsJPEG(image, *writer, resolution, progressive);
    return ImageFileType::jpeg;
  }
  if (!has_soft_mask && IsPNGFile(image)) {
    if (writer) Copy(image.GetSDFObj()->GetRawStream(true), *writer);
    return ImageFileType::png;
  }
  const ColorSpace::Type family = GetColorFamily(image);
  const bool is_bilevel = family == ColorSpace::e_device_gray && image.GetBitsPerComponent() == 1;
  if (!has_soft_mask && (family == ColorSpace::e_device_cmyk || is_bilevel)) {
    if (writer) ExportImageAsTiff(image, *writer, resolution);
    return ImageFileType::tiff;
  }
  if (writer) ExportImageAsPng(image, *writer, {.resolution = resolution});
  return ImageFileType::png;
}

// The type is asked for first because the extension depends on it. The image goes to a draft next
// to the target and is renamed when complete, so a failure midway leaves an older file at the
// target alone. Process id and counter keep the drafts of parallel calls apart.
ImageFileType ExportImage(const Image& image, const UString& path) {
  // In the order of ImageFileType from 0, which is the index used below.
  static constexpr const char* kExtensions[] = {".png", ".tif", ".jpg"};
  static std::atomic<unsigned> drafts;
  const ImageFileType type = ExportImage(image, nullptr);
  const std::string target = path.ConvertToUtf8() + kExtensions[static_cast<size_t>(type)];
  const std::string draft = target + '.' + std::to_string(getpid()) + '-' + std::to_string(drafts++);
  try {
    {
      Filters::StdFile file(draft.c_str(), Filters::StdFile::e_write_mode);
      FilterWriter writer(file);
      ExportImage(image, &writer);
      // Inside the try block, so that an exception while the last bytes are written still removes
      // the draft.
      writer.FlushAll();
    }
  } catch (...) {
    PathOps::Remove(draft);
    throw;
  }
  if (PathOps::Rename(draft, target)) return type;
  PathOps::Remove(draft);
  return ImageFileType::not_in_place;
}

}  // namespace qox::PDF

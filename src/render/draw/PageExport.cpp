// Pages as image files.
#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "base/sys/Path.h"
#include "graphics/image/Reduction.h"
#include "io/images/ImageCodecs.h"
#include "render/draw/BMPWriter.h"
#include "render/draw/ExportHints.h"
#include "render/draw/PDFDraw.h"
#include "sdf/save/Draft.h"

namespace qox::PDF {

using SDF::Obj;

namespace {

// What an encoder gets. `kind` is a number that PNG and TIFF share.
struct Raster {
  // Points into the bitmap until a reduction redirects it to `reduced`, so the bitmap must live as
  // long as the raster.
  const uint8_t* rows;
  uint32_t width, height;
  size_t stride;
  int kind, bits = 8;
  std::vector<uint8_t> palette{}, reduced{};  // `rows` may lie in the latter
};

void ReduceToBits(Raster& raster, bool dither) {
  raster.reduced = Img::ToMonochrome({raster.rows, raster.width, raster.height, raster.stride}, dither);
  raster.rows = raster.reduced.data();
  // One bit per pixel, with each row filled up to a whole byte: 10 pixels take 2 bytes.
  raster.stride = (raster.width + 7) / 8;
  raster.bits = 1;
}

// The result has one index byte per pixel and no padding, which is why the stride becomes the
// width.
void ReduceToPalette(Raster& raster, bool is_png, bool dither) {
  const Img::PixelRows pixels{raster.rows, raster.width, raster.height, raster.stride};
  Img::PaletteImage image = is_png ? Img::Quantize(pixels) : Img::QuantizeByPopulation(pixels, dither);
  raster.reduced = std::move(image.indices);
  raster.rows = raster.reduced.data();
  raster.stride = raster.width;
  raster.palette = std::move(image.palette);
  // The encoders get the palette as a bare pointer without a length, so one with fewer colours is
  // filled up with zeros to 256 entries of three bytes.
  raster.palette.resize(256 * 3);
  raster.kind = is_png ? int{Filters::PNG::e_palette} : int{Filters::TIF::e_palette};
}

}  // namespace

// A name matches in capitals or wholly in small letters: "PNG" and "png" are found, "Png" gives
// e_unknown.
PDFDraw::FileFormat PDFDraw::GetFormatType(StringRef name) noexcept {
  static constexpr struct {
    const char* name;
    FileFormat format;
  } kNames[] = {{"TIFF8", e_tiff8}, {"TIF8", e_tiff8}, {"TIFF", e_tiff}, {"TIF", e_tiff}, {"PNG8", e_png8},
                {"PNG", e_png},     {"JPEG", e_jpeg},  {"JPG", e_jpeg},  {"RAW", e_raw},  {"BMP", e_bmp}};
  for (const auto& known : kNames) {
    if (name == known.name || name == ToLower(std::string(known.name))) return known.format;
  }
  return e_unknown;
}

// Draws first and calls `open` only when there is something to encode, so that a cancelled drawing
// or an unknown format touches no output. False means cancelled; other failures throw.
bool PDFDraw::ExportTo(Page page, const OpenOutput& open, StringRef name, const ExportHints& hints) {
  FileFormat format = GetFormatType(name);
  // Gray has no more than 256 levels, so a palette would gain nothing: the plain format takes
  // over.
  if (hints.is_gray && format == e_png8) format = e_png;
  if (hints.is_gray && format == e_tiff8) format = e_tiff;
  if (format == e_unknown)
    Common::Throw(std::string(name.View()).c_str(), 0, "PDFDraw", "Export",
                  "The specified file format is not supported.");
  if (format == e_tiff && hints.is_separated) return ExportSeparations(page, open);

  const bool has_palette = format == e_png8 || format == e_tiff8;
  const bool is_cmyk = format == e_tiff && hints.is_cmyk;
  const bool is_mono = hints.is_mono && !is_cmyk && (format == e_png || format == e_tiff);
  // JPEG and BMP get no alpha, nor does an image of one bit per pixel.
  const bool has_alpha = m_transparent && !is_mono && (format == e_png || format == e_tiff || format == e_raw);
  const uint32_t pixels = is_cmyk         ? e_cmyk
                          : has_palette   ? e_rgba
                          : hints.is_gray ? (has_alpha ? e_gray_alpha : e_gray)
                                          : (has_alpha ? e_rgba : e_rgb);
  const Bitmap bitmap = GetBitmap(page, pixels, format == e_png && has_alpha, has_palette);
  if (IsCancelled()) return false;
  // Without CMYK the kind is 0 for gray and 2 for RGB, plus 1 with alpha: a transparent RGB page
  // gives 3. ReduceToPalette() overwrites it.
  Raster raster{bitmap.data, bitmap.width, bitmap.height, bitmap.stride,
                is_cmyk ? int{Filters::TIF::e_cmyk} : (hints.is_gray ? 0 : 2) + has_alpha};
  if (is_mono) ReduceToBits(raster, hints.is_dithered);
  if (has_palette) ReduceToPalette(raster, format == e_png8, hints.is_dithered);

  Filters::FilterWriter& out = open();
  Filters::ExtBufInputFilter rows(raster.rows, raster.stride * raster.height);
  Filters::FilterReader source(rows);
  const uint8_t* const palette = raster.palette.empty() ? nullptr : raster.palette.data();
  switch (format) {
    case e_png8:
    case e_png:
      Filters::PNG::PNGCompress(out, source, raster.height, raster.width, raster.stride, raster.kind, raster.bits,
                                palette, bitmap.dpi);
      break;
    case e_tiff8:
    case e_tiff:
      Filters::TIF::TIFFCompress(out, source, raster.height, raster.width, raster.stride, raster.kind, raster.bits,
                                 palette, {bitmap.dpi, bitmap.dpi});
      break;
    case e_jpeg:
      // The JPEG encoder writes to the filter beneath the writer, so what the writer still buffers
      // has to go out before it.
      out.Flush();
      Filters::JPEG::JPEGCompress(*out.GetAttachedFilter(), source, raster.height, raster.width, raster.stride,
                                  hints.is_gray ? Filters::JPEG::e_gray : Filters::JPEG::e_rgb,
                                  hints.quality.value_or(60), bitmap.dpi);
      break;
    case e_bmp:
      WriteBMP(out, raster.rows, raster.width, raster.height, raster.stride, hints.is_gray);
      break;
    default: {
      // Bytes per pixel, indexed by the pixel format chosen above, so the order must follow that
      // enumeration. Each row is written without its padding: 10 RGB pixels give 30 bytes,
      // whatever the stride.
      static constexpr uint32_t kBytes[] = {4, 4, 3, 3, 1, 2};
      for (uint32_t y = 0; y < raster.height; ++y)
        out.WriteBuffer(raster.rows + y * raster.stride, size_t{raster.width} * kBytes[pixels]);
    }
  }
  out.FlushAll();
  return true;
}

bool PDFDraw::ExportStream(Page page, Filters::FilterWriter& out, StringRef format, const Obj* hints) {
  return ExportTo(
      page, [&]() -> Filters::FilterWriter& { return out; }, format, ExportHints(hints));
}

bool PDFDraw::ExportFile(Page page, const UString& path, StringRef format, const ExportHints& hints) {
  // Declared before the writer, which is attached to its filter and so is destroyed first. It
  // stays empty until ExportTo() calls `open`.
  std::optional<SDF::WholeFile> file;
  Filters::FilterWriter out;
  const auto open = [&]() -> Filters::FilterWriter& {
    out.AttachFilter(file.emplace(path).GetFilter());
    return out;
  };
  if (!ExportTo(page, open, format, hints)) return false;
  // Reached only after a complete export, when the file has surely been opened. If the encoder
  // throws, the file is dropped without this call and the old contents stay.
  file->Finish();
  return true;
}

bool PDFDraw::Export(Page page, const UString& path, StringRef format, const Obj* hints) {
  const ExportHints wanted(hints);
  const FileFormat type = GetFormatType(format);
  if (wanted.is_separated && (type == e_png || type == e_jpeg || type == e_bmp))
    return ExportSeparationFiles(page, path, format, wanted);
  // ExportTiles() returns false when no split is needed, and the page then goes into a single file
  // under the given path.
  if ((wanted.tile_width || wanted.tile_height) && ExportTiles(page, path, format, wanted)) return !IsCancelled();
  return ExportFile(page, path, format, wanted);
}

// "page.png" becomes "page_0_0.png" and so on, by row and column. False when the page fits into one tile.
bool PDFDraw::ExportTiles(Page page, const UString& path, StringRef format, const ExportHints& hints) {
  // Has to come before the size is read, and while m_tile is unset, as the tiles are cut from the
  // whole picture.
  CalcDevMtx(page);
  const TileSize all{m_width, m_height};
  // A tile side of 0 means no split in that direction.
  const TileSize tile{hints.tile_width ? hints.tile_width : all.width,
                      hints.tile_height ? hints.tile_height : all.height};
  if (all.width <= tile.width && all.height <= tile.height) return false;
  // Rounds up: a width of 1000 in tiles of 300 gives 999 / 300 + 1 = 4 columns.
  const uint32_t columns = (all.width - 1) / tile.width + 1, rows = (all.height - 1) / tile.height + 1;
  // Both numbers are padded to the length of the larger count, so that names sort in order: with
  // 12 rows and 4 columns the first is "_00_00".
  const int digits = static_cast<int>(std::to_string(std::max(columns, rows)).size());
  const std::string whole = path.ConvertToUtf8();
  const auto [stem, extension] = SplitFileExtension(whole);

  // Restores the whole page on every way out, also when a tile throws; otherwise the next drawing
  // would still be cut.
  struct TileReset {
    PDFDraw& draw;
    ~TileReset() {
      draw.m_tile.reset();
      draw.m_tile_x = draw.m_tile_y = 0;
    }
  } const reset{*this};
  for (uint32_t row = 0; row < rows; ++row) {
    // After a cancel the remaining rows run through without drawing. Tiles already written stay.
    for (uint32_t column = 0; column < columns && !IsCancelled(); ++column) {
      m_tile_x = column * tile.width;
      m_tile_y = row * tile.height;
      // The last column and row take what is left: of 1000 pixels in tiles of 300, the fourth
      // starts at 900 and is 100 wide.
      m_tile = TileSize{std::min(tile.width, all.width - m_tile_x), std::min(tile.height, all.height - m_tile_y)};
      char place[32];
      std::snprintf(place, sizeof place, "_%0*u_%0*u", digits, row, digits, column);
      const std::string name = std::string(stem.View()) + place + std::string(extension.View());
      ExportFile(page, UString(StringRef(name)), format, hints);
    }
  }
  return true;
}

}  // namespace qox::PDF

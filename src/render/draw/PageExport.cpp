// Pages as image files.
#include <cstring>

#include "base/core/Exception.h"
#include "base/sys/Path.h"
#include "io/images/ImageCodecs.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/FilterRW.h"
#include "io/streams/StdFile.h"
#include "render/draw/PDFDraw.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::Obj;

struct ExportHints {
  explicit ExportHints(const Obj* hints) {
    if (!hints || !hints->IsDict()) return;
    const Obj* bits = SDF::FindNumber(hints, "BPC");
    is_mono = bits && bits->GetNumber() == 1;
    is_gray = is_mono || SDF::HasName(hints, "ColorSpace", "Gray");
    is_cmyk = SDF::HasName(hints, "ColorSpace", "CMYK");
    if (const Obj* number = SDF::FindNumber(hints, "Quality"))
      quality = static_cast<int>(std::clamp(number->GetNumber(), 10., 100.));
    if (const Obj* number = SDF::FindNumber(hints, "TileSize"))
      tile_width = tile_height = ToPixels(*number);
    else if (const Obj* sides = SDF::FindArray(hints, "TileSize")) {
      if (sides->Size() > 0 && sides->GetAt(0)->IsNumber()) tile_width = tile_height = ToPixels(*sides->GetAt(0));
      if (sides->Size() > 1 && sides->GetAt(1)->IsNumber()) tile_height = ToPixels(*sides->GetAt(1));
    }
  }

  bool is_gray = false, is_mono = false, is_cmyk = false;
  int quality = 60;
  uint32_t tile_width = 0, tile_height = 0;

private:
  static uint32_t ToPixels(const Obj& number) {
    return static_cast<uint32_t>(std::nearbyint(std::min(std::abs(number.GetNumber()), 1e9)));
  }
};

namespace {

// A bitmap without compression, whose rows go from the last to the first.
void WriteBMP(Filters::FilterWriter& out, const PDFDraw::Bitmap& bitmap, bool is_gray) {
  const uint32_t row_size = (3 * bitmap.width + 3) & ~3u;
  std::array<uint8_t, 54> header{'B', 'M'};
  auto put = [&](size_t offset, uint32_t value) {
    for (int i = 0; i < 4; ++i) header[offset + i] = static_cast<uint8_t>(value >> 8 * i);
  };
  put(2, row_size * bitmap.height + 54);
  put(10, 54);  // where the pixels begin
  put(14, 40);
  put(18, bitmap.width);
  put(22, bitmap.height);
  header[26] = 1;
  header[28] = 24;
  out.WriteBuffer(header.data(), header.size());
  std::vector<uint8_t> row(row_size);
  for (uint32_t y = bitmap.height; y-- > 0;) {
    const uint8_t* pixel = bitmap.data + size_t{y} * bitmap.stride;
    for (uint32_t x = 0; x < bitmap.width; ++x, pixel += is_gray ? 1 : 3)
      for (int i = 0; i < 3; ++i) row[3 * x + i] = pixel[is_gray ? 0 : 2 - i];
    out.WriteBuffer(row.data(), row.size());
  }
}

}  // namespace

PDFDraw::FileFormat PDFDraw::GetFormatType(StringRef name) noexcept {
  static constexpr struct {
    const char* name;
    FileFormat format;
  } kNames[] = {{"TIFF8", e_tiff8}, {"TIF8", e_tiff8}, {"TIFF", e_tiff}, {"TIF", e_tiff}, {"PNG8", e_png8},
                {"PNG", e_png},     {"JPEG", e_jpeg},  {"JPG", e_jpeg},  {"RAW", e_raw},  {"BMP", e_bmp}};
  for (const auto& known : kNames) {
    std::string lower(known.name);
    for (char& c : lower) c = static_cast<char>(c >= 'A' && c <= 'Z' ? c + 32 : c);
    if (name.View() == known.name || name.View() == lower) return known.format;
  }
  return e_unknown;
}

void PDFDraw::WriteImage(Page page, Filters::FilterWriter& out, FileFormat format, const ExportHints& hints) {
  const bool has_alpha = m_transparent && (format == e_png || format == e_tiff || format == e_raw);
  const bool is_cmyk = format == e_tiff && hints.is_cmyk;
  const uint32_t pixels = is_cmyk         ? e_cmyk
                          : hints.is_gray ? (has_alpha ? e_gray_alpha : e_gray)
                                          : (has_alpha ? e_rgba : e_rgb);
  const Bitmap bitmap = GetBitmap(page, pixels, format == e_png && has_alpha, false);
  if (IsCancelled()) return;
  Filters::ExtBufInputFilter rows(bitmap.data, size_t{bitmap.stride} * bitmap.height);
  Filters::FilterReader source(rows);
  const int kind = (hints.is_gray ? 0 : 2) + has_alpha;  // as PNG and TIFF number them
  switch (format) {
    case e_png:
      return Filters::PNG::PNGCompress(out, source, bitmap.height, bitmap.width, bitmap.stride, kind, 8, nullptr,
                                       bitmap.dpi);
    case e_tiff:
      return Filters::TIF::TIFFCompress(out, source, bitmap.height, bitmap.width, bitmap.stride,
                                        is_cmyk ? int{Filters::TIF::e_cmyk} : kind, 8, nullptr,
                                        {bitmap.dpi, bitmap.dpi});
    case e_jpeg:
      out.Flush();
      return Filters::JPEG::JPEGCompress(*out.GetAttachedFilter(), source, bitmap.height, bitmap.width, bitmap.stride,
                                         hints.is_gray ? Filters::JPEG::e_gray : Filters::JPEG::e_rgb, hints.quality,
                                         bitmap.dpi);
    case e_bmp:
      return WriteBMP(out, bitmap, hints.is_gray);
    default: {
      static constexpr uint32_t kBytes[] = {4, 4, 3, 3, 1, 2};
      for (uint32_t y = 0; y < bitmap.height; ++y)
        out.WriteBuffer(bitmap.data + size_t{y} * bitmap.stride, size_t{bitmap.width} * kBytes[pixels]);
    }
  }
}

bool PDFDraw::ExportStream(Page page, Filters::FilterWriter& out, StringRef name, const Obj* hints) {
  const ExportHints wanted(hints);
  FileFormat format = GetFormatType(name);
  if (wanted.is_gray && format == e_png8) format = e_png;
  if (wanted.is_gray && format == e_tiff8) format = e_tiff;
  if (format == e_unknown || format == e_png8 || format == e_tiff8)
    Common::Throw(std::string(name.View()).c_str(), 0, "PDFDraw", "Export",
                  "The specified file format is not supported.");
  WriteImage(page, out, format, wanted);
  out.FlushAll();
  return !IsCancelled();
}

bool PDFDraw::Export(Page page, const UString& path, StringRef format, const Obj* hints) {
  const ExportHints wanted(hints);
  if ((wanted.tile_width || wanted.tile_height) &&
      ExportTiles(page, path, format, {wanted.tile_width, wanted.tile_height}, hints))
    return !IsCancelled();
  Filters::StdFile file(path, Filters::StdFile::e_write_mode);
  Filters::FilterWriter out(file);
  return ExportStream(page, out, format, hints);
}

// "page.png" becomes "page_0_0.png" and so on, by row and column. False when the page fits into one tile.
bool PDFDraw::ExportTiles(Page page, const UString& path, StringRef format, TileSize tile, const Obj* hints) {
  CalcDevMtx(page);
  const TileSize all{m_width, m_height};
  if (!tile.width) tile.width = all.width;
  if (!tile.height) tile.height = all.height;
  if (all.width <= tile.width && all.height <= tile.height) return false;
  const uint32_t columns = (all.width - 1) / tile.width + 1, rows = (all.height - 1) / tile.height + 1;
  const int digits = static_cast<int>(std::to_string(std::max(columns, rows)).size());
  const std::string whole = path.ConvertToUtf8();
  const auto [stem, extension] = SplitFileExtension(whole);

  struct TileReset {
    PDFDraw& draw;
    ~TileReset() {
      draw.m_tile.reset();
      draw.m_tile_x = draw.m_tile_y = 0;
    }
  } const reset{*this};
  for (uint32_t row = 0; row < rows; ++row) {
    for (uint32_t column = 0; column < columns && !IsCancelled(); ++column) {
      m_tile_x = column * tile.width;
      m_tile_y = row * tile.height;
      m_tile = TileSize{std::min(tile.width, all.width - m_tile_x), std::min(tile.height, all.height - m_tile_y)};
      char place[32];
      std::snprintf(place, sizeof place, "_%0*u_%0*u", digits, row, digits, column);
      const std::string name = std::string(stem.View()) + place + std::string(extension.View());
      Filters::StdFile file(UString(StringRef(name)), Filters::StdFile::e_write_mode);
      Filters::FilterWriter out(file);
      ExportStream(page, out, format, hints);
    }
  }
  return true;
}

}  // namespace qox::PDF

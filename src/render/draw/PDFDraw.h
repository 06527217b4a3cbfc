// Turns a page into pixels of a chosen size and format, and into image files.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/text/UString.h"
#include "pdf/doc/Page.h"
#include "render/draw/PDFRasterizer.h"
#include "render/pixel/PixelFormat.h"

namespace qox::Filters {
class FilterWriter;
}

namespace qox::PDF {

struct ExportHints;

class PDFDraw {
public:
  using enum PixelFormat;
  enum FileFormat : uint32_t { e_png8, e_png, e_jpeg, e_tiff8, e_tiff, e_bmp, e_raw, e_unknown };

  explicit PDFDraw(double dpi = 92) : m_dpi(dpi) { m_rasterizer.KeepContent(false); }  // most pages are exported once
  PDFRasterizer& GetRasterizer() noexcept { return m_rasterizer; }

  void SetDPI(double dpi);
  // A width or height of 0 follows from the other one. `adopt_computed_size` makes the picture as small as the page
  // fits, instead of centring it.
  void SetImageSize(int width, int height, bool keep_aspect_ratio = true, bool adopt_computed_size = false);
  void SetPageBox(PageBox box) noexcept { m_box = box; }
  void SetClipRect(const Rect& clip) { m_clip = clip; }
  void SetFlipYAxis(bool flip) noexcept { m_flip = flip; }
  void SetRotate(PageRotate rotation) noexcept { m_rotation = rotation; }
  void SetPageTransparent(bool transparent) noexcept { m_transparent = transparent; }
  void SetDefaultPageColor(uint8_t r, uint8_t g, uint8_t b) noexcept { m_page_color = {r, g, b}; }
  void SetCancelFlag(PDFRasterizer::CancelFlag cancel) noexcept { m_cancel = cancel; }

  // The pixels are the drawer's, valid until its next render.
  struct Bitmap {
    const uint8_t* data;
    uint32_t width, height, stride;
    double dpi;  // that was drawn with
  };
  // Without `opaque`, a transparent page leaves its background out.
  Bitmap GetBitmap(Page page, uint32_t format, bool demultiply, bool opaque);

  // One plane for each ink, as large as the bitmap would be.
  std::vector<Separation> GetSeparations(Page page);

  // Pixels from the page's space, and the size of the picture.
  Matrix2D CalcDevMtx(Page page);
  uint32_t GetWidth() const noexcept { return m_width; }
  uint32_t GetHeight() const noexcept { return m_height; }

  // False when it was cancelled. The hints may be null: see the C interface.
  bool Export(Page page, const UString& path, StringRef format, const SDF::Obj* hints);
  bool ExportStream(Page page, Filters::FilterWriter& out, StringRef format, const SDF::Obj* hints);
  static FileFormat GetFormatType(StringRef name) noexcept;

private:
  struct TileSize {
    uint32_t width, height;
  };
  struct Size {
    double width, height;
  };
  Rect GetPageRect(Page page) const;
  Rect GetDrawRect(Page page) const;
  Size GetDrawSize(Page page) const;  // in points, turned as it is drawn
  Matrix2D CalcBaseMatrix(Page page) const;
  Matrix2D CalcDevMtxFromDPI(Page page);
  Matrix2D CalcDevMtxFromImageSize(Page page);
  void MoveToClip(Page page, Matrix2D& matrix) const;
  void CheckSize(int components) const;  // raises when the picture is too large
  std::array<uint8_t, 5> GetPaper(int components, bool opaque) const;

  // Gives what is written to, once there is something to write.
  using OpenOutput = std::function<Filters::FilterWriter&()>;
  bool ExportTo(Page page, const OpenOutput& open, StringRef format, const ExportHints& hints);
  bool ExportFile(Page page, const UString& path, StringRef format, const ExportHints& hints);
  bool ExportTiles(Page page, const UString& path, StringRef format, const ExportHints& hints);
  bool ExportSeparations(Page page, const OpenOutput& open);
  bool ExportSeparationFiles(Page page, const UString& path, StringRef format, const ExportHints& hints);
  bool IsCancelled() const noexcept { return m_cancel && *m_cancel; }

  PDFRasterizer m_rasterizer;
  double m_dpi;
  std::optional<TileSize> m_requested;  // 0 for a side that follows from the other
  bool m_keep_aspect_ratio = true, m_adopt_computed_size = false;
  bool m_flip = true, m_transparent = false;
  PageBox m_box = PageBox::crop;
  PageRotate m_rotation = PageRotate::none;
  std::optional<Rect> m_clip;  // in the page's space
  std::array<uint8_t, 3> m_page_color{255, 255, 255};
  PDFRasterizer::CancelFlag m_cancel = nullptr;

  // Of the last render
  uint32_t m_width = 0, m_height = 0;

  // The part of the picture that is drawn now, when it is written in tiles
  uint32_t m_tile_x = 0, m_tile_y = 0;
  std::optional<TileSize> m_tile;
};

}  // namespace qox::PDF

// Draws pages into bitmaps of the caller.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <shared_mutex>

#include "os/Files.h"
#include "pdf/content/ElementReaderImpl.h"
#include "pdf/doc/Page.h"
#include "render/page/RenderPage.h"
#include "render/pixel/ColorPostProcess.h"
#include "render/pixel/Separations.h"

namespace qox::PDF {

class ChunkRenderer;
class PDFDoc;

// Of a larger picture, which is drawn part by part: where the part begins, and how large the whole is. All parts
// together are what the picture would be.
struct PicturePart {
  int32_t x = 0, y = 0, width = 0, height = 0;  // a size of 0: there is no more than the part
};

// Pixels of 8 bits a component: blue, green, red and alpha, or the four inks and alpha.
struct BitmapTarget {
  uint8_t* data;
  int32_t width, height;
  ptrdiff_t stride;  // 0: rows without gaps, to a multiple of 4; negative: the last row comes first
  int32_t components;
  bool demultiply = false;  // colours that are not weighted by their opacity
  PicturePart part = {};    // then the matrix of the page leads to the whole picture
};

// An annotation alone: blue, green, red and alpha, rows without gaps
struct AnnotBitmap {
  std::vector<uint8_t> pixels;
  int32_t width, height;
};

// What is drawn of a page, in its own space: the box within the clip, which may be null. All zero: nothing
Rect GetDrawnBox(Page page, const Rect* clip, PageBox shown = PageBox::crop);

class PDFRasterizer {
public:
  using CancelFlag = const std::atomic<bool>*;
  enum Overprint : uint32_t { e_op_off, e_op_on, e_op_pdfx_on };

  struct Options {
    bool draw_annotations = true;
    bool highlight_fields = false;
    bool draw_ui_elements = false;  // such as the triangle of lists, on highlighted fields
    bool print_mode = false;
    PageBox box = PageBox::crop;  // what shows of a page
    double gamma = -1;            // below 0: none
    uint32_t overprint = e_op_pdfx_on;
    double device_scale = 4. / 3;                      // pixels per point for what doesn't zoom with the page
    std::array<uint8_t, 3> page_color{255, 255, 255};  // what translucent colours are mixed with
    ColorPostProcess post_process;
    RenderOptions render;
    ColorPt field_color{0.87, 0.894, 1};     // of highlighted fields
    ColorPt signature_color{0.83, 0.76, 1};  // and of those for signatures
    ColorPt required_border_color{1, 0, 0};  // around fields that must be filled in
    std::shared_ptr<const PDFDoc> comments;  // its annotations show, too, each on the page of the same number
  };

  PDFRasterizer();
  ~PDFRasterizer();
  Options& GetOptions() noexcept { return m_options; }
  const Options& GetOptions() const noexcept { return m_options; }
  // Which layers show, kept by the caller; null: all. Until it is called, it is what each document recommends.
  void SetOCGContext(OCG::Context* context) noexcept;
  // Whether what was read of a page is kept for those who draw it again, as at first: see ContentRecord.h.
  void KeepContent(bool keep) noexcept { m_reader.keeps_content = keep; }
  void SetErrorReportProc(std::function<void(const char* message)> report) { m_report = std::move(report); }
  void HideAnnotation(const SDF::Obj& annot, bool hide);  // any thread may call it
  bool IsHidden(const SDF::Obj& annot) const;
  // Annotations, and which documents they belong to: another document's may come to lie where a hidden one was.
  using HiddenAnnots = std::map<const SDF::Obj*, std::array<uint8_t, 16>>;
  void SetHiddenAnnots(HiddenAnnots annots);  // and no others

  // What can't be drawn is reported and left out; raises when that is the whole page. `device` leads from the page to
  // the pixels; `clip` is in the page's space and may be null.
  void Draw(Page page, const BitmapTarget& target, const Matrix2D& device, const Rect* clip,
            CancelFlag cancel = nullptr);
  void Rasterize(Page page, const BitmapTarget& target, const Matrix2D& device, const Rect* clip,
                 CancelFlag cancel = nullptr);  // the same, but this is reported, too
  // Any thread may call it while a page is drawn: what is done of it shows in its picture.
  void UpdateBuffer();
  std::vector<Separation> RasterizeSeparations(Page page, int32_t width, int32_t height, const Matrix2D& device,
                                               const Rect* clip, CancelFlag cancel = nullptr);
  // As large as the annotation's rectangle; none when nothing of it shows. `device` is for a page whose corner is that
  // of the annotation.
  std::optional<AnnotBitmap> RasterizeAnnot(SDF::Obj& annot, Page page, const Matrix2D& device, bool demultiply);

private:
  friend class AnnotPainter;
  friend class ChunkRenderer;
  friend class PageDrawing;

  // One page at a time: an error report, or another thread, may ask for the next one too early.
  class Use {
  public:
    explicit Use(PDFRasterizer& rasterizer);
    Use(const Use&) = delete;
    ~Use() { m_rasterizer.m_is_used = false; }

  private:
    PDFRasterizer& m_rasterizer;
  };

  void Report(const char* message) const {
    if (m_report) m_report(message);
  }
  void LetOthersUpdate() const;
  void UseDocument(SDF::Document& doc);
  RenderPage& PrepareRenderer(CancelFlag cancel);  // with the options, and without spot inks

  Options m_options;
  std::function<void(const char*)> m_report;
  OCG::Context* m_layers = nullptr;
  bool m_chooses_layers = true;
  std::unique_ptr<OCG::Context> m_own_layers;
  std::array<uint8_t, 16> m_last_document{};
  mutable std::shared_mutex m_hidden_lock;
  HiddenAnnots m_hidden;

  // What is being drawn. The lock is held for each step of it; an error report may come back for it.
  std::recursive_mutex m_output_lock;
  ChunkRenderer* m_current = nullptr;
  std::atomic<int> m_updates{0};  // that wait for the lock or have it

  std::atomic<bool> m_is_used{false};
  ElementReaderImpl m_reader;
  RenderPage m_page;
  os::Mapping m_spare_bytes;  // of the page before, for the pixels of the next
};

}  // namespace qox::PDF

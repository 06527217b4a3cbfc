/*
 * Rasterizes one page step by step into a buffer taken over from the rasterizer and handed back at
 * destruction. The constructor settles the page, its box and the pixel layout, clears the buffer
 * and starts the reader and the renderer. RenderNext() then advances until the content ends, and
 * its last call draws the annotations on top. GetTransferOptions() passes on a pointer to the inks
 * gathered on the way, so its result must not outlive the drawing.
 */
#include "render/draw/PageDrawing.h"

#include "base/core/Exception.h"
#include "pdf/annot/XFANotice.h"
#include "pdf/content/FormXObj.h"
#include "pdf/doc/PDFDocInfo.h"
#include "render/draw/AnnotPainter.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

PageDrawing::PageDrawing(PDFRasterizer& rasterizer, Page page, int32_t width, int32_t height, const Matrix2D& device,
                         const Rect* clip, PDFRasterizer::CancelFlag cancel, bool has_annotations,
                         const PicturePart& part)
    : m_rasterizer(rasterizer),
      m_use(rasterizer),
      m_page(ReplaceUnreadable(page)),
      m_device(device),
      m_box(GetDrawnBox(page, clip, rasterizer.m_options.box)),
      m_cancel(cancel),
      m_has_annotations(has_annotations && rasterizer.m_options.draw_annotations),
      m_painted(height, part.y),
      m_bytes(std::move(rasterizer.m_spare_bytes)) {
  const bool overprints = SimulatesOverprint();
  m_pixels.width = width;
  m_pixels.height = height;
  m_pixels.x = part.x;
  m_pixels.y = part.y;
  m_pixels.painted = &m_painted;
  if (part.width > 0 && part.height > 0) m_pixels.picture = {0, 0, part.width - 1, part.height - 1};
  m_pixels.components = overprints ? 4 : static_cast<int>(FormXObj(*m_page.GetSDFObj()).GetBlendingSpaceKind(4)) - 1;
  m_pixels.stride = ptrdiff_t{width} * m_pixels.PixelSize();
  QOX_REQUIRE(m_pixels.stride <= INT32_MAX, "Requested output dimensions too high.");
  const size_t size = static_cast<size_t>(m_pixels.stride) * static_cast<size_t>(height);
  if (m_bytes.size() < size) {
    // The system clears memory much faster in large pages: the last one may stay empty in parts, but not mostly.
    constexpr size_t kLargePage = 2 << 20;
    // The negation wraps round, so this is what size lacks to the next multiple of 2 MiB. At 3.5
    // MiB 0.5 is missing and the mapping grows to 4 MiB; at 2.5 MiB 1.5 would be missing, and the
    // size stays.
    const size_t rest = -size % kLargePage;
    m_bytes.Release();
    m_bytes = os::Mapping(rest < kLargePage / 2 ? size + rest : size);
  } else {
    std::memset(m_bytes.data(), 0, size);
  }
  m_pixels.first_row = m_bytes.data();
  // With an empty box m_is_reading stays false: RenderNext() ends at once, without annotations,
  // and the pixels stay cleared.
  if (IsEmpty()) return;

  rasterizer.UseDocument(m_page.GetSDFObj()->RequireDoc());
  RenderPage& renderer = rasterizer.PrepareRenderer(cancel);
  renderer.SetChannels(overprints ? &m_inks : nullptr);
  rasterizer.m_reader.Begin(m_page, rasterizer.m_layers);
  m_is_reading = true;
  renderer.Begin(m_pixels, rasterizer.m_reader, device, m_box);
}

PageDrawing::~PageDrawing() {
  if (m_is_reading) m_rasterizer.m_reader.End();
  m_rasterizer.m_spare_bytes = std::move(m_bytes);
}

// Runs in the initializer list and fills m_notice, which must therefore be declared before m_page.
Page PageDrawing::ReplaceUnreadable(Page page) {
  if (!PDFDoc(RefPtr<SDF::Document>(page.GetSDFObj()->GetDoc())).IsXFA()) return page;
  return CreateXFANotice(m_notice.emplace(), page);
}

bool PageDrawing::SimulatesOverprint() const {
  const uint32_t mode = m_rasterizer.m_options.overprint;
  if (mode != PDFRasterizer::e_op_pdfx_on) return mode == PDFRasterizer::e_op_on;
  return PDFDocInfo(m_page.GetSDFObj()->RequireDoc().GetObj(0)).IsPDFX();
}

bool PageDrawing::RenderNext() {
  if (!m_is_reading) return false;
  if (m_rasterizer.m_page.RenderNext()) return true;
  // Cleared first, so that the destructor does not end the reader a second time if the annotations
  // throw.
  m_is_reading = false;
  m_rasterizer.m_reader.End();
  if (m_has_annotations) AnnotPainter(m_rasterizer, m_page, m_pixels, m_device, m_box, m_cancel).DrawAll();
  // Only after the annotations, which may still paint into the inks; the renderer stays behind
  // when m_inks goes.
  m_rasterizer.m_page.SetChannels(nullptr);
  return false;
}

TransferOptions PageDrawing::GetTransferOptions(bool unmultiplies) const {
  TransferOptions options;
  options.unmultiplies = unmultiplies;
  std::copy_n(m_rasterizer.m_options.page_color.data(), 3, options.page_color.data());
  options.inks = &m_inks;
  options.cancel = m_cancel;
  return options;
}

}  // namespace qox::PDF

#include "render/draw/ChunkRenderer.h"

#include <cmath>

#include "base/core/Exception.h"
#include "pdf/content/FormXObj.h"
#include "pdf/doc/PDFDocInfo.h"
#include "render/draw/AnnotPainter.h"
#include "render/pixel/PageTransfer.h"
#include "sdf/doc/DocImpl.h"

namespace qox::PDF {

using SDF::N;

namespace {

PixelTarget MakeTarget(const BitmapTarget& bitmap) {
  QOX_REQUIRE(bitmap.components == 4 || bitmap.components == 5, "The rasterizer supports only BGRA and CMYKA format.");
  QOX_REQUIRE(bitmap.width > 0 && bitmap.height > 0,
              "Both the width and the height of the rasterizer's output image have to be greater than zero.");
  const ptrdiff_t given = bitmap.stride ? std::abs(bitmap.stride) : ptrdiff_t{bitmap.width} * bitmap.components;
  const ptrdiff_t stride = (given + 3) & ~ptrdiff_t{3};
  PixelTarget target{bitmap.data, bitmap.width, bitmap.height, stride, bitmap.components - 1};
  if (bitmap.stride < 0) {
    target.first_row += (bitmap.height - 1) * stride;
    target.stride = -stride;
  }
  return target;
}

}  // namespace

ChunkRenderer::ChunkRenderer(PDFRasterizer& rasterizer, Page page, const BitmapTarget& target, const Matrix2D& device,
                             const Rect* clip, PDFRasterizer::CancelFlag cancel, std::string path)
    : m_rasterizer(rasterizer),
      m_page(page),
      m_picture(MakeTarget(target)),
      m_path(std::move(path)),
      m_demultiply(target.demultiply),
      m_device(device),
      m_box(GetDrawnBox(page, clip)),
      m_cancel(cancel) {
  QOX_REQUIRE(rasterizer.m_options.post_process.mode == ColorPostProcess::e_none || target.components == 4,
              "Rasterizer post process modes only supported for BGRA format");
  if (m_box.x1 != m_box.x2 && m_box.y1 != m_box.y2) Begin();
}

ChunkRenderer::~ChunkRenderer() {
  const std::lock_guard lock(m_rasterizer.m_output_lock);
  if (m_rasterizer.m_current == this) m_rasterizer.m_current = nullptr;
  if (m_is_reading) m_rasterizer.m_reader.End();
}

// PDF/X documents say that they count on it.
bool ChunkRenderer::SimulatesOverprint() const {
  const uint32_t mode = m_rasterizer.m_options.overprint;
  if (mode != PDFRasterizer::e_op_pdfx_on) return mode == PDFRasterizer::e_op_on;
  const PDFDocInfo info(m_page.GetSDFObj()->GetDoc()->GetImpl().GetObj(0));
  const auto says = [&](const char* key) {
    const SDF::Obj* text = info.FindInfoEntry(key);
    return text && text->IsString() && text->Size() > 0;
  };
  return says("GTS_PDFXConformance") || says("GTS_PDFXVersion");
}

void ChunkRenderer::Begin() {
  m_rasterizer.UseDocument(m_page.GetSDFObj()->GetDoc()->GetImpl());
  const bool overprints = SimulatesOverprint();
  m_pixels.width = m_picture.width;
  m_pixels.height = m_picture.height;
  m_pixels.components = overprints ? 4 : static_cast<int>(FormXObj(*m_page.GetSDFObj()).GetBlendingSpaceKind(4)) - 1;
  m_pixels.stride = ptrdiff_t{m_pixels.width} * m_pixels.PixelSize();
  m_bytes = std::move(m_rasterizer.m_spare_bytes);
  m_bytes.assign(static_cast<size_t>(m_pixels.stride) * static_cast<size_t>(m_pixels.height), 0);
  m_pixels.first_row = m_bytes.data();

  RenderPage& renderer = m_rasterizer.PrepareRenderer(m_cancel);
  renderer.SetChannels(overprints ? &m_inks : nullptr);
  m_rasterizer.m_reader.Begin(m_page, m_rasterizer.m_layers);
  m_is_reading = true;
  renderer.Begin(m_pixels, m_rasterizer.m_reader, m_device, m_box);
  m_is_finished = false;
  const std::lock_guard lock(m_rasterizer.m_output_lock);
  m_rasterizer.m_current = this;
}

bool ChunkRenderer::RenderNext() {
  m_rasterizer.LetOthersUpdate();
  const std::lock_guard lock(m_rasterizer.m_output_lock);
  if (m_is_finished) return false;
  if (m_rasterizer.m_page.RenderNext()) return true;
  Finish();
  return false;
}

void ChunkRenderer::Transfer() {
  TransferOptions transfer;
  transfer.unmultiplies = m_demultiply;
  std::copy_n(m_rasterizer.m_options.page_color.data(), 3, transfer.page_color.data());
  transfer.inks = &m_inks;
  transfer.cancel = m_cancel;
  if (!m_path.empty()) return TransferPage(m_pixels, m_path, transfer);
  if (m_rows_before.empty()) {
    TransferPage(m_pixels, m_picture, transfer);
    return;
  }
  // Translucent colours would become more opaque each time. The picture is changed at once, as somebody looks at it.
  std::vector<uint8_t> rows = m_rows_before;
  const size_t row_size = static_cast<size_t>(m_picture.width) * static_cast<size_t>(m_picture.PixelSize());
  PixelTarget copy = m_picture;
  copy.first_row = rows.data();
  copy.stride = static_cast<ptrdiff_t>(row_size);
  TransferPage(m_pixels, copy, transfer);
  if (m_cancel && *m_cancel) return;
  for (int32_t y = 0; y < copy.height; ++y) std::copy_n(copy.Row(y), row_size, m_picture.Row(y));
}

void ChunkRenderer::ShowPart() {
  if (m_is_finished) return;
  if (m_path.empty() && m_rows_before.empty()) {
    const ptrdiff_t row_size = ptrdiff_t{m_picture.width} * m_picture.PixelSize();
    for (int32_t y = 0; y < m_picture.height; ++y)
      m_rows_before.insert(m_rows_before.end(), m_picture.Row(y), m_picture.Row(y) + row_size);
  }
  Transfer();
}

void ChunkRenderer::Finish() {
  m_is_finished = true;
  m_is_reading = false;
  m_rasterizer.m_reader.End();
  const PDFRasterizer::Options& options = m_rasterizer.m_options;
  if (options.draw_annotations && m_path.empty())
    AnnotPainter(m_rasterizer, m_page, m_pixels, m_device, m_box, m_cancel).DrawAll();
  m_rasterizer.m_page.SetChannels(nullptr);
  Transfer();
  m_rasterizer.m_spare_bytes = std::move(m_bytes);

  if (options.post_process.mode == ColorPostProcess::e_none || !m_path.empty()) return;
  const bool is_upwards = m_picture.stride < 0;
  Matrix2D device = m_device;
  if (is_upwards) device = Matrix2D(1, 0, 0, -1, 0, m_picture.height) * device;
  options.post_process.Apply({is_upwards ? m_picture.Row(m_picture.height - 1) : m_picture.first_row, m_picture.width,
                              m_picture.height, static_cast<uint32_t>(std::abs(m_picture.stride)), 4, 8},
                             device, &m_box);
}

}  // namespace qox::PDF

/*
 * Draws a page in steps and puts the result into the caller's bitmap, or into a file when there is
 * a path. RenderNext does one step under the rasterizer's output lock; when no step is left,
 * Finish transfers the pixels and post-processes the bitmap. The constructor registers the object
 * as the rasterizer's current renderer and the destructor removes it, so that ShowPart can be
 * reached between two steps.
 */
#include "render/draw/ChunkRenderer.h"

#include <cmath>

#include "base/core/Exception.h"

namespace qox::PDF {

namespace {

PixelTarget MakeTarget(const BitmapTarget& bitmap) {
  QOX_REQUIRE(bitmap.components == 4 || bitmap.components == 5, "The rasterizer supports only BGRA and CMYKA format.");
  QOX_REQUIRE(bitmap.width > 0 && bitmap.height > 0,
              "Both the width and the height of the rasterizer's output image have to be greater than zero.");
  const ptrdiff_t given = bitmap.stride ? std::abs(bitmap.stride) : ptrdiff_t{bitmap.width} * bitmap.components;
  // A width of 3 with 5 components gives 15 bytes, rounded up to 16.
  const ptrdiff_t stride = (given + 3) & ~ptrdiff_t{3};
  PixelTarget target{bitmap.data, bitmap.width, bitmap.height, stride, bitmap.components - 1};
  // Row 0 is then the last one in memory: with 10 rows of 400 bytes, the first row begins at byte
  // 3600.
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
      m_picture(MakeTarget(target)),
      m_path(std::move(path)),
      m_demultiply(target.demultiply),
      m_device(Matrix2D(1, 0, 0, 1, -target.part.x, -target.part.y) * device),
      m_cancel(cancel),
      m_drawing(rasterizer, page, target.width, target.height, device, clip, cancel, m_path.empty(), target.part),
      m_is_finished(m_drawing.IsEmpty()) {
  rasterizer.m_options.post_process.CheckFormat(target.components);
  const std::lock_guard lock(rasterizer.m_output_lock);
  // An empty page is finished from the start: it is never registered, and RenderNext returns
  // without a transfer, so the bitmap stays untouched.
  if (!m_is_finished) rasterizer.m_current = this;
}

ChunkRenderer::~ChunkRenderer() {
  const std::lock_guard lock(m_rasterizer.m_output_lock);
  if (m_rasterizer.m_current == this) m_rasterizer.m_current = nullptr;
}

bool ChunkRenderer::RenderNext() {
  // This has to come before the lock: waiting while holding it would block the very updates that
  // are waited for.
  m_rasterizer.LetOthersUpdate();
  const std::lock_guard lock(m_rasterizer.m_output_lock);
  if (m_is_finished) return false;
  if (m_drawing.RenderNext()) return true;
  Finish();
  return false;
}

void ChunkRenderer::Transfer() {
  const PixelTarget& page = m_drawing.Pixels();
  const TransferOptions transfer = m_drawing.GetTransferOptions(m_demultiply);
  if (!m_path.empty()) return TransferPage(page, m_path, transfer);
  if (m_rows_before.empty()) {
    TransferPage(page, m_picture, transfer);
    return;
  }
  // Translucent colours would become more opaque each time. The picture is changed at once, as somebody looks at it.
  std::vector<uint8_t> rows = m_rows_before;
  // The saved rows were collected from row 0 on without gaps, so the copy has a positive stride
  // even where the picture's is negative.
  const size_t row_size = static_cast<size_t>(m_picture.width) * static_cast<size_t>(m_picture.PixelSize());
  PixelTarget copy = m_picture;
  copy.first_row = rows.data();
  copy.stride = static_cast<ptrdiff_t>(row_size);
  TransferPage(page, copy, transfer);
  if (m_cancel && *m_cancel) return;
  for (int32_t y = 0; y < copy.height; ++y) std::copy_n(copy.Row(y), row_size, m_picture.Row(y));
}

void ChunkRenderer::ShowPart() {
  if (m_is_finished) return;
  // Saved once, before the first part covers them; later transfers start again from these rows.
  if (m_path.empty() && m_rows_before.empty()) {
    const ptrdiff_t row_size = ptrdiff_t{m_picture.width} * m_picture.PixelSize();
    for (int32_t y = 0; y < m_picture.height; ++y)
      m_rows_before.insert(m_rows_before.end(), m_picture.Row(y), m_picture.Row(y) + row_size);
  }
  Transfer();
}

void ChunkRenderer::Finish() {
  m_is_finished = true;
  Transfer();
  const ColorPostProcess& post_process = m_rasterizer.m_options.post_process;
  if (post_process.mode == ColorPostProcess::e_none || !m_path.empty()) return;
  // Post-processing gets the rows in the order of memory with a positive stride. For an upward
  // picture the matrix is mirrored to match: with a height of 100, y = 10 becomes 90.
  const bool is_upwards = m_picture.stride < 0;
  Matrix2D device = m_device;
  if (is_upwards) device = Matrix2D(1, 0, 0, -1, 0, m_picture.height) * device;
  post_process.Apply({is_upwards ? m_picture.Row(m_picture.height - 1) : m_picture.first_row, m_picture.width,
                      m_picture.height, static_cast<uint32_t>(std::abs(m_picture.stride)), 4, 8},
                     device, &m_drawing.Box());
}

}  // namespace qox::PDF

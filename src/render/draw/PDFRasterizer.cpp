/*
 * Draws pages, their separations and single annotations, reusing one renderer and one content
 * reader. Draw leaves the steps to a ChunkRenderer; separations and annotations are drawn here,
 * after Use has claimed the rasterizer and UseDocument has chosen the layers. While a page is
 * drawn, another thread may call UpdateBuffer: it raises m_updates and takes the output lock, and
 * LetOthersUpdate holds back the next step until that count is zero again.
 */
#include "render/draw/PDFRasterizer.h"

#include <cmath>
#include <stdexcept>

#include "base/core/Exception.h"
#include "pdf/ocg/Context.h"
#include "render/draw/AnnotPainter.h"
#include "render/draw/AnnotPlacement.h"
#include "render/draw/ChunkRenderer.h"
#include "render/pixel/PageTransfer.h"
#include "sdf/doc/Document.h"
#include "sdf/linear/PageGeometry.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;

Rect GetDrawnBox(Page page, const Rect* clip, PageBox shown) {
  Rect box = page.GetBox(shown);
  box.Normalize();
  // A copy, because box receives the result of the intersection.
  const Rect whole = box;
  if (clip) box.IntersectRect(whole, *clip);
  return box;
}

PDFRasterizer::PDFRasterizer() { m_reader.keeps_content = true; }
PDFRasterizer::~PDFRasterizer() = default;

// No Common::Exception: Rasterize would report that.
PDFRasterizer::Use::Use(PDFRasterizer& rasterizer) : m_rasterizer(rasterizer) {
  // The exchange tests and sets in one step, so only one of two threads gets through. When it
  // throws, the destructor doesn't run for this object, and the flag stays set for the page that
  // is still being drawn.
  if (rasterizer.m_is_used.exchange(true)) throw std::logic_error("This drawer is still at work on another page.");
}

void PDFRasterizer::SetOCGContext(OCG::Context* context) noexcept {
  m_layers = context;
  // From now on UseDocument leaves m_layers alone, even if the context is null.
  m_chooses_layers = false;
  m_own_layers.reset();
}

void PDFRasterizer::SetHiddenAnnots(HiddenAnnots annots) {
  const std::lock_guard lock(m_hidden_lock);
  m_hidden = std::move(annots);
}

void PDFRasterizer::HideAnnotation(const SDF::Obj& annot, bool hide) {
  // Without a document there is no UUID to store, and IsHidden would not match it either.
  if (!annot.GetDoc()) return;
  const std::lock_guard lock(m_hidden_lock);
  if (hide) {
    m_hidden[&annot] = annot.RequireDoc().GetUUID();
  } else {
    m_hidden.erase(&annot);
  }
}

bool PDFRasterizer::IsHidden(const SDF::Obj& annot) const {
  const std::shared_lock lock(m_hidden_lock);
  const auto found = m_hidden.find(&annot);
  return found != m_hidden.end() && annot.GetDoc() && annot.GetDoc()->GetUUID() == found->second;
}

void PDFRasterizer::UseDocument(SDF::Document& doc) {
  // Built anew on each call, so a changed print_mode takes effect. Without a default configuration
  // m_layers becomes null and all layers show.
  if (m_chooses_layers) {
    m_own_layers.reset();
    const SDF::Obj* properties = SDF::FindDict(doc.GetRoot(), N::OCProperties);
    if (SDF::Obj* config = SDF::FindDict(properties, N::D)) {
      m_own_layers = std::make_unique<OCG::Context>(OCG::Config(config));
      m_own_layers->HideUnwanted(m_options.print_mode ? OCG::Context::e_print : OCG::Context::e_view);
    }
    m_layers = m_own_layers.get();
  }
  // Pages of the same document go on using what the renderer holds; it is released when the UUID
  // changes.
  if (doc.GetUUID() == m_last_document) return;
  m_last_document = doc.GetUUID();
  m_page.ReleaseMemory();
}

RenderPage& PDFRasterizer::PrepareRenderer(CancelFlag cancel) {
  m_page.Options() = m_options.render;
  // A negative gamma leaves the one from the render options in place.
  if (m_options.gamma >= 0) m_page.Options().gamma = m_options.gamma;
  m_page.SetErrorReport([this](const char* message) { Report(message); });
  m_page.SetCancel(cancel);
  // The renderer is reused, so the channels of earlier separations must go. RasterizeSeparations
  // sets its own after this call; the other way round they would be lost.
  m_page.SetChannels(nullptr);
  return m_page;
}

void PDFRasterizer::Draw(Page page, const BitmapTarget& target, const Matrix2D& device, const Rect* clip,
                         CancelFlag cancel) {
  ChunkRenderer renderer(*this, page, target, device, clip, cancel);
  while (renderer.RenderNext()) {
  }
}

void PDFRasterizer::Rasterize(Page page, const BitmapTarget& target, const Matrix2D& device, const Rect* clip,
                              CancelFlag cancel) {
  try {
    // Other exceptions, such as the std::logic_error from Use, pass through to the caller.
    Draw(page, target, device, clip, cancel);
  } catch (const Common::Exception& error) {
    Report(error.what());
  }
}

void PDFRasterizer::UpdateBuffer() {
  // The count rises before the lock is requested, which makes the drawing thread pause. On return
  // the lock is released first, as locals are destroyed in reverse order, and only then does the
  // count fall and wake the waiting thread.
  struct Waiting {
    std::atomic<int>& count;
    explicit Waiting(std::atomic<int>& updates) : count(updates) { ++count; }
    ~Waiting() {
      --count;
      count.notify_all();
    }
  } const waiting(m_updates);
  const std::lock_guard lock(m_output_lock);
  if (m_current) m_current->ShowPart();
}

// Steps of drawing follow each other so fast that nobody else would ever get the lock.
void PDFRasterizer::LetOthersUpdate() const {
  while (const int count = m_updates) m_updates.wait(count);
}

std::vector<Separation> PDFRasterizer::RasterizeSeparations(Page page, int32_t width, int32_t height,
                                                            const Matrix2D& device, const Rect* clip,
                                                            CancelFlag cancel) {
  QOX_REQUIRE(width > 0 && height > 0,
              "Both the width and the height of the rasterizer's output image have to be greater than zero.");
  // Held until the function returns, as the lambdas draw with the shared renderer and reader.
  const Use use(*this);
  UseDocument(page.GetSDFObj()->RequireDoc());
  const Rect box = GetDrawnBox(page, clip, m_options.box);
  const auto draw_page = [&](const PixelTarget& target, SeparationChannels& channels) {
    RenderPage& renderer = PrepareRenderer(cancel);
    renderer.SetChannels(&channels);
    const auto content = m_reader.ScopedBegin(page, m_layers);
    renderer.Render(target, m_reader, device, box);
  };
  const auto draw_annotations = [&](const PixelTarget& target) {
    if (m_options.draw_annotations) AnnotPainter(*this, page, target, device, box, cancel).DrawAll();
  };
  return PDF::RasterizeSeparations(width, height, draw_page, draw_annotations);
}

std::optional<AnnotBitmap> PDFRasterizer::RasterizeAnnot(SDF::Obj& annot, Page page, const Matrix2D& device,
                                                         bool demultiply) {
  QOX_REQUIRE(annot.IsDict() && !annot.IsFree(), "Operation on invalid object");
  const Rect rect = Annot(&annot).GetRect(), box = GetDrawnBox(page, nullptr, m_options.box);
  Rect common;
  if (!common.IntersectRect(rect, box)) return std::nullopt;
  Matrix2D to_pixels = device * SDF::MakePageMatrix(rect, static_cast<int>(page.GetRotation()), true);
  const Rect area = BoxOf(ToQuad(rect, to_pixels));
  // Shifts by whole pixels only, so the position within a pixel is kept: an area from 10.3 to 20.6
  // becomes 0.3 to 10.6, and its width is 21 - 10 = 11.
  to_pixels.Translate(-std::floor(area.x1), -std::floor(area.y1));
  const double width = std::ceil(area.x2) - std::floor(area.x1), height = std::ceil(area.y2) - std::floor(area.y1);
  // Checked as doubles, before the casts. With both sides at least 1, neither can then exceed
  // 2^30, so they fit int32_t.
  QOX_REQUIRE(width * height * 4 <= UINT32_MAX, "Requested output dimensions too high.");
  if (width == 0 || height == 0) return std::nullopt;

  AnnotBitmap bitmap{{}, static_cast<int32_t>(width), static_cast<int32_t>(height)};
  // The new bytes are zero, so the annotation is drawn onto full transparency.
  bitmap.pixels.resize(static_cast<size_t>(bitmap.width) * static_cast<size_t>(bitmap.height) * 4);
  const PixelTarget target{bitmap.pixels.data(), bitmap.width, bitmap.height, ptrdiff_t{bitmap.width} * 4, 3};
  const Use use(*this);
  UseDocument(page.GetSDFObj()->RequireDoc());
  if (!AnnotPainter(*this, page, target, to_pixels, box, nullptr).Draw(Annot(&annot))) return std::nullopt;
  if (demultiply) Unpremultiply(target);
  return bitmap;
}

}  // namespace qox::PDF

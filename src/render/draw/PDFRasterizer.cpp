#include "render/draw/PDFRasterizer.h"

#include <mutex>

#include "base/core/Exception.h"
#include "pdf/ocg/Context.h"
#include "render/draw/ChunkRenderer.h"
#include "sdf/doc/DocImpl.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;

PDFRasterizer::PDFRasterizer() = default;
PDFRasterizer::~PDFRasterizer() = default;

void PDFRasterizer::SetOCGContext(OCG::Context* context) noexcept {
  m_layers = context;
  m_chooses_layers = false;
  m_own_layers.reset();
}

void PDFRasterizer::HideAnnotation(const SDF::Obj* annot, bool hide) {
  const std::lock_guard lock(m_hidden_lock);
  if (hide) {
    m_hidden.insert(annot);
  } else {
    m_hidden.erase(annot);
  }
}

bool PDFRasterizer::IsHidden(const SDF::Obj* annot) const {
  const std::shared_lock lock(m_hidden_lock);
  return m_hidden.contains(annot);
}

void PDFRasterizer::UseDocument(SDF::DocImpl& doc) {
  if (m_chooses_layers) {
    m_own_layers.reset();
    const SDF::Obj* properties = SDF::FindDict(doc.GetRoot(), N::OCProperties);
    if (SDF::Obj* config = SDF::FindDict(properties, N::D))
      m_own_layers = std::make_unique<OCG::Context>(OCG::Config(config));
    m_layers = m_own_layers.get();
  }
  if (doc.GetUUID() == m_last_document) return;
  m_last_document = doc.GetUUID();
  m_page.ReleaseMemory();
}

void PDFRasterizer::Rasterize(Page page, const BitmapTarget& target, const Matrix2D& device, const Rect* clip,
                              CancelFlag cancel) {
  try {
    ChunkRenderer renderer(*this, page, target, device, clip, cancel);
    while (renderer.RenderNext()) {
    }
  } catch (const Common::Exception& error) {
    Report(error.what());
  }
}

}  // namespace qox::PDF

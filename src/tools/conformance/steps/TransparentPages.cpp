/*
 * Finds the pages that use transparency and has a PageFlattener turn them into pictures, for
 * conversions to part 1 that ask for it. Looks of annotations are drawn into the page first, then
 * its content is walked until TransparencyTest has met a transparent element. The same test is
 * open to other steps, and it remembers which soft masks it has read.
 */
#include "tools/conformance/steps/TransparentPages.h"

#include <algorithm>

#include "forms/pages/Flatten.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/image/Image.h"
#include "sdf/objects/Lookup.h"
#include "tools/content/ContentWalk.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::N;
using SDF::Obj;

// Such a mask loses nothing as a stencil: it is black and white, but for a few dots at the edges.
bool IsNearlyStencil(const Image& mask) {
  // Values from 31 to 224 count as grey; 0 to 30 pass as black and 225 to 255 as white.
  constexpr int kDarkest = 31, kLightest = 224;
  constexpr size_t kFew = 10, kLargest = size_t(1) << 31;
  if (mask.GetBitsPerComponent() == 1) return true;
  if (mask.GetBitsPerComponent() != 8) return false;
  const std::vector<unsigned char> samples = Filters::ReadAll(*mask.GetImageData(), kLargest);
  const auto width = static_cast<size_t>(std::max(mask.GetImageWidth(), 1));
  std::vector<size_t> columns(width);
  // Ends with the last complete row, so data that breaks off early is never read past its end.
  for (size_t row = 0; row + width <= samples.size(); row += width) {
    size_t in_row = 0;
    for (size_t x = 0; x < width; ++x) {
      const unsigned char value = samples[row + x];
      if (value < kDarkest || value > kLightest) continue;
      // Ten grey dots in a row or a column are still an edge; the eleventh makes the mask a soft
      // one.
      if (++in_row > kFew || ++columns[x] > kFew) return false;
    }
  }
  return true;
}

bool HasTransparency(const std::function<void(ContentWalk&)>& add) {
  bool is_found = false;
  TransparencyTest test;
  // The walk goes on to its end, but after the first hit the test is no longer asked.
  ContentWalk walk([&](const Element& element) { is_found = is_found || test.IsTransparent(element); });
  add(walk);
  return is_found;
}

// What is drawn for annotations becomes part of the page first, so that it lies over the right things.
bool TakeTransparentAnnotations(const Page& page) {
  Obj* const annotations = page.GetAnnots();
  bool is_found = false;
  // From back to front, so that removing an annotation doesn't shift those still to come.
  for (size_t i = annotations && annotations->IsArray() ? annotations->Size() : 0; i-- > 0;) {
    if (i >= annotations->Size()) continue;  // a pop-up has gone with its note
    const Annot annot(annotations->GetAt(i));
    Obj* const look = annot.IsValid() ? annot.FindAppearance() : nullptr;
    if (!look || !HasTransparency([&](ContentWalk& walk) { walk.AddForm(*look); })) continue;
    // A hidden one must not show up in the page. It is dropped and doesn't count as drawn.
    if (annot.GetFlag(Annot::e_hidden)) {
      annotations->EraseAt(i);
    } else {
      Flatten(annot, page);
      is_found = true;
    }
  }
  return is_found;
}

}  // namespace

bool TransparencyTest::IsTransparent(const Element& element) {
  if (!IsPaintingElement(element)) return false;
  const GState& state = element.GetGState();
  if (state.GetSoftMask() || state.GetBlendMode() > BlendMode::normal || state.GetFillOpacity() != 1 ||
      state.GetStrokeOpacity() != 1)
    return true;
  Obj* const mask = element.GetType() == Element::e_image ? Image(element.GetXObject()).GetSoftMask() : nullptr;
  if (!mask) return false;
  // Masks are known by their address, so one used many times is read once. The test must not
  // outlive the document.
  const auto [stencil, is_new] = m_stencils.try_emplace(mask->GetDirect());
  if (is_new) stencil->second = IsNearlyStencil(Image(mask));
  return !stencil->second;
}

FlattenSettings GetPictureSettings(const ConformanceRun& run) {
  return {.resolution = static_cast<double>(run.settings.dpi), .is_jpeg = true, .jpeg_quality = 85};
}

std::unique_ptr<OCG::Context> FindShownLayers(const PDFDoc& doc) {
  Obj* const config = doc.HasOC() ? doc.GetOCGConfig() : nullptr;
  return config ? std::make_unique<OCG::Context>(OCG::Config(config)) : nullptr;
}

void FlattenTransparentPages(ConformanceRun& run) {
  if (!run.Converts() || !run.IsPart1() || !run.settings.flattens) return;
  // The flattener gets a plain pointer, so the layers are declared first and freed last.
  const std::unique_ptr<OCG::Context> layers = FindShownLayers(run.doc);
  PageFlattener flattener(GetPictureSettings(run), layers.get());
  for (PageIterator at = run.doc.GetPageIterator(1); !at.AtEnd(); ++at) {
    const Page page = at.Current();
    run.Try(Finding::corrupt_content, page.GetSDFObj(), [&] {
      // A page that has just taken in a transparent look needs no walk.
      const bool has_drawn = TakeTransparentAnnotations(page);
      if (has_drawn || HasTransparency([&](ContentWalk& walk) { walk.AddPage(page); })) flattener.Flatten(page);
    });
  }
}

}  // namespace qox::PDF::PDFA

/*
 * Each page is handled in three passes: a walk reports what is transparent, a rendering through
 * PaintWatch finds out how each such element looks, and a rewriting puts opaque elements in their
 * place. The passes see different Element objects, so the key from Identify() connects a look with
 * its element. If the watch finds a page too hard, its looks are dropped and the whole page is
 * flattened.
 */
#include "tools/conformance/steps/OpaqueLooks.h"

#include <cmath>
#include <set>

#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ShadowElement.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/image/Image.h"
#include "sdf/objects/Lookup.h"
#include "tools/conformance/content/ContentRewriting.h"
#include "tools/conformance/steps/PaintWatch.h"
#include "tools/content/ContentWalk.h"
#include "tools/content/PagePicture.h"
#include "tools/content/Rewrite.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::N;
using SDF::Obj;

// Keeps a reference to the looks of the watch, so it must not outlive that watch.
class LookJudge final : public ContentJudge {
public:
  explicit LookJudge(const std::map<std::string, OpaqueLook>& looks) : m_looks(looks) {}

  bool IsTouched(const Element& element) override {
    return element.GetType() == Element::e_form || (IsPaintingElement(element) && m_looks.contains(Identify(element)));
  }

  Fate Decide(Element& element, ElementWriter& out) override {
    // The key contains the opacities, so it has to be taken before MakeOpaque() changes the state.
    const auto found = m_looks.find(Identify(element));
    if (found == m_looks.end()) return Fate::keep;  // a form
    ShadowElement opaque(element);
    MakeOpaque(opaque.GetGState());
    const OpaqueLook& look = found->second;
    look.picture ? WritePicture(opaque, look, out) : WriteColored(opaque, look.color, out);
    return Fate::replace;
  }

private:
  static void WriteColored(Element& element, const ColorPt& color, ElementWriter& out) {
    GState& state = element.GetGState();
    // (0.5, 0.5, 0.5) gives 0 and is written as gray, (0.5, 0.5, 0.51) gives 0.01 and stays RGB.
    const bool is_gray = std::abs(color[0] - color[1]) + std::abs(color[1] - color[2]) < 0.001;
    const ColorSpace space = is_gray ? ColorSpace::CreateDeviceGray() : ColorSpace::CreateDeviceRGB();
    // A look has one colour, and it is set for fill and stroke alike, so it holds whichever of the
    // two the element uses.
    state.SetFillColorSpace(space);
    state.SetFillColor(color);
    state.SetStrokeColorSpace(space);
    state.SetStrokeColor(color);
    if (element.GetType() != Element::e_text) return out.WriteElement(element);
    // WriteGlyphs() takes a flag for each character, so they have to be counted first.
    size_t count = 0;
    for (CharIterator c = element.GetCharIterator(); c != element.GetCharIteratorEnd(); c.Next()) ++count;
    WriteGlyphs(element, std::vector<bool>(count, true), out);
  }

  static void WritePicture(Element& element, const OpaqueLook& look, ElementWriter& out) {
    // The picture replaces only the paint. A path that also clips is still written, without fill
    // and stroke, because later elements depend on the clip; otherwise the changes of the graphics
    // state are written.
    if (element.IsClippingPath()) {
      element.SetPathFill(false);
      element.SetPathStroke(false);
      out.WriteElement(element);
    } else {
      out.WriteGStateChanges(element);
    }
    ElementBuilder builder;
    // The place is given in the space of the page, but the CTM of the element is in effect here.
    // Its inverse cancels it.
    out.WritePlacedElement(builder.CreateImage(*look.picture, element.GetCTM().Inverse() * look.place));
  }

  const std::map<std::string, OpaqueLook>& m_looks;
};

// One maker serves all pages, so that a picture made for one page can be used again on another.
class LookMaker {
public:
  explicit LookMaker(ConformanceRun& run)
      : m_run(run), m_pictures(run.doc.GetDocument()), m_layers(FindShownLayers(run.doc)) {
    m_renderer.Options().path_hinting = false;  // pictures would move a little
  }

  void Change(const Page& page) {
    if (!FindTransparency(page)) return;
    // An A4 page at 300 dpi has about 8.7 million pixels, well below this limit.
    constexpr double kMostPixels = 3e7;
    const PageCanvas canvas(page, m_run.settings.dpi, kMostPixels);
    PaintWatch watch(canvas.target, canvas.to_pixels, m_test, m_pictures);
    {
      // The renderer draws to the canvas and takes its elements from the watch, which compares the
      // canvas before and after them. Both must therefore use the same target and the same matrix.
      const IPDFElementReader::Scope content = watch.ScopedBegin(page, m_layers.get());
      m_renderer.Render(canvas.target, watch, canvas.to_pixels, canvas.box);
    }
    // A watch that gave up has looks for only some of the elements, so none of them are used.
    if (watch.is_hard) return PageFlattener(GetPictureSettings(m_run), m_layers.get()).Flatten(page);
    if (watch.looks.empty()) return;
    LookJudge judge(watch.looks);
    RewritePage(page, judge);
  }

private:
  // Reports it: the checks that follow won't see it any more. Groups that aren't transparent as a whole go at once, so
  // that what is in them mixes with the page.
  bool FindTransparency(const Page& page) {
    bool is_found = false;
    // A set, because a form can be drawn many times but is to be reported and changed once.
    std::set<Obj*> groups;
    ContentWalk walk([&](const Element& element) {
      const bool is_transparent = m_test.IsTransparent(element);
      if (element.GetType() == Element::e_form && IsGroup(element) && !is_transparent)
        groups.insert(element.GetXObject());
      if (!is_transparent) return;
      is_found = true;
      Report(element, *page.GetSDFObj());
    });
    walk.AddPage(page);
    if (!is_found) return false;
    // Only after the walk, and only on pages with transparency. It must come before the rendering,
    // so that the looks are taken from the content that is rewritten later.
    for (Obj* const form : groups) {
      m_run.Report(Finding::transparency_group, form);
      form->Erase(N::Group);
    }
    return true;
  }

  // One element can give several findings, such as a blend mode together with an opacity.
  void Report(const Element& element, const Obj& page) {
    const GState& state = element.GetGState();
    if (state.GetSoftMask()) m_run.Report(Finding::soft_mask, state.GetSoftMask()->GetSDFObj());
    if (state.GetBlendMode() > BlendMode::normal) m_run.Report(Finding::blend_mode, &page);
    if (state.GetFillOpacity() != 1) m_run.Report(Finding::fill_opacity, &page);
    if (state.GetStrokeOpacity() != 1) m_run.Report(Finding::stroke_opacity, &page);
    Obj* const image = element.GetType() == Element::e_image ? element.GetXObject() : nullptr;
    if (image && Image(image).GetSoftMask()) m_run.Report(Finding::image_soft_mask, image);
  }

  ConformanceRun& m_run;
  TransparencyTest m_test;
  LookPictures m_pictures;
  RenderPage m_renderer;
  std::unique_ptr<OCG::Context> m_layers;
};

}  // namespace

void MakeLooksOpaque(ConformanceRun& run) {
  if (!run.Converts() || !run.IsPart1() || run.settings.flattens) return;
  LookMaker maker(run);
  for (PageIterator at = run.doc.GetPageIterator(1); !at.AtEnd(); ++at) {
    const Page page = at.Current();
    // Damage on one page is reported for that page, and the next ones are still handled.
    run.Try(Finding::corrupt_content, page.GetSDFObj(), [&] { maker.Change(page); });
  }
}

}  // namespace qox::PDF::PDFA

/*
 * Numbers the colours of a document by their position in a list. The first use walks the pages for
 * the colours of text; later ones are appended, so a number once given stays valid. Each public
 * method calls Read before it touches the list, and Keep refuses colours that are already known.
 */
#include "editor/commands/Swatches.h"

#include <algorithm>
#include <cmath>

#include "pdf/content/Element.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"
#include "tools/content/ContentWalk.h"

namespace qox::PDF::Editor {
namespace {

// Limits the time for long documents; colours that occur only on later pages get a number when
// they are added.
constexpr uint32_t kMostPages = 100;

// Cheap checks come first. Parts may differ by less than 0.0005, so 0.5 and 0.5001 are one colour.
bool IsSame(const Swatch& a, const Swatch& b) {
  if (a.space.GetType() != b.space.GetType() || a.space.GetComponentNum() != b.space.GetComponentNum()) return false;
  constexpr double kTolerance = 0.0005;
  for (int i = 0; i < a.space.GetComponentNum(); ++i)
    if (std::fabs(a.color[i] - b.color[i]) >= kTolerance) return false;
  const SDF::Obj *const first = a.space.GetSDFObj(), *const second = b.space.GetSDFObj();
  SDF::EqualityOptions options;
  // Comparing by value is needed because Keep stores clones, which are never the same object as
  // the one on a page.
  return first == second || first->GetDirect() == second->GetDirect() || first->IsEqualValue(second, false, options);
}

bool IsDark(const Swatch& swatch) {
  ColorPt rgb;
  swatch.space.Convert2RGB(swatch.color, rgb);
  return rgb[0] < 0.01 && rgb[1] < 0.01 && rgb[2] < 0.01;
}

}  // namespace

void Swatches::Read() {
  // The two device colours added at the end leave the list filled even for a document without
  // text, so the pages are walked once.
  if (!m_swatches.empty()) return;
  const auto add = [this](const ColorSpace& space, const ColorPt& color) {
    if (space && space.GetType() != ColorSpace::e_pattern) Keep({space, color});
  };
  ContentWalk walk([&](const Element& element) {
    if (element.GetType() != Element::e_text) return;
    const GState& state = element.GetGState();
    // The mask removes the clipping of modes 4 to 7: 5 becomes 1, a stroke. 3 is invisible text
    // and adds nothing.
    const uint32_t mode = state.GetTextRenderMode() & 3;  // 0 fills, 1 strokes, 2 does both
    if (mode == 0 || mode == 2) add(state.GetFillColorSpace(), state.GetFillColor());
    if (mode == 1 || mode == 2) add(state.GetStrokeColorSpace(), state.GetStrokeColor());
  });
  const PDFDoc doc{RefPtr<SDF::Document>(&m_doc)};
  const uint32_t count = std::min(doc.GetPageCount(), kMostPages);
  for (uint32_t i = 1; i <= count; ++i) walk.AddPage(doc.GetPage(i));
  add(ColorSpace::CreateDeviceGray(), ColorPt(0));
  add(ColorSpace::CreateDeviceRGB(), ColorPt(1, 0, 0));
}

// Pages that are written anew get new resources, with which the spaces that are defined there go.
void Swatches::Keep(const Swatch& swatch) {
  if (std::ranges::any_of(m_swatches, [&](const Swatch& known) { return IsSame(known, swatch); })) return;
  Swatch kept = swatch;
  if (const SDF::Obj* const definition = swatch.space.GetSDFObj(); definition && definition->GetDoc()) {
    // The space is built on the clone that the swatch owns, so the two must stay together.
    kept.definition = {definition->Clone(), SDF::ObjReleaser()};
    kept.space = ColorSpace(kept.definition.get());
  }
  m_swatches.push_back(kept);
}

void Swatches::Add(const Swatch& swatch) {
  // Has to come first: with a colour in the list already, Read would return at once and the pages
  // would never be walked.
  Read();
  Keep(swatch);
}

// An unknown colour gets the number of the first nearly black swatch, or else 0.
int Swatches::GetNumber(const Swatch& swatch) {
  Read();
  auto found = std::ranges::find_if(m_swatches, [&](const Swatch& known) { return IsSame(known, swatch); });
  if (found == m_swatches.end()) found = std::ranges::find_if(m_swatches, IsDark);
  return found == m_swatches.end() ? 0 : static_cast<int>(found - m_swatches.begin());
}

int Swatches::Count() {
  Read();
  return static_cast<int>(m_swatches.size());
}

// -1 stands for the first swatch; other numbers outside the list give black instead of an error.
Swatch Swatches::Get(int number) {
  Read();
  if (number == -1) number = 0;
  if (number < 0 || number >= static_cast<int>(m_swatches.size())) return {ColorSpace::CreateDeviceGray(), ColorPt(0)};
  return m_swatches[static_cast<size_t>(number)];
}

}  // namespace qox::PDF::Editor

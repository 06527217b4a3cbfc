/*
 * Writes one piece of content anew over the old one. WriteAnew opens a reader and a writer on the
 * same page or stream, Copy passes the elements from one to the other, and WriteOne alters a
 * shadow of each before it is written. In part 1 this also takes out transparency and large reals.
 * MakeOpaque for a settings dictionary stands apart from that path and changes the dictionary
 * itself.
 */
#include "tools/conformance/content/ContentRewriting.h"

#include <algorithm>
#include <cmath>

#include "pdf/content/ElementWriter.h"
#include "pdf/content/ShadowElement.h"
#include "sdf/objects/Lookup.h"
#include "tools/conformance/content/ContentSyntax.h"
#include "tools/conformance/run/TextMeaning.h"

namespace qox::PDF::PDFA {
namespace {

using SDF::N;
using SDF::Obj;

// Nobody sees such text, but it can be found and copied, as that behind the picture of a scanned page.
bool IsUnseen(const Element& text) {
  // Opacity up to 0.05 counts as unseen. Mode 2 fills and strokes, so both must be that faint:
  // fill 0 with stroke 0.5 is still seen. Modes from 3 on are left as they are.
  constexpr double kVisible = 0.05;
  const GState& state = text.GetGState();
  const uint32_t mode = state.GetTextRenderMode();
  const bool fills = mode == 0 || mode == 2, strokes = mode == 1 || mode == 2;
  return mode < 3 && (!fills || state.GetFillOpacity() <= kVisible) &&
         (!strokes || state.GetStrokeOpacity() <= kVisible);
}

// Such coordinates are those of drawings that are shown much smaller.
void RoundLargePoints(Element& path) {
  // Only values beyond 32767 change: 40000.6 becomes 40001, while 12.5 in the same path stays.
  // Part 1 allows integers to be larger than reals.
  const auto is_large = [](double value) { return std::abs(value) > kLargestReal; };
  if (std::ranges::none_of(path.GetPathPoints(), is_large)) return;
  std::vector<double> points(path.GetPathPoints().begin(), path.GetPathPoints().end());
  for (double& value : points)
    if (is_large(value)) value = std::nearbyint(value);
  path.SetPathPoints(points);
}

void WriteOne(ConformanceRun& run, Element& element, ElementWriter& out, iTextChecks* texts) {
  constexpr uint32_t kInvisible = 3;
  ShadowElement changed(element);  // of text that comes in pieces, this one only: the others are elements of their own
  if (run.IsPart1()) {
    // MakeOpaque sets opacities to 1, which would bring hidden text into view. Render mode 3 keeps
    // it unseen without transparency.
    if (element.GetType() == Element::e_text && IsUnseen(element)) changed.GetGState().SetTextRenderMode(kInvisible);
    MakeOpaque(changed.GetGState());
    if (element.GetType() == Element::e_path) RoundLargePoints(changed);
  }
  if (changed.GetGState().GetRenderingIntent() == RenderingIntent::unknown)
    changed.GetGState().SetRenderingIntent(RenderingIntent::relative_colorimetric);
  if (element.GetType() == Element::e_marked_content_begin && element.GetMCPropertyDict())
    CheckMarkTexts(run, *element.GetMCPropertyDict());
  if (element.GetType() == Element::e_inline_image) changed.SetImageInterpolate(false);
  if (element.GetType() == Element::e_text) {
    // The large adjustment is dropped, and the matrix is moved to where the first character lies,
    // so the text stays in place.
    if (std::abs(element.GetPosAdjustment()) > kLargestReal) {
      const auto first = element.GetCharIterator();
      changed.SetTextMatrix(element.GetTextMatrix() * Matrix2D(1, 0, 0, 1, first->x, first->y));
      changed.SetPosAdjustment(0);
    }
    // False from WriteText means that nothing was written, so the element still has to go out
    // below.
    if (texts && texts->WriteText(changed, out)) return;
  }
  out.WriteElement(changed);
}

void Copy(ConformanceRun& run, ElementReaderImpl& reader, ElementWriter& out, iTextChecks* texts) {
  // The try block is inside the loop, so an element that throws costs only itself. has_more is
  // still true then, and only a null element ends the loop.
  for (bool has_more = true; has_more;) {
    try {
      Element* const element = reader.Next();
      has_more = element;
      if (element) WriteOne(run, *element, out, texts);
    } catch (const Common::Exception&) {  // what can't be read is gone
    }
  }
}

}  // namespace

void MakeOpaque(GState& state) {
  if (state.GetBlendMode() > BlendMode::normal) state.SetBlendMode(BlendMode::normal);
  if (state.GetFillOpacity() != 1) state.SetFillOpacity(1);
  if (state.GetStrokeOpacity() != 1) state.SetStrokeOpacity(1);
  if (state.GetSoftMask()) state.SetSoftMask(nullptr);
}

void WriteAnew(ConformanceRun& run, const ContentPlace& place, iTextChecks* texts) {
  ElementReaderImpl reader;
  ElementWriter out;
  out.keeps_digits = true;
  const bool is_page = place.owner == place.page;
  if (is_page) {
    reader.Begin(Page(place.page));
    out.Begin(Page(place.page), ContentPlacement::replacement, false, true, place.resources);
  } else {
    if (!place.owner->IsStream()) return;
    reader.Begin(*place.owner, place.resources, nullptr, true);
    out.BeginOnObj(*place.owner, true, place.resources);
    out.SetDefaultGState(*reader.GetCurrentGState());
  }
  Copy(run, reader, out, texts);
  reader.End();
  out.End();
  if (place.is_glyph) place.owner->Erase(N::Resources);  // its font has them
}

// Missing keys stay missing, because such a dictionary sets only what it names.
void MakeOpaque(Obj& settings) {
  if (SDF::FindLive(&settings, N::SMask)) settings.Erase(N::SMask);
  if (SDF::FindLive(&settings, N::BM)) settings.PutName(N::BM, "Normal");
  for (const N key : {N::CA, N::ca})
    if (SDF::FindLive(&settings, key)) settings.PutNumber(key, 1);
}

}  // namespace qox::PDF::PDFA

/*
 * Hands the elements of pages, forms and annotation appearances to a visitor, and then those of
 * the content they draw with. The public methods open content in the one reader and call Walk,
 * which passes each element to the visitor and then to Enter. Enter finds patterns, mask groups,
 * forms and Type 3 glyphs, and EnterOnce opens them and calls Walk again. The sizes in m_sizes
 * last as long as the object, so they hold across pages and decide whether content is read again.
 */
#include "tools/content/ContentWalk.h"

#include <cmath>
#include <numbers>

#include "base/core/Exception.h"
#include "pdf/annot/AppearanceArea.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

// The root of the mean square of both sides: 1 for the identity, and the root of (4 + 16) / 2,
// about 3.16, for a scale of 2 by 4.
double GetSize(const Matrix2D& m) {
  return std::hypot(std::hypot(m.m_a, m.m_b), std::hypot(m.m_c, m.m_d)) / std::numbers::sqrt2;
}

void ContentWalk::AddPage(const Page& page) {
  const IPDFElementReader::Scope content = m_reader.ScopedBegin(page);
  Walk();
}

void ContentWalk::AddForm(Obj& form, const Matrix2D& place) {
  if (!form.IsStream() || !IsNew(&form, place)) return;
  const IPDFElementReader::Scope content = m_reader.ScopedBegin(form, SDF::FindDict(&form, N::Resources));
  GState& state = *m_reader.GetCurrentGState();
  // The right factor applies first: the reader's own transform, then the place.
  state.SetTransform(place * state.GetTransform());
  Walk();
}

void ContentWalk::AddAnnotations(const Page& page) {
  for (uint32_t i = 0, count = page.GetNumAnnots(); i < count; ++i) {
    Obj* const annot = page.GetAnnot(i);
    if (!Annot(annot).IsValid()) continue;
    const Rect rect = Annot(annot).GetRect();
    const auto add_all = [&](const auto& add, Obj* appearance, int depth) -> void {
      if (!appearance || appearance->IsFree()) return;
      if (appearance->IsStream()) {
        const auto area = GetAppearanceArea(rect, *appearance);
        AddForm(*appearance, area ? FitAppearance(area->placed, rect) : Matrix2D());
      } else if (appearance->IsDict() && depth > 0) {  // of states, which have looks or further states
        for (const SDF::DictEntry entry : appearance->Entries()) add(add, entry.value, depth - 1);
      }
    };
    // AP is read at depth 2, a dictionary of states in it at depth 1, and the streams of those at
    // 0. The limit also ends the search where dictionaries contain each other.
    for (const char* const key : {"AP", "MK"}) add_all(add_all, SDF::FindDict(annot, key), 2);
  }
}

void ContentWalk::Walk() {
  for (bool has_more = true; has_more;) {
    // The try is within the loop, so an exception costs one element and reading goes on after it.
    // That holds for a Common::Exception of the visitor, too.
    try {
      const Element* const element = m_reader.Next();
      has_more = element;
      if (!element) return;
      m_visit(*element);
      Enter(*element);
    } catch (const Common::Exception&) {  // what is damaged shows nothing
    }
  }
}

bool ContentWalk::IsNew(const Obj* content, const Matrix2D& place) {
  constexpr double kNoticeable = 1.01;
  const Obj* const resources = SDF::FindDict(content, N::Resources) ? nullptr : m_reader.GetCurrentResources();
  // The -1 marks content that was not met before. After a size of 1, one of 1.005 is not read
  // again, but one of 1.02 is, and becomes the new measure.
  double& known = m_sizes.try_emplace({content->GetDirect(), resources}, -1).first->second;
  const double size = GetSize(place);
  if (known >= 0 && !(size > known * kNoticeable)) return false;
  known = size;
  return true;
}

template <class Open>
void ContentWalk::EnterOnce(const Obj* content, const Matrix2D& place, Open open) {
  if (!content || !IsNew(content, place)) return;
  open();
  const IPDFElementReader::Scope scope(m_reader);
  Walk();
}

void ContentWalk::Enter(const Element& element) {
  const GState& state = element.GetGState();
  for (const bool fill : {true, false}) {
    const PatternColor& pattern = fill ? state.GetFillPattern() : state.GetStrokePattern();
    if (pattern.IsValid() && pattern.GetType() != PatternColor::e_shading)
      EnterOnce(pattern.GetSDFObj(), m_reader.GetPatternBaseMatrix(state, fill) * pattern.GetMatrix(),
                [&] { m_reader.PatternBegin(state, fill); });
  }
  if (const SoftMask* const mask = state.GetSoftMask(); mask && mask->IsValid())
    EnterOnce(mask->GetGroup(), state.GetSoftMaskTransform(), [this] { m_reader.SoftMaskBegin(); });
  if (element.GetType() == Element::e_form)
    EnterOnce(element.GetXObject(), element.GetCTM(), [this] { m_reader.FormBegin(); });
  if (element.GetType() != Element::e_text || state.GetFont().GetType() != Font::e_Type3) return;
  const double size = state.GetFontSize();
  // The font size counts as scale, so a glyph shown at 10 is read again at 20.
  const Matrix2D place = element.GetCTM() * element.GetTextMatrix() * Matrix2D(size, 0, 0, size);
  for (CharIterator c = element.GetCharIterator(); c != element.GetCharIteratorEnd(); c.Next())
    EnterOnce(state.GetFont().GetType3GlyphStream(c->char_code), place, [&] { m_reader.Type3FontBegin(*c); });
}

}  // namespace qox::PDF

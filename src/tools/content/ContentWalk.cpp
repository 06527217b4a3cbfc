#include "tools/content/ContentWalk.h"

#include "base/core/Exception.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

void ContentWalk::AddPage(const Page& page) {
  const IPDFElementReader::Scope content = m_reader.ScopedBegin(page);
  Walk();
}

void ContentWalk::AddForm(SDF::Obj& form) {
  if (!form.IsStream() || !m_seen.insert(form.GetDirect()).second) return;
  const IPDFElementReader::Scope content = m_reader.ScopedBegin(form, SDF::FindDict(&form, SDF::N::Resources));
  Walk();
}

void ContentWalk::Walk() {
  for (bool has_more = true; has_more;) {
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

// Content without resources has those of its page, so it may show something else on the next one.
template <class Open>
void ContentWalk::EnterOnce(const SDF::Obj* content, Open open) {
  if (!content || (SDF::FindDict(content, SDF::N::Resources) && !m_seen.insert(content->GetDirect()).second)) return;
  open();
  const IPDFElementReader::Scope scope(m_reader);
  Walk();
}

void ContentWalk::Enter(const Element& element) {
  const GState& state = element.GetGState();
  for (const bool fill : {true, false}) {
    const PatternColor& pattern = fill ? state.GetFillPattern() : state.GetStrokePattern();
    if (pattern.IsValid() && pattern.GetType() != PatternColor::e_shading)
      EnterOnce(pattern.GetSDFObj(), [&] { m_reader.PatternBegin(state, fill); });
  }
  if (const SoftMask* const mask = state.GetSoftMask(); mask && mask->IsValid())
    EnterOnce(mask->GetGroup(), [this] { m_reader.SoftMaskBegin(); });
  if (element.GetType() == Element::e_form) EnterOnce(element.GetXObject(), [this] { m_reader.FormBegin(); });
  if (element.GetType() != Element::e_text || state.GetFont().GetType() != Font::e_Type3) return;
  for (CharIterator c = element.GetCharIterator(); c != element.GetCharIteratorEnd(); c.Next()) {
    SDF::Obj* const procedure = state.GetFont().GetType3GlyphStream(c->char_code);
    if (!procedure || !m_seen.insert(procedure->GetDirect()).second) continue;
    m_reader.Type3FontBegin(*c);
    const IPDFElementReader::Scope scope(m_reader);
    Walk();
  }
}

}  // namespace qox::PDF

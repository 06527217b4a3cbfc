/*
 * Reads the elements of a page in order and goes down into forms where they are drawn, so that one
 * running count of code bytes spans them all.
 */
#include "tools/content/ShownText.h"

#include "base/core/Exception.h"

namespace qox::PDF {

void ShownText::Read(const Page& page, const Visit& visit) {
  const IPDFElementReader::Scope content = m_reader.ScopedBegin(page);
  m_place = 0;
  m_has_skipped = false;
  Walk(visit);
}

void ShownText::Walk(const Visit& visit) {
  for (bool has_more = true; has_more;) {
    try {
      const Element* const element = m_reader.Next();
      has_more = element;
      if (element && element->GetType() == Element::e_text) {
        visit(*element, m_place);
        // Bytes count here, not characters: three codes of two bytes each move the place on by 6.
        m_place += static_cast<int32_t>(element->GetTextData().size());
      } else if (element && on_other) {
        on_other(*element);
      }
      // A form that is still open isn't entered again, or one that draws itself would never end.
      if (!element || element->GetType() != Element::e_form || !m_open.insert(element->GetXObject()).second) continue;
      const SDF::Obj* const form = element->GetXObject();
      const IPDFElementReader::Scope content = m_reader.ScopedFormBegin();
      Walk(visit);
      m_open.erase(form);
    } catch (const Common::Exception&) {  // what is damaged shows nothing
      m_has_skipped = true;
    }
  }
}

}  // namespace qox::PDF

// The texts of a page, those in its forms too, in the order in which `PageText::positions` counts their bytes. So it
// leads from a letter that was found to the code that shows it:
//
//   ShownText().Read(page, [&](const Element& text, int32_t place) { ... });  // its codes are at `place` and behind it
#pragma once

#include <functional>
#include <set>

#include "pdf/content/ElementReaderImpl.h"
#include "pdf/doc/Page.h"

namespace qox::PDF {

class ShownText {
public:
  using Visit = std::function<void(const Element& text, int32_t place)>;
  std::function<void(const Element& other)> on_other;  // about all that is no text, marks too
  void Read(const Page& page, const Visit& visit);
  bool HasSkipped() const noexcept { return m_has_skipped; }  // something that couldn't be read

private:
  void Walk(const Visit& visit);

  ElementReaderImpl m_reader;
  std::set<const SDF::Obj*> m_open;  // forms, which may hold themselves
  int32_t m_place = 0;
  bool m_has_skipped = false;
};

}  // namespace qox::PDF

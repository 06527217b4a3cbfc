// The relationships of a slide's part to pictures and to the web. They are named by the numbers in the file and stand
// before the part is made (OldSlide.h).
#pragma once

#include <map>

#include "io/opc/OfficePackage.h"
#include "legacy/slides/file/OldSlide.h"

namespace qox::Legacy {

class SlideLinks {
public:
  explicit SlideLinks(const OldDeck& deck) : m_deck(deck) {}

  void Add(opc::Part& part, const OldSlide& slide);
  bool LacksPictures() const noexcept { return m_lacks_pictures; }  // that can't be read

private:
  const opc::Part* FindPicture(opc::Package& package, uint32_t number);

  const OldDeck& m_deck;
  std::map<uint32_t, const opc::Part*> m_pictures;  // null for those that can't be shown
  bool m_lacks_pictures = false;
};

}  // namespace qox::Legacy

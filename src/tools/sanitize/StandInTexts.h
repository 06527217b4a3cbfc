// Texts that stand for content where it isn't seen: /ActualText, /Alt and /E in the marks around it, and in the
// elements of the logical structure that have it. They would still tell content that has gone.
//
//   const StandInTexts texts(page, goes);    // before the page is rewritten: the structure loses its texts at once
//   if (texts.Has(mark)) return texts.LeaveOut(mark, out);
#pragma once

#include <functional>
#include <set>
#include <string>

#include "tools/content/Rewrite.h"

namespace qox::PDF {

class StandInTexts {
public:
  using Goes = std::function<bool(const Element& element)>;
  StandInTexts(const Page& page, const Goes& goes, OCG::Context* layers = nullptr);

  bool Has(const Element& mark) const;                     // one that stands for content that goes
  Fate LeaveOut(Element& mark, ElementWriter& out) const;  // of such a mark

private:
  std::set<std::string> m_lost;  // marks, by what they say
};

// The structure may tell what an annotation says that goes.
void RemoveStandInTexts(const SDF::Obj& annot);

}  // namespace qox::PDF

// Where annotations were when their pages were drawn: what has moved or gone since must be drawn again there, too.
#pragma once

#include <map>
#include <mutex>
#include <vector>

#include "pdf/annot/Annot.h"

namespace qox::View {

class AnnotPlaces {
public:
  // To be called while the page is drawn, with the document's lock.
  void Note(const PDF::Page& page, uint32_t number);
  // The areas of those that have moved, gone or come since, in the page's own space. With the document's lock.
  std::vector<Rect> TakeChanges(const PDF::Page& page, uint32_t number);
  uint32_t FindPage(const SDF::Obj& annot) const;  // where it was; 0 when nobody knows
  void Clear();

private:
  using Places = std::map<const SDF::Obj*, Rect>;
  static Places Read(const PDF::Page& page);

  mutable std::mutex m_lock;
  std::map<uint32_t, Places> m_pages;
};

// What an annotation covers, with its border
Rect GetCoveredArea(const PDF::Annot& annot);

}  // namespace qox::View

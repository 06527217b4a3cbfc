// Several pages at once.
#include <algorithm>

#include "base/core/Exception.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/doc/PageSet.h"

namespace qox::PDF {

// All are taken out first, the last one at the start, so that the others keep their numbers until it is their turn.
void PDFDoc::MovePages(uint32_t before, const PageSet& pages) {
  const PageSet moved = pages.ClippedTo(GetPageCount()).Unique();
  uint32_t target = std::max(before, 1u);
  std::vector<Page> taken;
  for (uint32_t number : moved.GetPages()) {
    const PageIterator source = GetPageIterator(number);
    QOX_REQUIRE(!source.AtEnd(), "Invalid Source Page Number");
    taken.push_back(source.Current());
  }
  const std::vector<uint32_t> numbers = moved.Sorted().GetPages();
  target -= static_cast<uint32_t>(std::ranges::lower_bound(numbers, target) - numbers.begin());
  try {
    for (size_t i = numbers.size(); i-- > 0;) PageRemove(GetPageIterator(numbers[i]));
    PageIterator place = GetPageIterator(target <= GetPageCount() ? target : 0);
    for (Page page : taken) place.AtEnd() ? PagePushBack(page) : PageInsert(place, page);
  } catch (...) {  // none gets lost
    for (Page page : taken)
      if (!page.GetSDFObj()->FindObj(SDF::N::Parent)) PagePushBack(page);
    throw;
  }
}

}  // namespace qox::PDF

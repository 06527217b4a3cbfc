// Several pages at once.
#include <algorithm>
#include <numeric>

#include "base/core/Exception.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/doc/PageDownload.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/doc/PageSet.h"
#include "pdf/import/PageImport.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/PageTree.h"
#include "sdf/doc/PageTreeRepair.h"

namespace qox::PDF {
namespace {

// Puts the pages before the one of this number, or behind all.
void InsertInOrder(PDFDoc& doc, uint32_t before, const std::vector<Page>& pages) {
  // A number beyond the page count gives the end iterator, and 0 counts as 1. PageInsert moves the
  // place on to the page behind the new one, so the list keeps its order: A and B put before page
  // 3 become pages 3 and 4.
  PageIterator place = doc.GetPageIterator(before <= doc.GetPageCount() ? std::max(before, 1u) : 0);
  for (Page page : pages) place.AtEnd() ? doc.PagePushBack(page) : doc.PageInsert(place, page);
}

// The numbers must ascend, as the walk goes from the back of the list: with 2 and 5, page 5 goes
// first and 2 still names the same page.
void RemovePages(PDFDoc& doc, const std::vector<uint32_t>& sorted) {
  for (size_t i = sorted.size(); i-- > 0;) doc.PageRemove(doc.GetPageIterator(sorted[i]));
}

}  // namespace

// A page that the source only counts, but doesn't have, becomes a blank one.
void PDFDoc::InsertPages(uint32_t before, const PDFDoc& source, const std::vector<uint32_t>& numbers, uint32_t flags) {
  const uint32_t source_page_count = source.GetPageCount();
  for (uint32_t number : numbers) QOX_REQUIRE(number <= source_page_count && number > 0, "Page number out of range");
  std::vector<Page> found, pages;
  PageIterator at = source.GetPageIterator(0);
  for (uint32_t number : numbers) {
    // Neighbours are reached by a step instead of a new search: of 4, 5 and 6 only 4 is looked up.
    if (!at.AtEnd() && at.GetPageNumber() + 1 == number)
      ++at;
    else
      at = source.GetPageIterator(number);
    const bool exists = !at.AtEnd() && !at.Current().GetSDFObj()->IsDummyPage();
    if (exists) found.push_back(at.Current());
    // An empty Page holds the place of a copy. With 1, 2 and 3 where 2 is missing, found has 1 and
    // 3, and the loop below puts their copies around the blank page.
    pages.push_back(exists ? Page() : PageCreate({0, 0, 612, 792}));
  }
  // A larger number cast to int32_t would turn negative, and ImportPages takes whatever is below 2
  // for the front.
  const auto position = static_cast<int32_t>(std::min<uint32_t>(before, INT32_MAX));
  const std::vector<Page> copies = ImportPages(*this, found, flags, position);
  auto copy = copies.begin();
  for (Page& page : pages)
    if (!page.GetSDFObj()) page = *copy++;
  InsertInOrder(*this, before, pages);
}

void AppendAllPages(PDFDoc& destination, const PDFDoc& source) {
  std::vector<uint32_t> numbers(source.GetPageCount());
  std::iota(numbers.begin(), numbers.end(), 1);
  destination.InsertPages(destination.GetPageCount() + 1, source, numbers, e_import_bookmarks);
}

void PDFDoc::MovePages(uint32_t before, PDFDoc& source, const PageSet& pages, uint32_t flags) {
  if (source.mp_sdf_doc == mp_sdf_doc) return MovePagesInside(before, pages);
  QOX_REQUIRE(!PageDownload::Find(source.GetDocument()) && !PageDownload::Find(GetDocument()),
              "Cannot move pages from a downloading document to another document");
  const uint32_t source_page_count = source.GetPageCount();
  const std::vector<uint32_t> moved = pages.ClippedTo(source_page_count).Sorted().GetPages();
  QOX_REQUIRE(source_page_count > moved.size(), "Cannot delete all pages from PDF File");
  // The copies go in before the source loses its pages, so a failure here, such as a number beyond
  // the source's last page, leaves the source whole.
  InsertPages(before, source, pages.GetPages(), flags);
  RemovePages(source, moved);
}

// All are taken out first, the last one at the start, so that the others keep their numbers until it is their turn.
void PDFDoc::MovePagesInside(uint32_t before, const PageSet& pages) {
  const PageSet moved = pages.ClippedTo(GetPageCount()).Unique();
  std::vector<Page> taken;
  for (uint32_t number : moved.GetPages()) {
    PageIterator source = GetPageIterator(number);
    if (!source.AtEnd() && !source.Current().GetSDFObj()->IsIndirect()) {  // it would end with its place
      SDF::RepairPageTree(GetDocument());
      source = GetPageIterator(number);
    }
    QOX_REQUIRE(!source.AtEnd() && source.Current().GetSDFObj()->IsIndirect(), "Invalid Source Page Number");
    taken.push_back(source.Current());
  }
  const std::vector<uint32_t> numbers = moved.Sorted().GetPages();
  // Pages taken out ahead of the target shift it: with 2, 4 and 8 moved before 6, two go from in
  // front of it, and what was page 6 is now page 4.
  const auto removed_before = static_cast<uint32_t>(std::ranges::lower_bound(numbers, before) - numbers.begin());
  try {
    RemovePages(*this, numbers);
    InsertInOrder(*this, before - removed_before, taken);
  } catch (...) {  // none gets lost
    // PageRemove erased /Parent and PageInsert sets it again, so a page without one is in no tree
    // at this point.
    for (Page page : taken)
      if (!page.GetSDFObj()->FindObj(SDF::N::Parent)) PagePushBack(page);
    throw;
  }
}

}  // namespace qox::PDF

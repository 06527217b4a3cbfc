#include "convert/flow/FlowConversion.h"

#include "layout/paginate/pages/Pagination.h"
#include "pdf/doc/PageIterator.h"
#include "pdf/flow/FlowToPDFStream.h"

namespace qox::PDF {

void AppendPages(PDFDoc& doc, const Layout::FlowDocument& source, RunInfo& info) {
  const uint32_t count = doc.GetPageCount();
  try {
    FlowToPDFStream output(doc, info);
    Layout::Pagination pagination(source, output, info);
    while (pagination.PaginateNextPage()) {
    }
  } catch (...) {
    while (doc.GetPageCount() > count) doc.PageRemove(doc.GetPageIterator(doc.GetPageCount()));
    throw;
  }
}

}  // namespace qox::PDF

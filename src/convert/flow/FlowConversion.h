// Conversions that go through the layout: each makes a flow document of its input, whose pages are then added here.
#pragma once

#include <functional>
#include <optional>

#include "base/values/Options.h"
#include "convert/flow/CommentAnnots.h"
#include "convert/flow/DocumentConversion.h"
#include "layout/paginate/pages/CountPages.h"
#include "layout/paginate/pages/Pagination.h"
#include "pdf/flow/FlowToPDFStream.h"

namespace qox::PDF {

// A document that pages are added to keeps what it says about itself.
void PutInfo(const Layout::DocumentInfo& about, const PDFDoc& doc);

// The option "structure_tag_level" is 1 for pages without a logical structure.
bool AddsStructure(OptionsBase& options);

class FlowConversion final : public DocumentConversion {
public:
  using Read = std::function<std::shared_ptr<const Layout::FlowDocument>(RunInfo&)>;

  // The input is read when the first page is made. The option "IncludeBookmarks" is false for pages that add nothing to
  // the outline, and "IncrementalSave" true for a document that may be saved from time to time to free memory.
  FlowConversion(const PDFDoc& target, OptionsBase& options, Read read);

private:
  struct Run {
    Run(std::shared_ptr<const Layout::FlowDocument> source, const PDFDoc& doc, RunInfo& info, FlowOutput wanted)
        : document(std::move(source)),
          totals(Layout::NeedsTotals(*document) ? Layout::CountPages(*document, info) : Layout::PageTotals()),
          output(doc, info, wanted),
          pages(*document, output, info, totals) {}

    std::shared_ptr<const Layout::FlowDocument> document;
    const Layout::PageTotals totals;
    FlowToPDFStream output;
    CommentAnnots comments{document->comments};
    Layout::Pagination pages;
  };

  Step MakePage(PDFDoc& doc, RunInfo& info) override;
  void Close() noexcept override;
  void PutComments(PDFDoc& doc, const RunInfo& info);
  void FreeMemory(PDFDoc& doc, const RunInfo& info);

  FlowOutput m_wanted;
  bool m_frees_memory = false;
  uint64_t m_object_count = 0;  // when memory was freed last
  Read m_read;
  std::unique_ptr<Run> m_run;
};

}  // namespace qox::PDF

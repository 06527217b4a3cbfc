// Conversions that go through the layout: each makes flow documents of its input, mostly one, whose pages are then
// added here. What comes in parts, such as slides, needs the memory of one at a time, and all of them share their
// fonts.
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

struct FlowPart {
  std::shared_ptr<const Layout::FlowDocument> document;  // null: there is no more
  double end = 1;                                        // how much of all is done behind it; 1: it is the last one
  std::optional<Layout::PageTotals> totals = {};         // none: they are counted if its fields ask for them
};
using ReadPart = std::function<FlowPart(RunInfo&)>;  // asked again behind the last page of each

// A workbook, whose sheets callers may look at before they become pages. The file may be opened here.
struct iSheetSource {
  virtual ~iSheetSource() = default;
  virtual std::string GetName() const = 0;             // of the sheet that the last page shows
  virtual uint32_t CountNextCells(RunInfo& info) = 0;  // see DocumentConversion
  virtual bool SkipNextSheet(RunInfo& info) = 0;       // false: no page is left
};

class FlowConversion final : public DocumentConversion {
public:
  // The input is read when the first page is made. The option "IncludeBookmarks" is false for pages that add nothing to
  // the outline, and "IncrementalSave" true for a document that may be saved from time to time to free memory.
  FlowConversion(const PDFDoc& target, OptionsBase& options, ReadPart read,
                 std::shared_ptr<iSheetSource> sheets = nullptr);

  std::string GetSheetName() const override { return m_sheet_name; }

private:
  struct Fonts {
    Fonts(RunInfo& info, const Layout::FlowDocument& document)
        : embedded(document.fonts), chooser(std::make_shared<Layout::FontChooser>(info, document)) {}
    std::shared_ptr<const Layout::EmbeddedFonts> embedded;
    std::shared_ptr<Layout::FontChooser> chooser;
  };
  struct Run {
    Run(FlowPart source, double start, FlowToPDFStream& output, RunInfo& info, const Fonts& fonts);

    const FlowPart part;
    const double begin;  // how much of all was done before
    const Layout::PageTotals totals;
    CommentAnnots comments{part.document->comments};
    Layout::Pagination pages;
  };

  Step MakePage(PDFDoc& doc, RunInfo& info) override;
  uint32_t CountCells(RunInfo& info) override;
  bool SkipSheet(PDFDoc& doc, RunInfo& info) override;
  bool BeginPart(PDFDoc& doc, RunInfo& info);  // false when there is no more
  void EndDocument(const PDFDoc& doc, const RunInfo& info);
  void Close() noexcept override;
  void PutComments(PDFDoc& doc, const RunInfo& info);
  void FreeMemory(PDFDoc& doc, const RunInfo& info);

  FlowOutput m_wanted;
  bool m_frees_memory = false;
  uint64_t m_object_count = 0;  // when memory was freed last
  ReadPart m_read;
  std::shared_ptr<iSheetSource> m_sheets;   // null: there are none
  std::string m_sheet_name;                 // of the last page
  std::optional<FlowToPDFStream> m_output;  // from the first part on
  std::optional<Fonts> m_fonts;
  double m_done = 0;           // by the parts that are finished
  std::unique_ptr<Run> m_run;  // null between two parts
};

}  // namespace qox::PDF

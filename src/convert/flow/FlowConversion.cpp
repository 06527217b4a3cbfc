/*
 * Makes pages of flow documents that a callback supplies part by part. MakePage begins a part when
 * none is running, lays out one page, puts its comments in and drops the part behind its last
 * page. The output stream lives from the first part to the end, so that all parts write into the
 * same one, and EndDocument completes it after the last. Changes made here to the target document
 * happen under its lock.
 */
#include "convert/flow/FlowConversion.h"

#include "pdf/doc/PDFDocInfo.h"
#include "pdf/doc/PDFDocViewPrefs.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"

namespace qox::PDF {

bool AddsStructure(OptionsBase& options) {
  const OptionValue level = options.Get("structure_tag_level");
  // Structure is the default: a missing option, another number or a value that isn't a number all
  // leave it on.
  return level.m_val_type != kJsonNumber || level.GetDouble() != 1;
}

FlowConversion::FlowConversion(const PDFDoc& target, OptionsBase& options, ReadPart read,
                               std::shared_ptr<iSheetSource> sheets)
    : DocumentConversion(target), m_read(std::move(read)), m_sheets(std::move(sheets)) {
  m_wanted.structure = AddsStructure(options);
  const OptionValue outline = options.Get("IncludeBookmarks");
  m_wanted.outline = outline.m_val_type != kJsonBool || outline.GetBool();
  const OptionValue saves = options.Get("IncrementalSave");
  // Unlike the outline, this is off unless the option is the boolean true.
  m_frees_memory = saves.m_val_type == kJsonBool && saves.GetBool();
  // Objects that the target already has don't count as growth in FreeMemory.
  m_object_count = target.GetDocument().xref.GetSize();
}

void PutInfo(const Layout::DocumentInfo& about, const PDFDoc& doc) {
  const PDFDocInfo info(&**doc.GetDocument().xref.GetEntry(0));
  const auto put = [&info](SDF::Key key, const std::string& text) {
    // Text that the document already has wins, as pages may be added to a finished one.
    if (!text.empty() && info.GetText(key).Empty()) info.SetText(key, UString(StringRef(text)));
  };
  put(SDF::N::Title, about.title);
  put(SDF::N::Author, about.author);
  put("Subject", about.subject);
  put("Keywords", about.keywords);
  SDF::Obj& root = *doc.GetRoot();
  if (!about.language.empty() && !root.FindObj("Lang")) root.PutText("Lang", UString(StringRef(about.language)));
  if (!about.title.empty()) PDFDocViewPrefs(doc.GetRoot()).SetPref(PDFDocViewPrefs::e_display_doc_title, true);
}

// The order of the members matters: the totals need the part, and the pages need both. Totals that
// came with the part spare the counting.
FlowConversion::Run::Run(FlowPart source, double start, FlowToPDFStream& output, RunInfo& info, const Fonts& fonts)
    : part(std::move(source)),
      begin(start),
      totals(part.totals                           ? *part.totals
             : Layout::NeedsTotals(*part.document) ? Layout::CountPages(*part.document, info, fonts.chooser)
                                                   : Layout::PageTotals()),
      pages(*part.document, output, info, totals, fonts.chooser) {}

bool FlowConversion::BeginPart(PDFDoc& doc, RunInfo& info) {
  FlowPart part = m_read(info);
  if (!part.document) return false;
  if (m_sheets) m_sheet_name = m_sheets->GetName();
  // Parts with the same embedded fonts share one chooser. The pointer kept in m_fonts holds the
  // old set alive, so a new set can't appear at its address and be taken for it.
  if (!m_fonts || m_fonts->embedded != part.document->fonts) m_fonts.emplace(info, *part.document);
  const bool is_first = !m_output;
  if (is_first) m_output.emplace(doc, info, m_wanted);
  m_output->SetFontLibrary(m_fonts->chooser->GetLibrary());
  m_run = std::make_unique<Run>(std::move(part), m_done, *m_output, info, *m_fonts);
  if (is_first) {
    const auto lock = LockFor(info, doc);
    PutInfo(m_run->part.document->about, doc);
  }
  return true;
}

DocumentConversion::Step FlowConversion::MakePage(PDFDoc& doc, RunInfo& info) {
  if (!m_run && !BeginPart(doc, info)) {
    EndDocument(doc, info);
    return Step::found_no_page;
  }
  m_run->pages.PaginateNextPage();
  // Scales the progress within the part to that of the whole. Halfway through a part from 0.25 to
  // 0.5, it is 0.25 + 0.25 * 0.5 = 0.375.
  info.progress = m_run->begin + (m_run->part.end - m_run->begin) * info.progress;
  // From here on the page exists. Cancelling must still end in a step that made a page, or the
  // page wouldn't be counted.
  try {
    PutComments(doc, info);
    if (m_run->pages.IsDone()) {
      m_done = m_run->part.end;
      // The comments go with the run, so they must have been put in before.
      m_run = nullptr;
      if (m_done >= 1) {
        EndDocument(doc, info);
        return Step::made_last_page;
      }
    }
    if (m_frees_memory) FreeMemory(doc, info);
  } catch (const Cancelled&) {
    // The page is there, and stays.
  }
  return Step::made_page;
}

uint32_t FlowConversion::CountCells(RunInfo& info) { return m_sheets ? m_sheets->CountNextCells(info) : 0; }

bool FlowConversion::SkipSheet(PDFDoc& doc, RunInfo& info) {
  // Even with no sheet left to skip, a part that is running still has pages to make.
  if (!m_sheets || m_sheets->SkipNextSheet(info) || m_run) return true;
  EndDocument(doc, info);
  return false;
}

void FlowConversion::EndDocument(const PDFDoc& doc, const RunInfo& info) {
  if (!m_output) return;
  const auto lock = LockFor(info, doc);
  m_output->EndDocument();
}

// At once, as callers may look at the page, or put others before it.
void FlowConversion::PutComments(PDFDoc& doc, const RunInfo& info) {
  const auto areas = m_output->TakeCommentAreas();
  if (areas.empty()) return;
  const auto lock = LockFor(info, doc);
  const Page& page = m_output->GetLastPage();
  const uint32_t count = doc.GetPageCount();  // the page is the last one, unless somebody else adds some, too
  // Page numbers count from 1 here and from 0 in AddPage. A 0 must not get there, as 0 - 1 would
  // wrap round to 4294967295.
  const uint32_t number = doc.FindPage(count).GetSDFObj() == page.GetSDFObj() ? count : page.GetIndex();
  if (!number) return;
  m_run->comments.AddPage(number - 1, areas);
  m_run->comments.PutInto(doc);
}

// A document that can't be saved goes on without it.
void FlowConversion::FreeMemory(PDFDoc& doc, const RunInfo& info) {
  constexpr uint64_t many_objects = 300'000;
  SDF::Document& objects = doc.GetDocument();
  // In a target that began with 1,000 objects, the first save comes at 301,000. The next one needs
  // as many new objects again.
  if (objects.xref.GetSize() < m_object_count + many_objects) return;
  try {
    const auto lock = LockFor(info, doc);
    SDF::MoveToDisk(objects, m_object_count);
    m_object_count = objects.xref.GetSize();
  } catch (const Cancelled&) {
    // The page is there, and stays.
  } catch (const std::exception&) {
    // Otherwise each later page would try to save again.
    m_frees_memory = false;
  }
}

void FlowConversion::Close() noexcept {
  // The run goes first, as its pages were given the output and the fonts.
  m_run = nullptr;
  m_output.reset();
  m_fonts.reset();
  m_read = nullptr;
  m_sheets = nullptr;
}

}  // namespace qox::PDF

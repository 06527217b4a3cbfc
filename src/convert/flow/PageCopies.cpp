/*
 * Copies the pages of a source document into the target, one for each step. The first step opens
 * the source and sets up one cloner map, which all later steps and the final copy of the logical
 * structure share. Close drops all of this state.
 */
#include "convert/flow/PageCopies.h"

#include <optional>

#include "pdf/flow/FlowToPDFStream.h"
#include "pdf/import/PageImport.h"
#include "sdf/doc/Document.h"
#include "sdf/import/ImportObjCloner.h"

namespace qox::PDF {
namespace {

class PageCopies final : public DocumentConversion {
public:
  PageCopies(const PDFDoc& target, std::unique_ptr<Filters::Filter> file)
      : DocumentConversion(target), m_file(std::move(file)) {}

  std::string GetProgressLabel() const override { return {}; }  // callers know copies by it

private:
  std::string DescribeError(const std::string& reason) const override { return reason; }

  Step MakePage(PDFDoc& doc, RunInfo& info) override {
    // Opened at the first step, so an unreadable file fails as a step of the conversion and not in
    // the constructor.
    if (!m_source) {
      m_source = PDFDoc::CreateFromFilter(std::move(m_file));
      m_cloner.emplace(doc.GetDocument());
    }
    const uint32_t count = m_source->GetPageCount();
    // Met when the source has no pages at all, as the step with the last page says so itself.
    if (m_pages.size() == count) return Step::found_no_page;
    const auto lock = LockFor(info, doc);
    // Pages count from 1: with two copied, this gets page 3.
    m_pages.push_back(m_source->GetPage(static_cast<uint32_t>(m_pages.size()) + 1));
    const std::vector<Page> copies =
        ImportPages(doc, {m_pages.back()}, *m_cloner, e_skip_structure, static_cast<int32_t>(doc.GetPageCount()) + 1);
    doc.PagePushBack(copies.front());
    info.progress = static_cast<double>(m_pages.size()) / count;
    if (m_pages.size() < count) return Step::made_page;
    // Waits for the last page because it needs the whole list of source pages and the filled map.
    CopyStructure(doc, info);
    return Step::made_last_page;
  }

  // The pages are complete without it.
  void CopyStructure(PDFDoc& doc, RunInfo& info) {
    try {
      ImportStructure(doc, m_pages, *m_cloner);
    } catch (const Common::Exception& error) {
      info.Warn("The logical structure could not be copied: " + error.GetMessage());
    }
  }

  void Close() noexcept override {
    // The reverse of the order in which they were made: pages and map refer to the source.
    m_pages.clear();
    m_cloner.reset();
    m_source.reset();
    m_file = nullptr;
  }

  std::unique_ptr<Filters::Filter> m_file;
  std::optional<PDFDoc> m_source;
  std::optional<SDF::ImportObjClonerMap> m_cloner;  // pages that share objects share them in the copy, too
  std::vector<Page> m_pages;
};

}  // namespace

RefPtr<DocumentConversion> CreatePageCopies(const PDFDoc& target, std::unique_ptr<Filters::Filter> file) {
  return MakeRef<PageCopies>(target, std::move(file));
}

}  // namespace qox::PDF

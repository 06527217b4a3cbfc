/*
 * Takes each page through the steps that turn its description into marked content, and then writes
 * the structure of the whole document. The pages' zones are the state that both stages share:
 * marking fills them with marks, and writing reads them. So WriteStructure has to come after the
 * last MarkPage.
 */
#include "tools/tagging/marks/DocumentTagger.h"

#include "base/core/Exception.h"
#include "pdf/doc/PageIterator.h"
#include "tools/tagging/marks/AnnotZones.h"
#include "tools/tagging/marks/JoinRuns.h"
#include "tools/tagging/marks/MarkWriter.h"
#include "tools/tagging/marks/SpaceFont.h"
#include "tools/tagging/zones/StructureOutput.h"

namespace qox::PDF::structure_zones {
namespace {

void Mark(const Page& page, StructureZone& zones, const Font& space_font) {
  AnnotZones annots(page, zones);
  const std::unique_ptr<Content> content = ContentMapper(zones, annots.GetFreeLinks()).Map(page);
  DissolveSpans(zones);
  // The links need the marks that the mapping made. JoinRuns comes later because it looks at
  // neighbours in the tree, which placing links changes. The content points to zones, so empty
  // ones go last.
  annots.Place();
  JoinRuns(*content, zones);
  MarkWriter(space_font).Write(page, *content);
  page.GetSDFObj()->PutName("Tabs", SDF::N::S);  // the order of the structure is that of the keyboard, too
  RemoveEmptyZones(zones);
}

}  // namespace

DocumentTagger::DocumentTagger(PDFDoc doc, StringRef description)
    : m_doc(std::move(doc)), m_pages(ReadZones(description)), m_space_font(CreateSpaceFont(m_doc.GetDocument())) {
  // If a number is described twice, the first one counts. The pointers lead into m_pages, which
  // must not change from here on.
  for (PageZones& page : m_pages) m_by_number.try_emplace(page.page_number, &page);
}

PageZones* DocumentTagger::Find(uint32_t page_number) {
  const auto found = m_by_number.find(static_cast<int32_t>(page_number));
  return found == m_by_number.end() ? nullptr : found->second;
}

void DocumentTagger::MarkPage(const Page& page, uint32_t number) {
  PageZones* const zones = Find(number);
  if (!zones) return;
  try {
    // Some documents have one page in many places; its marks can't have many meanings.
    QOX_REQUIRE(m_marked.insert(page.GetSDFObj()->GetDirect()).second, "The page is there twice");
    MoveToPage(*zones, page);
    Mark(page, *zones->root, m_space_font);
  } catch (const Common::Exception&) {
    // Without kids, the page has nothing to add to the structure later.
    zones->root->kids.clear();
    throw;
  }
}

void DocumentTagger::WriteStructure(const std::string& figure_prefix) {
  StructureOutput output(m_doc, figure_prefix);
  for (PageIterator page = m_doc.GetPageIterator(1); !page.AtEnd(); ++page)
    if (const PageZones* const zones = Find(page.GetPageNumber())) output.AddPage(page.Current(), *zones->root);
}

}  // namespace qox::PDF::structure_zones

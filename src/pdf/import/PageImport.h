// Copies pages from one document into another, with what they reach and no more: other pages stay behind, links point
// at the copies, form fields, layers and names join those of the destination.
#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "pdf/doc/PDFDoc.h"

namespace qox::SDF {
class ImportObjClonerMap;
}

namespace qox::PDF {

// Marks a copy that was made for its document and is in no page tree yet.
constexpr char kFreshPage[] = "__kavello_tag";

using PageMap = std::map<const SDF::Obj*, SDF::Obj*>;  // from a page to its copy

enum PageImportFlags : uint32_t {
  e_import_bookmarks = 1,
  e_import_goto_bookmarks = 2,  // bookmarks, but of their actions only those that go to a page
  e_skip_structure = 8,
  e_skip_form = 0x100,  // and scripts: the copy will only be looked at
};

// The copies, in the order of the list, are not yet in the destination's page tree. `position` is the page number where
// the caller will put them. The cloner remembers what it copied: pages imported with the same one share it.
std::vector<Page> ImportPages(PDFDoc& destination, const std::vector<Page>& pages, SDF::ImportObjClonerMap& cloner,
                              uint32_t flags, int32_t position);
std::vector<Page> ImportPages(PDFDoc& destination, const std::vector<Page>& pages, uint32_t flags, int32_t position);

// All pages, behind those that are there, with their bookmarks.
void AppendAllPages(PDFDoc& destination, const PDFDoc& source);

// The logical structure of pages that the cloner copied before, behind that of the destination.
void ImportStructure(PDFDoc& destination, const std::vector<Page>& pages, SDF::ImportObjClonerMap& cloner);

// After a page was copied inside its document: its widgets get fields of their own.
void FixCopiedAnnots(PDFDoc& doc, Page source, Page copy);

}  // namespace qox::PDF

// The bookmarks that come along with pages into another document: those that lead to the pages, those with actions of
// other kinds, and the ones above them.
#pragma once

#include "pdf/import/PageImport.h"
#include "sdf/import/ImportObjCloner.h"

namespace qox::PDF {

void MergeOutline(const PDFDoc& source, const PageMap& pages, PDFDoc& destination, SDF::ImportObjClonerBase& cloner,
                  uint32_t flags, bool at_front);

}  // namespace qox::PDF

// Opening a document: its tables are read, and when they are damaged the whole file is.
#pragma once

#include <memory>

#include "base/core/RefCounted.h"
#include "io/streams/Filter.h"

namespace qox::SDF {

class Document;

// Of a document that was just made. Without its password, an encrypted one opens but can't be read yet. With
// `check_pages`, a file whose page tree leads nowhere counts as damaged.
void Open(Document& doc, std::unique_ptr<Filters::Filter> file, bool check_pages);

// Opens a file whose syntax is to be checked for a level of PDF/A, see PDFAComplianceImpl.h.
RefPtr<Document> OpenForCheck(std::unique_ptr<Filters::Filter> file, int level);

// From now on, the document reads from this file.
void Attach(Document& doc, std::unique_ptr<Filters::Filter> file);

}  // namespace qox::SDF

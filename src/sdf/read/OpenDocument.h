// Opening a document: its tables are read, and when they are damaged the whole file is.
#pragma once

#include <memory>

#include "io/streams/Filter.h"

namespace qox::SDF {

class Document;

// Of a document that was just made. Without its password, an encrypted one opens but can't be read yet. With
// `check_pages`, a file whose page tree leads nowhere counts as damaged.
void Open(Document& doc, std::unique_ptr<Filters::Filter> file, bool check_pages);

// From now on, the document reads from this file.
void Attach(Document& doc, std::unique_ptr<Filters::Filter> file);

}  // namespace qox::SDF

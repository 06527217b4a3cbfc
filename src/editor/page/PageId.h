// Names by which callers know a page for good, whatever comes before it in the document.
#pragma once

#include <string>

#include "pdf/doc/Page.h"

namespace qox::PDF::Editor {

// That which the page has, else one that follows from its object and the document
std::string GetPageId(const Page& page);
void StorePageId(const Page& page);  // with an edit of the page: objects may get new numbers when the file is saved

}  // namespace qox::PDF::Editor

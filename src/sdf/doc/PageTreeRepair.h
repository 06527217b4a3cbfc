// Page trees of damaged files.
#pragma once

namespace qox::SDF {

class Document;
class Obj;

// Makes a new page tree of the pages that a damaged file has, in their order. False when it has none.
bool GatherPages(Document& doc, Obj& catalog);

// Gives each place in the tree a page, a blank one where there is none, and each node its right /Count. With
// `numbers_pages`, each page becomes an object of its own: callers who have a direct one in hand lose it.
void RepairPageTree(Document& doc, bool numbers_pages = true);

}  // namespace qox::SDF

/*
 * One function trims the catalog, pages and form streams to fixed lists of entries; the other
 * compares the targets of named destinations with the pages that the document still has, and
 * erases the names whose page isn't among them.
 */
#include "tools/optimize/CleanUp.h"

#include <set>
#include <string>
#include <string_view>

#include "base/core/Exception.h"
#include "pdf/doc/Destination.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/NameTree.h"
#include "tools/content/AllObjects.h"
#include "tools/content/KnownEntries.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

void RemoveUnknownEntries(const PDFDoc& doc) {
  KeepKnownEntries(*doc.GetRoot(), kCatalogEntries);
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    if (page.Current().IsValid()) KeepKnownEntries(*page.Current().GetSDFObj(), kPageEntries);
  }
  ForEachObject(doc.GetDocument(), [](SDF::Indirect& object) {
    if (object.IsStream() && SDF::HasName(&object, N::Subtype, N::Form)) KeepKnownEntries(object, kFormEntries);
  });
}

void RemoveDanglingDests(const PDFDoc& doc) {
  SDF::NameTree names = SDF::NameTree::Find(doc.GetDocument(), N::Dests);
  if (!names.IsValid()) return;
  std::set<const Obj*> pages;
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    if (page.Current().IsValid()) pages.insert(page.Current().GetSDFObj()->GetDirect());
  }
  std::vector<std::string> dangling;
  for (SDF::NTreeNode name = names.GetIteratorBegin(); !name.AtEnd(); name.Next()) {
    try {
      // A name leads to the place itself or to a dictionary that holds it under /D.
      Obj* const place = name.Value()->IsDict() ? SDF::FindLive(name.Value(), N::D) : name.Value();
      const Destination destination(place);
      const Obj* const page = destination.IsValid() ? destination.GetPage() : nullptr;
      // A place may give its page as a number instead of an object. Such a name stays, since it
      // takes a page dictionary missing from the set to count as dangling.
      if (page && page->IsDict() && !pages.contains(page->GetDirect()))
        dangling.push_back(SDF::BytesOf(*name.Key()).ToStdString());
    } catch (const Common::Exception&) {  // a damaged one may still mean something to others
    }
  }
  // Erased after the walk, as the iterator stands in the tree during it.
  for (const std::string& name : dangling) names.Erase(name);
}

}  // namespace qox::PDF

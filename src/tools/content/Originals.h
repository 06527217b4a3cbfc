// Content that pages showed before they were rewritten. Resources that other pages share with them would keep it in the
// file: what no page shows any more is freed, whoever refers to it.
//
//   originals.Add(page);    // before it is rewritten
//   originals.Free();       // once, when all pages are
#pragma once

#include <set>

#include "pdf/doc/PDFDoc.h"
#include "tools/content/UnusedResources.h"

namespace qox::PDF {

class Originals {
public:
  explicit Originals(PDFDoc& doc) : m_doc(doc) {}
  void Add(const Page& page);
  // Before it is removed: the logical structure may lead to it, and forms and names to its appearances.
  void AddAnnotation(const SDF::Obj& annot);
  void Free();

private:
  void AddResources(SDF::Obj* resources);
  void PruneFonts();

  PDFDoc& m_doc;
  std::set<const SDF::Obj*> m_pages;
  std::set<const SDF::Indirect*> m_resources;  // that were seen; others belong to one page
  ResourceLists m_lists;
  std::set<SDF::Indirect*> m_originals;
};

}  // namespace qox::PDF

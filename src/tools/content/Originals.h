// Content that pages showed before they were rewritten. Resources that other pages share with them would keep it in the
// file: what no page shows any more is freed, whoever refers to it.
//
//   originals.Add(page, resources);  // those that the page had before
//   originals.Free();                // once, when all pages are rewritten
#pragma once

#include <set>

#include "pdf/doc/PDFDoc.h"

namespace qox::PDF {

class Originals {
public:
  explicit Originals(PDFDoc& doc) : m_doc(doc) {}
  void Add(const Page& page, SDF::Obj* old_resources);
  void Free();

private:
  PDFDoc& m_doc;
  std::set<const SDF::Obj*> m_pages, m_resources;
  std::set<SDF::Indirect*> m_originals;
};

}  // namespace qox::PDF

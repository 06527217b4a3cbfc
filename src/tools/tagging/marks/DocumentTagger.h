// Gives a whole document a logical structure, made from a description of its pages (see PageZones.h).
//
//   DocumentTagger tagger(doc, description);
//   for each page: tagger.MarkPage(page, number);
//   tagger.WriteStructure("Figure");
#pragma once

#include <map>
#include <set>

#include "pdf/doc/PDFDoc.h"
#include "pdf/font/Font.h"
#include "tools/tagging/zones/PageZones.h"

namespace qox::PDF::structure_zones {

class DocumentTagger {
public:
  DocumentTagger(PDFDoc doc, StringRef description);  // an error for one that says nothing

  // Pages without a description stay as they are, and so does one that raises an error: it gets no structure.
  void MarkPage(const Page& page, uint32_t number);
  void WriteStructure(const std::string& figure_prefix);

private:
  PageZones* Find(uint32_t page_number);

  PDFDoc m_doc;
  std::vector<PageZones> m_pages;
  std::map<int32_t, PageZones*> m_by_number;
  std::set<const SDF::Obj*> m_marked;
  Font m_space_font;
};

}  // namespace qox::PDF::structure_zones

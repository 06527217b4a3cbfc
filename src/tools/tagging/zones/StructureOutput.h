// Writes zones as the logical structure of a document, page by page. Marks must have been written into the content.
#pragma once

#include "pdf/doc/PDFDoc.h"
#include "pdf/structure/STree.h"
#include "tools/tagging/zones/StructureZone.h"

namespace qox::PDF::structure_zones {

class StructureOutput {
public:
  // What the document had is gone. Without a prefix for their numbers, figures are called after their kind.
  StructureOutput(PDFDoc doc, std::string figure_prefix);
  void AddPage(const Page& page, const StructureZone& zones);

private:
  using Element = Struct::SElement;

  void Write(const StructureZone& zone, Element& parent);
  void WriteKids(const StructureZone& zone, Element& element);
  Element AddElement(const StructureZone& zone, StringRef type, Element& parent);
  std::string GetHeadingType(int32_t level);
  void DescribeFigure(const StructureZone& zone, Element& element);
  void WriteTable(const StructureZone& table, Element& parent);
  void WriteTocItem(const StructureZone& item, Element& parent);
  void WriteAnnotation(const StructureZone& zone, Element& parent);

  PDFDoc m_doc;
  const std::string m_figure_prefix;
  Element m_document;
  Page m_page;
  std::vector<int32_t> m_headings;  // the levels of those that are open
  uint32_t m_images = 0, m_graphics = 0;
};

}  // namespace qox::PDF::structure_zones

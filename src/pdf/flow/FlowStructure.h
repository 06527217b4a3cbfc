// The logical structure of pages that come from a layout: an element for each of its tags, below one for all of them.
#pragma once

#include "layout/drawing/ContentHandler.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/structure/STree.h"

namespace qox::PDF {

class FlowStructure {
public:
  explicit FlowStructure(const PDFDoc& doc) : m_doc(doc) {}

  void BeginPage(const Page& page);
  uint32_t AddMark(const Layout::Tag& tag);  // its number, for content of this page
  void EndPage();

private:
  SDF::Obj& GetTop();
  SDF::Obj& GetElement(const Layout::Tag& tag);

  PDFDoc m_doc;
  // Objects by their numbers: between two pages callers may do with the document what they like. 0: none
  uint32_t m_top = 0;
  uint32_t m_element = 0, m_element_page = 0;
  uint32_t m_serial = 0;  // of the tag that the last element stands for

  Page m_page;
  SDF::Obj* m_marks = nullptr;  // the elements of this page's marks
};

}  // namespace qox::PDF

// The logical structure of pages that come from a layout: an element for each of its tags, below one for all of them.
#pragma once

#include <span>
#include <unordered_map>

#include "layout/drawing/ContentHandler.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/structure/STree.h"
#include "sdf/doc/KeptObj.h"

namespace qox::PDF {

// Whether tags may have this type: one of PDF, or one that readers are told to take for such
bool IsStructureType(StringRef name);

class FlowStructure {
public:
  explicit FlowStructure(const PDFDoc& doc) : m_doc(doc) {}

  void BeginPage(const Page& page);
  // For content of this page in the last of these tags, which lie in each other. Returns the number of its mark.
  uint32_t AddMark(std::span<const Layout::Tag> tags);
  // For tags that are there without content, too
  void AddElements(std::span<const Layout::Tag> tags) { Reach(tags); }
  // That of the last tag; null when it has no mark.
  SDF::Obj* FindElement(std::span<const Layout::Tag> tags) const;
  void EndPage();

private:
  // Between two pages callers may do with the document what they like.
  struct Known {
    SDF::KeptObj element = {};
    SDF::KeptObj first_page = {};  // where it began
    uint32_t last_page = 0;        // counted
  };

  Known& Reach(std::span<const Layout::Tag> tags);  // the last of them; makes those that are missing
  SDF::Obj& GetTop();
  SDF::Obj& AddElement(const Layout::Tag& tag, SDF::Obj& parent);

  PDFDoc m_doc;
  SDF::KeptObj m_top;
  std::unordered_map<uint64_t, Known> m_elements;  // by the serials of their tags; those that may still go on

  Page m_page;
  uint32_t m_page_count = 0;
  SDF::Obj* m_marks = nullptr;  // the elements of this page's marks
};

}  // namespace qox::PDF

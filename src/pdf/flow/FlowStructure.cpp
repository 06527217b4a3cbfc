#include "pdf/flow/FlowStructure.h"

#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;

void FlowStructure::BeginPage(const Page& page) {
  m_page = page;
  m_marks = nullptr;
}

uint32_t FlowStructure::AddMark(const Layout::Tag& tag) {
  SDF::Obj& element = GetElement(tag);
  if (!m_marks) m_marks = m_doc.GetSDFDoc().CreateIndirectArray();
  const auto number = static_cast<uint32_t>(m_marks->Size());
  m_marks->PushBack(&element);
  SDF::Obj& kids = SDF::GetOrCreateArray(element, N::K);
  if (m_page.GetSDFObj()->GetObjNum() == m_element_page) {
    kids.PushBackNumber(number);
  } else {  // it began on another page
    SDF::Obj& mark = *kids.PushBackDict();
    mark.PutName(N::Type, N::MCR);
    mark.Put(N::Pg, m_page.GetSDFObj());
    mark.PutNumber(N::MCID, number);
  }
  return number;
}

void FlowStructure::EndPage() {
  if (!m_marks) return;
  Struct::STree tree = Struct::STree::CreateFromPDFDoc(m_doc, true);
  tree.AddParentTreeEntries({{m_marks, m_page.GetSDFObj()}});
  m_page.GetSDFObj()->PutName(N::Tabs, N::S);
}

SDF::Obj& FlowStructure::GetElement(const Layout::Tag& tag) {
  SDF::Obj* known = m_element ? m_doc.GetImpl().GetObj(m_element) : nullptr;
  if (tag.serial == m_serial && known && !known->IsFree()) return *known;
  SDF::Obj& top = GetTop();
  SDF::Obj& element = *m_doc.GetSDFDoc().CreateIndirectDict();
  element.PutName(N::S, tag.type);
  element.Put(N::P, &top);
  element.Put(N::Pg, m_page.GetSDFObj());
  SDF::GetOrCreateArray(top, N::K).PushBack(&element);
  m_serial = tag.serial;
  m_element = element.GetObjNum();
  m_element_page = m_page.GetSDFObj()->GetObjNum();
  return element;
}

SDF::Obj& FlowStructure::GetTop() {
  if (m_top)
    if (SDF::Obj* known = m_doc.GetImpl().GetObj(m_top); !known->IsFree()) return *known;
  Struct::STree tree = Struct::STree::CreateFromPDFDoc(m_doc, true);
  Struct::SElement top = Struct::SElement::Create(m_doc.GetImpl(), "Document");
  tree.Insert(top, UINT32_MAX);
  SDF::GetOrCreateDict(*m_doc.GetRoot(), N::MarkInfo).PutBool("Marked", true);
  m_top = top.GetSDFObj()->GetObjNum();
  return *top.GetSDFObj();
}

}  // namespace qox::PDF

/*
 * Gives tagged content its place in the structure tree of the document. For each page the calls
 * run from BeginPage through AddMark and AddElements to EndPage. Reach turns nested tags into
 * elements and finds known ones by their serials, so that a paragraph running over the end of a
 * page stays one element. The elements of a page's marks gather in m_marks, which EndPage enters
 * in the parent tree.
 */
#include "pdf/flow/FlowStructure.h"

#include <algorithm>

#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;

namespace {

// Types that aren't those of PDF, and which ones readers may take them for
constexpr std::pair<const char*, const char*> kRoles[] = {{"Annotation", "Sect"},
                                                          {"Artifact", "Sect"},
                                                          {"Chart", "Sect"},
                                                          {"Chartsheet", "Part"},
                                                          {"Diagram", "Figure"},
                                                          {"DialogSheet", "Part"},
                                                          {"EndNote", "Note"},
                                                          {"Footer", "Sect"},
                                                          {"Footnote", "Note"},
                                                          {"Header", "Sect"},
                                                          {"InlineShape", "Sect"},
                                                          {"Macrosheet", "Part"},
                                                          {"Slide", "Part"},
                                                          {"Textbox", "Sect"},
                                                          {"Workbook", "Document"},
                                                          {"Worksheet", "Part"},
                                                          {"UL", "L"},
                                                          {"OL", "L"}};

// These go under the key A, as the spans in AddElement do, so a tag must not have both: the later
// dictionary would replace the earlier one.
void PutProperties(const Layout::Tag& tag, SDF::Obj& element) {
  SDF::Obj& attributes = *element.PutDict(N::A);
  attributes.PutName(N::O, "UserProperties");
  SDF::Obj& list = *attributes.PutArray(N::P);
  for (const auto& [name, value] : tag.properties) {
    SDF::Obj& property = *list.PushBackDict();
    property.PutText(N::N, UString(name));
    property.PutText(N::V, UString(value));
  }
}

// Most elements have one kid only, which then needs no array.
void AddKid(SDF::Obj& element, SDF::Obj* kid) {
  if (element.FindObj(N::K))
    Struct::SElement(&element).GetOrCreateKidsArray().PushBack(kid);
  else
    element.Put(N::K, kid);
}

// Roles that the document has already keep their meaning.
void AddRoles(SDF::Obj& roles) {
  for (const auto& [type, role] : kRoles)
    if (!roles.FindObj(type)) roles.PutName(type, role);
}

}  // namespace

bool IsStructureType(StringRef name) {
  // AddRoles puts the same table into the role map, so a type that passes here without being
  // standard has a role there.
  return Struct::IsStandardStructType(name) ||
         std::ranges::count(kRoles, name, [](const auto& role) { return StringRef(role.first); }) > 0;
}

// What wasn't seen on the last page doesn't go on.
void FlowStructure::BeginPage(const Page& page) {
  m_page = page;
  m_marks = nullptr;
  // This must come before the count goes up: when page 4 begins, the count is still 3, so elements
  // last reached on page 3 stay and those of page 2 go. A tag that returns after such a gap gets a
  // new element.
  std::erase_if(m_elements, [&](const auto& entry) { return entry.second.last_page < m_page_count; });
  ++m_page_count;
}

// Goes from the outermost tag to the innermost, each element being the parent of the next. There
// must be at least one tag, as the last entry is returned by reference.
FlowStructure::Known& FlowStructure::Reach(std::span<const Layout::Tag> tags) {
  SDF::Obj* element = &GetTop();
  Known* known = nullptr;
  for (const Layout::Tag& tag : tags) {
    known = &m_elements[tag.serial];
    SDF::Obj* found = known->element.Find();
    if (!found) {
      found = &AddElement(tag, *element);
      *known = {SDF::KeptObj(found), SDF::KeptObj(m_page.GetSDFObj())};
    }
    // The outer elements are noted as seen, too, or BeginPage would drop them while their content
    // still goes on.
    known->last_page = m_page_count;
    element = found;
  }
  return *known;
}

uint32_t FlowStructure::AddMark(std::span<const Layout::Tag> tags) {
  const Known& known = Reach(tags);
  SDF::Obj* element = known.element.Find();
  if (!m_marks) m_marks = m_doc.GetDocument().CreateIndirectArray();
  // The number is the index of the element in the array, by which the parent tree finds it, so it
  // is read before the push.
  const auto number = static_cast<uint32_t>(m_marks->Size());
  m_marks->PushBack(element);
  // A bare number refers to the page in the element's Pg, where it began. A paragraph with mark 5
  // there and mark 0 on the next page gets the kid 5, then a dictionary that names the new page.
  if (SDF::KeptObj(m_page.GetSDFObj()) == known.first_page) {
    AddKid(*element, new SDF::Number(number));
  } else {
    auto mark = std::make_unique<SDF::Dict>();
    mark->PutName(N::Type, N::MCR);
    mark->Put(N::Pg, m_page.GetSDFObj());
    mark->PutNumber(N::MCID, number);
    AddKid(*element, mark.release());
  }
  return number;
}

SDF::Obj* FlowStructure::FindElement(std::span<const Layout::Tag> tags) const {
  const auto known = tags.empty() ? m_elements.end() : m_elements.find(tags.back().serial);
  return known != m_elements.end() ? known->second.element.Find() : nullptr;
}

void FlowStructure::EndPage() {
  if (!m_marks) return;
  Struct::STree tree = Struct::STree::CreateFromPDFDoc(m_doc, true);
  tree.AddParentTreeEntries({{m_marks, m_page.GetSDFObj()}});
  // Readers then let the tab key follow the order of the structure.
  m_page.GetSDFObj()->PutName(N::Tabs, N::S);
}

SDF::Obj& FlowStructure::AddElement(const Layout::Tag& tag, SDF::Obj& parent) {
  SDF::Obj& element = *m_doc.GetDocument().CreateIndirectDict();
  element.PutName(N::S, tag.type);
  element.Put(N::P, &parent);
  element.Put(N::Pg, m_page.GetSDFObj());
  if (!tag.text.empty() || tag.type == StringRef("Figure")) element.PutText(N::Alt, UString(tag.text));
  // A span of 1 is what PDF assumes anyway: two columns and one row write ColSpan 2 alone.
  if (tag.columns > 1 || tag.rows > 1) {
    SDF::Obj& spans = *element.PutDict(N::A);
    spans.PutName(N::O, N::Table);
    if (tag.columns > 1) spans.PutNumber("ColSpan", tag.columns);
    if (tag.rows > 1) spans.PutNumber("RowSpan", tag.rows);
  }
  // Cells have none of these.
  if (!tag.properties.empty()) PutProperties(tag, element);
  AddKid(parent, &element);
  return element;
}

SDF::Obj& FlowStructure::GetTop() {
  if (SDF::Obj* known = m_top.Find()) return *known;
  Struct::STree tree = Struct::STree::CreateFromPDFDoc(m_doc, true);
  Struct::SElement top = Struct::SElement::Create(m_doc.GetDocument(), "Document");
  tree.Insert(top, UINT32_MAX);
  AddRoles(tree.GetOrCreateRoleMap());
  // This flag tells readers that the document is tagged; other entries of the dictionary stay.
  SDF::GetOrCreateDict(*m_doc.GetRoot(), N::MarkInfo).PutBool("Marked", true);
  m_top = SDF::KeptObj(top.GetSDFObj());
  return *top.GetSDFObj();
}

}  // namespace qox::PDF

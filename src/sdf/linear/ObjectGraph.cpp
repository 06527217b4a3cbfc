/*
 * Reads once each object that the trailer leads to and keeps its references as numbers, so that
 * later walks need not go through the objects. The constructor searches depth first from object 0
 * and calls Read for each new number; Read sets the node's flags and appends the references to the
 * shared m_references, of which the node keeps a slice. ReferencesOf hands out that slice, and
 * Walk follows it.
 */
#include "sdf/linear/ObjectGraph.h"

#include "sdf/doc/Document.h"
#include "sdf/linear/PageAttributes.h"
#include "sdf/objects/Visitors.h"
#include "sdf/streams/FileStream.h"
#include "sdf/write/ObjStreamPacker.h"
#include "sdf/write/ObjectWriting.h"

namespace qox::SDF {
namespace {

class ReferenceCollector final : public ContainerVisitor {
public:
  explicit ReferenceCollector(std::vector<uint32_t>& found) : m_found(found) {}

  void VisitIndirect(Indirect& object) override {
    if (object.GetNumber() && !object.IsFree()) m_found.push_back(object.GetNumber());
  }
  // The length of the data stands in the dictionary itself when it is written.
  void VisitStream(FileStream& stream) override {
    for (auto [key, value] : stream.GetStreamDict())
      if (key->Text() != "Length") value->Accept(*this);
  }
  // The four keys come first to fix the order, then again among the other entries. A reference
  // listed twice does no harm, as the constructor and Walk both skip a number they have been to.
  void VisitPage(const Obj& page) {
    constexpr N kFirst[] = {N::Annots, N::B, N::Resources, N::Contents};
    for (N key : kFirst)
      if (Obj* value = page.FindObj(key)) value->Accept(*this);
    for (auto [key, value] : page.Entries())
      if (key->Text() != "Parent" && key->Text() != "Thumb") value->Accept(*this);
  }

private:
  std::vector<uint32_t>& m_found;
};

bool IsPageDict(const Obj& value) {
  const Obj* type = value.IsDict() ? value.FindObj(N::Type) : nullptr;
  return type && type->IsName(N::Page);
}

bool IsHeavyStream(const Obj& value) {
  if (!value.IsStream()) return false;
  const Obj* subtype = value.FindObj(N::Subtype);
  // Embedded Type 1 and TrueType fonts have no Subtype, so Length1 gives them away.
  if (!subtype || !subtype->IsName()) return value.FindObj(N::Length1);
  return subtype->IsName(N::Image) || subtype->IsName(N::Type1C) || subtype->IsName(N::CIDFontType0C) ||
         subtype->IsName(N::OpenType);
}

}  // namespace

ObjectGraph::ObjectGraph(Document& doc, const PageAttributes& attributes, const std::vector<Indirect*>& pages)
    : m_objects(doc.xref.begin(), doc.xref.end()) {
  m_objects.insert(m_objects.end(), attributes.GetNewObjects().begin(), attributes.GetNewObjects().end());
  m_nodes.resize(m_objects.size());
  // Has to be set before Read, which goes by this flag to leave out Parent and Thumb.
  for (const Indirect* page : pages) m_nodes[page->GetNumber()].flags = e_page;
  std::vector<uint32_t> waiting = ReferencesIn(*m_objects[0]->GetDirect());
  ReferenceCollector collector(waiting);
  while (!waiting.empty()) {
    const uint32_t number = waiting.back();
    waiting.pop_back();
    if (m_nodes[number].flags & e_seen) continue;
    Read(number, attributes);
    const auto references = ReferencesOf(number);
    // Pushed in reverse, so that the first reference comes off next: 7, 5 goes on the stack as 5,
    // 7. The span must be used up before the next Read, which can move m_references.
    waiting.insert(waiting.end(), references.rbegin(), references.rend());
    if (!IsPage(number)) continue;
    // The page's own slice lacks what these two lead to, but it must be read as well, or it would
    // count as missing.
    for (N key : {N::Parent, N::Thumb})
      if (Obj* value = m_objects[number]->FindObj(key)) value->Accept(collector);
  }
  // It takes these to read object streams.
  for (N key : {N::Root, N::Encrypt})
    if (const Obj* value = m_objects[0]->FindObj(key)) m_nodes[value->GetObjNum()].flags &= ~e_packable;
}

void ObjectGraph::Read(uint32_t number, const PageAttributes& attributes) {
  Node& node = m_nodes[number];
  node.flags |= e_seen;
  const Obj* value = &ReadOrNull(*m_objects[number]);
  // The node stays without e_present and with a count of 0, so Walk passes it by.
  if (value->IsNull() || IsOldContainer(*value)) return;
  ObjHolder room;
  value = &attributes.ValueInFile(*m_objects[number], room);
  node.flags |= e_present;
  if (IsPageDict(*value)) node.flags |= e_page;
  if (IsHeavyStream(*value)) node.flags |= e_heavy;
  if (!IsPage(number) && MayBePacked(*value)) node.flags |= e_packable;
  node.first = static_cast<uint32_t>(m_references.size());
  ReferenceCollector collector(m_references);
  if (IsPage(number))
    collector.VisitPage(*value);
  else
    const_cast<Obj*>(value)->Accept(collector);
  node.count = static_cast<uint32_t>(m_references.size()) - node.first;
}

std::span<const uint32_t> ObjectGraph::ReferencesOf(uint32_t number) const noexcept {
  return std::span(m_references).subspan(m_nodes[number].first, m_nodes[number].count);
}

std::vector<uint32_t> ObjectGraph::ReferencesIn(Obj& value) const {
  std::vector<uint32_t> found;
  ReferenceCollector collector(found);
  value.Accept(collector);
  return found;
}

}  // namespace qox::SDF

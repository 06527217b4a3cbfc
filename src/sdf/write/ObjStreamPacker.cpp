#include "sdf/write/ObjStreamPacker.h"

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/PageTree.h"
#include "sdf/objects/Visitors.h"

namespace qox::SDF {
namespace {

bool HasName(const Obj& dict, N key, Key name) {
  const Obj* value = dict.FindObj(key);
  return value && value->IsName(name);
}

// A signature is written in place when it is known: it must lie in the open, and so must the field that names it.
bool IsSignature(const Obj& value) {
  return value.IsDict() &&
         (value.FindObj(N::ByteRange) || HasName(value, N::FT, N::Sig) || HasName(value, N::Type, N::Sig));
}

class Packer final : public ContainerVisitor {
public:
  Packer(Document& doc, const Indirect* encrypt) : m_doc(doc), m_seen(doc.xref.GetSize()) {
    m_seen[0] = true;
    if (encrypt) m_seen[encrypt->GetNumber()] = true;
    StartGroup();
  }

  ObjStreamGroups Run() {
    const std::vector<Indirect*> pages = ListPages(m_doc);
    for (const Indirect* page : pages) m_seen[page->GetNumber()] = true;
    const Obj& catalog = *m_doc.GetRoot();
    if (catalog.IsIndirect()) m_seen[catalog.GetObjNum()] = true;  // readers want it before they ask for a password
    for (N key : {N::Outlines, N::StructTreeRoot, N::Names, N::Pages, N::PageLabels}) {
      if (const DictIterator entry = catalog.Find(key); entry.Key()) Walk(*entry.Value());
    }
    StartGroup();
    for (Indirect* page : pages) Walk(*page->GetDirect());
    return std::move(m_groups);
  }

  void VisitIndirect(Indirect& object) override {
    const uint32_t number = object.GetNumber();
    if (number >= m_seen.size() || m_seen[number] || object.IsFree()) return;
    m_seen[number] = true;
    m_waiting.push_back(&object);
  }

private:
  void StartGroup() {
    if (m_groups.empty() || !m_groups.back().empty()) m_groups.emplace_back();
  }

  // All that is reached, in the order in which it is met.
  void Walk(Obj& start) {
    start.Accept(*this);
    for (size_t i = 0; i < m_waiting.size(); ++i) {
      Indirect& object = *m_waiting[i];
      try {
        Obj& value = *object.GetDirect();
        if (object.GetGenNum() == 0 && MayBePacked(value)) Add(object);
        value.Accept(*this);
      } catch (const Common::Exception&) {  // what can't be read is no matter of where it goes
      }
    }
    m_waiting.clear();
  }

  void Add(Indirect& object) {
    if (m_groups.back().size() == kMostInObjStream) StartGroup();
    m_groups.back().push_back(&object);
  }

  Document& m_doc;
  std::vector<bool> m_seen;
  std::vector<Indirect*> m_waiting;
  ObjStreamGroups m_groups;
};

}  // namespace

bool MayBePacked(const Obj& value) { return !value.IsStream() && !IsSignature(value); }

ObjStreamGroups PlanObjStreams(Document& doc, const Indirect* encrypt) {
  ObjStreamGroups groups = Packer(doc, encrypt).Run();
  if (!groups.empty() && groups.back().empty()) groups.pop_back();
  return groups;
}

}  // namespace qox::SDF

#include "forms/fdf/doc/FDFDoc.h"

#include "pdf/doc/FileSpec.h"
#include "sdf/objects/Lookup.h"
#include "sdf/save/Save.h"

namespace qox::FDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr uint32_t kSaveFlags = 0x22;
constexpr char kHeader[] = "%FDF-1.2";

// Where the fields are that were asked for, and below which nodes new ones belong.
class KnownFields final : public SDF::DocPart {
public:
  explicit KnownFields(SDF::DocImpl& doc) : m_doc(doc) {}
  void Restored() override { Forget(); }
  void Reopened() override { Forget(); }

  FDFFieldIterator Find(Obj* fields, const UString& name) {
    const std::lock_guard lock(m_lock);
    const auto known = m_places.find(name.Body());
    if (known != m_places.end() && known->second.IsInPlace(fields) && known->second.GetName() == name)
      return known->second;
    const uint64_t changes = m_doc.invalidator.CountChanges();
    if (known == m_places.end() && m_fields == fields && m_changes == changes) return {};  // still missing
    m_places.clear();
    m_fields = nullptr;
    for (FDFFieldIterator field(fields); !field.AtEnd(); field.Next())
      m_places.try_emplace(field.GetName().Body(), field);
    m_fields = fields;
    m_changes = changes;
    const auto found = m_places.find(name.Body());
    return found == m_places.end() ? FDFFieldIterator() : found->second;
  }
  Obj& Create(Obj& fields, const UString& name) {
    if (!m_tree || &m_tree->GetFields() != &fields) m_tree.emplace(fields);
    return m_tree->Create(name);
  }

private:
  void Forget() {
    m_places.clear();
    m_fields = nullptr;
    m_tree.reset();
  }

  SDF::DocImpl& m_doc;
  std::mutex m_lock;
  std::unordered_map<std::u16string, FDFFieldIterator> m_places;  // the first of each name
  const Obj* m_fields = nullptr;  // all of these are there, as they were after so many changes
  uint64_t m_changes = 0;
  std::optional<FDFFieldTree> m_tree;
};

}  // namespace

FDFDoc::FDFDoc() : m_doc(MakeRef<SDF::SDFDoc>()) {
  Obj& trailer = *m_doc->GetImpl().GetObj(0);
  trailer.Erase(N::Info);
  trailer.Put(N::Root, m_doc->CreateIndirectDict()).Value()->PutDict("FDF");
}

Obj* FDFDoc::FindFDF() const { return SDF::FindDict(m_doc->GetImpl().GetRoot(), "FDF"); }
Obj& FDFDoc::GetFDF() const { return *m_doc->GetImpl().GetRoot()->Get("FDF").Value(); }
Obj* FDFDoc::FindFields() const { return SDF::FindArray(FindFDF(), N::Fields); }

UString FDFDoc::GetPDFFileName() const {
  const Obj* const file = SDF::FindLive(&GetFDF(), N::F);
  return file ? PDF::IMPL_QOX_FileSpecGetFilePath(file) : UString();
}
void FDFDoc::SetPDFFileName(const UString& name) { GetFDF().PutText(N::F, name); }

FDFField FDFDoc::CreateField(const UString& name) {
  Obj& fields = SDF::GetOrCreateArray(GetFDF(), N::Fields);
  return {&m_doc->GetImpl().Part<KnownFields>().Create(fields, name), &fields};
}
FDFFieldIterator FDFDoc::FindField(const UString& name) const {
  return m_doc->GetImpl().Part<KnownFields>().Find(FindFields(), name);
}

void FDFDoc::Save(const UString& path) { SDF::SaveToPath(m_doc->GetImpl(), path, kSaveFlags, kHeader); }
std::span<const unsigned char> FDFDoc::SaveToBuffer() {
  return SDF::SaveToBuffer(m_doc->GetImpl(), kSaveFlags, kHeader);
}

}  // namespace qox::FDF

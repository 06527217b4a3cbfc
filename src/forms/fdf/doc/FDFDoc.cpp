/*
 * Gives a document the structure of FDF and finds, adds and saves the fields in it. A new one
 * starts with a catalog that has an empty /FDF; the list of fields comes with the first call of
 * CreateField. What speeds up finding and adding is kept as parts of the document, so that copies
 * of the handle share it.
 */
#include "forms/fdf/doc/FDFDoc.h"

#include "pdf/doc/FileSpec.h"
#include "pdf/field/FieldPlaces.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/save/Save.h"

namespace qox::FDF {

using SDF::N;
using SDF::Obj;

namespace {

constexpr uint32_t kSaveFlags = 0x22;
constexpr char kHeader[] = "%FDF-1.2";

// Below which nodes new fields belong.
class KnownNodes final : public SDF::DocPart {
public:
  explicit KnownNodes(SDF::Document&) noexcept {}
  // The tree points to objects of the document, which may be others after this, so the next call
  // of Create starts a new one.
  void Restored() override { m_tree.reset(); }
  void Reopened() override { m_tree.reset(); }

  Obj& Create(Obj& fields, const UString& name) {
    // A tree belongs to one array of fields. When /Fields has been replaced by another array, what
    // was known about the old one no longer counts.
    if (!m_tree || &m_tree->GetFields() != &fields) m_tree.emplace(fields);
    return m_tree->Create(name);
  }

private:
  std::optional<FDFFieldTree> m_tree;
};

}  // namespace

FDFDoc::FDFDoc() : m_doc(MakeRef<SDF::Document>()) {
  Obj& trailer = *m_doc->GetObj(0);
  trailer.Erase(N::Info);
  trailer.Put(N::Root, m_doc->CreateIndirectDict()).Value()->PutDict("FDF");
}

Obj* FDFDoc::FindFDF() const { return SDF::FindDict(m_doc->GetRoot(), "FDF"); }
Obj& FDFDoc::GetFDF() const { return *m_doc->GetRoot()->Get("FDF").Value(); }
Obj* FDFDoc::FindFields() const { return SDF::FindArray(FindFDF(), N::Fields); }

UString FDFDoc::GetPDFFileName() const {
  const Obj* const file = SDF::FindLive(&GetFDF(), N::F);
  return file ? PDF::FileSpec::GetFilePath(file) : UString();
}
void FDFDoc::SetPDFFileName(const UString& name) { GetFDF().PutText(N::F, name); }

FDFField FDFDoc::CreateField(const UString& name) {
  Obj& fields = SDF::GetOrCreateArray(GetFDF(), N::Fields);
  return {&m_doc->Part<KnownNodes>().Create(fields, name), &fields};
}
FDFFieldIterator FDFDoc::FindField(const UString& name) const {
  return m_doc->Part<PDF::FieldPlaces<FDFFieldIterator>>().Find(FindFields(), name);
}

void FDFDoc::Save(const UString& path) { SDF::SaveToPath(*m_doc, path, kSaveFlags, kHeader); }
std::span<const unsigned char> FDFDoc::SaveToBuffer() { return SDF::SaveToBuffer(*m_doc, kSaveFlags, kHeader); }

}  // namespace qox::FDF

// What the catalog says of the whole document.
#include "pdf/doc/PDFDoc.h"
#include "pdf/doc/PageLabel.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/NameTree.h"
#include "sdf/trees/NumberTree.h"

namespace qox::PDF {

using SDF::FindDict;
using SDF::N;
using SDF::Obj;

Obj* PDFDoc::GetOpenAction() const { return GetRoot()->FindObj(N::OpenAction); }
void PDFDoc::SetOpenAction(const Obj& action) { GetRoot()->PutCopy(N::OpenAction, action); }
Obj* PDFDoc::GetStructTree() const { return GetRoot()->FindObj(N::StructTreeRoot); }
Obj* PDFDoc::GetAcroForm() const { return GetRoot()->FindObj(N::AcroForm); }

bool PDFDoc::IsTagged() const {
  const Obj* info = FindDict(GetRoot(), N::MarkInfo);
  const Obj* marked = info ? info->FindObj(N::Marked) : nullptr;
  return marked && marked->IsBool() && marked->GetBool();
}

bool PDFDoc::IsXFA() const {
  const Obj* needed = GetRoot()->FindObj("NeedsRendering");
  return needed && needed->IsBool() && needed->GetBool() && GetPageCount() == 1;
}

Obj* PDFDoc::GetOCProperties() const { return FindDict(GetRoot(), N::OCProperties); }
Obj* PDFDoc::GetOCGConfig() const { return FindDict(GetOCProperties(), N::D); }
Obj* PDFDoc::GetOCGs() const {
  const Obj* properties = GetOCProperties();
  Obj* groups = properties ? properties->FindObj(N::OCGs) : nullptr;
  return groups && groups->IsArray() ? groups : nullptr;
}
bool PDFDoc::HasOC() const {
  const Obj* groups = GetOCGs();
  return groups && groups->Size() != 0 && GetOCGConfig();
}

void PDFDoc::AddFileAttachment(const UString& key, Obj* file_spec) {
  const auto bytes = UString(key.GetBuffer()).ConvertToPDFText();  // up to the first zero
  if (bytes.empty()) return;
  SDF::NameTree::Create(GetDocument(), N::EmbeddedFiles).Put(StringRef(bytes.data(), bytes.size()), file_spec);
}

PageLabel PDFDoc::GetPageLabel(uint32_t page_number) const {
  Obj* labels = GetRoot()->FindObj(N::PageLabels);
  if (!labels || page_number < 1 || page_number > GetPageCount()) return PageLabel();
  Obj* label = nullptr;
  int32_t first = 0;
  const SDF::NumberTree tree(labels);
  for (SDF::NTreeNode range = tree.GetIteratorNear(static_cast<int32_t>(page_number) - 1); !range.AtEnd();
       range.Next()) {
    const int32_t start = static_cast<int32_t>(range.Key()->GetNumber());
    if (start >= static_cast<int64_t>(page_number)) return PageLabel(label, first, start);
    label = range.Value();
    first = start + 1;
  }
  return PageLabel(label, first, -1);
}

void PDFDoc::SetPageLabel(uint32_t page_number, const PageLabel& label) {
  if (!label.IsValid() || page_number < 1 || page_number > GetPageCount()) return;
  Obj* labels = GetRoot()->FindObj(N::PageLabels);
  if (!labels) {
    labels = GetRoot()->Put(N::PageLabels, GetDocument().CreateIndirectDict()).Value();
    if (page_number > 1)
      SDF::NumberTree(labels).Put(0, PageLabel(GetDocument(), PageLabel::e_decimal, UString(), 1).GetSDFObj());
  }
  SDF::NumberTree(labels).Put(static_cast<int32_t>(page_number) - 1, label.GetSDFObj());
}

void PDFDoc::RemovePageLabel(uint32_t page_number) {
  const PageLabel label = GetPageLabel(page_number);
  if (!label.IsValid() || label.GetFirstPageNum() < 1) return;
  SDF::NumberTree labels(GetRoot()->FindObj(N::PageLabels));
  labels.Erase(label.GetFirstPageNum() - 1);
  if (labels.GetIteratorBegin().AtEnd()) GetRoot()->Erase(N::PageLabels);
}

}  // namespace qox::PDF

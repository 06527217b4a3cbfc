#include "pdf/annot/PageForm.h"

#include <set>

#include "base/core/Exception.h"
#include "io/codecs/Codecs.h"
#include "io/streams/NumberText.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/annot/AppearanceArea.h"
#include "pdf/content/EnclosedContent.h"
#include "pdf/import/PageImport.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/Visitors.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

// The content starts from a state of its own, wherever the form is drawn.
constexpr char kFirstState[] = "q 0 G 0 g 1 w 1 i 0 j 0 J 10 M [] 0 d\n";

// A dictionary that can be changed without the page noticing.
Obj& PutOwnDict(Obj& parent, N key, const Obj* original) {
  Obj& own = *parent.PutDict(key);
  if (original)
    for (const SDF::DictEntry entry : original->Entries()) own.PutCopy(entry.key->c_str(), *entry.value);
  return own;
}

std::string AddAppearance(Obj& forms, Obj& appearance) {
  for (size_t number = forms.Size();; ++number) {
    std::string name = "Fm" + std::to_string(number);
    if (forms.FindObj(name)) continue;
    forms.PutCopy(name, appearance);
    return name;
  }
}

void AppendAnnotation(Annot annot, Obj& forms, std::string& text) {
  if (!annot.IsShown(false)) return;
  const ShownAppearance appearance =
      GetShownAppearance(annot, [&]() -> SDF::Document& { return annot.GetSDFObj()->RequireDoc(); });
  const auto area = appearance.form ? GetAppearanceArea(appearance.rect, *appearance.form) : std::nullopt;
  if (!area) return;
  const Matrix2D m = FitAppearance(area->placed, appearance.rect);
  text += "\nq ";
  for (const double number : {m.m_a, m.m_b, m.m_c, m.m_d, m.m_h, m.m_v}) text += Filters::GetNumberText(number) + ' ';
  text += "cm /" + AddAppearance(forms, *appearance.form) + " Do Q ";
}

class Reached final : public SDF::ReferenceFollower {
public:
  explicit Reached(SDF::Indirect& start) { VisitIndirect(start); }
  bool Has(const Obj* object) const { return m_seen.contains(object); }

protected:
  bool Enter(SDF::Indirect& object) override { return m_seen.insert(&object).second; }

private:
  std::set<const Obj*> m_seen;
};

// The form has all of the page's content. Without its own, the copy that was made for the form takes no room.
void FreeContent(Obj& page, const Obj& form) {
  const Obj* const contents = page.FindObj(N::Contents);
  if (!contents) return;
  const Reached reached(*form.GetIndirect());
  std::set<SDF::Indirect*> streams;
  if (contents->IsStream()) streams.insert(contents->GetIndirect());
  for (size_t i = 0; contents->IsArray() && i < contents->Size(); ++i)
    if (contents->GetAt(i)->IsStream()) streams.insert(contents->GetAt(i)->GetIndirect());
  page.Erase(N::Contents);
  for (SDF::Indirect* const stream : streams)
    if (!reached.Has(stream)) page.RequireDoc().FreeObj(*stream);
}

}  // namespace

Obj& CreatePageForm(Page page) {
  const Obj* const page_dict = page.GetSDFObj();
  QOX_REQUIRE_AS("page_dict && page_dict->GetDoc()", page_dict && page_dict->GetDoc(), "Corrupt page");
  SDF::Document& doc = page_dict->RequireDoc();

  const SDF::ObjHolder form(new SDF::Dict);
  const Obj* const page_resources = page.FindInheritedAttribute(N::Resources);
  Obj& resources = PutOwnDict(*form, N::Resources, page_resources);
  Obj& forms = PutOwnDict(resources, N::XObject, SDF::FindDict(page_resources, N::XObject));
  const EnclosedContent content = PrepareToEnclose(page);
  std::string text = kFirstState + (content.balanced ? *content.balanced : ReadContent(page)) + '\n';
  for (int open = content.open_marks; open > 0; --open) text += "EMC ";
  for (int open = 1 + content.open_groups; open > 0; --open) text += "Q ";
  for (uint32_t i = 0, count = page.GetNumAnnots(); i < count; ++i) {
    try {
      AppendAnnotation(Annot(page.GetAnnot(i)), forms, text);
    } catch (const Common::Exception&) {  // a damaged one doesn't show on the page either
    }
  }

  Obj& stream = *doc.CreateIndirectStream(text.data(), text.size(), std::make_unique<Filters::FlateEncode>(nullptr));
  stream.PutName(N::Type, N::XObject);
  stream.PutName(N::Subtype, N::Form);
  stream.PutRect(N::BBox, page.GetCropBox());
  stream.PutMatrix(N::Matrix, page.GetDefaultMatrix());
  stream.PutCopy(N::Resources, resources);
  return stream;
}

Obj& CreatePageForm(Page page, PDFDoc& target) {
  const auto copies = ImportPages(target, {page}, e_skip_structure | e_skip_form, 0);
  QOX_REQUIRE_AS("imported_page.size() == 1", copies.size() == 1, "Error during page import");
  Obj& form = CreatePageForm(copies.front());
  FreeContent(*copies.front().GetSDFObj(), form);
  return form;
}

}  // namespace qox::PDF

#include "forms/fdf/merge/FDFMerge.h"

#include <unordered_map>

#include "base/text/Unicode.h"
#include "forms/fdf/extract/PageNumbers.h"
#include "forms/pages/AnnotExport.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldTree.h"
#include "pdf/field/FieldValue.h"
#include "sdf/import/Import.h"
#include "sdf/import/ImportObjCloner.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// An annotation without a name is known by its kind, place and text.
bool LookAlike(const Obj& a, const Obj& b) {
  const Rect rect = Annot(const_cast<Obj*>(&a)).GetRect(), other = Annot(const_cast<Obj*>(&b)).GetRect();
  const auto is_near = [](double x, double y) { return std::abs(x - y) < 0.006; };
  return Annot(const_cast<Obj*>(&a)).GetType() == Annot(const_cast<Obj*>(&b)).GetType() && is_near(rect.x1, other.x1) &&
         is_near(rect.y1, other.y1) && is_near(rect.x2, other.x2) && is_near(rect.y2, other.y2) &&
         SDF::FindText(&a, N::Contents) == SDF::FindText(&b, N::Contents);
}

// The look that a value of a switch stands for. Other programs write it as a string, in one encoding or the other.
SDF::ObjHolder ToState(Field field, const Obj& value) {
  const StringRef bytes = value.IsName() ? StringRef(value.GetName()) : SDF::BytesOf(value);
  const UString text = value.IsString() ? value.GetAsPDFText() : UString(bytes);
  for (const Obj* const widget : field.GetWidgets()) {
    const char* const state = FindOnState(widget);
    if (!state) continue;
    const StringRef name(state);
    if (name == bytes || UString(name, UString::e_src_ascii) == text ||
        (Uni::IsStrictUTF8(name) && UString(name) == text))
      return SDF::ObjHolder(new SDF::Name(SDF::Key(state)));
  }
  return SDF::ObjHolder(new SDF::Name(SDF::Key(bytes)));
}

// What a field says already is left alone, also where its widgets have lost their states.
bool SetValue(Field field, const Obj* value) {
  const Field::Type type = field.GetType();
  if (type == Field::e_signature || type == Field::e_button || (value && value->IsStream())) return false;
  const Obj* const old = GetFieldValue(field);
  if (type == Field::e_check || type == Field::e_radio) {
    const bool is_state = value && (value->IsString() || value->IsName());
    const SDF::ObjHolder state = is_state ? ToState(field, *value) : SDF::ObjHolder(new SDF::Name("Off"));
    const char* const old_state = old && old->IsName() ? old->GetName() : "Off";
    return StringRef(old_state) != StringRef(state->GetName()) && SetFieldValue(field, state.get());
  }
  const auto is_text = [](const Obj* text) { return !text || text->IsString(); };
  const auto get_text = [](const Obj* text) { return text ? text->GetAsPDFText() : UString(); };
  if (is_text(old) && is_text(value) && get_text(old) == get_text(value)) return false;
  return SetFieldValue(field, value);
}

void MergeFields(const PDFDoc& doc, const FDF::FDFDoc& fdf) {
  FDF::FDFFieldIterator source(fdf.FindFields());
  if (source.AtEnd()) return;
  std::unordered_map<std::u16string, Field> fields;
  for (FieldIterator field(doc.GetAcroForm()); !field.AtEnd(); field.Next()) {
    const Field named = field.Current().ResolveFieldDict();
    if (named.IsValid()) fields.try_emplace(named.GetName().Body(), named);
  }
  for (; !source.AtEnd(); source.Next()) {
    const auto found = fields.find(source.GetName().Body());
    if (found == fields.end()) continue;
    try {
      if (!SetValue(found->second, source.Current().GetValue())) continue;
    } catch (const FieldTypeException&) {  // it has no type
      continue;
    }
    for (Obj* const widget : found->second.GetWidgets()) RefreshAppearance(Annot(widget), {});
  }
}

class AnnotMerger {
public:
  AnnotMerger(PDFDoc& doc, const FDF::FDFDoc& fdf) : m_doc(doc), m_fields(doc.GetImpl()) {
    const Obj* const annots = SDF::FindArray(fdf.FindFDF(), N::Annots);
    for (size_t i = 0; annots && i < annots->Size(); ++i) {
      Obj* const annot = annots->GetAt(i);
      const Obj* const number = SDF::FindNumber(annot, "Page");
      if (!number || !(number->GetNumber() >= 0 && number->GetNumber() < doc.GetPageCount())) continue;
      const Page page = doc.FindPage(static_cast<uint32_t>(number->GetNumber()) + 1);
      if (page.IsValid() && !Has(page, *annot)) m_new.push_back({annot, page});
    }
  }

  void Run() {
    std::vector<Obj*> sources;
    for (const New& it : m_new) sources.push_back(it.source);
    SDF::ImportObjClonerSet cloner(m_doc.GetImpl(), nullptr);
    const std::vector<Obj*> copies = SDF::ImportObjHelper(sources, cloner);
    for (size_t i = 0; i < m_new.size(); ++i) Insert(m_new[i], copies[i]);
  }

private:
  struct New {
    Obj* source;
    Page page;
  };
  using Names = std::unordered_map<std::u16string, Obj*>;

  bool Has(Page page, const Obj& annot) {
    const UString name = SDF::FindText(&annot, N::NM);
    if (!name.Empty()) return FindByName(page, name.Body());
    for (uint32_t i = 0; i < page.GetNumAnnots(); ++i)
      if (Annot(page.GetAnnot(i)).IsValid() && LookAlike(annot, *page.GetAnnot(i))) return true;
    return false;
  }

  Obj* FindByName(Page page, const std::u16string& name) {
    const auto [names, is_new] = m_names.try_emplace(page.GetSDFObj());
    for (uint32_t i = 0; is_new && i < page.GetNumAnnots(); ++i) {
      Obj* const annot = page.GetAnnot(i);
      if (Annot(annot).IsValid()) names->second.try_emplace(GetAnnotName(*annot), annot);
    }
    const auto found = names->second.find(name);
    return found == names->second.end() ? nullptr : found->second;
  }

  void Insert(const New& it, Obj* copy) {
    copy->Erase("Page");
    // A reply to a comment that was there already belongs to that one.
    for (const N key : {N::IRT, N::Parent}) {
      const Obj* const other = SDF::FindLive(copy, key);
      const std::u16string name = !other              ? u""
                                  : other->IsDict()   ? SDF::FindText(other, N::NM).Body()
                                  : other->IsString() ? other->GetAsPDFText().Body()
                                                      : u"";
      Obj* const known = name.empty() ? nullptr : FindByName(it.page, name);
      if (known && known != other) copy->Put(key, known);
    }
    PointAtPages(m_doc, *copy);
    if (Annot(copy).GetType() == Annot::e_widget) copy = JoinField(*copy);
    if (!copy) return;
    Page page = it.page;
    page.AnnotInsert(page.GetNumAnnots(), copy, false);
    m_names[page.GetSDFObj()].try_emplace(GetAnnotName(*copy), copy);
    RefreshAppearance(Annot(copy), {.refresh_existing = false});
  }

  // Becomes a place of the field that it names. That one is made when the document lacks it. Null when it can't be one,
  // as that of a field of another type.
  Obj* JoinField(const Obj& copy) {
    const UString name = SDF::FindText(&copy, N::T);
    const Obj* const type = SDF::FindName(&copy, N::FT);
    if (name.Empty() || !type) return nullptr;
    try {
      UString remaining;
      const bool is_new = !m_fields.FindDeepest(name, remaining) || !remaining.Empty();
      bool joins_other = false;
      const Field::Type field_type = Field(const_cast<Obj*>(&copy)).GetTypeFromFT(*type);
      Obj& widget = *m_fields.Create(name, field_type, joins_other).GetSDFObj();
      for (const SDF::DictEntry entry : copy.Entries()) {
        const auto is_one_of = [&entry](std::initializer_list<std::string_view> keys) {
          return std::ranges::find(keys, entry.key->Text().View()) != keys.end();
        };
        if (is_one_of({"T", "N", "BC", "BG", "ButtonLabel", "R"})) continue;
        if (is_new || !is_one_of({"FT", "Ff", "V", "DA"})) widget.PutCopy(*entry.key, *entry.value);
      }
      RestoreLook(copy, widget);
      return &widget;
    } catch (const Common::Exception&) {
      return nullptr;
    }
  }

  static void RestoreLook(const Obj& copy, Obj& widget) {
    for (const char* const key : {"BC", "BG", "R"})
      if (const Obj* const value = SDF::FindLive(&copy, key)) SDF::GetOrCreateDict(widget, N::MK).PutCopy(key, *value);
    if (const UString label = SDF::FindText(&copy, "ButtonLabel"); !label.Empty())
      SDF::GetOrCreateDict(widget, N::MK).PutText(N::CA, label);
  }

  PDFDoc& m_doc;
  acroforms::FieldTree m_fields;
  std::vector<New> m_new;
  std::unordered_map<const Obj*, Names> m_names;  // of the annotations on each page
};

}  // namespace

std::u16string GetAnnotName(const Obj& annot) {
  const UString name = SDF::FindText(&annot, N::NM);
  return name.Empty() ? UString(StringRef(MakeAnnotName(Annot(const_cast<Obj*>(&annot))))).Body() : name.Body();
}

void MergeFDF(PDFDoc& doc, const FDF::FDFDoc& fdf) {
  fdf.GetFDF();  // an error when it is another kind of document
  AnnotMerger annots(doc, fdf);
  annots.Run();
  MergeFields(doc, fdf);
}

}  // namespace qox::PDF

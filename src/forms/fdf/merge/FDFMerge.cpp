#include "forms/fdf/merge/FDFMerge.h"

#include <unordered_map>
#include <unordered_set>

#include "base/text/Unicode.h"
#include "forms/fdf/extract/PageNumbers.h"
#include "forms/fdf/merge/WidgetJoiner.h"
#include "forms/fdf/xfdf/XFDFAttributes.h"
#include "forms/pages/AnnotExport.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldValue.h"
#include "sdf/import/Import.h"
#include "sdf/import/ImportObjCloner.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/Scripts.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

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

// The texts of a value, several for a choice. XML has one kind of line ends.
std::vector<std::u16string> GetTexts(const Obj* value) {
  std::vector<std::u16string> texts;
  const auto add = [&texts](const Obj& object) {
    const SDF::Str long_text(object.IsStream() ? SDF::GetObjText(&object) : UString());
    const std::string text = FDF::WriteText(object.IsStream() ? long_text : object);
    if (!text.empty()) texts.push_back(UString(StringRef(text)).Body());
  };
  if (value && !value->IsArray()) add(*value);
  for (size_t i = 0; value && value->IsArray() && i < value->Size(); ++i) add(*value->GetAt(i));
  return texts;
}

// What a field says already is left alone, also where its widgets have lost their states.
bool SetValue(Field field, const Obj* value) {
  const Field::Type type = field.GetType();
  if (type == Field::e_signature || type == Field::e_button || (value && value->IsStream())) return false;
  const Obj* const old = GetFieldValue(field);
  if (type == Field::e_check || type == Field::e_radio) {
    const bool is_state = value && (value->IsString() || value->IsName());
    const SDF::ObjHolder state = is_state ? ToState(field, *value) : SDF::ObjHolder(new SDF::Name("Off"));
    const std::vector<Obj*> widgets = field.GetWidgets();
    const Obj* const shown = type == Field::e_check && widgets.size() == 1 ? SDF::FindName(widgets[0], N::AS) : nullptr;
    const char* const old_state = shown ? shown->GetName() : old && old->IsName() ? old->GetName() : "Off";
    return StringRef(old_state) != StringRef(state->GetName()) && SetFieldValue(field, state.get());
  }
  return GetTexts(old) != GetTexts(value) && SetFieldValue(field, value);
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

// The annotations of a page, as incoming ones find them
class PageAnnots {
public:
  explicit PageAnnots(Page page) {
    for (uint32_t i = 0; i < page.GetNumAnnots(); ++i)
      if (Annot(page.GetAnnot(i)).IsValid()) Add(*page.GetAnnot(i));
  }

  void Add(Obj& annot) {
    m_by_name.try_emplace(GetAnnotName(annot), &annot);
    if (!SDF::FindLive(&annot, N::NM)) m_nameless.emplace(GetPlace(annot), &annot);
  }
  Obj* Find(const std::u16string& name) const {
    const auto found = m_by_name.find(name);
    return found == m_by_name.end() ? nullptr : found->second;
  }
  // Those without a name get another one when their document is written anew: they are known by what they show. Null
  // when there is none.
  Obj* Match(const Obj& annot) {
    const UString name = SDF::FindText(&annot, N::NM);
    if (Obj* const known = name.Empty() ? nullptr : Find(name.Body())) return known;
    for (const int64_t step : {-1, 0, 1}) {
      auto [at, end] = m_nameless.equal_range(GetPlace(annot) + step);
      for (; at != end; ++at) {
        if (!LookAlike(annot, *at->second) || !HasFieldOf(annot, *at->second)) continue;
        Obj* const known = at->second;
        m_nameless.erase(at);
        return known;
      }
    }
    return nullptr;
  }

private:
  static int64_t GetPlace(const Obj& annot) {
    const double left = Annot(const_cast<Obj*>(&annot)).GetRect().x1;
    return std::abs(left) < 1e9 ? std::llround(left) : 0;
  }
  static bool HasFieldOf(const Obj& annot, const Obj& known) {
    return !SDF::HasName(&annot, N::Subtype, N::Widget) ||
           Field(const_cast<Obj*>(&known)).GetName() == SDF::FindText(&annot, N::T);
  }

  std::unordered_map<std::u16string, Obj*> m_by_name;
  std::unordered_multimap<int64_t, Obj*> m_nameless;  // by their left sides
};

class AnnotMerger {
public:
  AnnotMerger(PDFDoc& doc, const FDF::FDFDoc& fdf, LookSources& looks) : m_doc(doc), m_joiner(doc), m_looks(looks) {
    const Obj* const annots = SDF::FindArray(fdf.FindFDF(), N::Annots);
    std::unordered_set<const Obj*> known;
    for (size_t i = 0; annots && i < annots->Size(); ++i) {
      const Page page = FindPage(*annots->GetAt(i));
      const Obj* const match = page.IsValid() ? GetKnown(page).Match(*annots->GetAt(i)) : nullptr;
      if (!match) continue;
      known.insert(annots->GetAt(i)->GetDirect());
      m_matches.insert(match->GetDirect());
    }
    for (size_t i = 0; annots && i < annots->Size(); ++i) {
      Obj* const annot = annots->GetAt(i);
      const Obj* const owner = SDF::HasName(annot, N::Subtype, N::Popup) ? SDF::FindDict(annot, N::Parent) : annot;
      const Page page = FindPage(*annot);
      if (!page.IsValid() || known.contains(annot->GetDirect()) || (owner && known.contains(owner->GetDirect())))
        continue;
      if (!SDF::HasName(annot, N::Subtype, N::Widget) || m_joiner.CanJoin(*annot)) m_new.push_back({annot, page});
    }
  }

  const std::unordered_set<const Obj*>& GetMatches() const noexcept { return m_matches; }

  void Run() {
    std::vector<Obj*> sources;
    for (const New& it : m_new) sources.push_back(it.source);
    SDF::ImportObjClonerSet cloner(m_doc.GetImpl(), nullptr);
    const std::vector<Obj*> copies = SDF::ImportObjHelper(sources, cloner);
    for (size_t i = 0; i < m_new.size(); ++i) Insert(m_new[i], *copies[i]);
  }

private:
  struct New {
    Obj* source;
    Page page;
  };

  Page FindPage(const Obj& annot) const {
    const Obj* const number = SDF::FindNumber(&annot, "Page");
    const bool is_there = number && number->GetNumber() >= 0 && number->GetNumber() < m_doc.GetPageCount();
    return is_there ? m_doc.FindPage(static_cast<uint32_t>(number->GetNumber()) + 1) : Page();
  }
  PageAnnots& GetKnown(Page page) { return m_known.try_emplace(page.GetSDFObj(), page).first->second; }

  void Insert(New it, Obj& copy) {
    copy.Erase("Page");
    copy.Erase("Aprefs");
    // A reply to a comment that was there already belongs to that one.
    for (const N key : {N::IRT, N::Parent}) {
      const Obj* const other = SDF::FindLive(&copy, key);
      const std::u16string name = !other              ? u""
                                  : other->IsDict()   ? SDF::FindText(other, N::NM).Body()
                                  : other->IsString() ? other->GetAsPDFText().Body()
                                                      : u"";
      Obj* const known = name.empty() ? nullptr : GetKnown(it.page).Find(name);
      if (known && known != other) copy.Put(key, known);
    }
    PointAtPages(m_doc, copy);
    const bool is_widget = SDF::HasName(&copy, N::Subtype, N::Widget);
    Obj& annot = is_widget ? m_joiner.Join(copy) : copy;
    const uint32_t index = it.page.GetNumAnnots();
    it.page.AnnotInsert(index, &annot, false);
    GetKnown(it.page).Add(annot);
    FindLooks(m_doc, *it.source, annot, index, m_looks);
    RefreshAppearance(Annot(&annot), {.refresh_existing = false});
    if (is_widget) RestoreOnState(copy, annot);
  }

  PDFDoc& m_doc;
  WidgetJoiner m_joiner;
  LookSources& m_looks;
  std::vector<New> m_new;
  std::unordered_set<const Obj*> m_matches;
  std::unordered_map<const Obj*, PageAnnots> m_known;  // by page
};

}  // namespace

std::u16string GetAnnotName(const Obj& annot) {
  const UString name = SDF::FindText(&annot, N::NM);
  return name.Empty() ? UString(StringRef(MakeAnnotName(Annot(const_cast<Obj*>(&annot))))).Body() : name.Body();
}

struct FDFMerger::Impl {
  const FDF::FDFDoc& fdf;
  AnnotMerger annots;
};

FDFMerger::FDFMerger(PDFDoc& doc, const FDF::FDFDoc& fdf, LookSources& looks) : m_doc(doc) {
  fdf.GetFDF();  // an error when it is another kind of document
  m_impl.reset(new Impl{fdf, {doc, fdf, looks}});
}
FDFMerger::~FDFMerger() = default;

bool FDFMerger::Knows(const Obj& annot) const { return m_impl->annots.GetMatches().contains(annot.GetDirect()); }

void FDFMerger::Run() {
  m_impl->annots.Run();
  MergeFields(m_doc, m_impl->fdf);
}

void MergeFDF(PDFDoc& doc, const FDF::FDFDoc& fdf) {
  LookSources none;
  FDFMerger(doc, fdf, none).Run();
}

}  // namespace qox::PDF

/*
 * Brings the annotations and fields of an FDF document into a document in two phases. Constructing
 * the merger only pairs incoming annotations with those of their pages and queues the ones that
 * are new. Run then imports and inserts the queue, restores form actions if the document had no
 * fields before, sets the calculation order and merges the field values last. Between the phases,
 * Knows and FindMatch answer from the pairing, so a caller can change or delete annotations before
 * the new ones come in.
 */
#include "forms/fdf/merge/FDFMerge.h"

#include <map>
#include <unordered_map>
#include <unordered_set>

#include "forms/fdf/describe/RestoredWidget.h"
#include "forms/fdf/extract/PageNumbers.h"
#include "forms/fdf/merge/AnnotChanges.h"
#include "forms/fdf/merge/FormActions.h"
#include "forms/fdf/merge/ValueMerge.h"
#include "forms/fdf/merge/WidgetChanges.h"
#include "forms/fdf/merge/WidgetJoiner.h"
#include "forms/pages/AnnotExport.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldValue.h"
#include "pdf/structure/STree.h"
#include "sdf/doc/Document.h"
#include "sdf/import/Import.h"
#include "sdf/import/ImportObjCloner.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

bool HasName(const Obj& annot) { return !SDF::FindText(&annot, N::NM).Empty(); }

// The annotations of a page, as incoming ones find them
class PageAnnots {
public:
  // A snapshot: annotations that are inserted or deleted later don't show in it. Nameless ones are
  // in both maps, under the name made for them and by place.
  explicit PageAnnots(Page page) {
    for (uint32_t i = 0; i < page.GetNumAnnots(); ++i) {
      Obj* const annot = page.GetAnnot(i);
      if (!Annot(annot).IsValid()) continue;
      // Of several with the same name, the first one stays.
      m_by_name.try_emplace(GetAnnotName(*annot), annot);
      if (!HasName(*annot)) m_nameless.emplace(GetPlace(*annot), annot);
    }
  }

  Obj* Find(const std::u16string& name) const {
    const auto found = m_by_name.find(name);
    return found == m_by_name.end() ? nullptr : found->second;
  }
  // Finds the annotation that this one describes, null when there is none. Annotations without a name get another one
  // whenever their document is written anew, so these are known by what they show. Each is found once.
  Obj* Match(const Obj& annot) {
    Obj* const named = FindNamed(annot);
    // A name of its own is enough. A made one can belong to another annotation by now, so that one
    // must also show the same and not be taken yet.
    if (named && (HasName(*named) || (ShowSame(annot, *named) && Take(*named)))) return named;
    // Left sides are rounded, and close ones can round apart: 10.499 gives 10 and 10.501 gives 11.
    // The neighbouring places are searched for this reason.
    for (const int64_t step : {-1, 0, 1}) {
      auto [at, end] = m_nameless.equal_range(GetPlace(annot) + step);
      for (; at != end; ++at) {
        if (!ShowSame(annot, *at->second)) continue;
        // Kept before the erase, which invalidates the iterator.
        Obj* const known = at->second;
        m_nameless.erase(at);
        return known;
      }
    }
    return nullptr;
  }
  // The same for one that may show something else now.
  Obj* MatchChanged(const Obj& annot) {
    Obj* const named = FindNamed(annot);
    // Take fails for annotations with a name of their own, as they aren't in m_nameless; Match has
    // paired those by name already.
    return named && IsMeant(annot, *named) && Take(*named) ? named : nullptr;
  }

private:
  Obj* FindNamed(const Obj& annot) const {
    const UString name = SDF::FindText(&annot, N::NM);
    return name.Empty() ? nullptr : Find(name.Body());
  }
  // False when another one was found to describe it.
  bool Take(const Obj& known) {
    // Several annotations can share a left side, so the pointer decides among them.
    auto [at, end] = m_nameless.equal_range(GetPlace(known));
    while (at != end && at->second != &known) ++at;
    if (at == end) return false;
    m_nameless.erase(at);
    return true;
  }
  static bool ShowSame(const Obj& annot, const Obj& known) {
    return LookAlike(annot, known) && HasFieldOf(annot, known);
  }
  static int64_t GetPlace(const Obj& annot) {
    const double left = Annot(const_cast<Obj*>(&annot)).GetRect().x1;
    // Huge values and NaN share place 0, since llround has no defined result for what doesn't fit.
    // 72.4 gives 72.
    return std::abs(left) < 1e9 ? std::llround(left) : 0;
  }
  static bool HasFieldOf(const Obj& annot, const Obj& known) {
    if (!SDF::HasName(&annot, N::Subtype, N::Widget)) return true;
    const UString name = Field(const_cast<Obj*>(&known)).GetName();
    return name.Empty() || name == SDF::FindText(&annot, N::T);  // damaged widgets don't lead to their field
  }

  std::unordered_map<std::u16string, Obj*> m_by_name;
  std::unordered_multimap<int64_t, Obj*> m_nameless;  // by their left sides
};

// The constructor pairs and Run inserts. In between, m_matches leads from the data to the
// document, and m_matched holds the document's side of the pairs.
class AnnotMerger {
public:
  // Three passes over the same list: what is unchanged finds its match first, then what changed,
  // and what is left over is queued in m_new. The order matters because a nameless annotation can
  // be taken only once.
  AnnotMerger(PDFDoc& doc, const FDF::FDFDoc& fdf, AppearanceSources& appearances, bool counts_widgets)
      : m_doc(doc), m_joiner(doc), m_described(FindDescribedFields(fdf)), m_appearances(appearances) {
    const Obj* const annots = SDF::FindArray(fdf.FindFDF(), N::Annots);
    std::unordered_set<const Obj*> known;
    WidgetsInOrder nameless(doc);
    const auto note = [&](const Obj& annot, Page page, Obj* match) {
      // Marks the incoming one as dealt with even without a match, which keeps repeated ones out
      // of the third pass.
      known.insert(annot.GetDirect());
      if (!match) return;
      NoteName(annot, page, *match);
      m_matches.emplace(annot.GetDirect(), match);
      m_matched.insert(match->GetDirect());
    };
    for (size_t i = 0; annots && i < annots->Size(); ++i) {
      const Obj& annot = *annots->GetAt(i);
      const Page page = FindPage(annot);
      if (!page.IsValid()) continue;
      const bool is_counted =
          counts_widgets && SDF::HasName(&annot, N::Subtype, N::Widget) && SDF::FindText(&annot, N::NM).Empty();
      // With counting, nameless widgets pair by their order within the field of that name. When
      // this gives none, they are matched like the others.
      Obj* match = is_counted ? nameless.Next(SDF::FindText(&annot, N::T)) : nullptr;
      if (!match) match = GetKnown(page).Match(annot);
      if (match) note(annot, page, match);
    }
    for (size_t i = 0; annots && i < annots->Size(); ++i) {  // what changed can't take the place of what didn't
      Obj& annot = *annots->GetAt(i);
      const Page page = FindPage(annot);
      if (!page.IsValid() || known.contains(annot.GetDirect())) continue;
      Obj* const match = GetKnown(page).MatchChanged(annot);
      // IsRepeated also remembers the first annotation of each list and name, so it has to see
      // every one that found no match here.
      if (match || IsRepeated(annot, page)) note(annot, page, match);
    }
    for (size_t i = 0; annots && i < annots->Size(); ++i) {
      Obj* const annot = annots->GetAt(i);
      // A pop-up goes with its comment: when that one is known already, a new pop-up would be a
      // second one.
      const Obj* const owner = SDF::HasName(annot, N::Subtype, N::Popup) ? SDF::FindDict(annot, N::Parent) : annot;
      const Page page = FindPage(*annot);
      if (!page.IsValid() || known.contains(annot->GetDirect()) || (owner && known.contains(owner->GetDirect())))
        continue;
      if (!SDF::HasName(annot, N::Subtype, N::Widget) || m_joiner.CanJoin(*annot)) m_new.push_back({annot, page});
    }
  }

  Obj* FindMatch(const Obj& annot) const {
    // Keys are direct objects, so that a reference and the object behind it find the same entry.
    const auto match = m_matches.find(annot.GetDirect());
    return match == m_matches.end() ? nullptr : match->second;
  }
  bool IsMatched(const Obj& annot) const { return m_matched.contains(annot.GetDirect()); }
  const std::unordered_set<const Obj*>& GetDrawn() const noexcept { return m_drawn; }

  void Run() {
    m_known.clear();  // some may have been deleted since
    std::vector<Obj*> sources;
    for (const New& it : m_new) sources.push_back(it.source);
    SDF::ImportObjClonerSet cloner(m_doc.GetDocument(), nullptr);
    // The loop below relies on the copies being in the order of the sources.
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
    // Pages count from 0 here but from 1 in FindPage. In a document of 3 pages, 2 leads to
    // FindPage(3), while 3 gives an invalid page, and the annotation is left out.
    const bool is_there = number && number->GetNumber() >= 0 && number->GetNumber() < m_doc.GetPageCount();
    return is_there ? m_doc.FindPage(static_cast<uint32_t>(number->GetNumber()) + 1) : Page();
  }
  // Pages may share their list of annotations. The data tell of such an annotation once for each page.
  bool IsRepeated(Obj& annot, Page page) {
    const UString name = SDF::FindText(&annot, N::NM);
    if (!page.GetAnnots() || name.Empty()) return false;
    // Only the same list reached from another page is a repetition. Two alike on one page both
    // come in.
    const auto [first, is_new] = m_first.try_emplace({page.GetAnnots(), name.Body()}, New{&annot, page});
    return !is_new && first->second.page.GetSDFObj() != page.GetSDFObj() && LookAlike(annot, *first->second.source);
  }
  void NoteName(const Obj& source, Page page, Obj& annot) {
    const UString name = SDF::FindText(&source, N::NM);
    // Kept under the name that the data use, which can differ from the one made for a nameless
    // match. Insert resolves replies by it.
    if (!name.Empty()) m_named.try_emplace({page.GetSDFObj(), name.Body()}, &annot);
  }
  PageAnnots& GetKnown(Page page) { return m_known.try_emplace(page.GetSDFObj(), page).first->second; }

  void Insert(New it, Obj& copy) {
    // These two entries serve the exchange only. FindAppearances reads the references from the
    // source, which keeps them.
    copy.Erase("Page");
    copy.Erase("Aprefs");
    // A reply to a comment that was there already belongs to that one.
    for (const N key : {N::IRT, N::Parent}) {
      const Obj* const other = SDF::FindLive(&copy, key);
      const std::u16string name = !other              ? u""
                                  : other->IsDict()   ? SDF::FindText(other, N::NM).Body()
                                  : other->IsString() ? other->GetAsPDFText().Body()
                                                      : u"";
      if (name.empty()) continue;
      // Pairs made from the data come before a search of the page by name.
      const auto named = m_named.find({it.page.GetSDFObj(), name});
      Obj* const known = named != m_named.end() ? named->second : GetKnown(it.page).Find(name);
      // A match found on the page alone must also pass IsMeant if the data bring the other
      // annotation along. A mere name has nothing more to compare.
      if (known && known != other && (named != m_named.end() || !other->IsDict() || IsMeant(*other, *known)))
        copy.Put(key, known);
    }
    Annot(&copy).DeleteCustomData(kTakesSignatureAppearance);
    AddPlainText(copy);
    PointAtPages(m_doc, copy);
    const bool is_widget = SDF::HasName(&copy, N::Subtype, N::Widget);
    // Has to come before the join, which takes the widget from this copy.
    if (is_widget) AddFieldEntries(copy);
    Obj& annot = is_widget ? m_joiner.Join(copy) : copy;
    // Read before the insertion, so it is the position that the annotation gets at the end of the
    // list.
    const uint32_t index = it.page.GetNumAnnots();
    it.page.AnnotInsert(index, &annot, false);
    NoteName(*it.source, it.page, annot);
    FindAppearances(m_doc, *it.source, annot, index, m_appearances);
    JoinStructure(it.page, annot);
    // Noted before DrawAppearance, or one drawn here would count as having come with the data.
    if (SDF::FindDict(&annot, N::AP)) m_drawn.insert(&annot);
    DrawAppearance(Annot(&annot), {.refresh_existing = false});
    if (!is_widget) return;
    RestoreOnState(copy, annot);
    ChooseAppearance(annot);
    // Freed last, since RestoreOnState still reads it. This relies on Join returning an object
    // other than the copy.
    m_doc.GetDocument().FreeObj(*copy.GetIndirect());
  }

  // The choices, scripts and limits of a field may stand apart from its widget, and then didn't come along with that.
  void AddFieldEntries(Obj& copy) const {
    const auto described = m_described.find(SDF::FindText(&copy, N::T).Body());
    if (described == m_described.end()) return;
    // A temporary object to restore the field into; it is freed again at the end.
    Obj& field = *m_doc.GetHandle()->CreateIndirectDict();
    FDF::RestoreField(*described->second, field);
    const auto add = [](const Obj& from, Obj& to) {
      for (const SDF::DictEntry entry : from.Entries())
        if (!to.FindObj(*entry.key)) to.PutCopy(*entry.key, *entry.value);
    };
    // Triggers are merged one by one first, because add skips a key that is there already: a copy
    // with /AA of its own would otherwise miss the field's other triggers.
    if (const Obj* const events = SDF::FindDict(&field, N::AA)) add(*events, SDF::GetOrCreateDict(copy, N::AA));
    add(field, copy);
    m_doc.GetDocument().FreeObj(*field.GetIndirect());
  }

  // Below the element of the logical structure that the data name by its identifier
  void JoinStructure(Page page, Obj& annot) const {
    constexpr char16_t kElement[] = u"StructNodeID";
    const UString id = Annot(&annot).GetCustomData(kElement);
    if (id.Empty()) return;
    // Removed whether or not the element is found, so the identifier doesn't stay in the document.
    Annot(&annot).DeleteCustomData(kElement);
    const Struct::STree tree(m_doc.GetStructTree());
    Struct::SElement element = tree.IsValid() ? tree.GetElement(id.ConvertToUtf8()) : Struct::SElement();
    if (element.IsValid()) element.CreateOBJR(page, annot);
  }

  PDFDoc& m_doc;
  WidgetJoiner m_joiner;
  FieldsByName m_described;
  AppearanceSources& m_appearances;
  std::vector<New> m_new;
  std::unordered_map<const Obj*, Obj*> m_matches;                 // of the data, and the document's own
  std::unordered_set<const Obj*> m_matched;                       // these
  std::unordered_set<const Obj*> m_drawn;                         // the new ones whose appearances came with the data
  std::unordered_map<const Obj*, PageAnnots> m_known;             // by page
  std::map<std::pair<const Obj*, std::u16string>, Obj*> m_named;  // by page and by what the data call them
  std::map<std::pair<const Obj*, std::u16string>, New> m_first;   // by list and name
};

// The scripts of fields that came in calculate in the order of their old form. One that the document has stays.
void OrderCalculations(const PDFDoc& doc, const FDF::FDFDoc& fdf) {
  const Obj* const names = SDF::FindArray(SDF::FindDict(fdf.FindFDF(), "PDFInfo"), "CalculationOrder");
  Obj* const form = doc.GetAcroForm();
  if (!names || names->Size() == 0 || !form || SDF::FindLive(form, N::CO)) return;
  std::vector<Obj*> fields;
  for (size_t i = 0; i < names->Size(); ++i)
    if (names->GetAt(i)->IsString())
      if (const Field field = FindField(form, names->GetAt(i)->GetAsPDFText()).Current().ResolveFieldDict();
          field.IsValid())
        fields.push_back(field.GetSDFObj());
  // Names that lead to no field are passed over. If none is left, no empty /CO is written.
  if (fields.empty()) return;
  Obj& order = *form->PutArray(N::CO);
  for (Obj* const field : fields) order.PushBack(field);
}

}  // namespace

std::u16string GetAnnotName(const Obj& annot) {
  const UString name = SDF::FindText(&annot, N::NM);
  return name.Empty() ? UString(StringRef(MakeAnnotName(Annot(const_cast<Obj*>(&annot))))).Body() : name.Body();
}

bool IsMeant(const Obj& data, const Obj& annot) {
  // Presumes that the caller found the annotation by its name, which isn't compared here.
  if (HasName(annot)) return true;
  const Annot first(const_cast<Obj*>(&data)), second(const_cast<Obj*>(&annot));
  if (first.GetType() != second.GetType()) return false;
  const UString date = SDF::FindText(&data, N::CreationDate), other_date = SDF::FindText(&annot, N::CreationDate);
  // With two dates these alone decide: the same place and text don't make up for different ones.
  if (!date.Empty() && !other_date.Empty()) return date == other_date;
  return HaveSamePlace(first, second) || SDF::FindText(&data, N::Contents) == SDF::FindText(&annot, N::Contents);
}

// Holds references to the FDF document, the target document and the appearances, so all three must
// outlive the merger.
struct FDFMerger::Impl {
  const FDF::FDFDoc& fdf;
  AnnotMerger annots;
};

FDFMerger::FDFMerger(PDFDoc& doc, const FDF::FDFDoc& fdf, AppearanceSources& appearances, bool counts_widgets)
    : m_doc(doc) {
  fdf.GetFDF();  // an error when it is another kind of document
  m_impl.reset(new Impl{fdf, {doc, fdf, appearances, counts_widgets}});
}
FDFMerger::~FDFMerger() = default;

bool FDFMerger::Knows(const Obj& annot) const { return m_impl->annots.IsMatched(annot); }
Obj* FDFMerger::FindMatch(const Obj& annot) const { return m_impl->annots.FindMatch(annot); }

void FDFMerger::Run() {
  // Asked before the annotations come in, as widgets among them can bring the first fields.
  const bool had_form = !FieldIterator(m_doc.GetAcroForm()).AtEnd();
  m_impl->annots.Run();
  if (!had_form && !FieldIterator(m_doc.GetAcroForm()).AtEnd()) RestoreFormActions(m_doc, m_impl->fdf);
  // Looks fields up by name, so those that came in must be in the form by now.
  OrderCalculations(m_doc, m_impl->fdf);
  MergeFields(m_doc, m_impl->fdf, m_impl->annots.GetDrawn());
}

void MergeFDF(PDFDoc& doc, const FDF::FDFDoc& fdf) {
  // Without opened files, references into other files find nothing, and the noted changes are
  // dropped.
  AppearanceSources none;
  FDFMerger(doc, fdf, none).Run();
}

}  // namespace qox::PDF

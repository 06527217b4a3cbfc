/*
 * Copies pages of one document into another together with the resources, annotations, form fields,
 * layers, scripts and structure they use. A first pass over the pages gathers what must not be
 * copied. The cloner then copies the pages under these exclusions, and only afterwards are
 * structure, layers, form, scripts and bookmarks merged, since they need the copies that the
 * cloner and the page map remember. Damage in the structure, an annotation or the scripts costs
 * that part, while a page that can't be copied ends the import. The copies come back outside the
 * page tree, for the caller to insert.
 */
#include "pdf/import/PageImport.h"

#include <map>
#include <optional>

#include "base/core/Exception.h"
#include "base/text/KeyDeduplicator.h"
#include "io/streams/MappedFile.h"
#include "pdf/import/AnnotImport.h"
#include "pdf/import/LayerImport.h"
#include "pdf/import/OutlineImport.h"
#include "pdf/import/StructureImport.h"
#include "sdf/doc/Document.h"
#include "sdf/import/Import.h"
#include "sdf/import/ImportObjCloner.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/NameTree.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

namespace {

// All that a copy of a page keeps; other entries tie it to its document.
constexpr const char* kPageKeys[] = {
    "Type",     "Contents", "Resources", "MediaBox",     "CropBox",      "Rotate",
    "Thumb",    "BleedBox", "TrimBox",   "ArtBox",       "Group",        "Annots",
    "PZ",       "Tabs",     "Dur",       "Trans",        "Metadata",     "PieceInfo",
    "UserUnit", "VP",       "AA",        "LastModified", "BoxColorInfo", "TemplateInstantiated"};
constexpr N kInheritedKeys[] = {N::MediaBox, N::Resources, N::Rotate, N::CropBox};

bool IsKeptWithPage(const char* key) {
  return std::any_of(std::begin(kPageKeys), std::end(kPageKeys),
                     [&](const char* kept) { return !std::strcmp(key, kept); });
}

// A bare destination stands for going there.
bool LeadsIntoDocument(const Obj* action) {
  // True for what can reach other pages: destinations given as an array or a name, and GoTo and
  // Rendition actions. Others, such as URI, are copied with the annotation.
  if (!action || action->IsFree()) return false;
  return !action->IsDict() || SDF::HasName(action, N::S, N::GoTo) || SDF::HasName(action, N::S, N::Rendition);
}

class PageImporter {
public:
  // The first page decides the source document, so the list must not be empty; ImportPages sees to
  // that. Positions up to 1 count as the front.
  PageImporter(PDFDoc& destination, const std::vector<Page>& pages, SDF::ImportObjClonerMap& cloner, uint32_t flags,
               int32_t position)
      : m_doc(destination),
        m_pages(pages),
        m_source(RefPtr<SDF::Document>(pages.front().GetSDFObj()->GetDoc())),
        m_cloner(cloner),
        m_flags(flags),
        m_at_front(position < 2),
        m_layers(m_source),
        m_form(m_doc, m_source, cloner) {}

  std::vector<Page> Run() {
    const Filters::FileWork work(m_source.GetDocument().source.get());
    PrepareStructure();
    for (Page page : m_pages) ExcludeFromPage(page);
    WithStructure([&](StructureImport& structure) { structure.Collect(m_excluded); });
    m_layers.Exclude(m_excluded);
    // The test reads m_imported while the cloner runs, so the loop above must have entered the
    // whole list by then. Otherwise a link from page 1 to page 2 would count as leading away,
    // though both are imported.
    m_excluded.tests.push_back([&](const Obj& object) { return IsOtherPage(object); });
    const SDF::ExclusionScope scope(m_cloner, m_excluded);

    CopyPages();
    WithStructure([&](StructureImport& structure) { structure.Merge(m_doc, m_cloner, m_at_front); });
    m_layers.Merge(m_doc, m_cloner);
    if (!(m_flags & e_skip_form)) MergeForm();
    if (m_flags & (e_import_bookmarks | e_import_goto_bookmarks))
      MergeOutline(m_source, m_page_map, m_doc, m_cloner, m_flags, m_at_front);
    return std::move(m_copies);
  }

private:
  // Damage in one part of the source costs that part.
  template <class Action>
  static bool Try(Action action) {
    // Only Common::Exception is held back, and what the action changed before it threw stays
    // changed.
    try {
      action();
      return true;
    } catch (const Common::Exception&) {
      return false;
    }
  }
  template <class Action>
  void WithStructure(Action action) {
    // After a failure the structure is dropped, so later steps skip it and the pages arrive
    // without it.
    if (m_structure && !Try([&] { action(*m_structure); })) m_structure.reset();
  }
  void PrepareStructure() {
    if (m_flags & e_skip_structure) return;
    Try([&] {
      if (m_source.GetStructTree()) m_structure.emplace(m_source);
    });
  }

  // Whatever leads to another page would bring it along, and through it the whole document.
  bool IsOtherPage(const Obj& object) const {
    if (!object.IsIndirect() || m_imported.contains(&object)) return false;
    return SDF::HasName(&object, N::Type, N::Page) || SDF::HasName(&object, N::Type, N::Pages);
  }
  void Exclude(const Obj& parent, const Obj* child) {
    if (child) m_excluded.by_parent[&parent].insert(child);
  }

  void ExcludeFromPage(Page page) {
    Obj* page_dict = page.GetSDFObj();
    QOX_REQUIRE_AS("page_dict && page_dict->IsIndirect()", page_dict && page_dict->GetDoc() == &m_source.GetDocument(),
                   "Page dictionary must be indirect object");
    m_imported.insert(page_dict);
    ExcludeTriggers(*page_dict);
    for (uint32_t i = 0; i < page.GetNumAnnots(); ++i)
      if (Obj* annot = page.GetAnnot(i); annot && !annot->IsFree() && annot->IsDict())
        Try([&] { ExcludeFromAnnot(*annot, *page_dict); });
    m_layers.AddUser(page.FindInheritedAttribute(N::Resources));
    std::set<const Obj*> kept;  // one object may stand under several keys
    for (SDF::DictEntry entry : page_dict->Entries())
      if (IsKeptWithPage(entry.key->c_str())) kept.insert(entry.value);
    // Exclusion goes by object, not by key: one that stands under both /Resources and an unlisted
    // key is in the kept set and gets copied. /Parent and /StructParents are unlisted, so what
    // they hold stays behind.
    for (SDF::DictEntry entry : page_dict->Entries())
      if (!kept.contains(entry.value)) Exclude(*page_dict, entry.value);
    WithStructure([&](StructureImport& structure) { structure.AddPage(page); });
  }

  void ExcludeFromAnnot(Obj& annot, const Obj& page) {
    if (Obj* parent = annot.FindObj(N::P); parent && parent != &page) Exclude(annot, parent);
    m_layers.AddUser(annot.FindObj(N::OC));
    m_layers.AddUser(annot.FindObj(N::AP));
    const bool is_widget = SDF::HasName(&annot, N::Subtype, N::Widget);
    if (SDF::HasName(&annot, N::Subtype, N::Link)) Exclude(annot, annot.FindObj(N::Dest));
    if (LeadsIntoDocument(annot.FindObj(N::A))) Exclude(annot, annot.FindObj(N::A));
    ExcludeTriggers(annot);
    if (!is_widget) return;
    m_has_widgets = true;
    // Through /Parent and /Kids the field tree would bring in widgets of other pages. The value of
    // a signature is left out too, since it vouches for the bytes of its own file.
    for (SDF::Key key : {N::Parent, N::Kids}) Exclude(annot, annot.FindObj(key));
    if (Field(&annot).IsValid() && Field(&annot).GetType() == Field::e_signature) Exclude(annot, annot.FindObj(N::V));
  }

  void ExcludeTriggers(const Obj& object) {
    const Obj* triggers = SDF::FindDict(&object, N::AA);
    if (!triggers) return;
    for (SDF::DictEntry entry : triggers->Entries())
      if (LeadsIntoDocument(entry.value)) Exclude(*triggers, entry.value);
  }

  void CopyPages() {
    try {
      for (Page page : m_pages) m_copies.push_back(CopyPage(page));
    } catch (const Common::Exception& error) {
      QOX_FAIL("An error occurred during page import: %s", error.GetMessage().c_str());
    }
  }

  // What the page has from the page tree becomes its own.
  Page CopyPage(Page page) {
    // The cloner gives back an earlier copy if it has one. That copy can't serve again when it is
    // in a tree or the list repeats its page: for the list P, P the second entry becomes a clone
    // of the first copy's dictionary.
    Obj* copy = SDF::ImportObjHelper({page.GetSDFObj()}, m_cloner).front();
    // No page stands twice in a page tree.
    if (copy->FindObj(N::Parent) || m_page_map.contains(page.GetSDFObj()))
      copy = m_doc.GetDocument().AddObj(copy->GetDirect()->Clone());
    for (N key : kInheritedKeys) {
      Obj* value = page.GetSDFObj()->FindObj(key) ? nullptr : page.FindInheritedAttribute(key);
      if (Obj* value_copy = value ? m_cloner.CloneObj(nullptr, *value) : nullptr) copy->Put(key, value_copy);
    }
    m_cloner.FillCopies();
    // TakePage duplicates a page that has /Parent; without it, the copy itself goes into the tree.
    copy->Erase(N::Parent);
    copy->PutBool(kFreshPage, true);
    // The first entry wins, so for a page listed twice the map names the first copy.
    m_page_map.emplace(page.GetSDFObj(), copy);
    return copy;
  }

  void MergeForm() {
    if (m_has_widgets || m_doc.GetAcroForm()) m_form.MergeResources();
    FixAnnots();
    Try([&] { m_form.MergeCalculationOrder(); });
    Try([&] { MergeScripts(); });
  }
  void FixAnnots() {
    AnnotImport annots(m_doc, m_form, m_page_map, [&](const Obj& source, Obj& widget) {
      WithStructure([&](StructureImport& structure) { structure.Redirect(m_cloner, source, widget); });
    });
    for (size_t i = 0; i < m_pages.size(); ++i) {
      const Page copy = m_copies[i];
      const std::vector<Obj*> sources = ListCopiedAnnots(m_pages[i]);
      // The page may share its list with a copy of an earlier import, from which some were deleted since.
      const bool is_whole = copy.GetNumAnnots() == sources.size();
      for (size_t k = 0; k < sources.size(); ++k) {
        const Obj* clone = is_whole ? nullptr : m_cloner.FindClone(*sources[k]);
        // In a whole list the k-th source annotation matches the k-th copy. If one of three was
        // deleted, the places differ and the copy is searched by its clone; one that isn't found
        // is passed over.
        const size_t place = is_whole ? k : clone ? copy.FindAnnot(*clone) : SIZE_MAX;
        if (place != SIZE_MAX) Try([&] { annots.Fix(*sources[k], copy, static_cast<uint32_t>(place)); });
      }
    }
  }
  std::vector<Obj*> ListCopiedAnnots(Page page) const {
    std::vector<Obj*> copied;
    // Direct annotations came along inside the page's list. Indirect ones count only if the cloner
    // copied them, as the others have no place in the copy.
    for (uint32_t i = 0; i < page.GetNumAnnots(); ++i)
      if (Obj* annot = page.GetAnnot(i); !annot->IsIndirect() || m_cloner.FindClone(*annot)) copied.push_back(annot);
    return copied;
  }

  void MergeScripts() {
    const SDF::NameTree scripts = SDF::NameTree::Find(m_source.GetDocument(), N::JavaScript);
    if (!scripts.IsValid()) return;
    SDF::NameTree merged = SDF::NameTree::Create(m_doc.GetDocument(), N::JavaScript);
    for (SDF::NTreeNode script = scripts.GetIteratorBegin(); !script.AtEnd(); script.Next()) {
      // A name counts as taken only if the destination has a different script under it. Two equal
      // scripts called init share that name, and the check below skips the second; if they differ,
      // the new one gets another name.
      const SimpleStringDeduplicator names([&](const std::string& name) {
        const Obj* other = merged.GetValue(name);
        SDF::EqualityOptions options;
        return other && !other->IsEqualValue(script.Value(), true, options);
      });
      const std::string name = names.Deduplicate(std::string(SDF::BytesOf(*script.Key()).View()));
      if (merged.GetValue(name)) continue;
      if (Obj* copy = m_cloner.CloneObj(nullptr, *script.Value())) merged.Put(name, copy);
      m_cloner.FillCopies();
    }
  }

  PDFDoc& m_doc;
  const std::vector<Page>& m_pages;
  // Members are built in the order of their declaration: m_layers and m_form are given m_source,
  // so it must stand before them.
  const PDFDoc m_source;
  SDF::ImportObjClonerMap& m_cloner;
  const uint32_t m_flags;
  const bool m_at_front;
  LayerImport m_layers;
  FormImport m_form;
  std::optional<StructureImport> m_structure;
  SDF::ImportExclusions m_excluded;
  std::set<const Obj*> m_imported;
  // m_copies[i] belongs to m_pages[i]; FixAnnots relies on it.
  std::vector<Page> m_copies;
  PageMap m_page_map;
  bool m_has_widgets = false;
};

}  // namespace

std::vector<Page> ImportPages(PDFDoc& destination, const std::vector<Page>& pages, SDF::ImportObjClonerMap& cloner,
                              uint32_t flags, int32_t position) {
  // Comes before the checks, which read the first page: InsertPages passes an empty list when the
  // source has none of the wanted pages.
  if (pages.empty()) return {};
  // Some files have their pages as direct objects; others belong to no document.
  const Obj* const first = pages.front().GetSDFObj();
  QOX_REQUIRE_AS("page_dict && page_dict->IsIndirect()", first && first->GetDoc(),
                 "Page dictionary must be indirect object");
  QOX_REQUIRE_AS("mp_sdf_doc != src_doc", first->GetDoc() != &destination.GetDocument(), "Same doc");
  return PageImporter(destination, pages, cloner, flags, position).Run();
}

std::vector<Page> ImportPages(PDFDoc& destination, const std::vector<Page>& pages, uint32_t flags, int32_t position) {
  // A cloner for this call only: pages of two calls that share a font bring it twice.
  SDF::ImportObjClonerMap cloner(destination.GetDocument());
  return ImportPages(destination, pages, cloner, flags, position);
}

}  // namespace qox::PDF

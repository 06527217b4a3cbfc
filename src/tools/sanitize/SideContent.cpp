#include "tools/sanitize/SideContent.h"

#include <algorithm>
#include <set>

#include "pdf/annot/Annot.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/NameTree.h"
#include "tools/content/AllObjects.h"
#include "tools/content/ContentWalk.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

constexpr const char* kSearchIndex = "SearchIndex";
// What a document was made from. Some word processors put it into the document, where only they find it: the trailer
// leads to it.
constexpr const char* kSourceFile = "AdditionalStreams";

bool HandleEntry(Obj* dictionary, SDF::Key key, Task task) {
  if (!SDF::FindLive(dictionary, key)) return false;
  if (task == Task::remove) dictionary->Erase(key);
  return true;
}

// Bookmarks below an item, or fields below a field: each with what lies below it and behind it
template <class Visit>
void ForEachBelow(Obj* first, std::initializer_list<SDF::Key> links, Visit visit) {
  std::vector<Obj*> waiting{first};
  for (std::set<const Obj*> seen; !waiting.empty();) {
    Obj* const item = waiting.back();
    waiting.pop_back();
    if (!item || item->IsFree() || !item->IsContainer() || !seen.insert(item->GetDirect()).second) continue;
    if (item->IsArray()) {
      for (size_t i = 0; i < item->Size(); ++i) waiting.push_back(item->GetAt(i));
      continue;
    }
    for (const SDF::Key link : links) waiting.push_back(SDF::FindLive(item, link));
    visit(*item);
  }
}

template <class Visit>
void ForEachContainer(PDFDoc& doc, Visit visit) {
  ForEachObject(doc.GetDocument(), [&](SDF::Indirect& object) { ForEachContainer(object, visit); });
}

bool IsFileSpec(const Obj& dictionary) { return SDF::FindDict(&dictionary, N::EF); }

// Finds or removes what programs keep in the catalog for themselves, but for the search index.
bool HandlePrivateData(Obj& catalog, Task task) {
  const Obj* const data = SDF::FindDict(&catalog, N::PieceInfo);
  const Obj* const index = SDF::FindLive(data, kSearchIndex);
  if (!data || data->Size() == (index ? 1 : 0)) return false;
  if (task == Task::find) return true;
  if (!index) return HandleEntry(&catalog, N::PieceInfo, task);
  SDF::ObjHolder rest(new SDF::Dict);
  rest->PutCopy(kSearchIndex, *index);
  catalog.Put(N::PieceInfo, std::move(rest));
  return true;
}

// Pages that nobody sees until a script adds a copy of them. Fields and the logical structure may lead to them, too.
// Damaged files may list pages that are seen, or even the catalog.
bool HandleTemplates(PDFDoc& doc, Task task) {
  constexpr const char* kTemplates = "Templates";
  std::set<SDF::Indirect*> hidden;
  const SDF::NameTree names = SDF::NameTree::Find(doc.GetDocument(), kTemplates);
  for (SDF::NTreeNode at = names.GetIteratorBegin(); !at.AtEnd(); at.Next()) {
    SDF::Indirect* const page = AsIndirect(at.Value());
    if (SDF::HasName(page, N::Type, "Template") || SDF::HasName(page, N::Type, N::Page)) hidden.insert(page);
  }
  const bool has_any = HandleEntry(SDF::FindDict(doc.GetRoot(), N::Names), kTemplates, task);
  if (task == Task::find || hidden.empty()) return has_any;
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page)
    hidden.erase(AsIndirect(page.Current().GetSDFObj()));
  for (SDF::Indirect* const page : hidden) doc.GetDocument().FreeObj(*page);
  return has_any;
}

}  // namespace

bool HandleMetadata(PDFDoc& doc, Task task) {
  Obj& trailer = **doc.GetDocument().xref.GetEntry(0);
  const Obj* const info = trailer.FindObj(N::Info);
  bool has_any = info && info->IsDict();
  if (task == Task::remove) trailer.Erase(N::Info);
  has_any |= HandleEntry(doc.GetRoot(), "EncryptMetadata", task);
  const Obj* const catalog = doc.GetRoot()->GetDirect();
  ForEachContainer(doc, [&](Obj& container) {  // pages and pictures have their own
    if (container.IsArray()) return;
    const Obj* const metadata = SDF::FindLive(&container, N::Metadata);
    if (metadata && metadata->IsStream()) has_any |= HandleEntry(&container, N::Metadata, task);
    if (&container != catalog) has_any |= HandleEntry(&container, N::PieceInfo, task);
  });
  return HandlePrivateData(*doc.GetRoot(), task) || has_any;
}

bool HandleActions(PDFDoc& doc, Task task) {
  bool has_any = HandleEntry(doc.GetRoot(), N::OpenAction, task) | HandleEntry(doc.GetRoot(), N::AA, task) |
                 HandleEntry(SDF::FindDict(doc.GetRoot(), N::Names), N::JavaScript, task) | HandleTemplates(doc, task);
  const auto handle = [&](Obj& item) {
    for (const N key : {N::A, N::AA, N::Dest}) has_any |= HandleEntry(&item, key, task);
  };
  ForEachBelow(doc.GetFirstBookmark(), {N::First, N::Next}, handle);
  ForEachBelow(SDF::FindArray(doc.GetAcroForm(), N::Fields), {N::Kids}, handle);
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    has_any |= HandleEntry(page.Current().GetSDFObj(), N::AA, task);
    for (uint32_t i = 0; i < page.Current().GetNumAnnots(); ++i) {
      if (page.Current().GetAnnot(i)->IsDict()) handle(*page.Current().GetAnnot(i));
    }
  }
  ForEachContainer(doc, [&](Obj& container) {  // something else may lead to scripts
    const bool is_script = SDF::HasName(&container, N::S, "JavaScript");
    if (is_script || SDF::HasName(&container, N::S, "Rendition")) has_any |= HandleEntry(&container, N::JS, task);
    if (is_script && task == Task::remove) container.Erase(N::S);
  });
  return has_any;
}

bool HandleBookmarks(PDFDoc& doc, Task task) { return HandleEntry(doc.GetRoot(), N::Outlines, task); }

bool HandleSearchIndices(PDFDoc& doc, Task task) {
  Obj* const data = SDF::FindDict(doc.GetRoot(), N::PieceInfo);
  return HandleEntry(data, kSearchIndex, task);
}

bool HandleEmbeddedFiles(PDFDoc& doc, Task task) {
  bool has_any = HandleEntry(SDF::FindDict(doc.GetRoot(), N::Names), N::EmbeddedFiles, task);
  has_any |= HandleEntry(*doc.GetDocument().xref.GetEntry(0), kSourceFile, task);
  if (task == Task::remove) doc.GetRoot()->Erase("Collection");  // it would show an empty list in place of the pages
  for (PageIterator page = doc.GetPageIterator(1); !page.AtEnd(); ++page) {
    Page current = page.Current();
    for (uint32_t i = current.GetNumAnnots(); i-- > 0;) {
      if (!Annot(current.GetAnnot(i)).Is(Annot::e_file_attachment)) continue;
      has_any = true;
      if (task == Task::remove) current.AnnotRemove(i);
    }
  }
  // Files belong to pages, pictures, annotations and others; some are only referred to, and those stay.
  ForEachContainer(doc, [&](Obj& container) {
    const Obj* const files = container.IsArray() ? nullptr : SDF::FindLive(&container, "AF");
    const bool has_files =
        files && ((files->IsArray() && files->Size() > 0 && IsFileSpec(*files->GetAt(0))) || IsFileSpec(*files));
    if (has_files) has_any |= HandleEntry(&container, "AF", task);
  });
  ForEachContainer(doc, [&](Obj& container) {
    if (!container.IsArray() && IsFileSpec(container)) has_any |= HandleEntry(&container, N::EF, task);
  });
  return has_any;
}

}  // namespace qox::PDF

/*
 * Holds a document's table of indirect objects and brings in their values on demand. A lookup by
 * number gives an Indirect, and LoadObj binds its value through a loader: the one of the file, or
 * the one of the recorded states when the object's position lies there. New objects go to the end
 * of the table, freed ones are chained through entry 0, whose dictionary is also the trailer.
 * Loading, filling empty places and detaching hold object_lock; AddObj, FreeObj and the swaps do
 * not take it themselves.
 */
#include "sdf/doc/Document.h"

#include <algorithm>
#include <atomic>

#include "base/core/Exception.h"
#include "base/sys/Settings.h"
#include "io/streams/MappedFile.h"
#include "io/streams/MultipleFilterAdaptor.h"
#include "os/Random.h"
#include "sdf/doc/SecurityHandler.h"
#include "sdf/streams/FileStream.h"

namespace qox::SDF {

Document::Document(WithoutTrailer)
    : disk_caching(Lumosa::GetSwitches().m_disk_caching),
      m_missing(*this, nullptr, 0, 0, 0, Indirect::e_in_use, false) {
  m_missing.SetDirect(&m_shared_null, false);
  m_shared_null.SetLink(&m_missing);
}

Document::Document() : Document(WithoutTrailer()) {
  // Entry 0 must exist before anything else: GetRoot and IsLocked read the trailer from it, and
  // FreeObj uses its location as the head of the free list.
  xref.PushBack(new Indirect(*this, new Dict, 0, 0, 65535, Indirect::e_free, false));
}

// The readers may still hold references into the table.
Document::~Document() {
  // This comes first, so that identifiers which outlive the document have a null root and don't
  // unregister from it. The parts go while the table is still there, because their destructors may
  // use it, as the one of BlankPage does.
  invalidator.Close();
  parts.Close();
  loader.reset();
  resources.Clear();  // they were made from the objects
  xref.Clear();
}

const std::array<unsigned char, 16>& Document::GetUUID() {
  std::call_once(m_has_uuid, [this] { m_uuid = os::MakeUUID(); });
  return m_uuid;
}

void Document::ReleaseFileHandles() {
  Filters::Filter* file = source.get();
  if (auto* parts = dynamic_cast<Filters::MultipleFilterAdaptor*>(file)) file = &parts->Front();
  if (auto* mapped = dynamic_cast<Filters::MappedFile*>(file)) mapped->Manager().Release();
}

void Document::Detach() {
  std::lock_guard lock(object_lock);
  ReleaseFileHandles();
  // From now on GetLoader fails for what would come from the file, while values that are already
  // loaded stay usable.
  loader.reset();
  loader_view.reset();
  source.reset();
}

Obj* Document::GetRoot() {
  Indirect* trailer = xref.GetSize() ? *xref.GetEntry(0) : nullptr;
  Obj* root = trailer ? trailer->FindObj(N::Root) : nullptr;
  QOX_REQUIRE_AS("root", root, "Doc root not found");
  return root;
}

Indirect* Document::GetObj(uint32_t number) {
  if (number < xref.GetSize()) {
    // Pairs with the release in GetReferenced: who sees the new entry also sees it fully
    // constructed.
    if (Indirect* entry = std::atomic_ref(*xref.GetEntry(number)).load(std::memory_order_acquire)) return entry;
  }
  QOX_REQUIRE_AS("!m_xref.empty()", xref.GetSize(), "Corrupt PDF");
  return &m_missing;
}

// A place in the table that is still empty gets a free object. Written as null instead, a missing page would keep other
// readers from all pages after it.
Indirect* Document::GetReferenced(uint32_t number) {
  // Numbers from m_first_added on were given out by AddObj, so a reference in the file can't mean
  // them. Example: the table has 10 entries and AddObj makes number 10. A dangling reference to 10
  // in the file then gives the missing object, not the new one.
  if (!states && number >= m_first_added) return &m_missing;
  Indirect* found = GetObj(number);
  if (found != &m_missing || number >= xref.GetSize()) return found;
  std::lock_guard lock(object_lock);
  std::atomic_ref slot(*xref.GetEntry(number));
  // Another thread may have filled the place while this one waited for the lock.
  if (Indirect* entry = slot.load(std::memory_order_relaxed)) return entry;
  auto* added = new Indirect(*this, nullptr, Indirect::kNotLocated, number, 0, Indirect::e_free, false);
  slot.store(added, std::memory_order_release);
  return added;
}

// Freed numbers are not used again before a save that prunes: references to the old object may still be about.
Obj* Document::AddObj(Obj* object) {
  // The shared null is linked to m_missing and is no object of its own. It counts as having no
  // document, so it gets a new number like a null pointer does.
  Document* doc = object && object != &m_shared_null ? object->GetDoc() : nullptr;
  if (doc == this) return object;
  QOX_REQUIRE_AS("is_doc_null || d == NULL", !doc, "The object belongs to a different document");
  auto number = static_cast<uint32_t>(xref.GetSize());
  m_first_added = std::min(m_first_added, number);
  auto* added = new Indirect(*this, object, 0, number, 0, Indirect::e_in_use, true);
  xref.PushBack(added);
  return added;
}

Obj* Document::CreateIndirectArray(uint32_t capacity) { return AddObj(new Array(capacity)); }
Obj* Document::CreateIndirectDict() { return AddObj(new Dict); }

Obj* Document::CreateIndirectStream(const void* data, size_t size, std::unique_ptr<Filters::Filter> filter_chain) {
  return FileStream::CreateIndirectHelper(*this, nullptr, data, size, std::move(filter_chain), nullptr, nullptr);
}
Obj* Document::CreateIndirectStream(Filters::FilterReader& data, std::unique_ptr<Filters::Filter> filter_chain) {
  return FileStream::CreateIndirectHelper(*this, &data, nullptr, 0, std::move(filter_chain), nullptr, nullptr);
}

Obj* Document::CreateAndAddReplacementFontDictToResourceDict(Obj* resources, const char* font_name) {
  if (!resources || !font_name) return nullptr;
  // One font dictionary serves the whole document: it is made at the first call, and later calls
  // return the same one.
  if (!m_replacement_font || !m_replacement_font->IsDict()) {  // undone, it is null
    m_replacement_font = CreateIndirectDict();
    m_replacement_font->PutName(N::Type, N::Font);
    m_replacement_font->PutName(N::Subtype, N::Type1);
    m_replacement_font->PutName("BaseFont", "Helvetica");
    m_replacement_font->PutName("Encoding", "WinAnsiEncoding");
  }
  Obj* fonts = resources->FindObj(N::Font);
  (fonts ? fonts : resources->PutDict(N::Font))->PutCopy(font_name, *m_replacement_font);
  return m_replacement_font;
}

void Document::FreeObj(Indirect& object) {
  object.UnloadDirect();
  object.SetDirty(true);
  object.SetState(Indirect::e_free);
  Indirect& head = **xref.GetEntry(0);
  // The object goes in at the front of the free list. If the head points to 5 and 9 is freed, 9
  // points to 5 and the head to 9. In the other order, 9 would point to itself.
  object.SetLocation(head.GetLocation());
  head.SetLocation(object.GetNumber());
}

void Document::Swap(uint32_t a, uint32_t b) {
  Indirect* first = GetObj(a);
  Indirect* second = GetObj(b);
  QOX_REQUIRE_AS("ind1 && ind2 && ind1->IsIndirect() && ind2->IsIndirect() && !ind1->IsFree() && !ind2->IsFree()",
                 !first->IsFree() && !second->IsFree() && first != &m_missing && second != &m_missing,
                 "Swap operation failed.");
  if (first == second) return;
  // In the file, each is found by its own number.
  Obj* first_value = first->GetDirect();
  Obj* second_value = second->GetDirect();
  // Both objects let go of their values before either gets a new one. The values have to survive
  // this, as they are bound again right below.
  first->SetDirect(nullptr, false);
  second->SetDirect(nullptr, false);
  first->SetDirect(second_value);
  second->SetDirect(first_value);
  first->SetDirty(true);
  second->SetDirty(true);
}

// Here the table entries change places, so a pointer to an Indirect keeps its value and gets
// another number. With Swap it keeps its number and gets another value.
void Document::SwapObjNums(uint32_t a, uint32_t b) {
  if (a == b) return;
  Indirect** first = xref.GetEntry(a);
  Indirect** second = xref.GetEntry(b);
  // What is read after the change would be looked for under the new number.
  for (Indirect* entry : {*first, *second}) {
    if (entry && !entry->IsFree()) entry->GetDirect();
  }
  std::swap(*first, *second);
  auto renumber = [](Indirect* entry, uint32_t number) {
    if (!entry) return;
    entry->SetNumber(number);
    entry->SetDirty(true);
  };
  renumber(*first, a);
  renumber(*second, b);
}

void Document::ClearMarks() {
  for (uint64_t number = 0; number < xref.GetSize(); ++number) {
    if (Indirect* entry = xref.FindMade(number)) entry->SetMark(false);
  }
}

Obj* Document::LoadObj(Indirect& object) {
  std::lock_guard lock(object_lock);
  if (Obj* direct = object.Loaded()) return direct;
  if (object.IsFree()) {
    object.SetDirect(&m_shared_null, false);
    return &m_shared_null;
  }
  // Asked for by its own parsing. It stays unloaded: other threads must not see this null.
  if (std::find(m_loading.begin(), m_loading.end(), &object) != m_loading.end()) return &m_shared_null;
  // Takes the object off the list even when the loader throws; otherwise each later request would
  // find it there and get null. The list grows with nested loads: if parsing 5 needs 6 and parsing
  // 6 asks for 5, the inner request gets the shared null.
  struct Loading {
    std::vector<const Indirect*>& list;
    ~Loading() { list.pop_back(); }
  };
  m_loading.push_back(&object);
  Loading loading{m_loading};
  const uint64_t location = object.GetLocation();
  GetLoader(object).GetObj(object);
  // The loader found the object elsewhere than at its recorded place, which the states have to
  // know.
  if (states && object.GetLocation() != location) states->OnFound(object);
  if (!object.Loaded()) object.SetDirect(&m_shared_null, false);
  return object.Loaded();
}

static bool IsInHistory(uint64_t position) {
  return position >= iRecordedStates::kStart && position != Indirect::kNotLocated;
}

iObjLoader& Document::GetLoader(const Indirect& object) {
  if (states && object.GetState() == Indirect::e_in_use && IsInHistory(object.GetLocation()))
    return states->GetLoader();
  QOX_REQUIRE_AS("m_obj_parser.get() != NULL", loader, "Document is not attached to a file");
  return *loader;
}

std::unique_ptr<Filters::Filter> Document::OpenAt(uint64_t position) {
  const bool is_in_history = states && IsInHistory(position);
  // A position in the recorded states can be read without a file, so only the others need the
  // source.
  QOX_REQUIRE(is_in_history || source, "Document is not attached to a file");
  auto reader = is_in_history ? states->CreateReader() : source->CreateInputIterator();
  reader->Seek(static_cast<ptrdiff_t>(position), Filters::Filter::e_begin);
  return reader;
}

uint64_t Document::GetSourceSize() { return source ? source->GetTotalSize() : 0; }

// While the document is opened, its trailer tells.
bool Document::IsLocked() {
  // Asks whether the answer is known at all, not whether it is true: a stored false is returned
  // here as well.
  if (crypt.is_locked) return *crypt.is_locked;
  const Obj* encrypt = GetObj(0)->FindObj(N::Encrypt);
  return encrypt && encrypt->IsDict() && encrypt->FindObj(N::Filter);
}

}  // namespace qox::SDF

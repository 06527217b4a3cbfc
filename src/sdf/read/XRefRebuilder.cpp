#include "sdf/read/XRefRebuilder.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/PageTree.h"
#include "sdf/doc/PageTreeRepair.h"
#include "sdf/read/ObjStm.h"
#include "sdf/streams/FileStream.h"

namespace qox::SDF {
namespace {

bool HasCatalogType(const Obj& object) {
  const Obj* type = object.IsDict() ? object.FindObj(N::Type) : nullptr;
  return type && type->IsName("Catalog");
}

bool IsCatalog(const Obj* object) {
  return object && (HasCatalogType(*object) || (object->IsDict() && (object->FindObj(N::Pages) ||
                                                                     object->FindObj("FDF"))));  // of PDF and FDF files
}

bool HasKids(const Obj* pages) { return pages && pages->IsDict() && pages->FindObj(N::Kids); }

// An object that can't be read is none that is looked for.
template <class Test>
bool Try(Test test) {
  try {
    return test();
  } catch (const Common::Exception&) {
    return false;
  }
}

}  // namespace

void XRefRebuilder::ReadFile() {
  mp_doc->xref.Clear();
  m_scan = ScanFile(*mp_doc->source);
  m_stream.Seek(0, Filters::Filter::e_begin);
  // Without its header, a file with objects in it is still a document.
  if (!Try([&] { return !(mp_doc->header = SkipHeader()).empty(); }) && m_scan.objects.empty())
    QOX_FAIL("PDF header not found. The file is not a valid PDF document.");
  AddObjects();
  ReadTrailers();
  BindTrailer(new Dict);
  if (!m_trailers.empty()) ChooseTrailer(m_trailers.front());
}

void XRefRebuilder::AddObjects() {
  for (const FoundObject& found : m_scan.objects) {
    if (found.number > m_max_number) continue;
    Indirect*& slot = Slot(found.number);
    if (!slot) slot = new Indirect(*mp_doc, nullptr, 0, found.number, 0, Indirect::e_in_use, true);
    slot->SetLocation(found.offset);
    slot->SetGeneration(found.generation);
    if (found.has_wrong_length) m_findings.AddFor(SyntaxFinding::wrong_stream_length, found.number);
    if (found.kind == FoundObject::e_catalog) m_catalogs.push_back(found.number);
  }
}

// Takes what can be read of trailers proper and of cross-reference streams.
void XRefRebuilder::ReadTrailers() {
  std::vector<std::pair<uint64_t, bool>> places;
  for (uint64_t offset : m_scan.trailers) places.emplace_back(offset, false);
  for (const FoundObject& found : m_scan.objects)
    if (found.kind == FoundObject::e_xref_stream) places.emplace_back(found.offset, true);
  std::ranges::sort(places, std::greater());
  uint64_t end = m_scan.size;  // each one ends before the next: what has lost its own end is not read again and again
  for (const auto& [offset, is_stream] : places) {
    Try([&, offset = offset, is_stream = is_stream] {
      m_operand_stack.Clear();
      StartAtDepthZero();
      m_stream.Seek(static_cast<ptrdiff_t>(offset), Filters::Filter::e_begin);
      m_stream.GetAttachedFilter()->SetStreamLength(std::exchange(end, offset) - offset);
      if (is_stream) ParseToKeyword(true);
      m_operand_stack.Clear();
      GetObj();
      if (m_operand_stack.Empty() || !m_operand_stack.GetObjAt(0)->IsDict()) return false;
      Obj* dict = m_operand_stack.Pop();
      m_trailers.push_back({TrailerHolder(new Indirect(*mp_doc, dict, 0, 0, 65535, Indirect::e_free, false)), dict});
      return true;
    });
  }
  m_stream.ReturnWindow();
  m_stream.GetAttachedFilter()->SetStreamLength(SIZE_MAX);
}

// The chosen one, and what only the others have. What lies in object streams counts as missing until these are read.
void XRefRebuilder::ChooseTrailer(const Trailer& chosen) {
  Indirect& trailer = **mp_doc->xref.GetEntry(0);
  std::unique_ptr<Dict> merged(new Dict);
  auto take = [&](const Obj& from) {
    for (N key : {N::Root, N::Info, N::ID, N::Encrypt})
      if (const Obj* value = from.FindObj(key); value && !merged->FindObj(key)) merged->Put(key, value->Clone());
  };
  take(*chosen.dict);
  for (const Trailer& other : m_trailers) take(*other.dict);
  trailer.SetDirect(merged.release());
}

void XRefRebuilder::Finish() {
  ExpandObjectStreams();
  FreeMissing();
  // What was read before now refers to nothing where it should refer to these objects.
  for (Indirect* object : mp_doc->xref)
    if (object && object->GetNumber()) object->UnloadDirect();
  FindCatalog();
}

void XRefRebuilder::ExpandObjectStreams() {
  // Where the current version of each object was found, to tell it from older ones.
  std::vector<uint64_t> found_at(mp_doc->xref.GetSize());
  for (const FoundObject& found : m_scan.objects)
    if (found.number < found_at.size()) found_at[found.number] = found.offset;
  for (const FoundObject& found : m_scan.objects) {
    if (found.kind != FoundObject::e_object_stream || found.number >= found_at.size()) continue;
    Indirect& stream = **mp_doc->xref.GetEntry(found.number);
    if (stream.GetState() != Indirect::e_in_use || stream.GetLocation() != found.offset) continue;
    Try([&] {
      const ObjStmParser parser(stream, *mp_doc);
      const bool has_catalog = parser.GetData().Find("/Catalog") != StringRef::kNotFound;
      for (uint32_t i = 0; i < parser.GetItems().size(); ++i) {
        const uint32_t number = parser.GetItems()[i].number;
        if (!number || number > m_max_number) continue;
        Indirect*& slot = Slot(number);
        if (number >= found_at.size()) found_at.resize(mp_doc->xref.GetSize());
        if (found_at[number] > found.offset) continue;
        found_at[number] = found.offset;
        if (!slot) slot = new Indirect(*mp_doc, nullptr, 0, number, 0, Indirect::e_compressed, true);
        slot->SetState(Indirect::e_compressed);
        slot->SetLocation(found.number);
        slot->SetGeneration(i);
        if (has_catalog) m_catalogs.push_back(number);
      }
      return true;
    });
  }
}

// What is referred to and was not found is free.
void XRefRebuilder::FreeMissing() {
  for (Indirect* object : mp_doc->xref) {
    if (!object || object->GetLocation() != Indirect::kNotLocated) continue;
    object->SetState(Indirect::e_free);
    object->SetLocation(0);
  }
}

// The likeliest first. One that lacks its type, as it may, is known by its pages.
std::vector<XRefRebuilder::Catalog> XRefRebuilder::ListCatalogs() {
  std::vector<Catalog> catalogs;
  const auto add = [&](Obj& object, const Trailer* trailer) {
    catalogs.push_back({&object, trailer, Try([&] { return HasSoundPages(object); })});
  };
  for (const Trailer& trailer : m_trailers) {
    Obj* root = nullptr;
    if (Try([&] { return IsCatalog(root = trailer.dict->FindObj(N::Root)); })) add(*root, &trailer);
  }
  for (size_t i = m_catalogs.size(); i-- > 0;) {
    Indirect& object = **mp_doc->xref.GetEntry(m_catalogs[i]);
    if (Try([&] { return !object.IsFree() && HasCatalogType(object); })) add(object, nullptr);
  }
  if (std::ranges::any_of(catalogs, &Catalog::has_pages)) return catalogs;
  for (Indirect* object : mp_doc->xref) {
    if (!object || !object->GetNumber() || object->IsFree()) continue;
    if (Try([&] { return object->IsDict() && HasKids(object->FindObj(N::Pages)); })) add(*object, nullptr);
  }
  return catalogs;
}

// The first one that leads to pages. When none does, the first one of all gets those that the file has.
void XRefRebuilder::FindCatalog() {
  const std::vector<Catalog> catalogs = ListCatalogs();
  const auto sound = std::ranges::find_if(catalogs, &Catalog::has_pages);
  const Catalog* chosen = sound != catalogs.end() ? &*sound : catalogs.empty() ? nullptr : &catalogs.front();
  Indirect& trailer = **mp_doc->xref.GetEntry(0);
  if (!chosen) {
    Obj* made = mp_doc->AddObj(new Dict);
    made->PutName(N::Type, N::Catalog);
    QOX_REQUIRE(GatherPages(*mp_doc, *made), "Doc root not found");
    trailer.Put(N::Root, made);
    return;
  }
  if (chosen->trailer)
    ChooseTrailer(*chosen->trailer);
  else
    trailer.Put(N::Root, chosen->object);
  if (!chosen->has_pages) GatherPages(*mp_doc, *mp_doc->GetRoot());
}

}  // namespace qox::SDF

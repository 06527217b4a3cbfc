/*
 * Makes, reads and copies destinations, which are arrays of a page, a fit name and numbers. The
 * constructor turns a string or a name into the array or dictionary it leads to, and the getters
 * then reach the array through GetExplicitDestObj, which throws when there is nothing to reach. So
 * IsValid comes first wherever the source is in doubt; FindPageNumber does this by itself.
 * CopyDestination builds on the same class to read the source, then files the copied place in the
 * document of the new page.
 */
#include "pdf/doc/Destination.h"

#include <cmath>
#include <iterator>
#include <source_location>

#include "base/core/Exception.h"
#include "base/text/KeyDeduplicator.h"
#include "pdf/doc/PageIterator.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/trees/NameTree.h"

namespace qox::PDF {

using SDF::BytesOf;
using SDF::N;
using SDF::Obj;

namespace {

// The order is that of FitType: Create uses the enum as an index here, and GetFitType casts the
// index back. A change in one needs the same change in the other.
constexpr N kFitNames[] = {N::XYZ, N::Fit, N::FitH, N::FitV, N::FitR, N::FitB, N::FitBH, N::FitBV};

bool IsPlace(const Obj* object) { return object && (object->IsDict() || object->IsArray()); }

// Old files keep their names in a dictionary of the catalog; where there is one, it alone counts for them.
Obj* LookUp(const Obj& name) {
  SDF::Document* doc = name.GetDoc();
  if (!doc) return nullptr;
  Obj* dests = name.IsName() ? doc->GetRoot()->FindObj(N::Dests) : nullptr;
  const StringRef key = name.IsName() ? StringRef(name.GetName()) : BytesOf(name);
  // dests is set only for a name object, so GetName is not called on a string. Strings go to the
  // name tree, and so do names when the catalog has no such dictionary.
  Obj* found = dests ? dests->FindObj(name.GetName()) : SDF::NameTree::Find(*doc, N::Dests).GetValue(key);
  // A name that leads to another name or string counts as not found; it isn't followed further.
  return IsPlace(found) ? found : nullptr;
}

// The default for caller is evaluated where Create is called, so an error reports the public
// method, such as CreateFitH, and not this helper. The condition is passed in for the same report.
Obj* Create(Page page, const char* condition, Destination::FitType fit, std::initializer_list<double> numbers,
            std::source_location caller = std::source_location::current()) {
  Obj* object = page.GetSDFObj();
  if (!object || !object->IsIndirect())
    Common::Throw(condition, caller.line(), caller.file_name(), caller.function_name(),
                  "Destinations cannot be created from direct pages");
  // Room for the page, the fit name and the numbers: six elements for FitR, two for Fit.
  Obj* destination = object->RequireDoc().CreateIndirectArray(static_cast<uint32_t>(2 + numbers.size()));
  destination->PushBack(object);
  destination->PushBackName(kFitNames[fit]);
  for (double number : numbers) destination->PushBackNumber(number);
  return destination;
}

constexpr char kPageCondition[] = "page && page->IsIndirect()";

}  // namespace

Destination::Destination(Obj* object) : mp_obj(nullptr) {
  if (!object) return;
  if (IsPlace(object))
    mp_obj = object;
  else if (object->IsString() || object->IsName())
    mp_obj = LookUp(*object);
}

// Checks the form only: an array, perhaps under /D, with a number or dictionary first and a name
// second. An unknown fit name or missing numbers still pass. Exceptions from damaged objects count
// as not valid.
bool Destination::IsValid() const {
  try {
    if (!mp_obj || mp_obj->IsFree()) return false;
    const Obj* place = mp_obj->IsDict() ? mp_obj->FindObj(N::D) : mp_obj;
    if (!place || !place->IsArray() || place->Size() < 2) return false;
    const Obj* page = place->GetAt(0);
    return (page->IsNumber() || page->IsDict()) && place->GetAt(1)->IsName();
  } catch (const Common::Exception&) {
    return false;
  }
}

Destination::FitType Destination::GetFitType() const {
  const Obj* name = GetExplicitDestObj()->GetAt(1);
  name->GetName();  // an error for what is none
  for (size_t i = 0; i < std::size(kFitNames); ++i)
    if (name->IsName(kFitNames[i])) return static_cast<FitType>(i);
  // A name that isn't in the table is treated as Fit, which needs no numbers.
  return e_Fit;
}

Obj* Destination::GetPage() const {
  Obj* page = GetExplicitDestObj()->GetAt(0);
  if (page->IsFree() || !page->IsNumber() || !page->GetDoc()) return page;
  const double index = page->GetNumber();
  // Written as a negation so that NaN also returns here, before the cast.
  if (!(index >= 0 && index < INT32_MAX)) return page;
  // The number in a destination counts pages from 0 and the iterator from 1, so index 4 asks for
  // page 5.
  const PageIterator found(page->RequireDoc().GetRoot()->Get(N::Pages).Value(), static_cast<uint32_t>(index) + 1);
  return found.AtEnd() ? page : found.Current().GetSDFObj();
}

int32_t Destination::GetTargetPageNumber() const {
  Obj* page = GetExplicitDestObj()->GetAt(0);
  if (page->IsFree()) return -1;
  if (page->IsNumber()) {
    const double index = page->GetNumber();
    // The number is not compared with the count of pages: 4 gives 5 even in a document of three
    // pages. Numbers too large for the cast, and NaN, give 0.
    return std::abs(index) < INT32_MAX ? static_cast<int32_t>(index) + 1 : 0;
  }
  return page->IsIndirect() && page->IsDict() ? static_cast<int32_t>(Page(page).GetIndex()) : -1;
}

int32_t Destination::FindPageNumber() const { return IsValid() ? GetTargetPageNumber() : -1; }

Obj* Destination::CreateXYZ(Page page, double left, double top, double zoom) {
  return Create(page, kPageCondition, e_XYZ, {left, top, zoom});
}
Obj* Destination::CreateFit(Page page) { return Create(page, "page_obj && page_obj->IsIndirect()", e_Fit, {}); }
Obj* Destination::CreateFitH(Page page, double top) { return Create(page, kPageCondition, e_FitH, {top}); }
Obj* Destination::CreateFitV(Page page, double left) { return Create(page, kPageCondition, e_FitV, {left}); }
Obj* Destination::CreateFitR(Page page, double left, double bottom, double right, double top) {
  return Create(page, kPageCondition, e_FitR, {left, bottom, right, top});
}
Obj* Destination::CreateFitB(Page page) { return Create(page, kPageCondition, e_FitB, {}); }
Obj* Destination::CreateFitBH(Page page, double top) { return Create(page, kPageCondition, e_FitBH, {top}); }
Obj* Destination::CreateFitBV(Page page, double left) { return Create(page, kPageCondition, e_FitBV, {left}); }

Obj* Destination::GetExplicitDestObj() const {
  QOX_REQUIRE_AS("mp_obj", mp_obj, "The Destination is not valid");
  return mp_obj->IsArray() ? mp_obj : mp_obj->Get(N::D).Value();
}

// Changes the array in place and leaves the fit as it is. Everything that reaches this array, such
// as several links with the same name, goes to the new page afterwards.
void Destination::SetPage(Page target) const {
  Obj* page = target.GetSDFObj();
  QOX_REQUIRE_AS("page->IsIndirect()", page && page->IsIndirect(), "Destinations cannot be created from direct pages");
  GetExplicitDestObj()->Replace(0, page);
}

namespace {

// Puts the new page first and takes over only names, numbers and nulls, which hold no reference
// into the source document.
SDF::ObjHolder CopyPlace(const Obj& place, Obj& page) {
  auto copy = std::make_unique<SDF::Array>(static_cast<uint32_t>(place.Size()));
  copy->PushBack(&page);
  for (size_t i = 1; i < place.Size(); ++i) {
    const Obj* element = place.GetAt(i);
    if (element->IsName())
      copy->PushBackName(element->GetName());
    else if (element->IsNumber())
      copy->PushBackNumber(element->GetNumber());
    else if (element->IsNull())
      copy->PushBackNull();
  }
  return copy;
}

// Keeps the place under the name, or under a free one when the name leads elsewhere.
template <class Find, class Put>
std::string Register(SDF::Document& doc, const std::string& name, SDF::ObjHolder place, Find find, Put put) {
  // A name counts as taken only when it leads to a different place. One that leads to an equal
  // place is used again, so copying the same destination twice adds nothing the second time.
  const SimpleStringDeduplicator names([&](const std::string& key) {
    Obj* known = find(key);
    SDF::EqualityOptions options;
    return known && !known->GetDirect()->IsEqualValue(place.get(), false, options);
  });
  std::string free_name = names.Deduplicate(name);
  // A name that is found here already leads to an equal place, so the copy is dropped. Otherwise
  // release hands it over to the document.
  if (!find(free_name)) put(free_name, doc.AddObj(place.release()));
  return free_name;
}

}  // namespace

SDF::ObjHolder CopyDestination(const Obj& source, Page copied_page) {
  const Destination destination(const_cast<Obj*>(&source));
  Obj& page = *copied_page.GetSDFObj();
  SDF::Document& doc = page.RequireDoc();
  SDF::ObjHolder place = CopyPlace(*destination.GetExplicitDestObj(), page);
  if (source.IsString()) {
    SDF::NameTree names = SDF::NameTree::Create(doc, N::Dests);
    return SDF::ObjHolder(new SDF::Str(Register(
        doc, std::string(BytesOf(source).View()), std::move(place),
        [&](const std::string& key) { return names.GetValue(key); },
        [&](const std::string& key, Obj* value) { names.Put(key, value); })));
  }
  if (source.IsName()) {
    // Copied names go into the dictionary of the catalog, because that is where LookUp searches
    // first for a name object.
    Obj* names = doc.GetRoot()->FindObj(N::Dests);
    if (!names) names = doc.GetRoot()->Put(N::Dests, doc.CreateIndirectDict()).Value();
    return SDF::ObjHolder(new SDF::Name(Register(
        doc, source.GetName(), std::move(place), [&](const std::string& key) { return names->FindObj(key); },
        [&](const std::string& key, Obj* value) { names->Put(key, value); })));
  }
  // A source that is itself an array or a dictionary has no name to keep. Only the array is
  // copied, not a dictionary around it.
  return SDF::ObjHolder(doc.AddObj(place.release()));
}

}  // namespace qox::PDF

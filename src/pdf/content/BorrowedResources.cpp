/*
 * Copies resources of a page into those annotation appearances that have none of their own.
 * KeepForLooks walks the annotations and their appearance entries, and TakeNamed scans the content
 * of an appearance to copy just the entries it names. It has to run while the page still has its
 * old resources.
 */
#include "pdf/content/BorrowedResources.h"

#include "pdf/content/ContentNames.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

// Only what the content names: the rest may be what the page has to lose for good.
void TakeNamed(Obj& look, const Obj& resources) {
  const ContentNames used = ReadNames(look);
  // From here on the appearance has a Resources dictionary, even an empty one, so a second run
  // passes it over.
  Obj& own = *look.PutDict(N::Resources);
  for (const auto [category, names] : resources.Entries()) {
    if (!names->IsDict()) continue;
    for (const auto [name, resource] : names->Entries())
      if (used.contains(std::string_view(name->GetName())))
        SDF::GetOrCreateDict(own, *category).PutCopy(*name, *resource);
  }
}

void KeepForLook(Obj& look, const Obj& resources) {
  if (look.IsStream() && !SDF::FindDict(&look, N::Resources)) TakeNamed(look, resources);
}

}  // namespace

void KeepForLooks(const Obj& page, const Obj& resources) {
  const Obj* const annots = resources.IsDict() ? SDF::FindArray(&page, N::Annots) : nullptr;
  for (size_t i = 0; annots && i < annots->Size(); ++i) {
    const Obj* const states = annots->GetAt(i)->IsDict() ? SDF::FindDict(annots->GetAt(i), N::AP) : nullptr;
    if (!states) continue;
    for (const auto [state, look] : states->Entries()) {
      KeepForLook(*look, resources);
      if (!look->IsDict()) continue;
      // An entry may hold a dictionary of states instead of a stream, with one appearance for each
      // state.
      for (const auto [name, inner] : look->Entries()) KeepForLook(*inner, resources);
    }
  }
}

}  // namespace qox::PDF

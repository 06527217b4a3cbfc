// Walks over every object of a document, whether something leads to it or not.
#pragma once

#include <vector>

#include "sdf/doc/Document.h"

namespace qox::PDF {

// Calls back for each indirect object in use, but for those that are made meanwhile.
template <class Visit>
void ForEachObject(SDF::Document& doc, Visit visit) {
  for (uint64_t number = 1, count = doc.xref.GetSize(); number < count; ++number) {
    SDF::Indirect* const object = *doc.xref.GetEntry(number);
    if (object && !object->IsFree()) visit(*object);
  }
}

// Gives the catalog an object of its own. Some damaged files have it within the trailer, where it counts as free.
inline void MakeCatalogIndirect(SDF::Document& doc) {
  SDF::Indirect* const trailer = *doc.xref.GetEntry(0);
  const SDF::Obj* const root = doc.GetRoot();
  if (root->IsDict() && root->GetIndirect() == trailer) trailer->Put(SDF::N::Root, doc.AddObj(root->Clone()));
}

// Calls back for the arrays and dictionaries that an object consists of, but not for those that it refers to.
template <class Visit>
void ForEachContainer(SDF::Obj& object, Visit visit) {
  std::vector<SDF::Obj*> waiting{object.GetDirect()};
  while (!waiting.empty()) {
    SDF::Obj* const container = waiting.back();
    waiting.pop_back();
    if (container->IsIndirect() || !container->IsContainer()) continue;
    visit(*container);
    if (container->IsArray()) {
      for (size_t i = 0; i < container->Size(); ++i) waiting.push_back(container->GetAt(i));
    } else {
      for (const SDF::DictEntry entry : container->Entries()) waiting.push_back(entry.value);
    }
  }
}

}  // namespace qox::PDF

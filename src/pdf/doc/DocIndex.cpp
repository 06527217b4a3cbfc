/*
 * Indexes a list on the first request and answers later ones from the stored map.
 */
#include "pdf/doc/DocIndex.h"

namespace qox::PDF {

std::shared_ptr<ListIndex> ListIndex::Of(const PDFDoc& doc) { return UntilChanged<ListIndex>::Get(doc); }

const ListIndex::Places& ListIndex::GetPlaces(const SDF::Obj& list, const AddKeys& add_keys) {
  std::lock_guard lock(m_lock);
  // The list's address is the key, so add_keys is not called again for a known list.
  const auto [found, is_new] = m_lists.try_emplace(&list);
  Places& places = found->second;
  for (uint32_t i = 0; is_new && i < list.Size(); ++i)
    add_keys(*list.GetAt(i), [&](const SDF::Obj* key) { places.emplace(key, i); });
  return places;
}

}  // namespace qox::PDF

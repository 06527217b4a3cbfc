// What was worked out about a whole document, so that work on one of its pages needs no walk over all of it. It is kept
// until the document changes.
#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <unordered_map>
#include <vector>

#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {

template <class Data>  // is made from a document
class UntilChanged : public SDF::DocPart {
public:
  explicit UntilChanged(SDF::Document&) {}
  static std::shared_ptr<Data> Get(const PDFDoc& doc) { return doc.GetDocument().Part<UntilChanged>().Refresh(doc); }

private:
  std::shared_ptr<Data> Refresh(const PDFDoc& doc) {
    std::lock_guard lock(m_lock);
    const uint64_t changes = doc.GetDocument().invalidator.CountChanges();
    if (!m_data || m_changes != changes) {
      m_data = std::make_shared<Data>(doc);
      m_changes = changes;
    }
    return m_data;
  }

  std::mutex m_lock;
  std::shared_ptr<Data> m_data;
  uint64_t m_changes = 0;  // of the document, when the data were made
};

// Where to find what in arrays that have an element or more for every page.
class ListIndex {
public:
  static constexpr size_t kLong = 64;  // shorter ones are walked as quickly

  using Places = std::unordered_multimap<const SDF::Obj*, uint32_t>;
  using Add = std::function<void(const SDF::Obj* key)>;
  using AddKeys = std::function<void(SDF::Obj& element, const Add& add)>;

  explicit ListIndex(const PDFDoc&) {}
  static std::shared_ptr<ListIndex> Of(const PDFDoc& doc);

  // The places of the elements by the keys that each of them has.
  const Places& GetPlaces(const SDF::Obj& list, const AddKeys& add_keys);

private:
  std::mutex m_lock;
  std::unordered_map<const SDF::Obj*, Places> m_lists;
};

// The places of all keys, in ascending order, each once.
template <class Keys>
std::vector<uint32_t> FindPlaces(const ListIndex::Places& places, const Keys& keys) {
  std::vector<uint32_t> found;
  for (const SDF::Obj* key : keys)
    for (auto [place, end] = places.equal_range(key); place != end; ++place) found.push_back(place->second);
  std::sort(found.begin(), found.end());
  found.erase(std::unique(found.begin(), found.end()), found.end());
  return found;
}

}  // namespace qox::PDF

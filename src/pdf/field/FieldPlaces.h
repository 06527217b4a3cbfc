// Where the fields of a tree are, by their full names. The tree is read again when an answer isn't right any more.
//   doc.Part<FieldPlaces<FieldIterator>>().Find(tree, name)      the first leaf of the field, or the end
#pragma once

#include <algorithm>
#include <mutex>
#include <string>
#include <unordered_map>
#include <utility>

#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

template <class Iterator>
class FieldPlaces final : public SDF::DocPart {
public:
  explicit FieldPlaces(SDF::Document& doc) : m_doc(doc) {}
  void Restored() override { Forget(); }
  void Reopened() override { Forget(); }

  Iterator Find(SDF::Obj* tree, const UString& name) {
    const std::lock_guard lock(m_lock);
    if (const Iterator known = FindKnown(tree, name); !known.AtEnd()) return known;
    const uint64_t changes = m_doc.invalidator.CountChanges();
    if (m_tree == tree && m_changes == changes) return {};  // still missing
    if (m_last.FindAgain(tree)) {                           // new fields come behind it
      Iterator next = m_last;
      next.Next();
      Read(next);
      if (const Iterator known = FindKnown(tree, name); !known.AtEnd()) return known;
      // Reading all names takes longer than to see that one is missing.
      if (std::exchange(m_searched, changes) != changes && !HasField(tree, name)) return {};
    }
    Forget();
    Read(Iterator(tree));
    m_tree = tree;
    m_changes = changes;
    return FindKnown(tree, name);
  }

private:
  Iterator FindKnown(SDF::Obj* tree, const UString& name) {
    const auto known = m_places.find(name.Body());
    const bool is_there = known != m_places.end() && known->second.FindAgain(tree);
    return is_there && known->second.GetName() == name ? known->second : Iterator();
  }
  void Read(Iterator field) {
    for (; !field.AtEnd(); field.Next()) {
      m_places.try_emplace(field.GetName().Body(), field);
      m_last = field;
    }
  }
  void Forget() {
    m_places.clear();
    m_last = {};
    m_tree = nullptr;
  }

  static bool HasField(SDF::Obj* tree, const UString& name) {
    for (Iterator field(tree); !field.AtEnd(); field.Next())
      if (CanEndWith(name, field.GetNode()->FindObj(SDF::N::T)) && field.GetName() == name) return true;
    return false;
  }
  // Whether a name can end with what a node is called. Only text that all encodings write alike is compared.
  static bool CanEndWith(const UString& name, const SDF::Obj* part) {
    if (!part || !part->IsString()) return true;
    const std::string_view bytes = SDF::BytesOf(*part).View();
    if (!bytes.empty() && static_cast<uint8_t>(bytes[0]) >= 0xEF) return true;  // perhaps a byte order mark
    const std::u16string& text = name.Body();
    return bytes.size() <= text.size() &&
           std::equal(bytes.rbegin(), bytes.rend(), text.rbegin(),
                      [](uint8_t byte, char16_t unit) { return byte == unit || byte < ' ' || byte > '~'; });
  }

  SDF::Document& m_doc;
  std::mutex m_lock;
  std::unordered_map<std::u16string, Iterator> m_places;
  Iterator m_last;                   // of all that were read
  const SDF::Obj* m_tree = nullptr;  // all of its fields are here, as they were after so many changes
  uint64_t m_changes = 0;
  uint64_t m_searched = UINT64_MAX;  // changes before the last search for a missing name
};

}  // namespace qox::PDF

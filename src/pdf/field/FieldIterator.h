// Walks the leaves of the tree of fields: fields without kids, and the widgets of the others. A field with several
// widgets is met once for each.
#pragma once

#include <vector>

#include "pdf/field/Field.h"

namespace qox::PDF {

class FieldIterator {
public:
  FieldIterator() noexcept = default;  // the end
  explicit FieldIterator(SDF::Obj* acroform);

  bool AtEnd() const noexcept { return !m_current; }
  Field Current() const noexcept { return Field(m_current); }
  SDF::Obj* GetNode() const noexcept { return m_current; }
  UString GetName() const { return Current().GetName(); }
  void Next();
  // The current one, or the node above it when a damaged widget doesn't know its field.
  Field GetNamedField() const;
  // Found on the way that the iterator came, whatever the nodes say is above them.
  Field::Type GetType() const;
  // Whether the tree still leads here, also when nodes before this one have left. Those that are gone are not touched.
  bool FindAgain(SDF::Obj* acroform);
  friend bool operator==(const FieldIterator& a, const FieldIterator& b) noexcept { return a.m_current == b.m_current; }

private:
  struct Level {
    SDF::Obj *owner, *kids;
    int64_t index;
  };
  void Enter(SDF::Obj* owner, SDF::Obj* kids);
  bool IsOnPath(const SDF::Obj* node) const;

  SDF::Obj* m_current = nullptr;
  std::vector<Level> m_path;
  uint64_t m_steps_left = 0;  // damaged trees may hold their nodes so often that no walk would end
};

// Stands on the first leaf of the field with this full name. The document remembers where its fields are, and reads
// the tree again when the answer isn't right any more.
FieldIterator FindField(SDF::Obj* acroform, const UString& name);

}  // namespace qox::PDF

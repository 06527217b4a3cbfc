// Finds the fields of a form that widgets don't lead to: those whose widgets don't know them, or that have none.
//
// Where a field stands in the tree tells what it is and has from above, not its /Parent. Each node is entered once, so
// that the walk is short however often a damaged tree holds its nodes.
#pragma once

#include <unordered_set>
#include <vector>

#include "sdf/objects/Objects.h"

namespace qox::PDF {

// Walks the fields at the ends of the tree, and those above them that are signed. A field with several widgets is met
// once for each.
class FieldSearch {
public:
  explicit FieldSearch(SDF::Obj* acroform);

  bool AtEnd() const noexcept { return !m_field; }
  void Next();
  SDF::Obj* GetField() const noexcept { return m_field; }  // the dictionary that has its name and value
  bool IsForSignature() const;

private:
  struct Level {
    SDF::Obj *node, *kids;
    const SDF::Obj* type;  // /FT, which may come from above
    size_t next;
    bool has_kids;  // live ones
    bool was_met;   // as the field of one of them
  };
  void Take(SDF::Obj* field, const SDF::Obj* type);
  void TakeLeaf(SDF::Obj* node, const SDF::Obj* type);

  SDF::Obj* m_field = nullptr;
  const SDF::Obj* m_type = nullptr;
  std::vector<Level> m_path;
  std::unordered_set<const SDF::Obj*> m_entered;
};

}  // namespace qox::PDF

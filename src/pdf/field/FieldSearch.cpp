#include "pdf/field/FieldSearch.h"

#include "pdf/field/Field.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

FieldSearch::FieldSearch(Obj* acroform) {
  if (Obj* const fields = SDF::FindArray(acroform, N::Fields))
    m_path.push_back({nullptr, fields, nullptr, 0, false, false});
  Next();
}

bool FieldSearch::IsForSignature() const { return m_type && m_type->IsName("Sig"); }

void FieldSearch::Take(Obj* field, const Obj* type) {
  m_field = field;
  m_type = type ? type : Field(field).FindAttribute(N::FT);
}

// A widget belongs to the node above it, unless it is a field itself.
void FieldSearch::TakeLeaf(Obj* node, const Obj* type) {
  Level& above = m_path.back();
  if (!above.node) return Take(Field(node).ResolveFieldDict().GetSDFObj(), type);
  const bool is_signed = SDF::FindDict(node, N::V) && !SDF::FindDict(above.node, N::V);
  const bool is_field = is_signed || SDF::FindLive(node, N::T);
  above.was_met |= !is_field;
  Take(is_field ? node : above.node, type);
}

void FieldSearch::Next() {
  m_field = nullptr;
  while (!m_field && !m_path.empty()) {
    Level& level = m_path.back();
    if (level.next >= level.kids->Size()) {
      const Level done = level;
      m_path.pop_back();
      if (done.node && !done.was_met && (!done.has_kids || SDF::FindDict(done.node, N::V))) Take(done.node, done.type);
      continue;
    }
    Obj* const node = level.kids->GetAt(level.next++);
    if (node->IsFree() || !node->IsDict() || !m_entered.insert(node).second) continue;
    level.has_kids = true;
    const Obj* const own_type = SDF::FindLive(node, N::FT);
    const Obj* const type = own_type ? own_type : level.type;
    if (Obj* const kids = SDF::FindArray(node, N::Kids))
      m_path.push_back({node, kids, type, 0, false, false});
    else
      TakeLeaf(node, type);
  }
}

}  // namespace qox::PDF

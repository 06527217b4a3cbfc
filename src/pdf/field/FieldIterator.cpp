#include "pdf/field/FieldIterator.h"

#include <algorithm>

#include "pdf/field/FieldPlaces.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

FieldIterator::FieldIterator(Obj* acroform) {
  if (!acroform) return;
  constexpr uint64_t kUsesOfANode = 16;
  m_steps_left = kUsesOfANode * acroform->RequireDoc().xref.GetSize();
  Enter(acroform, SDF::FindArray(acroform, N::Fields));
  Next();
}

void FieldIterator::Enter(Obj* owner, Obj* kids) {
  if (kids && kids->IsArray()) m_path.push_back({owner, kids, -1});
}

bool FieldIterator::IsOnPath(const Obj* node) const {
  return std::any_of(m_path.begin(), m_path.end(), [&](const Level& level) { return level.owner == node; });
}

void FieldIterator::Next() {
  m_current = nullptr;
  while (!m_path.empty()) {
    Level& level = m_path.back();
    if (++level.index == static_cast<int64_t>(level.kids->Size())) {
      m_path.pop_back();
      continue;
    }
    if (m_steps_left-- == 0) return m_path.clear();
    Obj* node = level.kids->GetAt(level.index);
    if (node->IsFree() || !node->IsDict() || IsOnPath(node)) continue;
    Obj* kids = node->FindObj(N::Kids);
    if (!kids) {
      m_current = node;
      return;
    }
    Enter(node, kids);
  }
}

Field FieldIterator::GetNamedField() const {
  const Field field = Current();
  const bool is_lost = m_path.size() > 1 && !m_current->FindObj(N::Parent) && !m_current->FindObj(N::T);
  return is_lost ? Field(m_path.back().owner) : field;
}

Field::Type FieldIterator::GetType() const {
  QOX_REQUIRE_AS("(ritr!=rend)", !m_path.empty(), "Field is not valid.");
  for (auto level = m_path.rbegin(); level != m_path.rend(); ++level)
    if (const Obj* type = level->kids->GetAt(level->index)->FindObj(N::FT)) return Current().GetTypeFromFT(*type);
  return Current().GetType();
}

bool FieldIterator::FindAgain(Obj* acroform) {
  if (m_path.empty()) return false;
  Obj* kids = SDF::FindArray(acroform, N::Fields);
  for (Level& level : m_path) {
    if (!kids || kids != level.kids) return false;
    const Obj* const node = &level == &m_path.back() ? m_current : (&level + 1)->owner;  // its memory may be gone
    if (level.index >= static_cast<int64_t>(kids->Size()) || kids->GetAt(level.index) != node) {
      const size_t index = kids->GetObjIndex(node);
      if (index >= static_cast<size_t>(level.index)) return false;  // another one of the same name may come first now
      level.index = static_cast<int64_t>(index);
    }
    if (node->IsFree() || !node->IsDict()) return false;
    kids = node->FindObj(N::Kids);
  }
  return !kids;
}

FieldIterator FindField(Obj* acroform, const UString& name) {
  if (!acroform) return {};
  return acroform->RequireDoc().Part<FieldPlaces<FieldIterator>>().Find(acroform, name);
}

}  // namespace qox::PDF

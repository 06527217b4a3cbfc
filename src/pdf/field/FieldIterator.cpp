#include "pdf/field/FieldIterator.h"

#include <algorithm>

#include "sdf/doc/SDFDoc.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

FieldIterator::FieldIterator(Obj* acroform) {
  if (!acroform) return;
  constexpr uint64_t kUsesOfANode = 16;
  m_steps_left = kUsesOfANode * acroform->GetDoc()->GetImpl().xref.GetSize();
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

Field::Type FieldIterator::GetType() const {
  if (m_path.empty())
    Common::Throw("(ritr!=rend)", __LINE__, "PDF/FieldIterator", "qox::PDF::FieldIterator::FindInheritableAttribute",
                  "Field is not valid.");
  for (auto level = m_path.rbegin(); level != m_path.rend(); ++level)
    if (const Obj* type = level->kids->GetAt(level->index)->FindObj(N::FT)) return Current().GetTypeFromFT(*type);
  return Current().GetType();
}

FieldIterator FindField(Obj* acroform, const UString& name) {
  FieldIterator field(acroform);
  while (!field.AtEnd() && !(field.Current().GetName() == name)) field.Next();
  return field;
}

}  // namespace qox::PDF

#include "pdf/field/FieldIterator.h"

#include <algorithm>
#include <mutex>
#include <unordered_map>

#include "sdf/doc/SDFDoc.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {

using SDF::N;
using SDF::Obj;

FieldIterator::FieldIterator(Obj* acroform) {
  if (!acroform) return;
  constexpr uint64_t kUsesOfANode = 16;
  m_steps_left = kUsesOfANode * acroform->RequireDoc().GetImpl().xref.GetSize();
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
  if (m_path.empty())
    Common::Throw("(ritr!=rend)", __LINE__, "PDF/FieldIterator", "qox::PDF::FieldIterator::FindInheritableAttribute",
                  "Field is not valid.");
  for (auto level = m_path.rbegin(); level != m_path.rend(); ++level)
    if (const Obj* type = level->kids->GetAt(level->index)->FindObj(N::FT)) return Current().GetTypeFromFT(*type);
  return Current().GetType();
}

bool FieldIterator::IsInPlace(Obj* acroform) const {
  if (m_path.empty()) return false;
  Obj* kids = SDF::FindArray(acroform, N::Fields);
  for (const Level& level : m_path) {
    if (!kids || kids != level.kids || level.index >= static_cast<int64_t>(kids->Size())) return false;
    const Obj* const node = kids->GetAt(level.index);
    const Obj* const wanted = &level == &m_path.back() ? m_current : (&level + 1)->owner;
    if (node != wanted || node->IsFree() || !node->IsDict()) return false;
    kids = node->FindObj(N::Kids);
  }
  return !kids;
}

namespace {

// The first leaf of each field, by its full name.
class FieldPlaces final : public SDF::DocPart {
public:
  explicit FieldPlaces(SDF::DocImpl& doc) : m_doc(doc) {}
  void Restored() override { Forget(); }
  void Reopened() override { Forget(); }

  FieldIterator Find(Obj* acroform, const UString& name) {
    const std::lock_guard lock(m_lock);
    const auto known = m_places.find(name.Body());
    if (known != m_places.end() && known->second.IsInPlace(acroform) && known->second.Current().GetName() == name)
      return known->second;
    const uint64_t changes = m_doc.invalidator.CountChanges();
    if (known == m_places.end() && m_form == acroform && m_changes == changes) return {};  // still missing
    Forget();
    for (FieldIterator field(acroform); !field.AtEnd(); field.Next())
      m_places.try_emplace(field.Current().GetName().Body(), field);
    m_form = acroform;
    m_changes = changes;
    const auto found = m_places.find(name.Body());
    return found == m_places.end() ? FieldIterator() : found->second;
  }

private:
  void Forget() {
    m_places.clear();
    m_form = nullptr;
  }

  SDF::DocImpl& m_doc;
  std::mutex m_lock;
  std::unordered_map<std::u16string, FieldIterator> m_places;
  const Obj* m_form = nullptr;  // all of its fields are here, as they were after so many changes
  uint64_t m_changes = 0;
};

}  // namespace

FieldIterator FindField(Obj* acroform, const UString& name) {
  if (!acroform) return {};
  return acroform->RequireDoc().GetImpl().Part<FieldPlaces>().Find(acroform, name);
}

}  // namespace qox::PDF

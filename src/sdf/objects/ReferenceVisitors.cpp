// The visitors of Visitors.h that follow references.
#include <algorithm>

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Visitors.h"

namespace qox::SDF {

void ExcludeVisitor::VisitIndirect(Indirect& object) { m_found.insert(&object); }

// The references that turn up inside a value are put on the list in reverse, so that the first is seen first.
void ReferenceFollower::VisitIndirect(Indirect& object) {
  m_waiting.push_back(&object);
  if (m_is_running) return;
  m_is_running = true;
  while (!m_waiting.empty()) {
    Indirect& next = *m_waiting.back();
    m_waiting.pop_back();
    if (!Enter(next)) continue;
    size_t known = m_waiting.size();
    VisitValue(next);
    std::reverse(m_waiting.begin() + static_cast<ptrdiff_t>(known), m_waiting.end());
  }
  m_is_running = false;
}

bool DependencyVisitor::Enter(Indirect& object) {
  m_identifier.AddStops(object, m_stops);
  if (m_has_started && m_stops.contains(&object)) return false;  // the first one always counts
  m_has_started = true;
  return m_found.insert(&object).second;
}

void DependencyVisitor::VisitValue(Indirect& object) {
  if (!object.IsDict() && !object.IsStream()) return ReferenceFollower::VisitValue(object);
  for (auto [key, value] : object.Entries()) {
    if (!m_stops.contains(value)) value->Accept(*this);
  }
}

bool DeletingDirtCleaner::Enter(Indirect& object) {
  if (object.IsFree() || !m_seen.insert(&object).second) return false;
  m_order.push_back(&object);
  return true;
}

namespace {

// Lists those references in a value that lead to one of some objects. A document may have millions of others.
class ReferencesTo final : public ContainerVisitor {
public:
  ReferencesTo(const std::set<Obj*>& wanted, std::vector<Obj*>& found) noexcept : m_wanted(wanted), m_found(found) {}
  void VisitIndirect(Indirect& object) override {
    if (m_wanted.contains(&object)) m_found.push_back(&object);
  }

private:
  const std::set<Obj*>& m_wanted;
  std::vector<Obj*>& m_found;
};

}  // namespace

// What the rest of the document refers to, and what that leads to in turn.
std::set<Obj*> DeletingDirtCleaner::FindShared(std::span<Indirect* const> starts) const {
  std::vector<Obj*> waiting;
  ReferencesTo references(m_seen, waiting);
  for (Indirect* entry : m_doc.xref) {
    if (!entry || m_seen.contains(entry) || (entry->IsFree() && entry->GetNumber() != 0)) continue;
    const bool was_loaded = entry->IsLoaded();
    try {
      entry->GetDirect()->Accept(references);
    } catch (const Common::Exception&) {  // what can't be read refers to nothing
    }
    if (!was_loaded) entry->UnloadDirect();
  }
  std::set<Obj*> shared(starts.begin(), starts.end());
  while (!waiting.empty()) {
    Obj* next = waiting.back();
    waiting.pop_back();
    if (shared.insert(next).second) next->GetDirect()->Accept(references);
  }
  for (Indirect* const start : starts) shared.erase(start);  // these go, whoever refers to them
  return shared;
}

void DeletingDirtCleaner::Free(std::span<Indirect* const> objects) {
  for (Indirect* const object : objects) VisitIndirect(*object);
  const std::set<Obj*> shared = FindShared(objects);
  for (auto it = m_order.rbegin(); it != m_order.rend(); ++it) {
    if (shared.contains(*it)) continue;
    m_doc.FreeObj(**it);
    (*it)->ClearDirty();
  }
}

}  // namespace qox::SDF

#include "pdf/ocg/Context.h"

#include <set>

#include "pdf/ocg/OCMD.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::OCG {

using SDF::N;
using SDF::Obj;

Context::Context(const Config& config) : m_usages(SDF::FindArray(config.GetSDFObj(), N::AS)) {
  const Obj* dict = config.GetSDFObj();
  const Obj* properties = dict->GetDoc() ? SDF::FindDict(dict->GetDoc()->GetRoot(), N::OCProperties) : nullptr;
  const Obj* groups = SDF::FindArray(properties, N::OCGs);
  if (!groups) return;
  // Asked for each group, the lists would be searched again and again.
  const bool starts_on = std::string_view(config.GetInitBaseState()) != "OFF";
  for (size_t i = 0; i < groups->Size(); ++i)
    if (Obj* group = groups->GetAt(i); !group->IsFree() && group->IsDict()) m_states.emplace(group, starts_on);
  const Obj* others = starts_on ? config.GetInitOffStates() : config.GetInitOnStates();
  for (size_t i = 0; others && i < others->Size(); ++i) SetState(others->GetAt(i), !starts_on);
}

bool Context::GetState(const Obj* group) const {
  const auto found = m_states.find(group);
  return found != m_states.end() && found->second;
}

void Context::SetState(const Obj* group, bool on) {
  if (const auto found = m_states.find(group); found != m_states.end()) found->second = on;
}

void Context::ResetStates(bool all_on) {
  for (auto& [group, on] : m_states) on = all_on;
}

namespace {

constexpr const char* kUsages[] = {"View", "Print", "Export"};

// A group shows unless its settings for one of the categories say OFF.
bool IsRecommended(const Obj& group, const Obj& categories) {
  const Obj* usage = SDF::FindDict(&group, N::Usage);
  for (size_t i = 0; i < categories.Size(); ++i) {
    const Obj* category = categories.GetAt(i);
    if (!category->IsName()) continue;
    const Obj* settings = SDF::FindDict(usage, category->GetName());
    if (SDF::HasName(settings, std::string(category->GetName()) + "State", N::OFF)) return false;
  }
  return true;
}

// The entries of a configuration for a usage; the visitor answers whether it wants further ones.
template <class Visit>
void ForEachApplication(const Obj* usages, uint32_t usage, Visit visit) {
  for (size_t i = 0; usages && usage < std::size(kUsages) && i < usages->Size(); ++i) {
    const Obj* application = usages->GetAt(i);
    const Obj* categories = SDF::FindArray(application, N::Category);
    const Obj* groups = SDF::FindArray(application, N::OCGs);
    if (!categories || !groups || groups->Size() == 0 || !SDF::HasName(application, N::Event, kUsages[usage])) continue;
    if (!visit(*groups, *categories)) return;
  }
}

}  // namespace

void Context::AdjustState(uint32_t usage) {
  ForEachApplication(m_usages, usage, [this](const Obj& groups, const Obj& categories) {
    for (size_t i = 0; i < groups.Size(); ++i) SetState(groups.GetAt(i), IsRecommended(*groups.GetAt(i), categories));
    return false;
  });
}

void Context::HideUnwanted(uint32_t usage) {
  ForEachApplication(m_usages, usage, [this](const Obj& groups, const Obj& categories) {
    for (size_t i = 0; i < groups.Size(); ++i) {
      if (!IsRecommended(*groups.GetAt(i), categories)) SetState(groups.GetAt(i), false);
    }
    return true;
  });
}

bool Context::IsVisible(const Obj* object) const {
  const OCMD membership(const_cast<Obj*>(object));
  if (membership.IsValid()) return membership.IsCurrentlyVisible(*this);
  return !IsGroup(object) || GetState(object);
}

// A layer that is on shows, even when nothing does that lies on none.
void Context::PushOC(const Obj* object) {
  m_marks.push_back(m_place);
  if (!object || !(IsGroup(object) || OCMD(const_cast<Obj*>(object)).IsValid())) return;
  const bool is_drawn = m_draw_mode == e_as_set ? IsVisible(object) : m_draw_mode == e_all;
  m_place.is_visible = (m_place.is_visible || !m_place.is_on_layer) && is_drawn;
  m_place.is_on_layer = true;
}

void Context::PopOC() {
  if (m_marks.empty()) return;
  m_place = m_marks.back();
  m_marks.pop_back();
}

void Context::ClearMarks() noexcept {
  m_marks.clear();
  m_place = {m_draws_others, false};
}

void SetOCOrderVisibility(const Obj* order, const Context& context, std::map<const Obj*, bool>& groups) {
  std::set<const Obj*> seen;  // a list may have itself for an item
  std::vector<const Obj*> waiting{order};
  while (!waiting.empty()) {
    const Obj* list = waiting.back();
    waiting.pop_back();
    if (!list || !list->IsArray() || !seen.insert(list->GetDirect()).second) continue;
    for (size_t i = 0; i < list->Size(); ++i) {
      const Obj* item = list->GetAt(i);
      if (item->IsArray()) waiting.push_back(item);
      if (const auto found = groups.find(item); found != groups.end()) found->second = context.IsVisible(item);
    }
  }
}

}  // namespace qox::PDF::OCG

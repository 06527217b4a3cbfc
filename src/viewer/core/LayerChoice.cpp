/*
 * Combines the layer states that a document recommends with those that the program switched.
 * Update reads the configuration anew when the document has changed and carries over just the
 * differences from the last recommendation. Copy gives threads a context of their own, and
 * IsChanged compares the states with those of its last call.
 */
#include "viewer/core/LayerChoice.h"

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::View {

using PDF::OCG::Context;
using SDF::N;

LayerChoice::States LayerChoice::ReadStates(const Context& layers) const {
  States states;
  for (const SDF::Obj* group : m_groups) states.push_back(layers.GetState(group));
  return states;
}

void LayerChoice::Update(SDF::Document* doc) {
  const SDF::Obj* const properties = doc ? SDF::FindDict(doc->GetRoot(), N::OCProperties) : nullptr;
  SDF::Obj* const config = SDF::FindDict(properties, N::D);
  const SDF::Obj* const groups = SDF::FindArray(properties, N::OCGs);
  if (!config || !groups || groups->Size() == 0) {
    m_layers.reset();
    m_source.reset();
    m_groups.clear();
    return;
  }
  // An unchanged document ends here, so that the switches of the program stay untouched.
  if (m_source && m_source->GetRoot() == doc->GetRoot() && !m_source->IsStale()) return;

  const bool has_choice = m_layers && m_source;
  // ReadStates goes through m_groups, so this must come before the list is emptied below.
  const States chosen = has_choice ? ReadStates(*m_layers) : States();
  const std::vector<const SDF::Obj*> known = std::exchange(m_groups, {});
  for (size_t i = 0; i < groups->Size(); ++i) m_groups.push_back(groups->GetAt(i));
  // Set before the configuration is read, so that a damaged one isn't tried again until the
  // document changes.
  m_source = std::make_unique<SDF::OCGCacheIdentifier>(*doc->GetRoot());
  try {
    m_layers = std::make_unique<Context>(PDF::OCG::Config(config));
    m_layers->HideUnwanted(Context::e_view);
  } catch (const Common::Exception&) {  // a damaged configuration hides nothing; the next change may mend it
    m_layers.reset();
    return;
  }
  const States recommended = std::exchange(m_recommended, ReadStates(*m_layers));
  // With {on, off} recommended and {on, on} chosen, only the second layer is switched. The first
  // follows the document. Without an earlier choice the list is empty and nothing is carried over.
  for (size_t i = 0; i < chosen.size() && i < recommended.size(); ++i)
    if (chosen[i] != recommended[i]) m_layers->SetState(known[i], chosen[i]);
}

// After null there is no choice to carry over: the next Update that reads the document anew takes
// its recommendation.
void LayerChoice::Set(const Context* layers) { m_layers = layers ? std::make_unique<Context>(*layers) : nullptr; }

std::shared_ptr<const Context> LayerChoice::Copy() const {
  return m_layers ? std::make_shared<const Context>(*m_layers) : nullptr;
}

bool LayerChoice::IsChanged() {
  const States states = m_layers ? ReadStates(*m_layers) : States();
  // The states are empty without layers, but also when no groups are known, so the flag tells
  // these apart.
  if (states == m_last && m_had_layers == (m_layers != nullptr)) return false;
  m_last = states;
  m_had_layers = m_layers != nullptr;
  return true;
}

}  // namespace qox::View

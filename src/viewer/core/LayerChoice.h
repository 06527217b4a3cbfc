// Which layers of a document a viewer shows: what the document recommends for the screen, and what the program
// switched.
#pragma once

#include <memory>

#include "pdf/ocg/Context.h"
#include "sdf/doc/CacheIdentifier.h"

namespace qox::View {

class LayerChoice {
public:
  // The caller holds the lock of the document, which may be null. Layers that the document itself switches follow it.
  void Update(SDF::Document* doc);
  void Set(const PDF::OCG::Context* layers);  // a copy; null: all show
  // The viewer's own, in which the program may switch layers itself; null when there are none.
  PDF::OCG::Context* Get() noexcept { return m_layers.get(); }
  std::shared_ptr<const PDF::OCG::Context> Copy() const;  // for threads; null as well
  bool IsChanged();                                       // since it was asked last

private:
  using States = std::vector<bool>;
  States ReadStates(const PDF::OCG::Context& layers) const;

  std::vector<const SDF::Obj*> m_groups;
  std::unique_ptr<PDF::OCG::Context> m_layers;
  States m_recommended, m_last;
  std::unique_ptr<SDF::CacheIdentifier> m_source;  // what they were read from
  bool m_had_layers = false;
};

}  // namespace qox::View

// The layers that copied pages use: they join those of the destination, and show there or not as they did before.
#pragma once

#include <memory>
#include <set>

#include "pdf/doc/DocIndex.h"
#include "sdf/import/ImportObjCloner.h"
#include "sdf/objects/Visitors.h"

namespace qox::PDF {

class LayerImport final : private SDF::ReferenceFollower {
public:
  explicit LayerImport(const PDFDoc& source);
  void AddUser(SDF::Obj* object);                       // null for nothing: what it reaches shows on a page
  void Exclude(SDF::ImportExclusions& excluded) const;  // the groups that no user reaches; lives as long as this
  void Merge(PDFDoc& destination, SDF::ImportObjClonerBase& cloner) const;

private:
  bool Enter(SDF::Indirect& object) override;

  SDF::Obj *m_groups, *m_config;  // null when the source has no layers
  std::shared_ptr<ListIndex> m_lists;
  const ListIndex::Places* m_known;  // the groups
  std::set<const SDF::Obj*> m_used, m_seen;
};

}  // namespace qox::PDF

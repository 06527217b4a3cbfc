// Reads all that content shows: its elements, and those within forms, patterns, masks and glyphs that are content.
#pragma once

#include <functional>
#include <set>

#include "pdf/content/ElementReaderImpl.h"

namespace qox::PDF {

// Null for a value that only lies within an indirect object.
inline SDF::Indirect* AsIndirect(const SDF::Obj* object) {
  SDF::Indirect* const owner = object ? object->GetIndirect() : nullptr;
  return owner && owner->GetDirect() == object->GetDirect() ? owner : nullptr;
}

class ContentWalk {
public:
  using Visitor = std::function<void(const Element& element)>;
  explicit ContentWalk(Visitor visit) : m_visit(std::move(visit)) {}

  // What several pages share is read once.
  void AddPage(const Page& page);
  void AddForm(SDF::Obj& form);  // such as the look of an annotation

private:
  void Walk();
  void Enter(const Element& element);
  template <class Open>
  void EnterOnce(const SDF::Obj* content, Open open);

  Visitor m_visit;
  ElementReaderImpl m_reader;
  std::set<const SDF::Obj*> m_seen;
};

}  // namespace qox::PDF

// Reads all that content shows: its elements, and those within forms, patterns, masks and glyphs that are content.
#pragma once

#include <functional>
#include <map>

#include "pdf/content/ElementReaderImpl.h"

namespace qox::PDF {

// Null for a value that only lies within an indirect object.
inline SDF::Indirect* AsIndirect(const SDF::Obj* object) {
  SDF::Indirect* const owner = object ? object->GetIndirect() : nullptr;
  return owner && owner->GetDirect() == object->GetDirect() ? owner : nullptr;
}

// How long the sides of a unit square become, on average
double GetSize(const Matrix2D& matrix);

class ContentWalk {
public:
  using Visitor = std::function<void(const Element& element)>;
  explicit ContentWalk(Visitor visit) : m_visit(std::move(visit)) {}

  // Content that several pages share is read once, and again where it is drawn larger.
  void AddPage(const Page& page);
  void AddForm(SDF::Obj& form, const Matrix2D& place = {});
  void AddAnnotations(const Page& page);  // all their appearances, those of buttons and icons, too

private:
  void Walk();
  void Enter(const Element& element);
  bool IsNew(const SDF::Obj* content, const Matrix2D& place);
  template <class Open>
  void EnterOnce(const SDF::Obj* content, const Matrix2D& place, Open open);

  Visitor m_visit;
  ElementReaderImpl m_reader;
  // How large content was drawn. Content without resources uses those of its page, so these belong to the key.
  std::map<std::pair<const SDF::Obj*, const SDF::Obj*>, double> m_sizes;
};

}  // namespace qox::PDF

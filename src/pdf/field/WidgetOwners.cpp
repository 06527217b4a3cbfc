#include "pdf/field/WidgetOwners.h"

#include "pdf/field/FieldIterator.h"

namespace qox::PDF {

Field WidgetOwners::Find(SDF::Obj& widget) {
  const Field field(&widget);
  if (!field.GetName().Empty()) return field;
  if (!m_owners) {
    m_owners.emplace();
    for (FieldIterator it(m_form); !it.AtEnd(); it.Next()) {
      const Field owner = it.GetNamedField().ResolveFieldDict();
      for (const SDF::Obj* const kid : owner.GetWidgets()) m_owners->try_emplace(kid, owner);
    }
  }
  const auto found = m_owners->find(&widget);
  return found == m_owners->end() ? field : found->second;
}

}  // namespace qox::PDF

// The fields of widgets, also of those in damaged forms that are among the kids of their field, but don't lead to it.
#pragma once

#include <optional>
#include <unordered_map>

#include "pdf/field/Field.h"

namespace qox::PDF {

class WidgetOwners {
public:
  explicit WidgetOwners(SDF::Obj* acroform) noexcept : m_form(acroform) {}
  Field Find(SDF::Obj& widget);  // itself, unless it has its name only from another one

private:
  SDF::Obj* m_form;
  std::optional<std::unordered_map<const SDF::Obj*, Field>> m_owners;  // read when the first widget needs it
};

}  // namespace qox::PDF

/*
 * Brings widgets up to date after values have changed. Kept texts are dropped before the redraw,
 * which might otherwise show them again; the excepted field loses them too, but isn't redrawn.
 */
#include "forms/fields/ChangeField.h"

#include "base/core/Exception.h"

namespace qox::PDF {

namespace {

void ShowNewValue(const Field& field, bool refreshes) try {
  ForgetShownText(field);
  if (refreshes) RefreshFieldAppearance(field);
} catch (const Common::Exception&) {  // it has its value all the same
}

}  // namespace

void ShowNewValues(const ViewChangeCollection& changes, const Field& except) {
  const SDF::Obj* const own = except.ResolveFieldDict().GetSDFObj();
  for (const Field& field : changes.fields) ShowNewValue(field, field.ResolveFieldDict().GetSDFObj() != own);
}

}  // namespace qox::PDF

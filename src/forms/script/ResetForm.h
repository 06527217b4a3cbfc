// Gives fields their default values back.
#pragma once

#include <set>

#include "pdf/field/ViewChangeCollection.h"

namespace qox::js {

// A name also stands for the fields below it: "person" for "person.name". No names mean the whole form.
struct FieldSelection {
  std::set<UString> names;
  bool excludes = false;  // the named fields are those that stay as they are

  bool Has(const UString& name) const;
};

// Signatures stay. Scripts calculate what depends on the fields.
void ResetForm(SDF::Document& doc, const FieldSelection& selection, PDF::ViewChangeCollection& changes);

}  // namespace qox::js

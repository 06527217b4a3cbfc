// Moves a field to another place in the tree of fields.
#pragma once

#include "pdf/field/Field.h"

namespace qox::PDF {

// Gives the field another full name, "person.name"; the fields above it are made when they are missing. It keeps what
// it had from above. Of several widgets, only the one that the handle stands for comes along. Where a field of this
// name and type exists, the widgets join it and bring their value. Returns what the handle has to stand for from then
// on.
Field RenameField(Field field, const UString& name);

}  // namespace qox::PDF

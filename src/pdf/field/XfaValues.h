// The values that forms of the XML Forms Architecture keep beside their fields, in a packet of /XFA:
//
//   <xfa:data> <form1> <Name>Ann</Name> ...     of the field form1[0].#subform[0].Name[0]
//
// An element is known by its path, form1[0].Name[0], with its number among those of its name. The levels of the field's
// name that hold no data are missing in it.
#pragma once

#include "pdf/field/Field.h"

namespace qox::PDF {

// The value from there, or null. It belongs to no document, and lasts until a field of the document changes.
SDF::Obj* FindXfaValue(Field field);

// Moves the values into the fields and takes /XFA out of the form: with another value in a field, readers of XFA would
// show old ones. Every change of a field begins with this.
void CommitXfaValues(SDF::Document& doc);

}  // namespace qox::PDF

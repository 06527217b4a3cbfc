// The logical structure names the forms whose content belongs to it. When a form gives way to a changed copy, the
// structure has to name that one.
//
//   form /StructParents 7     parent tree: 7 [element ...]     element /K << /Type /MCR /Stm form /MCID 0 >>
//   form /StructParent 8      parent tree: 8 element           element /K << /Type /OBJR /Obj form >>
#pragma once

#include "sdf/objects/Objects.h"

namespace qox::PDF::Editor {

void MoveMarks(const SDF::Obj& form, SDF::Obj& copy);

}  // namespace qox::PDF::Editor

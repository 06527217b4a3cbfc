// Puts widgets where they belong: below the field whose name they have.
#pragma once

#include "pdf/field/Field.h"

namespace qox::PDF {

// The array that has the node among others of its level; null when there is none.
SDF::Obj* FindSiblings(const SDF::Obj& node);

// Takes a field or widget out of the tree, and the fields above it that have nothing else below them.
void UnlinkField(SDF::Obj& node);

// The widgets of a node, or the node itself, become some of the field and lose what is the field's to say. Returns the
// first of them.
SDF::Obj& MoveWidgets(SDF::Obj& node, SDF::Obj& field);

// Another field, or a widget, becomes a part of this one. With `overwrites`, the field learns what the other one says
// of it; else only the value when it has none.
void MergeField(Field field, SDF::Obj& other, bool overwrites);

}  // namespace qox::PDF

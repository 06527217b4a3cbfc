// One field in the description of a form: see FormDescriber.h.
#pragma once

#include "pdf/field/Field.h"

namespace qox::FDF {

void DescribeField(const PDF::Field& field, SDF::Obj& entry);
// Describes how the text of a field looks, or that of a widget with a /DA of its own.
void DescribeFont(const PDF::Field& field, SDF::Obj& entry);
void DescribeColor(const SDF::Obj* components, SDF::Obj& entry, const char* key);  // as RGB; nothing when there is none

}  // namespace qox::FDF

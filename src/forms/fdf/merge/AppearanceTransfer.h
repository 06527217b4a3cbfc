// What fields of FDF documents have for the widgets of their namesakes, besides a value: an action and appearances.
#pragma once

#include "pdf/field/Field.h"

namespace qox::PDF {

// /A and /AP of `source`. The appearances are made to fit each widget. False when there are none of these.
bool TakeActionAndAppearances(Field field, SDF::Obj& source);

}  // namespace qox::PDF

// What a viewer has to refresh after the change of a field.
#pragma once

#include <vector>

#include "pdf/field/Field.h"

namespace qox::PDF {

struct ViewChangeCollection {
  std::vector<Field> fields;  // that have another value
};

}  // namespace qox::PDF

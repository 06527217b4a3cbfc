// What a viewer has to refresh after the change of a field or an action.
#pragma once

#include <vector>

#include "pdf/field/Field.h"

namespace qox::PDF {

struct ViewChangeCollection {
  struct Annotation {
    SDF::Obj* annot;
    uint32_t page_number;  // 0: on no page
  };
  std::vector<Field> fields;       // that have another value, or show or hide
  std::vector<Annotation> annots;  // that show or hide
  int32_t page_number = -1;        // the page that a script goes to; -1: it stays
};

}  // namespace qox::PDF

// Where an element lies that is checked.
#pragma once

#include "sdf/objects/Obj.h"

namespace qox::PDF::PDFA {

struct ContentPlace {
  SDF::Obj* owner = nullptr;      // the page, form, pattern or font whose content it is: findings name it
  SDF::Obj* resources = nullptr;  // that hold there; null when there are none
  SDF::Obj* page = nullptr;
  SDF::Obj* group_space = nullptr;  // in which the innermost group mixes its colours, unless it is one of a device
  bool is_replaced = false;         // readers are told another text in its place
  bool is_glyph = false;            // the owner is a font, of which this is one glyph
};

}  // namespace qox::PDF::PDFA

// What the style attribute of an element says of the text in it, and of the list, table or cell that it makes.
#pragma once

#include "layout/elements/Paragraph.h"
#include "layout/template/markup/CSSValues.h"

namespace qox::Layout {

struct CSSTargets {  // null: declarations for it are passed over
  Style* text = nullptr;
  ListLevel* level = nullptr;
  int32_t level_number = 0;
  Table* table = nullptr;
  TableCell* cell = nullptr;
};

// Raises a TemplateException at the first declaration that can't be read; those before it hold.
void ApplyCSS(StringRef declarations, const CSSTargets& targets, CSSBases bases);

}  // namespace qox::Layout

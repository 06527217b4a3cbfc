// What cells show besides text: fills with gradients and patterns, checkboxes, and the bars and icons of rules.
#pragma once

#include "layout/elements/tables/Table.h"
#include "ooxml/sheet/cells/CellText.h"
#include "ooxml/sheet/rules/CellRules.h"

namespace qox::Sheets {

struct CellFigures {
  const CellFill* fill = nullptr;      // null: a colour says it all
  const RuleEffect* effect = nullptr;  // null: none
  const BarLook* bar = nullptr;        // of the effect
  const Cell* checkbox = nullptr;      // whose truth value is a box that may be ticked

  bool IsEmpty() const { return !fill && !bar && !checkbox && (!effect || effect->icon.set == XML::Token()); }
};

// Below the content that is added later. An icon stands where the text would, if the rule hides that, else on the left.
void PutFigures(const CellFigures& figures, const Layout::Area& cell, Layout::Justification side,
                Layout::Alignment down, Layout::ContentNode& into);

}  // namespace qox::Sheets

// The small pictures that icon sets put into cells.
#pragma once

#include "layout/drawing/Shape.h"
#include "ooxml/sheet/rules/SheetRules.h"

namespace qox::Sheets {

constexpr double kIconSize = 10.8;  // points

// Around the pen, the lowest shape first; nothing for a set that has no icons. Behind the last icon there is only that.
std::vector<Layout::Shape> DrawIcon(const IconName& icon);

}  // namespace qox::Sheets

/*
 * Offers the size of an area, and its distance from the upper left corner of the page, as macros
 * that write text. AddAreaMacros measures the four lengths in points once, and WriteLength
 * converts one each time its macro is used.
 */
#include "editor/commands/render/AreaMacros.h"

#include <algorithm>
#include <cmath>

#include "base/core/StringConcat.h"
#include "editor/EditError.h"

namespace qox::PDF::Editor {
namespace {

struct Unit {
  const char* name;
  double points;
};
// Points in one of each unit. WriteLength knows twentieths of a point by their index, so "tw" has
// to stay the fourth entry.
constexpr Unit kUnits[] = {{"cm", 72 / 2.54}, {"mm", 72 / 25.4}, {"in", 72}, {"tw", 0.05}};

// Units and factors may come in any order: factors multiply, and the last unit wins. 72 points
// with "cm" and "2" become 144 / 28.35, written as "5.08".
std::string WriteLength(double points, const Macros::Arguments& arguments) {
  const Unit* unit = nullptr;
  for (const std::string& argument : arguments) {
    const Unit* const known = std::ranges::find_if(kUnits, [&](const Unit& one) { return argument == one.name; });
    double factor = 0;
    if (known != std::end(kUnits))
      unit = known;
    else if (StringRef(argument).ParseDouble(&factor) && std::isfinite(factor) && factor != 0)
      points *= factor;
    else
      FailEdit(EditCode::syntax, "Invalid argument: %s", argument.c_str());
  }
  if (!unit) return StringPrintf("%.2f", points);
  constexpr double kMostTwips = 31600;  // that files with such measures can have
  const double length = points / unit->points;
  // Twentieths are written as whole numbers and stop at the limit, which 1580 points reach; the
  // other units keep two decimals.
  return unit == &kUnits[3] ? StringPrintf("%.0f", std::min(length, kMostTwips)) : StringPrintf("%.2f", length);
}

}  // namespace

void AddAreaMacros(Macros& macros, const Rect& area, const Rect& page) {
  const std::pair<const char*, double> kLengths[] = {{"WIDTH", area.x2 - area.x1},
                                                     {"HEIGHT", area.y2 - area.y1},
                                                     {"POSX", area.x1 - page.x1},
                                                     {"POSY", page.y2 - area.y2}};
  for (const auto& [name, points] : kLengths)
    macros.Add(name, std::size(kUnits),
               [points](const Macros::Arguments& arguments) { return WriteLength(points, arguments); });
}

}  // namespace qox::PDF::Editor

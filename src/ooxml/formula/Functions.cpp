/*
 * Finds a built function by its name, through a map that the first call fills from all the tables.
 */
#include "ooxml/formula/Functions.h"

#include <unordered_map>

#include "base/core/Ascii.h"

namespace qox::Calc {

const Function* FindFunction(StringRef name) {
  static const auto kFunctions = [] {
    std::unordered_map<std::string, const Function*> functions;
    // The map points into the tables, so these must outlive it. Of two equal names, the later one
    // wins.
    for (const auto& table : {GetLogicalFunctions(), GetDateFunctions(), GetTextFunctions(), GetMathFunctions(),
                              GetCriteriaFunctions(), GetStatisticalFunctions(), GetLookupFunctions()})
      for (const Function& function : table) functions[ToLower(function.name.ToStdString())] = &function;
    return functions;
  }();
  const auto found = kFunctions.find(ToLower(name.ToStdString()));
  return found == kFunctions.end() ? nullptr : found->second;
}

}  // namespace qox::Calc

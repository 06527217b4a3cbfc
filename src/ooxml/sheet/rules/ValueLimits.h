// Where the colours, bars and icons of a rule begin, as numbers: limits may depend on all values of its range.
#pragma once

#include <functional>

#include "ooxml/sheet/rules/SheetRules.h"

namespace qox::Sheets {

class ValueLimits {
public:
  using Evaluate = std::function<double(StringRef formula)>;
  ValueLimits(std::vector<double> values, Evaluate evaluate);  // at least one value

  double Get(const RuleLimit& limit) const;

private:
  double GetPercentile(double share) const;

  std::vector<double> m_values;  // in ascending order
  Evaluate m_evaluate;
};

}  // namespace qox::Sheets

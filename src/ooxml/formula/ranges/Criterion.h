// What COUNTIF and its like look for: 5, ">=5", "a*", "<>", or "" for cells without content.
#pragma once

#include "ooxml/formula/Evaluation.h"
#include "ooxml/formula/TextPattern.h"

namespace qox::Calc {

class Criterion {
public:
  explicit Criterion(const Scalar& value);

  bool Matches(const Scalar& value) const;
  Operator GetOperator() const { return m_operator; }
  const Scalar& GetValue() const { return m_value; }
  bool HasOneValue() const;  // so that an index finds it

private:
  bool IsEqual(const Scalar& value) const;

  Operator m_operator = Operator::equal;
  Scalar m_value;
  TextPattern m_pattern{""};
};

}  // namespace qox::Calc

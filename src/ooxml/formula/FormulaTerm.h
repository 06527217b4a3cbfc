// A formula as a tree. What stands in brackets is a term of its own; operators that bind equally strong share one, so
// that long sums aren't deep.
#pragma once

#include "ooxml/formula/FormulaValue.h"

namespace qox::Calc {

struct Function;

struct Corner {  // of an area: distances from the formula's cell, unless fixed by "$"
  int32_t row = 0, column = 0;
  bool is_row_fixed = false, is_column_fixed = false;
};

struct CellsTerm {  // Sheet1!A$1:B2, Jan:Dec!A1
  std::optional<std::string> sheet;
  Corner first, last;
};

struct TableTerm {    // Sales[[#Data],[#Totals],[Price]:[Tax]]
  std::string table;  // empty: that around the formula
  bool has_header = false, has_data = false, has_totals = false, is_this_row = false;
  std::string first_column = {}, last_column = {};  // empty: all
};

struct NameTerm {
  std::optional<std::string> sheet;
  std::string name;
};

enum class Operator : uint8_t {
  equal,
  unequal,
  less,
  greater,
  at_most,
  at_least,
  join,
  add,
  subtract,
  multiply,
  divide,
  power,
  intersect,  // these take references
  unite,
  span,
};

struct ChainTerm {  // a - b + c, from the left
  std::vector<Operator> operators;
  std::vector<Term> operands;  // one more
};

struct CallTerm {
  const Function* function;  // null: it isn't built
  std::vector<Term> arguments;
};

struct MissingTerm {};  // the second argument of IF(A1,,2)

struct Term {
  std::variant<Scalar, std::shared_ptr<const Array>, CellsTerm, TableTerm, NameTerm, ChainTerm, CallTerm, MissingTerm>
      content;
  bool has_array = false;  // its operators go over whole arrays, wherever it stands
  bool depends_on_place = false;
};

}  // namespace qox::Calc

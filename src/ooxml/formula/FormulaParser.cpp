/*
 * Turns the text of a formula into a tree of terms by recursive descent, taking what it reads off
 * the front of m_rest. ReadChain handles the operators by strength, below it come signs and
 * percent, then blanks and colons between references, and at the bottom ReadOperand, which leads
 * back to ReadChain for brackets and arguments. Flags about arrays and about the formula's place
 * rise from the operands to the top. Text that cannot be read throws Unreadable, and Parse then
 * gives a single #NAME? term.
 */
#include "ooxml/formula/FormulaParser.h"

#include <algorithm>
#include <cmath>

#include "base/core/Ascii.h"
#include "ooxml/formula/Functions.h"

namespace qox::Calc {

namespace {

// These bound the recursion and with it the stack. One level more makes the whole formula
// unreadable.
constexpr uint32_t kMostCalls = 64, kMostBrackets = 256;  // in each other

// Caught in Parse alone, so counters and m_rest need not be put back before it is thrown.
struct Unreadable {};

bool IsNameChar(char c) {  // also of references: "$A$1"
  return IsLetter(c) || IsDigit(c) || static_cast<unsigned char>(c) >= 0x80 || StringRef("_.$\\?").Contains(c);
}

// "$AB" off the front; 0: there is none
uint32_t TakeColumn(StringRef& text, bool& is_fixed) {
  is_fixed = text.ConsumePrefix("$");
  const StringRef letters = text.TakeWhile([](char c) { return IsLetter(c); });
  uint32_t column = 0;
  // Letters count in base 26 with A as 1: AB is 1 * 26 + 2 = 28. Longer runs are not summed, so
  // nothing overflows. The text is used up even when 0 is returned, and TakeCorner puts it back.
  if (letters.size() <= 3)
    for (const char c : letters) column = column * 26 + static_cast<uint32_t>(ToLower(c) - 'a' + 1);
  return column <= kLastCell.column ? column : 0;
}

uint32_t TakeRow(StringRef& text, bool& is_fixed) {
  is_fixed = text.ConsumePrefix("$");
  const StringRef digits = text.TakeWhile([](char c) { return IsDigit(c); });
  uint32_t row = 0;
  return digits.size() <= 7 && digits.ParseUInt32(&row) && row <= kLastCell.row ? row : 0;
}

// Keeps the 1 of 1.5 or the A1 of A1B from passing for a reference.
bool EndsName(StringRef rest) { return rest.empty() || !IsNameChar(rest.Front()); }

struct Level {
  StringRef sign;  // longer ones come before their beginnings
  int strength;
  Operator operation;
};
// A higher strength binds first: in 1+2*3 the 4 of the product beats the 3 of the sum. Colons,
// blanks and commas between references are read elsewhere.
constexpr Level kOperators[] = {
    {"<>", 1, Operator::unequal}, {"<=", 1, Operator::at_most}, {">=", 1, Operator::at_least},
    {"<", 1, Operator::less},     {">", 1, Operator::greater},  {"=", 1, Operator::equal},
    {"&", 2, Operator::join},     {"+", 3, Operator::add},      {"-", 3, Operator::subtract},
    {"*", 4, Operator::multiply}, {"/", 4, Operator::divide},   {"^", 5, Operator::power}};

template <class Content>
Term MakeTerm(Content content, bool depends_on_place = false) {
  Term term;
  term.content = std::move(content);
  term.depends_on_place = depends_on_place;
  return term;
}

// The term becomes the first one of a chain.
void BeginChain(Term& term) {
  // Only the content moves into the chain for good. The term's flags stay set and so hold for the
  // chain as well. An Append has to follow, as evaluation looks at the first operator.
  ChainTerm chain;
  chain.operands.push_back(std::move(term));
  term.content = std::move(chain);
}

// Here the flags rise, so that the top term knows of array constants and moving references below
// it. Operands stay one ahead of operators.
void Append(Term& chain, Operator operation, Term operand) {
  auto& [operators, operands] = std::get<ChainTerm>(chain.content);
  chain.has_array |= operand.has_array;
  chain.depends_on_place |= operand.depends_on_place;
  operators.push_back(operation);
  operands.push_back(std::move(operand));
}

void Combine(Term& term, Operator operation, double number) {
  BeginChain(term);
  Append(term, operation, MakeTerm(Scalar(number)));
}

// -A1 becomes 0 - A1 and --A1 becomes 0 + A1, so the value is converted to a number either way.
void Negate(Term& term, bool is_negative) {  // two signs leave a number, whatever the term is
  Term chain = MakeTerm(Scalar(0.0));
  BeginChain(chain);
  Append(chain, is_negative ? Operator::subtract : Operator::add, std::move(term));
  term = std::move(chain);
}

class Parser {
public:
  Parser(StringRef text, Cell origin, char separator) : m_rest(text), m_origin(origin), m_separator(separator) {}

  ParsedFormula Parse() {
    ParsedFormula result;
    try {
      Take("=");
      result.top = ReadChain(1);
      SkipBlanks();
      if (!m_rest.empty()) throw Unreadable();
    } catch (const Unreadable&) {
      result.top = MakeTerm(Scalar(Error::name));
    }
    result.depth = m_deepest;
    result.unknown = std::move(m_unknown);
    return result;
  }

private:
  static constexpr StringRef kBlanks = " \t\r\n";

  void SkipBlanks() { m_rest = m_rest.TrimStart(kBlanks); }
  bool Take(StringRef sign) {
    SkipBlanks();
    return m_rest.ConsumePrefix(sign);
  }
  void Expect(StringRef sign) {
    if (!Take(sign)) throw Unreadable();
  }
  bool TakeSeparator() { return Take(",") || Take({&m_separator, 1}); }

  // The caller counts down again after the closing bracket. The deepest sum of both counts goes
  // out with the result, and EvaluateNamed uses it to limit names within names.
  void Enter(uint32_t& count, uint32_t most) {
    if (++count > most) throw Unreadable();
    m_deepest = std::max(m_deepest, m_brackets + m_calls);
  }

  // Operators of this strength and of all stronger ones. The terms that are read in each other are built where they are
  // returned: brackets may lie deep, and the stack may be small.
  Term ReadChain(int strength) {
    Term term = ReadSigned();
    // In 1+2*3-4 the plus opens a chain, ReadChain(4) returns 2*3 as its operand, and the minus of
    // equal strength joins the same chain. In 2*3+4 the finished product becomes the first operand
    // of a new chain. A weaker operator than asked for is left to the caller.
    for (const Level* next = FindOperator(); next && next->strength >= strength; next = FindOperator()) {
      const int level = next->strength;
      BeginChain(term);
      do {
        m_rest.TakeFront(next->sign.size());
        Append(term, next->operation, ReadChain(level + 1));
        next = FindOperator();
      } while (next && next->strength == level);
    }
    return term;
  }

  const Level* FindOperator() {
    SkipBlanks();
    const auto* found = std::ranges::find_if(kOperators, [&](const Level& one) { return m_rest.StartsWith(one.sign); });
    return found == std::end(kOperators) ? nullptr : found;
  }

  // -A1%: signs bind stronger than all operators between values, so -2^2 is 4.
  Term ReadSigned() {
    bool has_minus = false, is_negative = false;
    for (;;) {
      if (Take("-")) {
        has_minus = true;
        is_negative = !is_negative;
      } else if (!Take("+") && !Take("@")) {
        break;
      }
    }
    Term term = ReadReferences();
    // The percent signs are gathered into one division: 5%% is 5 / 10000. They come before the
    // minus, so -5% is 0 - 5 / 100.
    double parts = 1;
    while (Take("%")) parts *= 100;
    if (parts != 1) Combine(term, Operator::divide, parts);
    if (has_minus) Negate(term, is_negative);
    return term;
  }

  // Blanks between references stand for the cells that these share.
  Term ReadReferences() {
    // In A1:A9 A5:C5 the blank is an operator, but in A1 +B1 it is not, as no reference can begin
    // with a plus. Blanks that are skipped in vain do no harm.
    const auto take_blanks = [this] {
      const uint32_t size = m_rest.size();
      SkipBlanks();
      return m_rest.size() < size && !m_rest.empty() && (m_rest.StartsWithAnyOf("('[") || IsNameChar(m_rest.Front()));
    };
    Term term = ReadSpan();
    if (!take_blanks()) return term;
    BeginChain(term);
    do Append(term, Operator::intersect, ReadSpan());
    while (take_blanks());
    return term;
  }
  Term ReadSpan() {  // A1:INDEX(B:B,3)
    Term term = ReadOperand();
    // ReadCells has already taken a plain A1:B2 as one term. A colon still here joins something
    // else, such as the result of a call.
    if (!m_rest.StartsWith(":")) return term;
    BeginChain(term);
    while (m_rest.ConsumePrefix(":")) Append(term, Operator::span, ReadOperand());
    return term;
  }

  Term ReadOperand() {
    SkipBlanks();
    if (m_rest.empty()) throw Unreadable();
    if (m_rest.ConsumePrefix("(")) return ReadBracket();
    if (m_rest.ConsumePrefix("\"")) return MakeTerm(Scalar(ReadQuoted('"')));
    if (m_rest.ConsumePrefix("{")) return ReadArray();
    if (m_rest.StartsWith("#")) {
      const Error error = ReadError();
      if (error == Error::ref) ReadCells({});  // #REF!$A$1: the sheet is gone
      return MakeTerm(Scalar(error));
    }
    // Cells come before numbers, because 1:2 begins with a digit. A lone 12 is no reference, so
    // ReadCells leaves it in place for the number.
    if (std::optional<Term> cells = ReadCells({})) return std::move(*cells);
    if (IsDigit(m_rest.Front()) || m_rest.Front() == '.') return MakeTerm(Scalar(ReadNumberSign()));
    return ReadNamed();
  }

  double ReadNumberSign() {
    double number = 0;
    if (!m_rest.ConsumeDouble(&number) || !std::isfinite(number)) throw Unreadable();
    return number;
  }

  Term ReadBracket() {
    Enter(m_brackets, kMostBrackets);
    Term term = ReadChain(1);
    // Within brackets of its own a comma unites references, as in SUM((A1,B1)); directly in a call
    // it parts the arguments.
    if (TakeSeparator()) {
      BeginChain(term);
      do Append(term, Operator::unite, ReadChain(1));
      while (TakeSeparator());
    }
    Expect(")");
    --m_brackets;
    return term;
  }

  // Up to the closing quote; two of them are one
  std::string ReadQuoted(char quote) {
    std::string text;
    for (;;) {
      // For a""b" this takes a, sees two quotes and adds one, then takes b and ends at the single
      // quote. Text without a closing quote is unreadable.
      text += m_rest.TakeUntilChar(quote).View();
      if (!m_rest.ConsumePrefix({&quote, 1})) throw Unreadable();
      if (!m_rest.ConsumePrefix({&quote, 1})) return text;
      text += quote;
    }
  }

  Error ReadError() {
    for (int i = 0; i <= static_cast<int>(Error::calc); ++i)
      if (m_rest.ConsumePrefixIgnoreCase(GetErrorText(static_cast<Error>(i)))) return static_cast<Error>(i);
    throw Unreadable();
  }

  Term ReadArray() {
    auto array = std::make_shared<Array>(Array{1, 0, 1, 0});
    uint32_t column = 0;
    for (;;) {
      array->values.push_back(ReadConstant());
      ++column;
      if (Take(",")) continue;
      // The first row sets the width and the others must match it: {1,2;3,4} is 2 by 2, {1,2;3} is
      // unreadable. Values are stored row by row, as evaluation expects.
      if (array->rows == 1) array->columns = column;
      if (column != array->columns) throw Unreadable();
      column = 0;
      if (!Take(";")) break;
      ++array->rows;
    }
    Expect("}");
    array->held_rows = array->rows;
    array->held_columns = array->columns;
    Term term = MakeTerm(std::shared_ptr<const Array>(std::move(array)));
    term.has_array = true;
    return term;
  }

  Scalar ReadConstant() {
    if (Take("\"")) return ReadQuoted('"');
    if (m_rest.StartsWith("#")) return ReadError();
    if (m_rest.ConsumePrefixIgnoreCase("true")) return true;
    if (m_rest.ConsumePrefixIgnoreCase("false")) return false;
    const bool is_negative = m_rest.ConsumePrefix("-");
    if (!is_negative) m_rest.ConsumePrefix("+");
    const double number = ReadNumberSign();
    return is_negative ? -number : number;
  }

  // A1, A1:B2, A:B or 1:2. What goes on as a name, a call or a sheet is none.
  std::optional<Term> ReadCells(const std::optional<std::string>& sheet) {
    // Works on a copy, so that m_rest is untouched when this returns nothing and the caller can
    // try something else.
    StringRef rest = m_rest;
    Corner first, last;
    if (!TakeCorner(rest, first)) return {};
    const bool is_column = first.row == 0, is_row = first.column == 0;
    StringRef behind = rest;
    // Both corners must be of one kind, so A:B2 is no area. In A1:LOG10(5) the bracket shows that
    // LOG10 is a call, and A1 is taken alone.
    const bool is_area = behind.ConsumePrefix(":") && TakeCorner(behind, last) && (last.row == 0) == is_column &&
                         (last.column == 0) == is_row && !behind.StartsWithAnyOf("(![");
    if (is_area) {
      rest = behind;
    } else {
      last = first;
    }
    if ((!is_area && (is_column || is_row)) || rest.StartsWithAnyOf("(![")) return {};
    m_rest = rest;
    // The missing rows are fixed, so a whole column keeps its full height wherever the formula is
    // used.
    if (is_column) {
      first.row = 1;
      last.row = kLastCell.row;
      first.is_row_fixed = last.is_row_fixed = true;
    }
    if (is_row) {
      first.column = 1;
      last.column = kLastCell.column;
      first.is_column_fixed = last.is_column_fixed = true;
    }
    bool depends_on_place = is_area;  // as one of the cells may be chosen by it
    for (Corner* corner : {&first, &last}) {
      // From here on a corner that is not fixed is a distance: B3 written in C5 becomes column -1,
      // row -2. FindArea adds the cell's position back.
      if (!corner->is_row_fixed) corner->row -= static_cast<int32_t>(m_origin.row);
      if (!corner->is_column_fixed) corner->column -= static_cast<int32_t>(m_origin.column);
      depends_on_place |= !corner->is_row_fixed || !corner->is_column_fixed;
    }
    return MakeTerm(CellsTerm{sheet, first, last}, depends_on_place);
  }

  static bool TakeCorner(StringRef& text, Corner& corner) {
    const StringRef begin = text;
    corner = {};
    const uint32_t column = TakeColumn(text, corner.is_column_fixed);
    // For $1 the column has eaten the dollar sign, which belongs to the row. Putting the text back
    // lets TakeRow see it.
    if (!column) {
      text = begin;
      corner.is_column_fixed = false;
    }
    bool is_row_fixed = false;
    const StringRef before_row = text;
    const uint32_t row = TakeRow(text, is_row_fixed);
    if (!row) text = before_row;
    corner.is_row_fixed = row && is_row_fixed;
    corner.row = static_cast<int32_t>(row);
    corner.column = static_cast<int32_t>(column);
    return (row || column) && EndsName(text);
  }

  Term ReadNamed() {
    std::optional<std::string> sheet;
    std::string name;
    if (m_rest.ConsumePrefix("'")) {
      sheet = ReadQuoted('\'');
      if (!m_rest.ConsumePrefix("!")) throw Unreadable();
    } else {
      if (m_rest.StartsWith("[")) {  // of another file: [1]Sheet1!A1
        StringRef behind = m_rest;
        const StringRef file = behind.TakeFront(m_rest.FindChar(']') + 1);
        // A sheet or a name behind the bracket makes it a file. Otherwise it is a table reference
        // without a table name, such as [@Price].
        if (behind.empty() || !(behind.Front() == '!' || IsNameChar(behind.Front()))) {
          m_rest.TakeFront(1);
          return ReadTable({});
        }
        name = file.ToStdString();
        m_rest = behind;
      }
      name += m_rest.TakeWhile(IsNameChar).View();
      StringRef behind = m_rest;
      // The second name counts only with a ! behind it. Otherwise the colon stays in m_rest for
      // ReadSpan.
      if (behind.ConsumePrefix(":")) {  // several sheets
        const StringRef last = behind.TakeWhile(IsNameChar);
        if (behind.StartsWith("!")) {
          name.append(":").append(last.View());
          m_rest = behind;
        }
      }
      if (m_rest.ConsumePrefix("!")) sheet = std::move(name);
    }
    if (sheet) {
      if (StringRef(*sheet).StartsWith("[0]")) sheet->erase(0, 3);  // this file itself
      if (m_rest.StartsWith("#")) return MakeTerm(Scalar(ReadError()));
      if (std::optional<Term> cells = ReadCells(sheet)) return std::move(*cells);
      name = m_rest.TakeWhile(IsNameChar).View();
      if (sheet->empty()) sheet.reset();
    }
    if (name.empty()) throw Unreadable();
    if (m_rest.ConsumePrefix("[")) return ReadTable(std::move(name));
    // Take skips blanks even when it finds no bracket. They are put back, because a blank between
    // two names is an operator to ReadReferences.
    const StringRef behind_name = m_rest;
    if (Take("(")) return ReadCall(name);
    m_rest = behind_name;
    if (StringRef(name).EqualsIgnoreCase("true")) return MakeTerm(Scalar(true));
    if (StringRef(name).EqualsIgnoreCase("false")) return MakeTerm(Scalar(false));
    return MakeTerm(NameTerm{std::move(sheet), std::move(name)}, true);
  }

  Term ReadCall(StringRef name) {
    Enter(m_calls, kMostCalls);
    name.ConsumePrefixIgnoreCase("_xlfn.");
    CallTerm call{FindFunction(name), {}};
    // An unknown function does not stop the parse: the first such name is kept for the result, and
    // evaluating the call gives #NAME?.
    if (!call.function && m_unknown.empty()) m_unknown = name.ToStdString();
    if (!Take(")")) {
      do {
        SkipBlanks();
        const bool is_missing = m_rest.StartsWithAnyOf(",)") || m_rest.Front() == m_separator;
        call.arguments.push_back(is_missing ? MakeTerm(MissingTerm()) : ReadChain(1));
      } while (TakeSeparator());
      Expect(")");
    }
    --m_calls;
    Term term;
    term.depends_on_place = call.function && call.function->depends_on_place;
    for (uint32_t i = 0; i < call.arguments.size(); ++i) {
      const Term& argument = call.arguments[i];
      term.depends_on_place |= argument.depends_on_place;
      // An array constant matters to the terms above only where the function wants a single value;
      // a place that takes a range uses it whole.
      term.has_array |= argument.has_array && call.function && !call.function->TakesRange(i);
    }
    term.content = std::move(call);
    return term;
  }

  // "[" has been read.
  Term ReadTable(std::string name) {
    TableTerm table{std::move(name)};
    if (m_rest.ConsumePrefix("@")) table.is_this_row = true;
    SkipBlanks();
    if (!m_rest.StartsWith("[")) {
      AddItem(table, ReadItem(), false);
    } else {
      // In [[#Totals],[A]:[C]] the first item sets a part, A becomes both first and last column,
      // and C behind the colon replaces only the last.
      bool is_span = false;
      do {
        Expect("[");
        AddItem(table, ReadItem(), is_span);
        is_span = Take(":");
      } while (is_span || Take(","));
      Expect("]");
    }
    if (!table.has_header && !table.has_totals && !table.is_this_row) table.has_data = true;
    return MakeTerm(std::move(table), true);
  }

  std::string ReadItem() {  // up to its "]"; "'" stands before signs that belong to the name
    std::string item;
    while (!m_rest.empty() && m_rest.Front() != ']') {
      // The sign behind the quote is taken as it is, even a closing bracket: Price'] followed by ]
      // gives Price].
      if (m_rest.ConsumePrefix("'") && m_rest.empty()) break;
      item += m_rest.TakeFront(1).Front();
    }
    Expect("]");
    return item;
  }

  static void AddItem(TableTerm& table, std::string item, bool is_span) {
    // A view of the item, which may therefore be moved away only after the last comparison.
    const StringRef text = item;
    if (text.EqualsIgnoreCase("#all")) {
      table.has_header = table.has_data = table.has_totals = true;
    } else if (text.EqualsIgnoreCase("#headers")) {
      table.has_header = true;
    } else if (text.EqualsIgnoreCase("#data")) {
      table.has_data = true;
    } else if (text.EqualsIgnoreCase("#totals")) {
      table.has_totals = true;
    } else if (text.EqualsIgnoreCase("#this row")) {
      table.is_this_row = true;
    } else {
      if (!is_span) table.first_column = item;
      table.last_column = std::move(item);
    }
  }

  // A view of the caller's text, which has to last until Parse returns.
  StringRef m_rest;
  const Cell m_origin;
  const char m_separator;
  uint32_t m_brackets = 0, m_calls = 0, m_deepest = 0;
  std::string m_unknown;
};

}  // namespace

ParsedFormula ParseFormula(StringRef text, Cell origin, char separator) {
  return Parser(text, origin, separator).Parse();
}

}  // namespace qox::Calc

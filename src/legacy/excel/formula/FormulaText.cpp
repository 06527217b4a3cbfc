/*
 * Writes the tokens of an old formula as text. FormulaWriter takes one token after the other and
 * keeps a list of pieces, in which an operator or function follows its operands, and a stack of
 * the operands still free. Once the tokens are used up, Join builds the text from the last piece.
 * A token that cannot be read, or a stack that does not end with one operand, gives an empty text.
 */
#include "legacy/excel/formula/FormulaText.h"

#include <algorithm>

#include "legacy/excel/file/OldValues.h"
#include "legacy/excel/formula/FormulaTokens.h"
#include "legacy/excel/formula/FunctionNames.h"

namespace qox::Legacy {

namespace {

// A quote inside is doubled: O'Neil becomes 'O''Neil'.
std::string Quote(const std::string& name, char quote) {
  std::string quoted(1, quote);
  for (const char c : name) quoted.append(c == quote ? 2 : 1, c);
  return quoted + quote;
}

// "'First:Last'!"; empty when the sheets were deleted
std::string GetSheetPrefix(const OldWorkbook& workbook, uint16_t number) {
  const OldReferences& references = workbook.GetReferences();
  const SheetSpan* span = references.FindSpan(number);
  const OtherFile* file = references.FindFile(span);
  if (!file || file->kind == OtherFile::Kind::functions) return {};
  const auto get_name = [&](int16_t sheet) -> std::string {
    if (file->kind == OtherFile::Kind::own)
      return sheet >= 0 && size_t(sheet) < workbook.GetSheets().size() ? workbook.GetSheets()[sheet].name : "";
    return sheet >= 0 && size_t(sheet) < file->sheets.size() ? file->sheets[sheet] : "";
  };
  // Negative or too large sheet numbers give an empty name, and without a first sheet there is no
  // prefix. AddOnSheet then writes #REF! for the whole reference.
  std::string name = get_name(span->first);
  if (name.empty()) return {};
  if (span->last != span->first) name += ":" + get_name(span->last);
  // The number of the file goes inside the quotes: '[1]Data'!.
  if (file->kind == OtherFile::Kind::other) name.insert(0, "[" + std::to_string(file->number) + "]");
  return Quote(name, '\'') + "!";
}

std::string GetOtherName(const OldWorkbook& workbook, uint16_t number, uint32_t name) {
  const OldReferences& references = workbook.GetReferences();
  const OtherFile* file = references.FindFile(references.FindSpan(number));
  // Names count from 1, so 0 is none. A name of another file gets its number in front, as in
  // [2]!Rate; one of the kind `functions` stands alone.
  if (!file || name == 0) return "#REF!";
  if (file->kind == OtherFile::Kind::own)
    return name <= references.GetNames().size() ? references.GetNames()[name - 1].name : "#REF!";
  if (name > file->names.size()) return "#REF!";
  const std::string prefix =
      file->kind == OtherFile::Kind::other ? "[" + std::to_string(file->number) + "]!" : std::string();
  return prefix + file->names[name - 1];
}

struct Place {
  uint16_t row, column;
  bool has_fixed_row, has_fixed_column;

  // Rows and columns count from 0: row 4, column 2 with a fixed column is $C5.
  std::string Write() const {
    return (has_fixed_column ? "$" : "") + GetColumnName(column) + (has_fixed_row ? "$" : "") + std::to_string(row + 1);
  }
};

// Formulas are read as a list in which each piece stands behind its operands, and written from its end.
class FormulaWriter {
public:
  FormulaWriter(const OldWorkbook& workbook, OldCell base) : m_workbook(workbook), m_base(base) {}

  std::string Write(const OldFormula& formula) {
    // Arrays and stored areas keep their data in `constants`, in the order of their tokens. One
    // reader must therefore run through it for the whole formula.
    ByteReader tokens(formula.tokens), constants(formula.constants);
    while (!tokens.AtEnd())
      if (!Take(tokens, constants)) return {};
    return m_operands.size() == 1 ? Join() : std::string();
  }

private:
  // The pieces of an operand lie next to each other, from `first` to the piece itself. In A1+B1*2
  // they are A1, B1, 2, * and +; the * has `first` 1, so the operand in front of it ends at piece
  // 0. `between` and `end` are bare pointers and need texts that outlast the writer, such as
  // literals.
  struct Piece {
    std::string begin;  // the whole text of an operand
    const char *between = "", *end = "";
    size_t first = 0;     // of all pieces that belong to it
    size_t operands = 0;  // that stand in front of it
  };

  void Add(std::string text) {
    // Taken before the piece is added, so the size is the number that it will get.
    m_operands.push_back(m_pieces.size());
    m_pieces.push_back({std::move(text), "", "", m_pieces.size(), 0});
  }

  // Around or between what came last
  bool Add(size_t operands, std::string begin, const char* between, const char* end) {
    if (operands > m_operands.size()) return false;
    // The new piece reaches back to the start of its earliest operand. Without operands, as in a
    // function with no arguments, it begins at itself.
    const size_t first = operands == 0 ? m_pieces.size() : m_pieces[m_operands[m_operands.size() - operands]].first;
    m_operands.resize(m_operands.size() - operands);
    m_operands.push_back(m_pieces.size());
    m_pieces.push_back({std::move(begin), between, end, first, operands});
    return true;
  }

  // Keeps its own stack of steps in place of calls, so deep nesting does not use up the call
  // stack. A step is either a text or, with null, a piece still to be written.
  std::string Join() const {
    struct Step {
      const char* text;
      size_t piece;
    };
    std::string text;
    std::vector<Step> steps{{nullptr, m_pieces.size() - 1}};
    while (!steps.empty()) {
      const Step step = steps.back();
      steps.pop_back();
      if (step.text) {
        text += step.text;
        continue;
      }
      const Piece& piece = m_pieces[step.piece];
      text += piece.begin;
      // What is pushed first comes out last: the end, then the operands from last to first with
      // their dividers.
      steps.push_back({piece.end, 0});
      size_t operand = step.piece;
      for (size_t i = 0; i < piece.operands; ++i) {
        --operand;
        steps.push_back({nullptr, operand});
        if (i + 1 < piece.operands) steps.push_back({GetDivider(piece, i), 0});
        // From here the next step back is the end of the operand in front.
        operand = m_pieces[operand].first;
      }
    }
    return text;
  }

  // A function that is named by its first operand
  static const char* GetDivider(const Piece& piece, size_t from_last) {
    // A bracket has "(" as its beginning and a known function its name, so this fits just the
    // named ones. With the operands F, 1 and 2 the divider after F is "(" and the next one ",",
    // which gives F(1,2).
    const bool is_named = piece.end[0] == ')' && piece.begin.empty();
    return is_named && from_last + 2 == piece.operands ? "(" : piece.between;
  }

  Place ReadPlace(uint16_t row, uint16_t column, bool is_offset) const {
    Place place{row, static_cast<uint16_t>(column & kColumn), !(column & kRelativeRow), !(column & kRelativeColumn)};
    // A relative part is a distance from the base cell and may run past the edge: 65535 from row 4
    // wraps round to row 3, one row up.
    if (is_offset && !place.has_fixed_row) place.row = static_cast<uint16_t>(row + m_base.row);
    if (is_offset && !place.has_fixed_column) place.column = (place.column + m_base.column) & kLastOldColumn;
    return place;
  }
  std::string ReadCell(ByteReader& tokens, bool is_offset) const {
    // Read in a statement of its own, as the order in which arguments are worked out is not fixed.
    const auto row = tokens.Read<uint16_t>();
    return ReadPlace(row, tokens.Read<uint16_t>(), is_offset).Write();
  }
  std::string ReadRange(ByteReader& tokens, bool is_offset) const {
    const auto top = tokens.Read<uint16_t>(), bottom = tokens.Read<uint16_t>();
    const auto left = tokens.Read<uint16_t>(), right = tokens.Read<uint16_t>();
    const Place first = ReadPlace(top, left, is_offset), last = ReadPlace(bottom, right, is_offset);
    const auto write = [](bool is_fixed, const std::string& text) { return (is_fixed ? "$" : "") + text; };
    // An area over the full height is written by columns, such as $A:$C, one over the full width
    // by rows: rows 2 to 4 give 3:5. A whole sheet fits both and is written by columns.
    if (first.row == 0 && last.row == kLastOldRow)
      return write(first.has_fixed_column, GetColumnName(first.column)) + ":" +
             write(last.has_fixed_column, GetColumnName(last.column));
    if (first.column == 0 && last.column == kLastOldColumn)
      return write(first.has_fixed_row, std::to_string(first.row + 1)) + ":" +
             write(last.has_fixed_row, std::to_string(last.row + 1));
    return first.Write() + ":" + last.Write();
  }
  void AddOnSheet(uint16_t sheet, const std::string& text) {
    const std::string prefix = GetSheetPrefix(m_workbook, sheet);
    Add(prefix.empty() ? "#REF!" : prefix + text);
  }

  bool TakeFunction(ByteReader& tokens, bool is_variable) {
    size_t count = is_variable ? tokens.Read<uint8_t>() & 0x7F : 0;
    const uint16_t number = tokens.Read<uint16_t>() & 0x7FFF;
    // The name of such a function is its first operand and counts as one, so there must be at
    // least one. With nothing else the end is "()", as no divider can open the bracket.
    if (is_variable && number == kNamedFunction) return count > 0 && Add(count, "", ",", count > 1 ? ")" : "()");
    const OldFunction* function = FindFunction(number);
    // A negative number of arguments means that it varies, so a token without a count cannot be
    // read.
    if (!function || (!is_variable && function->arguments < 0)) return false;
    if (!is_variable) count = static_cast<size_t>(function->arguments);
    return Add(count, std::string(function->name) + "(", ",", ")");
  }

  // Rows are divided by ";".
  std::string ReadArray(ByteReader& constants) const {
    // Both counts are stored less one: 2 and 1 stand for 3 columns and 2 rows, as in
    // {1,2,3;4,5,6}. Missing data ends the loop early, however large the counts.
    const size_t columns = constants.Read<uint8_t>() + 1, rows = constants.Read<uint16_t>() + 1;
    std::string text = "{";
    for (size_t i = 0; i < columns * rows && !constants.AtEnd(); ++i) {
      if (i > 0) text += i % columns == 0 ? ';' : ',';
      text += ReadConstant(constants);
    }
    return text + "}";
  }
  static std::string ReadConstant(ByteReader& constants) {
    constexpr uint8_t kNumber = 1, kText = 2, kFlag = 4, kError = 16;
    const auto kind = constants.Read<uint8_t>();
    if (kind == kText) return Quote(ReadLongText(constants), '"');
    // Kinds other than text take 8 bytes, however few are used. An unknown kind becomes an empty
    // text in quotes.
    ByteReader value(constants.ReadBytes(8));
    if (kind == kNumber) return WriteNumber(value.Read<double>());
    if (kind == kFlag) return value.Read<uint8_t>() ? "TRUE" : "FALSE";
    return kind == kError ? GetErrorName(value.Read<uint8_t>()).ToStdString() : "\"\"";
  }

  bool Take(ByteReader& tokens, ByteReader& constants) {
    const uint8_t token = ReadToken(tokens);
    // In the order of the tokens from e_first_operator on; a change to either needs the other.
    constexpr const char* kOperators[] = {"+", "-", "*", "/", "^", "&", "<", "<=", "=", ">=", ">", "<>", " ", ",", ":"};
    if (token >= e_first_operator && token <= e_last_binary)
      return Add(2, "", kOperators[token - e_first_operator], "");
    switch (token) {
      case e_plus:
        return Add(1, "+", "", "");
      case e_minus:
        return Add(1, "-", "", "");
      case e_percent:
        return Add(1, "", "", "%");
      case e_bracket:
        return Add(1, "(", "", ")");
      case e_extended:
        // What follows is not read, so the operands so far must make up the formula.
        tokens.ReadRest();
        return true;
      case e_attribute:
        // The attribute is read in either case to get past its data, but just the sum leaves a
        // piece.
        return !(ReadAttribute(tokens) & e_sum) || Add(1, "SUM(", "", ")");
      case e_function:
      case e_variable_function:
        return TakeFunction(tokens, token == e_variable_function);
      case e_stored_areas:  // and the formula that they come from
        tokens.Skip(6);
        // Areas take 8 bytes each and must be passed over, or a later array would read them as its
        // own. The formula itself follows as plain tokens.
        constants.Skip(8 * constants.ReadCount<uint16_t>(8));
        return true;
      case e_stored_error:
      case e_stored_nothing:
        tokens.Skip(6);
        return true;
      case e_stored_function:
        tokens.Skip(2);
        return true;
      default:
        // TakeValue reads nothing from a token that it does not know, so TakeReference starts at
        // the same place.
        return TakeValue(token, tokens, constants) || TakeReference(token, tokens);
    }
  }

  bool TakeValue(uint8_t token, ByteReader& tokens, ByteReader& constants) {
    switch (token) {
      case e_missing:
        // An argument left out still counts as an operand: IF(A1,,2) has three.
        Add("");
        return true;
      case e_text:
        Add(Quote(ReadShortText(tokens), '"'));
        return true;
      case e_error:
        Add(GetErrorName(tokens.Read<uint8_t>()).ToStdString());
        return true;
      case e_flag:
        Add(tokens.Read<uint8_t>() ? "TRUE" : "FALSE");
        return true;
      case e_whole_number:
        Add(std::to_string(tokens.Read<uint16_t>()));
        return true;
      case e_number:
        Add(WriteNumber(tokens.Read<double>()));
        return true;
      case e_array:
        tokens.Skip(7);
        Add(ReadArray(constants));
        return true;
      default:
        return false;
    }
  }

  bool TakeReference(uint8_t token, ByteReader& tokens) {
    // Relies on the order of the tokens: from e_other_name on, the number of a sheet comes first,
    // also for lost references.
    const bool has_sheet = token >= e_other_name;
    const uint16_t sheet = has_sheet ? tokens.Read<uint16_t>() : 0;
    switch (token) {
      case e_name: {
        const uint32_t number = tokens.Read<uint32_t>();
        const std::vector<OldName>& names = m_workbook.GetReferences().GetNames();
        Add(number > 0 && number <= names.size() ? names[number - 1].name : "#NAME?");
        return true;
      }
      case e_other_name:
        Add(GetOtherName(m_workbook, sheet, tokens.Read<uint32_t>()));
        return true;
      case e_cell:
      case e_relative_cell:
        Add(ReadCell(tokens, token == e_relative_cell));
        return true;
      case e_area:
      case e_relative_area:
        Add(ReadRange(tokens, token == e_relative_area));
        return true;
      case e_sheet_cell:
        AddOnSheet(sheet, ReadCell(tokens, false));
        return true;
      case e_sheet_area:
        AddOnSheet(sheet, ReadRange(tokens, false));
        return true;
      case e_lost_cell:
      case e_lost_area:
      case e_lost_sheet_cell:
      case e_lost_sheet_area:
        // A cell has 2 bytes each for row and column, an area twice that. They are skipped to
        // reach the next token.
        tokens.Skip(token == e_lost_cell || token == e_lost_sheet_cell ? 4 : 8);
        Add("#REF!");
        return true;
      default:
        return false;
    }
  }

  const OldWorkbook& m_workbook;
  const OldCell m_base;
  std::vector<Piece> m_pieces;
  std::vector<size_t> m_operands;  // that no piece has taken yet
};

}  // namespace

// `base` matters for relative tokens alone, whose places are distances from it.
std::string FormulaText(const OldWorkbook& workbook, const OldFormula& formula, OldCell base) {
  return FormulaWriter(workbook, base).Write(formula);
}

// Such a formula just names the cell where the real one is kept, which SheetIndex::FindFormula
// looks up. Nothing comes back if the formula holds its own tokens.
std::optional<OldCell> FindFormulaHome(const OldFormula& formula) {
  ByteReader tokens(formula.tokens);
  if (tokens.Read<uint8_t>() != e_home) return {};
  OldCell cell;
  cell.row = tokens.Read<uint16_t>();
  cell.column = tokens.Read<uint16_t>();
  return cell;
}

OldFormula ReadFormula(ByteReader& reader) {
  OldFormula formula;
  // The size counts the tokens alone. What is left goes to the constants, so the reader must end
  // where the formula does.
  formula.tokens = reader.ReadBytes(reader.Read<uint16_t>());
  formula.constants = reader.ReadRest();
  return formula;
}

}  // namespace qox::Legacy

/*
 * Collects the areas on sheets of this workbook that a formula names, by going through its tokens
 * without working anything out. Find passes over operators, takes references and calls itself for
 * the formulas of names. A token that it does not know ends the search in that formula; areas
 * found until then stay.
 */
#include "legacy/excel/formula/FormulaAreas.h"

#include "legacy/excel/formula/FormulaTokens.h"

namespace qox::Legacy {

namespace {

class AreaFinder {
public:
  explicit AreaFinder(const OldWorkbook& workbook) : m_workbook(workbook) {}

  // Only tokens of plain references are passed over; whatever else comes ends the search.
  void Find(const OldFormula& formula) {
    for (ByteReader tokens(formula.tokens); !tokens.AtEnd();) {
      const uint8_t token = ReadToken(tokens);
      if (token == e_name) {
        FindInName(tokens.Read<uint32_t>());
      } else if (token == e_stored_function) {
        tokens.Skip(2);
      } else if (token == e_stored_areas || token == e_stored_error || token == e_stored_nothing) {
        tokens.Skip(6);
      } else if (token == e_attribute) {
        ReadAttribute(tokens);
      } else if (token == e_other_name || token == e_sheet_cell || token == e_sheet_area) {
        TakeReference(token, tokens);
      } else if (token != e_bracket && (token < e_first_operator || token > e_last_binary)) {
        // Ends the search in this formula alone: if it belongs to a name, the formula that led
        // here goes on.
        return;
      }
    }
  }

  std::vector<SheetArea> areas;

private:
  void TakeReference(uint8_t token, ByteReader& tokens) {
    const OldReferences& references = m_workbook.GetReferences();
    const SheetSpan* span = references.FindSpan(tokens.Read<uint16_t>());
    const OtherFile* file = references.FindFile(span);
    const bool is_own = file && file->kind == OtherFile::Kind::own;
    if (token == e_other_name) {
      // The number is read even if the name is in another file, or the next token would be read
      // from the wrong place.
      if (const auto name = tokens.Read<uint32_t>(); is_own) FindInName(name);
      return;
    }
    OldArea area;
    area.first.row = tokens.Read<uint16_t>();
    area.last.row = token == e_sheet_cell ? area.first.row : tokens.Read<uint16_t>();
    // Both rows come before both columns. The mask takes away the bits that mark a place as
    // relative.
    area.first.column = tokens.Read<uint16_t>() & kColumn;
    area.last.column = token == e_sheet_cell ? area.first.column : tokens.Read<uint16_t>() & kColumn;
    const bool is_empty = area.last.row < area.first.row || area.last.column < area.first.column;
    if (!is_empty && is_own && span->first >= 0 && size_t(span->first) < m_workbook.GetSheets().size())
      areas.push_back({static_cast<size_t>(span->first), area});
  }

  // Names may lead to each other, even in circles.
  void FindInName(uint32_t number) {
    const std::vector<OldName>& names = m_workbook.GetReferences().GetNames();
    // Names count from 1. The 100 is for the whole search and is not given back, so it limits both
    // circles and names that branch out.
    if (number == 0 || number > names.size() || m_names_left == 0) return;
    --m_names_left;
    Find(names[number - 1].formula);
  }

  const OldWorkbook& m_workbook;
  uint32_t m_names_left = 100;
};

}  // namespace

std::vector<SheetArea> FindAreas(const OldWorkbook& workbook, const OldFormula& formula) {
  AreaFinder finder(workbook);
  finder.Find(formula);
  // A member is not moved by a plain return, so without the move the list would be copied.
  return std::move(finder.areas);
}

}  // namespace qox::Legacy

/*
 * Gathers the formats that apply to a place, from the column at the bottom to the rules on top,
 * and has CellStyles resolve them into one look. The list is reused, so each call overwrites the
 * last result of Collect.
 */
#include "ooxml/sheet/tables/SheetLooks.h"

namespace qox::Sheets {

static std::optional<uint32_t> Known(uint32_t format) { return format ? std::optional(format) : std::nullopt; }

std::vector<uint32_t>& SheetLooks::Collect(CellPlace place, std::optional<uint32_t> column_format,
                                           std::optional<uint32_t> own_format) {
  m_formats.clear();
  // The same format follows again as the cell's own.
  if (column_format && column_format != own_format) m_formats.push_back(*column_format);
  if (!m_tables.IsEmpty()) m_tables.AddFormats(place, m_formats);
  if (own_format) m_formats.push_back(*own_format);
  const RuleEffect* effect = m_rules.IsEmpty() ? nullptr : m_rules.Find(place);
  if (!effect) return m_formats;
  const std::vector<uint32_t>& formats = m_rules.GetFormats(*effect);
  m_formats.insert(m_formats.end(), formats.begin(), formats.end());
  return m_formats;
}

const CellLook& SheetLooks::Get(CellPlace place, uint32_t column_format, uint32_t own_format) {
  // The own format goes in even if it is 0, so the list isn't empty here, unlike in FindEmpty.
  return m_styles.Resolve(Collect(place, Known(column_format), own_format));
}

const CellLook* SheetLooks::FindEmpty(CellPlace place, uint32_t column_format, uint32_t row_format) {
  const std::vector<uint32_t>& formats = Collect(place, Known(column_format), Known(row_format));
  return formats.empty() ? nullptr : &m_styles.Resolve(formats);
}

}  // namespace qox::Sheets

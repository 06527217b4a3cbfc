// The formats of a workbook, which its cells refer to by their numbers.
#pragma once

#include <map>
#include <vector>

#include "ooxml/sheet/looks/LookElements.h"

namespace qox::Sheets {

class CellStyles {
public:
  CellStyles(const XML::Node* styles, const CellColors& colors);  // x:styleSheet, which may be null

  const TextLook& GetNormalText() const { return m_normal.text; }  // that also measures columns
  uint32_t CountFormats() const { return static_cast<uint32_t>(m_formats.size()); }
  // What the format states over the normal look. One that doesn't exist states nothing.
  const CellLook& GetFormat(uint32_t number) const;
  const CellLook* FindNamed(StringRef name) const;  // the style of this name; null: there is none
  uint32_t AddFormat(const CellLook& look);         // that a table or a rule lays over cells; returns its number

  // The lowest format first, all over the normal look. The result stays where it is. Text whose colour is the usual one
  // has that of the table below.
  const CellLook& Resolve(const std::vector<uint32_t>& formats);

private:
  static constexpr uint32_t kFirstAdded = 1u << 31;

  CellLook m_normal, m_none;
  std::vector<CellLook> m_formats, m_added;
  std::map<std::string, CellLook> m_named;
  std::map<std::vector<uint32_t>, CellLook> m_resolved;
};

}  // namespace qox::Sheets

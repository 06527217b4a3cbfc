// The formats of a workbook, which its cells refer to by their numbers.
#pragma once

#include <map>
#include <vector>

#include "ooxml/sheet/looks/CellColors.h"
#include "ooxml/sheet/looks/CellLook.h"

namespace qox::Sheets {

TextLook ReadTextLook(const XML::Node& font, const CellColors& colors);  // of x:font or x:rPr

class CellStyles {
public:
  CellStyles(const XML::Node* styles, const CellColors& colors);  // x:styleSheet, which may be null

  const TextLook& GetNormalText() const { return m_normal.text; }  // that also measures columns
  uint32_t CountFormats() const { return static_cast<uint32_t>(m_formats.size()); }
  // What the format states over the normal look. One that doesn't exist states nothing.
  const CellLook& GetFormat(uint32_t number) const { return number < m_formats.size() ? m_formats[number] : m_none; }

  // The lowest format first, all over the normal look. The result stays where it is.
  const CellLook& Resolve(const std::vector<uint32_t>& formats);

private:
  CellLook m_normal, m_none;
  std::vector<CellLook> m_formats;
  std::map<std::vector<uint32_t>, CellLook> m_resolved;
};

}  // namespace qox::Sheets

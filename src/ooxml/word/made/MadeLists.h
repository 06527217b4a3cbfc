// Lists that the data bring along, and those that count anew in each turn of a loop.
#pragma once

#include <map>

#include "io/opc/OfficePackage.h"
#include "layout/styles/ListStyle.h"

namespace qox::OOXML {

class MadeLists {
public:
  explicit MadeLists(opc::Part& main) : m_main(main) {}

  // The number that a paragraph names for its list. `source` is that of the template's list, whose look it has; 0:
  // there is none.
  int32_t Get(const Layout::ListItem& item, int32_t source);

private:
  const XML::Node& Open();
  int32_t AddNumber(const XML::Node& numbering, const Layout::ListStyle& style, int32_t levels, int32_t source);
  void CopyLevels(const XML::Node& numbering, const XML::Node& list);
  int32_t AddLevels(const XML::Node& numbering, const Layout::ListStyle& style);

  opc::Part& m_main;
  opc::Part* m_part = nullptr;
  std::map<std::pair<uint32_t, int32_t>, int32_t> m_numbers;  // by the layout's and the source
  int32_t m_last_number = 0, m_last_levels = 0;
};

}  // namespace qox::OOXML

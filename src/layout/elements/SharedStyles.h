// One style for all paragraphs nearby that state the same. Programs write the format of each paragraph anew, and tables
// have many thousands that are alike.
#pragma once

#include <array>

#include "layout/elements/Paragraph.h"

namespace qox::Layout {

class SharedStyles {
public:
  void Share(Paragraph& paragraph);  // which must be finished

private:
  std::array<std::shared_ptr<Style>, 16> m_last;  // a ring of those that differed
  size_t m_next = 0;
};

}  // namespace qox::Layout

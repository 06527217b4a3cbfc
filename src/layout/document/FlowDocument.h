// A document that has no pages yet: paragraphs, and the size of the pages to come.
#pragma once

#include <vector>

#include "layout/elements/Paragraph.h"

namespace qox::Layout {

struct PageFormat {
  Unit width = 24480, height = 31680;
  Sides<Unit> margins{{2880, 2880, 2880, 2880}};
};

struct FlowDocument {
  PageFormat page;
  std::vector<Paragraph> paragraphs;
};

}  // namespace qox::Layout

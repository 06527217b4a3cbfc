// Parts of a document that have their own pages.
#pragma once

#include "layout/model/LayoutElement.h"
#include "layout/values/Units.h"

namespace qox::Layout {

struct PageFormat {
  Unit width = 24480, height = 31680;
  Sides<Unit> margins{{2880, 2880, 2880, 2880}};

  Vec GetRoom() const {  // between the margins
    return {width - margins[Direction::left] - margins[Direction::right],
            height - margins[Direction::up] - margins[Direction::down]};
  }
};

// Begins on a new page.
class Section final : public ContentNode {
public:
  static constexpr Kind kKind = Kind::section;
  explicit Section(const PageFormat& format = {}) : ContentNode(kKind), page(format) {}

  PageFormat page;
};

}  // namespace qox::Layout

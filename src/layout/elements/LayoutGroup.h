// Content that belongs together and stands one below the other.
#pragma once

#include "layout/model/LayoutElement.h"

namespace qox::Layout {

class Group final : public ContentNode {
public:
  static constexpr Kind kKind = Kind::group;
  Group() : ContentNode(kKind) {}
};

}  // namespace qox::Layout

// A line across the text, which old files keep as a shape or picture with properties of its own.
#pragma once

#include "io/schema/Tree.h"
#include "legacy/drawing/ShapeOptions.h"

namespace qox::Legacy {

struct TextRule {
  bool is_there = false;
  int32_t alignment = 0;  // 1 centre, 2 right
  int32_t share = 0;      // of the column, in thousandths; 0: as wide as the shape

  TextRule() = default;
  explicit TextRule(const ShapeOptions& options);

  void Set(StringRef name, StringRef value);  // names that don't concern it are passed over
  void Put(XML::Tree& tree, const XML::Node& shape) const;
};

}  // namespace qox::Legacy

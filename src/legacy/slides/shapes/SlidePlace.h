// Where shapes of old slides lie. Those that are turned by a quarter have the sides of the unturned ones in their
// records.
//
//   on the slide   top, left, right, bottom in 16 bits each, 576 to the inch, or left, top, right, bottom in 32 bits
//   in a group     the same, or left, top, right, bottom in 32 bits, as the group counts
//   shape          32 bits number, 32 bits flags: 0x40 mirrored, 0x80 upside down
#pragma once

#include <optional>

#include "io/schema/Tree.h"
#include "legacy/drawing/ShapeOptions.h"

namespace qox::Legacy {

struct SlideShapeData {
  uint32_t id = 0;
  bool is_mirrored = false, is_upside_down = false;

  static SlideShapeData Read(const OfficeRecord& shape_container);
};

struct SlideArea {
  int64_t left = 0, top = 0, right = 0, bottom = 0;  // in EMU, or as the group counts

  bool IsSound() const noexcept { return right >= left && bottom >= top; }
};

std::optional<SlideArea> ReadSlideArea(const OfficeRecord& shape_container);
std::optional<SlideArea> ReadChildArea(const OfficeRecord& shape_container);  // of what lies in a group

// a:xfrm or p:xfrm with the sides of the turned shape. Returns it; null when the shape has no place of its own.
const XML::Node* WritePlace(XML::Tree& tree, const XML::Node& parent, XML::Name name, const OfficeRecord& container,
                            const ShapeOptions& options);

}  // namespace qox::Legacy

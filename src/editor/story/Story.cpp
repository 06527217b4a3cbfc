#include "editor/story/Story.h"

#include <algorithm>

namespace qox::PDF::Editor {

bool TextLine::HasTab() const noexcept {
  return std::ranges::any_of(
      letters, [this](const Letter& letter) { return letter.CanStretch() && letter.advance > kTabWidth * size; });
}

const Look* Story::FindLook(int32_t position) const noexcept {
  const auto next = std::ranges::upper_bound(looks, position, {}, &Look::position);
  return next == looks.begin() || !next[-1].font ? nullptr : &next[-1];
}

}  // namespace qox::PDF::Editor

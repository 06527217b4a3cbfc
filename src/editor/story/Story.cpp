#include "editor/story/Story.h"

#include <algorithm>

namespace qox::PDF::Editor {

bool TextLine::HasTab() const noexcept {
  return std::ranges::any_of(letters, &Letter::IsTab);
}

std::pair<size_t, size_t> TextLine::FindLeader() const noexcept {
  constexpr size_t kFewest = 4;
  if (runs_from_right) return {};
  for (size_t begin = 1; begin < letters.size(); ++begin) {
    if (letters[begin].unit != U'.') continue;
    size_t end = begin, dots = 0;
    for (size_t i = begin; i < letters.size() && (letters[i].unit == U'.' || letters[i].IsBlank()); ++i)
      if (letters[i].unit == U'.') end = i + 1, ++dots;
    const bool has_text_behind = std::any_of(letters.begin() + static_cast<ptrdiff_t>(end), letters.end(),
                                             [](const Letter& letter) { return !letter.IsBlank(); });
    if (dots >= kFewest) return has_text_behind ? std::pair(begin, end) : std::pair<size_t, size_t>();
    begin = end;
  }
  return {};
}

const Look* Story::FindLook(int32_t position) const noexcept {
  const auto next = std::ranges::upper_bound(looks, position, {}, &Look::position);
  return next == looks.begin() || !next[-1].font ? nullptr : &next[-1];
}

}  // namespace qox::PDF::Editor

/*
 * Makes missing levels on demand: GetLevel(2) on an empty list makes three, with restarts_behind
 * -1, 0 and 1.
 */
#include "layout/styles/ListStyle.h"

#include "base/core/Exception.h"

namespace qox::Layout {

constexpr uint32_t kMostLevels = 50;

ListLevel& ListStyle::GetLevel(uint32_t level) {
  QOX_REQUIRE(level < kMostLevels, "The list has too many levels");
  while (m_levels.size() <= level) {
    const auto above = static_cast<int32_t>(m_levels.size()) - 1;
    // Growing the vector can end references that earlier calls returned.
    m_levels.emplace_back().restarts_behind = above;
  }
  return m_levels[level];
}

}  // namespace qox::Layout

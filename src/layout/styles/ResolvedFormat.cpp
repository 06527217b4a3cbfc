/*
 * Finds where a tab leads: to the first stop behind the position, else to a multiple of the tab
 * width.
 */
#include "layout/styles/ResolvedFormat.h"

namespace qox::Layout {

Unit ResolvedParagraph::FindTabBehind(Unit position) const {
  const auto stop = std::ranges::upper_bound(tabs, position, {}, &TabStop::position);
  if (stop != tabs.end()) return stop->position;
  if (tab_width <= 0) return position;
  return (position / tab_width + (position < 0 ? 0 : 1)) * tab_width;
}

}  // namespace qox::Layout

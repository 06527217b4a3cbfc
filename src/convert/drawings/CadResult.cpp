/*
 * Takes a page as blank when its visible content box has shrunk to a point, so a flat line still
 * counts as content.
 */
#include "convert/drawings/CadResult.h"

namespace qox::PDF {

bool IsBlank(const Page& page) {
  const Rect box = page.GetVisibleContentBox();
  return box.x1 == box.x2 && box.y1 == box.y2;
}

}  // namespace qox::PDF

/*
 * Makes room below frames that have grown: objects there go down, and the page boxes reach further
 * by the same distances. Both steps read lowerings, whose direction along the lines tells which
 * way is down.
 */
#include "editor/story/growth/LowerObjects.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <set>

#include "editor/page/edit/ItemEdits.h"

namespace qox::PDF::Editor {

void LowerObjects(Story& story, PageItems& items) {
  if (!items.is_complete) return;
  std::set<const PageItem*> lines;  // which go with the text that they underline
  for (const Cover& cover : story.covers) lines.insert(cover.paths.begin(), cover.paths.end());
  for (Lowering& lowering : story.lowered) {
    // Marked as done beforehand, so a second call doesn't move the same objects again.
    if (std::exchange(lowering.has_moved_objects, true)) continue;
    const Point up{-lowering.along.y, lowering.along.x};
    Selection below;
    for (PageItem* const item : items.order) {
      if (item->kind == ItemKind::text || item->kind == ItemKind::group || item->is_removed || item->is_hidden ||
          lines.contains(item))
        continue;
      // The highest corner decides: an item that reaches above the edge, even in part, stays.
      double top = -std::numeric_limits<double>::infinity();
      for (const Point& corner : item->quad) top = std::max(top, Dot(up, corner));
      if (top <= lowering.edge) below.push_back(item);
    }
    const Point way = up * -lowering.by;
    Transform(items, below, Matrix2D(1, 0, 0, 1, way.x, way.y));
  }
}

void ExtendPage(Page page, const std::vector<Lowering>& lowered) {
  constexpr std::pair<PageBox, const char*> kBoxes[] = {{PageBox::media, "MediaBox"},
                                                        {PageBox::crop, "CropBox"},
                                                        {PageBox::bleed, "BleedBox"},
                                                        {PageBox::trim, "TrimBox"},
                                                        {PageBox::art, "ArtBox"}};
  for (const auto& [kind, key] : kBoxes) {
    // Boxes that the page neither has nor inherits are not written.
    if (!page.FindInheritedAttribute(key)) continue;
    Rect box = page.GetBox(kind);
    for (const Lowering& lowering : lowered) {
      // Down, as the lines are read: along (1, 0) by 20 gives (0, -20) and lowers y1, while along
      // (0, 1) gives (20, 0) and moves x2 outwards.
      const Point way = Point{lowering.along.y, -lowering.along.x} * lowering.by;
      const bool is_upright = std::abs(lowering.along.x) > std::abs(lowering.along.y);
      if (is_upright)
        (lowering.along.x > 0 ? box.y1 : box.y2) += way.y;
      else
        (lowering.along.y > 0 ? box.x2 : box.x1) += way.x;
    }
    page.SetBox(kind, box);
  }
}

}  // namespace qox::PDF::Editor

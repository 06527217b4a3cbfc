/*
 * Collects the lines of a page and checks which place a point snaps to, in page units and in
 * pixels. The tree of segments behind such searches is compared with a plain search through all
 * segments.
 */
#include "pdf/content/GeometryCollection.h"
#include "sdf/doc/Document.h"

#include <gtest/gtest.h>

#include <random>

#include "ContentTrace.h"

namespace qox::PDF {
namespace {

// The document ends with this function, so the collection that is returned must hold its geometry
// itself.
GeometryCollection Collect(StringRef content, PageRotate rotation, uint32_t limit = UINT32_MAX) {
  PDFDoc doc;
  Page page = doc.PageCreate(Rect(0, 0, 200, 100));
  doc.PagePushBack(page);
  page.SetRotation(rotation);
  page.GetSDFObj()->PutDict("Resources")->PutDict("ExtGState")->PutDict("Ghost")->PutNumber("ca", 0.001);
  page.GetSDFObj()->Put("Contents", doc.GetDocument().CreateIndirectStream(content.data(), content.size(), nullptr));
  return GeometryCollection(page, limit);
}

TEST(GeometryCollection, SnapsToTheNearestPlace) {
  // A rectangle, a line through it, and what nobody sees
  const char* const content =
      "q 2 0 0 2 0 0 cm 10 10 40 20 re S Q 0 40 m 200 40 l S 5 5 m 6 6 l n /Ghost gs 7 7 1 1 re f /Missing Do";
  using G = GeometryCollection;
  // Doubled, the rectangle reaches from (20, 20) to (100, 60), and the line at height 40 crosses
  // its left side at (20, 40). Kinds of 0 leaves out places on a line: (33, 18) goes to the
  // corner, not to (33, 20).
  const struct {
    Point from;
    uint32_t kinds;
    Point to;
  } kCases[] = {
      {{22, 23}, G::e_corner, {20, 20}},
      {{60, 30}, G::e_midpoint, {60, 20}},
      {{25, 38}, G::e_crossing, {20, 40}},
      {{33, 18}, G::e_on_line, {33, 20}},
      {{25, 38}, 0, {20, 40}},
      {{33, 18}, 0, {20, 20}},
      {{6, 6}, G::e_corner, {20, 20}},
  };
  for (const PageRotate rotation : {PageRotate::none, PageRotate::quarter}) {
    const GeometryCollection geometry = Collect(content, rotation);
    for (const auto& c : kCases) {
      const Point found = geometry.SnapToNearest(c.from, c.kinds);
      EXPECT_NEAR(found.x, c.to.x, 1e-9) << c.from.x << " " << c.kinds;
      EXPECT_NEAR(found.y, c.to.y, 1e-9) << c.from.x << " " << c.kinds;
    }
    // The corner at (20, 20), from the upper left corner of the page as it is seen
    const Point pixel = rotation == PageRotate::none ? Point{40, 160} : Point{40, 40};
    // At 144 dpi a unit is two pixels. Unturned, the corner is 80 units below the upper edge,
    // hence 160.
    EXPECT_EQ(geometry.SnapToNearestPixel(pixel + Point{2.5, -1}, 144, G::e_corner), pixel);
  }
  EXPECT_EQ(Collect("", PageRotate::none).SnapToNearest({3, 4}, 0), (Point{3, 4}));
  EXPECT_THROW(Collect(content, PageRotate::none, 3), Common::Exception);
}

TEST(SegmentTree, FindsWhatASearchOfAllFinds) {
  std::mt19937 random(1);
  const auto number = [&] { return static_cast<int32_t>(random() % 1000); };
  std::vector<SegmentTree::Segment> segments(500);
  for (auto& s : segments) {
    s = {number(), number(), 0, 0};
    s.x2 = s.x1 + number() / 10;
    s.y2 = s.y1 + number() / 10;
  }
  const SegmentTree tree(segments);
  for (int i = 0; i < 100; ++i) {
    const Point from{double(number()), double(number())};
    double least = 1e9;
    // Distances are compared, not points, since two segments can be equally near.
    for (const auto& s : segments) least = std::min(least, Length(*SegmentTree({s}).FindNearest(from) - from));
    EXPECT_DOUBLE_EQ(Length(*tree.FindNearest(from) - from), least);
  }
}

}  // namespace
}  // namespace qox::PDF

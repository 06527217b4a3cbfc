/*
 * Checks the arrangement of pages, the way points take through a Viewport and the records of a
 * DocShape. The documents are made in memory from page boxes alone, so that the expected pixels
 * can be worked out by hand. The layout tests ask CanvasLayout directly, the viewport tests go
 * through changes and conversions and compare points, and the last one feeds pages to a DocShape
 * out of order.
 */
#include <gtest/gtest.h>

#include "sdf/doc/Document.h"
#include "viewer/layout/Viewport.h"

namespace qox::View {
namespace {

std::shared_ptr<DocShape> MakeShape(const std::vector<Rect>& boxes) {
  PDF::PDFDoc doc;
  for (const Rect& box : boxes) doc.PagePushBack(doc.PageCreate(box));
  auto shape = std::make_shared<DocShape>();
  shape->Read(doc, PDF::PageBox::crop);
  return shape;
}

const Rect kLetter(0, 0, 612, 792), kSmall(0, 0, 300, 400);

TEST(CanvasLayout, PagesLieInRows) {
  struct Case {
    const char* name;
    Arrangement how;
    uint32_t page;  // that is current
    std::vector<IntRect> pages;
    int64_t width, height;
  };
  const auto how = [](uint32_t mode, bool right_to_left = false) {
    return Arrangement{.mode = mode, .right_to_left = right_to_left};
  };
  // Pages lie 3 pixels apart. In a column the second starts at 792 + 3 = 795 and is centred at
  // (612 - 300) / 2 = 156. Side by side it starts at 612 + 3 = 615 and, in the middle of its row,
  // at (792 - 400) / 2 = 196; the width is 612 + 3 + 300 = 915. Behind a cover it lies in the
  // second row, at 795 + 196 = 991. A row of one page keeps room for two: 612 + 3 + 612 = 1227.
  const Case cases[] = {
      {"alone", how(e_single), 2, {{0, 0, 300, 400}}, 300, 400},
      {"in a column, centred",
       how(e_single_continuous),
       1,
       {{0, 0, 612, 792}, {156, 795, 300, 400}, {0, 1198, 612, 792}},
       612,
       1990},
      {"side by side",
       how(e_facing_continuous),
       1,
       {{0, 0, 612, 792}, {615, 196, 300, 400}, {0, 795, 612, 792}},
       915,
       1587},
      {"from right to left",
       how(e_facing_continuous, true),
       1,
       {{303, 0, 612, 792}, {0, 196, 300, 400}, {303, 795, 612, 792}},
       915,
       1587},
      {"behind a cover",
       how(e_facing_continuous_cover),
       1,
       {{303, 0, 612, 792}, {0, 991, 300, 400}, {303, 795, 612, 792}},
       915,
       1587},
      {"the cover alone keeps its side", how(e_facing_cover), 1, {{615, 0, 612, 792}}, 1227, 792},
      {"the last page alone keeps its side", how(e_facing), 3, {{0, 0, 612, 792}}, 1227, 792},
  };
  const auto shape = MakeShape({kLetter, kSmall, kLetter});
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    CanvasLayout layout;
    layout.Arrange(*shape, c.how, c.page);
    std::vector<IntRect> pages;
    // Pages that aren't on the canvas are left out, so a mode that isn't continuous expects just
    // its row.
    for (uint32_t page = 1; page <= 3; ++page)
      if (const PlacedPage* place = layout.Find(page)) pages.push_back(place->pixels);
    EXPECT_EQ(pages, c.pages);
    EXPECT_EQ(layout.Width(), c.width);
    EXPECT_EQ(layout.Height(), c.height);
    for (const PlacedPage* page : layout.GetPagesIn({0, 0, 5000, 5000}))  // also those beside a shorter one
      EXPECT_EQ(layout.FindAt(page->pixels.x + 5, page->pixels.y + 5), page);
  }
}

TEST(CanvasLayout, HostileBoxesAndZoomsStayWithinReach) {
  CanvasLayout layout;
  layout.Arrange(*MakeShape({{-1e30, 0, 1e30, 1e-3}, kLetter}), {.mode = e_single_continuous}, 1);
  // Zero, negative, huge and no number at all: the layout has to end up with a zoom above 0 whose
  // canvas still fits 32 bits.
  for (const double zoom : {0., -1., 1e300, std::nan("")}) {
    layout.SetZoom(zoom);
    EXPECT_GT(layout.Zoom(), 0);
    EXPECT_LE(layout.Width(), INT32_MAX);
    // The first page is next to nothing in height, and yet the second must come below the canvas's
    // upper edge.
    EXPECT_GT(layout.Find(2)->pixels.y, 0);
  }
}

TEST(Viewport, WhatIsUnderTheMouseStaysThere) {
  Viewport view;
  view.SetSize(200, 600);  // with something to scroll on all sides
  view.SetShape(MakeShape({kLetter, kSmall, kLetter, kLetter}), 1);
  view.Arrange({.mode = e_single_continuous});
  // Away from the edges, where the limits of the scroll position would move the point under the
  // mouse.
  view.ScrollBy(150, 1500);
  for (const double zoom : {2., 0.7, 3.1}) {
    const Point mouse{100, 200};
    const uint32_t page = view.FindPageAt(mouse)->page.number;
    const Point before = view.ScreenToPage(mouse, page);
    // Conversions use whole pixels of the canvas, so the point may shift by a part of one. At the
    // lower of both zooms a pixel covers the most points: 1 / 0.7 is about 1.43.
    const double pixel = 1 / std::min(zoom, view.Layout().Zoom());
    ASSERT_TRUE(view.ZoomAt(mouse.x, mouse.y, zoom));
    const Point after = view.ScreenToPage(mouse, page);
    EXPECT_NEAR(before.x, after.x, pixel);
    EXPECT_NEAR(before.y, after.y, pixel);
    // The zoom that is already there changes nothing.
    EXPECT_FALSE(view.ZoomAt(0, 0, view.Layout().Zoom()));
  }
}

TEST(Viewport, PointsComeBackFromEachSpace) {
  Viewport view;
  view.SetSize(500, 500);
  view.SetShape(MakeShape({kLetter, kSmall}), 1);
  for (const uint32_t mode : {e_single, e_facing_continuous})
    for (int turns = 0; turns < 4; ++turns, view.Rotate(1)) {
      // Rotate has already turned the view between two rounds; Arrange sets the same number of
      // turns outright, and goes back to none for the next mode.
      view.Arrange({.mode = mode, .quarter_turns = turns});
      for (const int64_t page : {1, 2}) {  // in single mode, the second one isn't there
        // There and back with a point off the diagonal, so that swapped axes would show at each
        // turn.
        const Point screen = view.PageToScreen({10, 20}, page), back = view.ScreenToPage(screen, page);
        const Point canvas = view.PageToCanvas({10, 20}, page), on_page = view.CanvasToPage(canvas, page);
        EXPECT_NEAR(back.x, 10, 1e-6);
        EXPECT_NEAR(back.y, 20, 1e-6);
        EXPECT_NEAR(on_page.x, 10, 1e-6);
        EXPECT_NEAR(on_page.y, 20, 1e-6);
      }
    }
}

TEST(DocShape, PagesArriveInAnyOrder) {
  PDF::PDFDoc doc;
  for (int i = 0; i < 5; ++i) doc.PagePushBack(doc.PageCreate(i == 4 ? kSmall : kLetter));
  DocShape shape;
  EXPECT_FALSE(shape.SetExpectedPages(1));  // one is expected anyhow
  EXPECT_EQ(shape.NumPages(), 1u);
  EXPECT_TRUE(shape.SetPage(doc.GetPage(2), 2));
  EXPECT_EQ(shape.NumPages(), 2u);
  EXPECT_TRUE(shape.HasUnreadPages());
  EXPECT_TRUE(shape.SetPage(doc.GetPage(5), 5));
  // Five pages and one that may follow. Index 3 is page 4, which hasn't been read, and index 4 is
  // page 5, the small one of 300 points.
  EXPECT_EQ(shape.Records().size(), 6u);  // and the one that may follow
  EXPECT_EQ(shape.Records()[3].kind, PageRecord::e_unread);
  EXPECT_EQ(shape.Records()[4].box.x2, 300);
  // The same page again is no news.
  EXPECT_FALSE(shape.SetPage(doc.GetPage(5), 5));
  EXPECT_TRUE(shape.SetExpectedPages(0));
  EXPECT_EQ(shape.NumPages(), 5u);
}

}  // namespace
}  // namespace qox::View

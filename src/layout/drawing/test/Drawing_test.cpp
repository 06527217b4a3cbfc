/*
 * Checks that a drawing plays its content in the right order and at the right places, though boxes
 * are moved after they were filled and content is put under what was there before. The reader adds
 * up all moves, so each rectangle is recorded with its final place, and comparing the lists checks
 * the order as well.
 */
#include "layout/drawing/Drawing.h"

#include <gtest/gtest.h>

namespace qox::Layout {
namespace {

// Colours stand for the names of the rectangles.
struct Reader : iContentHandler {
  void MoveBy(Vec move) override { pen = pen + move; }
  void FillRect(Area area, uint32_t color) override { rects.push_back({color, pen + Vec{area.x, area.y}}); }

  Vec pen;
  std::vector<std::pair<uint32_t, Vec>> rects;
};
using Rects = decltype(Reader::rects);

TEST(DrawingTest, BoxesGetTheirPlacesLate) {
  Drawing drawing;
  drawing.MoveBy({10, 10});
  const uint32_t outer = drawing.Open({1, 0});
  const size_t begin = drawing.GetSize();
  drawing.MoveBy({100, 0});
  const uint32_t inner = drawing.Open();
  drawing.FillRect({0, 5, 1, 1}, 1);
  drawing.Close();
  drawing.FillRect({}, 2);
  drawing.MoveBy({-100, 0});
  drawing.BeginUnder(begin);
  drawing.FillRect({}, 3);
  drawing.EndUnder();
  drawing.Close();
  drawing.FillRect({}, 4);
  drawing.MoveBox(inner, {0, 1000});
  drawing.MoveBox(outer, {2000, 0});

  Reader reader;
  drawing.Play(reader);
  // Colour 1 gets both boxes' moves: across 10 + 1 + 100 + 2000, down 10 + 5 + 1000. Colour 3 was
  // drawn late but comes first, since it went under from `begin`. Colour 4 stands outside and
  // stays at the pen.
  EXPECT_EQ(reader.rects, (Rects{{3, {2011, 10}}, {1, {2111, 1015}}, {2, {2111, 10}}, {4, {10, 10}}}));
  EXPECT_EQ(reader.pen, (Vec{10, 10}));
}

TEST(DrawingTest, WhatIsCutWasNeverDrawn) {
  Drawing drawing;
  drawing.Open();
  drawing.FillRect({}, 1);
  const size_t size = drawing.GetSize();
  const ShapedGlyph glyph{};
  GlyphRun run;
  run.glyphs = {&glyph, 1};
  drawing.AddGlyphs(run);
  drawing.BeginUnder(0);
  drawing.FillRect({}, 2);
  drawing.EndUnder();
  // This also takes away what went under at 0, although that plays before the first rectangle.
  drawing.CutTo(size);
  drawing.FillRect({}, 3);
  drawing.Close();
  Reader reader;
  drawing.Play(reader);
  EXPECT_EQ(reader.rects, (Rects{{1, {}}, {3, {}}}));
}

}  // namespace
}  // namespace qox::Layout

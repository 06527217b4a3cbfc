/*
 * Runs DrawEmphasis over two Han characters with a space between them, for several pairs of mark
 * and language, and checks where the marks land. The reader adds up the moves and takes down the
 * pen at each shape, so a place is the sum of the moves before it.
 */
#include "layout/paginate/lines/EmphasisMarks.h"

#include <gtest/gtest.h>

namespace qox::Layout {
namespace {

struct Reader final : iContentHandler {
  void MoveBy(Vec move) override { pen = pen + move; }
  void AddShape(const std::shared_ptr<const Shape>& shape) override {
    places.push_back(pen);
    is_filled = shape->fill != 0;
  }
  Vec pen;
  std::vector<Vec> places;
  bool is_filled = false;
};

TEST(EmphasisMarksTest, StandWhereTheLanguageHasThem) {
  const struct {
    Emphasis emphasis;
    const char* language;
    Unit y;
    bool is_filled;
  } cases[] = {
      {Emphasis::dot, "zh-CN", 120, true},    {Emphasis::dot, "ja-JP", -400, true},
      {Emphasis::dot, "zh-Hant", -376, true}, {Emphasis::dot_below, "ja", 120, true},
      {Emphasis::comma, "ja", -400, true},    {Emphasis::circle, "zh-CN", -400, false},
  };
  const std::vector<ShapedGlyph> glyphs{
      {.x = 0, .advance = 160, .character = 0x4F60, .cluster_bytes = 3},
      {.x = 160, .advance = 160, .character = ' ', .cluster_bytes = 1},
      {.x = 320, .advance = 160, .character = 0x597D, .cluster_bytes = 3},
  };
  for (const auto& one : cases) {
    ResolvedFormat format;
    format.size = 400;
    format.emphasis = one.emphasis;
    format.language = one.language;
    Reader reader;
    DrawEmphasis(format, glyphs, Fine(16), reader);
    // Two places for three glyphs: the space gets no mark. They lie 20 apart, which is 320 / 16.
    EXPECT_EQ(reader.places, (std::vector<Vec>{{6, one.y}, {26, one.y}})) << one.language;
    EXPECT_EQ(reader.is_filled, one.is_filled);
    // The moves must cancel out, or what is drawn next would be shifted.
    EXPECT_EQ(reader.pen, Vec());
  }
}

}  // namespace
}  // namespace qox::Layout

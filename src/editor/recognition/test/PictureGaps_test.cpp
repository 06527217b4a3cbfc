/*
 * Places lines around pictures and other text, and checks how far a line may reach at a given
 * height, and when a line that was kept short may be widened to its column.
 */
#include "editor/recognition/PictureGaps.h"

#include <gtest/gtest.h>

namespace qox::PDF::Editor {
namespace {

TEST(PictureGaps, LinesBesidePicturesAreShorter) {
  Story story;
  const auto add = [&story](double begin, double end, double y) {
    TextLine& line = story.lines.emplace_back();
    line.letters.resize(1);
    line.begin = begin;
    line.end = end;
    line.y = y;
    line.size = 10;
  };
  add(0, 195, 290);  // above the picture
  add(0, 95, 260);   // beside it
  add(0, 80, 248);
  add(0, 200, 190);                                                                  // below it
  story.pictures = {{100, 210, 200, 280}, {0, 180, 40, 200}, {300, 250, 304, 254}};  // under text, and too small
  const PictureGaps gaps(story, Point{1, 0});
  const Stretch column{0, 200};
  const auto get_end = [&](double y) { return gaps.GetFree(story.lines[0], y, column).end; };
  EXPECT_EQ(get_end(290), 200);
  // No line stands at 230, but the picture does, from 210 to 280. The answer is the end of the
  // longer line beside it.
  EXPECT_EQ(get_end(230), 95);
  EXPECT_EQ(get_end(190), 200);
  // Only the line beside the picture gets the whole column back. The one below keeps its 150.
  EXPECT_EQ(gaps.Widen(story.lines[1], {0, 95}, column).end, 200);
  EXPECT_EQ(gaps.Widen(story.lines[3], {0, 150}, column).end, 150);

  // A text in the column is run around, too.
  story.pictures.clear();
  // This line is in the second frame, so it is an obstacle to the first.
  add(110, 190, 255);
  story.paragraphs = {{.begin = 0, .end = 4}, {.begin = 4, .end = 5}};
  story.frames = {{.begin = 0, .end = 1}, {.begin = 1, .end = 2}};
  const PictureGaps text(story, story.frames[0]);
  EXPECT_EQ(text.GetFree(story.lines[0], 255, column).end, 95);
  EXPECT_EQ(text.GetFree(story.lines[0], 290, column).end, 200);
}

}  // namespace
}  // namespace qox::PDF::Editor

/*
 * Builds lines that are each a paragraph and a frame of their own, and checks that texts about one
 * middle are found to be centred and get the column of the widest.
 */
#include "editor/recognition/CentredColumns.h"

#include <gtest/gtest.h>

namespace qox::PDF::Editor {
namespace {

TEST(CentredColumns, TextsBecomeAsWideAsTheWidest) {
  Story story;
  const auto add = [&story](double begin, double end, double y) {
    const auto number = static_cast<uint32_t>(story.lines.size());
    TextLine& line = story.lines.emplace_back();
    line.letters.resize(1);
    line.begin = begin;
    line.end = end;
    line.y = y;
    line.size = 10;
    story.paragraphs.push_back({.begin = number, .end = number + 1, .column = {begin, end}});
    story.frames.push_back({.begin = number, .end = number + 1});
  };
  // All three have their middle at 100, as (50 + 150) / 2 and (30 + 170) / 2, and the second is
  // the widest.
  add(50, 150, 300);
  add(30, 170, 250);
  add(40, 160, 200);
  add(300, 330, 300);  // of one length: they may well be set to the left
  add(300, 330, 250);
  FindCentredColumns(story);
  for (size_t i = 0; i < 3; ++i) {
    EXPECT_EQ(story.paragraphs[i].alignment, Alignment::centre);
    EXPECT_EQ(story.paragraphs[i].column.begin, 30);
    EXPECT_EQ(story.paragraphs[i].column.end, 170);
  }
  EXPECT_EQ(story.paragraphs[3].alignment, Alignment::left);
}

}  // namespace
}  // namespace qox::PDF::Editor

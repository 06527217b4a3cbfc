#include "layout/paginate/inline/LineOrder.h"

#include <gtest/gtest.h>

namespace qox::Layout {
namespace {

// Pieces as they are drawn; "<" stands before those that are shaped from the right, "#" for items without text.
std::string Order(std::vector<LineItem> items, bool right_to_left = false) {
  for (uint32_t i = 0; i < items.size(); ++i) items[i].index = i;
  std::string order;
  for (const LineItem& piece : OrderLine(items, right_to_left))
    order += std::to_string(piece.index) + (piece.right_to_left ? "<" : ":") +
             (piece.text.empty() ? "#" : piece.text.ToStdString()) + "|";
  return order;
}

TEST(LineOrder, OneDirection) {
  EXPECT_EQ(Order({}), "");
  EXPECT_EQ(Order({{"a "}, {""}, {"b 日本"}}), "0:a |1:#|2:b 日本|");
}

TEST(LineOrder, MixedDirections) {
  EXPECT_EQ(Order({{"say \u05d0\u05d1 to all"}}), "0:say |0<\u05d0\u05d1|0: to all|");
  // a picture between Hebrew words stands between them, a number keeps its digits in order
  EXPECT_EQ(Order({{"x \u05d0"}, {""}, {"\u05d1 12 \u05d2"}}), "0:x |2< \u05d2|2:12|2<\u05d1 |1<#|0<\u05d0|");
  EXPECT_EQ(Order({{"\u05d0 😀 b", 0, true}}, true), "0:b|0<\u05d0 😀 |");
}

TEST(LineOrder, StretchesFollowTheLine) {
  const std::vector<LineItem> items = {{"a"}, {"\u0628", 0, true}, {"c"}};
  EXPECT_EQ(Order(items), "0:a|1<\u0628|2:c|");
  EXPECT_EQ(Order(items, true), "2:c|1<\u0628|0:a|");
}

TEST(LineOrder, ControlsTurnLatinText) {
  EXPECT_EQ(Order({{"\u202e"}, {"ab"}, {"\u202c"}}), "1<ab|0<\u202e|2:\u202c|");
}

}  // namespace
}  // namespace qox::Layout

/*
 * Checks what JSONValue reads, writes, orders and shares, how ColorPt counts and compares its
 * numbers, and how CoverageQuadTree hands out nodes. JSON() turns a value into text, so that a
 * check can compare a whole structure with one string. The tests share no state, but within a test
 * the steps build on each other and can't be reordered freely.
 */
#include <gtest/gtest.h>

#include "base/core/StringStream.h"
#include "base/values/ColorPt.h"
#include "base/values/CoverageQuadTree.h"
#include "base/values/JSONValue.h"

namespace qox {
namespace {

std::string JSON(const JSONValue& value) {
  StdStringStream out;
  return value.ToJSON(out).ToStdString();
}

}  // namespace

TEST(JSONValue, ReadsAndWritesJSON) {
  // Keys come out sorted, and of a repeated key the last value stays: "b" is 2, not 1. A NUL
  // character is missing from the written text. Input that is neither array nor object, such as
  // 42, becomes a string of itself.
  const struct {
    const char *text, *written;
  } cases[] = {
      {R"({"b": 1, "a": [true, null, 2.5, "x"], "b": 2})", R"({"a":[true,null,2.5,"x"],"b":2})"},
      {"[3000000000, 7, -0.0, 1e-7, 5.0, 1e300, 0e40]", "[3000000000,7,0,1e-07,5,1e300,0]"},
      {R"(["\t\u0000\u001fé"])", R"(["\t\u001fé"])"},
      {"[[], {}, [[{}]]]", "[[],{},[[{}]]]"},
      {"42", "\"42\""},
      {"", "\"\""},
  };
  for (const auto& c : cases) EXPECT_EQ(JSON(JSONValue::ParseJSON(c.text)), c.written);

  StdStringStream out;
  EXPECT_EQ(JSONValue::ParseJSON(R"({"a": [], "b": 1})").ToPrettyJSON(out), "{\n\t\"a\": [\n\t\t\n\t],\n\t\"b\": 1\n}");

  uint32_t offset = 0;
  const char* message = nullptr;
  // Broken input comes back whole as a string, and the offset tells where reading stopped: 3, the
  // end of "[1,".
  EXPECT_EQ(JSONValue::ParseJSON("[1,", &offset, &message).GetString(), "[1,");
  EXPECT_EQ(offset, 3u);
  EXPECT_NE(message, nullptr);
}

TEST(JSONValue, OrdersKeys) {
  JSONValue dict = JSONValue::NewDict();
  dict.Put("9", 1);
  dict.Put("10", 2);
  dict.Put(JSONValue(10), 3);
  dict.Put(JSONValue(9.0), JSONValue("nine"));
  dict.Put(JSONValue(9), true);  // the same key
  // Number keys stand before text keys. Numbers sort by value and texts by character, so "10"
  // comes before "9". 9.0 and 9 are one key, which leaves four entries.
  EXPECT_EQ(JSON(dict), R"({"9":true,"10":3,"10":2,"9":1})");
  EXPECT_EQ(dict.Get("10").GetInt(), 2);
  EXPECT_EQ(dict.Get(JSONValue(10)).GetInt(), 3);
  EXPECT_FALSE(dict.Contains("11"));
  EXPECT_EQ(dict.Keys().ArraySize(), 4u);
}

TEST(JSONValue, SharesContentsBetweenCopies) {
  JSONValue array = JSONValue::NewArray();
  const JSONValue copy = array;
  // Both variables share one array, so the const copy sees this change. Setting index 4 of an
  // empty array makes it five long, with undefined values in the gap.
  array.SetAt(4, 2.5);
  EXPECT_EQ(copy.ArraySize(), 5u);
  EXPECT_EQ(copy.GetAt(4).GetInt(), 2);
  EXPECT_EQ(copy.GetAt(0).GetType(), JSONValue::eUndefined);
  EXPECT_EQ(copy.GetAt(5).GetType(), JSONValue::eUndefined);
  array = array.GetAt(4);  // out of its own old contents
  EXPECT_EQ(array.GetDouble(), 2.5);

  JSONValue dict = JSONValue::NewDict();
  dict.Put("a", copy);
  JSONValue own = JSONValue::CopyDict(dict);
  own.Put("b", 1);
  EXPECT_EQ(dict.Size(), 1u);
}

TEST(ColorPt, MovesBetweenPlaceAndHeap) {
  PDF::ColorPt heap, in_place(1, 2, 3, 4);
  heap.SetColorantNum(5);
  heap.SetColorantNum(2);
  PDF::ColorPt copy = heap;
  copy.Set(1, 2, 3, 4);  // fits whatever the count is
  copy = in_place;
  EXPECT_EQ(copy.GetColorantNum(), 4);
  EXPECT_EQ(copy.Get(3), 4);
  // The same four numbers aren't enough for ExactlyEqual here; a point constructed from copy does
  // pass.
  EXPECT_FALSE(copy.Compare(in_place, PDF::ColorPt::ExactlyEqual));
  EXPECT_TRUE(PDF::ColorPt(copy).Compare(copy, PDF::ColorPt::ExactlyEqual));
  in_place.SetColorantNum(3);
  // A count of 3 against 4 doesn't matter here, and the tolerance lies between 0.004 and 0.006.
  EXPECT_TRUE(in_place.Compare(PDF::ColorPt(1.004, 2, 3, 4), PDF::ColorPt::NearlyEqual));
  EXPECT_FALSE(in_place.Compare(PDF::ColorPt(1.006, 2, 3, 4), PDF::ColorPt::NearlyEqual));
}

TEST(CoverageQuadTree, ReusesNodes) {
  CoverageQuadTree tree(100, 256);
  // Extents are powers of two: 100 grows to 128, while 256 stays.
  EXPECT_EQ(tree.m_extent_x, 128u);
  EXPECT_EQ(tree.m_extent_y, 256u);
  const uint32_t node = tree.AllocateNode();
  EXPECT_EQ(node, 3u);
  tree.m_nodes[node].m_values[0] = 7;
  tree.FreeNode(node);
  // A freed node is handed out again, with its values back at zero.
  EXPECT_EQ(tree.AllocateNode(), node);
  EXPECT_EQ(tree.m_nodes[node].m_values[0], 0u);
  tree.Reset();
  EXPECT_EQ(tree.m_nodes.size(), 3u);
  EXPECT_EQ(tree.m_nodes[CoverageQuadTree::kRoot].m_is_split, 1u);
}

}  // namespace qox

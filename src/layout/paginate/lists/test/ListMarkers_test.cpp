/*
 * Checks markers and tags on small documents. Add appends a list item to the body. GetTexts builds
 * new ListMarkers each time, so a test may change the style between two calls, and puts a space
 * behind each text. An item without a marker therefore shows as a space alone.
 */
#include "layout/paginate/lists/ListMarkers.h"

#include <gtest/gtest.h>

#include "layout/document/FlowDocument.h"

namespace qox::Layout {
namespace {

class ListMarkersTest : public testing::Test {
protected:
  void SetUp() override {
    for (int32_t i = 0; i < 3; ++i) {
      ListLevel& level = style->GetLevel(i);
      level.is_numbered = true;
      for (int32_t piece = 0; piece <= i; ++piece) level.marker.push_back({piece, "."});
    }
  }
  Paragraph& Add(uint32_t level, uint32_t list = 1) {
    Paragraph& paragraph = document.GetBody().Add<Paragraph>(document.style);
    paragraph.item = ListItem{.list = list, .level = level, .style = style};
    return paragraph;
  }
  std::string GetTexts() {
    const ListMarkers markers(document);
    std::string texts;
    for (const Element* element = document.GetBody().First(); element; element = element->Next())
      texts += markers.GetText(*As<Paragraph>(element)) + ' ';
    return texts;
  }

  FlowDocument document;
  std::shared_ptr<ListStyle> style = std::make_shared<ListStyle>();
};

TEST_F(ListMarkersTest, LevelsCountForThemselves) {
  for (const uint32_t level : {0, 1, 1, 0, 1}) Add(level);
  Add(0, 2);
  EXPECT_EQ(GetTexts(), "1. 1.1. 1.2. 2. 2.1. 1. ");
  // Level 1 now goes on when level 0 is raised: 1, 2 and then 3.
  style->GetLevel(1).restarts_behind = -1;
  EXPECT_EQ(GetTexts(), "1. 1.1. 1.2. 2. 2.3. 1. ");
}

TEST_F(ListMarkersTest, SomeItemsCountOtherwise) {
  Add(1);
  style->GetLevel(0).format = NumberFormat::lower_roman;
  Add(1).item->is_continuation = true;
  Add(1);
  Add(1).item->restarts = true;
  EXPECT_EQ(GetTexts(), "i.1.  i.2. i.1. ");
  style->GetLevel(1).shows_decimals = true;
  // The second item that counts reaches 2147483648 and is still shown as 2147483647; the last one
  // restarts at the start itself.
  style->GetLevel(1).start = INT32_MAX;
  EXPECT_EQ(GetTexts(), "1.2147483647.  1.2147483647. 1.2147483647. ");
}

TEST_F(ListMarkersTest, LevelsBeginWhereTheirFirstItemWantsIt) {
  const auto other = std::make_shared<ListStyle>(*style);
  other->GetLevel(1).start = 8;
  // The start comes from the style of the item that begins a level. This item leaves level 1
  // unset, so the next one takes the 1 of its own style. The third resets the level, and the
  // fourth takes the 8.
  Add(0).item->style = other;
  Add(1);
  Add(0);
  Add(1).item->style = other;
  EXPECT_EQ(GetTexts(), "1. 1.1. 2. 2.8. ");
}

TEST_F(ListMarkersTest, ChangesLeaveTheOldNumbers) {
  Add(0);
  Add(0).item->change = ItemChange::removed;
  const Paragraph& third = Add(0);
  Add(0).item->change = ItemChange::added;
  const Paragraph& last = Add(0);
  // The removed item shows its old 2, and the third is now 2 instead of 3. The added one makes up
  // for that, so the last is 4 in both counts.
  EXPECT_EQ(GetTexts(), "1. 2. 2. 3. 4. ");
  const ListMarkers markers(document);
  EXPECT_EQ(markers.GetOldText(third), "3.");
  EXPECT_EQ(markers.GetOldText(last), "") << "it is the fourth one as before";
}

TEST_F(ListMarkersTest, HiddenItemsCountAlsoBeforeRemovedOnes) {
  Add(0);
  Paragraph& removed = Add(0);
  removed.item->hidden = {*removed.item};
  removed.item->change = ItemChange::removed;
  const Paragraph& last = Add(0);
  // The hidden item counts both now and before: the removed one was the third, and the last is 3
  // now and was 4.
  EXPECT_EQ(GetTexts(), "1. 3. 3. ");
  EXPECT_EQ(ListMarkers(document).GetOldText(last), "4.");
}

TEST_F(ListMarkersTest, MovedItemsHaveTheOldNumberOfTheirList) {
  Add(0);
  Add(0, 2);
  Paragraph& moved = Add(0, 2);
  moved.item->former = std::make_shared<ListItem>(ListItem{.list = 1, .style = style});
  const Paragraph &one = Add(0), &other = Add(0, 2);
  EXPECT_EQ(GetTexts(), "1. 1. 2. 2. 3. ");
  const ListMarkers markers(document);
  // The moved item is the second one in both lists, so its own text stays the same. Behind it,
  // list 1 goes from 3 to 2 and list 2 from 2 to 3.
  EXPECT_EQ(markers.GetOldText(one) + markers.GetOldText(other), "3.2.");
}

TEST_F(ListMarkersTest, HeadersCountForThemselves) {
  Add(0);
  const auto header = std::make_shared<Group>();
  Paragraph& paragraph = header->Add<Paragraph>(document.style);
  paragraph.item = ListItem{.list = 1, .style = style};
  document.GetBody().header.other = header;
  EXPECT_EQ(ListMarkers(document).GetText(paragraph), "1.");
}

TEST_F(ListMarkersTest, TagsLieInEachOther) {
  const Paragraph &first = Add(0), &inner = Add(1, 2), &last = Add(0);
  const ListMarkers markers(document);
  const std::vector<Tag> outer = markers.GetTags(first), tags = markers.GetTags(inner), others = markers.GetTags(last);
  ASSERT_EQ(tags.size(), 4u);
  EXPECT_EQ(std::string(tags[0].type) + tags[1].type + tags[2].type + tags[3].type, "LLILLI");
  // The inner list stands in the first item. The last paragraph goes on with the same outer list,
  // but as an item of its own.
  EXPECT_EQ(tags[1].serial, outer[1].serial);
  EXPECT_EQ(others[0].serial, outer[0].serial);
  EXPECT_NE(others[1].serial, outer[1].serial);
}

}  // namespace
}  // namespace qox::Layout

#include "legacy/excel/file/BiffText.h"

#include <gtest/gtest.h>

#include "legacy/excel/file/test/MadeWorkbook.h"

namespace qox::Legacy {
namespace {

// The first text goes on with wide characters, the formats of the second one begin in another record.
TEST(SharedTextTable, TextsGoOnInOtherRecords) {
  const MadeBytes stream = MadeRecord(BiffId::shared_texts, Words(2, 0, 2, 0, 5) + MadeBytes{0, 'a', 'b'}) +
                           MadeRecord(BiffId::more, MadeBytes{1} + Words('c', 0x416, 'e', 2) + MadeBytes{8} + Words(1) +
                                                        MadeBytes{'x', 'y'}) +
                           MadeRecord(BiffId::more, Words(1, 7));
  const SharedTextTable texts(stream, 0);
  ASSERT_EQ(texts.GetCount(), 2u);
  EXPECT_EQ(texts.Get(0).units, u"abcЖe");
  const FormattedText second = texts.Get(1);
  EXPECT_EQ(second.units, u"xy");
  ASSERT_EQ(second.runs.size(), 1u);
  EXPECT_EQ(second.runs[0].font, 7);
  EXPECT_TRUE(texts.Get(2).units.empty());
}

TEST(BiffText, EscapesForXml) {
  EXPECT_EQ(ToXstring(u"a\x0B_x0041_\xD83D\xDE00\xDC00"), "a_x000b__x005f_x0041_\xF0\x9F\x98\x80\xEF\xBF\xBD");
}

}  // namespace
}  // namespace qox::Legacy

#include "legacy/excel/formula/FormulaText.h"

#include <gtest/gtest.h>

#include "legacy/excel/file/test/MadeWorkbook.h"

namespace qox::Legacy {
namespace {

// Two sheets, the second one with an apostrophe; a name for all of them, another file and a function that a program
// adds
MadeBytes MakeReferences() {
  const MadeBytes name = Words(0, 4 << 8, 0, 0, 0, 0, 0) + MadeBytes{0} + MadeText("Rate");
  return MadeRecord(BiffId::other_file, Words(2, 0x0401)) +
         MadeRecord(BiffId::other_file,
                    Words(1, 3) + MadeBytes{0} + MadeText("b.x") + Words(4) + MadeBytes{0} + MadeText("Rows")) +
         MadeRecord(BiffId::other_file, Words(1, 0x3A01)) +
         MadeRecord(BiffId::other_name, Words(0, 0, 0) + MadeBytes{5, 0} + MadeText("EDATE")) +
         MadeRecord(BiffId::other_sheets, Words(4, 0, 1, 1, 1, 0)) +
         MadeRecord(BiffId::more, Words(0, 0, -1, -1, 2, -2, -2)) + MadeRecord(BiffId::defined_name, name);
}

TEST(FormulaText, TokensBecomeText) {
  const OldWorkbook workbook(CompoundFile(MakeWorkbook(MakeReferences(), {{"A", {}}, {"B's", {}}})), "");
  const MadeBytes a1{0x44, 0, 0, 0, 0xC0}, two{0x1E, 2, 0};
  const struct {
    MadeBytes tokens, constants;
    const char* text;
  } cases[] = {
      {a1 + two + MadeBytes{0x03, 0x15} + two + MadeBytes{0x07, 0x14}, {}, "(A1+2)^2%"},
      {a1 + two + MadeBytes{0x42, 2, 4, 0}, {}, "SUM(A1,2)"},
      {two + MadeBytes{0x16, 0x42, 2, 1, 0}, {}, "IF(2,)"},
      {a1 + MadeBytes{0x19, 0x10, 0, 0}, {}, "SUM(A1)"},
      {two + MadeBytes{0x41, 15, 0}, {}, "SIN(2)"},
      {{0x17, 3, 0, 'a', '\'', '"'}, {}, "\"a'\"\"\""},
      {{0x25, 0, 0, 0xFF, 0xFF, 1, 0, 2, 0xC0}, {}, "$B:C"},
      {{0x3A, 0, 0, 4, 0, 1, 0}, {}, "'B''s'!$B$5"},
      {{0x3A, 1, 0, 4, 0, 1, 0}, {}, "'[1]Rows'!$B$5"},
      {{0x3A, 2, 0, 4, 0, 1, 0}, {}, "#REF!"},
      {MadeBytes{0x39, 3, 0, 1, 0, 0, 0} + a1 + two + MadeBytes{0x42, 3, 255, 0}, {}, "EDATE(A1,2)"},
      {{0x43, 1, 0, 0, 0}, {}, "Rate"},
      {{0x4C, 0xFF, 0xFF, 0xFE, 0xC0}, {}, "IV9"},  // up and to the left, around the edge
      {{0x60, 0, 0, 0, 0, 0, 0, 0},
       MadeBytes{1, 0, 0, 1} + MadeDouble(1.5) + MadeBytes{2, 1, 0, 0, 'x'},
       "{1.5,\"x\"}"},
      {{0x03}, {}, ""},              // without operands
      {a1 + two, {}, ""},            // with too many
      {{0x41, 0xFF, 0x7F}, {}, ""},  // a function that nobody knows
  };
  for (const auto& c : cases) EXPECT_EQ(FormulaText(workbook, {c.tokens, c.constants}, {9, 1}), c.text);
}

// Each bracket would be copied into the next one.
TEST(FormulaText, DeepFormulas) {
  const OldWorkbook workbook(CompoundFile(MakeWorkbook({}, {{"A", {}}})), "");
  const MadeBytes tokens = MadeBytes{0x1E, 1, 0} + MadeBytes(60000, 0x15);
  EXPECT_EQ(FormulaText(workbook, {tokens, {}}).size(), 120001u);
}

}  // namespace
}  // namespace qox::Legacy

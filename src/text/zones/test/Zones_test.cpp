// Pages whose figures and tables a recognizer has found. Its places count from the top left corner.
#include <gtest/gtest.h>

#include <regex>

#include "base/core/Exception.h"
#include "text/page/test/TextPage.h"
#include "text/structure/StructureJSON.h"
#include "text/zones/ZoneFit.h"

namespace qox::PDF::Text {
namespace {

// The words stand in two columns, at x 50 and x 150. The first row of cells covers the heights 660
// to 630, so it takes "name" and "first value" at 650 and also "goes on", which T* sets 12 lower
// at 638. The second row takes "other" and "last" at 610, while 700 and 550 lie outside the table.
constexpr const char* kTable =
    "BT /F 10 Tf 12 TL 50 700 Td (above) Tj 0 -50 Td (name) Tj 100 0 Td (first value) Tj T* (goes on) Tj "
    "-100 -28 Td (other) Tj 100 0 Td (last) Tj -100 -60 Td (below) Tj ET";
// The rows of the table lie at heights from 660 down to 630 and 600.
constexpr const char* kCells =
    R"([{"type":"properties","langCode":"en"},
        {"type":"table","rect":[40,140,300,200],"cells":[
          {"rect":[140,170,300,200],"row-st":1,"row-en":1,"col-st":1,"col-en":1},
          {"rect":[40,140,140,170],"row-st":0,"row-en":0,"col-st":0,"col-en":0},
          {"rect":[140,140,300,170],"row-st":0,"row-en":0,"col-st":1,"col-en":1},
          {"rect":[40,170,140,200],"row-st":1,"row-en":1,"col-st":0,"col-en":0}]}])";

TEST(Zones, TablesAreReadCellByCell) {
  // kCells lists its cells out of order, the last one first, so the expected text doesn't follow
  // the order of the list.
  EXPECT_EQ(TextPage(kTable, 0, false, kCells).Get(), "above\nname\nfirst value\ngoes on\nother\nlast\nbelow\n");
}

TEST(Zones, TextThatFitsNoCellStays) {
  const char* const cells = R"([{"type":"table","rect":[40,140,300,200],"cells":[
      {"rect":[40,140,140,170],"row-st":0,"row-en":0,"col-st":0,"col-en":0}]}])";
  const std::string text = TextPage(kTable, 0, false, cells).Get();
  // Four of these words lie in the table but in no cell. Their order is left open here; they just
  // must not get lost.
  for (const char* word : {"name", "first value", "goes on", "other", "last"})
    EXPECT_NE(text.find(word), std::string::npos) << word;
}

TEST(Zones, StandForTheirText) {
  const char* const content =
      "BT /F 10 Tf 12 TL 50 700 Td (text above) Tj T* (in the way) Tj T* (text below) Tj 0 -300 Td (a) Tj 200 0 Td "
      "(b) Tj ET";
  const TextPage figure(content, 0, false, R"([{"type":"figure","rect":[40,104,300,116]}])");
  EXPECT_EQ(figure.Get(), "text above\n\uFFFF\ntext below\na\nb\n");
}

TEST(Zones, WriteTheStructureOfPages) {
  const TextPage page(kTable, 0, false, kCells);
  const std::string json = WriteStructure(page.extractor.GetText());
  // Leaves only the nesting and the ranges: "tag":"p" shrinks to "p", "kids":[ to [, and a box of
  // numbers goes away with its comma.
  const std::string tree =
      std::regex_replace(json, std::regex(R"x("(bbox|quad|tag|kids|rotation)":(\[[0-9.,]+\],|0,)?)x"), "");
  const auto line = [](const char* range) { return R"({"line","range":[)" + std::string(range) + "]}"; };
  const auto p = [](const std::string& lines) { return R"({"p",[)" + lines + "]}"; };
  const auto cell = [&p](const std::string& lines) { return R"({"td",[)" + p(lines) + "]}"; };
  // The second number of a range is the place of the line's newline: "name" takes 6 to 9, its
  // newline is at 10, and "first value" begins at 11.
  EXPECT_EQ(tree, R"([{"properties","langCode":"en"},)" + p(line("0,5")) + R"(,{"table",[{"tr",[)" +
                      cell(line("6,10")) + "," + cell(line("11,22") + "," + line("23,30")) + R"(]},{"tr",[)" +
                      cell(line("31,36")) + "," + cell(line("37,41")) + "]}]}," + p(line("42,47")) + "]");
}

TEST(Zones, PiecesJoin) {
  const auto join = [](std::vector<Zone> zones) {
    JoinZones(zones);
    return zones;
  };
  const Zone figure{ZoneKind::figure, {0, 0, 200, 100}};
  // A gap of 1.5 is still bridged, one of 2.5 is not, and pieces of different kinds stay apart
  // even at 1.5.
  EXPECT_EQ(join({figure, {ZoneKind::figure, {201.5, 0, 400, 100}}}).size(), 1u);
  EXPECT_EQ(join({figure, {ZoneKind::figure, {202.5, 0, 400, 100}}}).size(), 2u);
  EXPECT_EQ(join({figure, {ZoneKind::chart, {201.5, 0, 400, 100}}}).size(), 2u);
  // Zones that overlap this much do join across kinds. The box becomes the union of both.
  const std::vector<Zone> same = join({figure, {ZoneKind::chart, {2, 20, 300, 120}}});
  ASSERT_EQ(same.size(), 1u);
  EXPECT_EQ(same[0].kind, ZoneKind::chart);
  EXPECT_TRUE(same[0].box.Equals({0, 0, 300, 120}));
}

TEST(Zones, OfStrangeFilesAreRefused) {
  // No array, no JSON, a cell without rows and columns, a fraction, a negative number, and the
  // largest int32_t, to which nothing can be added.
  const char* const kCases[] = {
      "{}",
      "no JSON",
      R"([{"type":"table","rect":[0,0,9,9],"cells":[{"rect":[0,0,9,9]}]}])",
      R"([{"type":"table","rect":[0,0,9,9],"cells":[{"rect":[0,0,9,9],"row-st":0,"row-en":2.5,"col-st":0,"col-en":0}]}])",
      R"([{"type":"table","rect":[0,0,9,9],"cells":[{"rect":[0,0,9,9],"row-st":-1,"row-en":0,"col-st":0,"col-en":0}]}])",
      R"([{"type":"table","rect":[0,0,9,9],"cells":[{"rect":[0,0,9,9],"row-st":0,"row-en":2147483647,"col-st":0,"col-en":0}]}])",
  };
  for (const char* zones : kCases) EXPECT_THROW(TextPage("", 0, false, zones), Common::Exception) << zones;
  // Entries that aren't objects, have no rectangle or are of an unknown kind do no harm: the page
  // reads as if they weren't there.
  EXPECT_EQ(
      TextPage("BT /F 9 Tf (a) Tj ET", 0, false, R"([1, {"type":"figure"}, {"type":"x","rect":[0,0,1,1]}])").Get(),
      "a\n");
}

}  // namespace
}  // namespace qox::PDF::Text

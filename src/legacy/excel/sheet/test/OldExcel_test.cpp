/*
 * Checks the conversion of old Excel files from end to end, by turning parts of the new package
 * into short strings and comparing these. One test builds a workbook from records in memory and so
 * needs no files; the others open files from a folder that LUMOSA_CORPUS names, and skip
 * themselves without it. Cells are described row by row, while charts and drawings are searched
 * for the values of chosen elements.
 */
#include "legacy/excel/sheet/OldExcel.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "base/core/Exception.h"
#include "io/schema/office/c.h"
#include "io/schema/office/cdr.h"
#include "io/schema/office/x.h"
#include "io/schema/office/xdr.h"
#include "io/streams/ReadAllBytes.h"
#include "io/streams/StdFile.h"
#include "legacy/excel/file/test/MadeWorkbook.h"

namespace qox::Legacy {
namespace {

namespace x = XML::x;

// "A1 s=1 =B2+1 5|B1 ..."
std::string DescribeCells(const opc::Part& sheet) {
  std::string text;
  sheet.Read(x::el::row, [&](const XML::Node& row) {
    for (const XML::Node* cell = row.First(); cell; cell = cell->Next()) {
      text += cell->Get(x::Cell::r).value_or("").ToStdString();
      if (const auto type = cell->Find(x::Cell::t.name)) text += " " + type->ToStdString();
      for (const XML::Node* part = cell->First(); part; part = part->Next()) {
        // The text of an inline string sits one level deeper, in the first child of its element.
        const XML::Node* inner = part->GetName() == x::el::is ? part->First() : part;
        // A formula element without text still leaves its sign, which is how B5 comes to read "=
        // 5".
        text += (part->GetName() == x::el::f ? " =" : " ") + inner->Text().ToStdString();
      }
      text += "|";
    }
  });
  return text;
}

std::unique_ptr<opc::Package> Convert(MadeBytes file, StringRef password = "") {
  RunInfo info;
  return ConvertOldWorkbook(CompoundFile(std::move(file)), password, info);
}

// The result has to fill 8 bytes, as the three zero words behind it and the length of the tokens
// are found by their offset.
MadeBytes MadeFormula(int row, int column, const MadeBytes& result, const MadeBytes& tokens) {
  return MadeRecord(BiffId::formula, Words(row, column, 0) + result + Words(0, 0, 0, tokens.size()) + tokens);
}

TEST(OldExcel, CellsOfAllKinds) {
  // The last word 0xFFFF says that the result is no double. The first word then tells its kind: 0
  // a text that follows in a record of its own, 2 an error, here the one shown as #N/A.
  const MadeBytes is_text = Words(0, 0, 0, 0xFFFF), is_error = Words(2, 0x2A, 0, 0xFFFF);
  // Rows 3 to 4 and column 1 share a formula of 5 bytes. Its row offset 0xFFFF is -1, so in row 3,
  // which is B4, it reads =B3.
  const MadeBytes shared = MadeRecord(
      BiffId::shared_formula, Words(3, 4) + MadeBytes{1, 1, 0, 2} + Words(5) + MadeBytes{0x4C} + Words(0xFFFF, 0xC000));
  // The rk_numbers record gives B1 and C1 the value 1 in two ways: 6 has the bit for whole numbers
  // and is 6 >> 2 = 1, while 0x3FF00000 is the upper half of the double 1.0. The text of A3 begins
  // with 8-bit characters and goes on in 16 bits, so the flags of the second record must be read
  // again.
  const MadeBytes records = MadeRecord(BiffId::blank, Words(0, 0, 15)) +  // hidden by the record that comes later
                            MadeRecord(BiffId::number, Words(0, 0, 15) + MadeDouble(0.1)) +
                            MadeRecord(BiffId::rk_numbers, Words(0, 1, 15, 0x0006, 0, 15, 0, 0x3FF0, 2)) +
                            MadeRecord(BiffId::flag_or_error, Words(1, 0, 15) + MadeBytes{1, 0}) +
                            MadeRecord(BiffId::flag_or_error, Words(1, 1, 15) + MadeBytes{7, 1}) +
                            MadeRecord(BiffId::label, Words(1, 2, 15, 2) + MadeBytes{0, 0xE9, 1}) +
                            MadeFormula(2, 0, is_text, MadeBytes{0x17, 3, 0, 'a', '"', 'b'}) +
                            MadeRecord(BiffId::formula_text, Words(3) + MadeBytes{0, 'a', 'b'}) +
                            MadeRecord(BiffId::more, MadeBytes{1, 'c', 0}) +  // with flags of its own
                            MadeFormula(2, 1, is_error, MadeBytes{0x1E, 1, 0, 0x1E, 2, 0, 0x05}) +
                            MadeFormula(3, 1, MadeDouble(4), MadeBytes{0x01} + Words(3, 1)) + shared +
                            MadeFormula(4, 1, MadeDouble(5), MadeBytes{0x01} + Words(3, 1)) +
                            MadeRecord(BiffId::number, Words(0, 3, 15) + MadeDouble(3));  // behind later rows
  const auto package = Convert(MakeWorkbook({}, {{"Sheet", records}}));
  // D1 has to turn up in the first row although its record comes last.
  EXPECT_EQ(DescribeCells(*package->Find("/xl/worksheets/sheet1.xml")),
            "A1 0.1|B1 1|C1 1|D1 3|A2 b 1|B2 e #DIV/0!|C2 inlineStr é_x0001_|A3 str =\"a\"\"b\" abc|B3 e =1*2 #N/A|"
            "B4 =B3 4|B5 = 5|");
}

// Needs LUMOSA_CORPUS to be set, since a string can't be made from a null pointer; the tests check
// this first.
std::unique_ptr<opc::Package> OpenFile(const char* name, StringRef password = "") {
  const std::string path = std::string(std::getenv("LUMOSA_CORPUS")) + "/office/" + name;
  Filters::StdFile file(UString(StringRef(path)), Filters::StdFile::e_read_mode);
  return Convert(Filters::ReadAll(file), password);
}

// What a part says of these elements: their texts, or their attribute "val"
std::string ListValues(opc::Part* part, std::initializer_list<XML::Name> names) {
  std::string found;
  const XML::Node* node = part ? &part->Content().Root() : nullptr;
  while (node) {
    if (std::ranges::find(names, node->GetName()) != names.end())
      found += node->Find(XML::c::Boolean::val.name).value_or(node->Text()).ToStdString() + "|";
    // Down first, then sideways; at the end of a branch the loop below climbs until a parent has a
    // next sibling. So values come in document order, without recursion.
    if (node->First()) {
      node = node->First();
      continue;
    }
    while (node && !node->Next()) node = node->Parent();
    if (node) node = node->Next();
  }
  return found;
}

TEST(OldExcel, ChartsAndShapes) {
  if (!std::getenv("LUMOSA_CORPUS")) GTEST_SKIP() << "needs LUMOSA_CORPUS";
  namespace c = XML::c;
  const auto charts = OpenFile("office/WithThreeCharts.xls");
  EXPECT_EQ(ListValues(charts->Find("/xl/charts/chart2.xml"), {c::el::explosion, c::el::f}),
            "25|25|25|25|25|25|25|'Sheet1'!$B$1:$B$6|");
  // The title is the name of the only series.
  const auto named = OpenFile("office/49581.xls");
  EXPECT_EQ(ListValues(named->Find("/xl/charts/chart1.xml"), {c::el::autoTitleDeleted}), "1|");
  // One bar alone means one element found, with neither a val nor a text; finding none would give
  // an empty string.
  EXPECT_EQ(ListValues(named->Find("/xl/charts/chart2.xml"), {c::el::autoTitleDeleted, c::el::title}), "|");
  // A legend at the side that only later editions name; a table of the values, and texts over the chart
  const auto scatter = OpenFile("office/SimpleScatterChart.xls"), lines = OpenFile("office/12843-1.xls");
  EXPECT_EQ(ListValues(scatter->Find("/xl/charts/chart1.xml"), {c::el::legendPos}), "b|");
  opc::Part& chart = *lines->Find("/xl/charts/chart1.xml");
  EXPECT_EQ(ListValues(&chart, {c::el::showKeys}), "1|");
  const XML::Node* link = chart.Content().Root().First()->Child(c::el::userShapes);
  ASSERT_TRUE(link);
  EXPECT_EQ(ListValues(chart.Related(link->Get(c::RelId::r_id).value_or("")), {XML::cdr::el::x}),
            "0.60425|0.83275|0.605|0.851|");
  const auto shapes = OpenFile("office/29675.xls");
  EXPECT_EQ(ListValues(shapes->Find("/xl/drawings/drawing1.xml"), {XML::xdr::el::col, XML::xdr::el::row}), "0|1|3|8|");
}

TEST(OldExcel, PasswordsOpenFiles) {
  if (!std::getenv("LUMOSA_CORPUS")) GTEST_SKIP() << "needs LUMOSA_CORPUS";
  const struct {
    const char *name, *password;
  } cases[] = {{"office/50833.xls", ""}, {"mixed/password.xls", "password"}, {"office/35897-type4.xls", "freedom"}};
  // It is enough that the first sheet yields cells; their contents aren't compared.
  for (const auto& c : cases)
    EXPECT_FALSE(DescribeCells(*OpenFile(c.name, c.password)->Find("/xl/worksheets/sheet1.xml")).empty()) << c.name;
  try {
    OpenFile("mixed/password.xls", "wrong");
    ADD_FAILURE() << "It opened";
  } catch (const Common::Exception& error) {
    EXPECT_EQ(error.GetErrorCode(), 2);
  }
}

}  // namespace
}  // namespace qox::Legacy

/*
 * Checks how formulas are parsed and evaluated: operators, references, names, tables, array
 * formulas, long chains of cells and texts built to exhaust the parser. Each test writes its cells
 * as text into a TextWorkbook, computes formulas against them and compares the results as text.
 * Most expectations stand in tables of cases that Check goes through at one place, which matters
 * wherever a formula depends on its own row or column. Names and the table are set on the workbook
 * before the formulas that use them are computed.
 */
#include "ooxml/formula/test/TextWorkbook.h"

namespace qox::Calc {
namespace {

// Column A has a gap in row 2, column C mixes a number, texts that look like numbers, TRUE and an
// error, and D rises with 20 twice. The expected results below depend on all of these.
constexpr const char* kCells =
    "-5|apple|5|10|50\n"
    "|Apple|'5|20|40\n"
    "-3|banana|TRUE|20|30\n"
    "7|abc||30|20\n"
    "2.5|a*b|'2.50|40|10\n"
    "0||#N/A|50|5";

TEST(SheetFormula, Operators) {
  TextWorkbook book(kCells);
  // The minus sign binds before the power, so -2^2 is 4, and powers go from left to right: 2^3^2
  // is 64. A tiny remainder as in 1.1-1-0.1 counts as 0. Of two errors the left one wins. The
  // empty A2 equals 0, an empty text and FALSE alike, and in comparisons numbers come before texts
  // and texts before TRUE. The row and the column in SUM spread to 2 by 3 places: 6 + 12 = 18.
  constexpr TextWorkbook::Case kCases[] = {{"-2^2+10%", "4.1"},
                                           {"2^3^2-(1-2)*3", "67"},
                                           {"1.1-1-0.1", "0"},
                                           {"0.1+0.2=0.3", "TRUE"},
                                           {"A1&\"x\"&TRUE&1/3", "-5xTRUE0.333333333333333"},
                                           {"\"1,234.5\"*1+\"12%\"+\"2021-03-04\"", "45493.62"},
                                           {"\"abc\"+1", "#VALUE!"},
                                           {"1/0&#N/A", "#DIV/0!"},
                                           {"C6+1/0", "#N/A"},
                                           {"AND(A2=0,A2=\"\",A2=FALSE,\"a\"=\"A\",\"a\">5,TRUE>\"z\")", "TRUE"},
                                           {"SUM({1,2,3}*{1;2})", "18"},
                                           {"NOSUCH(1)", "#NAME?"},
                                           {"1+", "#NAME?"}};
  book.Check(kCases);
}

TEST(SheetFormula, References) {
  TextWorkbook book(kCells);
  book.Add("My Data", "1|2\n3|4");
  book.Add("Other", "1");
  // Names are entered in lower case because the workbook folds what it looks up, so TOP finds this
  // one.
  book.names.emplace("top", Formula("Sheet1!$A$1:$A$3"));
  // A name that leads back to itself must end in an error and not in endless recursion.
  book.names.emplace("endless", Formula("endless+1"));
  // A space between references takes their overlap: A1:D4 and D:D share D1:D4, which add up to 80,
  // while A1:A2 and D1 share nothing. Sheet1:Other covers -5 and 1, as the test workbook returns
  // just the two ends, and both spellings together give -8. Such a reference has no single value
  // outside a function like SUM.
  constexpr TextWorkbook::Case kCases[] = {{"'my data'!B2", "4"},
                                           {"SUM('My Data'!A:A)", "4"},
                                           {"Nowhere!A1", "#REF!"},
                                           {"SUM(#REF!$A$1:B2)", "#REF!"},
                                           {"A1:A4", "7"},  // of a column, the cell in the formula's row
                                           {"SUM(A4:A1)", "-1"},
                                           {"SUM(A1:INDEX(A:A,4),D1)", "9"},
                                           {"SUM(A1:D4 D:D)", "80"},
                                           {"A1:A2 D1", "#NULL!"},
                                           {"SUM((A1,D1:D2))", "25"},
                                           {"SUM(TOP)", "-8"},
                                           {"SUM([0]!top)+[0]Other!A1", "-7"},
                                           {"SUM(Sheet1:Other!A1)+SUM('Sheet1:Other'!A1)", "-8"},
                                           {"Sheet1:Other!A1", "#VALUE!"},
                                           {"endless", "#NAME?"}};
  // The place is in row 4, so A1:A4 on its own gives the 7 of A4.
  book.Check(kCases, {4, 9});
  // Written for C1 and evaluated in D2, the formula moves by one row and one column where no $
  // holds it: it reads B2, $B2 and C$2, which are 4, 4 and empty.
  const Formula shared("A1+$B1+B$2", {1, 3});
  EXPECT_EQ(std::get<double>(shared.Evaluate(&book, book.Sheet("My Data"), {2, 4})), 4 + 4 + 0);
  EXPECT_TRUE(shared.DependsOnPlace());
  EXPECT_FALSE(Formula("SUM($A$1,2)").DependsOnPlace());
  EXPECT_EQ(Formula("1+ACOS(1)").GetUnknownFunction(), "ACOS");
}

TEST(SheetFormula, Tables) {
  TextWorkbook book("Item|Net price|#Data2\na|1|10\nb|2|20\nTotal|3|30");
  // The table covers the whole text, with one row of headers and one of totals. Only rows 2 and 3
  // are data.
  book.sales = {{&book.GetFirst(), {1, 1}, {4, 3}}, {"Item", "Net price", "#Data2"}, 1, 1};
  // Without a specifier a table means its data: 3 + 30 = 33. With #All or with #Data and #Totals
  // the totals come on top, which makes 66. The quote in '#Data2 marks the # as part of a column's
  // name. References to this row read row 3, where the price is 2 and the item is a text, so
  // multiplying it fails.
  constexpr TextWorkbook::Case kCases[] = {{"SUM(sales[net PRICE])", "3"},
                                           {"SUM(Sales[#Data2])", "30"},
                                           {"SUM(Sales[])", "33"},
                                           {"SUM(Sales)", "33"},
                                           {"SUM(Sales[#All])", "66"},
                                           {"SUM(Sales[[#Data],[#Totals],[Net price]:['#Data2]])", "66"},
                                           {"Sales[[#Headers],[Net price]]", "Net price"},
                                           {"Sales[[#This Row],[Net price]]+Sales[@Item]*0", "#VALUE!"},
                                           {"Sales[@[Net price]]", "2"},
                                           {"SUM([Net price])+[@[Net price]]", "5"},
                                           {"Sales[Nothing]", "#REF!"}};
  book.Check(kCases, {3, 5});
}

TEST(SheetFormula, ArrayFormulas) {
  TextWorkbook book(kCells);
  const Formula formula("IF($D1:$D3>15,$D1:$D3*{1,2},\"-\")");
  const std::vector<Scalar> results = formula.EvaluateArray(&book, &book.GetFirst(), {1, 7}, {3, 3});
  const std::string dash = "-";
  // The results come row by row. 10 isn't above 15, so the first row gets the dash, spread over
  // the two columns of the product. The third column of the target has no counterpart and is
  // filled with #N/A.
  EXPECT_EQ(results, (std::vector<Scalar>{dash, dash, Error::na, 20.0, 40.0, Error::na, 20.0, 40.0, Error::na}));
  // Whole columns keep their full length: five cells of A are filled, so 1048576 - 5 are empty. In
  // A:A*{1;2} only two rows have a partner: -5 and 0 remain, and the other 1048574 become 5. An
  // array of 99999 by 26 different products is too large and gives #NUM!.
  constexpr TextWorkbook::Case kCases[] = {
      {"SUMPRODUCT((B1:B6=\"apple\")*D1:D6)", "30"},   {"SUMPRODUCT(1/COUNTIF(D1:D6,D1:D6))", "5"},
      {"SUMPRODUCT((A:A=\"\")*1)", "1048571"},         {"SUMPRODUCT((B:B={\"apple\",\"banana\"})*D:D)", "50"},
      {"SUM(IFERROR(A:A*{1;2},5))", "5242865"},        {"SUMPRODUCT(ROW(A1:A99999)*COLUMN(A:Z))", "#NUM!"},
      {"MATCH(1,(B1:B6=\"apple\")*(D1:D6=20),0)", "2"}};
  book.Check(kCases);
}

TEST(SheetFormula, LongChainsAndCircles) {
  constexpr uint32_t kLength = 5000;
  std::string rows = "=A2+1";
  // Every second thought of recursion is ruled out by length: each cell waits for the one below
  // it, down to the 1 in row 5000, and adds 1 on the way back up.
  for (uint32_t row = 2; row < kLength; ++row) rows += "\n=SUM(A" + std::to_string(row + 1) + ",1)";
  TextWorkbook chain(rows + "\n1");
  EXPECT_EQ(chain.Compute("A1"), std::to_string(kLength));
  EXPECT_FALSE(chain.HasCircle());

  // Row 5000 now leads back to A1. The cells of the circle still get a result, 0 for A1, and the
  // circle is reported apart from it.
  TextWorkbook circle(rows + "\n=A1+1|=B2\n|=C2+1|=B2");
  EXPECT_EQ(circle.Compute("IF(A1=0,1)+B1*0"), "1");
  EXPECT_TRUE(circle.HasCircle());

  // Here depth comes from two sides: each of the 301 cells holds 250 nested brackets by way of the
  // name, and each waits for the cell below. 301 times 250 is 75250.
  std::string deep = "A2", names = "=deep";
  for (int i = 0; i < 250; ++i) deep = "(1+" + deep + ")";
  for (int i = 0; i < 300; ++i) names += "\n=deep";
  TextWorkbook hidden(names);
  hidden.names.emplace("deep", Formula(deep));
  EXPECT_EQ(hidden.Compute("A1"), "75250");
}

TEST(SheetFormula, HostileTexts) {
  const auto repeat = [](const char* text, int count) {
    std::string all;
    for (int i = 0; i < count; ++i) all += text;
    return all;
  };
  constexpr int kMany = 20000;
  TextWorkbook book(kCells);
  // A million brackets in a cell are plain text, which must fail as a number without exhausting
  // the stack.
  book.Add("Brackets", repeat("(", 50 * kMany) + "1" + repeat(")", 50 * kMany));
  EXPECT_EQ(book.Compute("Brackets!A1*1"), "#VALUE!");
  // If the name were followed each time it occurs, the work would grow a hundredfold with each
  // level.
  book.names.emplace("many", Formula(repeat("many+", 100) + "1"));
  EXPECT_EQ(book.Compute("many"), "#NAME?");
  for (int i = 0; i < 1000; ++i) ASSERT_EQ(book.Compute("SUMPRODUCT(MAX(ROW(A:A)*1))"), "1048576");
  // The formula depends on its row, so here the largest row number is doubled.
  EXPECT_EQ(book.Compute("SUMPRODUCT(MAX(ROW(A:A)*ROW()))", {2, 9}), "2097152");
  // Each argument is evaluated once, else these take hours.
  EXPECT_EQ(book.Compute(repeat("FLOOR(", 60) + "7" + repeat(",1)", 60)), "7");
  EXPECT_EQ(book.Compute(repeat("ROWS(OFFSET(D1,", 30) + "1" + repeat(",0))", 30)), "1");
  EXPECT_EQ(book.Compute(repeat("VLOOKUP(10,OFFSET(D1:E1,0*", 30) + "1" + repeat(",0),1,0)", 30)), "10");
  // Openings without an end must be refused at any depth. The lines after these show that length
  // alone is no error: 20001 ones add up, an even number of signs cancels out, and 200 closed
  // brackets are accepted.
  for (const char* text : {"(", "-(", "SUM(", "{", "'", "[", "A1:", "IF(1,", "Sales[["})
    EXPECT_EQ(book.Compute(repeat(text, kMany)), "#NAME?") << text;
  EXPECT_EQ(book.Compute(repeat("1+", kMany) + "1"), std::to_string(kMany + 1));
  EXPECT_EQ(book.Compute(repeat("-", kMany) + "1"), "1");
  EXPECT_EQ(book.Compute(repeat("A1 ", kMany) + "A1"), "-5");
  EXPECT_EQ(book.Compute(repeat("(", 200) + "1" + repeat(")", 200)), "1");
}

}  // namespace
}  // namespace qox::Calc

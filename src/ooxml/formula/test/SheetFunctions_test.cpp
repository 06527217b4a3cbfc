/*
 * Checks the functions that formulas can call, grouped by what they do: decisions, dates, texts,
 * rounding, totals, searches and references. Each test fills a TextWorkbook and compares the text
 * of each result, and several calls are often joined with & so that one expected text covers them
 * all. Some tests depend on order, because totals and searches leave something behind in the
 * workbook that later formulas use. Those tests compute related formulas one after another or run
 * the same cases twice.
 */
#include "ooxml/formula/test/TextWorkbook.h"

namespace qox::Calc {
namespace {

constexpr const char* kCells =
    "-5|apple|5|10|50\n"
    "|Apple|'5|20|40\n"
    "-3|banana|TRUE|20|30\n"
    "7|abc||30|20\n"
    "2.5|a*b|'2.50|40|10\n"
    "0||#N/A|50|5";

TEST(SheetFunctions, DecideBetweenValues) {
  TextWorkbook book(kCells);
  // Branches that aren't taken must not be evaluated, or NOSUCH() and 1/0 would show. AND skips
  // the empty A2, which would make it FALSE as a 0. ISERR leaves out #N/A, and ISEVEN cuts 2.5 to
  // 2. CELL answers for the first cell of an area. The wrong number of arguments gives #VALUE!.
  constexpr TextWorkbook::Case kCases[] = {{"IF(TRUE,1,NOSUCH())", "1"},
                                           {"IF(0,1)", "FALSE"},
                                           {"IFERROR(C6,7)+IFERROR(3,1/0)", "10"},
                                           {"AND(A1:A4)", "TRUE"},
                                           {"OR(\"x\")", "#VALUE!"},
                                           {"ISNA(NA())&ISERR(C6)&ISERROR(1/0)", "TRUEFALSETRUE"},
                                           {"ISBLANK(A2)&ISBLANK(\"\")&ISNUMBER(C2)&ISTEXT(C2)", "TRUEFALSEFALSETRUE"},
                                           {"ISODD(-3)&ISEVEN(2.5)", "TRUETRUE"},
                                           {"CHOOSE(2,1/0,\"b\")", "b"},
                                           {"CELL(\"Address\",B3:D9)&CELL(\"type\",A2)", "$B$3b"},
                                           {"HYPERLINK(\"http://a.b\",\"name\")", "name"},
                                           {"NOT(1,2)", "#VALUE!"}};
  book.Check(kCases);
}

TEST(SheetFunctions, CountDays) {
  TextWorkbook book;
  // Months and days run over: month 13 with day 0 of 2020 is the last day of that year, 44196.
  // EDATE keeps to the end of a shorter month, so January 31 becomes February 29. 44199 is a
  // Sunday, numbered by four different week starts. Of the ten working days from 44200 to 44213
  // one is a holiday: 44205 is a Saturday, and 44204 counts once although it is listed twice. With
  // the dates swapped the count is negative.
  constexpr TextWorkbook::Case kCases[] = {
      {"DATE(2020,13,0)", "44196"},
      {"DATE(10000,1,1)", "#NUM!"},
      {"YEAR(\"2021-05-06\")&MONTH(44197)&DAY(44197.9)", "202111"},
      {"WEEKDAY(44199)&WEEKDAY(44199,2)&WEEKDAY(44199,3)&WEEKDAY(44199,16)", "1762"},
      {"HOUR(\"6:30 PM\")&\":\"&MINUTE(TIME(25,61,0))", "18:1"},
      {"DATEVALUE(\"5-Mar-2021\")-DATEVALUE(\"3/5/2021 10:20\")", "0"},
      {"DATEVALUE(\"yesterday\")", "#VALUE!"},
      {"EDATE(43861,1)", "43890"},
      {"EDATE(44255,1)", "44283"},
      {"EOMONTH(44255,-1)", "44227"},
      {"DATEDIF(43237,44259,\"y\")&\" \"&DATEDIF(43237,44259,\"ym\")&\" \"&"
       "DATEDIF(43237,44259,\"md\")",
       "2 9 15"},
      {"NETWORKDAYS(44200,44213,{44204,44205,44204})", "9"},
      {"NETWORKDAYS(44213,44200)", "-10"},
      {"TODAY()&\" \"&NOW()", "45000 45000.75"}};
  book.Check(kCases);
  // From here on day 0 is the first of January 1904. Today keeps its year 2023, so the clock's
  // number is converted as well and not just read with the new start.
  book.counts_from_1904 = true;
  constexpr TextWorkbook::Case kLaterCases[] = {{"DATE(1904,1,2)", "1"},
                                                {"YEAR(1)&TEXT(1,\"yyyy-mm-dd\")", "19041904-01-02"},
                                                {"TEXT(1.5,\"[h]:mm\")", "36:00"},
                                                {"YEAR(\"2021-05-06\")&YEAR(TODAY())", "20212023"}};
  book.Check(kLaterCases);
}

TEST(SheetFunctions, ChangeTexts) {
  TextWorkbook book;
  // Lengths and places count characters and not bytes, which é shows: 32767 of them are allowed,
  // and one more character is too many. Replaced text isn't searched again, so three a's become
  // six. In SEARCH, ? stands for any character and ~ takes the meaning from the * after it, while
  // FIND heeds case. General fits numbers into a narrow width. A text is a number only if its
  // commas stand in the right places: 1234.5 + 0.75 - 5 is 1230.25.
  constexpr TextWorkbook::Case kCases[] = {
      {"LEN(\"é\")&LEFT(\"é!\")&RIGHT(\"xé\",5)&MID(\"éàü\",2,1)", "1éxéà"},
      {"MID(\"abc\",0,1)", "#VALUE!"},
      {"TRIM(\"  a  b \")&UPPER(\"äb\")&LOWER(\"ÄB\")", "a bÄBäb"},
      {"REPT(\"ab\",2.7)", "abab"},
      {"REPT(\"ab\",-1)", "#VALUE!"},
      {"REPT(\"ab\",1E9)", "#VALUE!"},
      {"LEN(REPT(\"é\",32767))", "32767"},
      {"REPT(\"é\",32767)&1", "#VALUE!"},
      {"SEARCH(\"B?d\",\"éabcd bxd\")&SEARCH(\"~*\",\"a*\")&FIND(\"a\",\"banana\",3)", "324"},
      {"FIND(\"B\",\"abc\")", "#VALUE!"},
      {"SUBSTITUTE(\"a-b-c\",\"-\",\"+\",2)&SUBSTITUTE(\"aaa\",\"a\",\"aa\")", "a-b+caaaaaa"},
      {"SUBSTITUTE(\"abc\",\"\",\"x\")", "abc"},
      {"TEXT(1234.567,\"#,##0.00\")&TEXT(44197,\" yyyy-mm-dd\")&TEXT(\"abc\",\"0\")", "1,234.57 2021-01-01abc"},
      {"TEXT(1E11,\"General\")&TEXT(-112345900000,\"general\")&TEXT(1/3,\"General\")", "1E+11-1.12346E+110.333333333"},
      {"VALUE(\"$1,234.50\")+VALUE(\"18:00\")+VALUE(\"(5)\")", "1230.25"},
      {"VALUE(\"1,23\")", "#VALUE!"},
      {"CHAR(65.9)&CHAR(200)&CHAR(128)", "AÈ€"}};
  book.Check(kCases);
}

TEST(SheetFunctions, RoundNumbers) {
  TextWorkbook book;
  // MOD takes the sign of the divisor. 1.005 is slightly less in binary, yet it must round up to
  // 1.01, and 2.1 must count as a multiple of 0.1. Halves round away from zero, so -1250 gives
  // -1300. For negative numbers with a positive step CEILING goes towards zero and FLOOR away from
  // it: -2 and -4.
  constexpr TextWorkbook::Case kCases[] = {
      {"MOD(-7,3)&MOD(7,-3)", "2-2"},
      {"MOD(1,0)", "#DIV/0!"},
      {"ROUND(1.005,2)", "1.01"},
      {"ROUND(-1250,-2)&ROUNDUP(2.1,0)&ROUNDDOWN(-2.9,0)&TRUNC(2.567,2)", "-13003-22.56"},
      {"CEILING(2.5,1)&CEILING(2.1,0.1)&CEILING(-2.5,2)&FLOOR(-2.5,2)", "32.1-2-4"},
      {"CEILING(1,-1)", "#NUM!"},
      {"MROUND(7.5,5)&EVEN(-1.5)&ODD(0)&INT(-2.5)", "10-21-3"},
      {"ROUND(PMT(0.1,2,100),3)", "-57.619"},
      {"ROUND(NPER(0.01,-100,-1000,10000,1),4)", "59.6739"}};
  book.Check(kCases);
}

TEST(SheetFunctions, AddUpCells) {
  TextWorkbook book(kCells);
  // In ranges only real numbers count: of column C just the 5 is added to the 1.5 of column A. The
  // average divides by the five filled cells, not by six. RANK is asked repeatedly for the same
  // area, also one with an error, so that a kept index must give the same answers as the first
  // search.
  constexpr TextWorkbook::Case kCases[] = {{"SUM(A1:C5)", "6.5"},
                                           {"SUM(C:C)", "#N/A"},
                                           {"MAX(A1:A3)&MAX(\"5\",3)&MAX(B1:B3)&MIN(A:A)", "-350-5"},
                                           {"AVERAGE(A1:A6)&\" \"&MEDIAN(A1:A6)", "0.3 0"},
                                           {"AVERAGE(B1:B3)", "#DIV/0!"},
                                           {"COUNT(C1:C6)&COUNTA(C1:C6)&COUNTBLANK(A1:A10)", "155"},
                                           {"SUMPRODUCT(A1:A3,D1:D3)", "-110"},
                                           {"SUMPRODUCT(A1:A3,D1:D2)", "#VALUE!"},
                                           {"RANK(20,D1:D6)&RANK(20,D1:D6,1)&RANK(20,D1:D6)", "424"},
                                           {"IFERROR(RANK(5,C1:C6),1)&IFERROR(RANK(5,C1:C6),1)", "11"},
                                           {"PERCENTILE(D1:D6,0.33)&\" \"&PERCENTILE.EXC(D1:D6,0.2)", "20 14"}};
  book.Check(kCases);
}

// Each goes on from the one before it, if that is shorter.
TEST(SheetFunctions, TotalsRunDownAColumn) {
  std::string rows = "1|1";
  // A holds a 1 in each row, so each total in B equals its row number.
  for (int row = 2; row <= 300; ++row) rows += "\n1|=SUM(A$1:A" + std::to_string(row) + ")";
  TextWorkbook book(rows + "\n#N/A");
  // B150 comes after B300, so its total can't go on from the longer one. The sums over B make
  // further totals run while one is being added up: 1 to 200 is 20100, and 1 to 300 plus 1 is
  // 45151. The error in A301 must also reach the total down to row 302, and must be gone again in
  // the shorter one to row 300.
  constexpr TextWorkbook::Case kCases[] = {
      {"B200&B300&B150", "200300150"},
      {"SUM(B$1:B200)&\" \"&SUM(B$1:B300,1)&\" \"&AVERAGE(B$1:B199)", "20100 45151 100"},
      {"SUM(A$1:A301)", "#N/A"},
      {"SUM(A$1:A302)", "#N/A"},
      {"SUM(A$1:A300)&MAX(A$1:B300)", "300300"}};
  book.Check(kCases);
}

TEST(SheetFunctions, SubtotalsLeaveOutOthersAndHiddenRows) {
  // A3 is itself a subtotal of 3, so the outer one adds 1, 2 and 4. With row 2 hidden, kind 109
  // leaves 1 + 4 = 5, while SUM still takes all four cells, which makes 10.
  TextWorkbook book("1\n2\n=SUBTOTAL(9,A1:A2)\n4");
  book.GetFirst().hidden_row = 2;
  constexpr TextWorkbook::Case kCases[] = {{"SUBTOTAL(9,A1:A4)", "7"}, {"SUBTOTAL(109,A1:A4)+SUM(A1:A4)", "15"}};
  book.Check(kCases);
}

// Each twice, as the second search has an index
TEST(SheetFunctions, FindCells) {
  TextWorkbook book(kCells);
  // A criterion of 5 finds the number and the text '5, but MATCH with a text finds only the text.
  // Without a type MATCH takes the last of equal numbers, so 20 is found in row 3 and not 2. The
  // sum range D1 grows to the size of B1:B6. Areas that begin in row 2 or 3 check that places
  // count from the area's top and that cells above it aren't found.
  constexpr TextWorkbook::Case kCases[] = {
      {"COUNTIF(A1:A6,\">0\")&COUNTIF(A1:A6,\"\")&COUNTIF(A1:A6,\"<>7\")", "215"},
      {"COUNTIF(B1:B6,\"APPLE\")&COUNTIF(B1:B6,\"a*\")&COUNTIF(B1:B6,\"a~*b\")", "241"},
      {"COUNTIF(C1:C6,5)&COUNTIF(C1:C6,\"#N/A\")&COUNTIF(C1:C6,TRUE)", "211"},
      {"COUNTIF(A1:XFD1048576,20)", "3"},
      {"COUNTIFS(B1:B6,\"apple\",D1:D6,\">10\")&COUNTIFS(A1:A6,\"\",D1:D6,\"<>10\")", "11"},
      {"SUMIF(B1:B6,\"apple\",D1)&SUMIF(A1:A6,\">0\")", "309.5"},
      {"AVERAGEIF(B1:B6,\"apple\",D1:D6)", "15"},
      {"AVERAGEIF(B1:B6,\"none\",D1:D6)", "#DIV/0!"},
      {"SUMIFS(E1:E6,D1:D6,20,B1:B6,\"a*\")&SUMIFS(E1:E6,B1:B6,\"<>apple\")", "4065"},
      {"SUMIFS(E1:E6,D1:D5,20)", "#VALUE!"},
      {"MATCH(20,D1:D6,0)&MATCH(20,D:D)&MATCH(25,D1:D6)&MATCH(35,E1:E6,-1)", "2332"},
      {"MATCH(\"b*\",B1:B6,0)&MATCH(\"5\",C1:C6,0)&MATCH(30,A3:E3,0)", "325"},
      {"COUNTIF(D2:D6,10)&MATCH(20,D2:D6,0)&MATCH(30,D3:D6)", "012"},
      {"MATCH(5,D1:D6)", "#N/A"},
      {"VLOOKUP(\"BANANA\",B1:E6,3,FALSE)&VLOOKUP(25,D:E,2)&VLOOKUP(2,{1,3;2,4},2)", "20304"},
      {"VLOOKUP(20,D1:E6,3,0)", "#REF!"}};
  book.Check(kCases);
  book.Check(kCases);
}

// Cells below may wait for the result of a search.
TEST(SheetFunctions, SearchesReadNoOtherCells) {
  // Each formula in B searches only the rows above it. If a search read the whole column, B2 would
  // wait for B4 and so for itself. B1 and B2 are 1, and B3 counts both, so B4 still finds two.
  TextWorkbook book("a|=COUNTIF(A$1:A1,A1)\nb|=COUNTIF(B$1:B1,1)\n|=COUNTIF(B$1:B2,1)\n|=COUNTIF(B$1:B3,1)");
  EXPECT_EQ(book.Compute("B4&B3&B2&B1"), "2211");
  EXPECT_FALSE(book.HasCircle());
}

TEST(SheetFunctions, FindReferences) {
  TextWorkbook book(kCells);
  // The place is I1, so R2C[-4] leads four columns to the left, to E2, which holds 40. An index of
  // 0 takes a whole column: 170 for D. In a union the last argument chooses the area, so 2,2,2 is
  // the second cell of the second row in D1:E2. What leaves the sheet or the area gives #REF!.
  constexpr TextWorkbook::Case kCases[] = {
      {"ROW()&COLUMN()&ROW(C5:D6)&ROWS(A1:A10)&COLUMNS({1,2})", "195102"},
      {"ADDRESS(2,3)&ADDRESS(2,28,4)&ADDRESS(2,3,4,FALSE)", "$C$2AB2R[2]C[3]"},
      {"ADDRESS(2,3,1,TRUE,\"Ann's Data\")", "'Ann''s Data'!$C$2"},
      {"INDIRECT(\"A4\")+SUM(INDIRECT(\"D1:D\"&2))+INDIRECT(\"R2C[-4]\",FALSE)", "77"},
      {"INDIRECT(\"nothing\")", "#REF!"},
      {"OFFSET(D1,1,1)+SUM(OFFSET(D1:D2,1,0,3))", "110"},
      {"OFFSET(A1,-1,0)", "#REF!"},
      {"INDEX(A1:D6,4,4)+SUM(INDEX(A1:D6,0,4))+INDEX(A1:E1,5)+INDEX((A1,D1:E2),2,2,2)", "290"},
      {"INDEX(A1:D6,7,1)", "#REF!"}};
  book.Check(kCases);
}

}  // namespace
}  // namespace qox::Calc

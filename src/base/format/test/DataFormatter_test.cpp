/*
 * Pins what DataFormatter makes of values and format codes, and how texts are read back as numbers
 * and dates. Tables of rows go through Check, which formats each row twice with a single formatter
 * set to one locale; other tests look at result fields, exceptions, locale tables or parsing
 * directly. The closing test takes SerialDateTime on its own.
 */
#include "base/format/DataFormatter.h"

#include <gtest/gtest.h>

#include <chrono>
#include <limits>

#include "base/core/Exception.h"

namespace qox::Common {
namespace {

constexpr int32_t kNumber = DataFormatter::kNumber;
constexpr int32_t kDate = DataFormatter::kDateTime;

struct Case {
  const char* value;
  int32_t kind;
  const char* code;
  const char* text;
  // 0 stands for no colour: Check turns a missing colour into 0 before it compares.
  uint32_t color = 0;
  const char* locale = "";
};

// Twice with one formatter: the second time the code is compiled already.
void Check(const std::vector<Case>& cases, uint32_t locale = 0) {
  DataFormatter formatter;
  const LocaleData& data = GetBuiltInLocaleData(locale);
  // These separators and names serve all rows; a row's own locale goes along with the call.
  formatter.SetLocaleData(data.m_decimal_separator, data.m_group_separator, data.m_names);
  for (const int round : {1, 2}) {
    for (const Case& c : cases) {
      SCOPED_TRACE(std::string(c.value) + " as " + c.code + ", round " + std::to_string(round));
      const FormatResult result = formatter.FormatText(c.value, c.kind, c.code, c.locale);
      EXPECT_EQ(result.text, c.text);
      EXPECT_EQ(result.color.value_or(0), c.color);
    }
  }
}

}  // namespace

TEST(DataFormatter, FixedNumbers) {
  // Halves round away from zero in decimal: 2.675, stored slightly lower as a double, still gives
  // 2.68, and -2.5 gives -3. Fifteen digits count, so 12345678901234567 ends in 600. The sign goes
  // once only zeros are left, as for -0.001. A comma behind the last digit place divides by 1000:
  // 1234567 becomes 1,235.
  Check({{"1234.5", kNumber, "", "1234.5"},
         {"1234.5", kNumber, "#,##0.00", "1,234.50"},
         {"-1234", kNumber, "#,##0", "-1,234"},
         {"123456.7", kNumber, "#,##0", "123,457"},
         {"5", kNumber, "0,000", "0,005"},
         {"-5", kNumber, "000", "-005"},
         {"7", kNumber, "???", "  7"},
         {"2.675", kNumber, "0.00", "2.68"},
         {"1.005", kNumber, "0.00", "1.01"},
         {"9.999", kNumber, "0.00", "10.00"},
         {"-2.5", kNumber, "0", "-3"},
         {"2.5", kNumber, "0.", "3."},
         {"-0.5", kNumber, "0.00", "-0.50"},
         {"-0.001", kNumber, "0.00", "0.00"},
         {"1.5", kNumber, "0.##", "1.5"},
         {"1.05", kNumber, "0.0??", "1.05 "},
         {"0.5", kNumber, ".00", "0.50"},
         {"0", kNumber, "#", ""},
         {"1.5e20", kNumber, "0", "150000000000000000000"},
         {"12345678901234567", kNumber, "0", "12345678901234600"},
         {"0.285", kNumber, "0%", "29%"},
         {"0.25", kNumber, "0.0%%", "25.0%%"},
         {"1234567", kNumber, "#,##0,", "1,235"},
         {"1234567", kNumber, "0.0,,\"M\"", "1.2M"},
         {"1234567890", kNumber, "(000) 000-0000", "(123) 456-7890"},
         {"5", kNumber, "0 \"days\"", "5 days"},
         {"5", kNumber, "_)0\\x*-", " 5x"},
         {"5", kNumber, "No.0", "No.5"},
         {"-5", kNumber, "$0", "-$5"},
         {"5", kNumber, "[$-409]0.0", "5.0"},
         {"5", kNumber, "0 [$€-407]", "5 €"},
         {"0.1", kNumber, "general\" kg\"", "0.1 kg"}});
}

TEST(DataFormatter, ScientificNumbersAndFractions) {
  Check({{"12345", kNumber, "0.00E+00", "1.23E+04"},
         {"-0.05", kNumber, "0.00E+00", "-5.00E-02"},
         {"0", kNumber, "0.00E+00", "0.00E+00"},
         {"9.999", kNumber, "0.00E+00", "1.00E+01"},
         {"12345", kNumber, "##0.0E+0", "12.3E+3"},
         {"999960", kNumber, "##0.0E+0", "1.0E+6"},
         {"0.00012345", kNumber, "##0.0E+0", "123.5E-6"},
         {"12345", kNumber, "0.0E-0", "1.2E4"},
         {"12345", kNumber, "E+00", "1E+04"},
         {"0.75", kNumber, "# ?/?", " 3/4"},
         {"-1.5", kNumber, "# ?/?", "-1 1/2"},
         {"3", kNumber, "# ?/?", "3 "},
         {"3", kNumber, "0 0/0", "3 0/1"},
         {"0.01", kNumber, "# ?/?", "0 "},
         {"-2.96", kNumber, "# ?/?", "-3 "},
         {"0.5", kNumber,
          "# ?"
          "?/?"
          "?",
          "  1/2 "},
         {"3.14159265", kNumber,
          "# ??"
          "?/?"
          "??",
          "3  16/113"},
         {"0.08", kNumber, "?/?", "1/9"},
         {"2.25", kNumber, "?/?", "9/4"},
         {"0", kNumber, "?/?", "0/1"},
         {"0.3", kNumber, "# ?/16\" in\"", " 5/16 in"}});
}

TEST(DataFormatter, Sections) {
  constexpr uint32_t kRed = 0xFFFF0000;
  // A section whose condition admits only negative numbers drops the sign, so -7 under [<-5]0
  // gives 7, while -4, left to the last section, keeps it. A number that meets no condition can
  // still be shown: 7 under [>100]0;@ uses the first section, since @ takes text. Of two colours
  // the first counts.
  Check({{"5", kNumber, "0.00;(0.00)", "5.00"},
         {"-5", kNumber, "0.00;[Red](0.00)", "(5.00)", kRed},
         {"-5", kNumber, "0;;0", ""},
         {"0", kNumber, "0;-0;\"a;b\"", "a;b"},
         {"-5", kNumber, "General;-General", "-5"},
         {"5", kNumber, "[RED][Blue]0", "5", kRed},
         {"150", kNumber, "[>=100]0;0.0", "150"},
         {"99", kNumber, "[>=100]0;0.0", "99.0"},
         {"7", kNumber, "[>100]0;@", "7"},
         {"-5", kNumber, "[<0](0);0", "(5)"},
         {"-7", kNumber, "[<-5]0;0.0", "7"},
         {"-5", kNumber, "[<=-5]0;[>5]0.0;0.00", "5"},
         {"-4", kNumber, "[<=-5]0;[>5]0.0;0.00", "-4.00"},
         {"abc", 0, "[<-5]0;[>5]0;0;[Red]General", "abc", kRed},
         {"2", kNumber, "[=1]0\" day\";0\" days\"", "2 days"},
         {"-5", kNumber, "0.0;@", "-5.0"},
         {"abc", 0, "0.0;\"Text: \"@", "Text: abc"},
         {"[$]", 0, "\"x\"@", "x[$]"},
         {"abc", 0, "0.0", ""},
         {"abc", kNumber, "0;-0", ""},
         {"45000", kNumber, "yyyy;@", ""},
         {"5", kNumber, "0 units", ""},  // a date, by its s
         {"5", kNumber, "\"\"", ""}});
  DataFormatter formatter;
  EXPECT_EQ(formatter.FormatText("5", kNumber, "[Red]0\"x\"").pattern, "0x");
  // Unlike the rows above with an empty result, these throw: a word given as a number to a code of
  // one section, infinity, and a condition with two points.
  EXPECT_THROW(formatter.FormatText("abc", kNumber, "0.0"), Exception);
  EXPECT_THROW(formatter.Format(std::numeric_limits<double>::infinity(), kNumber, "0.0E+0"), Exception);
  EXPECT_THROW(formatter.FormatText("1", kNumber, "[>1.2.3]0"), Exception);
}

// The first fill in a section wins, and a UTF-8 character of several bytes counts as one. An
// asterisk that is quoted or ends the code fills nothing.
TEST(DataFormatter, TellsHiddenValuesFillsAndDateCodes) {
  struct {
    const char* code;
    const char* shown;  // the character that fills the cell stands in brackets; "-": not taken
    bool is_date = false;
  } const cases[] = {{"#,##0* ;;;", "1,234[ ]"},
                     {";;;", ""},
                     {"*x", "[x]"},
                     {"_-$* 0.00_-;*-0", " $[ ]1234.00 "},
                     {"0*é0*-", "123[é]4"},
                     {"0*", "1234"},
                     {"\"*\"0", "*1234"},
                     {"General", "1234"},
                     {"yyyy-mm-dd", "-", true},
                     {"[$-409]h:mm* AM/PM;@", "-", true},
                     {"[h]:mm", "-", true},
                     {"0 \"days\"", "1234 days"},
                     {"[Red]0.00", "1234.00"}};
  DataFormatter formatter;
  for (const auto& [code, shown, is_date] : cases) {
    FormatResult result = formatter.FormatText("1234", kNumber, code);
    // Putting the fill back at its place lets one string check both the character and the
    // position.
    if (!result.fill.empty()) result.text.insert(result.fill_place, "[" + result.fill + "]");
    EXPECT_EQ(result.is_taken ? result.text : "-", shown) << code;
    EXPECT_EQ(IsDateCode(code), is_date) << code;
  }
  const FormatResult time = formatter.Format(0.5, kDate, "h:mm* AM/PM");
  // The space after the asterisk is the fill and not text, so PM follows the minutes at once, with
  // the gap at place 5.
  EXPECT_EQ(time.text + "|" + time.fill + std::to_string(time.fill_place), "12:00PM| 5");
  EXPECT_TRUE(formatter.FormatText("text", 0, "0;0;0;").is_taken);
  // A negative time needs a section of its own; -1e9 days lies before the year 1400, where no
  // section helps.
  EXPECT_TRUE(formatter.Format(-0.25, kDate, "h:mm").is_beyond_calendar);
  EXPECT_FALSE(formatter.Format(-0.25, kDate, "h:mm;-h:mm").is_beyond_calendar);
  EXPECT_TRUE(formatter.Format(-1e9, kDate, "d/m/yyyy;d/m/yyyy").is_beyond_calendar);
}

TEST(DataFormatter, DatesAndTimes) {
  // An m beside hours or seconds means minutes, otherwise months. Brackets count elapsed time:
  // -1.26 days are -30.24 hours, shown as -30:14. Rounding carries into the date: 45000.9999999 is
  // 0.00864 seconds short of midnight and becomes the next day. Days beyond the calendar fall back
  // to day 0: 2958466, one past 31 December 9999, shows 30/12/99.
  Check({{"45000.5", kDate, "yyyy-mm-dd hh:mm:ss", "2023-03-15 12:00:00"},
         {"45000.5", kDate, ":YYYYMMDDHHmmSS-07'00'", ":20230315120000-07'00'"},
         {"60", kDate, "dd/mm/yyyy", "28/02/1900"},
         {"-1", kDate, "dd/mm/yyyy", "30/12/1899"},
         {"2958466", kDate, "d/m/yy", "30/12/99"},
         {"45000", kDate, "d mmm mmmm mmmmm", "15 Mar March M"},
         {"45000", kDate, "ddd, ddddd", "Wed, Wednesday15"},
         {"45000", kDate, "[$-F800]dddd, mmmm dd, yyyy;@", "Wednesday, March 15, 2023"},
         {"45000", kDate, "ddd d. mmm", "Mi 15. Mär", 0, "de-CH"},
         {"0.75", kDate, "h:mm AM/PM", "6:00 PM"},
         {"0", kDate, "h A/P", "12 A"},
         {"0.75", kDate, "h a/p", "6 p"},
         {"0.75", kDate, "上午/下午h时mm分", "下午6时00分"},
         {"1.5", kDate, "[h]:mm", "36:00"},
         {"-1.26", kDate, "[HH]:MM", "-30:14"},
         {"1.5", kDate, "[m]", "2160"},
         {"1.5", kDate, "[<1]h:mm;[h]:mm", "36:00"},
         {"0", kDate, "d/m/yyyy;;", ""},
         {"0", kDate, "[=0]\"\";d/m/yyyy", ""},
         {"45000", kDate, "[=0]\"\";d/m/yyyy", "15/3/2023"},
         {"-0.25", kDate, "h:mm;-h:mm", "-6:00"},
         {"1.25", kDate, "[>1]0.0\" days\";h:mm", "1.3 days"},
         {"0.0000115", kDate, "[ss].00", "00.99"},
         {"0.5000115", kDate, "hh:mm:ss.000", "12:00:00.994"},
         {"45000.9999999", kDate, "yyyy-mm-dd hh:mm:ss", "2023-03-16 00:00:00"},
         {"0.9999999", kDate, "[h]:mm:ss", "24:00:00"},
         {"1e300", kDate, "yyyy", "1899"},
         {"abc", kDate, "yyyy", "abc"}});
}

TEST(DataFormatter, LocalSeparators) {
  // The code itself uses the locale's separators, even in a condition: [>0,5] compares with one
  // half. 0.00001 days are 0.864 seconds, hence 00,86.
  Check({{"1234.5", kNumber, "#.##0,00 €", "1.234,50 €"},
         {"0.7", kNumber, "[>0,5]0,0;0", "0,7"},
         {"0.00001", kDate, "ss,00", "00,86"},
         {"45000", kDate, "mmmm", "März"}},
        LocaleIndexFromName("de"));
  // The space groups thousands in the first code; in the second, with its places in pairs, it
  // stays where it stands.
  Check({{"1234567.5", kNumber, "# ##0,0", "1 234 567,5"}, {"123456789", kNumber, "0# ## ## ## ##", "01 23 45 67 89"}},
        LocaleIndexFromName("fr-FR"));
  Check({{"1234.5", kNumber, "CHF #’##0.00", "CHF 1’234.50"}}, LocaleIndexFromName("de_ch"));
}

TEST(DataFormatter, LongCodes) {
  DataFormatter formatter;
  const std::string places(10000, '?');
  // Only the start is compared, as unused denominator places pad the rest.
  EXPECT_EQ(formatter.Format(0.3, kNumber, "# ?/" + places).text.substr(0, 5), " 3/10");
  EXPECT_EQ(formatter.Format(0.3, kNumber, "0." + places).text.size(), 10002u);
  // 10000 places before the point make the exponent go in steps of 10000, so 5e-300 ends in
  // E-10000: 10000 characters and 7 more.
  EXPECT_EQ(formatter.Format(5e-300, kNumber, places + "E+0").text.size(), 10007u);
  EXPECT_EQ(formatter.Format(5, kNumber, "0" + std::string(10000, ',')).text, "0");
}

TEST(DataFormatter, Locales) {
  // Letter case and underscores do not matter. A region without an entry falls back to its
  // language, as DE-AT does to de; an unknown name gets index 0.
  struct {
    const char* name;
    uint32_t index;
  } const names[] = {{"de", 8}, {"DE-AT", 8},  {"de-CH", 27}, {"en", 32},     {"en-GB", 33}, {"en-AU", 5},
                     {"ca", 0}, {"ca-ES", 23}, {"zh_TW", 35}, {"zh-Hans", 2}, {"xx", 0},     {"", 0}};
  for (const auto& [name, index] : names) EXPECT_EQ(LocaleIndexFromName(name), index) << name;
  for (uint32_t i = 0; i <= 36; ++i) {
    const MonthDayNames& n = GetBuiltInLocaleData(i).m_names;
    // Twelve months and seven days, each long and short: 24 + 14.
    EXPECT_EQ(n.m_months.size() + n.m_months_short.size() + n.m_days.size() + n.m_days_short.size(), 38u) << i;
  }
  EXPECT_EQ(GetBuiltInLocaleData(16).m_names.m_days_short[5], "Pt.");
  EXPECT_EQ(GetBuiltInLocaleData(36).m_long_date, "dddd, mmmm dd, yyyy");

  DataFormatter formatter;
  MonthDayNames names_of_11 = GetBuiltInLocaleData(0).m_names;
  // Eleven long names against twelve short ones must be refused. The exception is caught by hand
  // because its message is checked too.
  names_of_11.m_months.pop_back();
  try {
    formatter.SetLocaleData(",", ".", names_of_11);
    FAIL();
  } catch (const Exception& e) {
    EXPECT_EQ(e.GetMessage(), "Mismatch in size of month name arrays");
  }
}

TEST(DataFormatter, ReadsTexts) {
  struct {
    const char* text;
    // Empty means no number, which is not the same as 0: 1e999 overflows and gives nothing.
    std::optional<double> number;
  } const numbers[] = {{"50%", 0.5},      {"%7", 0.07},  {"$1,234.50", 1234.5}, {"1:30", 90},
                       {"1:30:00", 5400}, {"1::00", {}}, {"1:2:3:4", 0},        {"1:", {}},
                       {"apple", {}},     {"1e999", {}}, {"2021-03-04", 44259}, {"", {}}};
  // Colons make seconds: 1:30 is 1 * 60 + 30, and 1:30:00 is 5400.
  for (const auto& [text, number] : numbers) EXPECT_EQ(DataFormatter::NumberFromString(text), number) << text;

  struct {
    const char* text;
    double serial;  // 0: no date
  } const dates[] = {{"20210304", 44259},
                     {"2021/Mar/04", 44259},
                     {"2021 march 4", 44259},
                     {"on Mar 4, 2021.", 44259},
                     {"dec 25 - 2020", 44190},
                     {"Feb 30, 2021", 0},
                     {"Mar 4, 1399", 0},
                     {"Mar 0, 2021", 0},
                     {"4/5/2021", 0},
                     {"2021", 0},
                     {"hello", 0},
                     {"", 0}};
  for (const auto& [text, serial] : dates) {
    EXPECT_EQ(DataFormatter::DateFromString(text).value_or(SerialDateTime()).serial, serial) << text;
  }

  const auto time = DataFormatter::ParseDateTime("2021-03-04T10:20:30.5Z");
  ASSERT_TRUE(time);
  // 10:20:30 is 37230 / 86400 = 0.430903. The half second would add 0.0000058, more than the
  // tolerance, so the expected serial leaves it out.
  EXPECT_NEAR(time->serial, 44259.430902, 1e-6);
  EXPECT_EQ(time->minutes, 20);
  EXPECT_EQ(DataFormatter::ParseDateTime("2021-03-04")->serial, 44259);
  EXPECT_EQ(DataFormatter::ParseDateTime("18:00:00")->serial, 0.75);
  for (const char* text : {"yesterday", "18:x", "2021-02-30T00:00:00", "2021-03-04 noon", ""}) {
    EXPECT_FALSE(DataFormatter::ParseDateTime(text)) << text;
  }
}

TEST(SerialDateTime, TakesSerialsApart) {
  const SerialDateTime time = SerialDateTime::FromSerial(45000.6875);
  // 0.6875 is 11/16 and exact in binary, so the numbers can be compared without a tolerance.
  EXPECT_EQ(std::vector({time.year, time.month, time.day, time.weekday, time.hours, time.minutes, time.seconds}),
            std::vector({2023.0, 3.0, 15.0, 3.0, 16.5, 30.0, 0.0}));
  EXPECT_EQ(SerialDateTime::FromSerial(-1).day, 29);
  EXPECT_EQ(SerialDateTime::FromMicroseconds(86'399'600'000).hours, 24);
  // Comparing whole structs shows that the serial is 0 as well and not the rejected input.
  for (const double none : {3e6, -1e300, std::numeric_limits<double>::quiet_NaN()}) {
    EXPECT_EQ(SerialDateTime::FromSerial(none), SerialDateTime());
  }
}

}  // namespace qox::Common

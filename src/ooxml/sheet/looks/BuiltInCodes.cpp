// The formats that every workbook has, for 35 locales. Most are made of a few patterns.
#include <algorithm>

#include "ooxml/sheet/looks/ValueFormats.h"

namespace qox::Sheets {

namespace {

// How a locale writes whole numbers, and its decimal sign
struct NumberPattern {
  // Only the digits before the decimal sign. GetBuiltInCode appends the sign and "00" for the
  // codes with decimals, so "# ##0" of kSpace becomes "# ##0,00".
  StringRef whole;
  // One byte, as GetBuiltInCode makes a string of a single char from it. A sign that takes several
  // bytes in UTF-8 fits into whole, as in kSwiss, but not here.
  char decimal;
};
constexpr NumberPattern kComma{"#,##0", '.'}, kSpace{"# ##0", ','}, kPoint{"#.##0", ','}, kSwiss{"#’##0", '.'};

// A "~" stands for a number, a "^" for one with points between its thousands.
struct LocaleCodes {
  // Takes the place of "~" in the patterns below, with or without decimals, so one pattern serves
  // several numbers.
  NumberPattern number;
  // Two sections, for positive and for negative numbers, with one ";" between them. PaintNegative
  // relies on this to colour the second. Numbers 6 to 8 are made of the same pattern.
  StringRef money;                   // number 5
  // Four sections: positive, negative, zero and text. Numbers 43 and 44 are made of these too,
  // except for Finnish 43. The dash for zero has to be written as "-" or " - " within its quotes,
  // because AlignZero looks for just these two.
  StringRef aligned, aligned_money;  // 41 and 42
  // The first four are found at number - 14, and the one for 22 is the last, at index 4.
  StringRef dates[5];                // 14 to 17, and 22
};

// The index of a row is the number of its locale, and the values of Locale below point at some of
// the rows. A row put in between moves all later ones and needs the enum changed with it.
constexpr LocaleCodes kLocales[] = {
    // by the numbers of the locales
    {kComma,
     "$~_);($~)",
     "_(* ~_);_(* (~);_(* \"-\"_);_(@_)",
     "_($* ~_);_($* (~);_($* \"-\"_);_(@_)",
     {"mm-dd-yy", "d-mmm-yy", "d-mmm", "mmm-yy", "m/d/yy h:mm"}},  // English, unless told otherwise
    {kComma,
     "~ ر.س.;-~ ر.س.",
     "_-* ~_-;-* ~_-;_-* \"-\"_-;_-@_-",
     "_-* ~ ر.س._-;-* ~ ر.س._-;_-* \"-\" ر.س._-;_-@_-",
     {"dd/mm/yy", "dd-mmm-yy", "dd-mmm", "mmm-yy", "dd/mm/yy hh:mm"}},  // Arabic
    {kComma,
     "¥~;¥-~",
     "_ * ~_ ;_ * -~_ ;_ * \"-\"_ ;_ @_ ",
     "_ ¥* ~_ ;_ ¥* -~_ ;_ ¥* \"-\"_ ;_ @_ ",
     {"mm-dd-yy", "d-mmm-yy", "d-mmm", "mmm-yy", "m/d/yy h:mm"}},  // Chinese
    {kSpace,
     "~ kr.;-~ kr.",
     "_-* ~ kr._-;-* ~ kr._-;_-* \"-\" kr._-;_-@_-",
     "_-* ~_-;-* ~_-;_-* \"-\"_-;_-@_-",
     {"d-m-yyyy", "d-mmm-yy", "d-mmm", "mmm-yy", "d-m-yyyy hh:mm"}},  // Danish
    {kPoint,
     "€ ~;€ -~",
     "_ * ~_ ;_ * -~_ ;_ * \"-\"_ ;_ @_ ",
     "_ € * ~_ ;_ € * -~_ ;_ € * \"-\"_ ;_ @_ ",
     {"d-m-yyyy", "d-mmm-yy", "d-mmm", "mmm-yy", "d-m-yyyy hh:mm"}},  // Dutch
    {kComma,
     "$~_);($~)",
     "_(* ~_);_(* (~);_(* \"-\"_);_(@_)",
     "_($* ~_);_($* (~);_($* \"-\"_);_(@_)",
     {"dd/mm/yyyy", "d-mmm-yy", "d-mmm", "mmm-yy", "dd/mm/yyyy hh:mm"}},  // English of other regions
    {kSpace,
     "~ €;-~ €",
     "_ * ~_ ;_ * -~_ ;_ * \"-\"_ ;_ @_ ",
     "_-* ~ €_-;-* ~ €_-;_-* \"-\" €_-;_-@_-",
     {"d.m.yyyy", "d.mmm.yy", "d.mmm", "mmm.yy", "d.m.yyyy h:mm"}},  // Finnish
    {kSpace,
     "~ €;-~ €",
     "_-* ~_-;-* ~_-;_-* \"-\"_-;_-@_-",
     "_-* ~ €_-;-* ~ €_-;_-* \"-\" €_-;_-@_-",
     {"dd/mm/yyyy", "dd-mmm-yy", "dd-mmm", "mmm-yy", "dd/mm/yyyy hh:mm"}},  // French
    {kPoint,
     "~ €;-~ €",
     "_-* ~_-;-* ~_-;_-* \"-\"_-;_-@_-",
     "_-* ~ €_-;-* ~ €_-;_-* \"-\" €_-;_-@_-",
     {"dd.mm.yyyy", "dd. mmm yy", "dd. mmm", "mmm yy", "dd.mm.yyyy h:mm"}},  // German
    {kComma,
     "₪ ~;₪ -~",
     "_ * ~_ ;_ * -~_ ;_ * \"-\"_ ;_ @_ ",
     "_ ₪ * ~_ ;_ ₪ * -~_ ;_ ₪ * \"-\"_ ;_ @_ ",
     {"dd/mm/yyyy", "dd-mmm-yy", "dd-mmm", "mmm-yy", "dd/mm/yyyy hh:mm"}},  // Hebrew
    {kComma,
     "₹~;₹-~",
     "_ * ~_ ;_ * -~_ ;_ * \"-\"_ ;_ @_ ",
     "_ ₹* ~_ ;_ ₹* -~_ ;_ ₹* \"-\"_ ;_ @_ ",
     {"dd-mm-yyyy", "dd-mmm-yy", "dd-mmm", "mmm-yy", "dd-mm-yyyy hh:mm"}},  // Hindi
    {kSpace,
     "~ Ft;-~ Ft",
     "_-* ~_-;-* ~_-;_-* \"-\"_-;_-@_-",
     "_-* ~ Ft_-;-* ~ Ft_-;_-* \"-\" Ft_-;_-@_-",
     {"yyyy. mm. dd.", "yy. mmm. dd.", "mmm. dd.", "yy. mmm.", "yyyy. mm. dd. H:mm"}},  // Hungarian
    {kComma,
     "Rp~;Rp-~",
     "_ * ~_ ;_ * -~_ ;_ * \"-\"_ ;_ @_ ",
     "_ Rp* ~_ ;_ Rp* -~_ ;_ Rp* \"-\"_ ;_ @_ ",
     {"dd-mm-yyyy", "d-mmm-yy", "d-mmm", "mmm-yy", "dd-mm-yyyy hh:mm"}},  // Indonesian
    {kPoint,
     "~ €;-~ €",
     "_-* ~_-;-* ~_-;_-* \"-\"_-;_-@_-",
     "_-* ~ €_-;-* ~ €_-;_-* \"-\" €_-;_-@_-",
     {"dd/mm/yy", "d-mmm-yy", "d-mmm", "mmm-yy", "m/d/yy h:mm"}},  // Italian
    {kComma,
     "¥~;-¥~",
     "_-* ~_-;-* ~_-;_-* \"-\"_-;_-@_-",
     "_-¥* ~_-;-¥* ~_-;_-¥* \"-\"_-;_-@_-",
     {"yyyy/mm/dd", "dd-mmm-yy", "dd-mmm", "mmm-yy", "yyyy/mm/dd h:mm"}},  // Japanese
    {kComma,
     "₩~;-₩~",
     "_-* ~_-;-* ~_-;_-* \"-\"_-;_-@_-",
     "_-₩* ~_-;-₩* ~_-;_-₩* \"-\"_-;_-@_-",
     {"yyyy-mm-dd", "dd-mmm-yy", "dd-mmm", "mmm-yy", "yyyy-mm-dd h:mm"}},  // Korean
    {kComma,
     "€~;-€~",
     "_-* ~_-;-* ~_-;_-* \"-\"_-;_-@_-",
     "_-€* ~_-;-€* ~_-;_-€* \"-\"_-;_-@_-",
     {"dd-mm-yyyy", "dd-mmm-yy", "dd-mmm", "mmm-yy", "dd-mm-yyyy HH:mm"}},  // Lithuanian
    {kSpace,
     "~ kr;-~ kr",
     "_-* ~ kr_-;-* ~ kr_-;_-* \"-\" kr_-;_-@_-",
     "_-* ~_-;-* ~_-;_-* \"-\"_-;_-@_-",
     {"d-m-yyyy", "d-mmm-yy", "d-mmm", "mmm-yy", "d-m-yyyy hh:mm"}},  // Norwegian Bokmål
    {kSpace,
     "~ kr;-~ kr",
     "_-* ~ kr_-;-* ~ kr_-;_-* \"-\" kr_-;_-@_-",
     "_-* ~_-;-* ~_-;_-* \"-\"_-;_-@_-",
     {"d-m-yyyy", "d-mmm-yy", "d-mmm", "mmm-yy", "d-m-yyyy hh:mm"}},  // Norwegian Nynorsk
    {kSpace,
     "~ zł;-~ zł",
     "_-* ~_-;-* ~_-;_-* \"-\"_-;_-@_-",
     "_-* ~ zł_-;-* ~ zł_-;_-* \"-\" zł_-;_-@_-",
     {"dd/mm/yyyy", "dd/mmm/yy", "dd/mmm", "mmm/yy", "dd/mm/yyyy hh:mm"}},  // Polish
    {kSpace,
     "~ €;-~ €",
     "_-* ~_-;-* ~_-;_-* \"-\"_-;_-@_-",
     "_-* ~ €_-;-* ~ €_-;_-* \"-\" €_-;_-@_-",
     {"dd/mm/yyyy", "dd/mmm/yy", "dd/mmm", "mmm/yy", "dd/mm/yyyy hh:mm"}},  // Portuguese
    {kSpace,
     "~ ₽;-~ ₽",
     "_-* ~_-;-* ~_-;_-* \"-\"_-;_-@_-",
     "_-* ~ ₽_-;-* ~ ₽_-;_-* \"-\" ₽_-;_-@_-",
     {"dd.mm.yyyy", "dd.mmm.yy", "dd.mmm", "mmm.yy", "dd.mm.yyyy h:mm"}},  // Russian
    {kPoint,
     "~ €;-~ €",
     "_-* ~_-;-* ~_-;_-* \"-\"_-;_-@_-",
     "_-* ~ €_-;-* ~ €_-;_-* \"-\" €_-;_-@_-",
     {"dd/mm/yyyy", "dd-mmm-yy", "dd-mmm", "mmm-yy", "dd/mm/yyyy h:mm"}},  // Spanish
    {kPoint,
     "~ €;-~ €",
     "_-* ~_-;-* ~_-;_-* \"-\"_-;_-@_-",
     "_-* ~ €_-;-* ~ €_-;_-* \"-\" €_-;_-@_-",
     {"dd/mm/yyyy", "dd-mmm-yy", "dd-mmm", "mmm-yy", "dd/mm/yyyy h:mm"}},  // Catalan
    {kSpace,
     "~ kr;-~ kr",
     "_-* ~_-;-* ~_-;_-* \"-\"_-;_-@_-",
     "_-* ~ kr_-;-* ~ kr_-;_-* \"-\" kr_-;_-@_-",
     {"yyyy-mm-dd", "dd mmm-yy", "dd mmm", "mmm-yy", "yyyy-mm-dd h:mm"}},  // Swedish
    {kSwiss,
     "CHF ~;CHF -~",
     "_ * ~_ ;_ * -~_ ;_ * \" - \"_ ;_ @_",
     "_ CHF * ~_ ;_ CHF * -~_ ;_ CHF * \" - \"_ ;_ @_",
     {"dd.mm.yyyy", "dd. mmm yy", "dd. mmm", "mmm yy", "dd/mm/yyyy h:mm"}},  // English of Switzerland
    {kSpace,
     "~ CHF;-~ CHF",
     "_-* ~_-;-* ~_-;_-* \" - \"_-;_-@_-",
     "_-* ~ CHF_-;-* ~ CHF_-;_-* \" - \" CHF_-;_-@_-",
     {"dd.mm.yyyy", "dd.mmm.yy", "dd.mmm", "mmm.yy", "dd.mm.yyyy h:mm"}},  // French of Switzerland
    {kSwiss,
     "CHF ~;CHF -~",
     "_ * ~_ ;_ * -~_ ;_ * \" - \"_ ;_ @_",
     "_ CHF * ~_ ;_ CHF * -~_ ;_ CHF * \" - \"_ ;_ @_",
     {"dd.mm.yyyy", "dd. mmm yy", "dd. mmm", "mmm yy", "dd.mm.yyyy h:mm"}},  // German of Switzerland
    {kSwiss,
     "CHF ~;CHF -~",
     "_ * ~_ ;_ * -~_ ;_ * \" - \"_ ;_ @_",
     "_ CHF * ~_ ;_ CHF * -~_ ;_ CHF * \" - \"_ ;_ @_",
     {"dd.mm.yyyy", "dd.mmm.yy", "dd.mmm", "mmm.yy", "dd.mm.yyyy h:mm"}},  // Italian of Switzerland
    {kSwiss,
     "~ CHF;-~ CHF",
     "_-* ~_-;-* ~_-;_-* \"-\"_-;_-@_-",
     "_-* ~ CHF_-;-* ~ CHF_-;_-* \"-\" CHF_-;_-@_-",
     {"dd-mm-yyyy", "dd-mmm-yy", "dd-mmm", "mmm-yy", "dd-mm-yyyy h:mm"}},  // Romansh
    {kComma,
     "฿ ^;฿ -^",
     "_ * ~_ ;_ * -~_ ;_ * \"-\"_ ;_ @_ ",
     "_ ฿* ~_ ;_ ฿* -~_ ;_ ฿* \"-\"_ ;_ @_ ",
     {"dd/mm/yyyy", "d-mmm-yy", "d-mmm", "mmm-yy", "dd/mm/yyyy hh:mm"}},  // Thai
    {kComma,
     "₫~;₫-~",
     "_ * ~_ ;_ * -~_ ;_ * \"-\"_ ;_ @_ ",
     "_ ₫* ~_ ;_ ₫* -~_ ;_ ₫* \"-\"_ ;_ @_ ",
     {"yyyy-mm-dd", "d-mmm-yy", "d-mmm", "mmm-yy", "yyyy-mm-dd hh:mm"}},  // Vietnamese
    {kComma,
     "$~_);($~)",
     "_(* ~_);_(* (~);_(* \"-\"_);_(@_)",
     "_($* ~_);_($* (~);_($* \"-\"_);_(@_)",
     {"m/d/yyyy", "d-mmm-yy", "d-mmm", "mmm-yy", "m/d/yyyy h:mm"}},  // American
    {kComma,
     "$~_);($~)",
     "_(* ~_);_(* (~);_(* \"-\"_);_(@_)",
     "_($* ~_);_($* (~);_($* \"-\"_);_(@_)",
     {"dd/mm/yyyy", "d-mmm-yy", "d-mmm", "mmm-yy", "dd/mm/yyyy hh:mm"}},  // British
    {kComma,
     "$~_);($~)",
     "_(* ~_);_(* (~);_(* \"-\"_);_(@_)",
     "_($* ~_);_($* (~);_($* \"-\"_);_(@_)",
     {"yyyy-mm-dd", "d-mmm-yy", "d-mmm", "mmm-yy", "yyyy-mm-dd h:mm"}},  // Canadian
    {kComma,
     "NT$~;NT$-~",
     "_ * ~_ ;_ * -~_ ;_ * \"-\"_ ;_ @_ ",
     "_ NT$* ~_ ;_ NT$* -~_ ;_ NT$* \"-\"_ ;_ @_ ",
     {"mm-dd-yy", "d-mmm-yy", "d-mmm", "mmm-yy", "m/d/yy h:mm"}},  // Chinese of Taiwan
};

// Names just the rows that get special treatment. Each value has to equal the index of its row in
// kLocales, hence the jumps: kEnglish is 5, as the Danish and Dutch rows, 3 and 4, have no name
// here.
enum Locale : uint32_t {
  kNone,
  kArabic,
  kChinese,
  kEnglish = 5,
  kFinnish,
  kHebrew = 9,
  kHindi,
  kHungarian,
  kJapanese = 14,
  kKorean,
  kPolish = 19,
  kPortuguese,
  // The rows of Switzerland run from here to kRomansh, 25 to 29. GetBuiltInCode tests them as a
  // range, so they have to stay together.
  kSwissEnglish = 25,
  kRomansh = 29,
  kThai,
  // Also the start of a range: 32 to 34, with the British row in the middle, write negative
  // numbers in brackets.
  kAmerican = 32,
  kCanadian = 34,
  kTaiwanese
};

constexpr StringRef kUsual[] = {  // the same nearly everywhere; empty ones are made, or don't exist
    "General",    "0",          "",           "",           "",
    "",           "",           "",           "",           "0%",
    "",           "",           "# ?/?",      "# ?\?/??",   "",
    "",           "",           "",           "h:mm AM/PM", "h:mm:ss AM/PM",
    "h:mm",       "h:mm:ss",    "",           "",           "",
    "",           "",           "yyyy-mm-dd", "mm-dd",      "mm-dd",
    "mm-dd-yy",   "yyyy-mm-dd", "h:mm",       "h:mm:ss",    "yyyy-mm-dd",
    "yyyy-mm-dd", "yyyy-mm-dd", "",           "",           "",
    "",           "",           "",           "",           "",
    "mm:ss",      "[h]:mm:ss",  "",           "",           "@",
    "yyyy-mm-dd", "mm-dd",      "yyyy-mm-dd", "yyyy-mm-dd", "mm-dd",
    "yyyy-mm-dd", "yyyy-mm-dd", "yyyy-mm-dd", "mm-dd"};

// Numbers 27 to 36 and 50 to 58 depend on the language. The last constant lies one past its range,
// while kLastEastAsian still belongs to its own.
constexpr uint32_t kFirstEastAsian = 27, kLastEastAsian = 36, kMoreEastAsian = 50, kEndEastAsian = 59;
// Each row holds ten codes for 27 to 36 and then nine for 50 to 58, which makes 19. The rows
// follow the language index in FindOther, so their order can't change alone.
constexpr StringRef kEastAsian[][19] = {  // those of Chinese, Japanese and Korean, without the numbers in between
    {"yyyy年m月", "m月d日", "m月d日", "m-d-yy", "yyyy年m月d日", "hh時mm分", "hh時mm分ss秒", "上午/下午h时mm分",
     "上午/下午h时mm分ss秒", "yyyy年m月", "yyyy年m月", "m月d日", "yyyy年m月", "m月d日", "m月d日", "上午/下午h时mm分",
     "上午/下午h时mm分ss秒", "yyyy年m月", "m月d日"},
    {"[$-411]ge.m.d", "[$-411]ggge年m月d日", "[$-411]ggge年m月d日", "m/d/yy", "yyyy年m月d日", "hh時mm分",
     "hh時mm分ss秒", "yyyy年m月", "m月d日", "[$-411]ge.m.d", "[$-411]ge.m.d", "[$-411]ggge年m月d日", "yyyy年m月",
     "m月d日", "[$-411]ggge年m月d日", "yyyy年m月", "m月d日", "[$-411]ge.m.d", "[$-411]ggge年m月d日"},
    {"yyyy年 mm月 dd日", "mm-dd", "mm-dd", "mm-dd-yy", "yyyy년 mm월 dd일", "h시 mm분", "h시 mm분 ss초", "yyyy-mm-dd",
     "yyyy-mm-dd", "yyyy年 mm月 dd日", "yyyy年 mm月 dd日", "mm-dd", "yyyy-mm-dd", "yyyy-mm-dd", "mm-dd", "yyyy-mm-dd",
     "yyyy-mm-dd", "yyyy年 mm月 dd日", "mm-dd"}};

// A pair, because the numbers have a gap from 63 to 66 that a plain array would have to fill.
struct ThaiCode {
  uint32_t number;
  StringRef code;
};
// These begin at 59, just where kUsual ends, so none of them hides a usual code.
constexpr ThaiCode kThaiCodes[] = {{59, "t0"},        {60, "t0.00"},    {61, "t#,##0"},        {62, "t#,##0.00"},
                                   {67, "t0%"},       {68, "t0.00%"},   {69, "t# ?/?"},        {70, "t# ?\?/??"},
                                   {71, "ว/ด/ปปปป"},  {72, "ว-ดดด-ปป"}, {73, "ว-ดดด"},         {74, "ดดด-ปป"},
                                   {75, "ช:นน"},      {76, "ช:นน:ทท"},  {77, "ว/ด/ปปปป ช:นน"}, {78, "นน:ทท"},
                                   {79, "[ช]:นน:ทท"}, {80, "นน:ทท.0"},  {81, "d/m/bb"}};

// Copies the pattern byte by byte. Signs such as "€" survive this, since no byte of a longer UTF-8
// character equals an ASCII one such as "~". From "~ €;-~ €" and "#.##0" comes "#.##0 €;-#.##0 €".
std::string Replace(StringRef pattern, StringRef number, StringRef pointed) {
  std::string code;
  for (const char c : pattern) c == '~' ? code += number.View() : c == '^' ? code += pointed.View() : code += c;
  return code;
}

// The second section is the one for negative numbers, so "#,##0_);(#,##0)" becomes
// "#,##0_);[Red](#,##0)". A code with a single section comes back unchanged.
std::string PaintNegative(std::string code) {
  if (const size_t next = code.find(';'); next != std::string::npos) code.insert(next + 1, "[Red]");
  return code;
}

// Zeros are dashes, which stand where the decimal sign does.
std::string AlignZero(std::string code) {
  for (const std::string dash : {"\"-\"", "\" - \""})
    if (const size_t place = code.find(dash); place != std::string::npos) code.insert(place + dash.size(), "\?\?");
  return code;
}

// Looks from the special to the general: East Asian dates, hours of two digits, Thai codes, then
// kUsual. The order matters, as kUsual also has entries for numbers that the first two steps
// answer.
StringRef FindOther(uint32_t number, uint32_t locale) {
  const bool is_east_asian =
      (number >= kFirstEastAsian && number <= kLastEastAsian) || (number >= kMoreEastAsian && number < kEndEastAsian);
  // The row of kEastAsian. Locales with -1 go on to kUsual, which has dates of plain digits for
  // the same numbers.
  const int language = locale == kChinese || locale == kTaiwanese ? 0
                       : locale == kJapanese                      ? 1
                       : locale == kKorean                        ? 2
                                                                  : -1;
  if (is_east_asian && language >= 0) {
    // Closes the gap between the two ranges. Up to 36 it is 27, which gives indexes 0 to 9. From
    // 50 on it is 27 + 50 - 36 - 1 = 40, so 50 gives 10 and 58 gives 18, the last one.
    const uint32_t skipped =
        number < kMoreEastAsian ? kFirstEastAsian : kFirstEastAsian + kMoreEastAsian - kLastEastAsian - 1;
    return kEastAsian[language][number - skipped];
  }
  constexpr StringRef kLongTimes[] = {"hh:mm AM/PM", "hh:mm:ss AM/PM", "hh:mm", "hh:mm:ss"};
  const bool has_long_hours = locale == kHebrew || locale == kHindi || locale == kPolish || locale == kPortuguese;
  // Arabic takes all four codes. The other four locales take only 20 and 21, those without AM/PM,
  // and find 18 and 19 in kUsual.
  if (number >= 18 && number <= 21 && (locale == kArabic || (has_long_hours && number >= 20)))
    return kLongTimes[number - 18];
  if (locale == kThai)
    for (const ThaiCode& code : kThaiCodes)
      if (code.number == number) return code.code;
  // An empty entry and a number past the table look alike to the caller: both give an empty
  // string.
  return number < std::size(kUsual) ? kUsual[number] : StringRef();
}

}  // namespace

// Makes the codes that vary by separator, currency or order of the date, and leaves the others to
// FindOther. Number 4 gives "#.##0,00" for German, row 8, and "#,##0.00" for American, row 32.
std::string GetBuiltInCode(uint32_t number, uint32_t locale) {
  // Has to come before the row is taken, as any larger number would read past the table.
  if (locale >= std::size(kLocales)) locale = kNone;
  const LocaleCodes& codes = kLocales[locale];
  const std::string whole = codes.number.whole.ToStdString(), point(1, codes.number.decimal);
  const std::string exact = whole + point + "00";
  const bool is_finnish = locale == kFinnish, is_hungarian = locale == kHungarian;
  const bool is_swiss = locale >= kSwissEnglish && locale <= kRomansh;
  // Concerns only numbers 37 to 40. The money and aligned patterns carry their own brackets or
  // minus signs.
  const bool has_brackets = locale == kNone || locale == kEnglish || (locale >= kAmerican && locale <= kCanadian);
  // The "_)" leaves a gap as wide as the bracket that closes a negative number, so the digits of
  // both line up. "#,##0" becomes "#,##0_);(#,##0)", or "#,##0;-#,##0" without brackets.
  const auto negate = [&](const std::string& text) {
    return has_brackets ? text + "_);(" + text + ")" : text + ";-" + text;
  };
  switch (number) {
    case 2:
      return "0" + point + "00";
    case 3:
      return whole;
    case 4:
      return exact;
    case 5:
      // Only the Thai pattern has a "^", so the last argument matters there alone: it gives "฿
      // #.##0;฿ -#.##0", although the other Thai codes have commas between thousands.
      return Replace(codes.money, whole, "#.##0");
    case 6:
      return PaintNegative(Replace(codes.money, whole, "#.##0"));
    case 7:
      return Replace(codes.money, exact, "#.##0,00");
    case 8:
      return PaintNegative(Replace(codes.money, exact, "#.##0,00"));
    case 9:
      return is_finnish ? "0 %" : "0%";
    case 10:
      return "0" + point + (is_finnish ? "00 %" : "00%");
    case 11:
      return "0" + point + "00E+00";
    case 14:
    case 15:
    case 16:
    case 17:
      return codes.dates[number - 14].ToStdString();
    case 22:
      return codes.dates[4].ToStdString();
    case 37:
      return negate(whole);
    case 38:
      return PaintNegative(negate(whole));
    case 39:
      return negate(exact);
    case 40:
      return PaintNegative(negate(exact));
    case 41:
      // The aligned patterns contain no "^", so nothing needs to be passed for it.
      return Replace(codes.aligned, whole, {});
    case 42:
      return Replace(codes.aligned_money, whole, {});
    case 43:
      return is_finnish ? "_-* # ##0,00_-;-* # ##0,00_-;_-* \"-\"\?\?_-;_-@_-"
                        : AlignZero(Replace(codes.aligned, exact, {}));
    case 44:
      return AlignZero(Replace(codes.aligned_money, exact, {}));
    case 47:
      // German gives "mmss,0" and French of Switzerland "mm:ss,0". Hungarian has a point here and
      // in 48, although its other numbers have a decimal comma.
      return (is_swiss ? "mm:ss" : "mmss") + (is_hungarian ? "." : point) + "0";
    case 48:
      return "##0" + (is_hungarian ? "." : point) + "0E+0";
    default:
      return FindOther(number, locale).ToStdString();
  }
}

}  // namespace qox::Sheets

/*
 * Keeps a workbook's number formats by number and writes their codes with the separators of the
 * reader's locale. Codes from the styles pass through Localizer and then Complete in the
 * constructor, those of tables and rules in Add, while built-in ones are made when Get first needs
 * them. All are kept in m_formats, where Get looks first, so a number that the styles define hides
 * the built-in one.
 */
#include "ooxml/sheet/looks/ValueFormats.h"

#include <algorithm>

#include "io/schema/office/x.h"

namespace qox::Sheets {

namespace {

namespace x = XML::x;

struct LanguageNumber {
  StringRef number, tag;
};
constexpr LanguageNumber kLanguages[] = {
    {"407", "de-DE"},  {"FC19", "ru-RU"}, {"419", "ru-RU"},  {"0019", "ru-RU"}, {"807", "de-CH"},  {"100C", "fr-CH"},
    {"1000", "en-CH"}, {"810", "it-CH"},  {"417", "rm-CH"},  {"409", "en-US"},  {"403", "ca-ES"},  {"814", "nn-NO"},
    {"401", "ar-SA"},  {"2401", "ar-SA"}, {"1401", "ar-SA"}, {"3C01", "ar-SA"}, {"0C01", "ar-SA"}, {"801", "ar-SA"},
    {"2C01", "ar-SA"}, {"3401", "ar-SA"}, {"3001", "ar-SA"}, {"1001", "ar-SA"}, {"1801", "ar-SA"}, {"2001", "ar-SA"},
    {"1C01", "ar-SA"}, {"3801", "ar-SA"}, {"2801", "ar-SA"}, {"4001", "ar-SA"}, {"404", "zh-TW"},  {"413", "nl-NL"},
    {"809", "en-GB"},  {"1009", "en-CA"}, {"40C", "fr-FR"},  {"00C", "fr-FR"},  {"00D", "he-IL"},  {"40D", "he-IL"},
    {"039", "hi-IN"},  {"439", "hi-IN"},  {"00E", "hu-HU"},  {"40E", "hu-HU"},  {"010", "it-IT"},  {"410", "it-IT"},
    {"011", "ja-JP"},  {"411", "ja-JP"},  {"012", "ko-KR"},  {"412", "ko-KR"},  {"015", "pl-PL"},  {"415", "pl-PL"},
    {"016", "pt-PT"},  {"816", "pt-PT"},  {"00A", "es-ES"},  {"C0A", "es-ES"},  {"01D", "sv-SE"},  {"41D", "sv-SE"},
    {"006", "da-DK"},  {"406", "da-DK"},  {"01E", "th-TH"},  {"41E", "th-TH"},  {"021", "id-ID"},  {"421", "id-ID"},
    {"02A", "vi-VN"},  {"42A", "vi-VN"},  {"027", "lt-LT"},  {"427", "lt-LT"},  {"414", "nb-NO"},  {"7C14", "nb-NO"}};

// The user's own format of long dates and times, which files write in English
constexpr StringRef kLongDate = "F800", kLongTime = "F400";
constexpr StringRef kEnglishDate = "dddd, mmmm dd, yyyy", kEnglishTime = "h:mm:ss AM/PM";

bool IsDigitPlace(char c) { return c == '0' || c == '#'; }
bool IsDateLetter(char c) { return StringRef("dmyDMY").Contains(c); }

// Goes through the code once, from left to right, and writes two texts side by side: the localized
// code, and a plain one by which Write recognizes the long date and time. Write moves the result
// out, so an object serves for one call.
class Localizer {
public:
  Localizer(StringRef code, const Common::LocaleData& locale) : m_code(code), m_locale(locale) {}

  ValueFormat Write() {
    while (m_next < m_code.size()) Take();
    const StringRef plain = m_plain;
    if (m_has_long_date && plain == kEnglishDate) m_format.code = m_locale.m_long_date;
    if (m_has_long_time && plain == kEnglishTime) m_format.code = m_locale.m_long_time;
    return std::move(m_format);
  }

private:
  char At(uint32_t place) const { return place < m_code.size() ? m_code[place] : '\0'; }
  void Add(StringRef text) {
    m_format.code += text.View();
    m_plain += text.View();
  }

  // Every branch must move m_next on, or Write would not end.
  void Take() {
    const char c = m_code[m_next];
    if (c == '\\') return TakeEscape();
    if (c == '"') return TakeQuote();
    if (c == '[' && At(m_next + 1) == '$') return TakeTag();
    // The neighbours come from the code as given, not from what is written so far. In #,##0.00
    // both separators touch a digit place, so a locale with the German ones gets #.##0,00; the
    // comma of "dddd, mmmm" touches none and stays.
    const char before = m_next > 0 ? At(m_next - 1) : '\0', after = At(m_next + 1);
    const bool is_in_number = IsDigitPlace(before) || IsDigitPlace(after);
    if (c == '/' && IsDateLetter(before) && !IsHalfDay())
      Add(GetDateSeparator());
    else if (c == ',' && is_in_number)
      Add(m_locale.m_group_separator);
    else if (c == '.' && is_in_number)
      Add(m_locale.m_decimal_separator);
    else
      Add({&c, 1});
    ++m_next;
  }

  // Behind the M of AM/PM
  bool IsHalfDay() const { return m_next > 1 && StringRef("apAP").Contains(At(m_next - 2)); }
  StringRef GetDateSeparator() const {
    // The comparison starts two letters before the slash, so dd/mmmm matches too. It comes before
    // the check for a language, and so also holds for codes with a tag.
    if (m_next >= 2 && m_code.SubView(static_cast<int32_t>(m_next) - 2, 6) == "dd/mmm")
      return m_locale.m_day_month_separator;
    return m_has_locale ? StringRef("/") : StringRef(m_locale.m_date_separator);
  }

  void TakeEscape() {
    const StringRef both = m_code.SubView(static_cast<int32_t>(m_next), 2);
    m_format.code += both.View();
    m_plain += both.SubView(1).View();
    m_next += both.size();
  }
  void TakeQuote() {
    // Without a closing quote, the rest of the code is taken; m_next then ends one past the size,
    // which stops Write too.
    const uint32_t end = std::min(m_code.FindChar('"', static_cast<int32_t>(m_next) + 1), m_code.size());
    Add(m_code.SubView(static_cast<int32_t>(m_next), end + 1 - m_next));
    m_next = end + 1;
  }

  // [$kr-406]: a currency, and the language that its user speaks
  void TakeTag() {
    const uint32_t begin = m_next + 2;
    const uint32_t end = std::min(m_code.FindChar(']', static_cast<int32_t>(begin)), m_code.size());
    // [$kr-406] gives kr and 406: the currency is written in quotes, so that its letters aren't
    // taken for signs of the format, and the locale becomes da-DK. [$-F800] writes nothing and
    // only sets its flag.
    const auto [currency, language] = m_code.SubView(static_cast<int32_t>(begin), end - begin).SplitAtChar('-');
    if (!currency.empty()) Add("\"" + currency.ToStdString() + "\"");
    m_has_long_date |= language == kLongDate;
    m_has_long_time |= language == kLongTime;
    m_has_locale |= !language.empty() && language != kLongDate && language != kLongTime;
    const auto* known = std::ranges::find(kLanguages, language, &LanguageNumber::number);
    if (known != std::end(kLanguages)) m_format.locale = known->tag.ToStdString();
    m_next = end + 1;
  }

  const StringRef m_code;
  const Common::LocaleData& m_locale;
  uint32_t m_next = 0;
  ValueFormat m_format;
  std::string m_plain;  // without the signs that keep letters as they are
  bool m_has_long_date = false, m_has_long_time = false, m_has_locale = false;
};

ValueFormat Complete(ValueFormat format) {
  if (format.code.empty()) format.code = "General";
  format.is_general = format.code == "General" || format.code == "@";
  format.is_date = Common::IsDateCode(format.code);
  return format;
}

}  // namespace

ValueFormat LocalizeCode(StringRef code, const Common::LocaleData& locale) { return Localizer(code, locale).Write(); }

ValueFormats::ValueFormats(const XML::Node* styles, StringRef locale) : m_locale(Common::LocaleIndexFromName(locale)) {
  const Common::LocaleData& data = Common::GetBuiltInLocaleData(m_locale);
  m_formatter.SetLocaleData(data.m_decimal_separator, data.m_group_separator, data.m_names);
  const XML::Node* formats = Descend(styles, x::el::numFmts);
  for (const XML::Node* format = formats ? formats->First() : nullptr; format; format = format->Next()) {
    const auto number = format->Get(x::NumFmt::numFmtId);
    const auto code = format->Get(x::NumFmt::formatCode);
    // Of two formats with the same number, the first stays. One with an empty code is skipped, so
    // Get falls back on the built-in code.
    if (number && code && !code->empty()) m_formats.try_emplace(*number, Complete(LocalizeCode(*code, data)));
  }
}

uint32_t ValueFormats::Add(StringRef code) {
  // Codes are compared as given, before they are localized, and a repeated one gets its earlier
  // number. The size is taken before the insertion: the first code gets 2147483648, the second
  // 2147483649.
  const auto [added, is_new] =
      m_added.try_emplace(code.ToStdString(), kFirstAdded + static_cast<uint32_t>(m_added.size()));
  if (is_new) m_formats[added->second] = Complete(LocalizeCode(code, Common::GetBuiltInLocaleData(m_locale)));
  return added->second;
}

const ValueFormat& ValueFormats::Get(uint32_t number) {
  const auto known = m_formats.find(number);
  if (known != m_formats.end()) return known->second;
  // Built-in codes are already those of the locale, so LocalizeCode is not applied. A std::map
  // doesn't move its entries, so references returned earlier stay valid.
  return m_formats.emplace(number, Complete({GetBuiltInCode(number, m_locale), {}})).first->second;
}

}  // namespace qox::Sheets

/*
 * Formats a value with a number format code. A number is first turned into text, so both entry
 * points share FormatText, which gets the compiled sections from a cache and takes the first one
 * whose condition holds. Writer then produces the text by visiting the section's form, and a fill
 * mark left in it is turned into a position. The cached sections depend on the formatter's
 * separators, so SetLocaleData empties the cache; the names are only looked up while writing.
 */
#include "base/format/DataFormatter.h"

#include <cmath>

#include "base/core/Exception.h"
#include "base/format/DataFormatterProgram.h"
#include "base/text/NumberFormat.h"

namespace qox::Common {
namespace {

using namespace FormatCode;

struct NameList {
  std::vector<std::string> MonthDayNames::*names;
  const char* condition;
  const char* message;
};

// Pairs each list with the condition and message to throw, so that one loop in SetLocaleData can
// check and copy them all.
constexpr NameList kNameLists[] = {
    {&MonthDayNames::m_months, "m_months.size() == month_day_names.m_months.size()",
     "Mismatch in size of month name arrays"},
    {&MonthDayNames::m_months_short, "m_months_short.size() == month_day_names.m_months_short.size()",
     "Mismatch in size of short month name arrays"},
    {&MonthDayNames::m_days, "m_days.size() == month_day_names.m_days.size()", "Mismatch in size of day name arrays"},
    {&MonthDayNames::m_days_short, "m_days_short.size() == month_day_names.m_days_short.size()",
     "Mismatch in size of short day name arrays"},
};

// Writes a value in the form of the section that takes it.
struct Writer {
  const Section& section;
  const Value& value;
  const Separators& separators;
  const MonthDayNames& names;

  std::string operator()(const PlainForm& form) const {
    StringRef shown = value.text;
    // "-5" becomes "5" where the section stands for negatives, as the code writes its own sign if
    // it wants one.
    if (section.unsigned_value) shown.ConsumePrefix("-");
    std::string text;
    for (const char16_t c : form.text) {
      if (c == kValue) {
        text += shown.View();
      } else {
        // Keeps the low byte, which drops the mark that Quoted sets on literal characters.
        text += static_cast<char>(c);
      }
    }
    return text;
  }

  // Without a number, the text is shown as it is. Being no template, this overload wins over the
  // one below for dates.
  std::string operator()(const DateForm& form) const {
    return value.number ? Write(form, Signed(*value.number), separators, names) : value.text.ToStdString();
  }

  template <class NumberForm>
  std::string operator()(const NumberForm& form) const {
    return Write(form, Signed(value.number ? *value.number : StringToDouble(value.text)), separators);
  }

  // Without the sign where the section itself tells of it.
  double Signed(double number) const { return section.unsigned_value ? std::fabs(number) : number; }
};

}  // namespace

DataFormatter::DataFormatter()
    : m_decimal_separator("."), m_group_separator(","), m_names(GetBuiltInLocaleData(0).m_names) {}

// Defined here because destroying m_formats needs the complete Section, which the header only
// declares.
DataFormatter::~DataFormatter() = default;

void DataFormatter::SetLocaleData(StringRef decimal_separator, StringRef group_separator, const MonthDayNames& names) {
  m_formats.clear();  // they know the old separators
  m_decimal_separator = decimal_separator.View();
  m_group_separator = group_separator.View();
  for (const NameList& list : kNameLists) {
    // A new list must have as many names as the one it replaces.
    if ((m_names.*list.names).size() != (names.*list.names).size()) {
      Throw(list.condition, __LINE__, __FILE__, __PRETTY_FUNCTION__, "%s", list.message);
    }
    m_names.*list.names = names.*list.names;
  }
}

FormatResult DataFormatter::Format(double value, int32_t kind, StringRef code) {
  return FormatText(FormatDouble(value), kind, code);
}

FormatResult DataFormatter::FormatText(StringRef text, int32_t kind, StringRef code, StringRef locale_name) {
  // An empty code shows the value unchanged and counts as taken, unlike the empty result at the
  // end, which means that no section wanted the value.
  if (code.empty()) return {.text = text.ToStdString(), .pattern = {}, .color = {}, .is_taken = true};
  const Value value{text, kind, kind == kNumber || kind == kDateTime ? ReadNumber(text) : std::nullopt};
  const Separators separators{m_decimal_separator, m_group_separator};
  const MonthDayNames& names =
      locale_name.empty() ? m_names : GetBuiltInLocaleData(LocaleIndexFromName(locale_name)).m_names;
  for (const Section& section : Compiled(code)) {
    if (!section.condition.Holds(value)) continue;
    const Writer writer{section, value, separators, names};
    FormatResult result{std::visit(writer, section.form), section.pattern, section.color, true};
    const auto* const date = std::get_if<DateForm>(&section.form);
    result.is_beyond_calendar = date && value.number && !HasDate(*date, writer.Signed(*value.number));
    if (section.fill.empty()) return result;
    // The mark shows where the fill goes and must not reach the caller. If a section "@*." writes
    // "abc", the mark is found at 3, the text is "abc", the fill "." and fill_place 3. The place
    // counts bytes, not characters.
    const size_t place = result.text.find(kFillByte);
    if (place == std::string::npos) return result;  // the form has no room for it
    result.text.erase(place, 1);
    result.fill = section.fill;
    result.fill_place = static_cast<uint32_t>(place);
    return result;
  }
  return {};
}

// The returned reference survives later insertions, as a std::map does not move its elements, but
// not SetLocaleData. std::less<> allows the lookup without building a string.
const DataFormatter::Sections& DataFormatter::Compiled(StringRef code) {
  const auto known = m_formats.find(code.View());
  if (known != m_formats.end()) return known->second;
  return m_formats.emplace(code.View(), Compile(code, {m_decimal_separator, m_group_separator})).first->second;
}

}  // namespace qox::Common

// Number formats: how the values of cells become text. Those that every workbook has depend on the reader's locale.
#pragma once

#include <map>
#include <string>

#include "base/format/DataFormatter.h"
#include "io/schema/Node.h"

namespace qox::Sheets {

// The codes are written for one locale: its separators stand in them.
struct ValueFormat {
  std::string code;
  std::string locale;  // of the names of months and days, such as "de-DE"; empty: the reader's
  bool is_date = false;
  bool is_general = false;  // as many digits as there is room for
};

// The code that a format has in workbooks that don't define it; empty: there is none. Locales have the numbers that
// LocaleIndexFromName gives.
std::string GetBuiltInCode(uint32_t number, uint32_t locale);

// Codes are stored with the separators of English. This writes them with those of a locale, and resolves what stands in
// brackets about currencies and languages.
ValueFormat LocalizeCode(StringRef code, const Common::LocaleData& locale);

class ValueFormats {
public:
  ValueFormats(const XML::Node* styles, StringRef locale);  // x:styleSheet, which may be null

  const ValueFormat& Get(uint32_t number);
  uint32_t Add(StringRef code);  // of a table or a rule; returns its number
  Common::DataFormatter& GetFormatter() { return m_formatter; }

private:
  static constexpr uint32_t kFirstAdded = 1u << 31;

  uint32_t m_locale;
  std::map<std::string, uint32_t> m_added;
  std::map<uint32_t, ValueFormat> m_formats;
  Common::DataFormatter m_formatter;
};

}  // namespace qox::Sheets

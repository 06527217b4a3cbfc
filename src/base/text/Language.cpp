/*
 * Turns a locale name into a language number by its first two letters and, where there is one, its
 * region. Case doesn't matter. The table is searched from the top and the first fit wins.
 */
#include "base/text/Language.h"

#include <string_view>

#include "base/core/Ascii.h"

namespace qox::Common {
namespace {

struct Entry {
  std::string_view language;
  std::string_view region;  // empty: any that no entry above names
  int32_t id;
};

// Entries with a region must stand above the general one for their language, which would otherwise
// catch them: "de-CH" gives 27, "de-AT" falls through to 8.
constexpr Entry kLanguages[] = {
    {"de", "ch", 27}, {"fr", "ch", 26}, {"en", "ch", 25}, {"it", "ch", 28}, {"rm", "ch", 29}, {"ca", "es", 23},
    {"nn", "no", 18}, {"en", "us", 32}, {"en", "uk", 33}, {"en", "gb", 33}, {"en", "ca", 34}, {"zh", "tw", 35},
    {"ar", "", 1},    {"zh", "", 2},    {"da", "", 3},    {"nl", "", 4},    {"en", "", 5},    {"fi", "", 6},
    {"fr", "", 7},    {"de", "", 8},    {"he", "", 9},    {"hi", "", 10},   {"hu", "", 11},   {"id", "", 12},
    {"in", "", 12},   {"it", "", 13},   {"ja", "", 14},   {"ko", "", 15},   {"lt", "", 16},   {"nb", "", 17},
    {"pl", "", 19},   {"pt", "", 20},   {"ru", "", 21},   {"es", "", 22},   {"sv", "", 24},   {"th", "", 30},
    {"vi", "", 31},
};

}  // namespace

int32_t LanguageFromLocale(StringRef locale) {
  const std::string name = ToLower(locale.ToStdString());
  if (name.size() < 2) return 0;
  const std::string_view language = std::string_view(name).substr(0, 2);
  std::string_view region;
  // Only names of the form "de-CH" have a region here; the separator may be any character.
  if (name.size() == 5) region = std::string_view(name).substr(3);
  // Plain "en" thus gives 32, while "en-AU" gives the general 5.
  if (language == "en" && region.empty()) region = "us";
  for (const Entry& entry : kLanguages)
    if (entry.language == language && (entry.region.empty() || entry.region == region)) return entry.id;
  return 0;
}

}  // namespace qox::Common

/*
 * Answers what a theme gives for a reference: a font for a script and language, a fill or line for
 * a number, a colour slot for a scheme name. The constructor finds the theme's elements and lets
 * ReadThemeElements fill the object; without them the defaults of a new document stay. The
 * pointers from GetFill and GetLine lead into the lists of FlowFormatScheme, so they hold while
 * those lists stay unchanged.
 */
#include "ooxml/drawing/paint/FlowTheme.h"

#include <algorithm>

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "ooxml/drawing/paint/ThemeElements.h"
#include "ooxml/values/Record.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;
using XML::Node;

constexpr uint32_t kBackgrounds = 1000;

struct LanguageScript {
  StringRef language, script;
};
constexpr LanguageScript kScripts[] = {
    // by their languages
    {"am", "Ethi"},    {"ar", "Arab"},  {"bho", "Deva"},   {"bn", "Beng"},    {"bo", "Tibt"},    {"chr", "Cher"},
    {"de", "Latn"},    {"dv", "Thaa"},  {"dz", "Tibt"},    {"el", "Grec"},    {"en", "Latn"},    {"es", "Latn"},
    {"fa", "Arab"},    {"fr", "Latn"},  {"gu", "Gujr"},    {"he", "Hebr"},    {"hi", "Deva"},    {"hy", "Armn"},
    {"id", "Latn"},    {"ii", "Yiii"},  {"it", "Latn"},    {"iu", "Cans"},    {"ja", "Jpan"},    {"ka", "Geor"},
    {"km", "Khmr"},    {"kn", "Knda"},  {"ko", "Hang"},    {"ks", "Deva"},    {"lis", "Lisu"},   {"lo", "Laoo"},
    {"ml", "Mlym"},    {"mn", "Mong"},  {"mr", "Deva"},    {"my", "Mymr"},    {"or", "Orya"},    {"pa", "Guru"},
    {"pa-PK", "Arab"}, {"pl", "Latn"},  {"pt", "Latn"},    {"ru", "Cyrl"},    {"sat", "Olck"},   {"sd", "Guru"},
    {"si", "Sinh"},    {"srb", "Sora"}, {"syr", "Syrc"},   {"ta", "Taml"},    {"tdd", "Tale"},   {"te", "Telu"},
    {"th", "Thai"},    {"ti", "Ethi"},  {"tr", "Latn"},    {"ug", "Uigh"},    {"ur", "Arab"},    {"vi", "Viet"},
    {"yo", "Latn"},    {"zh", "Hans"},  {"zh-HK", "Hant"}, {"zh-MO", "Hant"}, {"zh-TW", "Hant"},
};

// The whole tag goes first, since a region can change the script: "zh-TW" is found as Hant, while
// "zh-SG" has no row and falls back to "zh", which is Hans. An unknown language gives an empty
// script.
StringRef FindScript(StringRef language) {
  const auto find = [](StringRef tag) {
    const auto* row = std::ranges::find(kScripts, tag, &LanguageScript::language);
    return row == std::end(kScripts) ? StringRef() : row->script;
  };
  const StringRef whole = find(language);
  return whole.empty() ? find(language.SplitAtChar('-').first) : whole;
}

// Fonts are installed under their English names.
StringRef GetEnglishName(StringRef font) {
  constexpr StringRef kNames[][2] = {
      {"ＭＳ Ｐゴシック", "MS PGothic"}, {"맑은 고딕", "Malgun Gothic"}, {"宋体", "SimSun"},
      {"新細明體", "PMingLiU"},          {"等线", "DengXian"},           {"等线 Light", "DengXian Light"}};
  // Names are compared exactly; one that isn't listed is returned as it came.
  for (const auto& [name, english] : kNames)
    if (name == font) return english;
  return font;
}

}  // namespace

// Must keep the order of kMapped in FindThemeColor, which looks up by position: bg1 comes first
// and gets light1, tx1 second and gets dark1.
const ColorMap kUsualColorMap{ThemeColor::light1,  ThemeColor::dark1,     ThemeColor::light2,
                              ThemeColor::dark2,   ThemeColor::accent1,   ThemeColor::accent2,
                              ThemeColor::accent3, ThemeColor::accent4,   ThemeColor::accent5,
                              ThemeColor::accent6, ThemeColor::hyperlink, ThemeColor::followed_hyperlink};

StringRef ThemeFonts::Choose(ThemeScript script, StringRef language) const {
  // The language decides before `script` does: with "ja-JP" the theme's Jpan font is taken, if
  // there is one, whatever the script. An empty language counts as en-US and so as Latn.
  const auto own = by_script.find(FindScript(language.empty() ? StringRef("en-US") : language));
  if (own != by_script.end() && !own->second.empty()) return GetEnglishName(own->second);
  if (script == ThemeScript::east_asian && !east_asian.empty()) return east_asian;
  if (script == ThemeScript::complex && !complex.empty()) return complex;
  return latin.empty() ? StringRef("Arial") : latin;
}

// Numbers start at 1, so 0 gives null, as do numbers past the end: 2 is fills[1], 1002 is
// backgrounds[1].
const FlowFillProperties* FlowFormatScheme::GetFill(uint32_t index) const {
  const auto& list = index > kBackgrounds ? backgrounds : fills;
  const size_t number = index > kBackgrounds ? index - kBackgrounds : index;
  return number > 0 && number <= list.size() ? &list[number - 1] : nullptr;
}

const FlowOutline* FlowFormatScheme::GetLine(uint32_t index) const {
  // Lines have no second list for backgrounds: 2 and 1002 give the same one.
  const size_t number = index > kBackgrounds ? index - kBackgrounds : index;
  return number > 0 && number <= lines.size() ? &lines[number - 1] : nullptr;
}

FlowTheme::FlowTheme(const Node& root, const opc::Part* part) {
  if (const Node* elements = Descend(&root, a::el::theme, a::el::themeElements))
    ReadThemeElements(*elements, part, *this);
}

ThemeColor FindThemeColor(XML::Token name, const ColorMap& map) {
  constexpr XML::Token kMapped[] = {tok::bg1,     tok::tx1,     tok::bg2,     tok::tx2,
                                    tok::accent1, tok::accent2, tok::accent3, tok::accent4,
                                    tok::accent5, tok::accent6, tok::hlink,   tok::folHlink};
  // These names mean slots directly, past the map. dk1 needs no row, as dark1 is the fallback for
  // names in neither table.
  constexpr TokenRow<ThemeColor> kSlots[] = {
      {tok::lt1, ThemeColor::light1}, {tok::dk2, ThemeColor::dark2}, {tok::lt2, ThemeColor::light2}};
  const auto* place = std::ranges::find(kMapped, name);
  return place != std::end(kMapped) ? map[static_cast<size_t>(place - kMapped)] : Map(kSlots, name, ThemeColor::dark1);
}

}  // namespace qox::OOXML

/*
 * Turns numeric codes of old Word files into the words of WordprocessingML. Most getters hand
 * their code to Get, which takes it as a place in a constant table and gives an empty text where
 * there is none. Borders and shadings replace that empty text with a word of their own. Colours
 * come either from an index or from an RGB value, and languages are found by binary search in a
 * sorted table. Nothing here keeps state. The order of each table is its data: a name put in or
 * taken out in the middle would shift the codes after it.
 */
#include "legacy/word/format/OldNames.h"

#include <algorithm>
#include <cstdio>
#include <span>

namespace qox::Legacy {

namespace {

// By their codes, from 0 on
constexpr StringRef kJustifications[] = {"left",          "center", "right",       "both",       "distribute",
                                         "mediumKashida", "numTab", "highKashida", "lowKashida", "thaiDistribute"};
// The empty names at 5 and 8 hold the places of codes that have no word here. Without them every
// later name would move down, and 6 would no longer give "thick".
constexpr StringRef kUnderlines[] = {"none",
                                     "single",
                                     "words",
                                     "double",
                                     "dotted",
                                     "",
                                     "thick",
                                     "dash",
                                     "",
                                     "dotDash",
                                     "dotDotDash",
                                     "wave",
                                     "dottedHeavy",
                                     "dashedHeavy",
                                     "dashDotHeavy",
                                     "dashDotDotHeavy",
                                     "wavyHeavy",
                                     "dashLong",
                                     "wavyDouble",
                                     "dashLongHeavy"};
// Code 0 has a real name, "none", so a caller can tell an effect that is switched off from a code
// beyond 6, which gives an empty text.
constexpr StringRef kTextEffects[] = {"none",      "lights",  "blinkBackground", "sparkle",
                                      "antsBlack", "antsRed", "shimmer"};
// Runs parallel to kColours: one index leads to the name of a highlight here and to its RGB digits
// there. Index 6 is "red" and "FF0000". A change to one table needs the same change in the other.
constexpr StringRef kHighlights[] = {"none",        "black",   "blue",       "cyan",     "green",    "magenta",
                                     "red",         "yellow",  "white",      "darkBlue", "darkCyan", "darkGreen",
                                     "darkMagenta", "darkRed", "darkYellow", "darkGray", "lightGray"};
// Has 17 entries like kHighlights, in the same order. Entry 0 is "auto" and not a set of digits,
// and GetColour also falls back to it.
constexpr const char* kColours[] = {"auto",   "000000", "0000FF", "00FFFF", "00FF00", "FF00FF",
                                    "FF0000", "FFFF00", "FFFFFF", "00008B", "008B8B", "006400",
                                    "8B008B", "8B0000", "8B8B00", "A9A9A9", "D3D3D3"};
// "left" stands twice, at 0 and at 5, because the place is the code. Taking the second one out
// would make 5 mean "num". A three-bit code can also be 7, which has no name here.
constexpr StringRef kTabAlignments[] = {"left", "center", "right", "decimal", "bar", "left", "num"};
// Codes run from 0 to 5. The paragraph writer takes five bits for the leader, so 6 to 31 can come
// too; they give an empty text, and the tab then gets no leader attribute.
constexpr StringRef kTabLeaders[] = {"none", "dot", "hyphen", "underscore", "heavy", "middleDot"};
// Code 3 is "none", which is a way to wrap and gets written. Only codes outside 0 to 5 leave the
// attribute out.
constexpr StringRef kFrameWraps[] = {"auto", "notBeside", "around", "none", "tight", "through"};
// A two-bit code from a frame's anchor byte leads here. Its fourth value, 3, has no name.
constexpr StringRef kHorizontalAnchors[] = {"text", "margin", "page"};
// The order differs from that of the horizontal anchors: "text" is 0 there and 2 here, so the two
// tables can't be shared.
constexpr StringRef kVerticalAnchors[] = {"margin", "page", "text"};
// With these steps 0 is "left", -4 is "center" and -16 is "outside".
constexpr StringRef kHorizontalPlaces[] = {"left", "center", "right", "inside", "outside"};  // steps of -4
// These go in steps of -4 as well, but begin with "inline". That puts "top" at -4, where the
// horizontal table has "center".
constexpr StringRef kVerticalPlaces[] = {"inline", "top", "center", "bottom", "inside", "outside"};
// The empty name at 2 keeps "btLr" at code 3.
constexpr StringRef kTextDirections[] = {"lrTb", "tbRl", "", "btLr", "lrTbV", "tbRlV"};
// Three codes, 0 to 2; a fourth value of a two-bit field would give an empty text.
constexpr StringRef kCellAlignments[] = {"top", "center", "bottom"};
// "nil" at 0 and "auto" at 1 are different answers: the first is no width, the second one that the
// layout finds.
constexpr StringRef kWidthUnits[] = {"nil", "auto", "pct", "dxa"};
// "none" and "single" both occur twice, at 0 and 4 and at 1 and 5, so a name can't be turned back
// into one code. Entry 0 also serves GetBorderKind for codes past the end.
constexpr StringRef kBorderKinds[] = {"none",
                                      "single",
                                      "thick",
                                      "double",
                                      "none",
                                      "single",
                                      "dotted",
                                      "dashed",
                                      "dotDash",
                                      "dotDotDash",
                                      "triple",
                                      "thinThickSmallGap",
                                      "thickThinSmallGap",
                                      "thinThickThinSmallGap",
                                      "thinThickMediumGap",
                                      "thickThinMediumGap",
                                      "thinThickThinMediumGap",
                                      "thinThickLargeGap",
                                      "thickThinLargeGap",
                                      "thinThickThinLargeGap",
                                      "wave",
                                      "doubleWave",
                                      "dashSmallGap",
                                      "dashDotStroked",
                                      "threeDEmboss",
                                      "threeDEngrave",
                                      "outset",
                                      "inset"};
// Some names occur more than once, since several codes lead to the same pattern. The repeated rows
// must stay, or the rows below them would answer to other codes.
constexpr StringRef kShadings[] = {"clear",
                                   "solid",
                                   "pct5",
                                   "pct10",
                                   "pct20",
                                   "pct25",
                                   "pct30",
                                   "pct40",
                                   "pct50",
                                   "pct60",
                                   "pct70",
                                   "pct75",
                                   "pct80",
                                   "pct90",
                                   "horzStripe",
                                   "vertStripe",
                                   "reverseDiagStripe",
                                   "diagStripe",
                                   "horzCross",
                                   "diagCross",
                                   "thinHorzStripe",
                                   "thinVertStripe",
                                   "thinReverseDiagStripe",
                                   "thinDiagStripe",
                                   "thinHorzCross",
                                   "thinDiagCross",
                                   "pct5",
                                   "pct10",
                                   "pct12",
                                   "pct15",
                                   "pct15",
                                   "pct20",
                                   "pct30",
                                   "pct35",
                                   "pct35",
                                   "pct37",
                                   "pct40",
                                   "pct45",
                                   "pct45",
                                   "pct50",
                                   "pct55",
                                   "pct55",
                                   "pct62",
                                   "pct65",
                                   "pct65",
                                   "pct70",
                                   "pct75",
                                   "pct80",
                                   "pct85",
                                   "pct87",
                                   "pct90",
                                   "pct95",
                                   "pct95",
                                   "pct95"};

// One row of the language table. The number is the key that GetLanguageTag searches by, and the
// tag is what it gives back.
struct LanguageRow {
  uint16_t number;
  const char* tag;
};
// Rows must stay sorted by number, because GetLanguageTag searches by halves and would miss a row
// out of order. The low ten bits of a number are the language and the upper six the region:
// 0x0407, 0x0807 and 0x0C07 are German with the tags "de-DE", "de-CH" and "de-AT". Several numbers
// may share a tag, but each number stands once.
constexpr LanguageRow kLanguages[] = {
    {0x0401, "ar-SA"},      {0x0402, "bg-BG"},      {0x0403, "ca-ES"},      {0x0404, "zh-TW"},      {0x0405, "cs-CZ"},
    {0x0406, "da-DK"},      {0x0407, "de-DE"},      {0x0408, "el-GR"},      {0x0409, "en-US"},      {0x040A, "es-ES"},
    {0x040B, "fi-FI"},      {0x040C, "fr-FR"},      {0x040D, "he-IL"},      {0x040E, "hu-HU"},      {0x040F, "is-IS"},
    {0x0410, "it-IT"},      {0x0411, "ja-JP"},      {0x0412, "ko-KR"},      {0x0413, "nl-NL"},      {0x0414, "nb-NO"},
    {0x0415, "pl-PL"},      {0x0416, "pt-BR"},      {0x0417, "rm-CH"},      {0x0418, "ro-RO"},      {0x0419, "ru-RU"},
    {0x041A, "hr-HR"},      {0x041B, "sk-SK"},      {0x041C, "sq-AL"},      {0x041D, "sv-SE"},      {0x0421, "id-ID"},
    {0x0423, "be-BY"},      {0x0424, "sl-SI"},      {0x0425, "et-EE"},      {0x0426, "lv-LV"},      {0x0427, "lt-LT"},
    {0x0428, "tg-TJ"},      {0x0429, "fi-FI"},      {0x042B, "hy-AM"},      {0x042C, "az-AZ-latn"}, {0x042D, "eu-ES"},
    {0x042E, "es-AR"},      {0x042F, "mk-MK"},      {0x0430, "sw-TZ"},      {0x0436, "af-ZA"},      {0x0437, "ka-GE"},
    {0x0438, "fo-FO"},      {0x0439, "hi-IN"},      {0x043A, "mt-MT"},      {0x043B, "se-FI"},      {0x043C, "gd-UK"},
    {0x043E, "ms-MY"},      {0x043F, "kk-KZ"},      {0x0440, "ky-KG"},      {0x0441, "sw-TZ"},      {0x0444, "tt-RU"},
    {0x0445, "bn-IN"},      {0x0446, "pa-ID"},      {0x0447, "gu-IN"},      {0x0448, "or-ID"},      {0x0449, "ta-ID"},
    {0x044A, "te-ID"},      {0x044B, "kn-ID"},      {0x044C, "ml-ID"},      {0x044D, "as-IN"},      {0x044E, "mr-ID"},
    {0x044F, "sa-ID"},      {0x0450, "mn-MN"},      {0x0453, "ko-KR"},      {0x0454, "lo-LA"},      {0x0455, "my-MM"},
    {0x0456, "gl-ES"},      {0x0457, "ko-KR"},      {0x0458, "mi-NZ"},      {0x0459, "sd-ID"},      {0x045A, "tg-TJ"},
    {0x045B, "si-ID"},      {0x045C, "zh-HK"},      {0x045D, "iu-CA"},      {0x045E, "am-ET"},      {0x045F, "ta-ID"},
    {0x0460, "ks-PK"},      {0x0461, "ne-NP"},      {0x0462, "fy-NL"},      {0x0463, "ps-PK"},      {0x0464, "fi-FI"},
    {0x0465, "dv-MV"},      {0x0466, "en-AU"},      {0x0467, "mk-MK"},      {0x0468, "ha-NG"},      {0x0469, "is-IS"},
    {0x046B, "qu-BO"},      {0x046C, "sr-YU-cyrl"}, {0x0470, "id-ID"},      {0x0471, "ks-ID"},      {0x0472, "ps-PK"},
    {0x0474, "gn-BR"},      {0x0475, "he-IL"},      {0x0476, "la"},         {0x0477, "so-SO"},      {0x0479, "ps-PK"},
    {0x0481, "mi-NZ"},      {0x0801, "ar-IQ"},      {0x0804, "zh-CN"},      {0x0807, "de-CH"},      {0x0809, "en-UK"},
    {0x080A, "es-MX"},      {0x080C, "fr-BE"},      {0x0810, "it-CH"},      {0x0813, "nl-BE"},      {0x0814, "nn-NO"},
    {0x0816, "pt-PT"},      {0x0818, "ro-MD"},      {0x0819, "ru-MD"},      {0x081A, "sr-YU-latn"}, {0x081D, "sv-FI"},
    {0x082C, "az-AZ-cyrl"}, {0x083C, "ga-IE"},      {0x083E, "ms-BN"},      {0x0845, "bn-BD"},      {0x0846, "pa-PK"},
    {0x0850, "mn-MN"},      {0x0859, "sd-PK"},      {0x085F, "ta-ID"},      {0x0860, "ks-ID"},      {0x0861, "ne-ID"},
    {0x086B, "qu-EC"},      {0x0C01, "ar-EG"},      {0x0C04, "zh-HK"},      {0x0C07, "de-AT"},      {0x0C09, "en-AU"},
    {0x0C0A, "es-ES"},      {0x0C0C, "fr-CA"},      {0x0C1A, "sr-YU-cyrl"}, {0x0C6B, "qu-PE"},      {0x1001, "ar-LY"},
    {0x1004, "zh-SG"},      {0x1007, "de-LU"},      {0x1009, "en-CA"},      {0x100A, "es-GT"},      {0x100C, "fr-CH"},
    {0x1401, "ar-DZ"},      {0x1404, "zh-MO"},      {0x1407, "de-LI"},      {0x1409, "en-NZ"},      {0x140A, "es-CR"},
    {0x140C, "fr-LU"},      {0x1801, "ar-MA"},      {0x1809, "en-IE"},      {0x180A, "es-PA"},      {0x180C, "fr-MC"},
    {0x1C01, "ar-TN"},      {0x1C09, "en-ZA"},      {0x1C0A, "es-DO"},      {0x1C0C, "fr-DO"},      {0x2001, "ar-OM"},
    {0x2009, "en-JM"},      {0x200A, "es-VE"},      {0x200C, "fr-RE"},      {0x2401, "ar-YE"},      {0x2409, "en-DO"},
    {0x240A, "es-CO"},      {0x240C, "fr-CD"},      {0x2801, "ar-SY"},      {0x2809, "en-BZ"},      {0x280A, "es-PE"},
    {0x280C, "fr-SN"},      {0x2C01, "ar-JO"},      {0x2C09, "en-TT"},      {0x2C0A, "es-AR"},      {0x2C0C, "fr-CM"},
    {0x3001, "ar-LB"},      {0x3009, "en-ZW"},      {0x300A, "es-EC"},      {0x300C, "fr-CI"},      {0x3401, "ar-KW"},
    {0x3409, "en-PH"},      {0x340A, "es-CL"},      {0x340C, "fr-ML"},      {0x3801, "ar-AE"},      {0x3809, "en-ID"},
    {0x380A, "es-UY"},      {0x380C, "fr-MA"},      {0x3C01, "ar-BH"},      {0x3C09, "en-HK"},      {0x3C0A, "es-PY"},
    {0x3C0C, "fr-HT"},      {0x4001, "ar-QA"},      {0x4009, "en-IN"},      {0x400A, "es-BO"},      {0x4409, "en-MY"},
    {0x440A, "es-SV"},      {0x4809, "en-SG"},      {0x480A, "es-HN"},      {0x4C0A, "es-NI"},      {0x500A, "es-PR"},
};

// Negative codes, codes past the end and blank places in a table all come out as the same empty
// text, so callers need only one test. The span lets tables of any length share this check.
StringRef Get(std::span<const StringRef> names, int code) {
  return code >= 0 && static_cast<size_t>(code) < names.size() ? names[code] : StringRef("", 0);
}

}  // namespace

StringRef GetJustification(int code) { return Get(kJustifications, code); }
// An empty text comes back for 5 and 8 as well as for codes beyond the table.
StringRef GetUnderline(int code) { return Get(kUnderlines, code); }
StringRef GetTextEffect(int code) { return Get(kTextEffects, code); }
// Takes the same index as GetColour(int), but an index out of range gives an empty text here and
// "auto" there.
StringRef GetHighlight(int index) { return Get(kHighlights, index); }
StringRef GetTabAlignment(int code) { return Get(kTabAlignments, code); }
StringRef GetTabLeader(int code) { return Get(kTabLeaders, code); }
StringRef GetFrameWrap(int code) { return Get(kFrameWraps, code); }
// The caller must have cut the code out of its byte already; a whole anchor byte such as 0x40
// would be past the end.
StringRef GetHorizontalAnchor(int code) { return Get(kHorizontalAnchors, code); }
StringRef GetVerticalAnchor(int code) { return Get(kVerticalAnchors, code); }
// A frame's position is either a distance or a named place, and the empty text tells the caller
// that it is a distance. -8 becomes place 2, "right". -6 isn't a multiple of 4, 4 becomes place -1
// and -20 becomes place 5, so none of these has a name.
StringRef GetHorizontalPlace(int value) { return value % 4 ? StringRef("", 0) : Get(kHorizontalPlaces, -value / 4); }
// -12 becomes place 3, "bottom". 0 is "inline" and so counts as a name, not as a distance of
// nothing.
StringRef GetVerticalPlace(int value) { return value % 4 ? StringRef("", 0) : Get(kVerticalPlaces, -value / 4); }
StringRef GetTextDirection(int code) { return Get(kTextDirections, code); }
StringRef GetCellAlignment(int code) { return Get(kCellAlignments, code); }
StringRef GetWidthUnit(int code) { return Get(kWidthUnits, code); }
// Unlike most getters here this one doesn't return an empty text: a code such as 28, one past the
// table, gives "none", the same as code 0.
StringRef GetBorderKind(int code) {
  const StringRef name = Get(kBorderKinds, code);
  return name.empty() ? kBorderKinds[0] : name;
}
// An unknown pattern gives "nil", which isn't in the table. It thus differs from pattern 0, which
// is "clear".
StringRef GetShading(int pattern) {
  const StringRef name = Get(kShadings, pattern);
  return name.empty() ? StringRef("nil") : name;
}

// The argument's type chooses between the two overloads. An int 6 is an index and gives "FF0000",
// while a uint32_t 6 is a colour value and gives "000006". Narrower integers such as uint8_t are
// promoted to int and count as an index. An index out of range gives "auto".
std::string GetColour(int index) {
  return kColours[index >= 0 && static_cast<size_t>(index) < std::size(kColours) ? index : 0];
}

// The mask drops the top byte, so 0x12FF0000 gives "ff0000". It also keeps the text at six digits,
// which fit the buffer with their closing zero. The digits are lower case, unlike those in
// kColours.
std::string GetColour(uint32_t value) {
  char text[8];
  std::snprintf(text, sizeof text, "%06x", value & 0xFFFFFF);
  return text;
}

// The search finds the first row whose number isn't below the language, which needn't be the
// language itself: 0x0420 lands on the row of 0x0421. Hence the second comparison, with "en-US"
// for numbers that aren't listed. The test for the end must come first, since 0xFFFF lands behind
// the last row.
std::string GetLanguageTag(uint16_t language) {
  const auto* row = std::ranges::lower_bound(kLanguages, language, {}, &LanguageRow::number);
  return row != std::end(kLanguages) && row->number == language ? row->tag : "en-US";
}

}  // namespace qox::Legacy

/*
 * Translates between glyph names, Unicode characters and the codes of simple encodings. The lists
 * of names are texts built into the program and split into words; the glyph list also gets an
 * index sorted by character, for the way back from a character to its name. Encoding tables and
 * the map of Mac codes are made at their first use and then stay unchanged until the process ends,
 * so lookups take no lock. Two further tables serve glyph numbers of well-known Windows fonts and
 * private characters that have an ordinary counterpart.
 */
#include "pdf/font/GlyphNames.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <string>
#include <unordered_map>
#include <vector>

#include "pdf/font/WordList.h"

namespace qox::PDF::Fnt {
namespace {

#include "pdf/font/Encodings.inc"

constexpr char kGlyphList[] =
#include "pdf/font/GlyphList.inc"
    ;
constexpr char kZapfDingbatsList[] =
#include "pdf/font/ZapfDingbatsList.inc"
    ;

constexpr WordList kGlyphs = WordList::Of<kGlyphList>(), kDingbats = WordList::Of<kZapfDingbatsList>();

// A word that starts with a digit sets the code, and each other word names the next code: "65 A B
// 97 a" fills 65, 66 and 97. Codes not reached stay null. The table keeps pointers to the words,
// so these must outlive it.
EncodingTable ReadEncoding(const WordList& words) {
  EncodingTable table{};
  int code = 0;
  for (size_t i = 0; i < words.size(); ++i) {
    if (*words[i] >= '0' && *words[i] <= '9')
      code = atoi(words[i]);
    else
      table[code++] = words[i];
  }
  return table;
}

// The lists of glyphs and of dingbats have a name, then its character.
constexpr char16_t CharacterAt(const WordList& list, size_t i) {
  // Reads hexadecimal digits up to the closing zero: "00C4" gives 0xC4. Letters must be capitals,
  // as a lower-case one would be counted from 'A' and come out too large.
  uint32_t character = 0;
  for (const char* digit = list[i + 1]; *digit; ++digit)
    character = character << 4 | static_cast<uint32_t>(*digit <= '9' ? *digit - '0' : *digit - 'A' + 10);
  return static_cast<char16_t>(character);
}
char16_t Find(const WordList& list, StringRef name) {
  // Names stand at the even places, each followed by its character. A place at or past the end
  // means that the name isn't there.
  const size_t found = list.Find(name.View(), 2);
  return found < list.size() ? CharacterAt(list, found) : 0;
}

// For each name its character and its place in the list, sorted: the first name of a character goes first.
constexpr auto kByCharacter = [] {
  std::array<uint32_t, kGlyphs.size() / 2> names;
  // The character fills the upper 16 bits and the number of the pair the lower 16: 0x41 in pair 5
  // is 0x00410005. Plain sorting thus orders by character and then by place, as long as there are
  // no more than 65536 pairs.
  for (uint32_t i = 0; i < names.size(); ++i) names[i] = uint32_t{CharacterAt(kGlyphs, 2 * i)} << 16 | i;
  std::sort(names.begin(), names.end());
  return names;
}();

// Stands for `count` characters in a row from `first`, which become as many in a row from `to`.
// With {0xF730, 0x30, 10}, 0xF735 becomes 0x35.
struct FoldedRun {
  char16_t first, to;
  int count;
};
// The runs must ascend by `first` and not overlap, because FoldPrivateUse does a binary search. It
// also has the last character, 0xF8EA, as its limit, which must move along with a run added at the
// end.
constexpr FoldedRun kFolded[] = {
    {0xF64E, 0x20AC, 1}, {0xF6BE, 0x237, 1},  {0xF6BF, 0x4C, 1},   {0xF6C0, 0x6C, 1},   {0xF6C3, 0x326, 1},
    {0xF6C4, 0x433, 1},  {0xF6C5, 0x431, 1},  {0xF6C6, 0x434, 1},  {0xF6C7, 0x43F, 1},  {0xF6C8, 0x442, 1},
    {0xF6C9, 0xB4, 1},   {0xF6CA, 0x2C7, 1},  {0xF6CB, 0xA8, 1},   {0xF6CC, 0x385, 1},  {0xF6CD, 0x1FED, 1},
    {0xF6CE, 0x60, 1},   {0xF6CF, 0x2DD, 1},  {0xF6D0, 0xAF, 1},   {0xF6D1, 0x2D8, 1},  {0xF6D2, 0x311, 1},
    {0xF6D3, 0x2F5, 1},  {0xF6D4, 0x2D8, 1},  {0xF6D5, 0x311, 1},  {0xF6D6, 0x2F5, 1},  {0xF6D7, 0x385, 1},
    {0xF6D8, 0x1FED, 1}, {0xF6D9, 0xA9, 1},   {0xF6DA, 0xAE, 1},   {0xF6DB, 0x2122, 1}, {0xF6DC, 0x31, 1},
    {0xF6DD, 0x52, 1},   {0xF6DE, 0x2014, 1}, {0xF6DF, 0xA2, 1},   {0xF6E0, 0xA2, 1},   {0xF6E1, 0x2C, 1},
    {0xF6E2, 0x2C, 1},   {0xF6E3, 0x24, 1},   {0xF6E4, 0x24, 1},   {0xF6E5, 0x2D, 1},   {0xF6E6, 0x2D, 2},
    {0xF6E8, 0x2E, 1},   {0xF6E9, 0x61, 2},   {0xF6EB, 0x64, 2},   {0xF6ED, 0x69, 1},   {0xF6EE, 0x6C, 2},
    {0xF6F0, 0x6F, 1},   {0xF6F1, 0x72, 3},   {0xF6F4, 0x2D8, 1},  {0xF6F5, 0x2C7, 1},  {0xF6F6, 0x2C6, 1},
    {0xF6F7, 0x2D9, 1},  {0xF6F8, 0x2DD, 1},  {0xF6F9, 0x142, 1},  {0xF6FA, 0x153, 1},  {0xF6FB, 0x2DB, 1},
    {0xF6FC, 0x2DA, 1},  {0xF6FD, 0x161, 1},  {0xF6FE, 0x2DC, 1},  {0xF6FF, 0x17E, 1},  {0xF721, 0x21, 1},
    {0xF724, 0x24, 1},   {0xF726, 0x26, 1},   {0xF730, 0x30, 10},  {0xF73F, 0x3F, 1},   {0xF760, 0x60, 27},
    {0xF7A1, 0xA1, 2},   {0xF7A8, 0xA8, 1},   {0xF7AF, 0xAF, 1},   {0xF7B4, 0xB4, 1},   {0xF7B8, 0xB8, 1},
    {0xF7BF, 0xBF, 1},   {0xF7E0, 0xE0, 23},  {0xF7F8, 0xF8, 8},   {0xF884, 0xE31, 1},  {0xF885, 0xE34, 4},
    {0xF889, 0xE47, 2},  {0xF88B, 0xE48, 1},  {0xF88C, 0xE48, 2},  {0xF88E, 0xE49, 1},  {0xF88F, 0xE49, 2},
    {0xF891, 0xE4A, 1},  {0xF892, 0xE4A, 2},  {0xF894, 0xE4B, 1},  {0xF895, 0xE4B, 2},  {0xF897, 0xE4C, 1},
    {0xF898, 0xE4C, 2},  {0xF8E5, 0x203E, 1}, {0xF8E6, 0x23D0, 1}, {0xF8E7, 0x23AF, 1}, {0xF8E8, 0xAE, 1},
    {0xF8E9, 0xA9, 1},   {0xF8EA, 0x2122, 1},
};

// clang-format off
constexpr std::u16string_view kWindowsGlyphs =
    u"ÄÅÇÉÑÖÜáàâäãåçéèêëíìîïñóòôöõúùûü†°¢£§•¶ß®©™´¨≠ÆØ∞±≤≥¥µ∂∑∏π∫ªºΩæø¿¡¬√ƒ≈∆«»…ÀÃÕŒœ–—“”‘’÷◊ÿŸ∕€‹›ﬁﬂ‡∙‚„‰"
    u"ÂÊÁËÈÍÎÏÌÓÔÒÚÛÙıˆ˜ˉ˘˙˚¸˝˛ˇŁłŠšŽž¦ÐðÝýÞþ−×¹²³½¼¾₣ĞğİŞşĆćČčđ¯·ĂăĄąĎďĐĘęĚěĹĺĽľĿŀŃńŇňŐőŔŕŘřŚśŢţŤťŮůŰűŹźŻ"
    u"żΓΘΦαδεστφ‗‼ⁿ₧←↑→↓↔↕↨∟∩≡⌂⌐⌠⌡─│┌┐└┘├┤┬┴┼═║╒╓╔╕╖╗╘╙╚╛╜╝╞╟╠╡╢╣╤╥╦╧╨╩╪╫╬▀▄█▌▐░▒▓■▬▲►▼◄○◘◙☺☻☼♀♂♠♣♥♦♪♫Ĳĳŉ′"
    u"″℅ℓ□▪▫●◦ĀāĈĉĊċĒēĔĕĖėĜĝĠġĢģĤĥĦħĨĩĪīĬĭĮįĴĵĶķĸĻļŅņŊŋŌōŎŏŖŗŜŝŦŧŨũŪūŬŭŲųŴŵŶŷſǺǻǼǽǾǿ·ẀẁẂẃẄẅỲỳ‛‾₤℮⅛⅜⅝⅞΄΅Ά"
    u"ΈΉΊΌΎΏΐΑΒΔΕΖΗΙΚΛΜΝΞΟΠΡΣΤΥΧΨΩΪΫάέήίΰβγζηθικλμνξορςυχψωϊϋόύώЁЂЃЄЅІЇЈЉЊЋЌЎЏАБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫ"
    u"ЬЭЮЯабвгдежзийклмнопрстуфхцчшщъыьэюяёђѓєѕіїјљњћќўџҐґ";
// clang-format on

}  // namespace

const EncodingTable& GetEncodingTable(BaseEncoding which) {
  // The value of the enumerator is the index, so these must stand in the order of BaseEncoding.
  static const auto& tables = *new std::array<EncodingTable, 7>{
      EncodingTable{},
      ReadEncoding(WordList::Of<kStandard>()),
      ReadEncoding(WordList::Of<kWinAnsi>()),
      ReadEncoding(WordList::Of<kMacRoman>()),
      ReadEncoding(WordList::Of<kMacExpert>()),
      ReadEncoding(WordList::Of<kSymbol>()),
      ReadEncoding(WordList::Of<kZapfDingbats>()),
  };
  return tables[static_cast<int>(which)];
}

// Symbol and ZapfDingbats have tables but can't be reached by a name here; they give None like an
// unknown name.
BaseEncoding FindBaseEncoding(StringRef name) {
  if (name == "StandardEncoding") return BaseEncoding::Standard;
  if (name == "WinAnsiEncoding") return BaseEncoding::WinAnsi;
  if (name == "MacRomanEncoding") return BaseEncoding::MacRoman;
  if (name == "MacExpertEncoding") return BaseEncoding::MacExpert;
  return BaseEncoding::None;
}

int GetMacRomanCode(StringRef glyph_name) {
  static const auto& codes = *new auto([] {
    // The keys are views of the texts that the encoding table points to, which stay for the whole
    // process, so no name is copied.
    std::unordered_map<std::string_view, int> made;
    const EncodingTable& table = GetEncodingTable(BaseEncoding::MacRoman);
    for (int code = 0; code < 256; ++code)
      if (table[code]) made.emplace(table[code], code);  // the first code of a name stays
    return made;
  }());
  const auto found = codes.find(glyph_name.View());
  return found == codes.end() ? -1 : found->second;
}

char16_t FindUnicode(StringRef glyph_name) { return Find(kGlyphs, glyph_name); }

char16_t FindUnicodeOfDingbat(StringRef glyph_name) { return Find(kDingbats, glyph_name); }

const char* FindGlyphName(char16_t unicode) {
  // With zeros in the lower half, this value is not above any entry of the character, so the
  // search stops at the entry whose name comes first in the list.
  const auto found = std::lower_bound(kByCharacter.begin(), kByCharacter.end(), uint32_t{unicode} << 16);
  // For a character without a name, the search stops at a later one or at the end, hence both
  // checks. The lower half is the number of a pair, and twice that is the place of its name.
  return found != kByCharacter.end() && *found >> 16 == unicode ? kGlyphs[2 * (*found & 0xFFFF)] : nullptr;
}

char16_t FindUnicodeOfGlyph(StringRef font_family, uint32_t glyph) {
  constexpr StringRef kFamilies[] = {"Arial",       "Arial MT",         "Arial Black",     "Arial Narrow",
                                     "Courier New", "Courier New PSMT", "Times New Roman", "Times New Roman PSMT",
                                     "Verdana"};
  constexpr uint32_t kSpace = 3, kFirstBeyondAscii = 98;
  // The family must match in full, and glyphs 0 to 2 have no character here.
  if (std::ranges::find(kFamilies, font_family) == std::end(kFamilies) || glyph < kSpace) return 0;
  // Glyph 3 is the space and ASCII follows in order: 36 gives 36 - 3 + 32 = 65, 'A', and 97 gives
  // '~'.
  if (glyph < kFirstBeyondAscii) return static_cast<char16_t>(glyph - kSpace + ' ');
  // Glyph 98 is the first of kWindowsGlyphs, 'Ä'. The position in that text is the glyph number
  // less 98, so a character added or taken out would shift all after it.
  return glyph - kFirstBeyondAscii < kWindowsGlyphs.size() ? kWindowsGlyphs[glyph - kFirstBeyondAscii] : 0;
}

char16_t FoldPrivateUse(char16_t unicode) {
  // Besides saving the search, the lower limit makes sure that a run starts at or before the
  // character, so that `next - 1` below exists.
  if (unicode < kFolded[0].first || unicode > 0xF8EA) return unicode;
  const auto* next = std::upper_bound(std::begin(kFolded), std::end(kFolded), unicode,
                                      [](char16_t value, const FoldedRun& run) { return value < run.first; });
  const FoldedRun& run = *(next - 1);
  const int distance = unicode - run.first;
  // Characters in the gap after a run stay as they are: 0xF722 finds the run at 0xF721, but its
  // distance 1 is not below the count 1.
  return distance < run.count ? static_cast<char16_t>(run.to + distance) : unicode;
}

}  // namespace qox::PDF::Fnt

/*
 * Answers questions about characters from tables of ranges and from ICU's properties. To guess a
 * character set, GuessCharSet first flags the blocks of kBlocks that the text has units in, then
 * ChooseCharSet runs its tests in a fixed order and the first that holds decides. UTF-32 text is
 * turned into UTF-16 and takes the same path. The tables of punctuation and blocks are searched by
 * halves, so they must stay sorted and free of overlaps.
 */
#include "base/text/ScriptClass.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <string>
#include <string_view>

#include "base/text/Unicode.h"

namespace qox::Uni {
namespace {

// Both ends belong to the range.
struct Range {
  char16_t m_first;
  char16_t m_last;
};

constexpr Range kRightToLeft[] = {{0x0590, 0x06FF}, {0x0750, 0x077F}, {0xFB50, 0xFDFF}, {0xFE70, 0xFEFF}};

// clang-format off
constexpr Range kPunctuation[] = {
    {0x0021, 0x0023}, {0x0025, 0x002A}, {0x002C, 0x002F}, {0x003A, 0x003B}, {0x003F, 0x0040}, {0x005B, 0x005D}, {0x005F, 0x005F},
    {0x007B, 0x007B}, {0x007D, 0x007D}, {0x00A1, 0x00A1}, {0x00AB, 0x00AB}, {0x00AD, 0x00AD}, {0x00B7, 0x00B7}, {0x00BB, 0x00BB},
    {0x00BF, 0x00BF}, {0x037E, 0x037E}, {0x0387, 0x0387}, {0x055A, 0x055F}, {0x0589, 0x058A}, {0x05BE, 0x05BE}, {0x05C0, 0x05C0},
    {0x05C3, 0x05C3}, {0x05C6, 0x05C6}, {0x05F3, 0x05F4}, {0x060C, 0x060D}, {0x061B, 0x061B}, {0x061E, 0x061F}, {0x066A, 0x066D},
    {0x06D4, 0x06D4}, {0x0700, 0x070D}, {0x07F7, 0x07F9}, {0x0964, 0x0965}, {0x0970, 0x0970}, {0x0DF4, 0x0DF4}, {0x0E4F, 0x0E5B},
    {0x0F04, 0x0F12}, {0x0F3A, 0x0F3D}, {0x0F85, 0x0F85}, {0x0FD0, 0x0FD1}, {0x104A, 0x104F}, {0x10FB, 0x10FB}, {0x1361, 0x1368},
    {0x166D, 0x166E}, {0x169B, 0x169C}, {0x16EB, 0x16ED}, {0x1735, 0x1736}, {0x17D4, 0x17D6}, {0x17D8, 0x17DA}, {0x1800, 0x180A},
    {0x1944, 0x1945}, {0x19DE, 0x19DF}, {0x1A1E, 0x1A1F}, {0x1B5A, 0x1B60}, {0x2010, 0x2027}, {0x2030, 0x2043}, {0x2045, 0x2051},
    {0x2053, 0x205E}, {0x207D, 0x207E}, {0x208D, 0x208E}, {0x2329, 0x232A}, {0x2768, 0x2775}, {0x27C5, 0x27C6}, {0x27E6, 0x27EB},
    {0x2983, 0x2998}, {0x29D8, 0x29DB}, {0x29FC, 0x29FD}, {0x2CF9, 0x2CFC}, {0x2CFE, 0x2CFF}, {0x2E00, 0x2E17}, {0x2E1C, 0x2E1D},
    {0x3001, 0x3003}, {0x3008, 0x3011}, {0x3014, 0x301F}, {0x3030, 0x3030}, {0x303D, 0x303D}, {0x30A0, 0x30A0}, {0x30FB, 0x30FB},
    {0xA874, 0xA877}, {0xFD3E, 0xFD3F}, {0xFE10, 0xFE19}, {0xFE30, 0xFE52}, {0xFE54, 0xFE61}, {0xFE63, 0xFE63}, {0xFE68, 0xFE68},
    {0xFE6A, 0xFE6B}, {0xFF01, 0xFF03}, {0xFF05, 0xFF0A}, {0xFF0C, 0xFF0F}, {0xFF1A, 0xFF1B}, {0xFF1F, 0xFF20}, {0xFF3B, 0xFF3D},
    {0xFF3F, 0xFF3F}, {0xFF5B, 0xFF5B}, {0xFF5D, 0xFF5D}, {0xFF5F, 0xFF65},
};

// An entry's index is its number in m_block_flags and in the tests of ChooseCharSet, so an entry
// put in the middle would shift the meaning of those after it. The first has to begin at 0, as
// GuessCharSet steps back one entry without a check. There are gaps between some blocks, such as
// 0x0750 to 0x077F.
constexpr Range kBlocks[kBlockCount] = {
    {0x0000, 0x007F}, {0x0080, 0x00FF}, {0x0100, 0x017F}, {0x0180, 0x024F}, {0x0250, 0x02AF}, {0x02B0, 0x02FF}, {0x0300, 0x036F},
    {0x0370, 0x03FF}, {0x0400, 0x04FF}, {0x0500, 0x052F}, {0x0530, 0x058F}, {0x0590, 0x05FF}, {0x0600, 0x06FF}, {0x0700, 0x074F},
    {0x0780, 0x07BF}, {0x0900, 0x097F}, {0x0980, 0x09FF}, {0x0A00, 0x0A7F}, {0x0A80, 0x0AFF}, {0x0B00, 0x0B7F}, {0x0B80, 0x0BFF},
    {0x0C00, 0x0C7F}, {0x0C80, 0x0CFF}, {0x0D00, 0x0D7F}, {0x0D80, 0x0DFF}, {0x0E00, 0x0E7F}, {0x0E80, 0x0EFF}, {0x0F00, 0x0FFF},
    {0x1000, 0x109F}, {0x10A0, 0x10FF}, {0x1100, 0x11FF}, {0x1200, 0x137F}, {0x13A0, 0x13FF}, {0x1400, 0x167F}, {0x1680, 0x169F},
    {0x16A0, 0x16FF}, {0x1700, 0x171F}, {0x1720, 0x173F}, {0x1740, 0x175F}, {0x1760, 0x177F}, {0x1780, 0x17FF}, {0x1800, 0x18AF},
    {0x1900, 0x194F}, {0x1950, 0x197F}, {0x19E0, 0x19FF}, {0x1D00, 0x1D7F}, {0x1E00, 0x1EFF}, {0x1F00, 0x1FFF}, {0x2000, 0x206F},
    {0x2070, 0x209F}, {0x20A0, 0x20CF}, {0x20D0, 0x20FF}, {0x2100, 0x214F}, {0x2150, 0x218F}, {0x2190, 0x21FF}, {0x2200, 0x22FF},
    {0x2300, 0x23FF}, {0x2400, 0x243F}, {0x2440, 0x245F}, {0x2460, 0x24FF}, {0x2500, 0x257F}, {0x2580, 0x259F}, {0x25A0, 0x25FF},
    {0x2600, 0x26FF}, {0x2700, 0x27BF}, {0x27C0, 0x27EF}, {0x27F0, 0x27FF}, {0x2800, 0x28FF}, {0x2900, 0x297F}, {0x2980, 0x29FF},
    {0x2A00, 0x2AFF}, {0x2B00, 0x2BFF}, {0x2E80, 0x2EFF}, {0x2F00, 0x2FDF}, {0x2FF0, 0x2FFF}, {0x3000, 0x303F}, {0x3040, 0x309F},
    {0x30A0, 0x30FF}, {0x3100, 0x312F}, {0x3130, 0x318F}, {0x3190, 0x319F}, {0x31A0, 0x31BF}, {0x31F0, 0x31FF}, {0x3200, 0x32FF},
    {0x3300, 0x33FF}, {0x3400, 0x4DBF}, {0x4DC0, 0x4DFF}, {0x4E00, 0x9FFF}, {0xA000, 0xA48F}, {0xA490, 0xA4CF}, {0xAC00, 0xD7AF},
    {0xD800, 0xDB7F}, {0xDB80, 0xDBFF}, {0xDC00, 0xDFFF}, {0xE000, 0xF8FF}, {0xF900, 0xFAFF}, {0xFB00, 0xFB4F}, {0xFB50, 0xFDFF},
    {0xFE00, 0xFE0F}, {0xFE20, 0xFE2F}, {0xFE30, 0xFE4F}, {0xFE50, 0xFE6F}, {0xFE70, 0xFEFF}, {0xFF00, 0xFFEF}, {0xFFF0, 0xFFFF},
};
// clang-format on

// Letters that tell the users of one character set from those of another
constexpr std::u16string_view kVietnamese = u"\u01a0\u01a1\u01af\u01b0\u0300\u0301\u0303\u0309\u0323";
constexpr std::u16string_view kEastEuropean =
    u"\u010e\u010f\u011a\u011b\u0139\u013a\u013d\u013e\u0147\u0148\u0150\u0151\u0154\u0155\u0158\u0159"
    u"\u015a\u015b\u015e\u015f\u0162\u0163\u0164\u0165\u016e\u016f\u0170\u0171";
// U+015E and U+015F are in the East European list too, and two letters of the Baltic list, U+015A
// and U+015B, are as well. The order of the tests settles those.
constexpr std::u16string_view kTurkish = u"\u011e\u011f\u0130\u0131\u015e\u015f";
constexpr std::u16string_view kBaltic =
    u"\u0100\u0101\u0112\u0113\u0116\u0117\u0122\u0123\u012a\u012b\u012e\u012f\u0136\u0137\u013b\u013c"
    u"\u0145\u0146\u014c\u014d\u0156\u0157\u015a\u015b\u016a\u016b\u0172\u0173";

// The numbers in the tests are indexes into kBlocks. Scripts that point to one character set come
// before those that several share, and a single unit of a block is enough: one Cyrillic letter in
// a Latin text gives 204.
uint32_t ChooseCharSet(const CharSetGuess& guess, std::u16string_view text) {
  const auto has = [&](std::initializer_list<int> blocks) {
    return std::any_of(blocks.begin(), blocks.end(), [&](int block) { return guess.m_block_flags[block]; });
  };
  const auto has_letter = [&](std::u16string_view letters) { return text.find_first_of(letters) != text.npos; };

  if (has({104, 94})) return 0;                                        // ANSI: private use, specials
  // Hangul is asked for before ideographs, so Korean text with some ideographs gives 129. The same
  // holds for Bopomofo on the next line, while ideographs alone end up as 128.
  if (has({90, 79})) return 129;                                       // Hangul
  if (has({78, 81})) return 136;                                       // Chinese, Big5: Bopomofo
  if (has({73, 75, 76, 77, 82, 83, 84, 85, 87, 95, 100})) return 128;  // Shift JIS: kana, ideographs
  if (has({11})) return 177;                                           // Hebrew
  if (has({8})) return 204;                                            // Russian
  if (has({12})) return 178;                                           // Arabic
  if (has({7})) return 161;                                            // Greek
  if (has({25})) return 222;                                           // Thai
  // The block flags spare most texts the search for letters. The letters are needed besides, since
  // other languages use these two blocks as well.
  if (has({3, 6}) && has_letter(kVietnamese)) return 163;
  if (has({2})) {
    // "ş" is in this list and in the Turkish one, and gives 238 because this test is first; "ğ"
    // gives 162. A letter in none of the three lists, such as "œ", falls through to the last line
    // and gives 1.
    if (has_letter(kEastEuropean)) return 238;
    if (has_letter(kTurkish)) return 162;
    if (has_letter(kBaltic)) return 186;
  }
  // Plain ASCII gives 1. Text only in blocks that no test names, such as Armenian letters without
  // a space, gives 0.
  return has({0, 1, 2, 5, 48, 50, 52}) ? 1 : 0;  // default, ANSI
}

}  // namespace

// Whole blocks count, so Arabic digits such as U+0661 give true as well as letters.
bool IsRightToLeftChar(int unit) noexcept {
  return std::any_of(std::begin(kRightToLeft), std::end(kRightToLeft),
                     [unit](const Range& range) { return unit >= range.m_first && unit <= range.m_last; });
}

bool IsPunctuationChar(uint32_t code_point) noexcept {
  // The search finds the first range that begins beyond the code point, so only the one before it
  // can hold it. For "$", 0x24, that is 0x21 to 0x23, which ends too early. A space comes before
  // all ranges and has no predecessor to look at.
  const Range* next = std::upper_bound(std::begin(kPunctuation), std::end(kPunctuation), code_point,
                                       [](uint32_t value, const Range& range) { return value < range.m_first; });
  return next != kPunctuation && code_point <= next[-1].m_last;
}

// Without units, the guess keeps its defaults: character set 0 and no flags.
CharSetGuess GuessCharSet(const char16_t* units, int count) {
  CharSetGuess guess;
  if (count <= 0) return guess;
  const std::u16string_view text(units, count);
  for (const char16_t unit : text) {
    const Range* block = std::upper_bound(std::begin(kBlocks), std::end(kBlocks), unit,
                                          [](char16_t value, const Range& range) { return value < range.m_first; });
    --block;
    // The block found is the last that begins at or before the unit, which may lie in the gap
    // behind it: 0x0750 finds 0x0700 to 0x074F and sets no flag.
    if (unit <= block->m_last) guess.m_block_flags[block - kBlocks] = 1;
  }
  guess.m_char_set = ChooseCharSet(guess, text);
  return guess;
}

// Code points beyond 0xFFFF become two surrogates, so they flag the surrogate blocks, which no
// test of ChooseCharSet asks for.
CharSetGuess GuessCharSet(const uint32_t* code_points, int count) {
  std::u16string units;
  for (int i = 0; count < 0 ? code_points[i] != 0 : i < count; ++i) {
    char16_t pair[2];
    size_t written;
    CodePoint_to_UTF16Nat(code_points[i], pair, 2, &written);
    units.append(pair, written);
  }
  return GuessCharSet(units.data(), static_cast<int>(units.size()));
}

// Characters that are younger than Unicode 13 have no mirror here, so that output doesn't change with the ICU release.
uint32_t GetMirroredChar(uint32_t code_point) noexcept {
  // Only the major version is compared. ICU gives unassigned characters the age 0, but they mirror
  // to themselves and drop out by that.
  const auto is_old = [](UChar32 c) {
    UVersionInfo age;
    u_charAge(c, age);
    return age[0] <= 13;
  };
  if (code_point > 0xFFFF) return 0;
  const auto c = static_cast<UChar32>(code_point);
  const UChar32 mirror = u_charMirror(c);
  // ICU returns the character itself when it has no mirror: "(" gives ")", but "A" gives 0. Both
  // of the pair have to be old enough.
  return mirror != c && is_old(c) && is_old(mirror) ? static_cast<uint32_t>(mirror) : 0;
}

VerticalForm GetVerticalForm(uint32_t code_point) noexcept {
  switch (code_point) {
    // The ideographic comma and full stop, then their fullwidth counterparts. They are picked out
    // first because ICU's property would only say that they stand.
    case 0x3001:
    case 0x3002:
    case 0xFF0C:
    case 0xFF0E:
      return VerticalForm::changes_corner;
    default:
      const int orientation = u_getIntPropertyValue(static_cast<UChar32>(code_point), UCHAR_VERTICAL_ORIENTATION);
      // The Latin "A" is rotated and the bracket U+300C is transformed or else rotated, so both
      // lie. Ideographs and small kana stand.
      const bool lies = orientation == U_VO_ROTATED || orientation == U_VO_TRANSFORMED_ROTATED;
      return lies ? VerticalForm::lies : VerticalForm::stands;
  }
}

}  // namespace qox::Uni

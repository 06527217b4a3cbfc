// Most alphabets stand in one block of Unicode, without gaps: capitals, then small letters. Letters that were in use
// before it was made have stayed where they were.
#include "layout/paginate/text/MathLetters.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace qox::Layout {
namespace {

constexpr uint32_t kMinus = 0x2212;

// A letter that is missing from the block of its alphabet, and the character that takes its place.
struct OldLetter {
  uint32_t alphabet;  // where it begins
  char letter;
  uint32_t character;
};
// The first number has to be one that FindLatinAlphabet returns, or the entry is never found.
constexpr OldLetter kOldLetters[] = {
    {0x1D434, 'h', 0x210E}, {0x1D49C, 'B', 0x212C}, {0x1D49C, 'E', 0x2130}, {0x1D49C, 'F', 0x2131},
    {0x1D49C, 'H', 0x210B}, {0x1D49C, 'I', 0x2110}, {0x1D49C, 'L', 0x2112}, {0x1D49C, 'M', 0x2133},
    {0x1D49C, 'R', 0x211B}, {0x1D49C, 'e', 0x212F}, {0x1D49C, 'g', 0x210A}, {0x1D49C, 'o', 0x2134},
    {0x1D504, 'C', 0x212D}, {0x1D504, 'H', 0x210C}, {0x1D504, 'I', 0x2111}, {0x1D504, 'R', 0x211C},
    {0x1D504, 'Z', 0x2128}, {0x1D538, 'C', 0x2102}, {0x1D538, 'H', 0x210D}, {0x1D538, 'N', 0x2115},
    {0x1D538, 'P', 0x2119}, {0x1D538, 'Q', 0x211A}, {0x1D538, 'R', 0x211D}, {0x1D538, 'Z', 0x2124}};

// 0 for plain letters
uint32_t FindLatinAlphabet(MathAlphabet alphabet, bool bold, bool italic) {
  // 0 is plain, 1 bold, 2 italic and 3 both, which is the order of the arrays below.
  const size_t style = bold + 2 * italic;
  switch (alphabet) {
    case MathAlphabet::serif:
      return std::array{0u, 0x1D400u, 0x1D434u, 0x1D468u}[style];
    case MathAlphabet::sans_serif:
      return std::array{0x1D5A0u, 0x1D5D4u, 0x1D608u, 0x1D63Cu}[style];
    case MathAlphabet::monospace:
      return 0x1D670;
    case MathAlphabet::double_struck:
      return 0x1D538;
    case MathAlphabet::fraktur:
      return bold ? 0x1D56C : 0x1D504;
    case MathAlphabet::script:
      return bold ? 0x1D4D0 : 0x1D49C;
  }
  // The enum is read as stored, so a number outside it can get here; its letters stay plain.
  return 0;
}

// As with the letters, 0 means that the digits stay as they are.
uint32_t FindDigits(MathAlphabet alphabet, bool bold) {
  switch (alphabet) {
    case MathAlphabet::serif:
      return bold ? 0x1D7CE : 0;
    case MathAlphabet::sans_serif:
      return 0x1D7E2;
    case MathAlphabet::monospace:
      return 0x1D7F6;
    case MathAlphabet::double_struck:
      return 0x1D7D8;
    default:
      return 0;
  }
}

// Alphabets other than sans serif share one set of Greek letters, and 0 again leaves the letter
// alone.
uint32_t FindGreekAlphabet(MathAlphabet alphabet, bool bold, bool italic) {
  const bool sans_serif = alphabet == MathAlphabet::sans_serif;
  if (bold && italic) return sans_serif ? 0x1D790 : 0x1D71C;
  if (bold) return sans_serif ? 0x1D756 : 0x1D6A8;
  return italic ? 0x1D6E2 : 0;
}

}  // namespace

uint32_t ToMathCharacter(uint32_t c, MathAlphabet alphabet, bool bold, bool italic) {
  // In the order of the Unicode blocks, so that the place in this string is the distance from the
  // first character. Italic alpha is at place 26: 0x1D6E2 + 26 = 0x1D6FC. A letter added or moved
  // here would shift all behind it.
  constexpr std::u16string_view greek = u"ΑΒΓΔΕΖΗΘΙΚΛΜΝΞΟΠΡϴΣΤΥΦΧΨΩ∇αβγδεζηθικλμνξοπρςστυφχψω∂ϵϑϰϕϱϖ";
  if (c == '-') return kMinus;
  const bool is_capital = c >= 'A' && c <= 'Z', is_small = c >= 'a' && c <= 'z';
  if (is_capital || is_small) {
    const uint32_t first = FindLatinAlphabet(alphabet, bold, italic);
    if (!first) return c;
    // Has to come before the sum below, which would lead into a hole of the block: a script B is
    // 0x212C, not 0x1D49C + 1.
    const auto* old = std::ranges::find_if(
        kOldLetters, [&](const OldLetter& letter) { return letter.alphabet == first && uint32_t(letter.letter) == c; });
    if (old != std::end(kOldLetters)) return old->character;
    // Small letters follow the 26 capitals: a bold serif c is 0x1D400 + 2 + 26 = 0x1D41C.
    return first + (is_capital ? c - 'A' : c - 'a' + 26);
  }
  if (c >= '0' && c <= '9') {
    const uint32_t first = FindDigits(alphabet, bold);
    return first ? first + c - '0' : c;
  }
  // The dotless i and j have a form in italic serif alone; with any other style they go on to the
  // tests below.
  if (alphabet == MathAlphabet::serif && italic && !bold && (c == 0x131 || c == 0x237))
    return c == 0x131 ? 0x1D6A4 : 0x1D6A5;
  // The two forms of digamma stand apart from the other Greek letters, behind the bold ones, and
  // so are not in the string.
  if (bold && (c == 0x3DC || c == 0x3DD)) return 0x1D7CA + c - 0x3DC;
  // Without the test, the cast would cut 0x10391 down to 0x391 and take it for a capital alpha.
  const size_t place = c <= 0xFFFF ? greek.find(static_cast<char16_t>(c)) : greek.npos;
  const uint32_t first = FindGreekAlphabet(alphabet, bold, italic);
  return place == greek.npos || !first ? c : first + static_cast<uint32_t>(place);
}

}  // namespace qox::Layout

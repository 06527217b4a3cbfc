/*
 * Tells between which characters a line may end. CanBreakLine settles spaces, hyphens, objects and
 * dashes in a fixed order and leaves what remains to CanBreakBetween, which knows the East Asian
 * rules. The functions see code points alone and keep no state, so the caller has to remember the
 * characters that came before.
 */
#include "layout/paginate/text/LineBreaks.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <string_view>

#include "base/text/LatinLetters.h"

namespace qox::Layout {
namespace {

constexpr uint32_t kZeroWidthSpace = 0x200B, kEmDash = 0x2014, kObject = 0xFFFC;

// Both in ascending order
constexpr std::u16string_view kNeverFirst =
    u"!\"%'),.:;?]}¢°·»‐–—†‡•›‼⁇⁈⁉℃∶、。〃々〆〈〉《》「」『』】〕〗〙〜"
    u"〞〟〻ぁぃぅぇぉっゃゅょゎゕゖ゠ァィゥェォッャュョヮヵヶ・ーヽヾㇰㇱㇲㇳㇴㇵㇶㇷㇸㇹㇺㇻㇼㇽㇾㇿ"
    u"︰︱︲︳︶︸︺︼︾﹀﹂﹐﹑﹒﹓﹔﹕﹖﹗﹘﹚﹜！＂％＇），．：；？］｜｝～｠"
    u"､";
constexpr std::u16string_view kNeverLast =
    u"\"#$'([\\{£¥«·‵々〇〈〉《》「」『【〔〖〘〝︴︵︷︹︻︽︿﹁﹃﹏﹙﹛＄（．［｛｟｠"
    u"￡￥￦";

// The tables hold UTF-16 units, so a code point above 0xFFFF is simply not found.
bool IsIn(std::u16string_view characters, uint32_t code_point) {
  return std::binary_search(characters.begin(), characters.end(), code_point);
}

constexpr bool IsBetween(uint32_t code_point, uint32_t first, uint32_t end) {
  return code_point >= first && code_point < end;
}

// Full-width Latin letters fall into the gaps between the ranges, 0xFF21 for one, so that words
// made of them hold together as their digits do.
bool IsEastAsian(uint32_t c) {
  if (c < 0x3000) return false;
  if (IsBetween(c, 0xFF00, 0xFF21)) return !IsBetween(c, 0xFF10, 0xFF1A);  // without the digits
  return IsBetween(c, 0x3000, 0x3100) || IsBetween(c, 0x3400, 0x4DC0) || IsBetween(c, 0x4E00, 0xA000) ||
         IsBetween(c, 0xAC00, 0xD7A4) || IsBetween(c, 0xF900, 0xFB00) || IsBetween(c, 0xFF3B, 0xFF41) ||
         IsBetween(c, 0xFF5B, 0xFFF0) || IsBetween(c, 0x20000, 0x2A6E0) || IsBetween(c, 0x2A700, 0x2CEB0) ||
         IsBetween(c, 0x2F800, 0x2FA20);
}

bool IsWordCharacter(uint32_t code_point) {
  // Unsigned, so what lies below '0' wraps to a huge number and fails the test.
  return Uni::IsLatinLetter(code_point) || code_point - '0' < 10 ||
         (code_point >= 0x80 && u_isalnum(static_cast<UChar32>(code_point)));
}

}  // namespace

bool IsIdeograph(uint32_t c) {
  return c >= 0x3005 &&
         (IsBetween(c, 0x3005, 0x3008) || IsBetween(c, 0x3041, 0x30FB) || IsBetween(c, 0x3400, 0x4DC0) ||
          IsBetween(c, 0x4E00, 0xA000) || IsBetween(c, 0xF900, 0xFB00) || IsBetween(c, 0x20000, 0x2FA20));
}

bool CanBreakBetween(uint32_t previous, uint32_t next) {
  if (IsBetween(previous, 0xAC00, 0xD7A4)) return false;  // Korean words stay whole
  if (!IsEastAsian(previous) && !IsEastAsian(next)) return false;
  return !IsIn(kNeverFirst, next) && !IsIn(kNeverLast, previous);
}

bool CanBreakLine(uint32_t before, uint32_t previous, uint32_t next) {
  // Comes first, so that a row of spaces is never divided: the line ends behind the last of them.
  if (IsSpace(next)) return false;
  if (IsSpace(previous) || previous == kZeroWidthSpace || previous == kSoftHyphen) return true;
  if (previous == kObject || next == kObject) return !IsIn(kNeverFirst, next) && !IsIn(kNeverLast, previous);
  // "well-known" may break behind its hyphen, but " -5" may not, as a space is no word character.
  if (previous == '-')
    return IsWordCharacter(before) && IsWordCharacter(next);  // not behind a sign or an option's dash
  if (previous < 0x80 && next < 0x80) return false;
  // A break is possible on either side of an em dash, but not between two of them.
  return (previous == kEmDash) != (next == kEmDash) || CanBreakBetween(previous, next);
}

}  // namespace qox::Layout

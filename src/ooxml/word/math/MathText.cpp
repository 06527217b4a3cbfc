/*
 * Cuts the letters of a formula into parts, each with one kind of character and a style to match.
 * GetSort decides the kind, and a part ends where the kind changes. Operators and alignment points
 * are parts of their own, which lets later steps find them and give them space or break lines
 * there. GetMathText is the plain way: it collects the text alone, without any format.
 */
#include "ooxml/word/math/MathText.h"

#include <unicode/uchar.h>

#include <algorithm>

#include "base/text/Unicode.h"
#include "io/schema/office/m.h"
#include "layout/paginate/text/MathLetters.h"
#include "ooxml/word/format/TrackedChanges.h"

namespace qox::OOXML {

namespace {

constexpr bool IsBetween(uint32_t c, uint32_t first, uint32_t last) { return c >= first && c <= last; }

// Signs such as those for "infinite" and "for all" stand for values.
constexpr bool IsValueSign(uint32_t c) {
  // These are exceptions from the ranges in IsOperator: U+221E, infinity, is a value, while
  // U+2264, less than or equal, stays an operator.
  return IsBetween(c, 0x2200, 0x2207) || IsBetween(c, 0x220E, 0x2211) || IsBetween(c, 0x221A, 0x2222) ||
         IsBetween(c, 0x222B, 0x2233) || IsBetween(c, 0x22A4, 0x22A5) || IsBetween(c, 0x22EE, 0x22F1);
}

constexpr bool IsOperator(uint32_t c) {
  constexpr std::u32string_view kSigns = U"%*+-/<=>\u00B1\u00D7\u00F7";
  const bool is_sign = IsBetween(c, 0x2190, 0x21FF) || IsBetween(c, 0x2200, 0x22FF) || IsBetween(c, 0x27F0, 0x27FF) ||
                       IsBetween(c, 0x2A00, 0x2AFF);
  return kSigns.find(c) != kSigns.npos || (is_sign && !IsValueSign(c));
}

// Letters from U+1D400 on already have their style in the character, so they aren't made italic
// again.
bool IsLetter(uint32_t c) { return u_isalpha(static_cast<UChar32>(c)) && c < 0x1D400; }

// The order counts: AddMathText puts characters from `sign` on in parts of their own.
enum class Sort : uint8_t { letter, other, sign, point };

Sort GetSort(uint32_t c, const MathLook& look) {
  // Comes first, so that & is a point in normal text too.
  if (c == '&') return Sort::point;
  if (look.is_normal_text) return Sort::other;
  if (IsLetter(c)) return Sort::letter;
  return look.has_operators && IsOperator(c) ? Sort::sign : Sort::other;
}

void AddAllText(const XML::Node& node, const OfficeOptions& options, std::string& text) {
  for (XML::Walk walk(node); const XML::Node* child = walk.Next();) {
    if (child->GetName() == XML::m::el::t)
      text += child->Text().View();
    else if (options.shows_changes || !IsRemoval(child->GetName()))
      AddAllText(*child, options, text);
  }
}

}  // namespace

std::string GetMathText(const XML::Node& formula, const OfficeOptions& options) {
  std::string text;
  AddAllText(formula, options, text);
  return text;
}

void AddMathText(StringRef text, const Layout::ResolvedFormat& format, const MathLook& look, RunStyles& styles,
                 math::Row& into) {
  std::string piece;
  Sort sort = Sort::other;
  const auto end_piece = [&] {
    if (piece.empty()) return;
    Layout::ResolvedFormat own = format;
    if (!look.is_normal_text) {
      // With an alphabet, bold and italic are in the characters themselves, so the font gets
      // neither. Otherwise only letters are italic, while bold is for digits and signs as well.
      const bool is_letter = sort == Sort::letter && !look.alphabet;
      own.flags &= ~uint32_t{Layout::e_bold | Layout::e_italic};
      if (look.is_bold && !look.alphabet) own.flags |= Layout::e_bold;
      if (look.is_italic && is_letter) own.flags |= Layout::e_italic;
    }
    into.push_back({styles.Get(own), math::Text{std::move(piece), false, sort == Sort::sign}});
    piece.clear();
  };
  while (!text.empty()) {
    uint32_t c = text.PopFrontCodePoint();
    const Sort next = GetSort(c, look);
    // 2x-1 gives the four parts 2, x, the minus sign and 1. Two signs in a row are two parts,
    // though their kind is the same.
    if (next != sort || next >= Sort::sign) end_piece();
    sort = next;
    // Only after GetSort, which has to see the character as it was written.
    if (look.alphabet && !look.is_normal_text)
      c = Layout::ToMathCharacter(c, static_cast<Layout::MathAlphabet>(look.alphabet), look.is_bold, look.is_italic);
    // Only an operator becomes a real minus sign; in normal or literal text the hyphen stays.
    if (c == '-' && sort == Sort::sign) c = 0x2212;
    piece += Uni::FromUTF32(&c, 1, false);
  }
  end_piece();
}

void Append(math::Row parts, math::Row& into) { std::ranges::move(parts, std::back_inserter(into)); }

}  // namespace qox::OOXML

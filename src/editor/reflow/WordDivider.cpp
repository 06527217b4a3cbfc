/*
 * Finds where a word may be divided: by ICU's rules for lines when it has a dash, a slash or units
 * of scripts without blanks, else by the hyphenator of the document's language. Both are got when
 * the first word needs them, and kept. The signs that are put there are copies of a neighbouring
 * letter with a unit, a width and a glyph of their own.
 */
#include "editor/reflow/WordDivider.h"

#include <unicode/ubrk.h>

#include <algorithm>

#include "base/text/UString.h"
#include "base/text/Unicode.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

constexpr char32_t kFirstAsian = 0x0E00;  // of the scripts whose words follow each other without a blank

// A letter is what has another case, so digits, signs and scripts without cases count as none.
bool IsLetterUnit(char32_t unit) { return Uni::LowerCase(unit) != unit || Uni::UpperCase(unit) != unit; }

bool MayBreakWithin(char32_t unit) {
  constexpr std::pair<char32_t, char32_t> kRanges[] = {
      {kFirstAsian, 0x109F}, {0x1780, 0x17FF}, {0x2010, 0x2014}, {0x2E80, 0x10FFFF}};  // dashes, too
  return unit == '-' || unit == '/' || std::ranges::any_of(kRanges, [unit](const auto& range) {
           return unit >= range.first && unit <= range.second;
         });
}

// Names such as "McDonald", and numbers, stay whole.
bool IsPlainWord(const std::u32string& word) {
  constexpr size_t kShortest = 5, kLongest = 255;
  if (word.size() < kShortest || word.size() > kLongest) return false;
  // The first letter may be a capital. Behind it, signs such as an apostrophe are allowed, but no
  // digits.
  return std::all_of(word.begin() + 1, word.end(), [](char32_t unit) {
    return !IsLetterUnit(unit) ? unit < '0' || unit > '9' : Uni::LowerCase(unit) == unit;
  });
}

}  // namespace

WordDivider::WordDivider(SDF::Document& doc, FontChoice& fonts)
    : m_language(SDF::FindText(doc.GetRoot(), "Lang").ConvertToUtf8()), m_fonts(fonts) {}

void WordDivider::Close::operator()(UBreakIterator* iterator) const { ubrk_close(iterator); }

std::vector<WordDivider::Place> WordDivider::Find(const std::u32string& word, bool with_hyphens) {
  std::vector<Place> places;
  if (std::ranges::any_of(word, MayBreakWithin)) {
    UErrorCode status = U_ZERO_ERROR;
    if (!m_breaks) m_breaks.reset(ubrk_open(UBRK_LINE, m_language.c_str(), nullptr, 0, &status));
    const std::vector<uint32_t> letters(word.begin(), word.end());
    const std::u16string units = FromUtf32(letters.data(), static_cast<int>(letters.size())).Body();
    // ICU reads the text where it is, so units has to live until the loop is done.
    if (m_breaks) ubrk_setText(m_breaks.get(), units.data(), static_cast<int32_t>(units.size()), &status);
    if (!m_breaks || U_FAILURE(status)) return places;
    size_t letter = 0, unit = 0;
    for (int32_t next = ubrk_next(m_breaks.get()); next != UBRK_DONE; next = ubrk_next(m_breaks.get())) {
      // ICU counts UTF-16 units, places count letters. When the first letter takes two units, a
      // break at 3 is letter 2.
      for (; unit < static_cast<size_t>(next); ++letter) unit += word[letter] >= 0x10000 ? 2 : 1;
      if (letter < word.size()) places.push_back({letter, false});
    }
  } else if (with_hyphens) {
    if (!m_hyphenator) m_hyphenator = Layout::Hyphenator::Find(m_language);
    if (!*m_hyphenator) return places;
    size_t begin = 0, end = word.size();
    while (begin < end && !IsLetterUnit(word[begin])) ++begin;
    while (end > begin && !IsLetterUnit(word[end - 1])) --end;
    const std::u32string core = word.substr(begin, end - begin);
    if (!IsPlainWord(core) || std::ranges::any_of(core, [](char32_t unit) { return unit >= 0x10000; })) return places;
    const std::vector<bool> hyphens = (*m_hyphenator)->FindHyphens(std::u16string(core.begin(), core.end()));
    // Counted from the begin of the word, with the signs before its core: in "(garden", a hyphen
    // behind the third letter of the core gives 1 + 2 + 1 = 4, the "d".
    for (size_t i = 0; i + 1 < hyphens.size(); ++i)
      if (hyphens[i]) places.push_back({begin + i + 1, true});
  }
  return places;
}

std::optional<Letter> WordDivider::MakeSign(char32_t sign, Story& story, const TextLine& line, const Letter& letter) {
  const Look* const look = story.FindLook(letter.position);
  const LetterFont* const font = look ? m_fonts.Find(look->font, {sign}) : nullptr;
  if (!font) return {};
  Letter added = letter;
  added.unit = sign;
  // Widths are thousandths of the size.
  added.advance = font->widths[0] / 1000 * look->size / line.old_scale;
  added.added = story.AddLetter(font->font, font->codes[0], true);
  return added;
}

bool JoinsWithoutBlank(char32_t last, char32_t first) {
  // Korean is written with blanks, so Hangul is left out of the range that starts at 0x2E80.
  const auto is_solid = [](char32_t unit) {
    const bool is_thai = unit >= kFirstAsian && unit < 0x0F00, is_hangul = unit >= 0xAC00 && unit < 0xD7B0;
    return is_thai || (unit >= 0x2E80 && !is_hangul);
  };
  return is_solid(last) && is_solid(first);
}

}  // namespace qox::PDF::Editor

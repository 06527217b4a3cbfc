/*
 * Finds the differences between two texts in two passes. CompareTexts gives lines numbers, equal
 * ones for equal text, and looks for common lines; a gap with text on one side only becomes an
 * insertion or a removal, one with text on both sides goes to CompareParts. There WordComparison
 * does the same with words, and trims blanks and marks that are the same. If looks matter,
 * CompareStyles gets the equal stretches between the changes. Places within a part are relative
 * until CompareParts adds its beginning.
 */
#include "text/diff/Differences.h"

#include <algorithm>

#include "text/diff/CommonParts.h"
#include "text/diff/Words.h"
#include "text/intake/GlyphIntake.h"

namespace qox::PDF::Text {
namespace {

// What changed between two common parts. Either side may be empty.
struct Change {
  Span a, b;
};

// The gaps between common parts, in any units. The last one ends with both sequences.
std::vector<Change> FindChanges(std::vector<CommonPart> parts, size_t a_size, size_t b_size) {
  // The empty part at the end turns whatever is left into a last gap. With sizes 5 and 6 and the
  // parts {0, 0, 2} and {3, 2, 2}, the changes are 2 to 3 in `a` against nothing, and nothing
  // against 4 to 6 in `b`.
  parts.push_back({a_size, b_size, 0});
  std::vector<Change> changes;
  size_t a = 0, b = 0;
  for (const CommonPart& part : parts) {
    if (part.a > a || part.b > b) changes.push_back({{a, part.a}, {b, part.b}});
    a = part.a + part.length;
    b = part.b + part.length;
  }
  return changes;
}

// Compares two parts of texts word by word. All places are told from the beginning of the parts.
class WordComparison {
public:
  WordComparison(std::u16string_view a, std::u16string_view b) : m_a(a), m_b(b) {}

  // Blanks and marks are everywhere: only words tell which texts belong together. What stands between two common words
  // is a change as far as it isn't the same.
  std::vector<Change> Run() const {
    const std::vector<Span> a_words = FindWords(m_a), b_words = FindWords(m_b);
    TextNumbers numbers;
    std::vector<Change> changes;
    Change gap{};
    // Called for each common word, even if two follow each other, since the marks between them may
    // differ: a comma and a blank against a blank alone leaves a removed comma.
    const auto close_gap = [&](Span a_word, Span b_word) {
      gap.a.end = a_word.begin;
      gap.b.end = b_word.begin;
      TrimSeparators(gap);
      if (!gap.a.IsEmpty() || !gap.b.IsEmpty()) changes.push_back(gap);
      gap.a.begin = a_word.end;
      gap.b.begin = b_word.end;
    };
    // Both sides share `numbers`, or equal words would not get equal numbers. Which side is
    // numbered first doesn't matter, as the numbers are only tested for being equal.
    for (const CommonPart& part : FindCommonParts(Number(m_a, a_words, numbers), Number(m_b, b_words, numbers))) {
      for (size_t i = 0; i < part.length; ++i) close_gap(a_words[part.a + i], b_words[part.b + i]);
    }
    // An empty word at the end of both texts closes the last gap.
    close_gap({m_a.size(), m_a.size()}, {m_b.size(), m_b.size()});
    return Join(Join(changes, &WordComparison::HasOnlySeparators), &WordComparison::IsInOneWord);
  }

private:
  using Test = bool (WordComparison::*)(const Change&, const Change&) const;

  static bool IsSeparator(char16_t unit) noexcept { return IsBlank(unit) || IsPunctuation(unit); }

  static std::vector<Span> FindWords(std::u16string_view text) {
    const std::vector<size_t> tokens = SplitTokens(text);
    std::vector<Span> words;
    // The tokens are given by their boundaries, so two neighbours enclose one token, and fewer
    // than two boundaries give no words. The first unit decides for the whole token.
    for (size_t i = 0; i + 1 < tokens.size(); ++i) {
      if (!IsSeparator(text[tokens[i]])) words.push_back({tokens[i], tokens[i + 1]});
    }
    return words;
  }

  static std::vector<uint32_t> Number(std::u16string_view text, const std::vector<Span>& words, TextNumbers& numbers) {
    std::vector<uint32_t> result;
    for (const Span& word : words) result.push_back(numbers.Get(text.substr(word.begin, word.end - word.begin)));
    return result;
  }

  void TrimSeparators(Change& change) const {
    Span &a = change.a, &b = change.b;
    // Emptiness is asked first, because `end - 1` may lie outside an empty span and must not be
    // read then. A comma and "red" against a comma and "blue" is cut down to the two words.
    const auto is_same = [&](size_t i, size_t k) {
      return !a.IsEmpty() && !b.IsEmpty() && m_a[i] == m_b[k] && IsSeparator(m_a[i]);
    };
    while (is_same(a.begin, b.begin)) ++a.begin, ++b.begin;
    while (is_same(a.end - 1, b.end - 1)) --a.end, --b.end;
  }

  std::vector<Change> Join(const std::vector<Change>& changes, Test test) const {
    std::vector<Change> joined;
    for (const Change& change : changes) {
      if (!joined.empty() && (this->*test)(joined.back(), change)) {
        // Moving only the ends takes the equal text between the two changes into the joined one,
        // on both sides.
        joined.back().a.end = change.a.end;
        joined.back().b.end = change.b.end;
      } else {
        joined.push_back(change);
      }
    }
    return joined;
  }
  std::u16string_view Between(const Change& change, const Change& next) const {
    // Between neighbouring changes both texts are the same, so it is enough to look at the first
    // one.
    return m_a.substr(change.a.end, next.a.begin - change.a.end);
  }

  bool HasOnlySeparators(const Change& change, const Change& next) const {
    return std::ranges::all_of(Between(change, next), IsSeparator);
  }

  // As in a dotted name, of which the beginning and the end have changed
  bool IsInOneWord(const Change& change, const Change& next) const {
    const auto ends_word = [](std::u16string_view text, Span span, bool at_end) {
      if (span.IsEmpty()) return false;
      const size_t at = at_end ? span.end - 1 : span.begin;
      // The last unit may be the second half of a surrogate pair. CodePointAt then has to start
      // one unit earlier, but not before the span.
      const bool is_second_half = at > span.begin && (text[at] & 0xFC00) == 0xDC00;
      return IsBlank(text[at]) || IsIdeograph(CodePointAt(text, at - is_second_half));
    };
    return !HasWordBreak(Between(change, next)) && !ends_word(m_a, change.a, true) && !ends_word(m_b, change.b, true) &&
           !ends_word(m_a, next.a, false) && !ends_word(m_b, next.b, false);
  }

  std::u16string_view m_a, m_b;
};

DiffKind KindOf(const Change& change) noexcept {
  // With both sides empty this would say insert, but neither FindChanges nor WordComparison yields
  // such a change.
  if (change.a.IsEmpty()) return DiffKind::insert;
  return change.b.IsEmpty() ? DiffKind::remove : DiffKind::edit;
}

// Equal text from two places on. Blanks have no look: they go on with a difference, but don't end one.
void CompareStyles(const ComparedText& a, size_t a_begin, const ComparedText& b, size_t b_begin, size_t length,
                   std::vector<Difference>& differences) {
  // `begin` at `length` means that no difference is open. `end` may still hold an old value then,
  // but it is never beyond `length`, so `close` adds nothing.
  size_t begin = length, end = 0;
  const auto close = [&] {
    if (begin < end)
      differences.push_back({DiffKind::style, {a_begin + begin, a_begin + end}, {b_begin + begin, b_begin + end}});
    begin = length;
  };
  for (size_t i = 0; i < length; ++i) {
    const uint32_t style = a.GetStyle(a_begin + i), other = b.GetStyle(b_begin + i);
    // Styles 1, 0, 1 against 2, 0, 2 make one difference of three units. With 1, 0, 3 against 2,
    // 0, 3 it ends after the first unit, as the blank isn't taken in until another unlike unit
    // follows.
    if (style != other) {
      begin = std::min(begin, i);
      end = i + 1;
    } else if (style) {
      close();
    }
  }
  close();
}

}  // namespace

std::vector<Difference> CompareParts(const ComparedText& a, Span a_part, const ComparedText& b, Span b_part,
                                     bool styles) {
  std::vector<Difference> differences;
  // Where the equal text behind the last change begins on each side. It is equally long on both,
  // so its end in `a` is enough.
  size_t equal_a = a_part.begin, equal_b = b_part.begin;
  const auto compare_equal = [&](size_t a_end) {
    if (styles) CompareStyles(a, equal_a, b, equal_b, a_end - equal_a, differences);
  };
  for (const Change& change : WordComparison(a.GetText(a_part), b.GetText(b_part)).Run()) {
    const Span a_span{a_part.begin + change.a.begin, a_part.begin + change.a.end};
    const Span b_span{b_part.begin + change.b.begin, b_part.begin + change.b.end};
    // Must come before the change is added, or the differences would be out of order.
    compare_equal(a_span.begin);
    differences.push_back({KindOf(change), a_span, b_span});
    equal_a = a_span.end;
    equal_b = b_span.end;
  }
  compare_equal(a_part.end);
  return differences;
}

std::vector<Difference> CompareTexts(const ComparedText& a, const ComparedText& b, bool styles) {
  TextNumbers numbers;
  const auto number = [&numbers](const ComparedText& text) {
    std::vector<uint32_t> lines;
    for (size_t i = 0; i < text.GetLines().size(); ++i) lines.push_back(numbers.Get(text.GetText(text.GetLineSpan(i))));
    return lines;
  };
  const std::vector<uint32_t> a_lines = number(a), b_lines = number(b);
  const auto place = [](const ComparedText& text, size_t line) {
    // Told by the end of the line before, so that it also works for the place behind the last
    // line, where a change may end.
    return line ? text.GetLines()[line - 1].end : size_t{0};
  };
  std::vector<Difference> differences;
  size_t equal_a = 0, equal_b = 0;
  const auto compare_equal = [&](size_t a_end) {
    if (styles) CompareStyles(a, equal_a, b, equal_b, a_end - equal_a, differences);
  };
  for (const Change& change : FindChanges(FindCommonParts(a_lines, b_lines), a_lines.size(), b_lines.size())) {
    const Span a_span{place(a, change.a.begin), place(a, change.a.end)};
    const Span b_span{place(b, change.b.begin), place(b, change.b.end)};
    compare_equal(a_span.begin);
    if (KindOf(change) == DiffKind::edit) {
      const std::vector<Difference> inside = CompareParts(a, a_span, b, b_span, styles);
      differences.insert(differences.end(), inside.begin(), inside.end());
    } else {
      differences.push_back({KindOf(change), a_span, b_span, true});
    }
    // CompareParts has already looked at the styles within changed lines, so the next equal
    // stretch begins behind them.
    equal_a = a_span.end;
    equal_b = b_span.end;
  }
  compare_equal(a.GetUnits().size());
  return differences;
}

}  // namespace qox::PDF::Text

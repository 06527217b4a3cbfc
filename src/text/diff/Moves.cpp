/*
 * Finds text among the differences that only stands elsewhere. MoveFinder pairs text gone from `a`
 * with new text in `b` and scores each pair by the letters that stayed; pairs it accepts are
 * marked in the differences themselves, and what changed within them is returned as one list for
 * each move. ExtraMoveFinder alters no difference, but puts a move between neighbours when words
 * recur across a far jump on a page. Both look up lines by unit, so neither text may be empty,
 * which FindMoves and AddExtraMoves check first.
 */
#include "text/diff/Moves.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "text/diff/Words.h"
#include "text/intake/GlyphIntake.h"

namespace qox::PDF::Text {
namespace {

int64_t PageOf(const ComparedText& text, size_t unit) { return text.GetLines()[text.FindLine(unit)].page; }
// An empty span has no last unit, so its place stands in for it.
size_t LastOf(Span span) noexcept { return span.IsEmpty() ? span.begin : span.end - 1; }

// Letters of words; an ideograph counts as one.
int64_t CountLetters(std::u16string_view text) {
  // Second halves of surrogate pairs are left out, so a character of two units counts once.
  return std::ranges::count_if(text,
                               [](char16_t u) { return !IsBlank(u) && !IsPunctuation(u) && (u & 0xFC00) != 0xDC00; });
}

// The same lines in the same places of their pages
bool HaveSameLayout(const ComparedText& a, Span a_span, const ComparedText& b, Span b_span) {
  constexpr double kTolerance = 0.1;
  if (a_span.IsEmpty() || b_span.IsEmpty()) return a_span.IsEmpty() && b_span.IsEmpty();
  const size_t a_first = a.FindLine(a_span.begin), b_first = b.FindLine(b_span.begin);
  // One less than the number of lines, which is why the loop below includes it.
  const size_t count = a.FindLine(a_span.end - 1) - a_first;
  if (count != b.FindLine(b_span.end - 1) - b_first) return false;
  // Signed, as either page may be the later one. All pairs of lines must be equally many pages
  // apart, so a page has to end at the same line in both.
  const int64_t offset = int64_t{a.GetLines()[a_first].page} - b.GetLines()[b_first].page;
  for (size_t i = 0; i <= count; ++i) {
    const ComparedText::Line &one = a.GetLines()[a_first + i], &other = b.GetLines()[b_first + i];
    // Only heights are compared, at both ends of each line. A shift to the side doesn't matter,
    // but a line that rises by 0.1 or more fails.
    const double y = one.quad[0].y;
    const auto is_there = [y](const Point& p) { return std::abs(p.y - y) < kTolerance; };
    if (int64_t{one.page} - other.page != offset || !is_there(one.quad[1]) || !is_there(other.quad[0]) ||
        !is_there(other.quad[1]))
      return false;
  }
  return true;
}

class MoveFinder {
public:
  MoveFinder(const ComparedText& a, const ComparedText& b, std::vector<Difference>& differences, bool styles)
      : m_a(a), m_b(b), m_differences(differences), m_styles(styles) {}

  std::vector<std::vector<Difference>> Run() {
    constexpr int kLeastScore = 8;
    std::vector<std::vector<Difference>> moves;
    for (size_t i = 0; i < m_differences.size(); ++i) {
      // Earlier differences have had their turn with this one, so the search starts behind it.
      const Pair pair = FindBest(i, i + 1);
      // The other one may go better with one that comes later.
      if (pair.score < kLeastScore || FindBest(pair.other, i + 1).score > pair.score) continue;
      moves.push_back(CompareParts(m_a, pair.gone->a, m_b, pair.fresh->b, m_styles));
      // Read after the list has grown, so moves count from 1 and 0 is left for no move. Move 1 is
      // the first list returned.
      pair.gone->move = moves.size();
      pair.gone->is_gone_moved = true;
      pair.fresh->is_new_moved = true;
    }
    return moves;
  }

private:
  // The pointers are null as long as the score is 0; the least score in Run keeps such a pair from
  // being used.
  struct Pair {
    int score = 0;
    size_t other = 0;
    Difference *gone = nullptr, *fresh = nullptr;
  };

  Pair FindBest(size_t index, size_t from) {
    constexpr int64_t kMostPages = 2;
    Pair best;
    Difference& it = m_differences[index];
    const int64_t a_page = PageOf(m_a, LastOf(it.a)), b_page = PageOf(m_b, LastOf(it.b));
    for (size_t i = from; i < m_differences.size(); ++i) {
      Difference& other = m_differences[i];
      // Behind `index`, later differences are only farther away, so the search can stop. Both
      // texts must be too far on: three pages in `a` but two in `b` still goes on.
      if (std::abs(PageOf(m_a, other.a.begin) - a_page) > kMostPages &&
          std::abs(PageOf(m_b, other.b.begin) - b_page) > kMostPages)
        break;
      // Happens when Run searches again for the partner, which then lies within the range itself.
      if (i == index) continue;
      // Tried both ways, as either one may hold the gone text and the other the new; an edit has
      // both.
      Consider({0, i, &it, &other}, best);
      Consider({0, i, &other, &it}, best);
    }
    return best;
  }

  void Consider(Pair pair, Pair& best) {
    if (!pair.gone->IsGone() || pair.gone->is_gone_moved || !pair.fresh->IsNew() || pair.fresh->is_new_moved) return;
    if (!MayHaveMoved(*pair.gone, *pair.fresh)) return;
    pair.score = GetScore(pair.gone->a, pair.fresh->b);
    // Only a higher score replaces the best, so the first of equal pairs wins and a score of 0 is
    // never taken.
    if (pair.score > best.score) best = pair;
  }

  // Either both texts reach over the end of a page at the same place, or what lies between the old and the new place
  // does, and looks alike: footers and headers.
  bool MayHaveMoved(const Difference& gone, const Difference& fresh) const {
    // `from` and `to` are the text at its old and new place. `a_place` and `b_place` are what the
    // other text has there instead, perhaps nothing.
    const Span from = gone.a, to = fresh.b, a_place = fresh.a, b_place = gone.b;
    if (from.IsEmpty() || to.IsEmpty()) return false;
    if (HaveSameLayout(m_a, from, m_b, to)) return CrossesPageEnd(m_a, from) && CrossesPageEnd(m_b, to);
    // The text went down, over one page end. What was behind it in `a` now stands before it in
    // `b`, such as a footer and the next header, and both stretches must have the same layout.
    if (from.end <= a_place.begin && b_place.end <= to.begin) {
      return PageOf(m_a, a_place.begin) == PageOf(m_a, from.begin) + 1 &&
             PageOf(m_b, b_place.end ? b_place.end - 1 : 0) + 1 == PageOf(m_b, to.begin) &&
             HaveSameLayout(m_a, {from.end, a_place.begin}, m_b, {b_place.end, to.begin});
    }
    // The same in the other direction: the text went up to the page before, and what stood before
    // it now follows.
    if (from.begin >= a_place.end && b_place.begin >= to.end) {
      return PageOf(m_a, a_place.end ? a_place.end - 1 : 0) + 1 == PageOf(m_a, from.begin) &&
             PageOf(m_b, to.begin) + 1 == PageOf(m_b, b_place.begin) &&
             HaveSameLayout(m_a, {a_place.end, from.begin}, m_b, {to.end, b_place.begin});
    }
    return false;
  }

  static bool CrossesPageEnd(const ComparedText& text, Span span) {
    // The unit before the span and the one behind it must stand on consecutive pages. A span at
    // the very beginning or end of the text lacks one of them, and so crosses nothing.
    return span.begin > 0 && span.end < text.GetUnits().size() &&
           PageOf(text, span.begin - 1) + 1 == PageOf(text, span.end);
  }

  static bool HasWholeLines(const ComparedText& text, Span span) {
    // Needs a span that isn't empty, since it looks at `end - 1`; MayHaveMoved has refused the
    // others.
    return text.GetLineSpan(text.FindLine(span.begin)).begin == span.begin &&
           text.GetLineSpan(text.FindLine(span.end - 1)).end == span.end;
  }

  // The letters that stayed, less for those that changed. Short texts are too often alike by chance.
  int GetScore(Span from, Span to) {
    const bool a_is_whole = HasWholeLines(m_a, from), b_is_whole = HasWholeLines(m_b, to);
    // Whole lines count as five units longer. The shorter text needs 10 and the longer 15: two
    // whole lines of 10 units each just pass, two of 9 come to 14 and don't.
    const size_t a_length = from.end - from.begin + 5 * a_is_whole, b_length = to.end - to.begin + 5 * b_is_whole;
    if (std::min(a_length, b_length) < 10 || std::max(a_length, b_length) < 15) return 0;
    // Run meets the same pair again when it searches for the partner, and comparing is costly. The
    // beginnings suffice as a key, as gone texts don't overlap, nor do new ones.
    const auto [known, is_new] = m_scores.try_emplace({from.begin, to.begin});
    if (is_new) {
      int64_t gone = 0, fresh = 0;
      for (const Difference& change : CompareParts(m_a, from, m_b, to, false)) {
        gone += CountLetters(m_a.GetText(change.a));
        fresh += CountLetters(m_b.GetText(change.b));
      }
      const auto kept = static_cast<double>(CountLetters(m_a.GetText(from)) - gone);
      const double share = static_cast<double>(std::max(gone, fresh)) / kept;
      // The loss grows with the cube of the changed share, so small changes hardly count. With 40
      // letters kept and 10 changed, the share is 0.25, the weight 0.9375 and the score 38. From a
      // share of about 0.63 on, nothing is left.
      const double weight = 1 - 4 * share * share * share;
      known->second = kept > 0 && weight > 0 ? static_cast<int>(kept * weight + 0.5) : 0;
    }
    // Must come before the bonus, or whole lines alone would give unlike texts a score.
    if (!known->second) return 0;
    return known->second + (a_is_whole && b_is_whole ? 3 : a_is_whole || b_is_whole ? 2 : 0);
  }

  const ComparedText &m_a, &m_b;
  std::vector<Difference>& m_differences;
  bool m_styles;
  std::map<std::pair<size_t, size_t>, int> m_scores;
};

bool IsLevel(const Quad& quad) noexcept { return std::abs(quad[0].y - quad[1].y) < 0.1; }

// Both stand in one row, or in other columns, or one is wholly above the other.
bool Follows(const Quad& line, const Quad& next) {
  const Rect a = BoxOf(line), b = BoxOf(next);
  const double height = std::min(a.y2 - a.y1, b.y2 - b.y1), width = std::min(a.x2 - a.x1, b.x2 - b.x1);
  // Boxes from 0 to 10 and from 5 to 17 share 5 in height, more than 0.4 of the lower one, and so
  // stand in one row.
  if (std::min(a.y2, b.y2) - std::max(a.y1, b.y1) > 0.4 * height || b.x1 >= a.x2) return true;
  const double overlap = std::min(a.x2, b.x2) - std::max(a.x1, b.x1);
  return overlap <= 0.1 * width && overlap <= 0.5 * height;
}

class ExtraMoveFinder {
public:
  ExtraMoveFinder(const ComparedText& a, const ComparedText& b, const std::vector<Difference>& differences)
      : m_a(a), m_b(b), m_differences(differences) {}

  std::vector<Difference> Run() const {
    std::vector<bool> is_behind_move(m_differences.size());
    for (size_t i = 0; i < m_differences.size(); ++i) {
      size_t last = i;
      // Each later difference is measured against this one, not against its neighbour, and the
      // first that isn't a far neighbour ends the search. `last` becomes the farthest that shares
      // a word; those before it are marked as well, even if they share none.
      for (size_t k = i + 1; k < m_differences.size() && AreFarNeighbours(m_differences[i], m_differences[k]); ++k) {
        if (SharesWord(m_differences[i], m_differences[k]) || SharesWord(m_differences[k], m_differences[i])) last = k;
      }
      std::fill(is_behind_move.begin() + i + 1, is_behind_move.begin() + last + 1, true);
    }
    std::vector<Difference> result;
    for (size_t i = 0; i < m_differences.size(); ++i) {
      const Difference& next = m_differences[i];
      if (is_behind_move[i]) {
        // The first difference is never marked, so there is one before it. The move covers the
        // equal text between the two, on both sides.
        const Difference& before = m_differences[i - 1];
        result.push_back({DiffKind::move, {before.a.end, next.a.begin}, {before.b.end, next.b.begin}});
      }
      result.push_back(next);
    }
    return result;
  }

private:
  bool AreFarNeighbours(const Difference& it, const Difference& next) const {
    constexpr size_t kFar = 300;
    const size_t a = LastOf(it.a), b = LastOf(it.b);
    const ComparedText::Line &a_line = m_a.GetLines()[m_a.FindLine(a)], &b_line = m_b.GetLines()[m_b.FindLine(b)];
    const ComparedText::Line &a_next = m_a.GetLines()[m_a.FindLine(next.a.begin)],
                             &b_next = m_b.GetLines()[m_b.FindLine(next.b.begin)];
    // The page must be the same within each text, but a new line and a distance of more than 300
    // units are needed in only one of them. Differences are in order, so the next one doesn't
    // begin before `a` or `b`, and the subtractions can't wrap.
    return a_line.page == a_next.page && b_line.page == b_next.page && (&a_line != &a_next || &b_line != &b_next) &&
           (next.a.begin - a > kFar || next.b.begin - b > kFar) && IsLevel(a_line.quad) && IsLevel(a_next.quad) &&
           IsLevel(b_line.quad) && IsLevel(b_next.quad) && Follows(a_line.quad, a_next.quad) &&
           Follows(b_line.quad, b_next.quad);
  }

  bool SharesWord(const Difference& gone, const Difference& fresh) const {
    if (!gone.IsGone() || !fresh.IsNew()) return false;
    // Looks only from `a` to `b`, so Run asks a second time with the two exchanged. The words are
    // views into the texts, not copies.
    const std::vector<std::u16string_view> words = GetWords(m_a.GetText(gone.a)),
                                           others = GetWords(m_b.GetText(fresh.b));
    return std::ranges::find_first_of(words, others) != words.end();
  }

  static std::vector<std::u16string_view> GetWords(std::u16string_view text) {
    std::vector<std::u16string_view> words;
    const std::vector<size_t> tokens = SplitTokens(text);
    for (size_t i = 0; i + 1 < tokens.size(); ++i) {
      if (!IsBlank(text[tokens[i]]) && !IsPunctuation(text[tokens[i]]))
        words.push_back(text.substr(tokens[i], tokens[i + 1] - tokens[i]));
    }
    return words;
  }

  const ComparedText &m_a, &m_b;
  const std::vector<Difference>& m_differences;
};

}  // namespace

std::vector<std::vector<Difference>> FindMoves(const ComparedText& a, const ComparedText& b,
                                               std::vector<Difference>& differences, bool styles) {
  if (a.GetUnits().empty() || b.GetUnits().empty()) return {};
  return MoveFinder(a, b, differences, styles).Run();
}

void AddExtraMoves(const ComparedText& a, const ComparedText& b, std::vector<Difference>& differences) {
  if (a.GetUnits().empty() || b.GetUnits().empty()) return;
  // The finder reads the old list by reference while it fills a new one, so the old one may be
  // replaced only when Run is done.
  differences = ExtraMoveFinder(a, b, differences).Run();
}

}  // namespace qox::PDF::Text

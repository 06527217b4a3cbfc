/*
 * Goes through the pieces from front to back and notes, for each place that a line can end at, the
 * cheapest ways there. ChooseLines takes over an unchanged line when it comes to its beginning,
 * and lets LineSearch fill what lies between such lines. Each search begins with the number of
 * lines chosen so far, since the place of a line depends on its number. The search holds the
 * pieces and the room by reference, so they must outlive it.
 */
#include "editor/reflow/LineChoice.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace qox::PDF::Editor {
namespace {

class LineSearch {
public:
  LineSearch(const Pieces& text, const LineRoom& room, const std::vector<bool>& are_unchanged)
      : m_pieces(text.pieces), m_begins(text.begins), m_room(room), m_are_unchanged(are_unchanged) {}

  // From a piece on, with which the line begins, up to an old line that stays, or to the end
  void Run(size_t first, size_t line, std::vector<ChosenLine>& lines) {
    m_first = first;
    m_ways.assign(1, {{0, line, kNone, kNone}});
    std::pair<size_t, size_t> best_place;
    double best_cost = std::numeric_limits<double>::infinity();
    for (size_t at = first; at - first < m_ways.size(); ++at) {
      const size_t old = at > first ? FindOldLine(at) : kNone;
      const bool is_end = at == m_pieces.size();
      for (size_t i = 0; i < m_ways[at - first].size(); ++i) {
        // A copy, as Extend can make m_ways longer and so move what it holds.
        const Way way = m_ways[at - first][i];
        if (is_end || old != kNone) {
          const double cost = way.cost + GetMoveCost(is_end ? m_begins.size() - 1 : old, way.line);
          if (cost < best_cost) best_cost = cost, best_place = {at, i};
        }
        if (!is_end && way.cost < best_cost) Extend(at, i);
      }
      if (IsSettled(at, best_cost)) break;
    }
    AddWay(best_place, lines);
  }

  // The last entry of m_begins is the end of the text, not a line, so the search leaves it out. An
  // old line without pieces begins where the next one does and isn't taken: keeping it would bring
  // ChooseLines no further.
  size_t FindOldLine(size_t piece) const {
    const auto found = std::lower_bound(m_begins.begin(), m_begins.end() - 1, piece);
    const auto line = static_cast<size_t>(found - m_begins.begin());
    return found != m_begins.end() - 1 && *found == piece && found[1] > piece && m_are_unchanged[line] ? line : kNone;
  }

private:
  static constexpr size_t kNone = SIZE_MAX;

  struct Way {
    double cost;
    size_t line;         // the number of the next one
    size_t from, index;  // the way that this one continues
  };

  // All that follows moves when there is a line more or less than before.
  static double GetMoveCost(size_t old, size_t line) {
    constexpr double kMove = 50;
    return kMove * std::abs(static_cast<double>(old) - static_cast<double>(line));
  }

  // Ways that are open can only get worse.
  bool IsSettled(size_t at, double cost) const {
    if (cost == std::numeric_limits<double>::infinity()) return false;
    for (size_t i = at + 1 - m_first; i < m_ways.size(); ++i)
      for (const Way& way : m_ways[i])
        if (way.cost < cost) return false;
    return true;
  }

  // Tries all ends that a line from here can have. The first piece is taken even when it is too
  // wide, so there is a way on from each place.
  void Extend(size_t at, size_t index) {
    const Way way = m_ways[at - m_first][index];
    constexpr double kRounding = 0.01;
    const Stretch place = m_room.get_place(way.line);
    const double width = place.end - place.begin + kRounding;
    PieceWidth taken{.begin = place.begin};
    size_t longest = at;
    double cost = 0;
    for (size_t end = at + 1; end <= m_pieces.size(); ++end) {
      AddPieceWidth(taken, m_pieces[end - 1], end == at + 1, m_room);
      const bool is_end = end == m_pieces.size();
      const bool has_hyphen = !is_end && m_pieces[end].joint == Joint::hyphen;
      const double glyphs = taken.glyphs + (has_hyphen ? m_room.hyphen * m_room.scale : 0);
      const double blanks = taken.blanks * m_room.blank * m_room.scale;
      // The narrowest that the line can become: justified blanks may shrink to their least share,
      // ragged ones keep their width.
      const double least = glyphs + (m_room.is_justified ? m_room.least_blank : 1) * blanks;
      if (least > width && longest > at) {  // a piece that is too long stands alone
        if (!has_hyphen) break;
        continue;  // without a hyphen, what follows may have room
      }
      longest = end;
      cost = GetCost(glyphs, blanks, width, is_end, has_hyphen);
      // Justified lines may end early, if they are filled to more than 60 percent, as that can
      // spare a later line bad blanks. Ragged ones have only the longest end, which is added
      // below.
      if (m_room.is_justified && (is_end || glyphs + blanks > kLeastFilled * width))
        Add(end, {way.cost + cost, way.line + 1, at, index});
    }
    // For a justified line this is often there already, and Add ignores it. It matters when no end
    // filled the line enough.
    Add(longest, {way.cost + cost, way.line + 1, at, index});
  }

  double GetCost(double glyphs, double blanks, double width, bool is_end, bool has_hyphen) const {
    constexpr double kLine = 0.5, kWord = 25, kHyphen = 110, kEmpty = 110, kLeast = 0.01;
    const double rest = width - glyphs - blanks;
    double cost = kLine + (has_hyphen ? kHyphen : 0);
    if (is_end && rest >= 0) return cost;
    const double usual = rest < 0 ? 1 - m_room.least_blank : m_room.most_blank - 1;  // for the blanks to change
    // With a width of 200, glyphs of 170, blanks of 20 and most_blank = 1.5, the rest is 10: 25 *
    // 10 / 20 / 0.5 = 25 for the blanks, 5.5 for the empty room and 0.5 for the line make 31.
    // kLeast avoids a division by zero when blanks may not change.
    if (blanks > 0) cost += kWord * std::abs(rest) / blanks / std::max(usual, kLeast);
    return cost + (rest > 0 ? kEmpty * rest / width : 0);
  }

  // Ways to a place come only from places before it, and Run goes forward. So a way is replaced
  // only before others continue it, and their indexes stay right.
  void Add(size_t end, const Way& way) {
    constexpr size_t kMostWays = 3;  // to one place, with different numbers of lines
    constexpr double kBetter = 0.1;  // of equal ones, the first
    if (m_ways.size() <= end - m_first) m_ways.resize(end - m_first + 1);
    std::vector<Way>& ways = m_ways[end - m_first];
    const auto same = std::ranges::find(ways, way.line, &Way::line);
    if (same == ways.end() && ways.size() < kMostWays)
      ways.push_back(way);
    else if (same != ways.end() && way.cost < same->cost - kBetter)
      *same = way;
  }

  void AddWay(std::pair<size_t, size_t> place, std::vector<ChosenLine>& lines) const {
    const size_t before = lines.size();
    while (place.first != m_first) {
      const Way& way = m_ways[place.first - m_first][place.second];
      lines.push_back({way.from, place.first});
      place = {way.from, way.index};
    }
    // The way is followed from its end to its beginning. Only its own lines are turned round, not
    // those that were chosen before.
    std::reverse(lines.begin() + static_cast<ptrdiff_t>(before), lines.end());
  }

  static constexpr double kLeastFilled = 0.6;  // of a justified line

  const std::vector<Piece>& m_pieces;
  const std::vector<size_t>& m_begins;
  const LineRoom& m_room;
  const std::vector<bool>& m_are_unchanged;
  size_t m_first = 0;
  std::vector<std::vector<Way>> m_ways;  // by the pieces that they lead to
};

}  // namespace

// Adds one piece to the width of a line, in the order of the text. The blank in front of the first
// piece doesn't count, unless it is a tab that aligns text.
void AddPieceWidth(PieceWidth& width, const Piece& piece, bool begins_line, const LineRoom& room) {
  const double own = (piece.width + piece.codes * room.tracking) * room.scale;
  if (piece.blank->IsTab() && (!begins_line || piece.blank->AlignsText())) {
    const double least = begins_line ? 0 : width.glyphs + (width.blanks * room.blank + piece.least_gap) * room.scale;
    const double stop = piece.blank->GetStop() - width.begin;
    // With a stop at 300, a piece 40 wide and a share of 1, the text ends at 300. If what is
    // before it, with the least gap, takes more than 260, the text is pushed on instead.
    const double behind = own * (1 - GetShareBeforeStop(piece.blank->gap, piece.letters));
    width.glyphs = std::max(stop + behind, least + own);
    // Blanks in front of a tab can't stretch the line, so they are no longer counted on their own.
    width.blanks = 0;
    return;
  }
  width.glyphs += own;
  if (begins_line) return;
  if (piece.blank->gap == Gap::fixed)
    width.glyphs += piece.blank->advance * room.scale;
  else if (piece.joint == Joint::blank)
    ++width.blanks;
  if (piece.joint == Joint::old_hyphen) width.glyphs -= piece.old_hyphen * room.scale;
}

std::vector<ChosenLine> ChooseLines(const Pieces& text, const LineRoom& room, const std::vector<bool>& are_unchanged) {
  std::vector<ChosenLine> lines;
  LineSearch search(text, room, are_unchanged);
  for (size_t at = 0; at < text.pieces.size();) {
    // Both branches add at least one line that isn't empty, so the loop comes to an end. A text
    // without pieces gives no lines.
    const size_t old = search.FindOldLine(at);
    if (old != SIZE_MAX)
      lines.push_back({at, text.begins[old + 1], old});
    else
      search.Run(at, lines.size(), lines);
    at = lines.back().end;
  }
  return lines;
}

}  // namespace qox::PDF::Editor

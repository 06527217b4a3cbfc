#include "tools/compare/GapPlace.h"

#include <algorithm>

namespace qox::PDF {
namespace {

using Text::ComparedText;
using Text::Span;

// How many units of the part belong together with what stands before it, and with what stands behind it.
struct Ties {
  size_t before = 0, behind = 0;
};

Ties CountTies(const ComparedText& text, Span part, uint32_t ComparedText::Line::*group) {
  const std::vector<ComparedText::Line>& lines = text.GetLines();
  Ties ties;
  if (part.begin > 0) {
    const uint32_t number = lines[text.FindLine(part.begin - 1)].*group;
    const auto last = std::ranges::upper_bound(lines, number, {}, group);
    ties.before = std::max(std::min(part.end, last[-1].end), part.begin) - part.begin;
  }
  if (part.end < text.GetUnits().size()) {
    const uint32_t number = lines[text.FindLine(part.end)].*group;
    const size_t first = std::ranges::lower_bound(lines, number, {}, group) - lines.begin();
    ties.behind = part.end - std::min(std::max(part.begin, text.GetLineSpan(first).begin), part.end);
  }
  return ties;
}

double Distance(Point a, Point b) { return Length(b - a); }

// Whether the part belongs to what stands before it. Where that isn't clear, the nearer neighbour counts.
bool BelongsToTextBefore(const ComparedText& text, Span part) {
  const auto is_more = [](size_t a, size_t b) { return a > std::max(b * 110 / 100, b + 1); };
  const Ties paragraph = CountTies(text, part, &ComparedText::Line::paragraph);
  if (is_more(paragraph.behind, paragraph.before)) return false;
  if (is_more(paragraph.before, paragraph.behind)) return true;
  if (part.begin == 0) return false;
  if (part.end >= text.GetUnits().size()) return true;
  const Ties page = CountTies(text, part, &ComparedText::Line::page);
  if (is_more(page.behind, page.before)) return false;
  if (is_more(page.before, page.behind)) return true;
  const auto gap_behind = [&text](size_t unit) {
    const Quad quad = text.GetQuad(unit), next = text.GetQuad(unit + 1);
    return std::min(Distance(quad[1], next[0]), Distance(quad[1], next[3]));
  };
  return gap_behind(part.end - 1) > gap_behind(part.begin - 1);
}

// Two units wide, at the end or the beginning of a letter: on its edge, or beside it when the next one is far.
Quad MakeBar(const Quad& letter, bool at_end, const Quad& neighbour) {
  constexpr double kNear = 1.5;
  const size_t bottom = at_end ? 1 : 0, top = at_end ? 2 : 3;
  const double width = Distance(letter[0], letter[1]);
  const Point line = width > 0 ? (letter[1] - letter[0]) * ((at_end ? 1 : -1) / width) : Point{at_end ? 1.0 : -1.0, 0};
  const bool is_near = Distance(letter[bottom], neighbour[at_end ? 0 : 1]) <= kNear;
  const Point from = line * (is_near ? -std::min(1.0, width / 2) : 0.5), to = line * (is_near ? 1 : 2.5);
  const Quad bar{letter[bottom] + from, letter[bottom] + to, letter[top] + to, letter[top] + from};
  return at_end ? bar : Quad{bar[1], bar[0], bar[3], bar[2]};
}

// Along a line, below or above it
Quad MakeBar(const Quad& line, bool is_below) {
  const size_t edge = is_below ? 0 : 3, other = is_below ? 3 : 0;
  const double height = Distance(line[0], line[3]);
  const Point away = height > 0 ? (line[edge] - line[other]) * (1 / height) : Point{0, is_below ? -1.0 : 1.0};
  const Point left = line[edge], right = line[is_below ? 1 : 2];
  const Point near = away * 0.25, far = away * 1.75;
  return is_below ? Quad{left + far, right + far, right + near, left + near}
                  : Quad{left + near, right + near, right + far, left + far};
}

}  // namespace

std::optional<GapPlace> FindGapPlace(const ComparedText& text, Span part, const ComparedText& other, size_t unit,
                                     bool is_whole_lines) {
  if (text.GetUnits().empty() || other.GetUnits().empty()) return {};
  const size_t last = other.GetUnits().size() - 1;
  const bool is_behind = BelongsToTextBefore(text, part) && unit > 0;  // the letter or line before the gap
  const size_t letter = std::min(is_behind ? unit - 1 : unit, last);
  const ComparedText::Line& line = other.GetLines()[other.FindLine(letter)];
  if (is_whole_lines) return GapPlace{line.page, MakeBar(line.quad, is_behind)};
  const size_t neighbour = std::min(is_behind || unit == 0 ? unit : unit - 1, last);
  return GapPlace{line.page, MakeBar(other.GetQuad(letter), is_behind, other.GetQuad(neighbour))};
}

}  // namespace qox::PDF

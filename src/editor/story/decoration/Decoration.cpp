/*
 * Finds the straight lines and bars of a page that underline or strike out given letters, and
 * tells where such a line has to be drawn. The constructor collects the candidates, sorts them by
 * their lower edges and joins those that touch. Find then turns a line of letters so that it runs
 * along x, tries three places around it one after the other, and hands each candidate there to the
 * Adopter, which picks its letters. GetDecorationLine goes the other way in the same turned space,
 * from offset and thickness back to points on the page.
 */
#include "editor/story/decoration/Decoration.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <unordered_map>

#include "base/core/Exception.h"

namespace qox::PDF::Editor {
namespace {

constexpr size_t kMostPainted = 10000;  // maps have more: nothing there underlines text
constexpr double kLoose = 0.5;          // how far a line may leave the place where it is looked for
// At size 10 a line is 0.493 thick, and its middle lies 0.757 below the baseline or 3.33 above it.
constexpr double kThickness = 0.0493, kUnderline = -0.0757, kStrikeThrough = 1 / 3.0;  // for size 1

// Colours of different spaces count as different even if they look the same, such as black in grey
// and in RGB. Patterns match nothing, not even themselves.
bool IsSameColor(const GState& a, bool a_fill, const GState& b, bool b_fill) {
  const ColorSpace &space = a_fill ? a.GetFillColorSpace() : a.GetStrokeColorSpace(),
                   &other = b_fill ? b.GetFillColorSpace() : b.GetStrokeColorSpace();
  if (space.GetType() != other.GetType() || space.GetType() == ColorSpace::e_pattern) return false;
  const ColorPt &color = a_fill ? a.GetFillColor() : a.GetStrokeColor(),
                &second = b_fill ? b.GetFillColor() : b.GetStrokeColor();
  constexpr double kTolerance = 0.0005;
  for (int i = 0; i < space.GetComponentNum(); ++i)
    if (std::fabs(color[i] - second[i]) >= kTolerance) return false;
  return true;
}

// One colour, no curves, and no more corners than a bar has
bool IsRule(const PageItem& path) {
  // Enough for a move, four lines and a close. A rectangle is a single code.
  constexpr size_t kMostCodes = 6;
  if (path.kind != ItemKind::path || path.is_removed || path.is_hidden || path.codes.size() > kMostCodes) return false;
  if (!path.IsFilled() && !path.IsStroked()) return false;
  if (path.IsFilled() && path.IsStroked() && !IsSameColor(*path.state, true, *path.state, false)) return false;
  return std::ranges::none_of(path.codes, [](uint8_t code) { return code == e_cubicto || code == e_conicto; });
}

// The corners on the page, in the order of the path. This relies on IsRule having turned curves
// away: each code but a rectangle or a close is taken to have one point.
std::vector<Point> GetPoints(const PageItem& path) {
  const Matrix2D to_page = path.GetOuterMove() * path.move * path.state->GetCTM();
  std::vector<Point> points;
  const double* p = path.points.data();
  for (const uint8_t code : path.codes) {
    if (code == e_rect)
      for (const Point& corner : ToQuad({p[0], p[1], p[0] + p[2], p[1] + p[3]}, to_page)) points.push_back(corner);
    else if (code != e_closepath)
      points.push_back({p[0], p[1]}), to_page.Mult(&points.back().x, &points.back().y);
    p += GetPointNumbers(code);
  }
  return points;
}

// A space in which the text runs along x, from the origin
Matrix2D GetFrame(std::span<const LetterPlace> letters) {
  // The direction goes from the first letter's begin to the last one's end, so there must be a
  // letter. The move to the origin is applied before the turn.
  const Point begin = letters.front().begin, end = letters.back().end;
  const double angle = std::atan2(end.y - begin.y, end.x - begin.x);
  return Matrix2D::RotationMatrix(angle) * Matrix2D(1, 0, 0, 1, -begin.x, -begin.y);
}

Point Map(const Matrix2D& matrix, Point p) {
  matrix.Mult(&p.x, &p.y);
  return p;
}

Rect GetBox(std::span<const Point> points, const Matrix2D& matrix) {
  std::optional<Rect> box;
  for (const Point& point : points) {
    const Point p = Map(matrix, point);
    Extend(box, {p.x, p.y, p.x, p.y});
  }
  return box.value_or(Rect());
}

// Needs at least one letter, or it divides by zero.
double GetMeanSize(std::span<const LetterPlace> letters) {
  double sum = 0;
  for (const LetterPlace& letter : letters) sum += letter.size;
  return sum / static_cast<double>(letters.size());
}

}  // namespace

double GetUsualOffset(DecorationKind kind, double size) {
  return size * (kind == DecorationKind::underline ? kUnderline : kStrikeThrough);
}
double GetUsualThickness(double size) { return size * kThickness; }

DecorationLine GetDecorationLine(const Decoration& decoration, DecorationKind kind,
                                 std::span<const LetterPlace> letters) {
  QOX_REQUIRE(!letters.empty(), "There are no letters to decorate");
  const double size = GetMeanSize(letters);
  // What the decoration leaves open follows the size of these letters. For ten letters of size 10
  // from (100, 100) to (160, 100), a plain underline goes from (100, 99.243) to (160, 99.243);
  // with 2 before, it begins at x 98.
  const double y = decoration.offset.value_or(GetUsualOffset(kind, size));
  const Matrix2D frame = GetFrame(letters), to_page = frame.Inverse();
  const double end = Map(frame, letters.back().end).x;
  return {Map(to_page, {-decoration.before, y}), Map(to_page, {end + decoration.behind, y}),
          decoration.thickness.value_or(GetUsualThickness(size))};
}

// Finds the rules that touch each other: corners that are less than a point apart, found by the squares they lie in.
class DecorationFinder::Joiner {
public:
  // Each rule starts as a whole of its own, and touching ones are then linked into trees. The last
  // loop makes each rule name the root of its tree directly, which is what the finder groups them
  // by.
  explicit Joiner(std::vector<Rule>& rules) : m_rules(rules) {
    for (uint32_t i = 0; i < rules.size(); ++i) rules[i].whole = i;
    for (uint32_t i = 0; i < rules.size(); ++i)
      for (const Point& point : rules[i].points) Add(i, point);
    for (uint32_t i = 0; i < rules.size(); ++i) rules[i].whole = FindWhole(i);
  }

private:
  struct Corner {
    Point point;
    uint32_t rule;
  };

  // Distant squares may share a number, so Add still compares the points themselves.
  static int64_t GetSquare(int64_t x, int64_t y) { return x * 1000003 + y; }

  void Add(uint32_t rule, const Point& point) {
    constexpr double kFarthest = 1e9;
    // Put as a negation so that NaN is turned away too. Larger values could not be cast to
    // integers safely.
    if (!(std::fabs(point.x) < kFarthest && std::fabs(point.y) < kFarthest)) return;
    const auto x = static_cast<int64_t>(std::floor(point.x)), y = static_cast<int64_t>(std::floor(point.y));
    // Points up to 1 apart may lie in neighbouring squares, such as x 4.9 and 5.1 in squares 4 and
    // 5, so all nine are searched.
    for (int64_t near_x = x - 1; near_x <= x + 1; ++near_x)
      for (int64_t near_y = y - 1; near_y <= y + 1; ++near_y) {
        const auto square = m_corners.find(GetSquare(near_x, near_y));
        if (square == m_corners.end()) continue;
        for (const Corner& corner : square->second)
          if (std::fabs(corner.point.x - point.x) <= 1 && std::fabs(corner.point.y - point.y) <= 1 &&
              LooksLike(m_rules[corner.rule], m_rules[rule]))
            m_rules[FindWhole(rule)].whole = FindWhole(corner.rule);
      }
    std::vector<Corner>& corners = m_corners[GetSquare(x, y)];
    constexpr size_t kMostCorners = 16;  // more say nothing new
    if (corners.size() < kMostCorners) corners.push_back({point, rule});
  }

  // Touching is not enough: two bars that meet but differ in colour stay apart, and each can
  // underline its own letters.
  static bool LooksLike(const Rule& a, const Rule& b) {
    const bool a_fill = a.path->IsFilled(), b_fill = b.path->IsFilled();
    return a_fill == b_fill && std::fabs(a.thickness - b.thickness) <= 1 &&
           IsSameColor(*a.path->state, a_fill, *b.path->state, b_fill);
  }

  // Follows the links to the root, and shortens the way for later calls by letting each visited
  // rule skip one step.
  uint32_t FindWhole(uint32_t rule) {
    while (m_rules[rule].whole != rule) rule = m_rules[rule].whole = m_rules[m_rules[rule].whole].whole;
    return rule;
  }

  std::vector<Rule>& m_rules;
  std::unordered_map<int64_t, std::vector<Corner>> m_corners;
};

DecorationFinder::DecorationFinder(const PageItems& page) {
  size_t painted = 0;
  for (const PageItem* item : page.order) painted += item->IsFilled() || item->IsStroked();
  // Without rules, Find returns nothing for any letters.
  if (painted > kMostPainted) return;
  for (const PageItem* item : page.order) {
    if (!IsRule(*item)) continue;
    std::vector<Point> points = GetPoints(*item);
    const Rect box = GetBox(points, {});
    const double width = std::sqrt(std::fabs(item->state->GetCTM().m_a * item->state->GetCTM().m_d -
                                             item->state->GetCTM().m_b * item->state->GetCTM().m_c)) *
                         item->state->GetLineWidth();
    const auto distance = [&](size_t a, size_t b) {
      return std::hypot(points[a].x - points[b].x, points[a].y - points[b].y);
    };
    // A bar is as thick as the shorter of two sides that meet: 0.5 for one of 60 by 0.5.
    const bool is_bar = item->IsFilled() && points.size() >= 4;
    const double thickness = is_bar ? std::min(distance(0, 1), distance(1, 2)) : width;
    m_rules.push_back({item, std::move(points), box, thickness, 0});
  }
  // This has to come before the joining, as wholes refer to rules by their index. Find also
  // searches by this order.
  std::ranges::sort(m_rules, {}, [](const Rule& rule) { return rule.box.y1; });
  Joiner{m_rules};
  m_wholes.resize(m_rules.size());
  for (uint32_t i = 0; i < m_rules.size(); ++i) m_wholes[m_rules[i].whole].push_back(i);
}

// Assigns rules to letters during one call of Find. The marks of used letters last through all
// places, so a rule found earlier keeps its letters. The frame is only referenced and must outlive
// this.
class DecorationFinder::Adopter {
public:
  Adopter(std::span<const LetterPlace> letters, const Matrix2D& frame)
      : m_letters(letters), m_frame(frame), m_used(letters.size()) {}

  // Nothing when the rule belongs to no letters, or to some that have one already.
  std::optional<Found> Adopt(const Rule& rule, DecorationKind kind, bool is_wide) {
    constexpr double kNearest = 2, kFarthest = 5;
    const Rect box = GetBox(rule.points, m_frame);
    Found found{rule.path, kind, m_letters.size(), 0, {}};
    for (size_t i = 0; i < m_letters.size(); ++i) {
      const double begin = Map(m_frame, m_letters[i].begin).x, end = Map(m_frame, m_letters[i].end).x;
      // Skips letters that begin 2 or more before the rule, or whose middle lies at its end or
      // beyond. With letters 6 wide, a rule from 12 to 30 gets the letters 2 to 4, which begin at
      // 12, 18 and 24.
      if (begin + kNearest <= box.x1 || (begin + end) / 2 >= box.x2) continue;
      if (found.end == 0) {
        if (!is_wide && std::fabs(begin - box.x1) > kFarthest) return {};
        found.begin = i;
        found.decoration.before = begin - box.x1;
      }
      if (begin + kNearest > box.x2) break;
      // One letter that is taken already makes the whole rule fail, instead of splitting it.
      if (m_used[i]) return {};
      found.end = i + 1;
      // Negative when the rule ends within its last letter: -2 for a letter that ends at 30 and a
      // rule that ends at 28.
      found.decoration.behind = box.x2 - end;
    }
    if (found.begin >= found.end) return {};
    return Measure(found, rule, box, is_wide) ? std::optional(found) : std::nullopt;
  }

private:
  bool Measure(Found& found, const Rule& rule, const Rect& box, bool is_wide) {
    constexpr double kSame = 0.1, kTallest = 0.8;
    const std::span<const LetterPlace> letters = m_letters.subspan(found.begin, found.end - found.begin);
    const double size = GetMeanSize(letters), offset = (box.y1 + box.y2) / 2;
    // Behind the letters, only a bar at least as thick as their size counts, so thin lines are not
    // taken there.
    if (is_wide && rule.thickness < size) return false;
    if (found.kind == DecorationKind::strike_through && rule.thickness > kTallest * size) return false;
    // Small differences are dropped, so that the line keeps following the size of its letters. At
    // size 10 a bar with its middle 0.85 below the baseline is 0.093 off the usual 0.757, and gets
    // no offset of its own.
    if (std::fabs(offset - GetUsualOffset(found.kind, size)) >= kSame) found.decoration.offset = offset;
    if (std::fabs(rule.thickness - GetUsualThickness(size)) >= kSame) found.decoration.thickness = rule.thickness;
    if (!IsSameColor(*rule.path->state, rule.path->IsFilled(), *letters.front().state, true))
      found.decoration.colored = rule.path;
    // Letters are marked only once the rule has passed the checks above; a refused one leaves them
    // free for others.
    std::fill(m_used.begin() + static_cast<ptrdiff_t>(found.begin), m_used.begin() + static_cast<ptrdiff_t>(found.end),
              true);
    return true;
  }

  std::span<const LetterPlace> m_letters;
  const Matrix2D& m_frame;
  std::vector<bool> m_used;
};

std::vector<DecorationFinder::Found> DecorationFinder::Find(std::span<const LetterPlace> letters) const {
  std::vector<Found> found;
  if (letters.empty() || m_rules.empty()) return found;
  const Matrix2D frame = GetFrame(letters);
  const double size = GetMeanSize(letters), width = Map(frame, letters.back().end).x;
  // Short lines get less room at their sides: at size 10 a width of 60 gives 6, while 300 gives
  // 10.
  const double margin = width > 10 * size ? size : std::max(4.0, width / 10);
  // The order decides: thin underlines first, then lines through the letters, and bars behind them
  // last. At size 10 the bands reach from -5 to 0, from 0 to 6.67 and from -6.67 to 12.5.
  const struct {
    Rect band;
    DecorationKind kind;
    bool is_wide;  // for bars that lie behind the letters
  } kPlaces[] = {{{-2, -size / 2, width + size / 3, 0}, DecorationKind::underline, false},
                 {{-2, 0, width + size / 3, size * 2 / 3}, DecorationKind::strike_through, false},
                 {{-margin, -size * 2 / 3, width + margin, size * 1.25}, DecorationKind::underline, true}};
  Adopter adopter(letters, frame);
  for (const auto& place : kPlaces) {
    Rect band = place.band;
    band.Inflate(kLoose, kLoose);
    const auto is_inside = [&](uint32_t rule) { return band.ContainsRect(GetBox(m_rules[rule].points, frame)); };
    // For turned text this box is larger than the band. It only narrows the search; the exact test
    // is made in the frame.
    const Rect on_page = BoxOf(ToQuad(band, frame.Inverse()));
    auto rule = std::ranges::lower_bound(m_rules, on_page.y1, {}, [](const Rule& r) { return r.box.y1; });
    for (; rule != m_rules.end() && rule->box.y1 <= on_page.y2; ++rule) {
      if (rule->box.x1 < on_page.x1 || rule->box.x2 > on_page.x2) continue;
      if (std::ranges::any_of(found, [&](const Found& known) { return known.path == rule->path; })) continue;
      // One part outside rules out the rest: the line under a word is not taken when it joins the
      // upright side of a table.
      if (!std::ranges::all_of(m_wholes[rule->whole], is_inside)) continue;
      if (std::optional<Found> adopted = adopter.Adopt(*rule, place.kind, place.is_wide))
        found.push_back(std::move(*adopted));
    }
  }
  // The places were searched one by one, so the results are not yet in the order of the letters.
  std::ranges::sort(found, {}, &Found::begin);
  return found;
}

}  // namespace qox::PDF::Editor

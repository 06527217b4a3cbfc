/*
 * Turns brackets, root signs, braces, arrows and wide accents into paths that fit a given place.
 * Tables tie each bracket or cover to its form; a sign that they lack gets size 0 and a shape
 * without a path, so a caller can ask for the size first and keep the letter. A Pen draws these
 * signs in parts of the place, so that one description serves small and tall signs alike, while
 * ems keep lines and arrow heads the same however far the sign grows. The root sign goes without a
 * Pen: it is a filled outline, reckoned from the corners of what stands under it.
 */
#include "layout/paginate/formulas/GrowingSigns.h"

#include "base/core/Rounding.h"

namespace qox::Layout {
namespace {

// Draws in parts of the place's width and height, with distances in ems added.
class Pen {
public:
  // Keeps a reference to `size`, which must therefore outlive the pen.
  explicit Pen(const SignSize& size, double thickness = 0.07) : m_size(size), m_shape(MakeLines(size, thickness)) {}

  // Mirror and Turn only set flags that At reads. They may come in either order, but before the
  // first point, as points already in the shape stay where they are.
  Pen& Mirror() {
    m_is_mirrored = true;
    return *this;
  }
  Pen& Turn() {  // across and down change places
    m_is_turned = true;
    return *this;
  }
  Pen& Move(double x, double y, double ems_x = 0, double ems_y = 0) {
    m_shape->MoveTo(At(x, y, ems_x, ems_y));
    return *this;
  }
  Pen& Line(double x, double y, double ems_x = 0, double ems_y = 0) {
    m_shape->LineTo(At(x, y, ems_x, ems_y));
    return *this;
  }
  Pen& Curve(double x1, double y1, double x2, double y2, double x, double y) {
    m_shape->CurveTo(At(x1, y1, 0, 0), At(x2, y2, 0, 0), At(x, y, 0, 0));
    return *this;
  }
  // The pen has no shape after this, so nothing more may be drawn with it.
  std::shared_ptr<Shape> Take() { return std::move(m_shape); }

private:
  Vec At(double x, double y, double ems_x, double ems_y) const {
    // The swap has to come before the scaling, so that parts of the sign's own width are taken
    // from the height of the place. The tip of a brace at (0.1, 0.5) then lies halfway across and
    // 0.1 of the height down.
    if (m_is_turned) {
      std::swap(x, y);
      std::swap(ems_x, ems_y);
    }
    // Mirroring flips the sign's own x, which leads down the page once the sign is turned. The tip
    // of a brace below thus lies at 0.9 of the height instead of 0.1.
    const bool flips_across = m_is_mirrored && !m_is_turned, flips_down = m_is_mirrored && m_is_turned;
    // With a width of 250, a height of 2000 and an em of 1000, the point (1, 0) with 0.035 ems
    // down becomes (250, 35).
    const double across = x * m_size.width + ems_x * m_size.em, down = y * m_size.height + ems_y * m_size.em;
    return {RoundEven(flips_across ? m_size.width - across : across),
            RoundEven(flips_down ? m_size.height - down : down)};
  }

  const SignSize& m_size;
  std::shared_ptr<Shape> m_shape;
  bool m_is_mirrored = false, m_is_turned = false;
};

enum class BracketForm : uint8_t { square, ceiling, floor, round, curly, angle, white, line, lines };

struct Bracket {
  StringRef sign;
  BracketForm form;
  double width;
  bool closes = false;
};
// Opening and closing signs share a form, and `closes` mirrors it. Upright lines look the same
// from both sides and need no such mark.
constexpr Bracket kBrackets[] = {
    {"(", BracketForm::round, 0.35},        {")", BracketForm::round, 0.35, true},
    {"[", BracketForm::square, 0.25},       {"]", BracketForm::square, 0.25, true},
    {"{", BracketForm::curly, 0.35},        {"}", BracketForm::curly, 0.35, true},
    {"\u2308", BracketForm::ceiling, 0.25}, {"\u2309", BracketForm::ceiling, 0.25, true},
    {"\u230A", BracketForm::floor, 0.25},   {"\u230B", BracketForm::floor, 0.25, true},
    {"\u27E8", BracketForm::angle, 0.3},    {"\u27E9", BracketForm::angle, 0.3, true},
    {"\u27E6", BracketForm::white, 0.4},    {"\u27E7", BracketForm::white, 0.4, true},
    {"|", BracketForm::line, 0.25},         {"\u2223", BracketForm::line, 0.25},
    {"\u2016", BracketForm::lines, 0.4},    {"\u2225", BracketForm::lines, 0.4},
};

// The result points into the table, so it stays valid; null means that the sign is no bracket that
// grows.
const Bracket* FindBracket(StringRef sign) {
  for (const Bracket& bracket : kBrackets)
    if (bracket.sign == sign) return &bracket;
  return nullptr;
}

// The tip is at the left, in the middle of the height.
void DrawBrace(Pen& pen) { pen.Move(0.9, 0).Curve(0.2, 0, 0.85, 0.47, 0.1, 0.5).Curve(0.85, 0.53, 0.2, 1, 0.9, 1); }

enum class End : uint8_t { none, head, bar, hook };
struct Arrow {
  StringRef sign;
  End left, right;
  bool is_double = false;
};
// Left and right are those of the page: U+21A9 has its head at the left and its hook at the right.
constexpr Arrow kArrows[] = {{"\u2190", End::head, End::none},       {"\u2192", End::none, End::head},
                             {"\u2194", End::head, End::head},       {"\u20D6", End::head, End::none},
                             {"\u20D7", End::none, End::head},       {"\u20E1", End::head, End::head},
                             {"\u21A4", End::head, End::bar},        {"\u21A6", End::bar, End::head},
                             {"\u21A9", End::head, End::hook},       {"\u21AA", End::hook, End::head},
                             {"\u21D0", End::head, End::none, true}, {"\u21D2", End::none, End::head, true},
                             {"\u21D4", End::head, End::head, true}};

// `side` leads away from the end: 1 at the left, -1 at the right.
void DrawEnd(Pen& pen, End end, double x, double side) {
  constexpr double kLength = 0.2, kSpread = 0.14;
  // With an em of 1000, the head at the left goes from (200, -140) to its tip at (0, 0) and on to
  // (200, 140), seen from the middle of the edge.
  if (end == End::head) pen.Move(x, 0.5, side * kLength, -kSpread).Line(x, 0.5).Line(x, 0.5, side * kLength, kSpread);
  if (end == End::bar) pen.Move(x, 0.5, 0, -kSpread).Line(x, 0.5, 0, kSpread);
  // The hook leads the other way than a head, hence the minus: it reaches 0.1 em out of the place.
  if (end == End::hook) pen.Move(x, 0.5).Line(x, 0.5, -side * 0.1, -0.07).Line(x, 0.5, 0, -kSpread);
}

void DrawArrow(Pen& pen, const Arrow& arrow) {
  const double apart = arrow.is_double ? 0.06 : 0;
  // Double lines stop short of a head, or they would stick out past its slanted strokes. At 0.08
  // ems from the tip these have spread by 0.08 * 0.14 / 0.2 = 0.056, about the 0.06 between each
  // line and the middle.
  const auto short_of = [&](End end) { return arrow.is_double && end == End::head ? 0.08 : 0.0; };
  for (const double y : {-apart, apart}) {
    pen.Move(0, 0.5, short_of(arrow.left), y).Line(1, 0.5, -short_of(arrow.right), y);
    // A single arrow has both lines at the same height, so the second would only cover the first.
    if (!arrow.is_double) break;
  }
  DrawEnd(pen, arrow.left, 0, 1);
  DrawEnd(pen, arrow.right, 1, -1);
}

void DrawBraceAbove(Pen& pen) { DrawBrace(pen.Turn()); }
void DrawBraceBelow(Pen& pen) { DrawBrace(pen.Mirror().Turn()); }
void DrawHat(Pen& pen) { pen.Move(0, 1).Line(0.5, 0.2).Line(1, 1); }
void DrawTilde(Pen& pen) { pen.Move(0, 0.9).Curve(0.3, -0.3, 0.7, 1.5, 1, 0.3); }
void DrawBar(Pen& pen) { pen.Move(0, 0.5).Line(1, 0.5); }

struct Cover {
  StringRef sign;
  // Gets a pen without any points yet, so that the braces can still turn and mirror it.
  void (*draw)(Pen&);
  double height;
};
constexpr Cover kCovers[] = {{"\u23DE", DrawBraceAbove, 0.3}, {"\u23DF", DrawBraceBelow, 0.3}, {"\u0302", DrawHat, 0.2},
                             {"\u0303", DrawTilde, 0.18},     {"\u0304", DrawBar, 0.1},        {"\u0305", DrawBar, 0.1},
                             {"\u203E", DrawBar, 0.1}};

}  // namespace

std::shared_ptr<Shape> MakeLines(const SignSize& size, double thickness) {
  auto shape = std::make_shared<Shape>();
  shape->stroke = size.color;
  // At least 1, so that the line does not vanish in tiny signs: an em of 5 gives 0.35, which
  // rounds to 0.
  shape->width = std::max(RoundEven(thickness * size.em), 1);
  return shape;
}

double GetBracketWidth(StringRef sign) {
  const Bracket* bracket = FindBracket(sign);
  return bracket ? bracket->width : 0;
}

std::shared_ptr<Shape> DrawBracket(StringRef sign, const SignSize& size) {
  const Bracket* bracket = FindBracket(sign);
  if (!bracket) return MakeLines(size);
  Pen pen(size, bracket->form == BracketForm::white ? 0.06 : 0.07);
  if (bracket->closes) pen.Mirror();
  // Lines along the upper and lower edge are moved inwards by this, so that their thickness stays
  // within the height. At an em of 1000, a line of 70 with its middle at 35 covers 0 to 70.
  constexpr double kHalf = 0.035;  // of a line
  switch (bracket->form) {
    case BracketForm::square:
      pen.Move(1, 0, 0, kHalf).Line(0.2, 0, 0, kHalf).Line(0.2, 1, 0, -kHalf).Line(1, 1, 0, -kHalf);
      break;
    case BracketForm::ceiling:
      pen.Move(1, 0, 0, kHalf).Line(0.2, 0, 0, kHalf).Line(0.2, 1);
      break;
    case BracketForm::floor:
      pen.Move(0.2, 0).Line(0.2, 1, 0, -kHalf).Line(1, 1, 0, -kHalf);
      break;
    case BracketForm::round:
      // The control points lie outside of the place, but the curve does not: its middle is at (0.9
      // - 0.3 - 0.3 + 0.9) / 8 = 0.15 of the width.
      pen.Move(0.9, 0).Curve(-0.1, 0.25, -0.1, 0.75, 0.9, 1);
      break;
    case BracketForm::curly:
      DrawBrace(pen);
      break;
    case BracketForm::angle:
      pen.Move(0.9, 0).Line(0.1, 0.5).Line(0.9, 1);
      break;
    case BracketForm::white:
      pen.Move(1, 0, 0, kHalf).Line(0.2, 0, 0, kHalf).Line(0.2, 1, 0, -kHalf).Line(1, 1, 0, -kHalf);
      pen.Move(0.6, 0, 0, kHalf).Line(0.6, 1, 0, -kHalf);
      break;
    case BracketForm::line:
      pen.Move(0.5, 0).Line(0.5, 1);
      break;
    case BracketForm::lines:
      pen.Move(0.25, 0).Line(0.25, 1).Move(0.75, 0).Line(0.75, 1);
      break;
  }
  return pen.Take();
}

//           ______________
//     /\   /              the bar, as long as what stands under it
//    /  \ /
//        V
std::shared_ptr<Shape> DrawRootSign(const SignSize& size) {
  // The leftmost point lies at kFoot + 2 * kSlope + 2 * kTick = 0.05 + 0.4 + 0.16 = 0.61 ems,
  // which is kRootWidth. They have to change together.
  constexpr double kThick = 0.07, kTick = 0.08, kFoot = 0.05, kSlope = 0.2, kEdge = 0.04, kFall = 0.4;
  auto shape = std::make_shared<Shape>();
  shape->fill = size.color;
  // `x` and `y` are ems from a corner of the content, which the flags choose. So the bar and the
  // long stroke follow the content, while the tick keeps its size.
  const auto add = [&](double x, double y, bool from_right, bool from_bottom) {
    const Vec place{(from_right ? size.width : 0) + RoundEven(x * size.em),
                    (from_bottom ? size.height : 0) + RoundEven(y * size.em)};
    shape->points.empty() ? shape->MoveTo(place) : shape->LineTo(place);
  };
  // The outline follows the top of the bar to the left, goes down the long stroke, around the tick
  // and up again to the corner of the content. Close adds the lower edge of the bar.
  add(0, 0, true, false);
  add(0, -kThick, true, false);
  add(-kFoot, -kThick, false, false);
  add(-kFoot - kSlope, -kThick - kTick, false, true);
  add(-kFoot - 2 * kSlope, -kThick - kTick - kFall, false, true);
  add(-kFoot - 2 * kSlope - 2 * kTick, -kThick - kFall, false, true);
  add(-kFoot - 2 * kSlope - 2 * kTick + kEdge / 2, -kThick - kFall + kEdge, false, true);
  add(-kFoot - 2 * kSlope - kTick + kEdge / 2, -kThick - kFall + kEdge - kTick / 2, false, true);
  add(-2 * kFoot - kSlope + kEdge / 2, 0, false, true);
  add(-kFoot - kSlope + kEdge / 2, 0, false, true);
  add(0, 0, false, false);
  shape->Close();
  return shape;
}

double GetCoverHeight(StringRef sign) {
  for (const Cover& cover : kCovers)
    if (cover.sign == sign) return cover.height;
  // One height for all arrows has room for their heads: 0.14 to either side of the middle and a
  // line of 0.07.
  for (const Arrow& arrow : kArrows)
    if (arrow.sign == sign) return 0.35;
  return 0;
}

std::shared_ptr<Shape> DrawCover(StringRef sign, const SignSize& size) {
  // No sign is in both tables, so at most one path is drawn. A sign added to both would get two,
  // one over the other.
  Pen pen(size);
  for (const Cover& cover : kCovers)
    if (cover.sign == sign) cover.draw(pen);
  for (const Arrow& arrow : kArrows)
    if (arrow.sign == sign) DrawArrow(pen, arrow);
  return pen.Take();
}

}  // namespace qox::Layout

/*
 * Turns the rows of a formula into drawings: texts and shapes with their places, and a width,
 * ascent and descent around them. DrawFormula goes along a row and lets a PartDrawer with the
 * style of each part draw it; parts that contain rows call DrawFormula again and put the results
 * together. The origin of a drawing is the left end of its baseline, and y grows downwards, so
 * places above the baseline are negative. Add widens the ascent and descent but never the width,
 * which callers set themselves, while Append does both. Play finally sends the collected texts and
 * shapes to a page drawing.
 */
#include "layout/paginate/formulas/FormulaDrawing.h"

#include <algorithm>

#include "base/core/Rounding.h"
#include "layout/paginate/fields/FieldText.h"
#include "layout/paginate/formulas/GrowingSigns.h"
#include "layout/values/Fine.h"

namespace qox::Layout {
namespace {

using math::Row;
using Drawn = FormulaDrawing;

// Distances in formulas, in parts of the font size
constexpr double kAxis = 0.26;  // above the baseline: here are the bars of fractions, and the middle of large signs
// Stands on each side of an operator: 80 units at a size of 400.
constexpr double kOperatorSpace = 0.2;
constexpr double kLine = 0.05;
constexpr double kGap = 0.17;          // between a line and what stands beside it
constexpr double kSmallLetter = 0.45;  // what text takes above the baseline at least, so that rows are even

// Visitor for the kinds of parts. It holds the format of a single part, so DrawFormula makes a new
// one for each.
class PartDrawer {
public:
  PartDrawer(PaginationRun& run, const std::shared_ptr<Style>& style)
      : m_run(run), m_format(*run.fonts.Keep(run.styles.Get(style).text)), m_em(m_format.size) {}

  Drawn operator()(const math::Text& part) const;
  Drawn operator()(const math::Space& part) const;
  Drawn operator()(const math::Fraction& part) const;
  Drawn operator()(const math::Root& part) const;
  Drawn operator()(const math::Brackets& part) const;
  Drawn operator()(const math::Scripts& part) const;
  Drawn operator()(const math::Limits& part) const;
  Drawn operator()(const math::Accent& part) const;
  Drawn operator()(const math::Cover& part) const;
  Drawn operator()(const math::Frame& part) const;
  Drawn operator()(const math::Grid& part) const;
  Drawn operator()(const math::Pile& part) const;
  Drawn operator()(const math::Raised& part) const;
  Drawn operator()(const math::Phantom& part) const;
  Drawn operator()(const math::PageText& part) const;

private:
  // Inner rows go back through DrawFormula, as their parts have styles of their own.
  Drawn Draw(const Row& row) const { return DrawFormula(m_run, row); }
  Unit Ems(double ems) const { return RoundEven(ems * m_em); }
  Drawn DrawText(StringRef text, const ResolvedFormat& format) const;
  // A sign as a path, and the same as unseen text for those who read the page.
  void AddSign(StringRef text, std::shared_ptr<Shape> shape, Vec place, Drawn& into) const;
  void AddBracket(StringRef sign, Unit ascent, Unit descent, Drawn& into) const;
  void AddLine(Vec from, Vec to, Drawn& into) const;
  Drawn DrawSkewed(Drawn above, Drawn below) const;
  Drawn DrawCovered(Drawn base, const math::Cover& part) const;

  PaginationRun& m_run;
  // Must stay before m_em, which is initialized from it.
  const ResolvedFormat& m_format;
  const Unit m_em;
};

// Files may ask for more than any page has.
constexpr Unit Sum(Unit a, Unit b) { return std::min(a + b, kMostUnits); }

// Reads the width of the part, so call it before the part is moved away.
Vec Middle(const Drawn& part, Unit width, Unit y) { return {(width - part.width) / 2, y}; }

// The room is what is left over beside the part, so a part as wide as its place gets 0.
Unit GetPlace(Alignment alignment, Unit room) {
  return alignment == Alignment::begin ? 0 : alignment == Alignment::end ? room : room / 2;
}

Drawn PartDrawer::DrawText(StringRef text, const ResolvedFormat& format) const {
  Drawn drawn;
  std::vector<TextPiece> pieces = ShapeText(m_run, m_run.fonts.Keep(format), text);
  const Ink ink = MeasureInk(pieces);
  // Ink may reach beyond the last advance, as in slanted letters; the larger of both keeps the
  // next part from running into it.
  drawn.width = std::max(FromFine(SumAdvances(pieces)), static_cast<Unit>(std::ceil(ink.right)));
  // Ink above the baseline has a negative top. At a size of 400 the ascent is at least 180, but
  // text that is empty keeps 0.
  if (!text.empty()) drawn.ascent = std::max(RoundEven(-ink.top), RoundEven(kSmallLetter * format.size));
  drawn.descent = std::max(RoundEven(ink.bottom), 0);
  // The pieces are moved from here on, so they must have been measured before.
  for (TextPiece& piece : pieces) drawn.texts.push_back({std::move(piece), format.color, format.flags, {}});
  return drawn;
}

Drawn PartDrawer::operator()(const math::Text& part) const {
  if (!part.is_large) {
    Drawn text = DrawText(part.text, m_format);
    // These lines lie on top of the text and leave its width, ascent and descent as they are.
    if (m_format.flags & (e_strike | e_double_strike)) AddLine({0, -Ems(kAxis)}, {text.width, -Ems(kAxis)}, text);
    if (m_format.underline != Underline::none) AddLine({0, Ems(0.12)}, {text.width, Ems(0.12)}, text);
    return text;
  }
  // Large signs are drawn at twice the size and moved so that their middle lies on the axis. With
  // an ascent of 600 and a descent of 200 at a size of 400, the middle is 200 above the baseline
  // and the axis 104, so the sign goes down by 96.
  ResolvedFormat format = m_format;
  format.size *= 2;
  Drawn sign = DrawText(part.text, format), drawn;
  const Unit shift = (sign.ascent - sign.descent) / 2 - Ems(kAxis);
  drawn.width = sign.width;
  drawn.Add(std::move(sign), {0, shift});
  return drawn;
}

Drawn PartDrawer::operator()(const math::PageText& part) const {
  Field field(part.shows, nullptr);
  field.format = part.format;
  field.anchor = part.anchor;
  field.otherwise = part.otherwise;
  // Once the field has given its text, that is drawn like other text of the formula.
  return (*this)(math::Text{GetFieldText(m_run, field)});
}

Drawn PartDrawer::operator()(const math::Space& part) const {
  Drawn drawn;
  if (part.has_line) AddLine({}, {Ems(part.ems), 0}, drawn);
  // The line doesn't count towards the width, so this is needed with and without it.
  drawn.width = Ems(part.ems);
  return drawn;
}

void PartDrawer::AddLine(Vec from, Vec to, Drawn& into) const {
  // The path starts at its own origin and the sign is placed at the start of the line. The bounds
  // of the drawing stay as they were, so callers whose lines lie further out must widen them.
  auto shape = MakeLines({m_em, 0, 0, m_format.color}, kLine);
  shape->MoveTo({});
  shape->LineTo(to - from);
  into.signs.push_back({std::move(shape), from});
}

Drawn PartDrawer::DrawSkewed(Drawn above, Drawn below) const {
  Drawn drawn;
  drawn.width = above.width;
  // The upper part goes up by the height of the axis and the lower one down by as much, with the
  // slash between them on the baseline.
  drawn.Add(std::move(above), {0, -Ems(kAxis)});
  drawn.Append(DrawText("/", m_format));
  const Unit end = drawn.width;
  drawn.width += below.width;
  drawn.Add(std::move(below), {end, Ems(kAxis)});
  return drawn;
}

Drawn PartDrawer::operator()(const math::Fraction& part) const {
  Drawn above = Draw(part.above), below = Draw(part.below);
  if (part.is_skewed) return DrawSkewed(std::move(above), std::move(below));
  Drawn drawn;
  // The bar is a little longer than the wider part and has free space at both ends. At a size of
  // 400, a part 300 wide gives a bar of 340 and a width of 420.
  const Unit side = Ems(0.1), bar = std::max(above.width, below.width) + Ems(0.1);
  drawn.width = bar + 2 * side;
  // Both parts keep kGap from the bar. At a size of 400 the bar is 104 above the baseline, the
  // upper part ends at 172 and the lower one begins at 36, which leaves 68 on either side.
  const Unit up = -Ems(kAxis + kGap) - above.descent, down = -Ems(kAxis - kGap) + below.ascent;
  const Vec place = Middle(above, drawn.width, up), low_place = Middle(below, drawn.width, down);
  drawn.Add(std::move(above), place);
  if (part.has_line) AddLine({side, -Ems(kAxis)}, {side + bar, -Ems(kAxis)}, drawn);
  drawn.Add(std::move(below), low_place);
  return drawn;
}

void PartDrawer::AddSign(StringRef text, std::shared_ptr<Shape> shape, Vec place, Drawn& into) const {
  into.signs.push_back({std::move(shape), place});
  ResolvedFormat unseen = m_format;
  unseen.color = 0;
  Drawn letter = DrawText(text, unseen);
  // The unseen letter mustn't make the drawing higher, as the shape may have quite another height.
  // Callers account for the shape themselves.
  letter.ascent = letter.descent = 0;
  into.Add(std::move(letter), {place.x, 0});
}

Drawn PartDrawer::operator()(const math::Root& part) const {
  Drawn radicand = Draw(part.radicand), degree = Draw(part.degree), drawn;
  const Unit above = Ems(0.12), height = radicand.ascent + radicand.descent + above;
  // The degree reaches over the root sign by up to 0.25 of the size. At 400, a degree 160 wide
  // pushes the sign 60 to the right, and one 60 wide doesn't move it.
  const Unit sign = std::max(degree.width - Ems(0.25), 0), begin = sign + Ems(kRootWidth);
  const Vec corner{begin, -radicand.ascent - above};
  // Set beforehand, so that there is some space above the line; Add can only make it larger.
  drawn.ascent = radicand.ascent + above + Ems(0.12);
  drawn.width = begin + radicand.width + Ems(0.05);
  if (!part.degree.empty()) {
    // Puts the lower end of the degree 0.6 of the size above the lower end of the radicand,
    // however high that is.
    const Unit low = radicand.descent - Ems(0.6) - degree.descent;
    drawn.Add(std::move(degree), {0, low});
  }
  AddSign("\u221A", DrawRootSign({m_em, radicand.width, height, m_format.color}), corner, drawn);
  drawn.Add(std::move(radicand), {begin, 0});
  return drawn;
}

// Short ones are letters, but no shorter than these.
void PartDrawer::AddBracket(StringRef sign, Unit ascent, Unit descent, Drawn& into) const {
  if (sign.empty()) return;
  Drawn letter = DrawText(sign, m_format);
  // A sign of width 0 stays a letter, whatever the height of the contents. Others do so while the
  // contents reach at most 0.15 of the size beyond the letter, which is 60 at a size of 400.
  const double width = GetBracketWidth(sign);
  const Unit reach = Ems(0.15);
  if (width == 0 || (ascent <= letter.ascent + reach && descent <= letter.descent + reach))
    return into.Append(std::move(letter));
  const Unit top = std::max(ascent, letter.ascent), bottom = std::max(descent, letter.descent), gap = Ems(0.05);
  const SignSize size{m_em, Ems(width), top + bottom, m_format.color};
  // The place uses the width from before the bracket, so the width may only grow after this.
  AddSign(sign, DrawBracket(sign, size), {into.width + gap, -top}, into);
  into.width += size.width + 2 * gap;
  into.ascent = std::max(into.ascent, top);
  into.descent = std::max(into.descent, bottom);
}

Drawn PartDrawer::operator()(const math::Brackets& part) const {
  std::vector<Drawn> contents;
  Unit ascent = 0, descent = 0;
  // The contents are all drawn before the first bracket, since each bracket and separator is as
  // high as the highest of them needs.
  for (const Row& row : part.parts) {
    contents.push_back(Draw(row));
    ascent = std::max(ascent, contents.back().ascent);
    descent = std::max(descent, contents.back().descent);
  }
  Drawn drawn;
  AddBracket(part.opening, ascent, descent, drawn);
  for (size_t i = 0; i < contents.size(); ++i) {
    if (i > 0) AddBracket(part.separator, ascent, descent, drawn);
    drawn.Append(std::move(contents[i]));
  }
  AddBracket(part.closing, ascent, descent, drawn);
  return drawn;
}

// By how much the lower end of an integral stands further to the left than the upper one, in parts of its size
double GetSlant(const Row& base) {
  const auto* text = base.size() == 1 ? std::get_if<math::Text>(&base[0].what) : nullptr;
  // UTF-8 strings sort like their code points, so comparing strings finds the range of integral
  // signs.
  const bool is_integral = text && text->text >= "\u222B" && text->text <= "\u2233";
  return !is_integral ? 0 : text->is_large ? 0.5 : 0.2;
}

// Scripts stand at fixed heights. Beside a tall base they go up and down with its ends.
Drawn PartDrawer::operator()(const math::Scripts& part) const {
  Drawn base = Draw(part.base), above = Draw(part.above), below = Draw(part.below), drawn;
  // At a size of 400, a base with an ascent of 180 leaves the script at the fixed 152, while one
  // of 500 lifts it to 348. The last value keeps the lower end of the script above the baseline.
  Unit up = std::max({Ems(0.38), base.ascent - Ems(0.38), above.descent + Ems(0.12)});
  // The last value keeps the upper end of a high lower script from rising more than 0.36 of the
  // size above the baseline.
  Unit down = std::max({Ems(0.18), base.descent + Ems(0.08), below.ascent - Ems(0.36)});
  // An absent script gets 0, which also tells the next step that there is nothing to keep apart.
  if (part.above.empty()) up = 0;
  if (part.below.empty()) down = 0;
  // Keeps 0.1 of the size between the two scripts, and only the lower one gives way. At a size of
  // 400, with up at 152, a descent of 20 above and an ascent of 180 below, down becomes at least
  // 88.
  if (up && down) down = std::max(down, below.ascent + above.descent + Ems(0.1) - up);
  const Unit slant = part.are_in_front ? 0 : Ems(GetSlant(part.base));
  const Unit scripts = std::max(above.width, below.width - slant) + Ems(0.04);
  const Unit side = part.are_in_front ? 0 : base.width;
  // Scripts in front end where the base begins, so the narrower one is moved to the right. Behind
  // the base they begin at its end, and the lower one moves left by the slant.
  const Unit above_side = part.are_in_front ? scripts - above.width : side;
  const Unit below_side = part.are_in_front ? scripts - below.width : side - slant;
  drawn.width = base.width + scripts;
  if (!part.are_in_front) drawn.Add(std::move(base), {});
  drawn.Add(std::move(below), {below_side, down});
  drawn.Add(std::move(above), {above_side, -up});
  if (part.are_in_front) drawn.Add(std::move(base), {scripts, 0});
  return drawn;
}

Drawn PartDrawer::operator()(const math::Limits& part) const {
  Drawn base = Draw(part.base), above = Draw(part.above), below = Draw(part.below), drawn;
  const Unit gap = Ems(0.12);
  // The gap is measured from the ends of the base to the nearest end of each limit.
  const Unit up = -base.ascent - gap - above.descent, down = base.descent + gap + below.ascent;
  drawn.width = std::max({base.width, above.width, below.width});
  // The places are found while the widths of the parts can still be read, before the moves below.
  const Vec places[] = {Middle(base, drawn.width, 0), Middle(below, drawn.width, down), Middle(above, drawn.width, up)};
  drawn.Add(std::move(base), places[0]);
  drawn.Add(std::move(below), places[1]);
  drawn.Add(std::move(above), places[2]);
  return drawn;
}

// The ink of an accent lies as high over small letters as its font wants it, and as much higher as the base is. Over
// several letters it grows.
Drawn PartDrawer::operator()(const math::Accent& part) const {
  Drawn base = Draw(part.base);
  // At a size of 400 this begins with bases wider than 360. The Cover gets an empty base, because
  // the drawn one is passed along.
  if (base.width > Ems(0.9) && GetCoverHeight(part.sign) > 0)
    return DrawCovered(std::move(base), {{}, part.sign, true});
  Drawn sign = DrawText(part.sign, m_format), drawn;
  std::vector<TextPiece> pieces;
  // Copies, since the sign is still to be drawn with its own pieces.
  for (const Drawn::Text& text : sign.texts) pieces.push_back(text.piece);
  const Ink ink = MeasureInk(pieces);
  // Signs whose ink reaches the baseline or below it stay at the height that their font gives
  // them.
  const bool is_above = ink.bottom < 0;
  const Unit up = is_above ? std::max(base.ascent - Ems(kSmallLetter), 0) : 0;
  // The middle of the ink counts, not that of the advance, because accents often have no advance
  // and ink to the left of their origin.
  const Unit x = RoundEven(base.width / 2.0 - (ink.left + ink.right) / 2);
  drawn.width = base.width;
  drawn.Add(std::move(base), {});
  drawn.Add(std::move(sign), {x, -up});
  return drawn;
}

Drawn PartDrawer::operator()(const math::Cover& part) const { return DrawCovered(Draw(part.base), part); }

Drawn PartDrawer::DrawCovered(Drawn base, const math::Cover& part) const {
  const double height = GetCoverHeight(part.sign);
  // Without a height of its own the sign can't grow, so it is set as a letter over or under the
  // middle of the base.
  if (height == 0) {
    Drawn sign = DrawText(part.sign, m_format), drawn;
    drawn.width = std::max(base.width, sign.width);
    const Unit y = part.is_above ? -base.ascent - Ems(kGap) - sign.descent : base.descent + Ems(kGap) + sign.ascent;
    const Vec base_place = Middle(base, drawn.width, 0), place = Middle(sign, drawn.width, y);
    drawn.Add(std::move(base), base_place);
    drawn.Add(std::move(sign), place);
    return drawn;
  }
  // A cover is at least half the size wide, even over a narrow base.
  const SignSize size{m_em, std::max(base.width, Ems(0.5)), Ems(height), m_format.color};
  const Unit gap = Ems(0.05), top = part.is_above ? -base.ascent - gap - size.height : base.descent + gap;
  AddSign(part.sign, DrawCover(part.sign, size), {0, top}, base);
  base.width = size.width;
  // AddSign doesn't count the shape, so the bounds are widened here to take it in. The top is
  // negative for a cover above the base.
  base.ascent = std::max(base.ascent, -top);
  base.descent = std::max(base.descent, top + size.height);
  return base;
}

Drawn PartDrawer::operator()(const math::Frame& part) const {
  Drawn content = Draw(part.content), drawn;
  // With room, the lines keep 0.2 of the size from the content on all four sides. Without it they
  // keep 0.08 above and below, and touch its ends at the left and right.
  const Unit room = part.has_room ? Ems(0.2) : 0, gap = part.has_room ? 0 : Ems(0.08);
  const Unit top = -content.ascent - room - gap, bottom = content.descent + room + gap;
  const Unit right = content.width + 2 * room;
  drawn.width = right;
  drawn.Add(std::move(content), {room, 0});
  // The drawing reaches to the lines even where none is drawn, so frames with different lines take
  // the same space.
  drawn.ascent = std::max(drawn.ascent, -top);
  drawn.descent = std::max(drawn.descent, bottom);
  if (part.lines[Direction::left]) AddLine({0, top}, {0, bottom}, drawn);
  if (part.lines[Direction::up]) AddLine({0, top}, {right, top}, drawn);
  if (part.lines[Direction::right]) AddLine({right, top}, {right, bottom}, drawn);
  if (part.lines[Direction::down]) AddLine({0, bottom}, {right, bottom}, drawn);
  if (part.rises) AddLine({0, bottom}, {right, top}, drawn);
  if (part.falls) AddLine({0, top}, {right, bottom}, drawn);
  return drawn;
}

Drawn PartDrawer::operator()(const math::Grid& part) const {
  std::vector<Drawn> cells;
  for (const Row& cell : part.cells) cells.push_back(Draw(cell));
  // The last row may be short, so the division rounds up: 7 cells in 3 columns make 3 rows. A grid
  // without columns is taken as having one, which keeps the divisor above 0.
  const size_t columns = std::max<size_t>(part.columns.size(), 1), rows = (cells.size() + columns - 1) / columns;
  // Baselines are counted from that of the first row, which stays 0.
  std::vector<Unit> widths(columns), baselines(rows);
  Unit last_descent = 0, first_ascent = 0;
  for (size_t row = 0; row < rows; ++row) {
    Unit ascent = 0, descent = 0;
    for (size_t i = row * columns; i < std::min((row + 1) * columns, cells.size()); ++i) {
      widths[i % columns] = std::max(widths[i % columns], cells[i].width);
      ascent = std::max(ascent, cells[i].ascent);
      descent = std::max(descent, cells[i].descent);
    }
    // A baseline lies at least row_ems below the one before, and further down if the cells would
    // otherwise come closer than 0.2 of the size. Sum caps the result, so that huge distances
    // can't grow without end.
    if (row == 0)
      first_ascent = ascent;
    else
      baselines[row] = Sum(baselines[row - 1], std::max(Ems(part.row_ems), last_descent + ascent + Ems(0.2)));
    last_descent = descent;
  }
  // Without rows there is no last baseline to read.
  const Unit height = rows ? first_ascent + baselines.back() + last_descent : 0;
  // The baseline of the formula meets that of the first or of the last row, or else the middle of
  // the grid lies on the axis. Two rows with ascent 180, descent 20 and baselines 480 apart are
  // 680 high; at a size of 400 the shift is 180 - 340 - 104 = -264.
  const Unit shift = part.down == Alignment::begin ? 0
                     : part.down == Alignment::end ? (rows ? -baselines.back() : 0)
                                                   : first_ascent - height / 2 - Ems(kAxis);
  Drawn drawn;
  std::vector<Unit> lefts(columns);
  for (size_t i = 1; i < columns; ++i) lefts[i] = Sum(lefts[i - 1], widths[i - 1] + Ems(part.column_ems));
  for (size_t i = 0; i < cells.size(); ++i) {
    const size_t column = i % columns;
    const Unit room = widths[column] - cells[i].width;
    // The vector may be empty although a column is assumed above, so it mustn't be indexed then.
    const Alignment alignment = part.columns.empty() ? Alignment::middle : part.columns[column];
    drawn.Add(std::move(cells[i]), {lefts[column] + GetPlace(alignment, room), baselines[i / columns] + shift});
  }
  drawn.width = Sum(lefts.back(), widths.back());
  return drawn;
}

Drawn PartDrawer::operator()(const math::Pile& part) const {
  std::vector<Drawn> layers;
  Drawn drawn;
  // The layers lie on top of each other on one baseline. The widest has to be known before any can
  // be aligned, hence the two loops.
  for (const Row& layer : part.layers) {
    layers.push_back(Draw(layer));
    drawn.width = std::max(drawn.width, layers.back().width);
  }
  for (Drawn& layer : layers) {
    const Unit x = GetPlace(part.across, drawn.width - layer.width);
    drawn.Add(std::move(layer), {x, 0});
  }
  return drawn;
}

Drawn PartDrawer::operator()(const math::Raised& part) const {
  Drawn content = Draw(part.content), drawn;
  // The additions go to the content before it is moved, so they are raised along with it. With an
  // ascent of 200, a descent of 50 and a raise of 80, the result has an ascent of 280 and a
  // descent of 0.
  content.ascent += part.more_above;
  content.descent += part.more_below;
  drawn.width = content.width;
  drawn.Add(std::move(content), {0, -part.raise});
  return drawn;
}

Drawn PartDrawer::operator()(const math::Phantom& part) const {
  Drawn content = Draw(part.content);
  // Only the bounds shrink; what is drawn stays at its full size and may reach over its
  // neighbours.
  if (!part.has_width) content.width = 0;
  if (!part.has_ascent) content.ascent = 0;
  if (!part.has_descent) content.descent = 0;
  if (part.is_seen) return content;
  // The bounds remain, so unseen content still takes up its place.
  content.signs.clear();
  content.texts.clear();
  return content;
}

}  // namespace

// The place is where the origin of the part goes. Going down lessens what the part adds to the
// ascent and adds to the descent, and neither gets smaller than before. The width is left to the
// caller.
void FormulaDrawing::Add(FormulaDrawing part, Vec place) {
  ascent = std::max(ascent, part.ascent - place.y);
  descent = std::max(descent, part.descent + place.y);
  for (Text& text : part.texts) {
    text.place = text.place + place;
    texts.push_back(std::move(text));
  }
  for (Sign& sign : part.signs) signs.push_back({std::move(sign.shape), sign.place + place});
}

void FormulaDrawing::Append(FormulaDrawing part) {
  // Kept from before the width grows, as the part begins at the old end.
  const Unit end = width;
  width = Sum(width, part.width);
  Add(std::move(part), {end, 0});
}

void FormulaDrawing::Play(Drawing& drawing) const {
  // Moves the origin for one piece and back again, so places don't add up from one piece to the
  // next.
  const auto draw_at = [&](Vec place, auto draw) {
    drawing.MoveBy(place);
    draw();
    drawing.MoveBy(Vec{} - place);
  };
  for (const Text& text : texts)
    draw_at(text.place, [&] {
      drawing.AddGlyphs({.face = text.piece.face,
                         .glyphs = text.piece.glyphs,
                         .shift = text.piece.x.value,
                         .color = text.color,
                         .is_bold = (text.flags & e_bold) != 0,
                         .is_italic = (text.flags & e_italic) != 0});
    });
  for (const Sign& sign : signs) draw_at(sign.place, [&] { drawing.AddShape(sign.shape); });
}

// A minus that stands for no difference belongs to the number behind it.
static bool BelongsToNext(const math::Row& row, size_t index) {
  // Throws if the part isn't text, so the caller checks that first.
  const std::string& text = std::get<math::Text>(row[index].what).text;
  return !math::IsOperator(row, index) && (text == "+" || text == "\u2212" || text == "\u00B1" || text == "\u2213");
}

FormulaDrawing DrawFormula(PaginationRun& run, const math::Row& row) {
  FormulaDrawing drawn;
  for (size_t i = 0; i < row.size(); ++i) {
    const auto* text = std::get_if<math::Text>(&row[i].what);
    const bool is_sign = text && text->is_operator;
    // The space follows the size of the sign itself, not that of its neighbours.
    const Unit space = is_sign ? RoundEven(kOperatorSpace * row[i].style->Get<&ResolvedFormat::size>()) : 0;
    // Space is added to the width before the part is appended, as Append begins at the current
    // width.
    if (is_sign && math::IsOperator(row, i)) drawn.width += space;
    drawn.Append(std::visit(PartDrawer(run, row[i].style), row[i].what));
    // No space follows at the end of a row, nor behind a sign such as the minus of a negative
    // number, which then stands close to its number.
    if (is_sign && i + 1 < row.size() && !BelongsToNext(row, i)) drawn.width += space;
  }
  return drawn;
}

}  // namespace qox::Layout

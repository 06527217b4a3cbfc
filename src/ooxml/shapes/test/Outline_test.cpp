/*
 * Tests the way from shape markup or a preset to an outline at a given size, and on to drawn
 * shapes with arrows. Geometry is read once and can be evaluated at many sizes, which several
 * tests use to compare results. Random sizes and angles come from generators with fixed seeds, so
 * that a failure can be repeated.
 */
#include "ooxml/shapes/Outline.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <random>

#include "base/core/BuiltinData.h"
#include "io/schema/Schema.h"
#include "io/schema/Tree.h"
#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"
#include "io/streams/ExtBufInputFilter.h"

namespace qox::OOXML {
namespace {

using Step = Outline::Step;

// The tree lives only inside this function, while the tests evaluate the geometry after it is
// gone.
std::shared_ptr<const Geometry> Read(const std::string& content) {
  const std::string xml =
      "<a:custGeom xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main'>" + content + "</a:custGeom>";
  Filters::ExtBufInputFilter source(reinterpret_cast<const unsigned char*>(xml.data()), xml.size());
  Filters::FilterReader reader(source);
  const XML::Tree tree(reader);
  return ReadGeometry(*tree.Root().First());
}

std::string Guides(const std::string& guides) { return "<a:gdLst>" + guides + "</a:gdLst>"; }
std::string Guide(const std::string& name, const std::string& formula) {
  return "<a:gd name='" + name + "' fmla='" + formula + "'/>";
}

// Of a shape of 400 by 100 EMU
double Value(const std::string& formula, const std::string& guides = {}) {
  // The formula becomes the last guide and the left edge of the text area, where its value can be
  // read back. 12700 EMU are one point, so sizes are divided by it and the result is multiplied.
  const auto geometry = Read(Guides(guides + Guide("result", formula)) + "<a:rect l='result' t='0' r='0' b='0'/>");
  return Evaluate(*geometry, {400 / 12700., 100 / 12700.}).text_begin.x * 12700;
}

// Of each closed part whose last step is a curve: does that end where the part begins?
std::vector<bool> FindClosedFigures(const Outline& outline, double tolerance) {
  std::vector<bool> closed;
  for (const Outline::Figure& figure : outline.figures) {
    // `next` is the index of the first point that no step has used yet, and `begin` that of the
    // point where the current part starts.
    size_t next = 0, begin = 0;
    Step last = Step::move;
    for (const Step step : figure.steps) {
      if (step == Step::move) begin = next;
      // Parts that close behind a straight line are left out, as are those that never close. For
      // move, curve, close `next` is 4 here, so points[3] is compared with points[0].
      if (step == Step::close && last == Step::curve)
        closed.push_back(Length(figure.points[next - 1] - figure.points[begin]) < tolerance);
      next += step == Step::close ? 0 : step == Step::curve ? 3 : 1;
      last = step;
    }
  }
  return closed;
}

TEST(Outline, Formulas) {
  // With w = r = 400 and h = b = 100, "+- r 1 b" is 400 + 1 - 100 = 301. Angles count 60000 to a
  // degree, so "at2 1 1" is 45 * 60000 = 2700000. A formula with an unknown name, a missing
  // argument or an operator in capitals is 0 as a whole: "+- 0 nothing 3" doesn't give -3.
  const std::tuple<const char*, double> kCases[] = {{"val 50000", 50000},    {"50000", 50000},
                                                    {"*/ w 3 4", 300},       {"+- r 1 b", 301},
                                                    {"+/ w h 2", 250},       {"?: 0 1 2", 2},
                                                    {"?: 1e-9 1 2", 1},      {"abs -3", 3},
                                                    {"pin 10 5 20", 10},     {"pin 0 30 20", 20},
                                                    {"min w h", 100},        {"max w h", 400},
                                                    {"mod 2 3 6", 7},        {"sqrt 49", 7},
                                                    {"at2 1 1", 2700000},    {"cos 100 3600000", 50},
                                                    {"sin 100 1800000", 50}, {"tan 100 2700000", 100},
                                                    {"cat2 100 3 4", 60},    {"sat2 100 3 4", 80},
                                                    {"*/ ssd8 8 1", 100},    {"max w", 0},
                                                    {"+- 0 nothing 3", 0},   {"PIN 1 2 3", 0},
                                                    {"nothing", 0},          {"3cd4", 16200000}};
  for (const auto& [formula, value] : kCases) EXPECT_NEAR(Value(formula), value, 1e-6) << formula;

  // Guides of the same name are taken in order. The second "a" reads the first one and becomes 2,
  // but "c" stands before it and so still sees 1, which makes 11. A guide may also name a later
  // one, and one that names itself finds 0 there.
  EXPECT_DOUBLE_EQ(Value("a", Guide("a", "val 1") + Guide("b", "+- a 10 0") + Guide("a", "+- a 1 0")), 2);
  EXPECT_DOUBLE_EQ(Value("c", Guide("a", "val 1") + Guide("c", "+- a 10 0") + Guide("a", "+- a 1 0")), 11);
  EXPECT_DOUBLE_EQ(Value("late", Guide("late", "+- later 1 0") + Guide("later", "val 5")), 6);
  EXPECT_DOUBLE_EQ(Value("self", Guide("self", "+- self 1 0")), 1);
}

TEST(Outline, ManyGuidesInACircle) {
  // Each guide names the next and the last one names the first. Evaluation has to end, without a
  // call nested for each of the 100000 guides exhausting the stack; which number comes out doesn't
  // matter.
  std::string guides;
  for (int i = 0; i < 100000; ++i)
    guides += Guide("g" + std::to_string(i), "+- g" + std::to_string((i + 1) % 100000) + " 1 0");
  EXPECT_TRUE(std::isfinite(Value("g7", guides)));
}

// Arcs begin where the pen is, and end where the ellipse is seen in the direction of the end angle.
TEST(Outline, ArcsAreExact) {
  std::mt19937 random(7);
  const auto choose = [&](double from, double to) { return std::uniform_real_distribution(from, to)(random); };
  for (int i = 0; i < 20000; ++i) {
    // The constants are the starting point, the vertical radius, the start angle, the swing and
    // the horizontal radius. Odd rounds swing forwards and even ones backwards.
    Geometry geometry{.constants = {0, 0, choose(1, 1000) * 12700, choose(0, 360) * 60000,
                                    choose(0.01, 360) * (i % 2 ? 60000 : -60000), choose(1, 1000) * 12700}};
    const auto constant = [](uint32_t index) { return Geometry::kConstant + index; };
    geometry.paths.push_back({{Geometry::Step::move, Geometry::Step::arc},
                              {constant(0), constant(1), constant(2), constant(3), constant(4), constant(5)}});
    const double height = geometry.constants[2] / 12700, width = geometry.constants[5] / 12700;
    const auto at = [&](double angle) {
      angle *= std::numbers::pi / 180 / 60000;
      // This is the distance from the centre to the ellipse in the direction of the angle. For a
      // width of 200 and a height of 100 it is 20000 / 100 = 200 at 0 degrees and 20000 / 200 =
      // 100 at 90.
      const double reach = width * height / std::hypot(height * std::cos(angle), width * std::sin(angle));
      return Point{reach * std::cos(angle), reach * std::sin(angle)};
    };
    const double start = geometry.constants[3], swing = geometry.constants[4];
    const Outline outline = Evaluate(geometry, {10, 10});
    const std::vector<Point>& points = outline.figures[0].points;
    // The pen starts at the origin and not on an ellipse around it, so the expected end is the
    // difference of two places on the ellipse.
    const Point end = at(start + swing) - at(start);
    ASSERT_LT(Length(points.back() - end), 0.05) << width << " " << height << " " << start << " " << swing;
    // Neighbouring curves share a point, hence steps of 3 with four points read.
    for (size_t curve = 0; curve + 3 < points.size(); curve += 3) {
      // The weights 1, 3, 3, 1 over 8 give a cubic curve at its half. Adding at(start) measures it
      // from the centre, where a point on the ellipse has the scaled length 1.
      const Point middle =
          (points[curve] + points[curve + 1] * 3 + points[curve + 2] * 3 + points[curve + 3]) * 0.125 + at(start);
      ASSERT_NEAR(std::hypot(middle.x / width, middle.y / height), 1, 5e-4);
    }
  }
}

TEST(Outline, PathsOfTheirOwnSize) {
  const auto geometry = Read(
      "<a:pathLst><a:path w='100' h='100' fill='none'><a:moveTo><a:pt x='50' y='0'/></a:moveTo>"
      "<a:arcTo wR='50' hR='50' stAng='16200000' swAng='5400000'/><a:close/></a:path>"
      "<a:path stroke='0'><a:moveTo><a:pt x='hc' y='b'/></a:moveTo></a:path></a:pathLst>");
  for (const double width : {30., 300.}) {
    const Outline outline = Evaluate(*geometry, {width, 20});
    ASSERT_EQ(outline.figures.size(), 2u);
    // The second path is the filled one and yet comes out first.
    EXPECT_TRUE(outline.figures[0].is_filled && !outline.figures[0].is_stroked);  // details come last
    // The first path is stretched from 100 by 100 to the shape: x = 50 lands at half the width,
    // and the arc's end at (100, 50) lands at the full width and y = 50 / 100 * 20 = 10.
    EXPECT_NEAR(outline.figures[0].points[0].x, width / 2, 1e-9);
    EXPECT_NEAR(outline.figures[1].points.back().x, width, 1e-9);
    EXPECT_NEAR(outline.figures[1].points.back().y, 10, 1e-9);
    EXPECT_EQ(outline.text_end, Point(width, 20));
  }
}

// A figure whose last arc leads back to its beginning does so at any size; others close by a line at any size.
TEST(Outline, AllPresetsCloseAsAtAnySize) {
  std::mt19937 random(3);
  const auto choose = [&] { return std::uniform_real_distribution(100., 400.)(random); };
  int count = 0;
  for (StringRef line : BuiltinPresetShapes().Split('\n')) {
    if (!line.ConsumePrefix("shape ")) continue;
    ++count;
    const std::string name = line.TakeUntilChar(' ').ToStdString();
    const auto geometry = PresetGeometry(XML::Schema::FindToken(name));
    ASSERT_TRUE(geometry) << name;
    std::vector<bool> usual;
    for (int i = 0; i < 60; ++i) {
      const Point size{choose(), choose()};
      // The tolerance grows with the shape: 0.8 points at 100 by 100, 3.2 at 400 by 400.
      const std::vector<bool> closed = FindClosedFigures(Evaluate(*geometry, size), 0.004 * (size.x + size.y));
      // The first size sets the pattern that the other 59 must show.
      if (i == 0) usual = closed;
      EXPECT_EQ(closed, usual) << name << " " << size.x << " " << size.y;
    }
  }
  // Without the count, a list in which no line begins with "shape " would pass untested.
  EXPECT_EQ(count, 187);
  EXPECT_FALSE(PresetGeometry(XML::tok::center));
}

TEST(Outline, AdjustmentsTakeTheirPlaces) {
  const auto geometry = PresetGeometry(XML::tok::roundRect);
  // The first point lies one corner radius below the top. By default that is about a sixth of the
  // shorter side, 60 / 6 = 10; an adjustment of 50000 out of 100000 makes it half, 30.
  EXPECT_NEAR(Evaluate(*geometry, {100, 60}).figures[0].points[0].y, 10, 0.01);
  const double half = 50000;
  EXPECT_NEAR(Evaluate(*geometry, {100, 60}, std::span(&half, 1)).figures[0].points[0].y, 30, 0.01);

  const double none = 0;  // corners without a radius
  const Outline square = Evaluate(*PresetGeometry(XML::tok::leftBracket), {100, 60}, std::span(&none, 1));
  const std::vector<Point>& bracket = square.figures[0].points;
  // Arcs with a radius of 0 must shrink to points at the corners. Coordinates that are not numbers
  // would fail here, as no comparison with them is true.
  for (const Point corner : {Point{100, 60}, Point{0, 60}, Point{0, 0}, Point{100, 0}})
    EXPECT_TRUE(std::ranges::any_of(bracket, [&](Point point) { return Length(point - corner) < 0.01; })) << corner.x;
}

TEST(Outline, Arrows) {
  const Outline line = Evaluate(*PresetGeometry(XML::tok::line), {300, 400});
  Layout::Shape look;
  look.stroke = 0xFF123456;
  look.width = 80;
  const auto shapes = Draw(line, look, Arrow::oval, Arrow::triangle);
  ASSERT_EQ(shapes.size(), 3u);
  EXPECT_EQ(shapes[0]->points[0], Layout::Vec(0, 0));
  // The line is 500 points long and one point is 40 units. It ends 80 units early, and along the
  // direction 3 : 4 : 5 that is 48 across and 64 down. The oval at the beginning takes nothing
  // away.
  EXPECT_EQ(shapes[0]->points[1], Layout::Vec(12000 - 48, 16000 - 64));  // as wide as the arrow is there
  EXPECT_EQ(shapes[2]->points[0], Layout::Vec(12000, 16000));
  EXPECT_EQ(shapes[2]->fill, look.stroke);
  // A closed outline has no ends to put arrows on, so only the rectangle itself is drawn.
  EXPECT_EQ(Draw(Evaluate(*PresetGeometry(XML::tok::rect), {9, 9}), look, Arrow::open, Arrow::open).size(), 1u);
}

}  // namespace
}  // namespace qox::OOXML

/*
 * Reads shapes of VML into geometries that Evaluate can work out. A shape with a path has its
 * named values and formulas given to the reader first, since the path and the room for text refer
 * to them; lines, curves, polylines and arcs become a single path of constants. Adjustments are
 * collected apart from the geometry, so shapes that differ only in them can use the same one. Both
 * sides must keep the same order: the facts about the shape, then up to ten stated adjustments.
 */
#include "ooxml/shapes/VmlGeometry.h"

#include <algorithm>
#include <deque>

#include "io/schema/office/v.h"
#include "ooxml/shapes/GeometryReader.h"

namespace qox::OOXML {

namespace {

namespace v = XML::v;
using Slot = Geometry::Slot;
using Step = Geometry::Step;
using XML::Node;

constexpr double kVmlDegree = 65536;
constexpr size_t kMostAdjustments = 10;
// Stands in for an adjustment that nobody states or that isn't a number.
constexpr double kUnknownAdjustment = 1000;
constexpr const char* kAdjustmentNames[kMostAdjustments] = {"#0", "#1", "#2", "#3", "#4", "#5", "#6", "#7", "#8", "#9"};
// Guides that come before the adjustments that files state; see VmlFacts
constexpr const char* kFactNames[] = {"lineDrawn", "hasFill", "pixelLineWidth", "pixelWidth", "pixelHeight"};
// A pixel is 9525 EMU, so a pixelWidth of 100 gives an emuWidth of 952500 and an emuWidth2 of half
// that.
constexpr Guide kNamedValues[] = {{"width", "w"},
                                  {"height", "h"},
                                  {"hasStroke", "lineDrawn"},
                                  {"emuWidth", "*/ pixelWidth 9525 1"},
                                  {"emuHeight", "*/ pixelHeight 9525 1"},
                                  {"emuWidth2", "*/ pixelWidth 9525 2"},
                                  {"emuHeight2", "*/ pixelHeight 9525 2"}};

struct PathWord {
  StringRef word;
  Step step;
  size_t number_count;
};
// The counts must be what PathTracer takes for the step: an arc by angles reads three pairs, an
// arc in a box four.
constexpr PathWord kPathWords[] = {{"m", Step::move, 2},
                                   {"l", Step::line, 2},
                                   {"c", Step::curve, 6},
                                   {"t", Step::move_by, 2},
                                   {"r", Step::line_by, 2},
                                   {"v", Step::curve_by, 6},
                                   {"ae", Step::angles_to, 6},
                                   {"al", Step::sweep, 6},
                                   {"at", Step::box_arc_to, 8},
                                   {"ar", Step::box_arc, 8},
                                   {"wa", Step::clockwise_box_arc_to, 8},
                                   {"wr", Step::clockwise_box_arc, 8},
                                   {"qx", Step::quadrant_x, 2},
                                   {"qy", Step::quadrant_y, 2},
                                   {"qb", Step::conic, 4}};

// A word with more numbers than it needs goes on: only the first arc begins a new part, and quadrants take turns.
Step FindNextStep(Step step) {
  if (step == Step::box_arc) return Step::box_arc_to;
  if (step == Step::clockwise_box_arc) return Step::clockwise_box_arc_to;
  if (step == Step::quadrant_x) return Step::quadrant_y;
  return step == Step::quadrant_y ? Step::quadrant_x : step;
}

bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
// A minus or @ isn't part of a number but begins one, which is how "3-5" falls apart into 3 and
// -5.
bool IsNumberPart(char c) { return (c >= '0' && c <= '9') || c == '.'; }

// "10,,@3-5": what is left out between commas is 0.
void ReadNumbers(StringRef text, GeometryReader& reader, std::vector<Slot>& into) {
  // The text above gives 10, 0, @3 and -5. A comma at the very beginning or end also has a 0
  // beside it, but a text without commas, such as "10 20", gets none added.
  bool is_open = text.Contains(',');  // a number is missing here
  while (!text.empty()) {
    const char c = text.Front();
    const bool begins_number = IsNumberPart(c) || c == '-' || c == '@';
    if (c == ',' && is_open) into.push_back(reader.Read("0"));
    if (c == ',') is_open = true;
    if (!begins_number) {
      text.TakeFront(1);
      continue;
    }
    StringRef rest = text;
    rest.TakeFront(1);
    const uint32_t length = 1 + rest.TakeWhile(IsNumberPart).size();
    into.push_back(reader.Read(text.TakeFront(length)));
    is_open = false;
  }
  if (is_open) into.push_back(reader.Read("0"));
}

class PathReader {
public:
  // The first path copies the space of the geometry at once, so that must be set before.
  PathReader(Geometry& geometry, GeometryReader& reader) : m_geometry(geometry), m_reader(reader) { BeginPath(); }

  void Read(StringRef text) {
    while (!text.empty()) {
      if (!IsLetter(text.Front())) {
        text.TakeFront(1);
        continue;
      }
      const StringRef word = TakeWord(text);
      const StringRef numbers = text.TakeWhile([](char c) { return !IsLetter(c); });
      Add(word, numbers);
    }
    // An "e" at the end leaves an empty path behind. As this can remove the only path there is,
    // Read is meant for one call.
    if (m_geometry.paths.back().steps.empty()) m_geometry.paths.pop_back();
  }

private:
  static bool IsWord(StringRef word) {
    // Words with h are recognised so that both letters are taken together; Add then passes over
    // them.
    return word == "nf" || word == "ns" || word.StartsWith("h") ||
           std::ranges::find(kPathWords, word, &PathWord::word) != std::end(kPathWords);
  }
  static StringRef TakeWord(StringRef& text) {
    // Two letters are tried before one: "ae" is one word, while "xe" isn't known and becomes "x"
    // and "e".
    const bool is_pair = text.size() > 1 && IsLetter(text[1]) && IsWord(StringRef(text.data(), 2));
    return text.TakeFront(is_pair ? 2 : 1);
  }

  void BeginPath() { m_geometry.paths.emplace_back().space = m_geometry.space; }

  void Add(StringRef word, StringRef numbers) {
    Geometry::Path& path = m_geometry.paths.back();
    if (word == "x") path.steps.push_back(Step::close);
    if (word == "nf") path.is_filled = false;
    if (word == "ns") path.is_stroked = false;
    // A new path can move the others, so `path` mustn't be used after this. "e" has no row and
    // returns just below.
    if (word == "e" && !path.steps.empty()) BeginPath();
    const auto row = std::ranges::find(kPathWords, word, &PathWord::word);
    if (row == std::end(kPathWords)) return;
    const size_t begin = path.numbers.size();
    ReadNumbers(numbers, m_reader, path.numbers);
    // Rounded up, and at least 1: three numbers after "l" make two lines with a 0 as the last
    // number, and an "m" alone moves to 0, 0.
    size_t count = std::max<size_t>((path.numbers.size() - begin + row->number_count - 1) / row->number_count, 1);
    while (path.numbers.size() < begin + count * row->number_count) path.numbers.push_back(m_reader.Read("0"));
    for (Step step = row->step; count--; step = FindNextStep(step)) path.steps.push_back(step);
  }

  Geometry& m_geometry;
  GeometryReader& m_reader;
};

Geometry::Space ReadSpace(const Node& shape) {
  // The usual side differs between a type and a shape. It also replaces a stated 0, which Evaluate
  // would take for a geometry without a space.
  const double usual = shape.GetName() == v::el::shapetype ? 1000 : 21600;
  Point size = ReadVmlPair(shape.Get(v::Shape::coordsize), {usual, usual});
  for (double* side : {&size.x, &size.y})
    if (*side == 0) *side = usual;
  const Node* path = shape.Child(v::el::path);
  return {ReadVmlPair(shape.Get(v::Shape::coordorigin), {}), size.x, size.y,
          ReadVmlPair(path ? path->Get(v::Path::limo) : std::nullopt, {})};
}

// The formulas are guides named @0, @1 and so on. `names` must stay as long as the reader.
void AddFormulas(const Node* formulas, const Geometry::Space& space, GeometryReader& reader,
                 std::deque<std::string>& names) {
  // Guides and the reader hold views, so the made-up names and formulas live in `names`. A deque
  // doesn't move its elements as it grows, which a vector would.
  std::vector<Guide> guides(std::begin(kNamedValues), std::end(kNamedValues));
  guides.push_back({"xcenter", names.emplace_back(std::to_string((space.origin.x + space.width) / 2))});
  guides.push_back({"ycenter", names.emplace_back(std::to_string((space.origin.y + space.height) / 2))});
  size_t count = 0;
  if (formulas)
    for (XML::Walk walk(*formulas); const Node* formula = walk.Next();)
      guides.push_back(
          {names.emplace_back("@" + std::to_string(count++)), formula->Get(v::F::eqn).value_or(StringRef())});
  reader.AddGuides(std::move(guides));
}

std::shared_ptr<const Geometry> MakeGeometry(const std::vector<Point>& points, std::vector<Step> steps,
                                             const VmlFrame& frame) {
  auto geometry = std::make_shared<Geometry>();
  Geometry::Path& path = geometry->paths.emplace_back();
  // The space is the frame itself, so the corner is taken off each place and the frame's size is
  // stretched to the size asked for.
  geometry->space = path.space = {frame.corner, frame.size.x, frame.size.y};
  path.steps = std::move(steps);
  for (const Point point : points)
    for (const double number : {point.x, point.y}) {
      // The slot is the index that the constant is about to get, so it has to be made before the
      // constant is added.
      path.numbers.push_back(Geometry::kConstant + static_cast<Slot>(geometry->constants.size()));
      geometry->constants.push_back(number);
    }
  return geometry;
}

}  // namespace

std::shared_ptr<const Geometry> ReadVmlGeometry(const Node& shape) {
  const StringRef path = shape.Get(v::Shape::path).value_or(StringRef());
  if (path.empty()) return nullptr;
  auto geometry = std::make_shared<Geometry>();
  geometry->degree = kVmlDegree;
  geometry->is_even_odd = true;
  geometry->space = ReadSpace(shape);
  // Declared before the reader and so destroyed after it.
  std::deque<std::string> names;
  GeometryReader reader(*geometry);
  // The facts take the first adjustment slots. Their order must match the beginning of the list in
  // ReadVmlAdjustments, for values are matched by place and not by name.
  for (const char* name : kFactNames) reader.AddAdjustment(name, 0);
  for (const char* name : kAdjustmentNames) reader.AddAdjustment(name, kUnknownAdjustment);
  AddFormulas(shape.Child(v::el::formulas), geometry->space, reader, names);
  PathReader(*geometry, reader).Read(path);

  const Node* details = shape.Child(v::el::path);
  const StringRef text = details ? details->Get(v::Path::textboxrect).value_or(StringRef()) : StringRef();
  // Of several rectangles the first is taken. Evaluate uses it only if it has exactly four
  // numbers, otherwise the text gets the whole shape.
  if (!text.empty()) ReadNumbers(text.SplitAtChar(';').first, reader, geometry->text);
  return geometry;
}

std::vector<double> ReadVmlAdjustments(const Node& shape, const Node* type, const VmlFacts& facts) {
  // 96 pixels and 72 points to the inch: a line of 3 points is 4 pixels wide.
  constexpr double kPixelsPerPoint = 96. / 72;
  std::vector<double> values{double(facts.is_stroked), double(facts.is_filled), facts.line_width * kPixelsPerPoint,
                             facts.size.x * kPixelsPerPoint, facts.size.y * kPixelsPerPoint};
  const size_t begin = values.size();
  // The type comes first, so that the shape's own values replace it.
  for (const Node* node : {type, &shape}) {
    const StringRef list = node ? node->Get(v::Shape::adj).value_or(StringRef()) : StringRef();
    if (list.empty()) continue;
    size_t i = begin;
    for (const StringRef item : list.Split(',')) {
      if (i == begin + kMostAdjustments) break;
      // An empty item is 0 only if nothing was stated there before. With "100,200" in the type,
      // ",50" in the shape gives 100 and 50; without a type it gives 0 and 50. The list ends with
      // the last stated item, and Evaluate fills in the rest.
      if (i == values.size()) values.push_back(item.empty() ? 0 : kUnknownAdjustment);
      double value = 0;
      if (!item.empty() && item.Trim(" ").ParseDouble(&value)) values[i] = value;
      ++i;
    }
  }
  return values;
}

std::shared_ptr<const Geometry> ReadVmlPoints(const Node& shape, VmlUnits units, VmlFrame& frame) {
  std::vector<double> numbers;
  const auto add = [&](std::optional<StringRef> text) {
    std::vector<double> more = ReadVmlLengths(text.value_or(StringRef()), units);
    // A list with an odd count is dropped whole, since one missing number would swap x and y in
    // all that follow.
    if (text && more.size() % 2 == 0) numbers.insert(numbers.end(), more.begin(), more.end());
  };
  const XML::Name name = shape.GetName();
  const bool is_curve = name == v::el::curve;
  // The order is that of a cubic curve: begin, both control points, end.
  add(shape.Get(v::Line::from));
  if (is_curve) {
    add(shape.Get(v::Curve::control1));
    add(shape.Get(v::Curve::control2));
  }
  add(shape.Get(v::Line::to));
  if (name == v::el::polyline) add(shape.Get(v::PolyLine::points));
  // A curve needs four points, a line two. On failure `frame` is left untouched.
  if (numbers.size() < (is_curve ? 8 : 4)) return nullptr;

  std::vector<Point> points;
  for (size_t i = 0; i < numbers.size(); i += 2) points.push_back({numbers[i], numbers[i + 1]});
  const auto [left, right] = std::ranges::minmax(points, {}, &Point::x);
  const auto [top, bottom] = std::ranges::minmax(points, {}, &Point::y);
  // The frame of a curve also encloses its control points, so it can be larger than what is drawn.
  // A vertical line has the width 0; all its places then lie at the origin, which the scale leaves
  // at 0.
  frame = {{left.x, top.y}, {right.x - left.x, bottom.y - top.y}};
  // One step for each point, but a curve takes three points in its second step.
  std::vector<Step> steps(is_curve ? 2 : points.size(), is_curve ? Step::curve : Step::line);
  steps[0] = Step::move;
  return MakeGeometry(points, std::move(steps), frame);
}

// The file's angles run with the clock, from the top.
std::shared_ptr<const Geometry> ReadVmlArc(const Node& arc, Point size) {
  const double start = arc.Get(v::Arc::startAngle).value_or(0), end = arc.Get(v::Arc::endAngle).value_or(90);
  // Sweep counts from the right and against the clock, hence 90 - start and the turned sign. From
  // 0 to 90 becomes an angle of 90 and a sweep of -90: the quarter from the top to the right. Half
  // the size serves as both centre and radii.
  return MakeGeometry({size * 0.5, size * 0.5, Point{90 - start, start - end} * kVmlDegree}, {Step::sweep}, {{}, size});
}

}  // namespace qox::OOXML

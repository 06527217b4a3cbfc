// Numbers are followed by a comma, blanks, or the sign of the next one.
//
//   {w:number}  width of lines        {s:argb} {f:argb}  colours of lines and areas, as hexadecimal numbers
//   {h:number}  wider from here on    {sc:b} {ec:b}      ends of lines: butt, round or square
//   {v:number}  higher from here on   {j:m}              corners: miter, round or bevel
//   {ml:number} miter limit           {wr:n}             nonzero winding rule, else even-odd
//   {hi:t}      numbers are hexadecimal
#include "layout/drawing/PathText.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"

namespace qox::Layout {
namespace {

struct Place {
  double x = 0, y = 0;  // points
};

// Reads the text from front to back, one step at a time. m_text is what is left of it, m_numbers
// what is left of the step in hand. Reading moves the shapes out, so a reader serves only once.
class PathReader {
public:
  explicit PathReader(std::string_view text) : m_text(text) {}

  std::vector<Shape> Read() {
    while (!m_text.empty() && m_text.back() == 0) m_text.remove_suffix(1);
    while (!m_text.empty()) ReadStep();
    // A look at the end of the text, or a text without steps, leaves a shape with nothing to draw.
    std::erase_if(m_shapes, [](const Shape& shape) { return shape.steps.empty(); });
    return std::move(m_shapes);
  }

private:
  void ReadStep() {
    const char letter = Take(1)[0];
    if (letter == '{') return ReadLook();
    m_is_relative = letter >= 'a' && letter <= 'z';
    m_numbers = Take(CountNumbers());
    SkipBlanks();
    // The bend is cleared for each step and given back only to S, so an S that doesn't follow a
    // curve starts with its control point at the pen. Looks return before this and leave the bend
    // as it is.
    const Place bend = std::exchange(m_bend, {});
    switch (m_is_relative ? letter - 'a' + 'A' : letter) {
      case 'M':
        m_pen = ReadPlace();
        Now().MoveTo(Round(m_pen));
        // Further places after the first one of a move are lines.
        if (!m_numbers.empty()) AddLines();
        return;
      case 'L':
        return AddLines();
      case 'H':
        return Repeat([&] { AddLine({ReadNumber(m_pen.x, m_width), m_pen.y}); });
      case 'V':
        return Repeat([&] { AddLine({m_pen.x, ReadNumber(m_pen.y, m_height)}); });
      case 'C':
        return Repeat([&] {
          const Place first = ReadPlace();
          AddCurve(first);
        });
      case 'S':
        m_bend = bend;
        // Mirrors the last control point at the pen: after a curve that ends at {10, 10} with its
        // second control point at {8, 6}, the bend is {-2, -4} and the new point {12, 14}.
        return Repeat([&] { AddCurve({m_pen.x - m_bend.x, m_pen.y - m_bend.y}); });
      case 'Z':
        return Now().Close();  // the pen stays
      case 'E':
        return;
      default:
        QOX_FAIL("invalid path op");
    }
  }

  // Takes what there is if count is greater than the rest, as it is when find has found nothing.
  std::string_view Take(size_t count) {
    const std::string_view taken = m_text.substr(0, count);
    m_text.remove_prefix(taken.size());
    return taken;
  }
  // With nothing but blanks left, the search returns npos, which the minimum turns into the
  // length.
  void SkipBlanks() { m_numbers.remove_prefix(std::min(m_numbers.find_first_not_of(' '), m_numbers.size())); }

  // Up to the letter of the next step; an e may belong to a number.
  size_t CountNumbers() const {
    return static_cast<size_t>(std::ranges::find_if(m_text, [](char c) { return c > '9' && c != 'e' && c != 'E'; }) -
                               m_text.begin());
  }

  template <class Action>
  void Repeat(Action action) {
    // Runs at least once, even without numbers. It ends because ReadNumber removes at least one
    // character while there are some.
    do {
      action();
    } while (!m_numbers.empty());
  }
  void AddLines() {
    Repeat([&] { AddLine(ReadPlace()); });
  }
  void AddLine(Place place) {
    m_pen = place;
    m_bend = {};
    Now().LineTo(Round(m_pen));
  }
  void AddCurve(Place first) {
    // The pen moves only after both places are read, since all places of a relative curve are seen
    // from where it begins.
    const Place second = ReadPlace(), end = ReadPlace();
    m_pen = end;
    m_bend = {second.x - m_pen.x, second.y - m_pen.y};
    Now().CurveTo(Round(first), Round(second), Round(m_pen));
  }

  Place ReadPlace() {
    const double x = ReadNumber(m_pen.x, m_width);
    return {x, ReadNumber(m_pen.y, m_height)};
  }
  double ReadNumber(double pen, double scale) {
    // The first character belongs to the number whatever it is, so a leading minus doesn't end it.
    // A later one does, except behind an e: "10-5" gives 10 and -5, while "1e-3" is one number.
    size_t end = 1;
    const auto belongs = [&](char c) {
      return (c != ',' && c != ' ' && c != '-') || (c == '-' && (m_numbers[end - 1] | 0x20) == 'e');
    };
    while (end < m_numbers.size() && belongs(m_numbers[end])) ++end;
    const double value = ParseNumber(m_numbers.substr(0, end)) * scale;
    m_numbers.remove_prefix(std::min(end, m_numbers.size()));
    if (m_numbers.starts_with(',')) m_numbers.remove_prefix(1);
    SkipBlanks();
    // The pen is already scaled, so only the number just read is multiplied.
    return m_is_relative ? pen + value : value;
  }
  double ParseNumber(StringRef text) const {
    if (m_is_hexadecimal) {
      uint32_t bits = 0;
      text.ParseHexUInt32(&bits);
      return static_cast<int32_t>(bits);
    }
    double value = 0;
    text.ParseDouble(&value);
    // Infinite values and NaN count as 0, so they don't get into the pen.
    return std::isfinite(value) ? value : 0;
  }

  void ReadLook() {
    // Without a closing brace, the rest of the text is taken as the look. One without a colon is
    // ignored.
    const std::string_view look = Take(m_text.find('}'));
    Take(1);
    const size_t colon = look.find(':');
    if (colon != look.npos) SetLook(look.substr(0, colon), look.substr(colon + 1));
  }

  void SetLook(StringRef key, StringRef value) {
    const char first = value.empty() ? '\0' : value[0];
    double number = 0;
    const bool is_number = value.ParseDouble(&number) && std::isfinite(number);
    // Scales multiply with those before: {h:2} and then {h:3} make places 6 times as far apart.
    if (key == "h" && is_number) m_width *= number;
    if (key == "v" && is_number) m_height *= number;
    if (key == "hi") m_is_hexadecimal = first == 't';
    // A new look starts as a copy of the last one without its path, so that whatever isn't set
    // here carries on.
    Shape look = Now();
    look.steps.clear();
    look.points.clear();
    // Lines have one width for both directions, so it grows by the mean of the scales: 1 becomes 3
    // points with scales of 2 and 4.
    if (key == "w" && is_number) look.width = ToUnits({number * (m_width + m_height) / 2});
    if (key == "ml" && is_number) look.miter_limit = number;
    if (key == "j")
      look.join = first == 'm' ? Shape::Join::miter : first == 'r' ? Shape::Join::round : Shape::Join::bevel;
    if (key == "sc" || key == "ec")
      look.cap = first == 's' ? Shape::Cap::square : first == 'r' ? Shape::Cap::round : Shape::Cap::butt;
    if (key == "wr") look.even_odd = first != 'n';
    if (key == "s") value.Trim(" ").ParseHexUInt32(&look.stroke);
    if (key == "f") value.Trim(" ").ParseHexUInt32(&look.fill);
    // A shape has one look for all of its path. While it has no steps, looks are gathered in it;
    // afterwards each one begins another shape, so what is drawn already keeps its own.
    if (Now().steps.empty())
      Now() = std::move(look);
    else
      m_shapes.push_back(std::move(look));
  }

  Shape& Now() { return m_shapes.back(); }
  static Vec Round(Place place) { return {ToUnits({place.x}), ToUnits({place.y})}; }

  std::string_view m_text, m_numbers;  // the latter are those of the step in hand
  // Begins with one shape, so that Now has something to return before the first step.
  std::vector<Shape> m_shapes{1};
  Place m_pen, m_bend;  // the latter from the pen to the last control point of a curve
  double m_width = 1, m_height = 1;
  bool m_is_relative = false, m_is_hexadecimal = false;
};

}  // namespace

std::vector<Shape> ReadPathText(StringRef text) { return PathReader(text.View()).Read(); }

void FitAroundPen(Shape& shape, Points size) {
  // minmax needs at least one point.
  if (shape.points.empty()) return;
  const auto [left, right] = std::ranges::minmax(shape.points, {}, &Vec::x);
  const auto [top, bottom] = std::ranges::minmax(shape.points, {}, &Vec::y);
  const Unit longer = std::max(right.x - left.x, bottom.y - top.y);
  // The longer side gets the wanted size and the other one keeps its proportion; points that all
  // lie in one place are only moved. With 200 by 100 units and a size of 100 units, the scale is
  // 0.5, and places reach from -50 to 50 across and from -25 to 25 down.
  const double scale = longer > 0 ? size.value * kUnitsPerPoint / longer : 1;
  const double x = (left.x + right.x) / 2.0, y = (top.y + bottom.y) / 2.0;
  for (Vec& point : shape.points)
    point = {static_cast<Unit>(std::lround((point.x - x) * scale)),
             static_cast<Unit>(std::lround((point.y - y) * scale))};
}

}  // namespace qox::Layout

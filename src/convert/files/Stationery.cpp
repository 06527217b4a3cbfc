/*
 * Draws sheets of paper with patterns, each as a new document of one page. The functions make a
 * sheet, which checks the size and fills the background, then work out how many marks fit, collect
 * them in shapes, draw these and take the document. Lengths come in inches or points and become
 * whole layout units, in which places are counted. The number of marks is checked before they are
 * made, so that a tiny spacing can't fill the memory.
 */
#include "convert/files/Stationery.h"

#include <cmath>
#include <numbers>

#include "base/core/Exception.h"
#include "layout/drawing/Shape.h"
#include "pdf/flow/FlowToPDFStream.h"

namespace qox::PDF {
namespace {

using Layout::Shape;
using Layout::Unit;
using Layout::Vec;

constexpr double kPointsPerInch = 72;
constexpr Unit kLeastSpacing = 2, kLeastSize = 8;
constexpr int64_t kMostMarks = 1000000;  // lines or dots

Unit FromInches(double inches) { return Layout::ToUnits({inches * kPointsPerInch}); }
Unit FromPoints(double points) { return Layout::ToUnits({points}); }

class Sheet {
public:
  explicit Sheet(const Paper& paper)
      : m_size{FromInches(paper.width), FromInches(paper.height)}, m_output(m_doc, m_info, {.structure = false}) {
    // Comparisons with both zero and the largest unit keep the later sums of places on the paper
    // within their range.
    const bool is_paper = std::isfinite(paper.width) && std::isfinite(paper.height) && m_size.x > 0 && m_size.y > 0 &&
                          m_size.x < Layout::kMostUnits && m_size.y < Layout::kMostUnits;
    QOX_REQUIRE(is_paper, "The size of the paper is out of range");
    m_output.BeginPage(m_size);
    m_output.FillRect({0, 0, m_size.x, m_size.y}, paper.color);
  }

  Vec GetSize() const { return m_size; }
  // How many places with this distance there are between both ends of so much room.
  static int64_t Count(int64_t room, Unit spacing) { return std::max<int64_t>((room - 1) / spacing, 0); }
  // Nothing lies on the edges: a room of 100 units with a spacing of 10 has (100 - 1) / 10 = 9
  // places, from 10 to 90.
  int64_t CountAcross(Unit spacing) const { return Count(std::max(m_size.x, kLeastSize), spacing); }
  int64_t CountDown(Unit spacing) const { return Count(std::max(m_size.y, kLeastSize), spacing); }
  static void Check(int64_t marks) { QOX_REQUIRE(marks <= kMostMarks, "The pattern is too fine for the paper"); }

  void Draw(Shape shape) { m_output.AddShape(std::make_shared<const Shape>(std::move(shape))); }
  // Has to be the last call, since it ends the page that the constructor began.
  PDFDoc Take() {
    m_output.EndPage();
    return m_doc;
  }

private:
  PDFDoc m_doc;
  RunInfo m_info;
  Vec m_size;
  // Stays behind the document and the run info: members are made in this order, and the stream is
  // made from those two.
  FlowToPDFStream m_output;
};

Unit GetSpacing(double points) {
  QOX_REQUIRE(std::isfinite(points), "The spacing is out of range");
  // Counting divides by the spacing, so zero or a negative one must not get through.
  return std::max(FromPoints(points), kLeastSpacing);
}

Shape MakeLines(const Pen& pen) {
  Shape lines;
  lines.stroke = pen.color;
  lines.width = std::max(FromPoints(pen.width), 0);
  return lines;
}

void AddLine(Shape& lines, Vec from, Vec to) {
  lines.MoveTo(from);
  lines.LineTo(to);
}

}  // namespace

PDFDoc MakeBlankPaper(const Paper& paper) { return Sheet(paper).Take(); }

PDFDoc MakeGridPaper(const Paper& paper, double spacing, const Pen& pen) {
  // An interval of 0 means that there are no major lines, so their width doesn't matter.
  return MakeGraphPaper(paper, spacing, pen, pen.width, 0);
}

PDFDoc MakeGraphPaper(const Paper& paper, double spacing, const Pen& pen, double major_width, int32_t interval) {
  Sheet sheet(paper);
  const Unit step = GetSpacing(spacing);
  const int64_t across = sheet.CountAcross(step), down = sheet.CountDown(step);
  Sheet::Check(across + down);
  const Vec size = sheet.GetSize();
  Shape minor = MakeLines(pen), major = MakeLines({major_width, pen.color});
  // Counts from 0, so with an interval of 5 the first, sixth and eleventh lines are major. The
  // test for 0 comes first, as nothing can be divided by it.
  const auto choose = [&](int64_t i) -> Shape& { return interval && i % interval == 0 ? major : minor; };
  for (int64_t i = 0; i < across; ++i) {
    const auto x = static_cast<Unit>((i + 1) * step);
    AddLine(choose(i), {x, 0}, {x, size.y});
  }
  for (int64_t i = 0; i < down; ++i) {
    const auto y = static_cast<Unit>((i + 1) * step);
    AddLine(choose(i), {0, y}, {size.x, y});
  }
  sheet.Draw(std::move(minor));
  // Drawn last, so that major lines lie over the minor ones where they cross.
  sheet.Draw(std::move(major));
  return sheet.Take();
}

PDFDoc MakeLinedPaper(const Paper& paper, const RuledPaper& rules) {
  Sheet sheet(paper);
  const Vec size = sheet.GetSize();
  const Unit step = GetSpacing(rules.spacing), top = FromInches(rules.top), margin = FromInches(rules.margin);
  // In 64 bits, as large margins may take more than the paper has. The room is then negative, and
  // the count 0.
  const int64_t room = std::max(size.y, kLeastSize) - int64_t{top} - FromInches(rules.bottom);
  const int64_t count = Sheet::Count(room, step);
  Sheet::Check(count);
  Shape lines = MakeLines(rules.pen);
  for (int64_t i = 1; i <= count; ++i) {
    // The first line lies one step below the top margin: with a top of 100 and a step of 30 units,
    // lines are at 130, 160 and so on.
    const auto y = static_cast<Unit>(top + i * step);
    AddLine(lines, {0, y}, {size.x, y});
  }
  sheet.Draw(std::move(lines));
  // The margin lines run from the upper edge of the paper down to the last ruled line, or to the
  // top margin if there is none.
  const auto end = static_cast<Unit>(top + count * step);
  const std::pair<Unit, uint32_t> margins[] = {{margin, rules.left_color}, {size.x - margin, rules.right_color}};
  for (const auto& [x, color] : margins) {
    Shape line = MakeLines({rules.pen.width, color});
    AddLine(line, {x, 0}, {x, end});
    sheet.Draw(std::move(line));
  }
  return sheet.Take();
}

PDFDoc MakeMusicPaper(const Paper& paper, double margin, int32_t staves, double spacing, const Pen& pen) {
  Sheet sheet(paper);
  constexpr int kLines = 5;
  Sheet::Check(int64_t{staves} * kLines);
  const Vec size = sheet.GetSize();
  const Unit edge = std::max(FromInches(margin), 2), step = GetSpacing(spacing);
  Shape lines = MakeLines(pen);
  const int64_t used = int64_t{kLines} * (lines.width + step) * staves;
  // Shares what the staves leave among the gaps between them; a single stave has none, and would
  // divide by 0. On 1000 units with edges of 100, a step of 10 and a width of 1, four staves use 5
  // * 11 * 4 = 220, and a gap is (1000 - 200 - 220) / 3 = 193.
  const int64_t gap = staves > 1 ? (size.y - 2 * int64_t{edge} - used) / (staves - 1) : 0;
  int64_t y = edge;
  for (int32_t i = 0; i < staves; ++i, y += gap) {
    for (int line = 0; line < kLines; ++line) {
      // Steps come before lines: in that example the first stave has lines from 110 to 150, and
      // the second begins at 150 + 193 + 10 = 353.
      y += step;
      AddLine(lines, {edge, static_cast<Unit>(y)}, {size.x - edge, static_cast<Unit>(y)});
    }
  }
  sheet.Draw(std::move(lines));
  return sheet.Take();
}

PDFDoc MakeDottedPaper(const Paper& paper, double spacing, const Pen& pen, bool is_isometric) {
  Sheet sheet(paper);
  // Lines may have a width of 0, but a dot without a size would be nothing.
  QOX_REQUIRE(std::isfinite(pen.width) && pen.width > 0, "The size of the dots is out of range");
  const Unit step = GetSpacing(spacing);
  // Rows at this distance make triangles with equal sides: a step of 20 gives 17.32, rounded to
  // 17.
  const Unit pitch = is_isometric ? std::max(static_cast<Unit>(std::lround(step * std::numbers::sqrt3 / 2)), 1) : step;
  const int64_t columns = sheet.CountAcross(step), rows = sheet.CountDown(pitch);
  Sheet::Check(columns * rows);
  Shape dots;
  dots.fill = pen.color;
  // The pen's width is the diameter. At least one unit remains, so that fine dots don't vanish in
  // the rounding.
  const Unit radius = std::max(FromPoints(pen.width / 2), 1);
  for (int64_t row = 1; row <= rows; ++row) {
    // Every second row moves by half a step, so its dots stand between those above: 30, 50, 70
    // under 20, 40, 60.
    const Unit shift = is_isometric && row % 2 == 0 ? step / 2 : 0;
    for (int64_t column = 1; column <= columns; ++column)
      dots.AddCircle({static_cast<Unit>(column * step) + shift, static_cast<Unit>(row * pitch)}, radius);
  }
  sheet.Draw(std::move(dots));
  return sheet.Take();
}

}  // namespace qox::PDF

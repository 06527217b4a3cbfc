/*
 * Reads the small charts from the extensions of a sheet and draws them as shapes. ReadSparklines
 * makes one look for each group, which its members share, and leaves the source as text; whoever
 * draws resolves it to numbers and hands these to DrawSparkline. There a Drawer finds the lowest
 * and highest value once, works in shares from 0 to 1 of its room, and turns them into units at
 * the very end. The axis is added first, then the line or the columns, and markers last.
 */
#include "ooxml/sheet/objects/Sparklines.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/x.h"
#include "io/schema/office/x14.h"
#include "io/schema/office/xm.h"

namespace qox::Sheets {

namespace {

namespace tok = XML::tok;
namespace x14 = XML::x14;
using Kind = SparklineLook::Kind;
using Layout::Shape;
using Layout::Unit;
using Layout::Vec;
using XML::Node;

constexpr uint32_t kBlack = 0xFF000000;
constexpr uint32_t kAccent = 4;        // of the theme
constexpr Unit kPadding = 40;          // around the chart
constexpr double kShareOfWidth = 0.9;  // of the cell
constexpr Unit kMarkerRadius = 60;
constexpr double kLeastColumn = 0.05;   // of the height, so that the lowest value is seen
constexpr double kShareOfColumn = 0.8;  // of its room

// Colors that the group doesn't name are black, except that of the series, which comes from the
// theme.
SparklineLook ReadLook(const Node& group, const CellColors& colors) {
  using Group = x14::SparklineGroup;
  constexpr OOXML::TokenRow<Kind> kKinds[] = {{tok::column, Kind::columns}, {tok::stacked, Kind::signs}};
  const auto find = [&](XML::Name name) { return colors.Find(group.Child(name)).value_or(kBlack); };
  // The file may hold a color for something that is switched off, so the switch decides and not
  // the color.
  const auto find_if = [&](XML::Attribute<bool> is_shown, XML::Name name) {
    return group.Get(is_shown).value_or(false) ? std::optional(find(name)) : std::nullopt;
  };
  SparklineLook look;
  // A missing or unknown type gives a line.
  look.kind = OOXML::Map(kKinds, group.Get(Group::type), Kind::line);
  look.width = Layout::ToUnits({group.Get(Group::lineWeight).value_or(0.75)});
  look.color = group.Child(x14::el::colorSeries) ? find(x14::el::colorSeries) : colors.GetThemeColor(kAccent);
  look.axis = find_if(Group::displayXAxis, x14::el::colorAxis);
  look.markers = find_if(Group::markers, x14::el::colorMarkers);
  look.first = find_if(Group::first, x14::el::colorFirst);
  look.last = find_if(Group::last, x14::el::colorLast);
  look.high = find_if(Group::high, x14::el::colorHigh);
  look.low = find_if(Group::low, x14::el::colorLow);
  return look;
}

class Drawer {
public:
  // Keeps references to the look and the values, which must outlive it. A cell of 2000 by 600
  // leaves 2000 * 0.9 - 80 = 1720 by 600 - 160 = 440, with the corner at 140, 80. The corner is
  // computed from m_width, so that member has to be declared before it.
  Drawer(const SparklineLook& look, const std::vector<double>& values, Vec size)
      : m_look(look),
        m_values(values),
        m_width(size.x * kShareOfWidth - 2 * kPadding),
        m_height(size.y - 4 * kPadding),
        m_corner{(size.x - m_width) / 2, 2.0 * kPadding} {
    // Needs at least one value; DrawSparkline sees to that.
    const auto [low, high] = std::ranges::minmax(values);
    m_low = low, m_high = high;
  }

  std::vector<std::shared_ptr<const Shape>> Draw() {
    // In a tiny cell the padding leaves no room, and nothing is drawn.
    if (!(m_width > 0 && m_height > 0)) return {};
    if (m_look.axis) DrawAxis();
    m_look.kind == Kind::line ? DrawLine() : DrawColumns();
    // Moves the shapes out, so Draw can be called just once.
    return std::move(m_shapes);
  }

private:
  // The reference stays valid while the list grows, because the list holds pointers and not the
  // shapes themselves.
  Shape& Add() {
    const auto shape = std::make_shared<Shape>();
    m_shapes.push_back(shape);
    return *shape;
  }

  Vec Find(double across, double down) const {  // both from 0 to 1
    return {static_cast<Unit>(std::lround(m_corner.x + across * m_width)),
            static_cast<Unit>(std::lround(m_corner.y + down * m_height))};
  }
  // The highest value is at 0, the top. Equal values lie in the middle, which also avoids a
  // division by zero.
  double FindDown(double value) const { return m_high > m_low ? (m_high - value) / (m_high - m_low) : 0.5; }
  double FindAcross(size_t index) const {
    return m_values.size() > 1 ? double(index) / double(m_values.size() - 1) : 0.5;
  }

  // Where columns begin: at 0, if it lies between the lowest and the highest value
  double FindBase() const {
    if (m_look.kind == Kind::signs) return 0.5;
    // Without negative values columns stand on the lower edge, without positive ones they hang
    // from the upper. From -2 to 6 the base is at 6 / 8 = 0.75.
    return m_low >= 0 ? 1 : m_high <= 0 ? 0 : FindDown(0);
  }

  // The later rule wins.
  std::optional<uint32_t> FindColor(size_t index) const {
    std::optional<uint32_t> color = m_look.markers;
    const auto take = [&color](bool is_one, const std::optional<uint32_t>& own) {
      if (is_one && own) color = own;
    };
    take(index == 0, m_look.first);
    take(index + 1 == m_values.size(), m_look.last);
    // Every value equal to the lowest or the highest is marked, not just the first such one. A
    // last value that is also the highest gets the color for the highest, if there is one.
    take(m_values[index] == m_low, m_look.low);
    take(m_values[index] == m_high, m_look.high);
    return color;
  }

  void DrawAxis() {
    Shape& line = Add();
    line.stroke = *m_look.axis;
    line.width = 20;
    // A line that doesn't reach 0 has its axis at the bottom, even if all its values are negative,
    // where FindBase would give the top.
    const double down = m_look.kind == Kind::line && (m_low > 0 || m_high < 0) ? 1 : FindBase();
    line.MoveTo(Find(0, down));
    line.LineTo(Find(1, down));
  }

  void DrawLine() {
    // A single value makes no line, but can still have a marker.
    if (m_values.size() > 1) {
      Shape& line = Add();
      line.stroke = m_look.color;
      line.width = m_look.width;
      line.join = Shape::Join::round;
      for (size_t i = 0; i < m_values.size(); ++i) {
        const Vec place = Find(FindAcross(i), FindDown(m_values[i]));
        i ? line.LineTo(place) : line.MoveTo(place);
      }
    }
    for (size_t i = 0; i < m_values.size(); ++i) {
      const std::optional<uint32_t> color = FindColor(i);
      if (!color) continue;
      Shape& marker = Add();
      marker.fill = *color;
      marker.AddCircle(Find(FindAcross(i), FindDown(m_values[i])), kMarkerRadius);
    }
  }

  void DrawColumns() {
    const double base = FindBase(), step = 1.0 / double(m_values.size());
    for (size_t i = 0; i < m_values.size(); ++i) {
      const double value = m_values[i];
      if (m_look.kind == Kind::signs && value == 0) continue;
      // A zero points up, unless the base is the upper edge, where columns have room only below.
      const bool is_up = value > 0 || (value == 0 && base > 0);
      // Columns of equal values take the full height, since FindDown would put them all at half.
      double end = m_look.kind == Kind::signs ? (is_up ? 0 : 1) : m_high > m_low ? FindDown(value) : is_up ? 0 : 1;
      // From 2 to 8 the value 2 would end at 1, right on the base; this moves its end to 0.95.
      end = is_up ? std::min(end, base - kLeastColumn) : std::max(end, base + kLeastColumn);
      Shape& column = Add();
      column.fill = FindColor(i).value_or(m_look.color);
      // Half of the free share lies on each side: the second of four columns goes from 1.1 * 0.25
      // = 0.275 to 1.9 * 0.25 = 0.475.
      const Vec corner = Find((double(i) + (1 - kShareOfColumn) / 2) * step, std::min(base, end));
      const Vec other = Find((double(i) + (1 + kShareOfColumn) / 2) * step, std::max(base, end));
      column.AddRect({corner.x, corner.y, other.x - corner.x, other.y - corner.y});
    }
  }

  const SparklineLook& m_look;
  const std::vector<double>& m_values;
  const double m_width, m_height;
  const Point m_corner;
  double m_low = 0, m_high = 0;
  std::vector<std::shared_ptr<const Shape>> m_shapes;
};

}  // namespace

std::vector<Sparkline> ReadSparklines(const Node& sheet, const CellColors& colors) {
  std::vector<Sparkline> sparklines;
  const Node* extensions = sheet.Child(XML::x::el::extLst);
  for (const Node* one = extensions ? extensions->First() : nullptr; one; one = one->Next()) {
    const Node* groups = one->Child(x14::el::sparklineGroups);
    for (const Node* group = groups ? groups->First() : nullptr; group; group = group->Next()) {
      const auto look = std::make_shared<const SparklineLook>(ReadLook(*group, colors));
      const Node* members = group->Child(x14::el::sparklines);
      for (const Node* member = members ? members->First() : nullptr; member; member = member->Next()) {
        const Node *source = member->Child(XML::xm::el::f), *cell = member->Child(XML::xm::el::sqref);
        // Of several ranges only the first counts, and of that its first cell. A member without a
        // source or a readable range is left out.
        const auto range = cell ? ParseRange(cell->Text().SplitAtChar(' ').first) : std::nullopt;
        if (source && range) sparklines.push_back({range->first, source->Text(), look});
      }
    }
  }
  return sparklines;
}

std::vector<std::shared_ptr<const Shape>> DrawSparkline(const SparklineLook& look, const std::vector<double>& values,
                                                        Vec size) {
  return values.empty() ? std::vector<std::shared_ptr<const Shape>>() : Drawer(look, values, size).Draw();
}

}  // namespace qox::Sheets

/*
 * Draws what a cell shows besides its text: a fill, a checkbox, a bar and an icon. PutFigures adds
 * one figure of the cell's size, and a FigurePainter appends shapes to it. Their order matters,
 * because later shapes lie over earlier ones: the fill comes first, the icon last. Fill and
 * checkbox are measured by the whole cell, bar and icon by the room within its padding.
 */
#include "ooxml/sheet/pages/CellFigures.h"

#include "layout/elements/insets/Canvas.h"
#include "ooxml/sheet/rules/RuleIcons.h"

namespace qox::Sheets {

namespace {

using Layout::Area;
using Layout::Gradient;
using Layout::Shape;
using Layout::Unit;

constexpr Unit kPaddingDown = 40;
constexpr uint32_t kWhite = 0xFFFFFFFF, kBlack = 0xFF000000;

class FigurePainter {
public:
  explicit FigurePainter(Layout::Figure& figure) : m_figure(figure) {}

  // Gradients are stored for a square.
  void AddFill(const CellFill& fill, const Area& area) {
    // The fill must have a gradient or a hatch, since without the first the second is read
    // unasked.
    auto shape = std::make_shared<Shape>();
    shape->AddRect(area);
    if (fill.gradient) {
      Gradient gradient = *fill.gradient;
      const auto stretch = [](Unit length, Unit side) {
        // Multiplied in 64 bits, as two lengths could overflow a unit. Half of kGradientSize
        // becomes 1500 in an area 3000 wide.
        return static_cast<Unit>(int64_t{length} * side / CellFill::kGradientSize);
      };
      gradient.start = {area.x + stretch(gradient.start.x, area.width),
                        area.y + stretch(gradient.start.y, area.height)};
      gradient.direction = {stretch(gradient.direction.x, area.width), stretch(gradient.direction.y, area.height)};
      shape->fill_gradient = std::make_shared<const Gradient>(std::move(gradient));
    } else {
      // The division drops the rest, and the 2 more tiles cover it: for an area of 100 and a tile
      // of 8 that is 12 + 2 = 14.
      const OOXML::PatternTile& tile = *fill.hatch;
      shape->picture = std::make_shared<const Layout::Picture>(
          Layout::Picture{.source = tile.source,
                          .area = {area.x, area.y, tile.size.x, tile.size.y},
                          .tiles_across = area.width / tile.size.x + 2,  // a single one would be no pattern
                          .tiles_down = area.height / tile.size.y + 2});
    }
    m_figure.shapes.push_back(std::move(shape));
  }

  // Axis and length are shares of the room, and a negative length goes to the other side of the
  // axis. With the axis at 0.4 and a length of -0.2, the bar lies between 0.2 and 0.4; counted
  // from the right, between 0.6 and 0.8.
  void AddBar(const BarLook& look, float length, const Area& room) {
    const auto find_place = [&](float share) {
      const float place = look.is_from_right ? 1 - share : share;
      return room.x + static_cast<Unit>(place * static_cast<float>(room.width));
    };
    const Unit axis = find_place(look.axis), end = find_place(look.axis + length);
    // A bar without length has no rectangle, but its axis is still drawn.
    if (axis != end) {
      auto shape = std::make_shared<Shape>();
      const Area area{std::min(axis, end), room.y, std::abs(end - axis), room.height};
      shape->AddRect(area);
      shape->fill = length < 0 ? look.negative_color : look.color;
      // Begins with the full color at the axis and fades to white at the end, so it is turned by
      // 180 degrees when the bar runs to the left.
      if (look.is_gradient)
        shape->fill_gradient = std::make_shared<const Gradient>(Gradient::CreateGradientFromBox(
            end < axis ? 180 : 0, area, Gradient::Type::linear, {{0, shape->fill}, {1, kWhite}}));
      shape->stroke = look.border;
      shape->width = kLine;
      m_figure.shapes.push_back(std::move(shape));
    }
    // The upper 8 bits are the opacity; at 0 there is no axis to draw.
    if (!(look.axis_color >> 24)) return;
    auto line = std::make_shared<Shape>();
    line->MoveTo({axis, room.y});
    line->LineTo({axis, room.y + room.height});
    line->stroke = look.axis_color;
    line->width = kLine;
    line->dashes = {40};
    m_figure.shapes.push_back(std::move(line));
  }

  // White, or black with a white mark
  void AddCheckbox(bool is_ticked, const Area& cell) {
    constexpr Unit kSide = 340;
    // The box has a fixed size and is centered; in a smaller cell it reaches out equally on both
    // sides.
    const Layout::Vec corner{cell.x + (cell.width - kSide) / 2, cell.y + (cell.height - kSide) / 2};
    auto box = std::make_shared<Shape>();
    box->AddRect({corner.x, corner.y, kSide, kSide});
    box->fill = is_ticked ? kBlack : kWhite;
    box->stroke = kBlack;
    box->width = 28;
    m_figure.shapes.push_back(std::move(box));
    if (!is_ticked) return;
    auto mark = std::make_shared<Shape>();
    // The points of the mark count from the corner of the box and fit its side of 340, so they
    // have to change with it.
    mark->MoveTo(corner + Layout::Vec{70, 165});
    mark->LineTo(corner + Layout::Vec{145, 250});
    mark->LineTo(corner + Layout::Vec{270, 95});
    mark->stroke = kWhite;
    mark->width = 40;
    m_figure.shapes.push_back(std::move(mark));
  }

  void AddIcon(const IconName& icon, Layout::Justification side, Layout::Alignment down, const Area& room) {
    const Unit size = Layout::ToUnits({kIconSize});
    const Unit free_across = room.width - size, free_down = room.height - size;
    // The middle of the icon, from which the points of DrawIcon count. At the start and the top it
    // lies half an icon inside the room.
    Unit x = room.x + size / 2, y = room.y + size / 2;
    if (side == Layout::Justification::end) x += free_across;
    if (side == Layout::Justification::center) x += free_across / 2;
    if (down == Layout::Alignment::end) y += free_down;
    if (down == Layout::Alignment::middle) y += free_down / 2;
    for (Shape& shape : DrawIcon(icon)) {
      for (Layout::Vec& point : shape.points) point = {point.x + x, point.y + y};
      m_figure.shapes.push_back(std::make_shared<const Shape>(std::move(shape)));
    }
  }

private:
  static constexpr Unit kLine = 3;
  Layout::Figure& m_figure;
};

}  // namespace

// A bar needs an effect as well, since its length is read from there without a check.
void PutFigures(const CellFigures& figures, const Area& cell, Layout::Justification side, Layout::Alignment down,
                Layout::ContentNode& into) {
  if (figures.IsEmpty()) return;
  auto& figure = into.Add<Layout::Canvas>(Layout::Vec{}).Add<Layout::Figure>();
  figure.size = {cell.width, cell.height};
  FigurePainter painter(figure);
  if (figures.fill) painter.AddFill(*figures.fill, cell);
  // Never negative: a cell 60 high gives a room of 0, not -20.
  const Area room{cell.x + kCellPadding, cell.y + kPaddingDown, std::max(cell.width - 2 * kCellPadding, 0),
                  std::max(cell.height - 2 * kPaddingDown, 0)};
  if (figures.checkbox) painter.AddCheckbox(figures.checkbox->text == "TRUE", cell);
  if (figures.bar) painter.AddBar(*figures.bar, figures.effect->length, room);
  // Beside a value the icon stands at the start; if the value is hidden, it takes the side where
  // the value would be.
  if (figures.effect && figures.effect->icon.set != XML::Token())
    painter.AddIcon(figures.effect->icon, figures.effect->hides_value ? side : Layout::Justification::start, down,
                    room);
}

}  // namespace qox::Sheets

/*
 * Turns image and visual brushes into paints. Both kinds read a viewbox and a viewport, get one
 * picture object, an image or a form with the drawn visual, and hand it to MakeTiles with a matrix
 * to the space of the brush. A brush that doesn't repeat draws this picture once, within a frame
 * if it needs cutting; one that repeats becomes a tiling pattern with a cell from MakeCell.
 * Images, forms and patterns are kept by key and used again.
 */
#include "convert/xps/brushes/TilePaint.h"

#include "convert/xps/package/XpsValues.h"
#include "convert/xps/paths/XpsElements.h"
#include "io/schema/office/xps.h"
#include "pdf/image/Image.h"

namespace qox::XPS {
namespace {

namespace xps = XML::xps;

constexpr int kTileDecimals = 6;  // brushes may show a visual much larger than it is
constexpr double kUnitsPerInch = 96;
constexpr double kMostTiles = 1e7;  // more than anybody could see, while readers draw for hours

struct TileFrame {
  Rect box, port;  // what is shown, and where
  double GetScaleX() const { return (port.x2 - port.x1) / (box.x2 - box.x1); }
  double GetScaleY() const { return (port.y2 - port.y1) / (box.y2 - box.y1); }
  // From the box to the port
  Matrix2D GetMatrix() const {
    const double x = GetScaleX(), y = GetScaleY();
    // A box from 20 to 120 shown in a port from 10 to 60 has scale 0.5 and offset 0: 20 leads to
    // 10 and 120 to 60.
    return {x, 0, 0, y, port.x1 - box.x1 * x, port.y1 - box.y1 * y};
  }
  bool HasArea() const { return box.x2 > box.x1 && box.y2 > box.y1 && port.x2 > port.x1 && port.y2 > port.y1; }
};

TileFrame ReadFrame(const XML::Node& brush) {
  const auto box = ReadRect(brush.Get(xps::PictureBrush::Viewbox)),
             port = ReadRect(brush.Get(xps::PictureBrush::Viewport));
  QOX_REQUIRE(box, "A brush has no viewbox");
  QOX_REQUIRE(port, "A brush has no viewport");
  return {*box, *port};
}

struct TileMode {
  bool repeats, flips_x, flips_y;
};
TileMode ReadMode(const XML::Node& brush) {
  const StringRef mode = brush.Get(xps::PictureBrush::TileMode).value_or(StringRef());
  const bool flips_both = mode == "FlipXY";
  const bool flips_x = flips_both || mode == "FlipX", flips_y = flips_both || mode == "FlipY";
  return {mode == "Tile" || flips_x || flips_y, flips_x, flips_y};
}

// The cell is a tile, or two by two when they are mirrored. The other ones lie to the right of the port and below it.
SDF::Obj& MakeCell(SDF::Obj& picture, const Matrix2D& in_port, const Rect& port, bool is_cut, TileMode mode,
                   const Matrix2D& place, SDF::Document& doc) {
  const double width = port.x2 - port.x1, height = port.y2 - port.y1;
  const Rect area(port.x1, port.y1, port.x2 + (mode.flips_x ? width : 0), port.y2 + (mode.flips_y ? height : 0));
  XpsOutput cell(doc, area, kTileDecimals, false);
  for (int x = 0; x <= mode.flips_x; ++x)
    for (int y = 0; y <= mode.flips_y; ++y) {
      // The group ends the clip of this tile, which would otherwise cut the next ones too.
      const XpsOutput::Group group(cell);
      if (is_cut) {
        const double left = x ? port.x2 : port.x1, top = y ? port.y2 : port.y1;
        cell.Write(GetRectPath({left, top, left + width, top + height}, kTileDecimals));
        cell.Write("W n\n");
      }
      // Mirrors at the far edge of the port: x becomes 2 * x2 - x, so the copy of a port from 10
      // to 30 fills 30 to 50.
      const Matrix2D mirror(x ? -1 : 1, 0, 0, y ? -1 : 1, x ? 2 * port.x2 : 0, y ? 2 * port.y2 : 0);
      cell.Draw(picture, mirror * in_port);
    }
  return cell.FinishPattern(area, place);
}

// `in_port` leads from the picture to the brush's space.
XpsPaint MakeTiles(const XpsProperty& brush, const TileFrame& frame, SDF::Obj& picture, const Matrix2D& in_port,
                   bool is_cut, const XpsPlace& place, XpsRun& run) {
  const Matrix2D matrix = GetBrushMatrix(brush, place);
  const TileMode mode = ReadMode(*brush.element);
  XpsPaint paint{.opacity = place.opacity};
  if (mode.repeats) {
    const Rect &area = place.out.GetArea(), &port = frame.port;
    const double size =
        std::abs(matrix.m_a * matrix.m_d - matrix.m_b * matrix.m_c) * (port.x2 - port.x1) * (port.y2 - port.y1);
    // Multiplied rather than divided, so a tile squeezed to nothing fails here for an area that
    // isn't empty, with no division by zero.
    QOX_REQUIRE((area.x2 - area.x1) * (area.y2 - area.y1) <= size * kMostTiles, "The tiles of a brush are too small");
    paint.pattern = &brush.home->GetMade().Get(GetBrushKey(brush, "tiles", matrix, place), [&]() -> SDF::Obj& {
      return MakeCell(picture, in_port, frame.port, is_cut, mode, matrix, run.doc);
    });
    return paint;
  }
  paint.picture = &picture;
  paint.place = matrix * in_port;
  if (!is_cut) return paint;
  PathStorage port;
  port.MoveTo(frame.port.x1, frame.port.y1);
  port.LineTo(frame.port.x2, frame.port.y1);
  port.LineTo(frame.port.x2, frame.port.y2);
  port.LineTo(frame.port.x1, frame.port.y2);
  port.Close();
  // The corners go through the matrix one by one, as the port of a turned brush is no upright
  // rectangle.
  AppendPath(paint.frame, port, matrix, place.out.GetDecimals());
  return paint;
}

// The form shows the box alone, so that brushes with other boxes have other forms.
SDF::Obj& MakeVisual(const XpsProperty& visual, const Rect& box, const XpsPlace& place, XpsRun& run) {
  XpsOutput form(run.doc, box, kTileDecimals, false);
  DrawElement(*visual.element, {form, {}, visual.home, 1, place.level + 1}, run);
  SDF::Obj& made = form.FinishForm();
  // Kept for later brushes that find the form made and don't draw it again: each use adds this
  // weight to its own output.
  run.weights[&made] = form.GetWeight();
  return made;
}

}  // namespace

XpsPaint MakeImagePaint(const XpsProperty& brush, const XpsPlace& place, XpsRun& run) {
  const TileFrame frame = ReadFrame(*brush.element);
  const auto source = brush.element->Get(xps::PictureBrush::ImageSource);
  QOX_REQUIRE(source, "ImageBrush: ImageSource is not specified");
  // Returns before the scales are asked for, which would divide by zero for an empty box, and
  // before the image is made.
  if (!frame.HasArea()) return {.opacity = 0};
  SDF::Obj& object = run.pictures.Get(*source, brush.home->GetPart());
  const PDF::Image image(&object);
  const auto get_length = [](int pixels, double resolution) {
    // 300 pixels at 150 per inch are 192 units; without a resolution a pixel is one unit.
    return pixels * kUnitsPerInch / (resolution > 0 ? resolution : kUnitsPerInch);
  };
  const double width = get_length(image.GetImageWidth(), image.GetHRes());
  const double height = get_length(image.GetImageHeight(), image.GetVRes());
  constexpr double kFreedom = 1e-3;
  // A clip is needed only where the image sticks out of the box; the tolerance keeps rounded sizes
  // from causing one.
  const bool is_cut = frame.box.x1 > kFreedom || frame.box.y1 > kFreedom || width > frame.box.x2 + kFreedom ||
                      height > frame.box.y2 + kFreedom;
  // A PDF image fills the unit square with its first row at the top, at 1. In the brush y grows
  // downwards, so the matrix turns it over: 1 leads to 0, and 0 to the height.
  return MakeTiles(brush, frame, object, frame.GetMatrix() * Matrix2D(width, 0, 0, -height, 0, height), is_cut, place,
                   run);
}

XpsPaint MakeVisualPaint(const XpsProperty& brush, const XpsPlace& place, XpsRun& run) {
  const TileFrame frame = ReadFrame(*brush.element);
  const XpsProperty visual =
      GetProperty(*brush.element, xps::PictureBrush::Visual, {xps::el::VisualBrush_Visual}, *brush.home);
  if (!frame.HasArea() || !visual.element) return {.opacity = 0};
  const std::string key =
      std::to_string(reinterpret_cast<uintptr_t>(visual.element)) + "visual" + GetRectPath(frame.box, kTileDecimals);
  SDF::Obj& form =
      visual.home->GetMade().Get(key, [&]() -> SDF::Obj& { return MakeVisual(visual, frame.box, place, run); });
  place.out.AddWeight(run.weights[&form]);
  // Nothing is left to cut, as the form was made for the box alone.
  return MakeTiles(brush, frame, form, frame.GetMatrix(), false, place, run);
}

}  // namespace qox::XPS

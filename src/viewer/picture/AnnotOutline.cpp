/*
 * Writes the appearance of an annotation as text, provided that it consists of plain paths.
 * DrawOutline sorts out the kinds and flags, places the appearance in units of the page as it is
 * shown, and lets an Outline read its content. Outline goes through the elements, into forms as
 * well, and gives up at the first one that the text can't express. The result is then empty, not a
 * part of the drawing.
 */
#include "viewer/picture/AnnotOutline.h"

#include <cmath>

#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "graphics/vector/Quad.h"
#include "pdf/content/ElementReaderImpl.h"
#include "render/draw/AnnotPlacement.h"
#include "viewer/picture/PathTextWriter.h"

namespace qox::View {

using PDF::Annot;
using PDF::Element;
using PDF::GState;

namespace {

// Places are whole numbers, so this is also how fine they are: a quarter of a point is 10 units.
constexpr double kUnitsPerPoint = 40;
constexpr int32_t kInvisibleText = 3;  // its mode

bool HasPlainKind(const Annot& annot) {
  switch (annot.GetType()) {
    case Annot::e_line:
    case Annot::e_square:
    case Annot::e_circle:
    case Annot::e_polygon:
    case Annot::e_polyline:
    case Annot::e_highlight:
    case Annot::e_underline:
    case Annot::e_strike_out:
    case Annot::e_caret:
    case Annot::e_ink:
    case Annot::e_widget:
      break;
    default:
      return false;
  }
  // Hidden ones have nothing to show, and those that don't zoom or turn with the page can't be
  // stretched with it.
  for (const Annot::Flag flag : {Annot::e_invisible, Annot::e_hidden, Annot::e_no_zoom, Annot::e_no_rotate})
    if (annot.GetFlag(flag)) return false;
  return true;
}

// Values outside 0 to 1 are cut off first, or they would spill into the neighbouring bytes of the
// colour.
uint32_t ToByte(double share) { return static_cast<uint32_t>(std::lrint(std::clamp(share, 0., 1.) * 255)); }

uint32_t ToColor(const PDF::ColorSpace& space, const PDF::ColorPt& color, double opacity) {
  PDF::ColorPt rgb;
  space.Convert2RGB(color, rgb);
  // Opacity in the highest byte, then red, green and blue: opaque red is 0xFFFF0000.
  return ToByte(opacity) << 24 | ToByte(rgb[0]) << 16 | ToByte(rgb[1]) << 8 | ToByte(rgb[2]);
}

class Outline {
public:
  Outline(PDF::ElementReaderImpl& reader, const Matrix2D& to_units) : m_reader(reader), m_to_units(to_units) {}

  // False when something can't be written.
  bool Write() {
    // Calls itself for the content of a form, with the same reader and the same text, so elements
    // keep their order. False goes up through all levels.
    while (Element* const element = m_reader.Next()) {
      if (!element->IsOCVisible()) continue;
      const GState& state = element->GetGState();
      switch (element->GetType()) {
        case Element::e_path:
          if (!WritePath(*element, state)) return false;
          break;
        case Element::e_text:
          // Invisible text leaves no trace and may be skipped, other text ends the outline.
          if (state.GetTextRenderMode() != kInvisibleText) return false;
          break;
        case Element::e_image:
        case Element::e_inline_image:
        case Element::e_shading:
          return false;
        case Element::e_form: {
          // As a whole it would have to be mixed with the page.
          if (!IsPlain(state) || state.GetFillOpacity() != 1) return false;
          // The inner call reads the form while this object is alive; at the end of the block the
          // reader goes on behind it.
          const auto form = m_reader.ScopedFormBegin();
          if (!Write()) return false;
          break;
        }
        default:
          break;
      }
    }
    return true;
  }
  std::string Finish() { return m_text.Finish(); }

private:
  static bool IsPlain(const GState& state) {
    const PDF::BlendMode mode = state.GetBlendMode();
    // With a soft mask or another blend mode the look depends on more than a colour and its
    // opacity.
    return !state.GetSoftMask() && (mode == PDF::BlendMode::normal || mode == PDF::BlendMode::compatible);
  }

  bool WritePath(Element& path, const GState& state) {
    // Comes before the question of whether it is painted: a clipping path that paints nothing
    // still cuts off what follows.
    if (path.IsClippingPath()) return false;
    const bool is_filled = path.IsFilled(), is_stroked = path.IsStroked();
    if (!is_filled && !is_stroked) return true;
    // Where a translucent line lies over its own area, readers would mix both.
    if (!IsPlain(state) || !state.GetDashes().empty() || (is_filled && is_stroked && state.GetStrokeOpacity() != 1) ||
        (is_filled && state.GetFillColorSpace().GetType() == PDF::ColorSpace::e_pattern) ||
        (is_stroked && state.GetStrokeColorSpace().GetType() == PDF::ColorSpace::e_pattern)) {
      return false;
    }
    const Matrix2D matrix = m_to_units * path.GetCTM();
    PathTextWriter::Look look;
    if (is_filled) {
      look.fill = ToColor(state.GetFillColorSpace(), state.GetFillColor(), state.GetFillOpacity());
      look.is_winding = path.IsWindingFill();
    }
    if (is_stroked) {
      look.stroke = ToColor(state.GetStrokeColorSpace(), state.GetStrokeColor(), state.GetStrokeOpacity());
      // The root of the determinant is the mean scale, also when the matrix turns: 20 one way and
      // 80 the other give 40, and a line of 1.5 points becomes 60 units wide.
      const double scale = std::sqrt(std::abs(matrix.m_a * matrix.m_d - matrix.m_b * matrix.m_c));
      look.width = ToInt32Saturated(std::nearbyint(state.GetLineWidth() * scale));
      // PDF counts caps as butt, round, square and joins as miter, round, bevel; the letters
      // follow that order. Higher numbers are taken as 2, to stay within the string.
      look.cap = "brs"[std::min(state.GetLineCap(), 2u)];
      look.join = "mrb"[std::min(state.GetLineJoin(), 2u)];
      look.miter_limit = state.GetMiterLimit();
    }
    m_text.SetLook(look);
    return WriteSteps(path.GetPathTypes(), path.GetPathPoints().data(), path.GetPathPoints().size(), matrix);
  }

  bool WriteSteps(std::span<const uint8_t> codes, const double* next, size_t num_left, const Matrix2D& matrix) {
    const auto place = [&](double x, double y) -> PathTextWriter::Place {
      // The numbers are the lambda's own copies, so the path's data stays as it was.
      matrix.Mult(&x, &y);
      return {ToInt32Saturated(std::nearbyint(x)), ToInt32Saturated(std::nearbyint(y))};
    };
    for (const uint8_t code : codes) {
      const auto count = static_cast<size_t>(GetPointNumbers(code));
      // Asked before the numbers are read: a path with fewer numbers than its codes need must not
      // be read past its end.
      if (count > num_left) return false;
      const double* const n = next;
      next += count;
      num_left -= count;
      switch (code) {
        case e_moveto:
          m_text.MoveTo(place(n[0], n[1]));
          break;
        case e_lineto:
          m_text.LineTo(place(n[0], n[1]));
          break;
        case e_cubicto:
          m_text.CubicTo(place(n[0], n[1]), place(n[2], n[3]), place(n[4], n[5]));
          break;
        case e_conicto:
          m_text.ConicTo(place(n[0], n[1]), place(n[2], n[3]));
          break;
        // Its numbers are a corner, a width and a height: 10 20 30 40 has its opposite corner at
        // 40, 60. The four corners go through the matrix one by one, so a turned rectangle comes
        // out right.
        case e_rect:
          m_text.MoveTo(place(n[0], n[1]));
          m_text.LineTo(place(n[0] + n[2], n[1]));
          m_text.LineTo(place(n[0] + n[2], n[1] + n[3]));
          m_text.LineTo(place(n[0], n[1] + n[3]));
          m_text.Close();
          break;
        case e_closepath:
          m_text.Close();
          break;
        default:
          return false;
      }
    }
    return true;
  }

  PDF::ElementReaderImpl& m_reader;
  const Matrix2D m_to_units;
  PathTextWriter m_text;
};

}  // namespace

std::string DrawOutline(const Annot& annot, const PlacedPage& page) {
  SDF::Obj* const form = HasPlainKind(annot) ? annot.FindAppearance() : nullptr;
  if (!form) return {};
  // First the page's own matrix, which takes care of its turns, then the scale to units.
  const Matrix2D units = Matrix2D(kUnitsPerPoint, 0, 0, kUnitsPerPoint) * page.page.Matrix();
  const auto place = PDF::PlaceAppearance(annot, annot.GetRect(), *form, units, kUnitsPerPoint);
  if (!place) return {};
  const Rect area = BoxOf(ToQuad(place->box, place->to_device));
  try {
    PDF::ElementReaderImpl reader;
    const auto content = reader.ScopedBegin(*form, nullptr, nullptr, true);
    // Moves the upper left corner of the area to 0, by whole units: a left edge at 123.4 is moved
    // by 123 and leaves 0.4.
    Outline outline(reader, Matrix2D(1, 0, 0, 1, -std::floor(area.x1), -std::floor(area.y1)) * place->to_device);
    return outline.Write() ? outline.Finish() : std::string();
  } catch (const Common::Exception&) {  // whoever draws its pixels reports the damage
    return {};
  }
}

}  // namespace qox::View

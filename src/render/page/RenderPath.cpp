// Paths: fill, then stroke, then clip.
#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "graphics/vector/ScanlineBoolean.h"
#include "render/page/RenderPage.h"

namespace qox::PDF {
namespace {

using FillRule = ScanlineRasterizer::FillRule;
FillRule RuleOf(bool is_winding) { return is_winding ? FillRule::non_zero : FillRule::even_odd; }

// Adds up how many numbers the codes take. More than that is accepted, fewer are not, since
// SplitDisjoint cuts the numbers by these counts without a check of its own.
void CheckPath(PathView path) {
  size_t used = 0;
  for (const uint8_t code : path.codes) used += static_cast<size_t>(GetPointNumbers(code));
  QOX_REQUIRE(used <= path.numbers.size(), "Path data is inconsistent");
  const auto is_finite = [](double v) { return std::isfinite(v); };
  QOX_REQUIRE(std::all_of(path.numbers.begin(), path.numbers.end(), is_finite), "Path data is inconsistent");
}

// The parts of a path that lie apart from each other, so that each can be hinted on its own; empty when they don't.
std::vector<PathView> SplitDisjoint(PathView path, const Matrix2D& to_device) {
  // Each piece is compared with the ones before it, which makes at most 496 comparisons for 32
  // pieces. A 33rd piece gives up the split, and the path is filled as a whole.
  constexpr size_t kMostPieces = 32;
  struct Piece {
    PathView path;
    Rect box;
  };
  std::vector<Piece> pieces;
  const auto add = [&](PathView piece) {
    Rect box;
    for (size_t i = 0; i + 1 < piece.numbers.size(); i += 2) {
      double x = piece.numbers[i], y = piece.numbers[i + 1];
      to_device.Mult(&x, &y);
      i ? box.AddPoint(x, y) : void(box = Rect(x, y, x, y));
    }
    const auto touches = [&box](const Piece& other) {
      const Rect& b = other.box;
      // Boxes less than a pixel apart in both directions count as touching. One that ends at x =
      // 10 touches another that starts at 10.5, as 10.5 < 11, but not one that starts at 11.
      return box.x1 < b.x2 + 1 && b.x1 < box.x2 + 1 && box.y1 < b.y2 + 1 && b.y1 < box.y2 + 1;
    };
    if (pieces.size() == kMostPieces || std::any_of(pieces.begin(), pieces.end(), touches)) return false;
    pieces.push_back({piece, box});
    return true;
  };

  size_t first_code = 0, first_number = 0, number = 0;
  for (size_t i = 0; i < path.codes.size(); ++i) {
    if (path.codes[i] == e_rect) return {};  // its numbers are no corners
    number += static_cast<size_t>(GetPointNumbers(path.codes[i]));
    const bool is_last = i + 1 == path.codes.size();
    // A piece ends at a closepath or with the path, so an open subpath stays in one piece with
    // what follows it. A closepath at the very start has no numbers yet and joins the next piece.
    if ((path.codes[i] != e_closepath && !is_last) || number == first_number) continue;
    // Anything but a moveto here would go on from the start of the closed subpath, a point that a
    // piece of its own wouldn't have.
    if (!is_last && path.codes[i + 1] != e_moveto) return {};
    if (!add({path.codes.subspan(first_code, i + 1 - first_code),
              path.numbers.subspan(first_number, number - first_number)})) {
      return {};
    }
    first_code = i + 1;
    first_number = number;
  }
  if (pieces.size() < 2) return {};
  std::vector<PathView> views;
  for (const Piece& piece : pieces) views.push_back(piece.path);
  return views;
}

}  // namespace

// A hidden path isn't painted but still clips, because later elements depend on the clip.
void RenderPage::RenderPath(const Element& element, bool is_hidden, bool is_glyph) {
  const PathView path{element.GetPathTypes(), element.GetPathPoints()};
  CheckPath(path);
  const GState& state = element.GetGState();
  const Matrix2D to_device = m_device * element.GetCTM();
  const bool fills = element.IsFilled() && !is_hidden, strokes = element.IsStroked() && !is_hidden;
  // A path that is stroked and also filled or used as a clip keeps its own coordinates, so that
  // hinting can't move its edge in one role and not in the other. Fill alone, stroke alone, and
  // fill with clip may be hinted.
  const bool hints =
      !is_glyph && m_options.path_hinting && !(element.IsStroked() && (element.IsFilled() || element.IsClippingPath()));
  const PixFmt::StateGuard guard(m_pixels);

  // With fill opacity 1 and stroke opacity 0.5 the fill would show through the stroke, so the
  // stroke's shape is cut out of it. A fill of opacity 0 can't show, so the stroke's opacity alone
  // doesn't call for this.
  if (fills && strokes &&
      (state.GetBlendMode() > BlendMode::normal || (state.GetFillOpacity() != 0 && state.GetStrokeOpacity() != 1) ||
       state.GetSoftMask())) {
    FillBesideStroke(element, path, to_device);
  } else if (fills) {
    std::vector<PathView> pieces;
    if (hints && !element.IsClippingPath() && !IsPattern(state.GetFillColorSpace())) {
      pieces = SplitDisjoint(path, to_device);
    }
    if (pieces.empty()) pieces.push_back(path);
    for (const PathView piece : pieces) FillPath(element, piece, to_device, hints);
  }
  if (strokes) {
    ScanlineRasterizer& shape = NewShape();
    SetupStroke({element, path, to_device, state.GetLineWidth(), hints, is_glyph}, shape);
    Paint(element, false, shape);
  }
  // The clip comes last because it mustn't cut the path's own paint: a stroke 4 wide would lose
  // the outer 2.
  if (element.IsClippingPath()) ClipPath(element, path, to_device, fills && hints);
}

void RenderPage::FillPath(const Element& element, PathView path, const Matrix2D& to_device, bool hints) {
  ScanlineRasterizer& shape = NewShape();
  shape.SetRule(RuleOf(element.IsWindingFill()));
  if (hints && m_hinter->HintFill(path, to_device, element.IsWindingFill())) {
    // Hinted lines are in device space already, so they get the identity matrix.
    AddLines(m_hinter->Hinted(), {}, shape);
  } else {
    AddLines(path, to_device, shape);
  }
  Paint(element, true, shape);

  if (!hints || element.IsStroked() || element.IsClippingPath()) return;
  const PathView lines = m_hinter->CollapsedLines();
  if (lines.codes.empty()) return;
  // What has no area is seen as a thin line. The hinter's lines change when the stroke is hinted.
  const std::vector<uint8_t> codes(lines.codes.begin(), lines.codes.end());
  const std::vector<double> numbers(lines.numbers.begin(), lines.numbers.end());
  SetupStroke({element, {codes, numbers}, to_device, 0, hints, false}, NewShape());
  Paint(element, true, m_shape);
}

// Under a stroke that lets something through, the fill must not be seen.
void RenderPage::FillBesideStroke(const Element& element, PathView path, const Matrix2D& to_device) {
  // The shape becomes a clip, which has to be whole.
  m_shape.Reset(m_clips.Box());
  // Unhinted, like the stroke that RenderPath draws afterwards for a path both filled and stroked,
  // so that the edges of the two agree.
  SetupStroke({element, path, to_device, element.GetGState().GetLineWidth(), false, false}, m_shape);
  // Has to be stored before the next Reset, as the fill is built in the same m_shape.
  const ScanlineStorage stroke(m_shape);
  m_shape.Reset(m_clips.Box());
  m_shape.SetRule(RuleOf(element.IsWindingFill()));
  AddLines(path, to_device, m_shape);
  const ScanlineStorage fill(m_shape);

  const ClipScope scope(m_clips);
  m_clips.Push();
  // Half of the stroke lies inside the path: a square of 10 with a stroke 4 wide keeps a fill of
  // 6, and a square of 4 keeps none.
  if (!m_clips.ClipShape(Subtract(fill, stroke))) return;
  Paint(element, true, ClipShape());
}

void RenderPage::Paint(const Element& element, bool is_fill, ScanlineRasterizer& shape) {
  const GState& state = element.GetGState();
  const ColorSpace& space = is_fill ? state.GetFillColorSpace() : state.GetStrokeColorSpace();
  if (IsPattern(space)) {  // also one that doesn't show: how it is drawn may decide about the next one
    SetAlpha(state, is_fill ? state.GetFillOpacity() : state.GetStrokeOpacity(), false);
    return FillPattern(element, is_fill, shape);
  }
  const SpanColor color = UseColor(state, is_fill);
  if (IsPainted(shape)) FillShape(m_pixels, shape, color, Clip());
  m_pixels.ResetColor();
}

// A stencil is there already, as the soft mask.
void RenderPage::FillPattern(Element& element, const Quad& quad) {
  ScanlineRasterizer& shape = NewShape();
  for (const Point corner : quad) shape.LineTo(corner.x, corner.y);
  Paint(element, true, shape);
}

SpanColor RenderPage::UseColor(const GState& state, bool is_fill) {
  const ColorSpace& space = is_fill ? state.GetFillColorSpace() : state.GetStrokeColorSpace();
  const ColorPt& color = is_fill ? state.GetFillColor() : state.GetStrokeColor();
  const double opacity = is_fill ? state.GetFillOpacity() : state.GetStrokeOpacity();
  SetAlpha(state, opacity, true);
  return m_pixels.UseColor(space, color, std::clamp(opacity, 0., 1.),
                           {is_fill ? state.GetFillOverprint() : state.GetStrokeOverprint(), state.GetOverprintMode()});
}

void RenderPage::ClipPath(const Element& element, PathView path, const Matrix2D& to_device, bool fill_was_hinted) {
  // Without codes the clip stays as it was. ClipText therefore passes a lone closepath when
  // everything is to be clipped away.
  if (path.codes.empty()) return;
  const bool is_winding = element.IsClipWindingFill();
  Matrix2D matrix = to_device;
  if (m_options.path_hinting && !fill_was_hinted && m_hinter->HintClip(path, to_device, is_winding)) {
    const Rect& box = m_hinter->Box();
    if (m_hinter->IsBox() && IsWhole(box)) {
      m_clips.ClipBox(box);
      return;
    }
    if (box.x1 != box.x2) {
      path = m_hinter->Hinted();
      matrix = {};
    }
  }
  PathStorage lines;
  AddLines(path, matrix, lines);
  m_clips.ClipPath(std::move(lines), RuleOf(is_winding));
}

}  // namespace qox::PDF

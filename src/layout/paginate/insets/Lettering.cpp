/*
 * Scales text so that the ink of its lines, not their font boxes, fills a given area.
 * DrawLettering gives the lines equal shares of the height and wraps them in one tag. DrawLine
 * then shapes a line, measures its ink and derives one Stretch from it, which serves both for the
 * outlines and as the transform for the glyphs, so that the two lie on each other.
 */
#include "layout/paginate/insets/Lettering.h"

#include <algorithm>
#include <cmath>

#include "base/values/Point.h"
#include "layout/paginate/core/PaginationRun.h"
#include "layout/paginate/text/TextPieces.h"
#include "layout/values/Fine.h"

namespace qox::Layout {
namespace {

// Leads from places on the baseline to those in the area
struct Stretch {
  double across, down, left, top;
  Vec operator()(double x, double y) const {
    return {static_cast<Unit>(std::lround(x * across + left)), static_cast<Unit>(std::lround(y * down + top))};
  }
};

void AddOutline(const TextPiece& piece, const ShapedGlyph& glyph, double size, const Stretch& stretch, Shape& into) {
  GlyphOutline outline;
  // A missing glyph or one without a path adds nothing, and the other letters are still drawn.
  if (glyph.glyph == ShapedGlyph::kNoGlyph || !piece.face->GetGlyphPath(glyph.glyph, true, outline)) return;
  const double scale = size / std::max(piece.face->GetUnitsPerEm(), 1u);
  const double x = double(piece.x.value + glyph.x) / kFinePerUnit, y = -double(glyph.y) / kFinePerUnit;
  const double* next = outline.points.data();
  const auto take = [&] {
    next += 2;
    return stretch(x + next[-2] * scale, y + next[-1] * scale);
  };
  for (const uint8_t code : outline.codes) {
    if (code == e_moveto) into.MoveTo(take());
    if (code == e_lineto) into.LineTo(take());
    if (code == e_closepath) into.Close();
    if (code != e_cubicto) continue;
    // The order in which arguments are evaluated is not fixed in C++, so the first two points are
    // taken beforehand and just one is left to the call.
    const Vec first = take(), second = take();
    into.CurveTo(first, second, take());
  }
}

// Letters of more than one colour are drawn as shapes, with the text itself unseen on top.
void DrawLine(PaginationRun& run, const Lettering& letters, StringRef text, double top, Point size) {
  const ResolvedFormat& format = letters.format;
  const std::vector<TextPiece> pieces = ShapeText(run, run.fonts.Keep(format), text);
  const Ink ink = MeasureInk(pieces);
  // A line of mere blanks has no ink, and the divisions below would be by zero.
  if (ink.left >= ink.right || ink.top >= ink.bottom) return;
  const double across = size.x / (ink.right - ink.left), down = size.y / (ink.bottom - ink.top);
  // Ink from 100 to 2100 in a width of 4000 gives across 2 and left -200, so 100 lands on 0 and
  // 2100 on 4000.
  const Stretch stretch{across, down, -ink.left * across, top - ink.top * down};
  if (letters.look) {
    auto shape = std::make_shared<Shape>(*letters.look);
    for (const TextPiece& piece : pieces)
      for (const ShapedGlyph& glyph : piece.glyphs) AddOutline(piece, glyph, format.size, stretch, *shape);
    run.drawing.AddShape(std::move(shape));
  }
  run.drawing.BeginTransform({across, 0, 0, down, stretch.left, stretch.top});
  for (const TextPiece& piece : pieces)
    run.drawing.AddGlyphs({.face = piece.face,
                           .glyphs = piece.glyphs,
                           .shift = piece.x.value,
                           .color = letters.look ? 0 : format.color,
                           .is_bold = (format.flags & e_bold) != 0,
                           .is_italic = (format.flags & e_italic) != 0});
  run.drawing.EndTransform();
}

}  // namespace

void DrawLettering(PaginationRun& run, const Lettering& letters, Vec size) {
  const std::vector<StringRef> lines = StringRef(letters.text).Split('\n');
  // Empty lines count here, too, so they leave their share of the height blank.
  const double height = double(size.y) / lines.size();
  run.drawing.BeginTag({"P", Element::MakeSerial()});
  for (size_t i = 0; i < lines.size(); ++i)
    if (!lines[i].empty()) DrawLine(run, letters, lines[i], i * height, {double(size.x), height});
  run.drawing.EndTag();
}

}  // namespace qox::Layout

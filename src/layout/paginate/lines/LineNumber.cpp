/*
 * Sets the number of a line, if it is a multiple of the step, so that its right end stands the
 * given distance to the left of the column.
 */
#include "layout/paginate/lines/LineNumber.h"

#include "layout/paginate/lines/LineBuilder.h"

namespace qox::Layout {

void DrawLineNumber(PaginationRun& run, int32_t lines_before, Unit baseline) {
  const LineNumbers& numbers = *run.line_numbers;
  const int64_t number = int64_t{numbers.first} + lines_before;
  // With first 1 and step 5, the line with four before it shows 5. A step of 0 must not reach the
  // division.
  if (numbers.step < 1 || number % numbers.step != 0) return;
  const std::string text = std::to_string(number);
  const ResolvedFormat* format = run.fonts.Keep(numbers.format);
  const FontPiece piece = run.fonts.Choose(format, text)[0];
  const std::span<const ShapedGlyph> glyphs = run.shaper.Shape(text, *piece.face).glyphs;
  const Vec place{-numbers.distance - FromFine(SumAdvances(glyphs)), baseline};
  run.drawing.BeginTag({});
  run.drawing.MoveBy(place);
  run.drawing.AddGlyphs({.face = piece.face, .glyphs = glyphs, .color = format->color});
  run.drawing.MoveBy(Vec{} - place);
  run.drawing.EndTag();
}

}  // namespace qox::Layout

/*
 * Puts a small filled or stroked shape at the glyphs of emphasized text. ChooseMark turns the kind
 * of emphasis and the language into a size and a place, MakeShape builds the shape around the pen,
 * and DrawEmphasis carries the pen from glyph to glyph. HasMarksBelow asks the same ChooseMark, so
 * its answer agrees with what is drawn.
 */
#include "layout/paginate/lines/EmphasisMarks.h"

#include "graphics/font/FontFaceInfo.h"
#include "layout/drawing/PathText.h"
#include "layout/paginate/fonts/FontChooser.h"
#include "layout/values/Fine.h"

namespace qox::Layout {
namespace {

constexpr const char* kComma =
    "m155.89,124.302c-0.291,-0.255-1.33,-1.89-2.3,-3.64-2.17,-3.88-3.32,-5.4-6,-7.93-1.14,-1.07-2.08,-2.1-2.08,-2.27 "
    "0,-1.03 6.07,1.86 9.19,4.37 3.46,2.79 4.84,4.78 4.84,7 0,2.13-2.27,3.67-3.64,2.47z";

struct Mark {
  double size, place;  // its width, and how far below the baseline it has its middle, in font sizes
  double line = 0;     // 0: it is filled
  bool is_comma = false;
};

// What no case returns for, such as a comma in Korean or traditional Chinese, becomes a ring from
// the last line. A negative place is above the baseline.
Mark ChooseMark(const ResolvedFormat& format) {
  const Emphasis emphasis = format.emphasis;
  const uint32_t language = FindFontLanguage(format.language);
  const bool is_traditional = language == FontSupport::e_traditional_chinese;
  switch (emphasis) {
    case Emphasis::dot:
      if (language == FontSupport::e_simplified_chinese) return {0.125, 0.3};
      return is_traditional ? Mark{0.185, -0.94} : Mark{0.125, -1};
    case Emphasis::dot_below:
      return {0.125, 0.3};
    case Emphasis::comma:
      if (!is_traditional && language != FontSupport::e_korean) return {0.225, -1, 0, true};
      break;
    default:
      break;
  }
  return is_traditional ? Mark{0.185, -0.94, 0.032} : Mark{0.17, -1, 0.033};
}

std::shared_ptr<const Shape> MakeShape(const Mark& mark, const ResolvedFormat& format) {
  const auto length = [&](double sizes) { return ToUnits({ToPoints(format.size) * sizes}); };
  Shape shape;
  if (mark.is_comma) {
    shape = ReadPathText(kComma)[0];
    FitAroundPen(shape, {ToPoints(length(mark.size))});
  } else {
    // The size is the whole width, so half of it is the radius.
    shape.AddCircle({}, length(mark.size / 2));
  }
  (mark.line > 0 ? shape.stroke : shape.fill) = format.color;
  shape.width = length(mark.line);
  return std::make_shared<const Shape>(std::move(shape));
}

}  // namespace

bool HasMarksBelow(const ResolvedFormat& format) {
  return format.emphasis != Emphasis::none && ChooseMark(format).place > 0;
}

double GetEmphasisHeight(const ResolvedFormat& format) {
  constexpr double kHeight = 0.11;  // in font sizes
  return format.emphasis == Emphasis::none ? 0 : kHeight * format.size;
}

void DrawEmphasis(const ResolvedFormat& format, std::span<const ShapedGlyph> glyphs, Fine shift,
                  iContentHandler& drawing) {
  if (format.emphasis == Emphasis::none) return;
  const Mark mark = ChooseMark(format);
  const auto shape = MakeShape(mark, format);
  const Unit down = ToUnits({ToPoints(format.size) * mark.place});
  for (const ShapedGlyph& glyph : glyphs) {
    // Blanks and control characters get no mark, nor do glyphs that count no bytes of the text.
    if (glyph.character <= ' ' || glyph.cluster_bytes == 0) continue;
    const Vec place{FromFine(Fine(glyph.x + glyph.advance / 2) + shift), FromFine(Fine(glyph.y)) + down};
    drawing.MoveBy(place);
    drawing.AddShape(shape);
    // The same rounded place is taken back, so no error adds up from glyph to glyph.
    drawing.MoveBy(Vec{} - place);
  }
}

}  // namespace qox::Layout

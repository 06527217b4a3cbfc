#include "layout/paginate/lines/EmphasisMarks.h"

#include "base/core/Rounding.h"

namespace qox::Layout {
namespace {

constexpr int32_t kPixelsPerUnit = 16;

// In parts of the font size; places count downwards from the baseline.
constexpr double kMore = 0.11, kAbove = -1, kBelow = 0.3;
constexpr double kDot = 0.125, kCircle = 0.17, kComma = 0.225, kLine = 0.033;

bool IsFromMainland(StringRef language) {
  return language.StartsWith("zh") && language != "zh-HK" && language != "zh-TW" && language != "zh-MO";
}

std::shared_ptr<Shape> MakeMark(const ResolvedFormat& format) {
  const auto ems = [&](double part) { return RoundEven(part * format.size); };
  auto mark = std::make_shared<Shape>();
  if (format.emphasis == Emphasis::circle) {
    mark->stroke = format.color;
    mark->width = ems(kLine);
    mark->AddCircle({}, ems(kCircle / 2));
    return mark;
  }
  mark->fill = format.color;
  if (format.emphasis != Emphasis::comma) {
    mark->AddCircle({}, ems(kDot / 2));
    return mark;
  }
  const Unit half = ems(kComma / 2), thin = ems(kComma / 6);  // a drop that falls to the right
  mark->MoveTo({-half, -half});
  mark->CurveTo({thin, -half}, {half, -thin}, {half, thin});
  mark->CurveTo({half, half}, {thin, half}, {0, thin});
  mark->Close();
  return mark;
}

}  // namespace

bool StandsBelow(const ResolvedFormat& format) {
  return format.emphasis == Emphasis::dot_below ||
         (format.emphasis == Emphasis::dot && IsFromMainland(format.language));
}

double GetEmphasisHeight(const ResolvedFormat& format) {
  return format.emphasis == Emphasis::none ? 0 : kMore * format.size;
}

void DrawEmphasis(const ResolvedFormat& format, std::span<const ShapedGlyph> glyphs, int32_t shift,
                  iContentHandler& drawing) {
  const std::shared_ptr<Shape> mark = MakeMark(format);
  const Unit y = RoundEven((StandsBelow(format) ? kBelow : kAbove) * format.size);
  for (const ShapedGlyph& glyph : glyphs) {
    if (glyph.advance <= 0 || glyph.character == ' ') continue;
    const Vec place{(glyph.x + shift + glyph.advance / 2) / kPixelsPerUnit, y};
    drawing.MoveBy(place);
    drawing.AddShape(mark);
    drawing.MoveBy(Vec{} - place);
  }
}

}  // namespace qox::Layout

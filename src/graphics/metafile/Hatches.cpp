// Brushes of one colour, and those that draw lines in cells of 8 by 8 pixels.
#include "graphics/metafile/MetafilePlayer.h"

namespace qox::Meta {

namespace {

struct HatchLine {
  double x1, y1, x2, y2;
};

// Those that slant go on in the corners of the cell, so that they look whole where cells touch.
constexpr HatchLine kAcross{0, 3.5, 8, 3.5}, kUpright{4.5, 0, 4.5, 8};
constexpr HatchLine kFalling[] = {{-1, -1, 9, 9}, {-1, 7, 1, 9}, {7, -1, 9, 1}},
                    kRising[] = {{-1, 9, 9, -1}, {-1, 1, 1, -1}, {7, 9, 9, 7}};

std::vector<HatchLine> GetLines(uint32_t hatch) {
  enum Hatch : uint32_t { across, upright, falling, rising, cross, slanting_cross };
  std::vector<HatchLine> lines;
  if (hatch == across || hatch == cross) lines.push_back(kAcross);
  if (hatch == upright || hatch == cross) lines.push_back(kUpright);
  if (hatch == falling || hatch == slanting_cross) lines.insert(lines.end(), std::begin(kFalling), std::end(kFalling));
  if (hatch == rising || hatch == slanting_cross) lines.insert(lines.end(), std::begin(kRising), std::end(kRising));
  return lines;
}

}  // namespace

Brush MakeBrush(uint32_t style, uint32_t color, uint32_t hatch) {
  constexpr uint32_t kNone = 1, kHatched = 2;
  Brush brush{style != kNone, color};
  const std::vector<HatchLine> lines = style == kHatched ? GetLines(hatch) : std::vector<HatchLine>();
  if (lines.empty()) return brush;
  Cell cell{{8, 8}};
  cell.is_line = true;
  for (const HatchLine& line : lines) cell.path.MoveTo(line.x1, line.y1), cell.path.LineTo(line.x2, line.y2);
  brush.cell = std::make_shared<const Cell>(std::move(cell));
  return brush;
}

Brush MakePatternBrush(const Picture& picture) {
  if (!picture) return {};
  return {true, kWhite,
          std::make_shared<const Cell>(Cell{{double(picture->m_width), double(picture->m_height)}, picture})};
}

}  // namespace qox::Meta

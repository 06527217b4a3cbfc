#include "layout/paginate/lines/LineHeight.h"

#include <algorithm>

#include "base/core/Rounding.h"
#include "layout/paginate/lines/EmphasisMarks.h"

namespace qox::Layout {
namespace {

// The tallest font that must fit into a step of the grid. Taller ones stand in for fonts that aren't there, which would
// have fitted.
constexpr double kTallestFont = 1.3;  // font sizes

}  // namespace

void HeightMeter::AddText(FontHeight font, const ResolvedFormat& format) {
  m_text = std::max(m_text, std::min(font.line_ascent + font.line_descent, RoundEven(kTallestFont * format.size)));
  // In word processing, superscripts count as full letters on the baseline.
  const Unit raise = format.raise + (m_made_for == DocumentKind::text ? 0 : font.raise);
  font.line_ascent = std::max(font.line_ascent + raise, 0);
  font.line_descent = std::max(font.line_descent - raise, 0);
  (HasMarksBelow(format) ? font.line_descent : font.line_ascent) += RoundEven(GetEmphasisHeight(format));
  Unit below = 0;
  if (m_format.height_rule == LineHeightRule::multiple) {
    const double multiple = std::max(m_format.line_height, 0.0);
    if (multiple < 1) {
      font.line_ascent = RoundEven(font.line_ascent * multiple);
      font.line_descent = RoundEven(font.line_descent * multiple);
    } else {
      below = RoundEven((font.line_ascent + font.line_descent) * (multiple - 1));
    }
  }
  const Unit reach = std::max(m_content.descent + m_content.below, font.line_descent + below);
  m_content.ascent = std::max(m_content.ascent, font.line_ascent);
  m_content.descent = std::max(m_content.descent, font.line_descent);
  m_content.below = reach - m_content.descent;
}

void HeightMeter::AddObject(const ObjectSize& size) {
  m_content.ascent = std::max(m_content.ascent, size.ascent);
  m_content.descent = std::max(m_content.descent, size.descent);
  m_objects = std::max(m_objects, size.ascent + size.descent);
}

LineHeight HeightMeter::GetHeight() const {
  LineHeight height = m_content;
  if (m_format.height_rule == LineHeightRule::exactly) {
    height.ascent = RoundEven(m_format.fixed_height * 0.8);
    height.descent = m_format.fixed_height - height.ascent;
  } else if (m_format.height_rule == LineHeightRule::at_least) {
    height.ascent = std::max(height.ascent, m_format.fixed_height - height.descent);
  } else if (m_format.line_grid > 0) {
    return SnapToGrid();
  }
  return height;
}

// The text stands in the middle of its steps. Only those of its own grow with its lines.
LineHeight HeightMeter::SnapToGrid() const {
  const Unit grid = m_format.line_grid;
  const auto snap = [grid](Unit height) { return std::max((height + grid - 1) / grid, 1) * grid; };
  const Unit snapped = snap(std::max(m_text, m_objects));
  const Unit ascent = m_content.ascent + (snapped - m_content.ascent - m_content.descent) / 2;
  return {ascent, snapped - ascent, RoundEven(snap(m_text) * std::max(m_format.line_height - 1, 0.0))};
}

}  // namespace qox::Layout

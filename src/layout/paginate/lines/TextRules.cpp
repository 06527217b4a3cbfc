/*
 * Holds back the lines and borders of text until it is known how far they go. Add and AddBorder
 * compare a new piece with what is pending: if it looks the same and begins where that ends, the
 * pending one grows, otherwise that is drawn and a new one begins. Borders are tracked apart from
 * the other lines, so a box can run on where the underline changes. The destructor draws what is
 * left, so the drawing has to outlive the object.
 */
#include "layout/paginate/lines/TextRules.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_TRUETYPE_TABLES_H

#include <algorithm>
#include <span>

#include "base/core/Rounding.h"

namespace qox::Layout {
namespace {

// Dashes and the gaps behind them, by the thickness of the line. Nothing: it has no gaps.
std::span<const uint8_t> GetDashes(Underline kind) {
  // Dashes stand at even places and gaps at odd ones, so the number of entries must be even. At a
  // thickness of 20, dash_dot gives 100 drawn, 60 free, 20 drawn, 60 free.
  static constexpr uint8_t dots[] = {1, 1}, dashes[] = {3, 3}, long_dashes[] = {7, 3}, dash_dot[] = {5, 3, 1, 3},
                           dash_dot_dot[] = {5, 3, 1, 3, 1, 3};
  switch (kind) {
    case Underline::dots:
    case Underline::thick_dots:
      return dots;
    case Underline::dashes:
    case Underline::thick_dashes:
      return dashes;
    case Underline::long_dashes:
    case Underline::thick_long_dashes:
      return long_dashes;
    case Underline::dash_dot:
    case Underline::thick_dash_dot:
      return dash_dot;
    case Underline::dash_dot_dot:
    case Underline::thick_dash_dot_dot:
      return dash_dot_dot;
    default:
      return {};
  }
}

bool IsDoubled(Underline kind) { return kind == Underline::two || kind == Underline::two_waves; }

bool IsWave(Underline kind) {
  return kind == Underline::wave || kind == Underline::thick_wave || kind == Underline::two_waves;
}

// Tests bits, so the thick kinds need bits that no other kind has.
bool IsThick(Underline kind) {
  return static_cast<uint32_t>(kind) &
         (static_cast<uint32_t>(Underline::thick) | static_cast<uint32_t>(Underline::thick_dots) |
          static_cast<uint32_t>(Underline::thick_dashes) | static_cast<uint32_t>(Underline::thick_long_dashes) |
          static_cast<uint32_t>(Underline::thick_dash_dot) | static_cast<uint32_t>(Underline::thick_dash_dot_dot) |
          static_cast<uint32_t>(Underline::thick_wave));
}

}  // namespace

TextRules::Rules TextRules::GetRules(const ResolvedFormat& format, const FT::FreeTypeFace& face, Unit raise) {
  Rules rules;
  const bool is_struck = format.flags & (e_strike | e_double_strike);
  if (format.underline == Underline::none && !is_struck) return rules;
  const double em = face.GetUnitsPerEm();
  // From the units of the font to those of the page, and at least 1 so that thin lines don't
  // vanish: 50 at size 200 and em 1000 gives 10.
  const auto length = [&](double design, double size) { return std::max(RoundEven(design * size / em), 1); };
  if (format.underline != Underline::none) {
    face.With([&](FT_Face font) {
      const double thickness = font->underline_thickness > 0 ? font->underline_thickness : em / 20;
      rules.under.thickness = length(IsThick(format.underline) ? thickness * 2 : thickness, format.size);
      rules.under.middle = length(-font->underline_position, format.size);
    });
    rules.under.kind = format.underline;
    rules.under.color = format.underline_color >> 24 ? format.underline_color : format.color;
  }
  if (is_struck) {
    const TT_OS2* os2 = face.GetOS2Table();
    const double size = face.GetSize().size / 64.0 * kUnitsPerPoint;  // superscripts are smaller than their format says
    rules.through.thickness = length(os2 && os2->yStrikeoutSize > 0 ? os2->yStrikeoutSize : em / 20, size);
    // Places count downwards here, so what the font and the raise put above the baseline is
    // negative.
    rules.through.middle = -raise - length(os2 && os2->yStrikeoutPosition > 0 ? os2->yStrikeoutPosition : em / 4, size);
    rules.through.kind = format.flags & e_double_strike ? Underline::two : Underline::plain;
    rules.through.color = format.color;
  }
  return rules;
}

void TextRules::Add(const ResolvedFormat& format, const FT::FreeTypeFace& face, Unit raise, Fine x, Fine width) {
  const Rules rules = GetRules(format, face, raise);
  if (rules != m_rules || x != m_end) {
    // Needs the old rules and ends, so it comes before they are replaced.
    Draw();
    m_rules = rules;
    m_begin = x;
  }
  m_end = x + width;
}

void TextRules::AddBorder(const Border& border, Area area) {
  // Places and widths are rounded apart, so neighbours may miss each other by one unit.
  const Unit gap = area.x - m_box.x - m_box.width;
  if (border != m_border || gap < -1 || gap > 1) {
    DrawBox();
    m_border = border;
    m_box = area;
    return;
  }
  const Unit top = std::min(m_box.y, area.y), bottom = std::max(m_box.y + m_box.height, area.y + area.height);
  m_box = {m_box.x, top, area.x + area.width - m_box.x, bottom - top};
}

void TextRules::DrawBox() {
  if (m_border.IsVisible()) DrawBorder({{m_border, m_border, m_border, m_border}}, m_box, m_drawing);
}

void TextRules::Draw() {
  Draw(m_rules.under);
  Draw(m_rules.through);
}

void TextRules::DrawWave(const Rule& rule, Unit middle) {
  // At a thickness of 10, a hill is 30 long and its curve is pulled 20 to one side, the next one
  // 20 to the other. The last one isn't cut and may pass the end.
  const Unit end = FromFine(m_end), hill = 3 * rule.thickness;  // half a wave long
  Shape wave;
  wave.stroke = rule.color;
  wave.width = std::max(rule.thickness * 2 / 3, 1);
  Unit height = 2 * rule.thickness, x = FromFine(m_begin);
  wave.MoveTo({x, middle});
  for (; x < end; x += hill, height = -height)
    wave.CurveTo({x + hill / 3, middle - height}, {x + hill * 2 / 3, middle - height}, {x + hill, middle});
  m_drawing.AddShape(std::make_shared<const Shape>(std::move(wave)));
}

void TextRules::Draw(const Rule& rule) {
  if (rule.thickness == 0) return;
  const Unit begin = FromFine(m_begin), end = FromFine(m_end), top = rule.middle - rule.thickness / 2;
  if (IsWave(rule.kind)) {
    DrawWave(rule, rule.middle);
    if (IsDoubled(rule.kind)) DrawWave(rule, rule.middle + 3 * rule.thickness);
    return;
  }
  if (IsDoubled(rule.kind)) {
    // One thickness stays free between the two: at 10 with top 40, they fill 30 to 40 and 50 to
    // 60.
    m_drawing.FillRect({begin, top - rule.thickness, end - begin, rule.thickness}, rule.color);
    m_drawing.FillRect({begin, top + rule.thickness, end - begin, rule.thickness}, rule.color);
    return;
  }
  const std::span<const uint8_t> dashes = GetDashes(rule.kind);
  if (dashes.empty()) return m_drawing.FillRect({begin, top, end - begin, rule.thickness}, rule.color);
  size_t part = 0;
  for (Unit x = begin; x < end; part = (part + 1) % dashes.size()) {
    const Unit length = dashes[part] * rule.thickness;
    // The last dash is cut at the end of the text.
    if (part % 2 == 0) m_drawing.FillRect({x, top, std::min(length, end - x), rule.thickness}, rule.color);
    x += length;
  }
}

}  // namespace qox::Layout

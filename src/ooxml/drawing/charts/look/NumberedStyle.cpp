/*
 * Works out colours and the line width of series from the range in which the style number lies.
 * The number is all the state there is, so the getters may be called in any order. Scheme colours
 * are resolved against the colours passed in.
 */
#include "ooxml/drawing/charts/look/NumberedStyle.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;

constexpr uint32_t kLastAccent = 40, kBeforeAccents = 34;  // styles 35 to 40 have the six accents
constexpr XML::Token kAccents[] = {tok::accent1, tok::accent2, tok::accent3, tok::accent4, tok::accent5, tok::accent6};

// `share` is the amount of `change` in thousandths of a percent, so 25000 is 25%. With 0, the
// scheme colour stays as it is.
uint32_t GetColor(const ColorContext& colors, XML::Token name, XML::Name change = {}, int32_t share = 0) {
  FlowSolidFill color{.scheme = name, .transforms = {}};
  if (share) color.transforms.push_back({change, share});
  return Resolve(color, colors);
}

}  // namespace

uint32_t NumberedStyle::GetAreaColor(const ColorContext& colors) const {
  if (IsBlack()) return GetColor(colors, tok::dk1);
  return m_number > 32 && m_number <= kLastAccent ? GetColor(colors, tok::lt1) : 0;
}

uint32_t NumberedStyle::GetPlotColor(const ColorContext& colors) const {
  if (IsBlack()) return GetColor(colors, tok::dk1, a::el::tint, 25000);
  if (m_number == 33 || m_number == kBeforeAccents) return GetColor(colors, tok::dk1, a::el::tint, 10000);
  if (m_number < 33 || m_number > kLastAccent) return 0;
  // Only 35 to 40 get here: 35 - 34 - 1 = 0 is accent1, and 40 gives 5, accent6.
  return GetColor(colors, kAccents[m_number - kBeforeAccents - 1], a::el::tint, 15000);
}

uint32_t NumberedStyle::GetTextColor(const ColorContext& colors) const {
  return IsBlack() ? GetColor(colors, tok::lt1) : 0;
}

uint32_t NumberedStyle::GetOutlineColor(const ColorContext& colors) const {
  constexpr int32_t kHalf = 50000;
  if (m_number >= 9 && m_number <= 16) return GetColor(colors, tok::lt1);
  if (m_number == 33) return GetColor(colors, tok::dk1, a::el::shade, kHalf);
  if (m_number < 33 || m_number > kLastAccent) return 0;
  // Style 34 has no accent of its own and is raised to 35, which gives accent1. Without that, 34 -
  // 34 - 1 would wrap around, as the numbers are unsigned.
  const uint32_t accent = std::max(m_number, kBeforeAccents + 1) - kBeforeAccents - 1;
  return GetColor(colors, kAccents[accent], a::el::shade, kHalf);
}

Layout::Unit NumberedStyle::GetLineWidth() const {
  constexpr Layout::Unit kThin = 90, kUsual = 150, kThick = 210;
  if (m_number <= 8) return kThin;
  return m_number >= 25 && m_number <= 32 ? kThick : kUsual;
}

}  // namespace qox::OOXML

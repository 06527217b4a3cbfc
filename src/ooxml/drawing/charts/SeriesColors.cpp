/*
 * Picks the colour of a series from the chart style and its number. The style, counted in eights,
 * selects a column: the first gives greys, the second runs through all accents, and the other six
 * keep to one accent each. Vary changes the colours of the first two columns once they repeat,
 * while Grade spreads one accent over all series. The result is resolved against the colours of
 * the document.
 */
#include "ooxml/drawing/charts/SeriesColors.h"

#include "io/schema/office/Tokens.h"
#include "io/schema/office/a.h"

namespace qox::OOXML {

namespace {

namespace a = XML::a;
namespace tok = XML::tok;

constexpr XML::Token kAccents[] = {tok::accent1, tok::accent2, tok::accent3, tok::accent4, tok::accent5, tok::accent6};
constexpr int32_t kWhole = 100000;

// One accent, from dark to light. In the middle it is as it is.
void Grade(int32_t number, int32_t count, std::vector<ColorTransform>& into) {
  const int32_t half = count / 2;
  if (count % 2 && number == half) return;
  // Both halves mirror each other: of 4 series, the first two get shades of 57500 and 85833, the
  // last two tints of 85833 and 57500.
  const int32_t least = 30000 + 110000 / count, step = 2 * (kWhole - least) / std::max(count - 1, 1);
  if (number < half)
    into.push_back({a::el::shade, number * step + least});
  else
    into.push_back({a::el::tint, (count - number - 1) * step + least});
}

// From the seventh series on the colours come again, darker or lighter.
void Vary(uint32_t number, std::vector<ColorTransform>& into) {
  constexpr std::pair<int32_t, int32_t> kChanges[] = {{kWhole, 0},    {60000, 0},     {80000, 20000},
                                                      {80000, 0},     {60000, 40000}, {50000, 0},
                                                      {70000, 30000}, {70000, 0},     {50000, 50000}};
  // Series 0 to 5 take the unchanged entry, 6 to 11 the next one; after nine rounds, at 54, it
  // starts over.
  const auto& [scale, offset] = kChanges[number / std::size(kAccents) % std::size(kChanges)];
  if (scale != kWhole) into.push_back({a::el::lumMod, scale});
  if (offset) into.push_back({a::el::lumOff, offset});
}

}  // namespace

uint32_t GetSeriesColor(uint32_t chart_style, uint32_t number, uint32_t count, const ColorContext& colors) {
  constexpr int32_t kGreys[] = {88500, 55000, 78000, 92500, 70000, 30000};
  constexpr int32_t kGreysOnBlack[] = {5000, 55000, 78000, 15000, 70000, 30000};
  constexpr uint32_t kBlackStyle = 41;
  const uint32_t column = (std::max(chart_style, 1u) - 1) % 8, turn = number % std::size(kAccents);
  FlowSolidFill color{.scheme = column == 0 ? tok::dk1 : kAccents[column == 1 ? turn : column - 2], .transforms = {}};
  if (column == 0)
    color.transforms.push_back({a::el::tint, (chart_style == kBlackStyle ? kGreysOnBlack : kGreys)[turn]});
  if (column <= 1)
    Vary(number, color.transforms);
  else
    Grade(static_cast<int32_t>(std::min(number, count - 1)), static_cast<int32_t>(count), color.transforms);
  return Resolve(color, colors);
}

}  // namespace qox::OOXML

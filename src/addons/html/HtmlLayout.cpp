/*
 * Reads lengths with units into inches and checks that paper and margins fit together. Both raise
 * an error for bad input. A negative length passes the parser and is refused only by Check.
 */
#include "addons/html/HtmlLayout.h"

#include <algorithm>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"

namespace qox::PDF {

double ParseLength(StringRef text, double dots_per_inch) {
  QOX_REQUIRE_AS("(length.GetLength() >= 2)", text.size() >= 2, "Invalid inputs!");
  std::string plain = text.ToStdString();
  std::erase(plain, ' ');
  const StringRef length(plain);
  const bool is_metre = length.EndsWith("m") && !length.EndsWith("cm") && !length.EndsWith("mm");
  // The size was tested before the spaces went, so the text may now be shorter than two. " m"
  // becomes "m", whose unit is found but whose number is missing; two spaces become an empty text,
  // which matches no unit. Both are refused.
  const uint32_t unit_size = std::min<uint32_t>(is_metre ? 1 : 2, length.size());
  const StringRef unit = length.SubView(static_cast<int32_t>(length.size() - unit_size));
  // Factors to inches: "21 cm" is 21 / 2.54 = 8.27. The last three depend on the resolution: at
  // 96, a px is 1/96, a pt 4/288 = 1/72 and a pc 16/96 = 1/6.
  const std::pair<StringRef, double> units[] = {{"in", 1},
                                                {"cm", 1 / 2.54},
                                                {"m", 100 / 2.54},
                                                {"mm", 1 / 25.4},
                                                {"px", 1 / dots_per_inch},
                                                {"pt", 4 / (3 * dots_per_inch)},
                                                {"pc", 16 / dots_per_inch}};
  const auto* const found = std::ranges::find(units, unit, &std::pair<StringRef, double>::first);
  QOX_REQUIRE_AS("false", found != std::end(units), "Invalid inputs!");
  double number = 0;
  StringRef digits = length.SubView(0, length.size() - unit_size);
  digits = digits.TakeWhile([](char c) { return IsDigit(c) || c == '.' || c == '-' || c == '+'; });
  QOX_REQUIRE(!digits.empty() && digits.ParseDouble(&number), "invalid stod argument");
  return number * found->second;
}

void HtmlLayout::Check() const {
  QOX_REQUIRE_AS("m_paper_size_width_d >= 0 && m_paper_size_height_d >= 0", width >= 0 && height >= 0,
                 "Paper width and height cannot be negative.");
  QOX_REQUIRE_AS("m_margin_left_d >= 0 && m_margin_right_d >= 0 && m_margin_top_d >= 0 && m_margin_bottom_d >= 0",
                 left >= 0 && right >= 0 && top >= 0 && bottom >= 0, "Margins cannot be negative.");
  // A side of 0 is not known here, so there is nothing to compare the margins with.
  if (width == 0 || height == 0) return;
  // Margins belong to the turned page: 8.5 by 11 in landscape is 11 across and 8.5 down. Margins
  // that use up exactly the whole side are refused too.
  const double across = is_landscape ? height : width, down = is_landscape ? width : height;
  QOX_REQUIRE_AS("(m_margin_left_d + m_margin_right_d) < w && (m_margin_top_d + m_margin_bottom_d) < h",
                 left + right < across && top + bottom < down, "Margins are too large for the paper size.");
}

}  // namespace qox::PDF

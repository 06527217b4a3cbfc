/*
 * Reads a CSS length as points: "16px" gives 16 * 0.75 = 12, while zero, a negative number or an
 * unit like "em" gives none.
 */
#include "annots/text/StyleLength.h"

#include <charconv>

namespace qox::PDF {

std::optional<double> ReadLength(StringRef text) {
  double length = 0;
  const auto [rest, error] = std::from_chars(text.data(), text.end(), length);
  if (error != std::errc() || !(length > 0)) return std::nullopt;
  const std::string_view unit(rest, static_cast<size_t>(text.end() - rest));
  if (unit.empty() || unit.starts_with("pt")) return length;
  if (unit.starts_with("px")) return length * 0.75;
  return std::nullopt;
}

}  // namespace qox::PDF

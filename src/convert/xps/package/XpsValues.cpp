/*
 * Reads numbers from attribute text with a cursor that only moves forward, and builds matrices,
 * rectangles and points from them. Bad input is no error: missing numbers take a usual value, and
 * broken ones count as 0.
 */
#include "convert/xps/package/XpsValues.h"

#include <charconv>

namespace qox::XPS {
namespace {

constexpr std::string_view kSeparators = " ,\t\r\n", kBeginNumbers = "0123456789.+-";

}  // namespace

void NumberReader::SkipSeparators() {
  // With nothing but separators left the search gives npos, which the minimum turns into the whole
  // length.
  m_rest.remove_prefix(std::min(m_rest.find_first_not_of(kSeparators), m_rest.size()));
}

bool NumberReader::IsAtEnd() {
  SkipSeparators();
  return m_rest.empty();
}

std::optional<double> NumberReader::Next() {
  SkipSeparators();
  if (m_rest.empty() || kBeginNumbers.find(m_rest[0]) == std::string_view::npos) return {};
  // std::from_chars accepts no leading plus, so it is stepped over.
  const size_t sign = m_rest[0] == '+';
  double value = 0;
  const char* const begin = m_rest.data() + sign;
  const auto [end, error] = std::from_chars(begin, m_rest.data() + m_rest.size(), value);
  // Dropping one character makes sure that loops over Next come to an end: "-,5" gives 0 and then
  // 5.
  if (end == begin || !std::isfinite(value)) {  // also "-inf"
    m_rest.remove_prefix(1);
    return 0;
  }
  m_rest.remove_prefix(static_cast<size_t>(end - m_rest.data()));
  return value;
}

char NumberReader::TakeLetter() {
  SkipSeparators();
  if (m_rest.empty() || kBeginNumbers.find(m_rest[0]) != std::string_view::npos) return 0;
  const char letter = m_rest[0];
  m_rest.remove_prefix(1);
  return letter;
}

double ReadNumber(std::optional<StringRef> text, double usual) {
  // The usual value also stands in for text that begins with no number.
  return text ? NumberReader(*text).NextOr(usual) : usual;
}

bool ReadBool(std::optional<StringRef> text, bool usual) { return text ? *text == "true" : usual; }

Matrix2D ReadMatrix(StringRef text) {
  NumberReader numbers(text);
  Matrix2D matrix;
  for (double* const value : {&matrix.m_a, &matrix.m_b, &matrix.m_c, &matrix.m_d, &matrix.m_h, &matrix.m_v})
    *value = numbers.NextOr(*value);
  return matrix;
}

std::optional<Rect> ReadRect(std::optional<StringRef> text) {
  if (!text) return {};
  NumberReader numbers(*text);
  const double x = numbers.NextOr(0), y = numbers.NextOr(0), width = numbers.NextOr(1), height = numbers.NextOr(1);
  Rect rect(x, y, x + width, y + height);
  // A negative size spans backwards: "10,0,-4,5" covers 6 to 10 across.
  rect.Normalize();
  return rect;
}

std::optional<Point> ReadPoint(std::optional<StringRef> text) {
  if (!text) return {};
  NumberReader numbers(*text);
  const double x = numbers.NextOr(0);
  return Point{x, numbers.NextOr(0)};
}

}  // namespace qox::XPS

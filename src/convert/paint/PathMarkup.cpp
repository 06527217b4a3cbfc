/*
 * Turns numbers, colours and paths into the short text that vector markup uses. Numbers take a
 * fast way through whole-number arithmetic, and the few that are too large or too near to a tie go
 * through std::to_chars. Paths are read code by code, each code taking its share of the
 * coordinates, and a small builder transforms the points and appends them. The builder remembers
 * where the last point stands in the text, because whether a line has length is judged by the
 * written digits.
 */
#include "convert/paint/PathMarkup.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "base/core/Exception.h"
#include "convert/paint/PagePaint.h"

namespace qox::PDF {

namespace {

// The digits of a whole number that has so many decimals, without the last zeros.
void AppendDigits(std::string& out, uint64_t number, int decimals) {
  // 1500 with three decimals shrinks to 15 with one and is written "1.5".
  for (; decimals > 0 && number % 10 == 0; --decimals) number /= 10;
  char text[24];
  char* begin = std::end(text);
  // Digits are set from the right. The loop goes on past the last digit until one stands before
  // the point: 5 with three decimals gives "0.005", and 0 gives "0".
  for (int digit = 0; number || digit <= decimals; ++digit, number /= 10) {
    if (digit && digit == decimals) *--begin = '.';
    *--begin = static_cast<char>('0' + number % 10);
  }
  out.append(begin, std::end(text));
}

// Nearly all numbers are small and clearly nearer to one result than to the next. False for others, which take a
// conversion that counts all their digits.
bool AppendPlainNumber(std::string& out, double value, int decimals) {
  constexpr double kPowers[] = {1, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9};
  constexpr double kMost = 1e12, kError = 1e-3;  // above what the product may be wrong by
  if (decimals < 0 || decimals >= std::ssize(kPowers)) return false;
  const double units = std::abs(value) * kPowers[decimals];
  // Written as a negation so that NaN fails as well.
  if (!(units < kMost)) return false;
  const auto whole = static_cast<uint64_t>(units);
  const double rest = units - static_cast<double>(whole);
  // 1.0005 with three decimals gives 1000.5 units. The product may be slightly off, so which way
  // it should round can't be told here.
  if (std::abs(rest - 0.5) < kError) return false;
  const uint64_t number = whole + (rest > 0.5);
  // What rounds to zero gets no sign: -0.0002 becomes "0".
  if (value < 0 && number) out += '-';
  AppendDigits(out, number, decimals);
  return true;
}

}  // namespace

void AppendNumber(std::string& out, double value, int decimals) {
  if (AppendPlainNumber(out, value, decimals)) return;
  constexpr double kMost = 1e15;
  char text[64];
  // Markup has no notation for infinity or NaN. The limit below keeps the digits within `text`.
  if (!std::isfinite(value)) value = 0;
  value = std::clamp(value, -kMost, kMost);
  char* end = std::to_chars(text, std::end(text), value, std::chars_format::fixed, decimals).ptr;
  // Only zeros behind a point may go, or "100" would become "1".
  if (decimals > 0) {
    while (end[-1] == '0') --end;
    if (end[-1] == '.') --end;
  }
  const std::string_view number(text, static_cast<size_t>(end - text));
  // A small negative value leaves "-0" here: -0.0004995 is printed as "-0.000" and then cut.
  out += number == "-0" ? "0" : number;
}

void AppendAttribute(std::string& out, const char* name, double value, int decimals) {
  out.append(" ").append(name).append("=\"");
  AppendNumber(out, value, decimals);
  out += '"';
}

// The value is appended as it is, so quotes and ampersands must have been escaped by the caller.
void AppendAttribute(std::string& out, const char* name, StringRef escaped) {
  out.append(" ").append(name).append("=\"").append(escaped.data(), escaped.size()).append("\"");
}

std::string GetColor(const GState& state, bool fill, double opacity) {
  return GetColor(GetScreenColor(state, fill), opacity);
}

std::string GetColor(const ColorPt& rgb, double opacity) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string text = "#";
  const auto add = [&](double value) {
    // This cuts off instead of rounding: 0.5 gives 127.51 and so 7F. The 0.01 makes up for
    // floating-point error, so that a byte divided by 255 comes back as itself.
    const auto byte = static_cast<unsigned>(std::clamp(value, 0., 1.) * 255 + 0.01);
    text += {kDigits[byte >> 4], kDigits[byte & 15]};
  };
  if (opacity < 1) add(opacity);
  for (int i = 0; i < 3; ++i) add(rgb[i]);
  return text;
}

namespace {

class Geometry {
public:
  Geometry(const Matrix2D& to_page, bool is_winding, int decimals)
      : m_to_page(to_page), m_decimals(decimals), m_text(is_winding ? "F1" : "") {}

  void Add(char command, const double* numbers, int count) {
    m_text += command;
    for (int i = 0; i < count; i += 2) {
      if (i > 0) m_text += ' ';
      AddPoint(numbers[i], numbers[i + 1]);
    }
  }
  // Lines are compared as written. From 10,5 to 10.0001,5 both ends read "10,5" at three decimals,
  // so the line is taken back and written anew as "L10.002,5".
  void AddLine(const double* end) {
    const size_t before = m_last, before_size = m_last_size, size = m_text.size();
    Add('L', end, 2);
    if (m_text.compare(before, before_size, m_text, m_last, m_last_size) != 0) return;
    m_text.resize(size);  // the shortest line that can be written
    // Back to the point before, whose text has the same length. Another line to the same place is
    // then found to be empty too.
    m_last = before;
    double x = end[0], y = end[1];
    m_to_page.Mult(&x, &y);
    m_text += 'L';
    AppendNumber(m_text, x + 2 * std::pow(10, -m_decimals), m_decimals);
    m_text += ',';
    AppendNumber(m_text, y, m_decimals);
  }
  // The numbers are a corner, width and height. Going through AddLine() lets a rectangle without
  // width or height keep sides that show.
  void AddRect(const double* r) {
    const double x2 = r[0] + r[2], y2 = r[1] + r[3];
    const double corners[] = {r[0], r[1], x2, r[1], x2, y2, r[0], y2};
    Add('M', corners, 2);
    for (int i = 2; i < 8; i += 2) AddLine(corners + i);
    Close();
  }
  void Close() { m_text += 'Z'; }
  std::string Take() { return std::move(m_text); }

private:
  void AddPoint(double x, double y) {
    m_to_page.Mult(&x, &y);
    m_last = m_text.size();
    AppendNumber(m_text, x, m_decimals);
    m_text += ',';
    AppendNumber(m_text, y, m_decimals);
    m_last_size = m_text.size() - m_last;
  }

  // Only a reference, so the matrix has to outlive the builder.
  const Matrix2D& m_to_page;
  int m_decimals;
  std::string m_text;
  size_t m_last = 0, m_last_size = 0;  // where the last point stands in it
};

}  // namespace

std::string GetGeometry(PathView path, const Matrix2D& to_page, bool is_winding, int decimals) {
  Geometry geometry(to_page, is_winding, decimals);
  const double* at = path.numbers.data();
  size_t left = path.numbers.size();
  bool is_open = false;
  for (const uint8_t code : path.codes) {
    const int count = GetPointNumbers(code);
    // Checked before the numbers are read, as damaged paths may have more codes than coordinates.
    QOX_REQUIRE(static_cast<size_t>(count) <= left, "Corrupted path data.");
    switch (code) {
      case e_moveto:
        geometry.Add('M', at, count);
        break;
      case e_lineto:
        geometry.AddLine(at);
        break;
      case e_cubicto:
        geometry.Add('C', at, count);
        break;
      case e_conicto:
        geometry.Add('Q', at, count);
        break;
      case e_rect:
        geometry.AddRect(at);
        break;
      case e_closepath:
        // A rectangle has closed itself already, and a second close in a row would add a needless
        // "Z".
        if (is_open) geometry.Close();
        break;
      default:
        break;
    }
    is_open = code != e_closepath && code != e_rect;
    at += count;
    left -= static_cast<size_t>(count);
  }
  return geometry.Take();
}

std::string GetGeometry(const Rect& r) {
  const uint8_t codes[] = {e_rect};
  const double numbers[] = {r.x1, r.y1, r.x2 - r.x1, r.y2 - r.y1};
  return GetGeometry({codes, numbers}, {}, false);
}

}  // namespace qox::PDF

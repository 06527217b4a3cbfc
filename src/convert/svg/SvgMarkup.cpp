#include "convert/svg/SvgMarkup.h"

#include "convert/paint/PathMarkup.h"

namespace qox::SVG {

void AppendTransform(std::string& out, const char* name, const Matrix2D& m) {
  if (m.IsIdentity()) return;
  out.append(" ").append(name).append("=\"matrix(");
  for (const double value : {m.m_a, m.m_b, m.m_c, m.m_d}) {
    PDF::AppendNumber(out, value, 8);
    out += ' ';
  }
  PDF::AppendNumber(out, m.m_h);
  out += ' ';
  PDF::AppendNumber(out, m.m_v);
  out += ")\"";
}

// Bytes of UTF-8 that aren't plain letters are percent-encoded, which makes them safe in markup and style sheets, too.
std::string GetAddress(const std::string& file_name) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string address;
  for (const char c : file_name) {
    const bool is_plain =
        (c >= '0' && c <= '9') || ((c | 0x20) >= 'a' && (c | 0x20) <= 'z') || c == '.' || c == '-' || c == '_';
    if (is_plain) {
      address += c;
    } else {
      const auto byte = static_cast<unsigned char>(c);
      address += {'%', kDigits[byte >> 4], kDigits[byte & 15]};
    }
  }
  return address;
}

}  // namespace qox::SVG

/*
 * Turns matrices, boxes and file names into text for tags. The attributes start with a blank, so
 * they can follow the name of a tag directly.
 */
#include "convert/svg/SvgMarkup.h"

#include "base/core/Ascii.h"
#include "convert/paint/PathMarkup.h"

namespace qox::SVG {

void AppendTransform(std::string& out, const char* name, const Matrix2D& m) {
  if (m.IsIdentity()) return;
  out.append(" ").append(name).append("=\"matrix(");
  // These four are multiplied by coordinates, so an error in them grows across the page; one in
  // the offsets below doesn't.
  for (const double value : {m.m_a, m.m_b, m.m_c, m.m_d}) {
    PDF::AppendNumber(out, value, 8);
    out += ' ';
  }
  PDF::AppendNumber(out, m.m_h);
  out += ' ';
  PDF::AppendNumber(out, m.m_v);
  out += ")\"";
}

std::string GetBoxAttributes(const Rect& r) {
  std::string text;
  PDF::AppendAttribute(text, "x", r.x1);
  PDF::AppendAttribute(text, "y", r.y1);
  PDF::AppendAttribute(text, "width", r.x2 - r.x1);
  PDF::AppendAttribute(text, "height", r.y2 - r.y1);
  return text;
}

// Bytes of UTF-8 that aren't plain letters are percent-encoded, which makes them safe in markup and style sheets, too.
std::string GetAddress(const std::string& file_name) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string address;
  for (const char c : file_name) {
    if (IsLetter(c) || IsDigit(c) || c == '.' || c == '-' || c == '_') {
      address += c;
    } else {
      // Without the cast, a negative char would give a negative index. A blank becomes %20, and
      // "/" is encoded, too, so the address can't leave the folder.
      const auto byte = static_cast<unsigned char>(c);
      address += {'%', kDigits[byte >> 4], kDigits[byte & 15]};
    }
  }
  return address;
}

}  // namespace qox::SVG

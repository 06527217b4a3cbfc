/*
 * Turns text elements into lines that are placed absolutely, with characters that follow each
 * other closely in one span. Add finds the size and transform of an element, and then for each
 * character goes on with the open line or begins another, sets the colour and writes the letters.
 * The open line is kept between calls, so it can run over several elements until Finish closes it.
 * TextClasses gives sizes and transforms short names, and its rules are complete after the last
 * text.
 */
#include "convert/html/pages/HtmlText.h"

#include <algorithm>
#include <cmath>

#include "base/text/Unicode.h"
#include "convert/paint/PagePaint.h"
#include "convert/paint/PathMarkup.h"

namespace qox::HTML {
namespace {

using PDF::AppendNumber;

void AppendLength(std::string& style, const char* name, double pixels) {
  style.append(name).append(":");
  AppendNumber(style, pixels, 1);
  style += "px;";
}

}  // namespace

const std::string& TextClasses::GetSize(double pixels) {
  std::string text;
  AppendNumber(text, pixels, 2);
  // The written number is the key, so sizes that look the same in the style sheet share a class.
  // The lookup has already added the entry, hence the 1 taken off: the first is fs0.
  std::string& name = m_sizes[text];
  if (name.empty()) name = "fs" + std::to_string(m_sizes.size() - 1);
  return name;
}

const std::string& TextClasses::GetTransform(const Matrix2D& m) {
  std::string text = "matrix(";
  for (const double value : {m.m_a, m.m_b, m.m_c, m.m_d}) {
    AppendNumber(text, value, 5);
    text += ',';
  }
  // The key is the finished CSS value. Its shift is zero because left and bottom place the line.
  std::string& name = m_transforms[text + "0,0)"];
  if (name.empty()) name = "t" + std::to_string(m_transforms.size() - 1);
  return name;
}

std::string TextClasses::GetRules() const {
  std::string rules;
  for (const auto& [pixels, name] : m_sizes) rules += "." + name + " { font-size:" + pixels + "px; }\n";
  for (const auto& [matrix, name] : m_transforms)
    rules += "." + name + " { -webkit-transform:" + matrix + ";transform:" + matrix + "; }\n";
  return rules;
}

void AppendCharacter(std::string& markup, char32_t code) {
  // XML forbids most control characters, surrogates and these two codes, and one of them would
  // make the whole page unreadable. Tabs and line ends are replaced as well, since white-space:pre
  // would show them.
  const bool is_allowed = code >= ' ' && !(code >= 0xD800 && code < 0xE000) && code != 0xFFFE && code != 0xFFFF;
  if (!is_allowed) code = 0xFFFD;
  switch (code) {
    case '&':
      markup += "&amp;";
      return;
    case '<':
      markup += "&lt;";
      return;
    case '>':
      markup += "&gt;";
      return;
    default:
      uint8_t bytes[4];
      size_t count = 0;
      Uni::CodePoint_to_UTF8_Multi(code, bytes, sizeof bytes, &count);
      markup.append(reinterpret_cast<const char*>(bytes), count);
  }
}

void HtmlText::Add(const PDF::Element& text, HtmlFont& font, const std::string& color) {
  constexpr double kLargest = 1000;  // pixels: browsers draw no letters of any size
  const PDF::GState& state = text.GetGState();
  const double scale = state.GetFontSize(), wide = scale * state.GetHorizontalScale() / 100;
  const Matrix2D place = m_to_page * text.GetCTM() * text.GetTextMatrix();
  // The height of an em on the page, enlarged. Text of 12 points on an unscaled page gives 768
  // pixels and is kept; 20 points would give 1280, so it is written with 1000, and the matrix
  // below makes up for it with a factor of 1.28.
  const double exact = std::abs(scale) * std::hypot(place.m_c, place.m_d) * kTextScale;
  // Put as a negation so that a size that isn't a number is refused too.
  if (!(exact >= 0.5 && exact < 1e6) || wide == 0) return;
  const double pixels = std::min(exact, kLargest), size = pixels / kTextScale;
  // Letters rise along y, while y on the page runs down. The minus takes this out again, so that
  // upright text ends up with the identity.
  Matrix2D line = place * Matrix2D(wide / size, 0, 0, -scale / size);
  line.m_h = line.m_v = 0;
  // Begin needs the inverse of this matrix, which a flat one doesn't have.
  if (!(std::abs(line.m_a * line.m_d - line.m_b * line.m_c) > 1e-9)) return;  // it has no width
  std::string classes = "s1 " + font.name + ' ' + m_classes.GetSize(pixels);
  if (PDF::HaveSameDirection(line, {})) {
    // Set to the identity exactly, as the line is shown without a transform and positions must be
    // measured the same way.
    line = {};
  } else {
    classes += ' ' + m_classes.GetTransform(line);
  }
  for (PDF::CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next()) {
    Point at{c->x, c->y};
    place.Mult(&at.x, &at.y);
    // Begin replaces the line's matrix and colour, so it has to come before SetColor and before
    // the point is converted below. Both methods here take the point on the page and convert a
    // copy.
    if (!Continues(classes, at)) Begin(classes, color, line, size, at);
    SetColor(color);
    m_line.from_page.Mult(&at.x, &at.y);
    AddGlyph(font.font.Use(c->char_code), at.x);
  }
}

bool HtmlText::Continues(const std::string& classes, Point at) const {
  constexpr double kMostBack = 0.5, kMostAhead = 1;  // in ems
  if (m_line.size == 0 || m_line.classes != classes) return false;
  m_line.from_page.Mult(&at.x, &at.y);
  const double gap = at.x - m_line.next;
  // At a size of 12, a character may lie up to 6 back or 12 ahead of the expected place, and 0.024
  // off the baseline. Colour doesn't matter, as it can change within a line.
  return std::abs(at.y - m_line.y) <= 0.002 * m_line.size && gap > -kMostBack * m_line.size &&
         gap < kMostAhead * m_line.size;
}

void HtmlText::Begin(const std::string& classes, const std::string& color, const Matrix2D& matrix, double size,
                     Point at) {
  End();
  m_line = {.classes = classes, .color = color, .inner = {}, .from_page = matrix.Inverse(), .size = size};
  m_markup += "<span class=\"" + classes + "\" style=\"color:" + color + ';';
  AppendLength(m_markup, "left", at.x * kTextScale);
  // The point is on the baseline, and the box ends kDescent below it. On a page 300 high, with the
  // baseline at 270 and a size of 12, this is 300 - 270 - 2.4 = 27.6, or 1766.4 when enlarged.
  AppendLength(m_markup, "bottom", (m_height - at.y - kDescent * size) * kTextScale);
  m_markup += "\">";
  m_line.from_page.Mult(&at.x, &at.y);
  m_line.next = at.x;
  m_line.y = at.y;
  // Keeps a gap from being written as a word space before the first letter.
  m_line.has_blank = true;
}

void HtmlText::SetColor(const std::string& color) {
  // An empty inner colour stands for that of the line. One span at most is open inside the line,
  // and going back to the line's colour just closes it.
  if (color == (m_line.inner.empty() ? m_line.color : m_line.inner)) return;
  if (!m_line.inner.empty()) m_markup += "</span>";
  m_line.inner = color == m_line.color ? "" : color;
  if (!m_line.inner.empty()) m_markup += "<span style=\"color:" + color + ";\">";
}

void HtmlText::AddGlyph(const PDF::ExportFont::Glyph& glyph, double x) {
  constexpr double kWordGap = 0.1;
  // In ems, rounded to thousandths as it is written. The place moves on by the rounded gap and not
  // to x, so what rounding left over shows up in the next gap instead of adding up.
  const double gap = std::round((x - m_line.next) / m_line.size * 1000) / 1000;
  const bool is_blank = glyph.IsBlank();
  // A wide gap becomes a real blank, so that words stay apart when text is searched or copied.
  // Next to a blank the gap is just a margin, else there would be two.
  if (gap >= kWordGap && !m_line.has_blank && !is_blank) {
    m_markup += "<i style=\"width:";
    AppendNumber(m_markup, gap);
    m_markup += "em\"> </i>";
    m_line.next += gap * m_line.size;
  } else if (std::abs(gap) > m_tolerance) {
    m_markup += "<b style=\"margin-left:";
    AppendNumber(m_markup, gap);
    m_markup += "em\"></b>";
    m_line.next += gap * m_line.size;
  }
  for (const char32_t letter : glyph.letters) AppendCharacter(m_markup, letter);
  m_line.next += glyph.advance * m_line.size;
  m_line.has_blank = is_blank;
}

void HtmlText::End() {
  if (m_line.size > 0) m_markup += m_line.inner.empty() ? "</span>\n" : "</span></span>\n";
  // A size of 0 marks that no line is open, so a second call writes no end tags.
  m_line.size = 0;
}

std::string HtmlText::Finish() {
  End();
  // The markup is moved out, so this comes once, after the last Add.
  return std::move(m_markup);
}

}  // namespace qox::HTML

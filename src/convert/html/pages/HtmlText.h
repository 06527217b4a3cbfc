// Text as web pages have it. What stands on one line in one font and size is one element; a <b> in it moves what
// follows, an <i> is a blank that the page leaves between words without having one, and a <span> has another colour:
//
//   <span class="s1 f0 fs0" style="color:black;left:4608px;bottom:46080px;">A<b
//   style="margin-left:-0.07em"></b>V</span>
//
// Places and sizes are 64 times those of the page, which is then shown that much smaller: browsers round them.
#pragma once

#include <map>
#include <string>

#include "base/values/Matrix2D.h"
#include "convert/html/pages/HtmlFonts.h"
#include "pdf/content/Element.h"

namespace qox::HTML {

constexpr double kTextScale = 64;

// The classes of all pages
class TextClasses {
public:
  const std::string& GetSize(double pixels);
  const std::string& GetTransform(const Matrix2D& m);  // of the line around its beginning
  std::string GetRules() const;

private:
  std::map<std::string, std::string> m_sizes, m_transforms;
};

class HtmlText {
public:
  // `to_page` leads to points from the upper left corner of a page of this height.
  HtmlText(TextClasses& classes, const Matrix2D& to_page, double height, bool is_simple)
      : m_classes(classes), m_to_page(to_page), m_height(height), m_tolerance(is_simple ? 0.03 : 0.004) {}

  void Add(const PDF::Element& text, HtmlFont& font, const std::string& color);
  std::string Finish();  // all of it

private:
  struct Line {
    std::string classes;       // they tell its direction, too
    std::string color, inner;  // of the line, and of a part that is open; empty: none is
    Matrix2D from_page;        // to points along the line
    double size = 0;           // of the font
    double y = 0;
    double next = 0;         // where the next glyph belongs when it isn't moved
    bool has_blank = false;  // at its end
  };
  bool Continues(const std::string& classes, Point at) const;
  void Begin(const std::string& classes, const std::string& color, const Matrix2D& matrix, double size, Point at);
  void SetColor(const std::string& color);
  void AddGlyph(const PDF::ExportFont::Glyph& glyph, double x);
  void End();

  TextClasses& m_classes;
  Matrix2D m_to_page;
  double m_height, m_tolerance;  // of a letter's place, in ems
  Line m_line;
  std::string m_markup;
};

// In UTF-8, escaped. What no text may have becomes the replacement character.
void AppendCharacter(std::string& markup, char32_t code);

}  // namespace qox::HTML

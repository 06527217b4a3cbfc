/*
 * Describes each font that has been written to the package: its height, and the width of each
 * character in use. MakeFontInfo goes through the fonts and DescribeFont makes one element for
 * each, with sizes that are shares of the font's size multiplied by its units.
 */
#include "convert/wvp/data/FontInfo.h"

#include "base/text/UString.h"
#include "base/text/XmlEscape.h"
#include "convert/pages/ViewerNamespace.h"
#include "convert/paint/PathMarkup.h"
#include "pdf/glyphs/GlyphBoxes.h"

namespace qox::WVP {
namespace {

std::string GetRange(double first, double last) {
  constexpr int kDecimals = 4;  // some fonts have one unit
  std::string range;
  PDF::AppendNumber(range, first, kDecimals);
  range += ':';
  PDF::AppendNumber(range, last, kDecimals);
  return range;
}

std::string ToText(char32_t code) {
  UString text;
  text.PushBack(code);
  return ToXMLText(text.View());
}

std::string DescribeFont(const XPS::XpsFont& file) {
  constexpr uint32_t kUsualUnits = 1000;
  const PDF::ExportFont& font = file.font;
  const uint32_t units = font.GetFont().GetType() == PDF::Font::e_Type3 ? 1 : font.GetUnits();
  const PDF::FontHeight height = PDF::GetFontHeight(font.GetFont());
  // Only the last part of the path. Without a slash, rfind() gives npos, and adding 1 makes it 0,
  // so the whole name remains.
  std::string markup = "<Font name=\"" + file.part.substr(file.part.rfind('/') + 1) + "\"";
  if (units != kUsualUnits) PDF::AppendAttribute(markup, "units_per_em", units);
  // The signs are turned because y points down here: an ascent of 0.9 and a descent of -0.2 at
  // 1000 units give "-900:200".
  PDF::AppendAttribute(markup, "height", GetRange(-height.ascent * units, -height.descent * units));
  markup += ">";
  for (const uint32_t char_code : font.GetUsedCodes()) {
    const PDF::ExportFont::Glyph& glyph = font.Get(char_code);
    markup += "<c bbox=\"" + GetRange(0, glyph.advance * units) + "\">" + ToText(glyph.code) + "</c>";
  }
  return markup + "</Font>\n";
}

}  // namespace

std::string MakeFontInfo(const XPS::XpsFonts& fonts) {
  std::string markup = std::string("<FontInfo xmlns=\"") + PDF::kViewerNamespace + "\">\n";
  for (const auto& font : fonts.GetAll())
    if (font->is_written) markup += DescribeFont(*font);
  return markup + "</FontInfo>";
}

}  // namespace qox::WVP

/*
 * Collects the fonts that pages use and makes font files from them. Use() keeps one entry for each
 * font dictionary, so the glyph codes of all texts in that font gather in one ExportFont. The
 * entry also gets the family and looks for the texts' style rules. MakeFile() works from what has
 * been gathered so far, so it has to come after the last text; its number is the position in
 * m_order, the order of first use.
 */
#include "convert/svg/paint/SvgFonts.h"

#include <algorithm>
#include <cmath>

#include "base/core/Exception.h"
#include "base/text/XmlEscape.h"
#include "convert/paint/PathMarkup.h"

namespace qox::SVG {
namespace {

using PDF::Font;

struct ReaderFont {
  const char *family, *looks;
};

// In the order of Font::StandardType1Font
constexpr ReaderFont kStandardFonts[] = {{"Times New Roman", ""},
                                         {"Times New Roman", "font-weight:bold;"},
                                         {"Times New Roman", "font-style:italic;"},
                                         {"Times New Roman", "font-style:italic;font-weight:bold;"},
                                         {"Arial", ""},
                                         {"Arial", "font-weight:bold;"},
                                         {"Arial", "font-style:oblique;"},
                                         {"Arial", "font-style:oblique;font-weight:bold;"},
                                         {"Courier", ""},
                                         {"Courier", "font-weight:bold;"},
                                         {"Courier", "font-style:oblique;"},
                                         {"Courier", "font-style:oblique;font-weight:bold;"},
                                         {"Symbol", ""},
                                         {"Zapf Dingbats", ""}};

// "ABCDEF+Verdana,BoldItalic" is Verdana.
std::pair<std::string, std::string> ReadName(std::string_view name) {
  constexpr size_t kTag = 6, kLongest = 60;
  // find() gives the first plus sign, so it counts as the end of a tag only right behind six
  // characters; "A+B" stays whole.
  if (name.find('+') == kTag) name.remove_prefix(kTag + 1);
  const size_t comma = name.find(',');
  const std::string_view style = comma == name.npos ? "" : name.substr(comma + 1);
  std::string looks;
  if (style == "Italic" || style == "BoldItalic") looks += "font-style:italic;";
  if (style == "Bold" || style == "BoldItalic") looks += "font-weight:bold;";
  std::string family(name.substr(0, std::min(comma, kLongest)));
  // The family goes into style rules, attributes and file names without escaping, so other bytes
  // become blanks: "Times-Roman" turns into "Times Roman".
  for (char& c : family) {
    const bool is_plain = (c >= '0' && c <= '9') || ((c | 0x20) >= 'a' && (c | 0x20) <= 'z');
    if (!is_plain) c = ' ';
  }
  if (family.find_first_not_of(' ') == family.npos) family = "Courier";
  return {family, looks};
}

std::pair<std::string, std::string> GetReaderFont(const Font& font) {
  const Font::StandardType1Font standard = font.GetStandardType1FontType();
  if (standard >= 0 && standard < Font::e_null)
    return {kStandardFonts[standard].family, kStandardFonts[standard].looks};
  return ReadName(font.GetName().ToStdString());
}

std::string Quote(const std::string& family) { return "'" + family + "'"; }

GlyphOutline GetOutline(const Font& font, uint32_t char_code) {
  GlyphOutline outline;
  try {
    // The glyphs of Type 3 fonts are small drawings, not outlines. Clear() also drops what a
    // failed call may have left behind.
    if (font.GetType() == Font::e_Type3 || !font.GetGlyphPath(char_code, outline)) outline.Clear();
  } catch (const Common::Exception&) {  // a damaged glyph is empty
    outline.Clear();
  }
  return outline;
}

}  // namespace

std::string SvgFonts::ChooseFamily(const Font& font) {
  // m_order doesn't hold this font yet, so its size is the number that the font is about to get:
  // the first is fnt0, which MakeFile(0) writes.
  if (!m_options->keeps_font_names) return "fnt" + std::to_string(m_order.size());
  const std::string name = GetReaderFont(font).first;
  std::string family = name;
  // insert() refuses a family that is taken: a second Verdana becomes "Verdana 2", a third
  // "Verdana 3". With one family for two files, texts could get the wrong glyphs.
  for (int number = 2; !m_families.insert(family).second; ++number) family = name + ' ' + std::to_string(number);
  return Quote(family);
}

SvgFont& SvgFonts::Use(const Font& font, const SDF::Obj* original) {
  // A new key gets a null pointer here. If making the export font throws, it stays null, and the
  // next call tries again.
  std::unique_ptr<SvgFont>& entry = m_fonts[original];
  if (entry) return *entry;
  entry = std::make_unique<SvgFont>(SvgFont{PDF::ExportFont(font), {}, {}});
  if (m_options->has_fonts) {
    entry->family = ChooseFamily(font);
  } else {
    const auto [family, looks] = GetReaderFont(font);
    entry->family = Quote(family);
    entry->looks = looks;
  }
  // m_fonts owns the entries and sorts them by address. The plain pointers stay valid as the map
  // grows, because each entry is allocated apart.
  m_order.push_back(entry.get());
  return *entry;
}

SvgFonts::File SvgFonts::MakeFile(size_t number) const {
  const SvgFont& font = *m_order[number];
  const bool is_markup = m_options->has_glyph_fonts;
  File file;
  for (const char c : font.family)
    if (c != '\'') file.name += c;
  file.name += is_markup ? ".svg" : ".otf";
  // Use() leaves `looks` empty for fonts with files, so texts ask for normal style and weight even
  // when the font is bold; the rule has to match that.
  file.rule = "@font-face { font-style:normal; font-weight:normal; font-family:" + font.family + "; src:url(";
  file.format = std::string(") format(\"") + (is_markup ? "svg" : "opentype") + "\"); }\n";
  if (!is_markup) {
    file.content = font.font.MakeFile("Generic" + std::to_string(number));
    return file;
  }
  file.content = "<svg version=\"1.1\" xmlns=\"http://www.w3.org/2000/svg\">\n<defs>\n" + MakeGlyphFont(number) +
                 "</defs>\n</svg>\n";
  return file;
}

std::string SvgFonts::MakeGlyphFont(size_t number) const {
  const SvgFont& entry = *m_order[number];
  const PDF::ExportFont& font = entry.font;
  const double units = font.GetUnits();
  std::string markup = "<font", family;
  PDF::AppendAttribute(markup, "horiz-adv-x", units);
  for (const char c : entry.family)
    if (c != '\'') family += c;
  markup += ">\n<font-face";
  PDF::AppendAttribute(markup, "font-family", family);
  PDF::AppendAttribute(markup, "units-per-em", units);
  markup += "/>\n<missing-glyph/>\n";
  for (const uint32_t char_code : font.GetUsedCodes()) {
    const PDF::ExportFont::Glyph& glyph = font.Get(char_code);
    char code[16];
    XMLEscapeChar(glyph.code, code, sizeof code);
    markup += std::string("<glyph unicode=\"") + code + '"';
    PDF::AppendAttribute(markup, "horiz-adv-x", glyph.advance * units);
    // A glyph without an outline still gets its element, so the text keeps its widths.
    const GlyphOutline outline = GetOutline(font.GetFont(), char_code);
    PDF::AppendAttribute(markup, "d", PDF::GetGeometry({outline.codes, outline.points}, {}, false));
    markup += "/>\n";
  }
  return markup + "</font>\n";
}

}  // namespace qox::SVG

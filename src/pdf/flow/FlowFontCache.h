// Fonts of the document for the faces of a layout: each is embedded once, whatever the number of pages.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "graphics/font/FreeTypeFace.h"
#include "pdf/font/Font.h"

namespace qox::PDF {

// A composite font whose codes are the glyphs of the face.
class FlowFont {
public:
  FlowFont(SDF::Document& doc, const FT::FreeTypeFace& face);
  FlowFont(SDF::Document& doc, const std::shared_ptr<const FT::FontData>& file, uint32_t index);  // in a collection

  const Font& GetFont() const noexcept { return m_font; }
  bool IsFinished() const;           // by a save: text that comes later needs a new font
  double GetWidth(uint32_t glyph) {  // in thousandths of the font size
    return glyph < m_widths.size() && m_widths[glyph] >= 0 ? m_widths[glyph] : FindWidth(glyph);
  }

  // Notes that the glyph is used. False when readers would take it for other text than this.
  bool Use(uint32_t glyph, uint32_t character) {
    if (glyph < m_characters.size() && m_characters[glyph] == character) return true;
    return UseFor(glyph, character);
  }
  bool Use(uint32_t glyph, const std::u16string& text);

private:
  double FindWidth(uint32_t glyph);
  bool UseFor(uint32_t glyph, uint32_t character);

  Font m_font;
  std::vector<double> m_widths;                             // by glyph; below 0: not known yet
  std::vector<uint32_t> m_characters;                       // that glyphs stand for; 0: not known yet, or a longer text
  std::unordered_map<uint32_t, std::u16string> m_meanings;  // the texts of all glyphs in use
};

class FlowFontCache {
public:
  explicit FlowFontCache(SDF::Document& doc) : m_doc(doc) {}

  FlowFont& Get(const std::shared_ptr<FT::FreeTypeFace>& face);
  void DropFinished();

private:
  using Key = std::pair<std::shared_ptr<const FT::FontData>, std::string>;  // and which font it is in a collection

  SDF::Document& m_doc;
  std::map<Key, FlowFont> m_fonts;
  std::pair<std::shared_ptr<FT::FreeTypeFace>, FlowFont*> m_last;
};

}  // namespace qox::PDF

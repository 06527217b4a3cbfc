// A font of a document as converted pages bring it along: an OpenType file with the glyphs that they show, whatever the
// font was. Glyphs of Type 3 fonts are content: here they are blank, so that their text can be found.
//
//   ExportFont font(state.GetFont());
//   const ExportFont::Glyph& glyph = font.Use(c->char_code);
//   file = font.MakeFile("Generic1");
#pragma once

#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "pdf/font/Font.h"

namespace qox::PDF {

struct FontFileSettings {
  uint32_t max_operators = UINT32_MAX;  // outlines with more are simplified
  double ascent = 0, descent = 0;       // of lines, in ems; zeros: as the glyphs need
  bool has_ligatures = false;
};

class ExportFont {
public:
  // `keeps_right_to_left`: letters of Hebrew and Arabic have their own codes, too, as text that browsers set anew
  // needs.
  explicit ExportFont(const Font& font, bool keeps_right_to_left = false);

  struct Glyph {
    uint32_t index;       // in the file
    std::u16string text;  // that it shows; never empty
    char32_t code;        // in the file's character map: the text or its ligature, unless that is taken or hard to show
    std::u32string letters;  // that show it in a file with ligatures: its code, or its text with joiners
    double advance;          // in ems
    bool IsBlank() const noexcept { return code == ' ' || code == 0xA0; }
    bool HasOwnCode() const noexcept { return text.size() == 1 && text[0] == code; }
  };
  const Glyph& Use(uint32_t char_code);
  const Glyph& Get(uint32_t char_code) const { return m_glyphs.at(char_code); }  // one that was used
  bool Has(uint32_t char_code) const { return m_glyphs.contains(char_code); }
  const std::vector<uint32_t>& GetUsedCodes() const noexcept { return m_order; }
  const Font& GetFont() const noexcept { return m_font; }
  uint32_t GetUnits() const noexcept { return m_units; }  // of an em

  std::string MakeFile(const std::string& family, const FontFileSettings& settings = {}) const;

private:
  std::u16string FindText(uint32_t char_code) const;
  char32_t ChooseCode(uint32_t char_code, std::u16string_view text);
  std::u32string ChooseLetters(const Glyph& glyph);

  Font m_font;
  uint32_t m_units;  // of an em
  bool m_keeps_right_to_left;
  std::unordered_map<uint32_t, Glyph> m_glyphs;
  std::vector<uint32_t> m_order;  // of their first use
  std::set<char32_t> m_codes;
  std::set<std::u32string> m_ligatures;
  char32_t m_next_private;
};

}  // namespace qox::PDF

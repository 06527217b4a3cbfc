// What fonts with codes of one byte have in common: for each code the name of a glyph, an advance and a character.
#pragma once

#include <array>
#include <deque>
#include <memory>
#include <string>

#include "pdf/font/CMap.h"
#include "pdf/font/FontImpl.h"
#include "pdf/font/GlyphNames.h"

namespace qox::PDF::Fnt {

class SimpleFont : public FontImpl {
public:
  bool IsSimple() const override { return true; }
  bool IsHorizontalMode() const override { return true; }
  Font::StandardType1Font GetStandardType1FontType() const override { return m_standard_font; }
  Font::Encoding GetEncoding() const override { return m_encoding; }

  bool MapToUnicode(uint32_t code, std::span<char16_t> units, int32_t& count, bool use_to_unicode) const override;
  bool MapToCharcode(char16_t unit, uint32_t& code) const override;
  bool CanMapToByteEncoding(std::u16string_view text, bool line_ends_are_spaces) const override;
  void SetToUnicode(SDF::Obj* to_unicode) override;

  double GetWidth(uint32_t code, const SubstGlyph* = nullptr) const override { return code < 256 ? m_widths[code] : 0; }
  double GetMaxWidth() const override;

protected:
  explicit SimpleFont(SDF::Obj& dictionary) : FontImpl(dictionary) {}

  // Constructors of the kinds call these in their own order, FillUnicode and InitWidths last.
  void TakeStandardMetrics(int font);  // for a font without a descriptor
  bool InitBaseEncoding();             // false when the dictionary names none
  bool AddEncodingDifferences();       // false when there are none
  void SetEncoding(BaseEncoding which);
  const char* KeepName(StringRef name);
  void FillUnicode();
  void InitWidths();

  Font::StandardType1Font m_standard_font = Font::e_null;
  BaseEncoding m_base_encoding = BaseEncoding::None;
  EncodingTable m_encoding{};
  std::array<char16_t, 256> m_unicode{};  // 0: none

private:
  void TakeWidthsOfProgram(const FontProgram& program);
  void TakeWidthsOfInstalledFont();  // the one that draws this one
  char16_t FindCharacter(int code) const;
  void ReadNumberedNames();
  bool SplitCompoundName(uint32_t code, std::span<char16_t> units, int32_t& count) const;
  const CMap* GetToUnicode() const;

  std::array<double, 256> m_widths{};
  std::deque<std::string> m_names;  // that don't come from the tables of the library
  mutable std::once_flag m_to_unicode_once;
  mutable std::shared_ptr<const CMap> m_to_unicode;
};

}  // namespace qox::PDF::Fnt

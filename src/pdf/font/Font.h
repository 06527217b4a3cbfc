// The handle through which everything else uses a font of a document. Codes of shown text become characters, advances,
// Unicode text and outlines. All handles of one font dictionary share one implementation, on any thread.
//
// Simple fonts (Type 1, TrueType, Type 3) have codes of one byte. Those of composite fonts (Type 0) have up to four:
// MapToCID cuts them off the text. Advances are thousandths of text space, but for Type 3 fonts, whose matrix tells.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "base/core/StringRef.h"
#include "base/text/UString.h"
#include "base/values/Matrix2D.h"
#include "base/values/Point.h"
#include "base/values/Rect.h"
#include "graphics/font/GlyphPath.h"
#include "sdf/doc/SharedResource.h"

namespace qox::SDF {
class Obj;
class Document;
}  // namespace qox::SDF

namespace qox::PDF {

class FontImpl;

// The character maps of a font program.
struct CharmapInfo {
  int count = 0;
  bool has_unicode = false;  // of Windows: the one that most documents need
  bool has_symbol = false;
  bool has_macintosh = false;
  bool has_others_than_symbol = false;
};

class Font {
public:
  enum Type : int32_t {
    e_Type1,  // also for an unknown subtype
    e_TrueType,
    e_MMType1,
    e_Type3,
    e_Type0,
    e_CIDType0,  // the descendants of Type 0 fonts
    e_CIDType2,
    e_GBKTrueType  // codes are GBK text, of one or two bytes
  };

  // The fonts that every reader has.
  enum StandardType1Font : int32_t {
    e_times_roman,
    e_times_bold,
    e_times_italic,
    e_times_bold_italic,
    e_helvetica,
    e_helvetica_bold,
    e_helvetica_oblique,
    e_helvetica_bold_oblique,
    e_courier,
    e_courier_bold,
    e_courier_oblique,
    e_courier_bold_oblique,
    e_symbol,
    e_zapf_dingbats,
    e_null  // none of them
  };

  using Encoding = std::span<const char* const, 256>;  // a glyph's name for each code, or null

  Font() noexcept = default;
  explicit Font(SDF::Obj* dictionary);          // null gives an empty handle
  static Font TryToRead(SDF::Obj* dictionary);  // one that is damaged, too

  // A standard font, put into the document; `embed` adds its program.
  static Font Create(SDF::Document& doc, StandardType1Font which, bool embed = false);
  // From a font file.
  static Font CreateType1Font(SDF::Document& doc, const UString& path, bool embed = true);
  // From a TrueType or OpenType file, or the first font of a collection. With `subset`, a save leaves only the glyphs
  // of the text that was written with the font, and gives it a new dictionary: what is written later needs a new font.
  static Font CreateTrueTypeFont(SDF::Document& doc, const UString& path, bool embed = true, bool subset = true);
  // The same with codes of two bytes, for a font of a collection.
  enum CIDCodes : uint32_t { e_unicode_codes, e_glyph_codes };
  static Font CreateCIDTrueTypeFont(SDF::Document& doc, const UString& path, bool embed = true, bool subset = true,
                                    CIDCodes codes = e_unicode_codes, uint32_t index = 0);
  static Font CreateCIDTrueTypeFont(SDF::Document& doc, std::span<const unsigned char> file, bool embed = true,
                                    bool subset = true, CIDCodes codes = e_unicode_codes, uint32_t index = 0);

  static Type GetTypeFromObj(const SDF::Obj& dictionary);  // without making a font

  explicit operator bool() const noexcept { return static_cast<bool>(m_ref); }
  SDF::Obj* GetSDFObj() const { return m_ref ? m_ref.get()->GetSDFObj() : nullptr; }

  // The rest raises an error for an empty handle.
  FontImpl& GetImpl() const;

  Type GetType() const;
  bool IsSimple() const;  // every code is one byte
  SDF::Obj* GetDescriptor() const;
  // The texts belong to the font. They end with a zero.
  StringRef GetName() const;  // with the tag of a subset
  StringRef GetFamilyName() const;
  StandardType1Font GetStandardType1FontType() const;
  Encoding GetEncoding() const;  // of a simple font; others raise an error

  bool IsFixedWidth() const;
  bool IsSerif() const;
  bool IsSymbolic() const;
  bool IsItalic() const;
  bool IsAllCap() const;
  bool IsForceBold() const;
  bool IsSubsetted() const;
  bool IsHorizontalMode() const;

  // Codes
  // Reads the next code and answers how many bytes it takes, at least 1; more than there are when the text ends inside
  // of it. Composite fonts and GBK fonts only.
  int32_t MapToCID(StringRef text, uint32_t& code, uint32_t& cid) const;
  uint32_t MapToCID(uint32_t code) const;
  // Writes as much of the text as there is room for. False when it is only a guess.
  bool MapToUnicode(uint32_t code, std::span<char16_t> units, int32_t& count, bool use_to_unicode = true) const;
  bool MapToCharcode(char16_t unit, uint32_t& code) const;
  bool CanMapToByteEncoding(std::u16string_view text) const;
  bool CanMapText(std::u16string_view text) const;  // every unit has a code and a glyph
  bool GetGlyphIndex(uint32_t code, uint32_t& glyph) const;
  std::vector<uint32_t> GetCharCodes() const;  // that the program's own character map knows, ascending
  bool IsVisible(uint32_t code) const;

  // Measures
  double GetWidth(uint32_t code) const;
  double GetMaxWidth() const;
  double GetMissingWidth() const;
  // Of vertical writing: how far the next character is, and where the origin lies, seen from the horizontal one.
  double GetVerticalAdvance(uint32_t code, double& x, double& y) const;
  double GetAscent() const;
  double GetDescent() const;  // below the baseline: negative
  Rect GetBBox() const;
  Rect GetBBoxForSelection() const;
  uint32_t GetUnitsPerEm() const;               // never 0; an error for a Type 3 font
  double GetBuiltInWidth(uint32_t code) const;  // of the program, in its units; -1 without a glyph
  double GetGIDHorzAdvance(uint32_t glyph) const;
  double GetGIDVertAdvance(uint32_t glyph) const;
  double GetGIDDescender(uint32_t glyph) const;

  // In units of the font (see GetUnitsPerEm), or as the matrix makes them. False without a glyph. With `only_cubic`,
  // conic curves become cubic ones; such outlines are kept, so asking again is cheap. An error for a Type 3 font.
  bool GetGlyphPath(uint32_t code, GlyphOutline& outline, bool only_cubic = true, const Matrix2D* matrix = nullptr,
                    uint32_t* glyph = nullptr) const;

  // The program
  bool IsEmbedded() const;  // false, too, for one that can't be read
  StringRef GetEmbeddedFontName() const;
  SDF::Obj* GetEmbeddedFont() const;
  int32_t GetEmbeddedFontBufSize() const;
  bool IsCFF() const;
  CharmapInfo GetCmapInfo() const;                  // nothing without a program that can be read
  bool ValidateGlyphOutlines(uint32_t code) const;  // false for one that FreeType would draw with precautions

  // Type 3: the glyphs are content, which pdf/content/Type3Glyphs.h reads
  Matrix2D GetType3FontMatrix() const;
  SDF::Obj* GetType3GlyphStream(uint32_t code) const;                   // null when there is none
  Rect KeepType3GlyphsBox(const std::function<Rect()>& measure) const;  // the answer to the first call is kept

  Font GetDescendant() const;  // of a Type 0 font; others raise an error

private:
  friend class FontImpl;
  void Attach(std::unique_ptr<FontImpl> made);

  SDF::SharedResourceRef m_ref;
};

}  // namespace qox::PDF

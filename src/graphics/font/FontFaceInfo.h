// The description of a font face: with it a caller asks for a font, and a font tells what it is.
#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "base/core/StringStream.h"
#include "base/text/UString.h"
#include "graphics/font/CoverageRanges.h"

namespace qox::FontSupport {

enum StyleFlags : uint16_t {
  e_weight_mask = 0x0F,  // a weight code: 0 regular, 1 thin, 2 extra-light, 3 light, 4 medium, 5 semibold, 6 bold,
                         // 7 extra-bold, 8 black, 9 ultra-black
  e_italic = 0x10,
  e_serif = 0x40,
  e_monospace = 0x80,
};
constexpr uint32_t e_oblique = 1;  // of the slant flags: the slanted style is no true italic

enum RequestFlags : uint32_t {
  e_any_name = 0x01,        // a font of another name is better than none
  e_nearest_weight = 0x02,  // so is the wanted font in another weight
  e_alternative_weights = 0x20,
  e_no_last_resort = 0x40,  // patterns that fit all names don't count
  e_no_synthetic_bold = 0x80,
};

enum Language : uint32_t {
  e_no_language = 0,
  e_english = 1,
  e_arabic = 3,
  e_simplified_chinese = 13,
  e_traditional_chinese = 14,
  e_eastern_european = 16,
  e_greek = 19,
  e_hebrew = 22,
  e_japanese = 24,
  e_korean = 26,
  e_thai = 31,
  e_turkish = 32,
  e_vietnamese = 33,
};

// A font as Windows describes it in metafiles and documents.
struct LogicalFont {
  std::u16string name;
  int32_t weight = 0;
  bool italic = false;
  uint8_t charset = 0;
};

struct FontFaceInfo {
  uint32_t slant_flags = 0;
  uint16_t style_flags = 0;
  bool remember = true;   // the face cache finds the same face again for an equal request
  bool any_face = false;  // an open face of a similar request will do
  uint32_t language = 0;
  std::string tag;        // up to 3 letters cut off the family name, such as "MT"
  uint32_t reserved = 0;  // stored and read back only
  uint32_t request_flags = e_any_name;
  std::string family;
  CoverageRanges coverage;  // the characters that are wanted or there

  // From a name with or without a subset prefix and style words: "ABCDEF+Arial-BoldItalic".
  static FontFaceInfo FromName(StringRef name);
  static FontFaceInfo FromLogFont(const LogicalFont& font);

  uint32_t WeightCode() const noexcept { return style_flags & e_weight_mask; }
  void SetWeightCode(uint32_t code) noexcept { style_flags = uint16_t((style_flags & ~e_weight_mask) | code); }
  bool IsItalic() const noexcept { return style_flags & e_italic; }
  bool IsMonospace() const noexcept { return style_flags & e_monospace; }

  void SetCoverageFromText(UStringRef text);  // adds it
  void AddCoverage(const CoverageRanges& ranges) { coverage.Union(ranges); }

  // Takes weight and slant from these words. The others, up to the first style word, go into the family name.
  void ReadStyleWords(std::span<const StringRef> words);

  std::string GetDisplayName() const;  // "Times New Roman Bold Italic"
  UString GetStyledName() const;       // "TimesNewRoman-BoldItalic"
  // A text for looking up what was found for this description; "~fn~" at its end stands for e_any_name.
  std::string GetRequestKey() const;
  Language GuessLanguage() const;  // from the coverage
  const char* GetLanguageTag() const noexcept;

  // 24 bytes, the length of the family name and the name, then the ranges: all integers in little-endian order.
  void Serialize(iBufferStream& out) const;
  static FontFaceInfo Deserialize(StringRef bytes);  // the defaults when there are less than 24

  // Equality looks at all but `reserved`; the order also leaves out `remember` and `any_face`.
  friend bool operator==(const FontFaceInfo& a, const FontFaceInfo& b) noexcept;
  friend bool operator<(const FontFaceInfo& a, const FontFaceInfo& b) noexcept;
};

// 100 to 1000; regular (0) is 500, medium (4) is 550.
int32_t WeightOfCode(uint32_t code) noexcept;
uint32_t WeightCodeOfWeight(int32_t weight) noexcept;

}  // namespace qox::FontSupport

// How a font asks for a substitute: by its name and looks, or as somebody asked for it when it was made.
#include <algorithm>

#include "base/core/Ascii.h"
#include "base/core/StringStream.h"
#include "base/text/Unicode.h"
#include "pdf/font/CMap.h"
#include "pdf/font/FontSubst.h"
#include "sdf/objects/Lookup.h"
#include "sdf/objects/PrivateKeys.h"

namespace qox::PDF::Fnt {
namespace {

using FontSupport::FontFaceInfo;

// A stored request that decodes to fewer bytes is ignored, and the request is made from the font
// again.
constexpr uint32_t kLeastStored = 24;

// Letters of both cases have the bit 0x40 and count from 1 in their low four bits: 'A' is 0x41, so
// 1 + 9 = 10. Other characters aren't rejected.
int HexDigit(char c) { return (c & 0xF) + (c & 0x40 ? 9 : 0); }

std::string FromHex(StringRef digits) {
  std::string bytes;
  // A last digit without a partner is dropped: "4a1" gives the single byte 0x4A.
  for (uint32_t i = 0; i + 1 < digits.size(); i += 2)
    bytes += static_cast<char>(HexDigit(digits[i]) << 4 | (HexDigit(digits[i + 1]) & 0xF));
  return bytes;
}

std::string TextOf(const SDF::Obj* name_or_string) {
  const bool is_text = name_or_string && (name_or_string->IsString() || name_or_string->IsName());
  return is_text ? name_or_string->GetUTF8String() : std::string();
}

// Chinese fonts of old have their names in GBK.
std::string DecodeGBK(StringRef name) {
  std::vector<uint16_t> units;
  // This CMap leads from GBK codes to UTF-16, so the numbers that come back are text units and not
  // glyphs.
  CMap::DecodeToCIDs(name, "GBK-EUC-UCS2", units);
  return Uni::FromUTF16Native(std::u16string(units.begin(), units.end()));
}

std::string FindName(const FontImpl& font) {
  if (font.GetType() == Font::e_GBKTrueType) return DecodeGBK(font.GetName());
  const std::string family = TextOf(SDF::FindLive(font.GetDescriptor(), SDF::N::FontFamily));
  const std::string name = TextOf(SDF::FindLive(font.GetDescriptor(), SDF::N::FontName));
  // The longer name tends to tell more: of "Foo" and "Foo-Bold" the second also has the style. At
  // equal length the family wins, and without either the font's own name is used.
  const std::string& longer = name.size() > family.size() ? name : family;
  return longer.empty() ? font.GetName().ToStdString() : longer;
}

std::string WithoutSubsetTag(const std::string& name) {
  const size_t plus = name.find('+');
  // A tag is six letters and a plus: in "ABCDEF+Foo" the plus is at 6, which leaves "Foo". Without
  // a plus, find gives npos, which is not below 7.
  return plus < 7 ? name.substr(plus + 1) : name;
}

FontSupport::Language GetLanguage(StringRef ordering) {
  using namespace FontSupport;
  if (ordering.StartsWith("Japan")) return e_japanese;
  if (ordering.StartsWith("Korea")) return e_korean;
  if (ordering.StartsWith("CNS1")) return e_traditional_chinese;
  if (ordering.StartsWith("GB1")) return e_simplified_chinese;
  return e_no_language;
}

}  // namespace

FontFaceInfo GetRequestByName(StringRef wanted) {
  FontFaceInfo request = FontFaceInfo::FromName(wanted);
  request.style_flags &= ~FontSupport::e_serif;  // told below
  const std::string name = ToLower(request.family);
  // True when at least one of the words is in the family name, in lower case and at any place.
  const auto has = [&](auto... words) { return ((name.find(words) != name.npos) || ...); };
  if (has("consolas", "mono", "courier", "typewriter") || (has("source") && has("code")))
    request.style_flags |= FontSupport::e_monospace;
  // "sans serif" contains "serif", so that word counts only without "sans".
  if (has("times", "roman", "palatino", "georgia", "cambria") || (has("serif") && !has("sans")))
    request.style_flags |= FontSupport::e_serif;
  return request;
}

// A stored request wins outright. Otherwise the name comes first and the descriptor adds to it:
// its flags can set a style but never clear one that the name gave.
FontFaceInfo GetSubstRequest(const FontImpl& font) {
  if (const SDF::Obj* stored = SDF::FindName(font.GetSDFObj(), SDF::kSubstRequest)) {
    const std::string bytes = FromHex(stored->GetName());
    if (bytes.size() >= kLeastStored) return FontFaceInfo::Deserialize(bytes);
  }
  FontFaceInfo request = GetRequestByName(WithoutSubsetTag(FindName(font)));
  const uint32_t flags = font.GetFlags();
  const SDF::Obj* weight = SDF::FindNumber(font.GetDescriptor(), SDF::N::FontWeight);
  // The weight must be above 600; exactly 600 leaves what the name said.
  if ((flags & e_force_bold) || (weight && weight->GetNumber() > 600)) request.SetWeightCode(6);
  if (flags & e_italic) request.style_flags |= FontSupport::e_italic;
  if (flags & e_fixed_pitch) request.style_flags |= FontSupport::e_monospace;
  if (flags & e_serif) request.style_flags |= FontSupport::e_serif;
  request.language =
      font.GetType() == Font::e_GBKTrueType ? FontSupport::e_simplified_chinese : GetLanguage(font.GetOrdering());
  return request;
}

void StoreSubstRequest(SDF::Obj& font, const FontFaceInfo& request) {
  StdStringStream bytes;
  request.Serialize(bytes);
  std::string digits;
  for (const char c : bytes.Text()) {
    // The high digit goes first, as FromHex expects: 0x4A becomes "4a". Without the cast, a byte
    // from 0x80 up could be negative and index before the digits.
    digits += "0123456789abcdef"[static_cast<unsigned char>(c) >> 4];
    digits += "0123456789abcdef"[c & 0xF];
  }
  font.PutName(SDF::kSubstRequest, digits);
}

// Only these two entries go; a stored request stays in the dictionary.
void ClearSubstCache(SDF::Obj& font) {
  font.Erase(SDF::kGlyphWidths);
  font.Erase(SDF::kScaling);
}

}  // namespace qox::PDF::Fnt

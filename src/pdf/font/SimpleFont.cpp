/*
 * Gives each of the 256 codes of a font a glyph name, a UTF-16 unit and a width. The names come
 * first, from a base encoding and then from the Differences laid over it. FillUnicode turns names
 * into characters, and InitWidths has to run after it, because widths taken from an installed font
 * are found by character. MapToUnicode asks the ToUnicode map, read at its first use, before the
 * table that the names gave.
 */
#include "pdf/font/SimpleFont.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "base/core/Rounding.h"
#include "pdf/font/FontSubst.h"
#include "pdf/font/StandardFonts.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Fnt {
namespace {

using SDF::N;

// Stands in m_unicode in place of a character, so MapToUnicode has to test for it before it gives
// a unit out.
constexpr char16_t kCompound = 0xFF00;  // the name has several parts: they are looked up when they are asked for

bool IsWhiteSpace(int code) { return code == 0 || code == 9 || code == 10 || code == 12 || code == 13 || code == 32; }
bool IsHexDigit(char c) { return HexDigit(c) >= 0; }
bool IsUpperHexDigit(char c) { return IsHexDigit(c) && c < 'a'; }

uint32_t ReadDigits(std::string_view text, int base) {
  uint32_t number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number, base);
  return number;
}

// uni0041, u0041 and u1F600: the number in the name, 0 for others.
char16_t ReadUnicodeName(std::string_view name) {
  const auto digits_from = [&](size_t start) {
    size_t end = start;
    while (end < name.size() && IsUpperHexDigit(name[end])) ++end;
    return end - start;
  };
  if (name.size() == 7 && name.starts_with("uni") && digits_from(3) == 4)
    return static_cast<char16_t>(ReadDigits(name.substr(3), 16));
  const size_t count = name.starts_with("u") ? digits_from(1) : 0;
  return count >= 4 && count <= 6 && count + 1 == name.size() ? static_cast<char16_t>(ReadDigits(name.substr(1), 16))
                                                              : 0;
}

// The search starts at 1, so .notdef keeps its whole name.
std::string_view WithoutSuffix(std::string_view name) { return name.substr(0, name.find('.', 1)); }  // A.sc

bool IsNumbered(std::string_view name) {
  return name.size() >= 2 && IsHexDigit(name[IsLetter(name[0]) ? 1 : 0]) && !name.starts_with("afii");
}

char16_t FindLigature(std::string_view name) {
  constexpr std::pair<std::string_view, char16_t> kLigatures[] = {
      {"f_f", 0xFB00}, {"f_i", 0xFB01}, {"f_l", 0xFB02}, {"f_f_i", 0xFB03}, {"f_f_l", 0xFB04}, {"s_t", 0xFB06}};
  for (const auto& [parts, ligature] : kLigatures)
    if (parts == name) return ligature;
  return kCompound;
}

}  // namespace

// Rests on the order of the indices, four styles to a text family: 6 leaves 2 when divided by 4
// and is italic, 5 leaves 1 and is not. The two symbol fonts get metrics but no flags.
void SimpleFont::TakeStandardMetrics(int font) {
  const StandardFont& metrics = GetBase14Font(font);
  m_ascent = metrics.ascent;
  m_descent = metrics.descent;
  m_bbox = metrics.GetBBox();
  if (font >= Font::e_symbol) return;
  const bool is_courier = font >= Font::e_courier;
  if (is_courier) m_flags |= e_fixed_pitch;
  if (is_courier || font < Font::e_helvetica) m_flags |= e_serif;
  if (font % 4 >= 2) m_flags |= e_italic;  // each family has its upright styles first
}

// The encoding

void SimpleFont::SetEncoding(BaseEncoding which) {
  m_encoding = GetEncodingTable(which);
  const bool is_built_in = which == BaseEncoding::Symbol || which == BaseEncoding::ZapfDingbats;
  // FindCharacter falls back on this encoding for names it doesn't know, so the two picture
  // encodings leave a text encoding here.
  m_base_encoding = is_built_in ? BaseEncoding::WinAnsi : which;
}

bool SimpleFont::InitBaseEncoding() {
  const SDF::Obj* encoding = SDF::FindLive(&m_dictionary, N::Encoding);
  const SDF::Obj* name = encoding && encoding->IsDict() ? SDF::FindLive(encoding, N::BaseEncoding) : encoding;
  if (!name || !name->IsName()) return false;
  SetEncoding(FindBaseEncoding(name->GetName()));
  return m_base_encoding != BaseEncoding::None;
}

// m_encoding holds bare pointers to these strings. A deque doesn't move its elements when one is
// added at the end, so the pointers last as long as the font does.
const char* SimpleFont::KeepName(StringRef name) { return m_names.emplace_back(name.View()).c_str(); }

bool SimpleFont::AddEncodingDifferences() {
  const SDF::Obj* differences = SDF::FindArray(SDF::FindDict(&m_dictionary, N::Encoding), N::Differences);
  if (!differences) return false;
  int64_t code = 0;
  for (size_t i = 0; i < differences->Size(); ++i) {
    const SDF::Obj& item = *differences->GetAt(i);
    if (item.IsNumber()) {
      // Widened to 64 bits first, as the lowest 32-bit value has no positive counterpart. A code
      // of -65 counts as 65.
      code = std::abs(int64_t{ToInt32Saturated(item.GetNumber())});
    } else {
      QOX_REQUIRE(item.IsName(), "Font has invalid encoding differences.");
      const char* name = KeepName(item.GetName());
      // Names past code 255 have no place, but the count goes on. In [65 /A /B 97 /a], B gets 66.
      if (code < 256) m_encoding[static_cast<size_t>(code)] = name;
      ++code;
    }
  }
  const EncodingTable& standard = GetEncodingTable(BaseEncoding::Standard);
  // Codes that neither the base encoding nor Differences named take the Standard name. Without
  // Differences the gaps stay.
  for (size_t i = 0; i < 256; ++i)
    if (!m_encoding[i]) m_encoding[i] = standard[i];
  return true;
}

// Widths

void SimpleFont::InitWidths() {
  m_widths.fill(m_missing_width);
  const auto number = [&](SDF::Key key, int otherwise) {
    const SDF::Obj* found = SDF::FindNumber(&m_dictionary, key);
    return found ? ToInt32Saturated(found->GetNumber()) : otherwise;
  };
  const int first_char = number(N::FirstChar, 0), last_char = number(N::LastChar, 255);
  QOX_REQUIRE_AS("first_char >= 0 && first_char < 256 && last_char >= 0 && last_char < 256",
                 first_char >= 0 && first_char < 256 && last_char >= 0 && last_char < 256,
                 "Font has invalid advance widths.");
  if (const SDF::Obj* widths = SDF::FindArray(&m_dictionary, N::Widths)) {
    // A short array covers fewer codes, and LastChar below FirstChar gives a count of 0 or less
    // and covers none. From 32 to 126 at most 95 entries are read.
    const int count = std::min(last_char - first_char + 1, ToInt32Saturated(static_cast<double>(widths->Size())));
    for (int i = 0; i < count; ++i) m_widths[first_char + i] = widths->GetAt(i)->GetNumber();
    return;
  }
  const FontProgram* program = m_standard_font == Font::e_null ? GetProgram() : nullptr;
  if (program) return TakeWidthsOfProgram(*program);
  // Fonts without a descriptor count as the nearest standard font, whatever their name.
  const bool has_standard_name = m_standard_font != Font::e_null && GetBase14Index(GetName()) != Font::e_null;
  const int font = GetSubstitute();
  // The substitute is a font of pictures but this font is another one, so the names in m_encoding
  // would fetch the widths of the wrong pictures. The widths are then looked up by character.
  const bool has_other_pictures = font == Font::e_zapf_dingbats && m_standard_font != font;
  if (has_other_pictures || (!has_standard_name && GetInstalledSubst().GoesFirst())) return TakeWidthsOfInstalledFont();
  for (int code = 0; code < 256; ++code) {
    const auto width = FindStandardWidth(font, m_encoding[code]);
    if (width)
      m_widths[code] = *width;
    else if (IsWhiteSpace(code))
      m_widths[code] = *FindStandardWidth(font, "space");
  }
}

void SimpleFont::TakeWidthsOfInstalledFont() {
  // FindSubstCharacter may read m_unicode through MapToUnicode, so that table must be filled by
  // now. Where it gives 0, the missing width stays.
  for (uint32_t code = 0; code < 256; ++code)
    if (const uint32_t character = FindSubstCharacter(code, {})) m_widths[code] = GetSubstGlyphWidth({character});
}

void SimpleFont::TakeWidthsOfProgram(const FontProgram& program) {
  for (uint32_t code = 0; code < 256; ++code) {
    uint32_t glyph = 0;
    GetGlyphIndex(code, glyph);
    // Design units become thousandths: 1024 of 2048 units give 500.
    if (const auto advance = program.GetAdvance(glyph)) m_widths[code] = *advance * 1000 / program.GetUnitsPerEm();
  }
}

double SimpleFont::GetMaxWidth() const { return std::max(0.0, *std::max_element(m_widths.begin(), m_widths.end())); }

// Characters

void SimpleFont::FillUnicode() {
  for (int code = 0; code < 256; ++code) {
    const char16_t found = m_encoding[code] ? FindCharacter(code) : 0;
    m_unicode[code] = found == kCompound ? found : FoldPrivateUse(found);
  }
  if (!m_dictionary.FindObj(N::ToUnicode)) ReadNumberedNames();
}

char16_t SimpleFont::FindCharacter(int code) const {
  const std::string_view name = WithoutSuffix(m_encoding[code]);
  // The whole name goes in, suffix included, so f_i gives U+FB01 but f_i.alt gives kCompound.
  if (name.find('_') != name.npos) return FindLigature(m_encoding[code]);
  if (m_standard_font == Font::e_zapf_dingbats) {
    if (const char16_t found = FindUnicodeOfDingbat(name)) return found;
  }
  if (const char16_t found = FindUnicode(name)) return found;
  const char* usual = GetEncodingTable(m_base_encoding)[code];
  // An unknown name in a symbolic font gives way to what the base encoding has at this code. Names
  // with uni tell their own character and are left to ReadUnicodeName.
  if (IsSymbolic() && usual && !name.starts_with("uni")) {
    if (const char16_t found = FindUnicode(usual)) return found;
  }
  return ReadUnicodeName(name);
}

// Programs that make subsets like to number the glyphs: G20, a65, g3. When the names without a known letter are all
// plain numbers of bytes, these are the characters.
void SimpleFont::ReadNumberedNames() {
  // When every kept name has at most three characters, numbers count as hex except after A, a or
  // g: G20 is 32, a65 is 65 and g3 is 33. With one longer name all are decimal, and G20 is 20.
  const bool are_short = std::all_of(m_names.begin(), m_names.end(), [](const auto& name) { return name.size() <= 3; });
  std::vector<std::pair<int, uint32_t>> plain;
  bool are_plain = true;
  for (int code = 0; code < 256; ++code) {
    if (!m_encoding[code] || m_unicode[code]) continue;
    const std::string_view name = WithoutSuffix(m_encoding[code]);
    if (!IsNumbered(name)) continue;
    const char first = name[0];
    const bool is_decimal = !are_short || first == 'A' || first == 'a' || first == 'g';
    const uint32_t number = ReadDigits(name.substr(IsLetter(first) ? 1 : 0), is_decimal ? 10 : 16);
    m_unicode[code] = static_cast<char16_t>(GetType() == Font::e_TrueType ? code : number + (first == 'g' ? 30 : 0));
    if (first == 'A' || first == 'a' || first == 'G' || first == 'g') continue;
    uint32_t byte = 0;
    // Names without those letters get a second reading. In a font of short names 65 was first read
    // as 0x65, an e; if all such names are decimal numbers below 256, the last loop makes it 65,
    // an A. One name like 3F stops that for all of them.
    are_plain =
        are_plain && name.size() <= 3 && std::from_chars(name.data(), name.end(), byte).ptr == name.end() && byte < 256;
    plain.emplace_back(code, byte);
  }
  if (!are_plain) return;
  for (const auto& [code, byte] : plain) m_unicode[code] = static_cast<char16_t>(byte);
}

const CMap* SimpleFont::GetToUnicode() const {
  // An exception that left call_once would leave the flag unset, and each later call would parse
  // the broken map again. It is caught inside, and m_to_unicode stays null.
  std::call_once(m_to_unicode_once, [this] {
    SDF::Obj* to_unicode = SDF::FindLive(&m_dictionary, N::ToUnicode);
    if (!to_unicode || !to_unicode->IsStream()) return;
    try {
      m_to_unicode = CMap::Create(*to_unicode);
    } catch (const Common::Exception&) {  // the names of the glyphs still tell
    }
  });
  return m_to_unicode.get();
}

void SimpleFont::SetToUnicode(SDF::Obj* to_unicode) {
  m_dictionary.Put(N::ToUnicode, to_unicode);
  // Uses up the once flag; otherwise the first GetToUnicode later on would assign m_to_unicode
  // again.
  GetToUnicode();
  m_to_unicode = to_unicode->IsStream() ? CMap::Create(*to_unicode) : nullptr;
}

bool SimpleFont::MapToUnicode(uint32_t code, std::span<char16_t> units, int32_t& count, bool use_to_unicode) const {
  if (units.empty()) return false;
  count = 1;
  units[0] = 0xFFFD;
  if (code >= 256) return false;
  const char16_t known = m_unicode[code];
  if (const CMap* to_unicode = use_to_unicode ? GetToUnicode() : nullptr) {
    if (to_unicode->MapToUnicode(code, units, count)) {
      const char16_t folded = count > 0 ? FoldPrivateUse(units[0]) : 0;
      if (count > 0 && folded != units[0]) {
        units[0] = folded;
        count = 1;
      }
      return true;
    }
    // The map may have changed count before it failed. If the names know nothing either, the code
    // itself passes as the character, and the result is true.
    count = 1;
    if (!known) {
      units[0] = static_cast<char16_t>(code);
      return true;
    }
  }
  if (known == kCompound) {
    if (SplitCompoundName(code, units, count)) return true;
    count = 1;
  } else if (known) {
    units[0] = known;
    return true;
  }
  // Each code still gets a private unit of its own, 65 for example U+E041, but false tells that
  // the character is unknown.
  units[0] = static_cast<char16_t>(0xE000 + code);
  return false;
}

bool SimpleFont::SplitCompoundName(uint32_t code, std::span<char16_t> units, int32_t& count) const {
  count = 0;
  for (const StringRef part : StringRef(m_encoding[code]).Split('_')) {
    const char16_t found = FindUnicode(part);
    if (!found) return false;
    // Parts that don't fit are dropped, yet they are still looked up, as one unknown part makes
    // the whole name fail.
    if (static_cast<size_t>(count) < units.size()) units[count++] = found;
  }
  return true;
}

bool SimpleFont::MapToCharcode(char16_t unit, uint32_t& code) const {
  const auto found = std::find(m_unicode.begin(), m_unicode.end(), unit);
  if (found == m_unicode.end()) return false;
  code = static_cast<uint32_t>(found - m_unicode.begin());
  return true;
}

bool SimpleFont::CanMapToByteEncoding(std::u16string_view text, bool line_ends_are_spaces) const {
  uint32_t code = 0;
  return std::all_of(text.begin(), text.end(), [&](char16_t unit) {
    const bool is_line_end = line_ends_are_spaces && (unit == u'\r' || unit == u'\n');
    // A unit of 0 must be refused before the search, since m_unicode has 0 for codes without a
    // character. An empty text passes.
    return unit && MapToCharcode(is_line_end ? u' ' : unit, code);
  });
}

}  // namespace qox::PDF::Fnt

/*
 * Converts descriptions of faces from Windows' form, into lookup keys and to and from bytes, and
 * compares them. Serialize and Deserialize mirror each other field by field, so a change to one
 * needs the same change in the other. Characters that are wanted take part in the key, the bytes
 * and both comparisons.
 */
#include "graphics/font/FontFaceInfo.h"

#include <algorithm>
#include <cstring>
#include <tuple>

#include "base/text/ScriptClass.h"
#include "base/text/Unicode.h"

namespace qox::FontSupport {
namespace {

// Six fields of four bytes: slant, style with two switches, language, tag, reserved and request
// flags.
constexpr uint32_t kFixedBytes = 24;

struct CharSetLanguage {
  uint32_t charset;
  Language language;
};
constexpr CharSetLanguage kLanguagesOfCharSets[] = {
    {128, e_japanese},
    {129, e_korean},
    {134, e_simplified_chinese},
    {136, e_traditional_chinese},
    {161, e_greek},
    {162, e_turkish},
    {163, e_vietnamese},
    {177, e_hebrew},
    {178, e_arabic},
    {186, e_eastern_european},
    {204, e_eastern_european},
    {222, e_thai},
    {238, e_eastern_european},
};

// A character set without a row, such as 0, gives e_no_language.
Language LanguageOfCharSet(uint32_t charset) {
  const auto* found = std::ranges::find(kLanguagesOfCharSets, charset, &CharSetLanguage::charset);
  return found == std::end(kLanguagesOfCharSets) ? e_no_language : found->language;
}

// Moves the caller's pointer on by four, lowest byte first: 0x0102 is stored as 02 01 00 00.
void PutUInt32(char*& to, uint32_t value) {
  for (int shift = 0; shift < 32; shift += 8) *to++ = static_cast<char>(value >> shift);
}

// Takes four bytes off the front of the caller's view, so the caller has to check that they are
// there.
uint32_t GetUInt32(StringRef& from) {
  const StringRef bytes = from.TakeFront(4);
  uint32_t value = 0;
  for (int i = 3; i >= 0; --i) value = value << 8 | bytes.Bytes()[i];
  return value;
}

}  // namespace

FontFaceInfo FontFaceInfo::FromLogFont(const LogicalFont& font) {
  FontFaceInfo info;
  info.family = Uni::FromUTF16Native(font.name);
  // 400 is regular in Windows, which is the code 0 that the description starts with. The scale of
  // WeightOfCode has regular at 500 instead.
  if (font.weight != 400) info.SetWeightCode(WeightCodeOfWeight(font.weight));
  if (font.italic) info.style_flags |= e_italic;
  constexpr uint8_t kSymbolCharSet = 2;
  if (font.charset == kSymbolCharSet && info.family.empty()) info.family = "Symbol";
  // Only those of East Asia tell one font from another.
  if (font.charset >= 128 && font.charset <= 136) info.language = LanguageOfCharSet(font.charset);
  return info;
}

void FontFaceInfo::SetCoverageFromText(UStringRef text) { coverage.AddText(Uni::FromUTF16Native(text)); }

std::string FontFaceInfo::GetRequestKey() const {
  // The parts follow one another without separators. Languages that have no tag, such as Greek,
  // leave no trace in the key.
  std::string key = GetDisplayName() + GetLanguageTag() + coverage.FormatRanges();
  if (request_flags & e_any_name) key += "~fn~";
  return key.empty() ? "empty request" : key;
}

Language FontFaceInfo::GuessLanguage() const {
  const std::vector<uint32_t> code_points = coverage.ToCodePoints();
  // The guess needs single code points, so the ranges are expanded first. The guessed character
  // set then goes through the same table as that of a LogicalFont.
  return LanguageOfCharSet(Uni::GuessCharSet(code_points.data(), static_cast<int>(code_points.size())).m_char_set);
}

const char* FontFaceInfo::GetLanguageTag() const noexcept {
  switch (language) {
    case e_english:
      return "en";
    case e_arabic:
      return "ar";
    case e_simplified_chinese:
      return "zh-cn";
    case e_traditional_chinese:
      return "zh-tw";
    case e_japanese:
      return "ja";
    case e_korean:
      return "ko";
    case e_thai:
      return "th";
    default:
      return "";
  }
}

void FontFaceInfo::Serialize(iBufferStream& out) const {
  char* to = out.AppendSpace(kFixedBytes).data;
  PutUInt32(to, slant_flags);
  // Bold italic (0x16) with only `remember` set gives 0x00010016.
  PutUInt32(to, style_flags | uint32_t{remember} << 16 | uint32_t{any_face} << 24);
  PutUInt32(to, language);
  // At most three bytes are copied, so the fourth stays zero and ends the tag.
  std::memcpy(to, tag.data(), std::min<size_t>(tag.size(), 3));  // the room is zeroed
  to += 4;
  PutUInt32(to, reserved);
  PutUInt32(to, request_flags);

  to = out.AppendSpace(static_cast<uint32_t>(4 + family.size())).data;
  PutUInt32(to, static_cast<uint32_t>(family.size()));
  std::ranges::copy(family, to);

  // No count of ranges is written: the reader takes all that is left as ranges, so nothing else
  // may follow them.
  if (coverage.empty()) return;
  to = out.AppendSpace(static_cast<uint32_t>(8 * coverage.Ranges().size())).data;
  for (const CodeRange& range : coverage.Ranges()) {
    PutUInt32(to, range.first);
    PutUInt32(to, range.count);
  }
}

FontFaceInfo FontFaceInfo::Deserialize(StringRef bytes) {
  FontFaceInfo info;
  if (bytes.size() < kFixedBytes) return info;
  info.slant_flags = GetUInt32(bytes);
  const uint32_t word = GetUInt32(bytes);
  info.style_flags = static_cast<uint16_t>(word);
  info.remember = word >> 16 & 0xFF;
  info.any_face = word >> 24;
  info.language = GetUInt32(bytes);
  info.tag = bytes.TakeFront(4).View().substr(0, 3);
  // Cuts the tag at its first zero: "MT" was read as three bytes.
  info.tag.resize(std::strlen(info.tag.c_str()));
  info.reserved = GetUInt32(bytes);
  info.request_flags = GetUInt32(bytes);
  // With the fixed fields alone, family and coverage stay empty.
  if (bytes.size() < 4) return info;
  const uint32_t length = GetUInt32(bytes);
  // A stated length beyond the end takes just what is there.
  info.family = bytes.TakeFront(std::min(length, bytes.size())).View();
  // Documents carry such bytes: the ranges may be any numbers.
  std::vector<CodeRange> ranges;
  while (bytes.size() >= 8) {
    // Limits the start first, then the count to what remains behind it, so that End() can't
    // overflow: 0x10FFFF with a count of 0xFFFFFFFF becomes a count of 1.
    const uint32_t first = std::min(GetUInt32(bytes), kEndOfUnicode);
    ranges.push_back({first, std::min(GetUInt32(bytes), kEndOfUnicode - first)});
  }
  // AppendMerged expects ranges in order, and stored ones may come in any.
  std::ranges::sort(ranges);
  for (const CodeRange& range : ranges) info.coverage.AppendMerged(range);
  return info;
}

bool operator==(const FontFaceInfo& a, const FontFaceInfo& b) noexcept {
  const auto fields = [](const FontFaceInfo& i) {
    return std::tie(i.style_flags, i.remember, i.any_face, i.family, i.language, i.slant_flags, i.tag, i.request_flags,
                    i.coverage);
  };
  return fields(a) == fields(b);
}

// Descriptions that differ only in `remember`, `any_face` or `reserved` are equivalent here, so an
// ordered container treats them as one key. The numbers cast to int32_t compare as signed:
// 0x80000000 comes before 0.
bool operator<(const FontFaceInfo& a, const FontFaceInfo& b) noexcept {
  const auto fields = [](const FontFaceInfo& i) {
    return std::make_tuple(StringRef(i.family), static_cast<int32_t>(i.language), i.style_flags,
                           static_cast<int32_t>(i.slant_flags), StringRef(i.tag), static_cast<int32_t>(i.request_flags),
                           std::cref(i.coverage));
  };
  return fields(a) < fields(b);
}

}  // namespace qox::FontSupport

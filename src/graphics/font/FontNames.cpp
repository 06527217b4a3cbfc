// What the names of fonts tell about them: family, weight and slant.
#include <algorithm>
#include <cmath>

#include "base/core/Ascii.h"
#include "base/text/StringRefTokenizer.h"
#include "graphics/font/FontFaceInfo.h"

namespace qox::FontSupport {
namespace {

// "ArialMT" -> "Arial", and the tag "MT"
StringRef SplitCapitalSuffix(std::string& tag, StringRef word) {
  // Only the first tag counts; once it is set, later words stay whole.
  if (!tag.empty()) return word;
  uint32_t stem = word.size();
  while (stem > 0 && IsUpper(word[stem - 1])) --stem;
  const StringRef suffix(word.data() + stem, word.size() - stem);
  // A word all in capitals is a name and not a suffix, and "UI" belongs to the family.
  if (stem == 0 || suffix.empty() || suffix == "UI") return word;
  const char before = word[stem - 1];
  if (before != ' ' && !IsLower(before)) return word;
  // The tag keeps three letters at most, but the whole suffix leaves the word.
  tag = suffix.View().substr(0, 3);
  return {word.data(), stem};
}

// "TimesNewRoman" -> "Times", "New", "Roman"
std::vector<StringRef> SplitWords(StringRef text) {
  std::vector<StringRef> words;
  while (!text.empty()) {
    const auto [word, rest] = text.SplitCamelCase();
    words.push_back(word.Trim(" "));
    text = rest;
  }
  return words;
}

// Joins the camel-case parts with single blanks: "TimesNewRoman" becomes "Times New Roman". Parts
// that were only blanks are dropped.
std::string NormalizeFamilyName(StringRef text) {
  std::string name;
  for (StringRef word : SplitWords(text)) {
    if (word.empty()) continue;
    if (!name.empty()) name += ' ';
    name += word.View();
  }
  return name;
}

std::vector<StringRef> Tokens(StringRef text, StringRef separator) {
  std::vector<StringRef> tokens;
  StringRefTokenizer list(text, separator, {}, StringRefTokenizer::e_collapse | StringRefTokenizer::e_skip_leading);
  for (; !list.AtEnd(); list.Next()) tokens.push_back(list.Token());
  return tokens;
}

// The sans words are tested first because names can hold both kinds: "Century Gothic" has
// "Century" but is no serif font. When neither list fits, the flag stays as it was.
void ClassifySerif(FontFaceInfo& info) {
  const auto has = [&info](auto... parts) { return ((info.family.find(parts) != std::string::npos) || ...); };
  if (has("Gothic", "Grotesk", "sans", "Sans"))
    info.style_flags &= ~e_serif;
  else if (has("Serif", "Times", "Garamond", "Caslon", "Antiqua", "Baskerville", "Bodoni", "Bookman", "Calisto",
               "Cambria", "Century", "Charter", "Constantia", "Didot", "Georgia", "Goudy", "Minion", "Old Style",
               "Palatino", "Perpetua", "Rockwell", "Sabon", "Sylfaen", "Utopia", "CMR", "CMB", "CMTI", "CMSL", "CMCSC",
               "SFRM", "SFBX", "SFTI", "LMRoman", "Nimbus Rom"))
    info.style_flags |= e_serif;
}

// Reads style words one after the other. From the first one on, the family name is over.
class StyleReader {
public:
  explicit StyleReader(FontFaceInfo& info) : m_info(info) {}

  // Takes one word of the name. A single style part makes the whole word a style word; otherwise
  // it is appended to the family. Only the last word may carry a tag, as in "BoldMT".
  void Read(StringRef word, bool is_last) {
    const StringRef stem = is_last && word.size() >= 3 ? SplitCapitalSuffix(m_info.tag, word) : word;
    // "Semi" and "Extra" act on later parts of the same word: "SemiBold" is split into two parts
    // and gives code 5.
    m_semi = m_extra = false;
    bool is_style = false;
    for (StringRef part : SplitWords(stem)) {
      Classify(part);
      // m_in_style survives from word to word, so an unknown word after "Bold" no longer joins the
      // family.
      is_style |= m_in_style;
    }
    if (!is_style) m_info.family.append(1, ' ').append(word.View());
  }

private:
  void Classify(StringRef part) {
    const auto is = [part](auto... names) { return (part.EqualsIgnoreCase(names) || ...); };
    if (is("Semi", "Demi")) {
      m_semi = true;
    } else if (is("Extra", "Ultra") || part == "Ult") {
      m_extra = true;
    } else if (is("Extrabold", "Heavy")) {
      SetWeight(7);
    } else if (is("Medium")) {
      SetWeight(4);
    } else if (is("Roman")) {
      // At "Roman" the family of "Times New Roman" is still "Times New", so the word goes to the
      // name. After other families it means upright.
      if (m_info.family != "Times New") m_in_style = true;
    } else if (is("Regular", "Reg")) {
      m_in_style = true;
    } else if (is("Bold")) {
      SetWeight(m_semi ? 5 : m_extra ? 7 : 6);
      // Here the weight is noted, but the word stays in the family name, as it does for "Arial
      // Black" below: that is a family of its own, with code 8.
      if (m_extra && !m_semi && FamilyIs("Rockwell")) m_in_style = false;
    } else if (is("Black")) {
      SetWeight(8);
      if (FamilyIs("Arial") || FamilyIs("Cooper")) m_in_style = false;
    } else if (is("Extralight")) {
      SetWeight(2);
    } else if (is("Light") || part == "Lt") {
      SetWeight(m_extra ? 2 : 3);
    } else if (is("Thin")) {
      SetWeight(1);
    } else if (is("Italic")) {
      SetSlant(false);
    } else if (is("Oblique")) {
      SetSlant(true);
    } else if (is("BoldItalic", "BoldOblique")) {
      SetWeight(6);
      SetSlant(is("BoldOblique"));
    } else if (is("Semibold", "Demibold")) {
      SetWeight(5);
    }
  }

  bool FamilyIs(StringRef name) const { return StringRef(m_info.family).EqualsIgnoreCase(name); }
  void SetWeight(uint32_t code) {
    m_info.SetWeightCode(code);
    m_in_style = true;
  }
  void SetSlant(bool oblique) {
    m_info.style_flags |= e_italic;
    if (oblique) m_info.slant_flags |= e_oblique;
    m_in_style = true;
  }

  FontFaceInfo& m_info;
  bool m_in_style = false;
  bool m_semi = false;
  bool m_extra = false;
};

// The words for GetDisplayName. "Arial Black" has its weight in the family already and gets no
// second "Black"; the default weight, 500, has no word.
StringRef WeightSuffix(const FontFaceInfo& info) {
  switch (WeightOfCode(info.WeightCode())) {
    case 100:
      return " Thin";
    case 200:
      return " ExtraLight";
    case 300:
      return " Light";
    case 550:
      return " Medium";
    case 600:
      return " SemiBold";
    case 700:
      return " Bold";
    case 800:
      return " Heavy";
    case 900:
      return info.family.ends_with(" Black") ? "" : " Black";
    case 1000:
      return " UltraBlack";
    default:
      return "";
  }
}

}  // namespace

// Splits a font name into family, tag, weight and slant. "ABCDEF+Arial-BoldMT" loses its prefix
// and becomes family "Arial", tag "MT" and weight code 6.
FontFaceInfo FontFaceInfo::FromName(StringRef name) {
  FontFaceInfo info;
  constexpr uint32_t kPrefix = 7;  // of a subset: "ABCDEF+"
  if (name.size() > kPrefix && name[kPrefix - 1] == '+') name = name.SubView(kPrefix);
  if (name.StartsWith("MS-")) info.tag = "MS";

  std::string hyphens = name.ToStdString();
  // "Arial,Bold" is read like "Arial-Bold". Once there is a hyphen, blanks no longer separate
  // words.
  std::ranges::replace(hyphens, ',', '-');
  const bool has_hyphens = hyphens.find('-') != std::string::npos;
  const std::vector<StringRef> words = Tokens(hyphens, has_hyphens ? "-" : " ");
  if (!words.empty()) {
    // Short first words stay whole: "MS-Gothic" begins with "MS" and ends as the family "MS
    // Gothic".
    const bool has_suffix = has_hyphens && words[0].size() > 2;
    info.family = (has_suffix ? SplitCapitalSuffix(info.tag, words[0]) : words[0]).View();
    // With hyphens, the family is complete before the style words and is normalized now, so that
    // StyleReader compares it in its final form. Without them, its words are still being collected
    // and it is normalized at the end.
    if (has_hyphens) info.family = NormalizeFamilyName(info.family);
    info.ReadStyleWords(std::span(words).subspan(1));
    if (!has_hyphens) info.family = NormalizeFamilyName(info.family);
  }
  ClassifySerif(info);
  return info;
}

void FontFaceInfo::ReadStyleWords(std::span<const StringRef> words) {
  StyleReader reader(*this);
  // Compares addresses, since an earlier word may have the same text as the last one.
  for (const StringRef& word : words) reader.Read(word, &word == &words.back());
}

std::string FontFaceInfo::GetDisplayName() const {
  std::string name = family;
  name += WeightSuffix(*this).View();
  if (IsItalic()) name += slant_flags & e_oblique ? " Oblique" : " Italic";
  return name;
}

// Family without blanks, then the style: "Times New Roman" in bold italic gives
// "TimesNewRoman-BoldItalic". Weights below 700 leave no mark, and an oblique font is called
// italic.
UString FontFaceInfo::GetStyledName() const {
  std::string name = family;
  std::erase(name, ' ');
  const bool is_bold = WeightOfCode(WeightCode()) >= 700;
  if (is_bold || IsItalic()) name += '-';
  if (is_bold) name += "Bold";
  if (IsItalic()) name += "Italic";
  return UString(name, UString::e_src_ascii);
}

// Code 0, no weight told, and codes above 9 count as 500. WeightCodeOfWeight turns each weight of
// this table back into its code, so both tables must change together.
int32_t WeightOfCode(uint32_t code) noexcept {
  constexpr int32_t kWeights[] = {500, 100, 200, 300, 550, 600, 700, 800, 900, 1000};
  return code < std::size(kWeights) ? kWeights[code] : 500;
}

uint32_t WeightCodeOfWeight(int32_t weight) noexcept {
  const double fifties = std::nearbyint(weight / 50.0);  // ties go to the even one
  // Indexed by the weight in steps of 50: 700 gives 14 and code 6; 575 gives 11.5, rounded to 12,
  // and code 5. Larger weights are held at the last entry.
  constexpr uint8_t kCodes[] = {0, 1, 1, 2, 2, 3, 3, 3, 3, 0, 0, 4, 5, 6, 6, 7, 7, 8, 8, 9};
  return fifties < 0 ? 0 : kCodes[static_cast<size_t>(std::min(fifties, std::size(kCodes) - 1.0))];
}

}  // namespace qox::FontSupport

#include "graphics/font/InstalledFonts.h"

#include <fontconfig/fontconfig.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <tuple>

#include "base/text/FuzzyMatch.h"
#include "graphics/font/SymbolFonts.h"

namespace qox::FontSupport {
namespace {

// What each part of a match is worth. The alternative puts the name before weight and slant.
struct Worth {
  int32_t slant, weight;
};
constexpr Worth kWorth = {1401, 2000};
constexpr Worth kAlternativeWorth = {901, 900};
constexpr int32_t kWords = 400, kSimilarity = 200, kLength = 400;
constexpr int32_t kExactName = kWords + kSimilarity + kLength;
constexpr int32_t kFairName = 400;  // below that, a name only happens to be alike

template <class T, void (*Destroy)(T*)>
struct Destroyer {
  void operator()(T* object) const noexcept { Destroy(object); }
};
using Pattern = std::unique_ptr<FcPattern, Destroyer<FcPattern, FcPatternDestroy>>;
using FontSet = std::unique_ptr<FcFontSet, Destroyer<FcFontSet, FcFontSetDestroy>>;

int GetInteger(const FcPattern* pattern, const char* key, int otherwise) {
  int value;
  return FcPatternGetInteger(pattern, key, 0, &value) == FcResultMatch ? value : otherwise;
}

void AppendStrings(const FcPattern* pattern, const char* key, std::vector<std::string>& texts) {
  FcChar8* text;
  for (int i = 0; FcPatternGetString(pattern, key, i, &text) == FcResultMatch; ++i)
    texts.emplace_back(reinterpret_cast<const char*>(text));
}

std::vector<InstalledFont> ListFonts() {
  const Pattern any(FcPatternCreate());
  FcPatternAddBool(any.get(), FC_SCALABLE, FcTrue);
  FcObjectSet* keys = FcObjectSetBuild(FC_FAMILY, FC_FULLNAME, FC_POSTSCRIPT_NAME, FC_FILE, FC_INDEX, FC_WEIGHT,
                                       FC_SLANT, FC_CHARSET, FC_LANG, nullptr);
  FcFontSet* fonts = FcFontList(nullptr, any.get(), keys);  // stays: the entries point into it
  FcObjectSetDestroy(keys);
  std::vector<InstalledFont> list;
  for (int i = 0; fonts && i < fonts->nfont; ++i) {
    const FcPattern* pattern = fonts->fonts[i];
    std::vector<std::string> names, file;
    for (const char* key : {FC_FAMILY, FC_FULLNAME, FC_POSTSCRIPT_NAME}) AppendStrings(pattern, key, names);
    AppendStrings(pattern, FC_FILE, file);
    if (names.empty() || file.empty()) continue;
    const int weight = FcWeightToOpenType(GetInteger(pattern, FC_WEIGHT, FC_WEIGHT_NORMAL));
    list.push_back({std::move(names), file[0], GetInteger(pattern, FC_INDEX, 0), weight,
                    GetInteger(pattern, FC_SLANT, FC_SLANT_ROMAN) != FC_SLANT_ROMAN, pattern});
  }
  // The order of the list is that of folders. It must not decide between equal fonts.
  std::ranges::sort(list, {}, [](const InstalledFont& font) { return std::tie(font.names[0], font.file, font.index); });
  return list;
}

int32_t WantedWeight(const FontFaceInfo& wanted) {
  constexpr int32_t kWeights[] = {400, 100, 200, 300, 500, 600, 700, 800, 900, 900};
  const uint32_t code = wanted.WeightCode();
  return code < std::size(kWeights) ? kWeights[code] : 400;
}

bool IsSymbolName(const std::string& name) { return GetSymbolFontNumber(name) != 0; }

// Names that are spelled in many ways
std::string SearchedName(const std::string& name) {
  if (name == "Times" || name == "Times Roman" || name == "Times-Roman") return "Times New Roman";
  if (StringRef(name).EqualsIgnoreCase("ArialUnicode")) return "Arial Unicode MS";
  return name.empty() ? "Arial" : name;
}

std::string WithoutSpaces(StringRef name) {
  std::string text = name.ToStdString();
  std::erase(text, ' ');
  return text;
}

int32_t CountCommonWords(StringRef name, StringRef wanted, int32_t& words) {
  const std::vector<StringRef> wanted_words = wanted.Split(' ');
  words = static_cast<int32_t>(wanted_words.size());
  int32_t common = 0;
  for (const StringRef word : name.Split(' ')) {
    if (word.size() <= 3) continue;
    common += std::ranges::count_if(wanted_words, [&](StringRef other) { return word.EqualsIgnoreCase(other); });
  }
  return common;
}

int32_t ScoreSimilarName(StringRef name, StringRef wanted) {
  if (IsSymbolName(name.ToStdString()) != IsSymbolName(wanted.ToStdString())) return 0;
  const std::string dense = WithoutSpaces(name);
  int32_t similarity = 0, run = 0;
  for (const auto& [pattern, text] : {std::pair(wanted, StringRef(dense)), std::pair(StringRef(dense), wanted)}) {
    FuzzyMatchWeights weights{5, 10, 10, -3, -9, -1};
    int32_t score = 0;
    FuzzyMatch(weights, pattern, text, &score);
    similarity = std::max(similarity, score);
    run = std::max(run, weights.longest_run);
  }
  int32_t score = std::min(similarity, kSimilarity);
  if (run <= 3) return score;
  int32_t words;
  const int32_t common = CountCommonWords(name, wanted, words);
  score += static_cast<int32_t>(std::lround(double{kWords} * common / words));
  const double distance = StringRef(dense).EditDistance(wanted, true);
  return score + static_cast<int32_t>(std::lround((run - distance) / wanted.size() * kLength / 2));
}

int32_t ScoreName(const InstalledFont& font, const std::string& wanted, bool any_name) {
  for (const std::string& name : font.names) {
    if (StringRef(name).EqualsIgnoring(wanted, " +-")) return kExactName;
  }
  return any_name ? std::min(ScoreSimilarName(font.names[0], wanted), kExactName - 1) : 0;
}

int32_t ScoreStyle(const InstalledFont& font, const FontFaceInfo& wanted) {
  const Worth& worth = wanted.request_flags & e_alternative_weights ? kAlternativeWorth : kWorth;
  const double distance = std::abs(WantedWeight(wanted) - font.weight) / 500.0;
  return (font.italic == wanted.IsItalic() ? worth.slant : 0) +
         static_cast<int32_t>(std::lround(worth.weight * std::max(0.0, 1 - distance)));
}

const InstalledFont* FindByName(const FontFaceInfo& wanted) {
  const std::string name = SearchedName(wanted.family);
  const bool any_name = wanted.request_flags & e_any_name;
  const InstalledFont* best = nullptr;
  int32_t best_score = 0;
  for (const InstalledFont& font : GetInstalledFonts()) {
    const int32_t name_score = ScoreName(font, name, any_name);
    if (name_score < kFairName) continue;
    // A font of the wanted name goes before all others, whatever its style.
    const int32_t score = (name_score == kExactName ? 1 << 20 : 0) + name_score + ScoreStyle(font, wanted);
    if (score <= best_score || !font.Covers(wanted.coverage)) continue;
    best = &font;
    best_score = score;
  }
  return best;
}

void AddString(const Pattern& pattern, const char* key, const char* text) {
  FcPatternAddString(pattern.get(), key, reinterpret_cast<const FcChar8*>(text));
}

// The machine's settings know which fonts go for which, and what is good for a language.
const InstalledFont* FindPreferred(const FontFaceInfo& wanted) {
  const Pattern pattern(FcPatternCreate());
  AddString(pattern, FC_FAMILY, SearchedName(wanted.family).c_str());
  AddString(pattern, FC_FAMILY,
            wanted.IsMonospace()           ? "monospace"
            : wanted.style_flags & e_serif ? "serif"
                                           : "sans-serif");
  FontFaceInfo with_language = wanted;
  if (!with_language.language) with_language.language = wanted.GuessLanguage();
  if (const char* tag = with_language.GetLanguageTag(); *tag) AddString(pattern, FC_LANG, tag);
  FcPatternAddInteger(pattern.get(), FC_WEIGHT, FcWeightFromOpenType(WantedWeight(wanted)));
  FcPatternAddInteger(pattern.get(), FC_SLANT, wanted.IsItalic() ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
  FcPatternAddBool(pattern.get(), FC_SCALABLE, FcTrue);
  FcConfigSubstitute(nullptr, pattern.get(), FcMatchPattern);
  FcDefaultSubstitute(pattern.get());
  FcResult result;
  const FontSet sorted(FcFontSort(nullptr, pattern.get(), FcFalse, nullptr, &result));
  for (int i = 0; sorted && i < sorted->nfont; ++i) {
    std::vector<std::string> file;
    AppendStrings(sorted->fonts[i], FC_FILE, file);
    const int index = GetInteger(sorted->fonts[i], FC_INDEX, 0);
    const auto& fonts = GetInstalledFonts();
    const auto found = std::ranges::find_if(
        fonts, [&](const InstalledFont& font) { return !file.empty() && font.index == index && font.file == file[0]; });
    if (found != fonts.end() && found->Covers(wanted.coverage)) return &*found;
  }
  return nullptr;
}

}  // namespace

bool InstalledFont::Covers(const CoverageRanges& characters) const {
  FcCharSet* covered;
  if (characters.empty()) return true;
  if (FcPatternGetCharSet(pattern, FC_CHARSET, 0, &covered) != FcResultMatch) return false;
  return std::ranges::all_of(characters.Ranges(), [&](const CodeRange& range) {
    for (uint32_t c = range.first; c != range.End(); ++c) {
      const bool needs_glyph = c >= 0x20 && c != 0x200B && c != 0xF8FF && c != 0xFEFF;
      if (needs_glyph && !FcCharSetHasChar(covered, c)) return false;
    }
    return true;
  });
}

const std::vector<InstalledFont>& GetInstalledFonts() {
  static const auto& fonts = *new std::vector<InstalledFont>(ListFonts());
  return fonts;
}

const InstalledFont* FindInstalledFont(const FontFaceInfo& wanted) {
  if (const InstalledFont* found = FindByName(wanted)) return found;
  const bool takes_any = (wanted.request_flags & e_any_name) && !(wanted.request_flags & e_no_last_resort);
  return takes_any ? FindPreferred(wanted) : nullptr;
}

}  // namespace qox::FontSupport

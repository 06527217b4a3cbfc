/*
 * Picks an installed font for a request. The fonts come from a stored list or else from
 * Fontconfig, and are loaded once per process. Rank puts fonts with a fitting name first and,
 * where any name will do, appends those that Fontconfig prefers; FindInstalledFont then takes the
 * first one that has the wanted characters. Rankings are kept at two levels, by request in Rank
 * and by what Fontconfig was asked in the font list, and the lock in Rank guards both.
 */
#include "graphics/font/InstalledFonts.h"

#include <fontconfig/fontconfig.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <map>
#include <memory>
#include <mutex>
#include <tuple>

#include "base/text/FuzzyMatch.h"
#include "graphics/font/FontListFile.h"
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
// The sum, 1000, is kept for equal names: ScoreName holds similar ones to 999 at most.
constexpr int32_t kExactName = kWords + kSimilarity + kLength;
constexpr size_t kMostRankings = 1000, kMostKept = 400;
constexpr int32_t kFairName = 400;  // below that, a name only happens to be alike
constexpr int32_t kShortRun = 3;    // letters in a row that any two names may have in common
// A name without a run of four common letters scores kSimilarity at most. As that is below
// kFairName, ScoreSimilarName may give up early on such names without changing which fonts are
// kept.
static_assert(kSimilarity < kFairName);

using Ranking = std::vector<const InstalledFont*>;

// The function is part of the type, so the deleter has no state. A unique_ptr doesn't call it for
// null.
template <class T, void (*Destroy)(T*)>
struct Destroyer {
  void operator()(T* object) const noexcept { Destroy(object); }
};
using Pattern = std::unique_ptr<FcPattern, Destroyer<FcPattern, FcPatternDestroy>>;
using FontSet = std::unique_ptr<FcFontSet, Destroyer<FcFontSet, FcFontSetDestroy>>;
using Config = std::unique_ptr<FcConfig, Destroyer<FcConfig, FcConfigDestroy>>;

// The machine's settings, read for this library alone: a host may use Fontconfig, too.
FcConfig* GetConfig() {
  // Loaded at the first call, once even when several threads come together. It is null when
  // Fontconfig fails.
  static const Config config(FcInitLoadConfigAndFonts());
  return config.get();
}

int GetInteger(const FcPattern* pattern, const char* key, int otherwise) {
  int value;
  return FcPatternGetInteger(pattern, key, 0, &value) == FcResultMatch ? value : otherwise;
}

void AppendStrings(const FcPattern* pattern, const char* key, std::vector<std::string>& texts) {
  FcChar8* text;
  // A key may have several values, numbered from 0; the first number without a string ends the
  // loop. The strings belong to the pattern and are copied here.
  for (int i = 0; FcPatternGetString(pattern, key, i, &text) == FcResultMatch; ++i)
    texts.emplace_back(reinterpret_cast<const char*>(text));
}

// Fontconfig gives the characters in pages of 256 bits, as 32-bit words. Each word is cut into
// runs of set bits: 0xE2 has a gap of 1 and a run of 1, then a gap of 3 and a run of 3, which
// gives the codes 1 and 5 to 7 of that word. The runs come in ascending order.
CoverageRanges ReadCoverage(const FcCharSet* characters) {
  CoverageRanges coverage;
  FcChar32 map[FC_CHARSET_MAP_SIZE], next;
  for (FcChar32 page = FcCharSetFirstPage(characters, map, &next); page != FC_CHARSET_DONE;
       page = FcCharSetNextPage(characters, map, &next)) {
    for (FcChar32 word = 0; word < FC_CHARSET_MAP_SIZE; ++word) {
      for (FcChar32 bits = map[word], at = 0; bits;) {
        const int gap = std::countr_zero(bits), length = std::countr_one(bits >> gap);
        at += gap;
        coverage.AppendMerged({page + 32 * word + at, static_cast<uint32_t>(length)});
        at += length;
        // Shifting a 32-bit number by 32 is undefined. It would happen whenever a run reaches the
        // highest bit.
        bits = gap + length < 32 ? bits >> (gap + length) : 0;
      }
    }
  }
  return coverage;
}

// Fontconfig's own lists lack the settings that a user may still make.
std::vector<std::string> ListPlaces() {
  std::vector<std::string> places{"/etc/fonts/local.conf"};
  const char *home = std::getenv("HOME"), *config = std::getenv("XDG_CONFIG_HOME");
  // An empty XDG_CONFIG_HOME counts as unset.
  const std::string user = home ? home : "", settings = config && *config ? config : user + "/.config";
  for (const char* name : {"/fontconfig/fonts.conf", "/fontconfig/conf.d"}) places.push_back(settings + name);
  for (const char* name : {"/.fonts.conf", "/.fonts.conf.d"}) places.push_back(user + name);
  for (const auto list : {FcConfigGetConfigFiles, FcConfigGetFontDirs}) {
    // Both functions return a list that the caller has to release, or null.
    FcStrList* paths = list(GetConfig());
    while (const FcChar8* path = paths ? FcStrListNext(paths) : nullptr)
      places.emplace_back(reinterpret_cast<const char*>(path));
    if (paths) FcStrListDone(paths);
  }
  return places;
}

std::vector<InstalledFont> ListFonts() {
  const Pattern any(FcPatternCreate());
  FcPatternAddBool(any.get(), FC_OUTLINE, FcTrue);    // not those of pictures only, such as emoji in colour
  FcPatternAddBool(any.get(), FC_VARIABLE, FcFalse);  // but for their named instances
  FcObjectSet* keys = FcObjectSetBuild(FC_FAMILY, FC_FULLNAME, FC_POSTSCRIPT_NAME, FC_FILE, FC_INDEX, FC_WEIGHT,
                                       FC_SLANT, FC_CHARSET, FC_LANG, nullptr);
  // The patterns in the result hold just the keys that were asked for, so a key that is read below
  // must be named above.
  const FontSet fonts(FcFontList(GetConfig(), any.get(), keys));
  FcObjectSetDestroy(keys);
  std::vector<InstalledFont> list;
  for (int i = 0; fonts && i < fonts->nfont; ++i) {
    const FcPattern* pattern = fonts->fonts[i];
    std::vector<std::string> names, file;
    for (const char* key : {FC_FAMILY, FC_FULLNAME, FC_POSTSCRIPT_NAME}) AppendStrings(pattern, key, names);
    AppendStrings(pattern, FC_FILE, file);
    // Everything later relies on a first name and a file: the sort below, and ScoreName for
    // similar names.
    if (names.empty() || file.empty()) continue;
    FcCharSet* characters = nullptr;
    // Stays null when the font doesn't tell its characters. The set belongs to the pattern, which
    // goes with `fonts`; FcCharSetCopy adds a reference, which InstalledCoverage gives back.
    FcPatternGetCharSet(pattern, FC_CHARSET, 0, &characters);
    // Fontconfig has a scale of its own, on which 80 is regular and 200 is bold. The scores
    // compare OpenType weights, here 400 and 700.
    const int weight = FcWeightToOpenType(GetInteger(pattern, FC_WEIGHT, FC_WEIGHT_NORMAL));
    list.push_back({std::move(names), file[0], GetInteger(pattern, FC_INDEX, 0), weight,
                    GetInteger(pattern, FC_SLANT, FC_SLANT_ROMAN) != FC_SLANT_ROMAN,
                    std::make_shared<InstalledCoverage>(characters ? FcCharSetCopy(characters) : nullptr)});
  }
  // The order of the list is that of folders. It must not decide between equal fonts.
  std::ranges::sort(list, {}, [](const InstalledFont& font) { return std::tie(font.names[0], font.file, font.index); });
  return list;
}

FontList LoadFonts() {
  FontList list;
  if (ReadFontList(list)) return list;
  // Taken before the fonts are listed, so that a change during the listing is later than this
  // time.
  timespec start;
  clock_gettime(CLOCK_REALTIME, &start);
  list.fonts = ListFonts();
  if (GetConfig()) WatchPlaces(list, ListPlaces(), start);
  WriteFontList(list);
  return list;
}

FontList& GetList() {
  // Not deleted, so pointers to its fonts hold until the process ends. Rankings refer to the fonts
  // by address or position, so the vector must not change after loading.
  static auto& list = *new FontList(LoadFonts());
  return list;
}

int32_t WantedWeight(const FontFaceInfo& wanted) {
  // Indexed by the code: 0 gives 400, 3 gives 300, but 4 gives 500 and 6 gives 700. Codes from 10
  // on count as regular.
  constexpr int32_t kWeights[] = {400, 100, 200, 300, 500, 600, 700, 800, 900, 900};
  const uint32_t code = wanted.WeightCode();
  return code < std::size(kWeights) ? kWeights[code] : 400;
}

bool IsSymbolName(const std::string& name) { return GetSymbolFontNumber(name) != 0; }

// Names that are spelled in many ways
std::string SearchedName(const std::string& name) {
  if (name == "Times" || name == "Times Roman" || name == "Times-Roman") return "Times New Roman";
  if (StringRef(name).EqualsIgnoreCase("ArialUnicode")) return "Arial Unicode MS";
  // Old documents name the letters of one script like a font of its own: "Arial CE".
  for (const StringRef family : {"Arial", "Courier New", "Times New Roman"})
    for (const StringRef script : {" CE", " Cyr", " Greek", " Tur", " Baltic"})
      if (StringRef(name).StartsWith(family) && script.EqualsIgnoreCase(name.c_str() + family.size()))
        return family.ToStdString();
  // A rest that is more than a script leaves the name as it stands: "Arial Greek Bold" is not
  // shortened.
  return name.empty() ? "Arial" : name;
}

std::string WithoutSpaces(StringRef name) {
  std::string text = name.ToStdString();
  std::erase(text, ' ');
  return text;
}

// `words` counts all words of the wanted name, while the result leaves out short words of the
// font's name. For "Arial MT Bold" and the wanted "Arial Bold Italic", 2 of 3 words are common.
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

// Whether four letters in a row are all among those of the other name. Letters beyond ASCII may be any.
bool HasCommonRun(StringRef name, StringRef other) {
  // One bit for each value of the low five bits, so that case doesn't matter: 'A' and 'a' both set
  // bit 1. Other characters may share a bit, as '1' and 'Q' do. The answer may thus be true too
  // often, which only costs time, but a real common run is not missed.
  uint32_t letters = 0;
  for (const char c : other) {
    if (static_cast<unsigned char>(c) >= 128) return true;
    letters |= uint32_t{1} << (c & 31);
  }
  int run = 0;
  for (const char c : name) {
    // Spaces and underscores neither lengthen a run nor end it.
    if (c == ' ' || c == '_') continue;
    run = static_cast<unsigned char>(c) >= 128 || letters >> (c & 31) & 1 ? run + 1 : 0;
    if (run > kShortRun) return true;
  }
  return false;
}

int32_t ScoreSimilarName(StringRef name, StringRef wanted) {
  // A symbol font doesn't stand in for a text font by a similar name, nor the other way round.
  if (IsSymbolName(name.ToStdString()) != IsSymbolName(wanted.ToStdString())) return 0;
  const std::string dense = WithoutSpaces(name);
  if (!HasCommonRun(dense, wanted) && !HasCommonRun(wanted, dense)) return 0;  // no fair name, and so for most fonts
  int32_t similarity = 0, run = 0;
  // Each name is the pattern once and the text once. The better score and the longer run count,
  // whichever way they were found.
  for (const auto& [pattern, text] : {std::pair(wanted, StringRef(dense)), std::pair(StringRef(dense), wanted)}) {
    // Made anew for each direction, as the longest run is read back from it.
    FuzzyMatchWeights weights{5, 10, 10, -3, -9, -1};
    int32_t score = 0;
    FuzzyMatch(weights, pattern, text, &score);
    similarity = std::max(similarity, score);
    run = std::max(run, weights.longest_run);
  }
  int32_t score = std::min(similarity, kSimilarity);
  // At most 200 here, so RankByName drops the font.
  if (run <= kShortRun) return score;
  int32_t words;
  const int32_t common = CountCommonWords(name, wanted, words);
  // With 2 of 3 words in common, this adds 267 of the 400.
  score += static_cast<int32_t>(std::lround(double{kWords} * common / words));
  const double distance = StringRef(dense).EditDistance(wanted, true);
  // Grows with the run and falls with the number of edits: a run of 5 and 2 edits on a wanted name
  // of 10 letters add 60. Many edits make it negative; 5 and 12 take away 140.
  return score + static_cast<int32_t>(std::lround((run - distance) / wanted.size() * kLength / 2));
}

// Any name of the font may be equal to the wanted one, but only the first is compared for
// likeness. Without `any_name`, a font that has no equal name gets 0 and is dropped.
int32_t ScoreName(const InstalledFont& font, const std::string& wanted, bool any_name) {
  for (const std::string& name : font.names) {
    if (StringRef(name).EqualsIgnoring(wanted, " +-")) return kExactName;
  }
  return any_name ? std::min(ScoreSimilarName(font.names[0], wanted), kExactName - 1) : 0;
}

int32_t ScoreStyle(const InstalledFont& font, const FontFaceInfo& wanted) {
  const Worth& worth = wanted.request_flags & e_alternative_weights ? kAlternativeWorth : kWorth;
  // The worth of the weight falls evenly to nothing at a distance of 500. Wanted 700 against 400
  // is a distance of 0.6, which leaves 800 of 2000; the same slant adds 1401.
  const double distance = std::abs(WantedWeight(wanted) - font.weight) / 500.0;
  return (font.italic == wanted.IsItalic() ? worth.slant : 0) +
         static_cast<int32_t>(std::lround(worth.weight * std::max(0.0, 1 - distance)));
}

// Those whose names fit, the best first.
Ranking RankByName(const FontFaceInfo& wanted) {
  const std::string name = SearchedName(wanted.family);
  std::vector<std::pair<int32_t, const InstalledFont*>> scores;
  for (const InstalledFont& font : GetInstalledFonts()) {
    const int32_t name_score = ScoreName(font, name, wanted.request_flags & e_any_name);
    // The extra 1 << 20 below exceeds whatever a similar name can reach, which is 999 + 1401 +
    // 2000 = 4400.
    if (name_score < kFairName) continue;
    // A font of the wanted name goes before all others, whatever its style.
    scores.emplace_back((name_score == kExactName ? 1 << 20 : 0) + name_score + ScoreStyle(font, wanted), &font);
  }
  // Fonts with equal scores stay in the order of the list, so the choice between them doesn't
  // vary.
  std::ranges::stable_sort(scores, std::greater(), &std::pair<int32_t, const InstalledFont*>::first);
  Ranking ranking;
  for (const auto& [score, font] : scores) ranking.push_back(font);
  return ranking;
}

void AddString(const Pattern& pattern, const char* key, const char* text) {
  // Adds behind the values that the key already has: names added earlier are preferred.
  FcPatternAddString(pattern.get(), key, reinterpret_cast<const FcChar8*>(text));
}

// The families that the settings add to a name. The name itself is taken out so that the lists of
// two names can be compared: one equal to the list for "-" shows that the settings have nothing
// special for this name.
std::vector<std::string> ListStandIns(const char* family) {
  const Pattern pattern(FcPatternCreate());
  AddString(pattern, FC_FAMILY, family);
  FcConfigSubstitute(GetConfig(), pattern.get(), FcMatchPattern);
  std::vector<std::string> families;
  AppendStrings(pattern.get(), FC_FAMILY, families);
  std::erase(families, family);
  return families;
}

// Fonts of nearly the same widths, or at least heights, that Fontconfig's settings don't pair
const char* GetLookAlike(StringRef family) {
  if (family.EqualsIgnoreCase("Verdana")) return "DejaVu Sans";
  if (family.EqualsIgnoreCase("CG Times")) return "Times New Roman";
  if (family.EqualsIgnoreCase("Lucida Console")) return "Courier New";
  if (family.EqualsIgnoreCase("Consolas")) return "DejaVu Sans Mono";
  return nullptr;
}

// Returns positions in the list of installed fonts, the best first.
std::vector<uint32_t> AskForPreferred(const FontFaceInfo& wanted) {
  const Pattern pattern(FcPatternCreate());
  const std::string family = SearchedName(wanted.family);
  AddString(pattern, FC_FAMILY, family.c_str());
  if (const char* look_alike = GetLookAlike(family)) AddString(pattern, FC_FAMILY, look_alike);
  // A kind of font beside the name would win over fonts of the same widths, which the settings know for many names.
  if (ListStandIns(family.c_str()) == ListStandIns("-")) {
    if (wanted.IsMonospace()) AddString(pattern, FC_FAMILY, "monospace");
    AddString(pattern, FC_FAMILY, wanted.style_flags & e_serif ? "serif" : "sans-serif");
  }
  if (const char* tag = wanted.GetLanguageTag(); *tag) AddString(pattern, FC_LANG, tag);
  FcPatternAddInteger(pattern.get(), FC_WEIGHT, FcWeightFromOpenType(WantedWeight(wanted)));
  FcPatternAddInteger(pattern.get(), FC_SLANT, wanted.IsItalic() ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
  FcPatternAddBool(pattern.get(), FC_SCALABLE, FcTrue);
  // The settings' rules come first, then the defaults for what is still open. FcFontSort expects
  // both to be done.
  FcConfigSubstitute(GetConfig(), pattern.get(), FcMatchPattern);
  FcDefaultSubstitute(pattern.get());
  FcResult result;
  // FcFalse keeps fonts that add no characters to those before them. They are needed, as one font
  // alone must have all the wanted characters.
  const FontSet sorted(FcFontSort(GetConfig(), pattern.get(), FcFalse, nullptr, &result));
  std::map<std::pair<std::string, int32_t>, uint32_t> numbers;
  for (uint32_t i = 0; const InstalledFont& font : GetInstalledFonts())
    numbers.emplace(std::pair(font.file, font.index), i++);
  std::vector<uint32_t> ranking;
  for (int i = 0; sorted && i < sorted->nfont; ++i) {
    std::vector<std::string> file;
    AppendStrings(sorted->fonts[i], FC_FILE, file);
    if (file.empty()) continue;
    // Fontconfig also sorts fonts that ListFonts left out, such as variable ones; these have no
    // number and are skipped.
    const auto found = numbers.find({file[0], GetInteger(sorted->fonts[i], FC_INDEX, 0)});
    if (found != numbers.end()) ranking.push_back(found->second);
  }
  return ranking;
}

// The machine's settings know which fonts go for which, and what is good for a language. The caller holds the lock.
void AppendPreferred(const FontFaceInfo& wanted, Ranking& ranking) {
  FontList& list = GetList();
  // Holds everything about the request that AskForPreferred uses. Whatever is added to its
  // question must be added here, or different requests would share an answer.
  const std::string key = SearchedName(wanted.family) + '#' + wanted.GetLanguageTag() + '#' +
                          std::to_string(WantedWeight(wanted)) + (wanted.IsItalic() ? "i" : "") +
                          (wanted.IsMonospace() ? "m" : "") + (wanted.style_flags & e_serif ? "s" : "");
  auto found = list.rankings.find(key);
  if (found == list.rankings.end()) {
    // Cleared before the new entry is made, as clearing afterwards would leave `found` invalid.
    if (list.rankings.size() >= kMostKept) list.rankings.clear();
    found = list.rankings.emplace(key, AskForPreferred(wanted)).first;
    static uint32_t added = 0;  // the file is large, and some documents name hundreds of fonts
    // True for the additions 1, 2, 4, 8 and so on: 100 new rankings write the file 7 times.
    if (std::has_single_bit(++added)) WriteFontList(list);
  }
  // A font that was already ranked by its name may come again. That does no harm, as the first
  // place counts.
  for (const uint32_t number : found->second) ranking.push_back(&list.fonts[number]);
}

// The order in which fonts are taken for a request, whatever its characters. A text asks for many of these.
std::shared_ptr<const Ranking> Rank(const FontFaceInfo& wanted) {
  // Held while a ranking is made, too, since AppendPreferred changes the rankings in the list and
  // its own counter.
  static std::mutex lock;
  static auto& known = *new std::map<std::string, std::shared_ptr<const Ranking>>;
  // The wanted characters are left out: they don't affect the order, and FindInstalledFont checks
  // them afterwards.
  const std::string key = wanted.family + '#' + std::to_string(wanted.style_flags) + '#' +
                          std::to_string(wanted.request_flags) + '#' + std::to_string(wanted.language);
  std::lock_guard guard(lock);
  if (const auto found = known.find(key); found != known.end()) return found->second;
  auto ranking = std::make_shared<Ranking>(RankByName(wanted));
  const bool takes_any = (wanted.request_flags & e_any_name) && !(wanted.request_flags & e_no_last_resort);
  // For a symbol font, only fonts with a fitting name are offered.
  if (takes_any && !IsSymbolName(wanted.family)) AppendPreferred(wanted, *ranking);
  // Callers share ownership of their ranking, so one that is in use survives this.
  if (known.size() >= kMostRankings) known.clear();
  return known.emplace(key, std::move(ranking)).first->second;
}

}  // namespace

InstalledCoverage::~InstalledCoverage() {
  if (m_characters) FcCharSetDestroy(m_characters);
}

const CoverageRanges& InstalledCoverage::Get() const {
  // Fonts are shared between threads. The first to ask does the work while others wait, and
  // afterwards the ranges no longer change.
  std::call_once(m_once, [this] {
    if (m_characters) m_ranges = ReadCoverage(m_characters);
    // Each constructor sets just one of the two sources, so one of these steps does nothing. The
    // stored bytes need not be aligned for a CodeRange, hence the copy; an incomplete range at the
    // end is ignored.
    for (size_t at = 0; at + sizeof(CodeRange) <= m_stored.size(); at += sizeof(CodeRange)) {
      CodeRange range;
      std::memcpy(&range, m_stored.data() + at, sizeof range);
      m_ranges.AppendMerged(range);
    }
  });
  return m_ranges;
}

const std::vector<InstalledFont>& GetInstalledFonts() { return GetList().fonts; }

const InstalledFont* FindInstalledFont(const FontFaceInfo& wanted) {
  FontFaceInfo request = wanted;
  // The language is part of the ranking's key, so it must be settled before Rank is called.
  if (!request.language) request.language = wanted.GuessLanguage();
  const auto ranking = Rank(request);
  // Goes through the fonts in order and stops at the first fit, so coverage is worked out only for
  // fonts that are tried. Without wanted characters, the first font is taken.
  const auto found = std::ranges::find_if(*ranking, [&](const InstalledFont* font) {
    return wanted.coverage.empty() || font->coverage->Get().Contains(wanted.coverage);
  });
  return found != ranking->end() ? *found : nullptr;
}

}  // namespace qox::FontSupport

/*
 * Brings style names to small letters and replaces a known foreign first word by "heading",
 * "title" or "subtitle", so that names from different languages can be compared.
 */
#include "ooxml/word/format/StyleNames.h"

#include <algorithm>
#include <span>

#include "base/text/Unicode.h"
#include "graphics/font/SymbolFonts.h"

namespace qox::OOXML {

namespace {

// Entries here and below must be in small letters, as they are compared after the name has been
// lowered.
constexpr StringRef kHeadings[] = {"título", "titre",  "überschrift", "titolo", "заголовок", "标题",
                                   "標題",   "見出し", "العنوان",     "kop",    "כותרת"};
constexpr StringRef kTitles[] = {"titel", "название", "游戏", "назва"};
constexpr StringRef kSubtitles[] = {"subtítulo", "sous-titre", "untertitel", "sottotitolo", "подзаголовок",
                                    "副标题",    "副標題",     "副題",       "ondertitel",  "підзаголовок"};

bool IsAmong(std::span<const StringRef> words, StringRef word) { return std::ranges::find(words, word) != words.end(); }

}  // namespace

std::string NormalizeStyleName(StringRef name) {
  std::string lower = name.ToStdString();
  FontSupport::MapCodePoints(lower, [](uint32_t c) { return Uni::LowerCase(c); });
  // Only the word before the first space is translated; the rest is kept in small letters.
  const auto [word, rest] = StringRef(lower).SplitAtChar(' ');
  const StringRef known = IsAmong(kHeadings, word)    ? "heading"
                          : IsAmong(kTitles, word)    ? "title"
                          : IsAmong(kSubtitles, word) ? "subtitle"
                                                      : word;
  // "Título 2" becomes "heading 2", while "Titel" becomes "title" without a space behind it.
  return known.ToStdString() + (rest.empty() ? "" : " ") + rest.ToStdString();
}

}  // namespace qox::OOXML

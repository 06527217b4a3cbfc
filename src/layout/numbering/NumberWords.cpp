// ICU spells the cardinal numbers, and the ordinal ones of English and German. French ordinals are made from the
// cardinal ones; the Spanish ones have words of their own.
#include "layout/numbering/NumberWords.h"

#include <unicode/unum.h>

#include <array>
#include <memory>

#include "base/core/Exception.h"
#include "base/text/Unicode.h"

namespace qox::Layout {
namespace {

struct CloseFormat {
  void operator()(UNumberFormat* format) const noexcept { unum_close(format); }
};
using Speller = std::unique_ptr<UNumberFormat, CloseFormat>;

Speller MakeSpeller(const char* language, const char16_t* rules) {
  UErrorCode error = U_ZERO_ERROR;
  Speller speller(unum_open(UNUM_SPELLOUT, nullptr, 0, language, nullptr, &error));
  if (speller) unum_setTextAttribute(speller.get(), UNUM_DEFAULT_RULESET, rules, -1, &error);
  QOX_REQUIRE(U_SUCCESS(error), "The rules for numbers in words are missing");
  return speller;
}

void Replace(std::string& text, std::string_view from, std::string_view to) {
  for (size_t at = 0; (at = text.find(from, at)) != std::string::npos; at += to.size())
    text.replace(at, from.size(), to);
}

std::string Spell(const Speller& speller, uint32_t value) {
  std::array<char16_t, 256> text;
  UErrorCode error = U_ZERO_ERROR;
  int32_t length = unum_formatInt64(speller.get(), value, text.data(), text.size(), nullptr, &error);
  QOX_REQUIRE(U_SUCCESS(error), "A number can't be written in words");
  std::string words = Uni::FromUTF16Native({text.data(), static_cast<uint32_t>(length)});
  Replace(words, "\u00ad", "");  // soft hyphens between the parts of German words
  return words;
}

// Making a speller takes long, and no two threads may use one at the same time.
enum Language { english, german, french, spanish };
std::string SpellCardinal(Language language, uint32_t value) {
  constexpr std::array tags = {"en", "de", "fr", "es"};
  thread_local std::array<Speller, 4> spellers;
  Speller& speller = spellers[language];
  if (!speller) speller = MakeSpeller(tags[language], u"%spellout-numbering");
  return Spell(speller, value);
}

std::string SpellOrdinal(Language language, uint32_t value) {
  thread_local std::array<Speller, 2> spellers;
  Speller& speller = spellers[language];
  if (!speller) speller = MakeSpeller(language == german ? "de" : "en", u"%spellout-ordinal");
  return Spell(speller, value);
}

std::string Capitalized(std::string text) {
  if (!text.empty() && text[0] >= 'a' && text[0] <= 'z') text[0] -= 'a' - 'A';
  return text;
}

std::string GermanOrdinal(uint32_t value) {
  switch (value) {  // without "ein" and "eine" in front
    case 100:
      return "hundertste";
    case 1000:
      return "tausendste";
    case 1000000:
      return "millionste";
    default:
      return SpellOrdinal(german, value);
  }
}

std::string FrenchCardinal(uint32_t value) {
  std::string words = SpellCardinal(french, value);
  Replace(words, "-et-", " et ");
  return words;
}

std::string FrenchOrdinal(uint32_t value) {
  if (value == 1) return "premier";
  std::string words = FrenchCardinal(value);
  if (words.ends_with("vingts") || words.ends_with("cents") || words.ends_with('e')) words.pop_back();
  if (words.ends_with('q')) words += 'u';
  if (words.ends_with('f')) words.back() = 'v';
  return words + "ième";
}

std::string SpanishOrdinal(uint32_t value) {
  constexpr std::array units = {"",
                                "primero",
                                "segundo",
                                "tercero",
                                "cuarto",
                                "quinto",
                                "sexto",
                                "séptimo",
                                "octavo",
                                "noveno",
                                "décimo",
                                "undécimo",
                                "duodécimo",
                                "decimotercero",
                                "decimocuarto",
                                "decimoquinto",
                                "decimosexto",
                                "decimoséptimo",
                                "decimoctavo",
                                "decimonoveno"};
  constexpr std::array tens = {
      "",           "",          "vigésimo", "trigésimo", "cuadragésimo", "quincuagésimo", "sexagésimo", "septuagésimo",
      "octogésimo", "nonagésimo"};
  constexpr std::array hundreds = {"",
                                   "centésimo",
                                   "ducentésimo",
                                   "tricentésimo",
                                   "cuadringentésimo",
                                   "quingentésimo",
                                   "sexcentésimo",
                                   "septingentésimo",
                                   "octingentésimo",
                                   "noningentésimo"};
  if (value == 1000) return "milésimo";
  std::string words = hundreds[value / 100];
  auto add = [&](const char* word) {
    if (*word && !words.empty()) words += ' ';
    words += word;
  };
  uint32_t rest = value % 100;
  if (rest > 19) add(tens[rest / 10]);
  add(units[rest > 19 ? rest % 10 : rest]);
  return words;
}

Language ChooseLanguage(StringRef tag, uint32_t value, uint32_t spanish_limit) {
  StringRef name = tag.SplitAtChar('-').first;
  if (name == "es" && value <= spanish_limit) return spanish;
  if (value > 1000000) return english;
  return name == "fr" ? french : name == "de" ? german : english;
}

}  // namespace

std::string FormatCardinalText(uint32_t value, StringRef language) {
  if (value == 0) return {};
  switch (Language chosen = ChooseLanguage(language, value, 1000000)) {
    case german:
      return SpellCardinal(german, value);
    case french:
      return Capitalized(FrenchCardinal(value));
    default:
      return Capitalized(SpellCardinal(chosen, value));
  }
}

std::string FormatOrdinalText(uint32_t value, StringRef language) {
  if (value == 0) return {};
  switch (ChooseLanguage(language, value, 1000)) {
    case german:
      return GermanOrdinal(value);
    case french:
      return Capitalized(FrenchOrdinal(value));
    case spanish:
      return Capitalized(SpanishOrdinal(value));
    default:
      return Capitalized(SpellOrdinal(english, value));
  }
}

}  // namespace qox::Layout

/*
 * Translates single names and values of Word 2003 XML. Names are looked up in small tables and
 * then joined at their hyphens; names in no table are only joined. Values are handled with more
 * care, because they may be numbers or texts of the user.
 */
#include "ooxml/office/Word2003Names.h"

#include <algorithm>

#include "io/schema/Schema.h"

namespace qox::OOXML {

namespace {

using NamePair = std::pair<StringRef, StringRef>;

template <size_t N>
StringRef Find(const NamePair (&pairs)[N], StringRef name) {
  for (const auto& [old_name, new_name] : pairs)
    if (old_name == name) return new_name;
  // A name without an entry comes back as it is, so callers needn't tell the two cases apart.
  return name;
}

std::string JoinWords(StringRef name) {
  std::string joined;
  for (size_t i = 0; i < name.size(); ++i) {
    // Only a small letter right after a hyphen is raised: "at-least" becomes "atLeast". The hyphen
    // goes in any case, so "a-1" becomes "a1".
    const bool begins_word = i > 0 && name[i - 1] == '-' && name[i] >= 'a' && name[i] <= 'z';
    if (name[i] != '-') joined += static_cast<char>(begins_word ? name[i] - ('a' - 'A') : name[i]);
  }
  return joined;
}

// Whether the value of this element is a text of the user, which must stay as it is.
bool HoldsText(StringRef element) {
  // Without this list, a style called "Version 2.5" would be cut to "Version 2" by GetNewValue.
  constexpr StringRef kTexts[] = {"name",     "basedOn", "next", "link",    "pStyle", "rStyle",
                                  "tblStyle", "lvlText", "font", "aliases", "rFonts", "hyperlink"};
  return std::ranges::find(kTexts, element) != std::end(kTexts);
}

// Today's name for the format that the older files know by this number
std::string GetNumberFormat(StringRef number) {
  // The place in the list is the number: "2" gives "lowerRoman".
  constexpr StringRef kFormats[] = {"decimal",     "upperRoman", "lowerRoman",   "upperLetter",
                                    "lowerLetter", "ordinal",    "cardinalText", "ordinalText"};
  uint32_t value = 0;
  // What isn't a number counts as decimal, like the unknown numbers below.
  if (!number.ParseUInt32(&value)) return "decimal";
  if (value < std::size(kFormats)) return kFormats[value].ToStdString();
  return value == 22 ? "decimalZero" : value == 23 ? "bullet" : value == 255 ? "none" : "decimal";
}

}  // namespace

std::string GetNewElementName(StringRef name) {
  constexpr NamePair kNames[] = {
      {"fareast", "eastAsia"},      {"hlink", "hyperlink"},     {"listPr", "numPr"},  {"ilfo", "numId"},
      {"ilst", "abstractNumId"},    {"listDef", "abstractNum"}, {"list", "num"},      {"nfc", "numFmt"},
      {"plt", "multiLevelType"},    {"lsid", "nsid"},           {"vmerge", "vMerge"}, {"hmerge", "hMerge"},
      {"textFlow", "textDirection"}};
  return JoinWords(Find(kNames, name));
}

std::string GetNewAttributeName(StringRef element, StringRef name) {
  constexpr NamePair kNames[] = {
      {"fareast", "eastAsia"}, {"listDefId", "abstractNumId"}, {"ilfo", "numId"}, {"bookmark", "anchor"}};
  // Depends on the element, so it can't stand in the table: "val" keeps its name elsewhere.
  if (element == "gridCol" && name == "val") return "w";
  return JoinWords(Find(kNames, name));
}

std::string GetNewValue(StringRef element, StringRef value) {
  if (element == "nfc") return GetNumberFormat(value);
  if (HoldsText(element)) return value.ToStdString();
  // Some programs write parts of the smallest unit.
  const size_t point = value.View().find('.');
  const auto is_digit = [](char c) { return c >= '0' && c <= '9'; };
  // Cuts "12.7" to "12" without rounding. "12.5pt", "1.2.3" and ".5" don't match and stay whole.
  if (point != std::string_view::npos && point > 0 && is_digit(value[point - 1]) &&
      std::ranges::all_of(value.View().substr(point + 1), is_digit))
    return value.SubView(0, static_cast<uint32_t>(point)).ToStdString();
  // The search begins at the second character, so that the minus of "-720" isn't taken for a
  // hyphen.
  if (value.View().find('-', 1) == std::string_view::npos) return value.ToStdString();
  std::string joined = JoinWords(value);
  // Joined words count only if the schema knows them as a token. Otherwise a date such as
  // "2004-05-01" would lose its hyphens.
  return XML::Schema::FindToken(joined) == XML::Token{} ? value.ToStdString() : joined;
}

}  // namespace qox::OOXML

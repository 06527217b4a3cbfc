#include "ooxml/word/fields/WordField.h"

namespace qox::OOXML {

namespace {

using Layout::Field;
using Layout::NumberFormat;

constexpr StringRef kBlanks = " \t";

// The next word, or all between two quotes. Inside these a backslash stands in front of a quote or another one.
std::string TakeWord(StringRef& text) {
  text = text.TrimStart(kBlanks);
  std::string word;
  if (!text.ConsumePrefix("\"")) return text.TakeUntilAnyOf(kBlanks).ToStdString();
  while (!text.empty() && text.Front() != '"') {
    if (text.StartsWith("\\\\") || text.StartsWith("\\\"")) text.TakeFront(1);
    word += text.TakeFront(1)[0];
  }
  text.ConsumePrefix("\"");
  return word;
}

std::string ReadLink(StringRef text) {
  std::string address, anchor;
  while (!(text = text.TrimStart(kBlanks)).empty()) {
    const bool is_quoted = text.StartsWith("\"");
    const std::string word = TakeWord(text);
    if (is_quoted || word[0] != '\\') {
      if (address.empty()) address = word;
    } else if (word == "\\l") {
      anchor = TakeWord(text);
    } else if (word == "\\o" || word == "\\t") {
      TakeWord(text);  // a tip, a window
    }
  }
  if (anchor.empty()) return address;
  return (address.empty() ? "@" : address + "#") + anchor;
}

NumberFormat ReadFormat(StringRef text) {
  constexpr std::pair<StringRef, NumberFormat> kFormats[] = {
      {"Arabic", NumberFormat::decimal},          {"roman", NumberFormat::lower_roman},
      {"ROMAN", NumberFormat::upper_roman},       {"alphabetic", NumberFormat::lower_letter},
      {"ALPHABETIC", NumberFormat::upper_letter}, {"Ordinal", NumberFormat::ordinal},
      {"OrdText", NumberFormat::ordinal_text},    {"CardText", NumberFormat::cardinal_text}};
  while (!(text = text.TrimStart(kBlanks)).empty()) {
    if (TakeWord(text) != "\\*") continue;
    const std::string name = TakeWord(text);
    for (const auto& [known, format] : kFormats)
      if (known == name) return format;
  }
  return NumberFormat::none;
}

}  // namespace

FieldMeaning ReadInstruction(StringRef instruction) {
  constexpr std::pair<StringRef, Field::Shows> kPages[] = {{"PAGE", Field::Shows::page},
                                                           {"NUMPAGES", Field::Shows::page_count},
                                                           {"SECTIONPAGES", Field::Shows::section_page_count},
                                                           {"PAGEREF", Field::Shows::page_of_anchor}};
  const std::string name = TakeWord(instruction);
  if (StringRef(name).EqualsIgnoreCase("HYPERLINK")) return {{}, ReadLink(instruction)};
  for (const auto& [known, shows] : kPages) {
    if (!StringRef(name).EqualsIgnoreCase(known)) continue;
    PageField page{shows};
    if (shows == Field::Shows::page_of_anchor) page.anchor = TakeWord(instruction);
    page.format = ReadFormat(instruction);
    return {std::move(page)};
  }
  return {};
}

}  // namespace qox::OOXML

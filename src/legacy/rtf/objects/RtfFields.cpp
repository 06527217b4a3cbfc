/*
 * Sorts the instruction of a field by its first word, repairs its spelling, and takes apart the
 * one that names a symbol. The functions share no state and work on the instruction as plain text.
 * An instruction that GetRtfFieldKind calls a symbol is what ReadRtfSymbol expects.
 */
#include "legacy/rtf/objects/RtfFields.h"

#include <algorithm>

#include "base/core/Ascii.h"

namespace qox::Legacy {

namespace {

constexpr StringRef kBlanks = " \t\r\n";

// Its first word, in capitals
std::string GetKeyword(StringRef instruction) {
  std::string word;
  for (const char c : instruction.TrimStart(kBlanks)) {
    const char capital = c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
    // Stops at the first character that is no letter, so an instruction with a quote right behind
    // HYPERLINK still gives HYPERLINK.
    if (capital < 'A' || capital > 'Z') break;
    word += capital;
  }
  return word;
}

std::vector<StringRef> SplitWords(StringRef text) {
  std::vector<StringRef> words;
  for (text = text.TrimStart(kBlanks); !text.empty(); text = text.TrimStart(kBlanks)) {
    // Quoted words may hold blanks and lose their quotes; one that isn't closed runs to the end of
    // the text.
    const bool is_quoted = text.ConsumePrefix("\"");
    const auto ends = [is_quoted](char c) { return is_quoted ? c != '"' : !kBlanks.Contains(c); };
    words.push_back(text.TakeWhile(ends));
    if (is_quoted) text.ConsumePrefix("\"");
  }
  return words;
}

}  // namespace

RtfFieldKind GetRtfFieldKind(StringRef instruction) {
  // Compared as whole words, so PAGEREF doesn't pass for PAGE and only its result counts.
  constexpr StringRef kStay[] = {"HYPERLINK", "FORMCHECKBOX", "FORMTEXT", "FORMDROPDOWN", "PAGE",
                                 "NUMPAGES",  "DATE",         "TIME",     "IF",           "EQ"};
  const std::string word = GetKeyword(instruction);
  if (word == "SYMBOL") return RtfFieldKind::symbol;
  // Bookmarks of tables of contents aren't read.
  const bool stays =
      std::ranges::find(kStay, StringRef(word)) != std::end(kStay) && instruction.Find("_Toc") == StringRef::kNotFound;
  return stays ? RtfFieldKind::stays : RtfFieldKind::result_only;
}

// Some programs write quotes behind backslashes, and the switch for a bookmark without its own.
std::string CleanRtfInstruction(std::string instruction) {
  for (size_t at = 0; (at = instruction.find("\\\"", at)) != std::string::npos;) instruction.erase(at, 1);
  constexpr StringRef kLink = "HYPERLINK l ";
  // The 2 stands for the l and the blank behind it: HYPERLINK l x becomes HYPERLINK \l x.
  if (const size_t at = instruction.find(kLink.View()); at != std::string::npos)
    instruction.insert(at + kLink.size() - 2, "\\");
  return StringRef(instruction).Trim(kBlanks).ToStdString();
}

// SYMBOL 183 \f "Symbol" \s 10
RtfSymbol ReadRtfSymbol(StringRef instruction) {
  RtfSymbol symbol;
  const std::vector<StringRef> words = SplitWords(instruction);
  if (words.size() < 2) return symbol;
  words[1].ParseInt32(&symbol.code);
  // A switch needs a word behind it, so a last \f or \s changes nothing.
  for (size_t i = 2; i + 1 < words.size(); ++i) {
    if (words[i] == "\\f") symbol.font = words[i + 1].ToStdString();
    if (words[i] == "\\s") words[i + 1].ParseInt32(&symbol.size);
  }
  return symbol;
}

}  // namespace qox::Legacy

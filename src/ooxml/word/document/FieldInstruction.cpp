/*
 * Cuts the instruction of a field into words and sorts them into a name, arguments and switches.
 * SplitInstruction does the cutting; the constructor of FieldInstruction takes the first word as
 * the name and then decides for the others, one by one, whether they open a switch, are the value
 * of the switch in front, or are an argument. Inner fields pass through as single words that still
 * carry their marks, so that FillInnerFields can put texts there later. Odd input raises no error
 * here: an open quote runs to the end, and an unknown format leaves the one before.
 */
#include "ooxml/word/document/FieldInstruction.h"

#include "base/core/Ascii.h"

namespace qox::OOXML {

namespace {

using Layout::NumberFormat;

constexpr StringRef kBlanks = " \t\n\v\f\r";
constexpr StringRef kLeftQuote = "\xE2\x80\x9C", kRightQuote = "\xE2\x80\x9D";

// Any double quote ends what another one began.
char TakeQuote(StringRef& text) {
  // The curly quotes take three bytes each in UTF-8, so they are matched as prefixes, not as
  // characters. When '\0' comes back, nothing has been taken.
  if (text.ConsumePrefix(kLeftQuote) || text.ConsumePrefix(kRightQuote) || text.ConsumePrefix("\"")) return '"';
  return text.ConsumePrefix("'") ? '\'' : '\0';
}

// Takes a text in quotes off the front. They need not be closed.
void TakeQuoted(StringRef& text, char quote, std::string& into) {
  while (!text.empty()) {
    // These two pairs have to be seen before TakeQuote looks, or an escaped quote would end the
    // text. Any other backslash is an ordinary character: both C:\\a and C:\a give C:\a.
    if (text.StartsWith("\\\\") || text.StartsWith("\\\"")) {
      into += text.TakeFront(2)[1];
      continue;
    }
    const StringRef before = text;
    const char found = TakeQuote(text);
    if (found == quote) return;
    // A quote of the other kind belongs to the text. It is copied from `before`, since TakeQuote
    // has made one sign of all double quotes: three bytes for a curly one, one for a straight one.
    if (found)
      into += StringRef(before.data(), before.size() - text.size()).View();
    else
      into += text.TakeFront(1)[0];
  }
}

// Up to a blank, a quote, a field or a switch. "\*" is a word, whatever follows.
void TakePlain(StringRef& text, std::string& into) {
  if (text.StartsWith("\\*")) {
    into = text.TakeFront(2).ToStdString();
    return;
  }
  // The first character is taken unseen, as it may be the backslash of a switch. So "\h\o" gives
  // two words, and each call gets further. An apostrophe inside a word doesn't end it.
  do into += text.TakeFront(1)[0];
  while (!text.empty() && !kBlanks.Contains(text.Front()) && text.Front() != '\\' && text.Front() != '"' &&
         text.Front() != kInnerField && !text.StartsWith(kLeftQuote) && !text.StartsWith(kRightQuote));
}

// Switches that stand alone, so that the word behind them is an argument
StringRef GetPlainSwitches(StringRef field) {
  // In PAGEREF \h mark, the "h" is listed, so "mark" is an argument. In TOC \o "1-3", the "o" is
  // not, so "1-3" is its value.
  constexpr std::pair<StringRef, StringRef> kKnown[] = {{"HYPERLINK", "hmn"},   {"REF", "fhnprtw"}, {"NOTEREF", "fhp"},
                                                        {"PAGEREF", "hp"},      {"TOC", "huwxz"},   {"TC", "n"},
                                                        {"STYLEREF", "lnprtw"}, {"SYMBOL", "ahju"}, {"SEQ", "chn"}};
  for (const auto& [name, switches] : kKnown)
    if (name.EqualsIgnoreCase(field)) return switches;
  return {};
}

// Case counts here, since "roman" and "ROMAN" are different formats.
NumberFormat FindFormat(StringRef name, NumberFormat otherwise) {
  constexpr std::pair<StringRef, NumberFormat> kFormats[] = {
      {"Arabic", NumberFormat::decimal},
      {"ARABIC", NumberFormat::decimal},
      {"roman", NumberFormat::lower_roman},
      {"ROMAN", NumberFormat::upper_roman},
      {"Roman", NumberFormat::upper_roman},
      {"alphabetic", NumberFormat::lower_letter},
      {"ALPHABETIC", NumberFormat::upper_letter},
      {"Ordinal", NumberFormat::ordinal},
      {"OrdText", NumberFormat::ordinal_text},
      {"CardText", NumberFormat::cardinal_text},
      {"CHINESENUM1", NumberFormat::chinese_counting},
      {"CHINESENUM3", NumberFormat::chinese_counting_thousand},
      {"ARABICALPHA", NumberFormat::arabic_alpha},
      {"ARABICABJAD", NumberFormat::arabic_abjad},
      {"GB3", NumberFormat::decimal_enclosed_circle_limit_10},
      {"CIRCLENUM", NumberFormat::decimal_enclosed_circle_limit_20},
      {"GB1", NumberFormat::decimal_with_full_stop_limit_20},
      {"GB2", NumberFormat::decimal_parenthesized_limit_20},
      {"DBCHAR", NumberFormat::decimal_full_width}};
  for (const auto& [known, format] : kFormats)
    if (known == name) return format;
  return otherwise;
}

}  // namespace

std::vector<FieldWord> SplitInstruction(StringRef instruction) {
  std::vector<FieldWord> words;
  for (StringRef text = instruction; !(text = text.TrimStart(kBlanks)).empty();) {
    // What is left is always the tail of the instruction, so the difference in size is the offset:
    // in "REF x", the second word begins at 5 - 1 = 4.
    FieldWord word{{}, false, instruction.size() - text.size()};
    const char quote = TakeQuote(text);
    word.is_quoted = quote != '\0' || text.StartsWith({&kInnerField, 1});
    if (quote) {
      TakeQuoted(text, quote, word.text);
    } else if (word.is_quoted) {
      word.text = text.TakeUntilChar(kInnerFieldEnd).ToStdString() + kInnerFieldEnd;
      text.TakeFront(1);
    } else {
      TakePlain(text, word.text);
    }
    words.push_back(std::move(word));
  }
  return words;
}

FieldInstruction::FieldInstruction(StringRef instruction) {
  const std::vector<FieldWord> words = SplitInstruction(instruction);
  if (words.empty()) return;
  name = words[0].text;
  const StringRef plain = GetPlainSwitches(name);
  char waiting = '\0';  // the switch in front, for its value
  for (size_t i = 1; i < words.size(); ++i) {
    const FieldWord& word = words[i];
    // A word in quotes is never a switch, even if it begins with a backslash, and neither is a
    // backslash alone.
    if (!word.is_quoted && word.text.size() > 1 && word.text[0] == '\\') {
      const char letter = ToLower(word.text[1]);
      // This also makes the entry, so that Find tells a switch without a value from one that is
      // absent. A repeated switch starts afresh.
      switches[letter].clear();
      waiting = plain.Contains(letter) ? '\0' : letter;
    } else if (waiting) {
      // With \* roman \* MERGEFORMAT, the format stays lower_roman, while the value kept for '*'
      // is MERGEFORMAT.
      if (waiting == '*') format = FindFormat(word.text, format);
      switches[std::exchange(waiting, '\0')] = word.text;
    } else {
      arguments.push_back(word.text);
      // Cut from the instruction itself, so that quotes, backslashes and switches stay as written.
      if (arguments.size() == 1 && i + 1 < words.size())
        rest = instruction.SubView(static_cast<int32_t>(words[i + 1].begin)).TrimEnd(kBlanks).ToStdString();
    }
  }
}

const std::string* FieldInstruction::Find(char switch_name) const {
  const auto found = switches.find(switch_name);
  return found == switches.end() ? nullptr : &found->second;
}

const std::string& FieldInstruction::GetArgument(size_t index) const {
  // Static, because a reference to it is handed out.
  static const std::string nothing;
  return index < arguments.size() ? arguments[index] : nothing;
}

}  // namespace qox::OOXML

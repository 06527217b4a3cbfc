// Reads a code: first what is quoted, then section by section.
#include <algorithm>
#include <utility>

#include "base/format/DataFormatterProgram.h"

namespace qox::Common::FormatCode {
namespace {

constexpr size_t kMaxSections = 4;

// Takes one UTF-8 character, whose length follows from its first byte: the € sign starts with E2
// and takes 3 bytes. A character cut off by the end gives what is left, and empty text gives
// nothing.
StringRef TakeCharacter(StringRef& text) {
  if (text.empty()) return {};
  const auto lead = static_cast<unsigned char>(text.Front());
  return text.TakeFront(std::min<uint32_t>(text.size(), lead < 0xC0 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4));
}

// Reads the piece behind `c`, which is off the code already.
Text ReadPiece(char c, StringRef& code) {
  // A quote without a partner falls through and stands for itself. Taking everything up to the
  // closing quote here also keeps a ';' between quotes from starting a new section.
  if (c == '"' && code.Contains('"')) {
    const StringRef text = code.TakeUntilChar('"');
    code.TakeFront(1);
    return Quoted(text);
  }
  if (c == '\\' && !code.empty()) return Quoted(TakeCharacter(code));
  if (c == '_') {  // room as wide as the next character
    TakeCharacter(code);
    return Quoted(" ");
  }
  if (c == '[' && code.ConsumePrefix("$")) {  // [$€-407]: a currency and a locale
    const StringRef tag = code.TakeUntilChar(']');
    code.ConsumePrefix("]");
    return Quoted(tag.SplitAtChar('-').first);
  }
  // The codes of Swiss locales have it without quotes, and its H is no hour.
  if (c == 'C' && code.ConsumePrefix("HF")) return Quoted("CHF");
  return Unquoted(StringRef(&c, 1));
}

struct SectionText {
  Text text;
  std::string fill;
};

// Returns one to four sections; an empty code gives one empty section, and a ';' after the fourth
// ends the reading.
std::vector<SectionText> ReadSections(StringRef code) {
  std::vector<SectionText> sections(1);
  while (!code.empty()) {
    const char c = code.TakeFront(1).Front();
    auto& [text, fill] = sections.back();
    if (c == '*') {  // fills the cell with the next character; only one can
      const StringRef character = TakeCharacter(code);
      // A second fill character is taken off the code but dropped, so that it does not show up as
      // text.
      if (!fill.empty() || character.empty()) continue;
      fill = character.ToStdString();
      text += kFill;
    } else if (c != ';') {
      text += ReadPiece(c, code);
    } else if (sections.size() < kMaxSections) {
      sections.emplace_back();
    } else {
      break;
    }
  }
  return sections;
}

// A quoted '@' does not count, because its mark makes it a different code unit.
bool HasText(const Text& section) { return section.find(u'@') != Text::npos; }

// Puts kValue in place of each token, which must be in lower case. "@-@" becomes value, '-',
// value, so "x" is shown as "x-x".
PlainForm WithValue(const Text& text, std::string_view token) {
  PlainForm form;
  size_t copied = 0;
  for (size_t i; (i = FindIgnoreCase(text, token, copied)) != Text::npos; copied = i + token.size()) {
    form.text.append(text, copied, i - copied) += kValue;
  }
  form.text.append(text, copied);
  return form;
}

Form ReadForm(const Text& text, const Separators& separators) {
  // Has to come first: "general" contains an 'a', which would make it a date below.
  if (FindIgnoreCase(text, "general") != Text::npos) return WithValue(text, "general");
  if (HasText(text)) return WithValue(text, "@");
  // Dates go before numbers, so that the 0 in "ss.0" is left to CompileDate.
  if (text.find_first_of(u"hmsydaHMSYDA") != Text::npos) return CompileDate(text, separators);
  if (std::any_of(text.begin(), text.end(), IsPlace)) return CompileNumber(text, separators);
  return PlainForm{text};
}

// Whether only numbers below zero can meet the condition: "<0" and "<=-1" qualify, "<=0" lets zero
// in and "<5" lets positive numbers in.
bool IsForNegatives(const Condition& c) {
  return c.comparison == Condition::kLess ? c.limit <= 0 : c.comparison == Condition::kLessOrEqual && c.limit < 0;
}

}  // namespace

Text Quoted(StringRef text) {
  Text quoted;
  for (const char c : text) quoted += static_cast<unsigned char>(c) | kQuoted;
  return quoted;
}

Text Unquoted(StringRef text) { return Text(text.Bytes(), text.Bytes() + text.size()); }

std::string ToBytes(TextView text) {
  std::string bytes;
  for (const char16_t c : text) bytes += static_cast<char>(c);
  return bytes;
}

// Only the text is lowered, so the needle must already be in lower case. `from` must not exceed
// the length of the text.
size_t FindIgnoreCase(TextView text, std::string_view needle, size_t from) {
  const auto found = std::search(text.begin() + from, text.end(), needle.begin(), needle.end(),
                                 [](char16_t a, char b) { return Lower(a) == static_cast<unsigned char>(b); });
  return found == text.end() ? TextView::npos : found - text.begin();
}

std::vector<Section> Compile(StringRef code, const Separators& separators) {
  std::vector<SectionText> texts = ReadSections(code);
  // The fourth section is for texts, and so is a last one with "@"; the others share the numbers.
  const bool has_text_section = texts.size() == kMaxSections || (texts.size() > 1 && HasText(texts.back().text));
  // "0;@" leaves one section for numbers and "0;0;0;0" leaves three, but a lone "@" is no separate
  // text section and counts here.
  const size_t numbers = texts.size() - has_text_section;
  std::vector<Section> sections(texts.size());
  // Points into `sections`, which must not grow during the loop.
  const Condition* stated = nullptr;  // the first one that the code itself states
  for (size_t i = 0; i < sections.size(); ++i) {
    Section& section = sections[i];
    auto& [text, fill] = texts[i];
    TakeBrackets(text, section, separators);
    section.pattern = ToBytes(text);
    std::erase(section.pattern, kFillByte);
    section.fill = std::move(fill);
    section.form = ReadForm(text, separators);
    Condition& condition = section.condition;
    if (condition.comparison != Condition::kAny) {
      // With "[<0]0" the value -5 is shown as "5", since the condition already tells the sign.
      section.unsigned_value = IsForNegatives(condition);
      if (!stated) stated = &condition;
    } else {
      // `stated` can only come from an earlier section here, as later ones have not been read yet.
      SetConditionByPosition(section, i, numbers, stated);
    }
    if (std::holds_alternative<DateForm>(section.form)) {
      condition.kind = DataFormatter::kDateTime;
    } else if (!std::holds_alternative<PlainForm>(section.form)) {
      condition.kind = DataFormatter::kNumber;
    }
  }
  return sections;
}

}  // namespace qox::Common::FormatCode

// One date section is enough, so "0;yyyy" counts, while quoted letters do not. The separators are
// mere placeholders: ReadForm chooses the kind of form without looking at them.
bool qox::Common::IsDateCode(StringRef code) {
  return std::ranges::any_of(FormatCode::Compile(code, {".", ","}), [](const FormatCode::Section& section) {
    return std::holds_alternative<FormatCode::DateForm>(section.form);
  });
}

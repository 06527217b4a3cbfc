/*
 * Replaces calls in brackets by what their macros write. Expand copies the text up to a bracket,
 * CallReader takes the words of the call off it, and Call expands each argument before it runs the
 * macro. Calls within arguments thus come back to Expand, one level deeper. What a macro writes
 * isn't expanded again, so brackets in its result stay. Errors go out through FailEdit.
 */
#include "editor/formats/Macros.h"

#include <ctime>

#include "editor/EditError.h"

namespace qox::PDF::Editor {
namespace {

constexpr StringRef kBlank = " \t\r\n";
constexpr size_t kMostWords = 10;
constexpr int kMostLevels = 20;

std::string WriteDate(int days_from_now, const Macros::Arguments& arguments) {
  const std::time_t time = std::time(nullptr) + days_from_now * 86400;
  std::tm parts{};
  localtime_r(&time, &parts);
  char text[100];
  // strftime returns 0 when the date and its final null don't fit in the 100 bytes, and the result
  // is then empty.
  return {text, std::strftime(text, sizeof text, arguments.empty() ? "%d/%m/%Y" : arguments[0].c_str(), &parts)};
}

// The words of a call, taken off the text behind its "[". Quotes and brackets of a call within stay for that one.
class CallReader {
public:
  // The reference moves the caller's text on, so that Expand continues behind the closing bracket.
  explicit CallReader(StringRef& rest) : m_rest(rest) { m_rest = m_rest.TrimStart(kBlank); }

  std::vector<std::string> Read() {
    while (!m_rest.empty())
      if (!ReadNext(m_rest.TakeFront(1).Front())) {
        // A blank before the "]" has begun an empty word: "[TODAY ]" has no argument.
        if (m_words.size() > 1 && m_words.back().empty()) m_words.pop_back();
        return std::move(m_words);
      }
    FailEdit(EditCode::bad_expression, "Missing ']' from '%s' macro", m_words[0].c_str());
  }

private:
  bool ReadNext(char c) {  // false: the call is complete
    std::string& word = m_words.back();
    // Within an inner call, quotes and blanks are copied as they are, for the reader that takes
    // that call apart later.
    if (m_depth == 1 && (c == '\'' || c == '"')) {
      ReadQuoted(c);
    } else if (m_depth == 1 && kBlank.Contains(c)) {
      m_rest = m_rest.TrimStart(kBlank);
      // The name and ten arguments make eleven words; a blank behind the eleventh fails.
      if (m_words.size() > kMostWords) FailEdit(EditCode::too_many_arguments, "Too many arguments in macro");
      m_words.emplace_back();
    } else {
      if (c == ']' && --m_depth == 0) return false;
      word += c;
      // A backslash takes the next character along, and "[[" its second bracket, so neither
      // changes the depth. Both characters stay in the word.
      const bool is_pair = c == '\\' || (c == '[' && m_rest.Front() == '[');
      if (is_pair)
        word += m_rest.TakeFront(1).View();
      else if (c == '[')
        ++m_depth;
    }
    return true;
  }

  // Quotes keep blanks in one word, but calls between them are still expanded later. A quote
  // behind a backslash doesn't end the text, and the backslash stays in it.
  void ReadQuoted(char quote) {
    for (char last = 0; !m_rest.empty();) {
      const char c = m_rest.TakeFront(1).Front();
      if (c == quote && last != '\\') return;
      m_words.back() += last = c;
    }
    FailEdit(EditCode::missing_quote, "Missing quotation mark in macro");
  }

  StringRef& m_rest;
  std::vector<std::string> m_words{1};
  int m_depth = 1;
};

}  // namespace

Macros::Macros() {
  int days = -1;
  // The order of the names matters: each takes the next number, from -1 for YESTERDAY to 1 for
  // TOMORROW.
  for (const char* name : {"YESTERDAY", "TODAY", "TOMORROW"})
    Add(name, 1, [days = days++](const Arguments& arguments) { return WriteDate(days, arguments); });
}

void Macros::Add(std::string name, size_t most_arguments, Write write) {
  // A name that is there already gets the new macro.
  m_macros[std::move(name)] = {most_arguments, std::move(write)};
}

std::string Macros::Expand(StringRef text, int depth) const {
  if (depth > kMostLevels) FailEdit(EditCode::limit_check, "Too many macros within each other");
  std::string result;
  while (!text.empty()) {
    result += text.TakeUntilChar('[').View();
    if (!text.ConsumePrefix("[")) break;
    if (text.ConsumePrefix("["))
      result += '[';
    else
      result += Call(CallReader(text).Read(), depth);
  }
  return result;
}

std::string Macros::Call(std::vector<std::string> words, int depth) const {
  // Taken out before the erase, so that the words left are the arguments alone.
  const std::string name = std::move(words[0]);
  words.erase(words.begin());
  // Done before the name is looked up: an error in an argument is reported ahead of an unknown
  // macro around it.
  for (std::string& argument : words) argument = Expand(argument, depth + 1);
  const auto macro = m_macros.find(name);
  if (macro == m_macros.end()) FailEdit(EditCode::unknown_macro, "Unknown macro encountered: %s", name.c_str());
  if (words.size() > macro->second.most_arguments)
    FailEdit(EditCode::too_many_arguments, "Too many arguments for macro '%s'", name.c_str());
  return macro->second.write(words);
}

}  // namespace qox::PDF::Editor

#include "editor/formats/Preferences.h"

#include <algorithm>

#include "base/text/UString.h"
#include "editor/EditError.h"
#include "editor/formats/CallerPath.h"
#include "io/streams/StdFile.h"

namespace qox::PDF::Editor {
namespace {

constexpr StringRef kMagic = "MIROK PREFS", kEnd = "[-- END --]", kBlank = " \t\r\n\v\f", kLineEnds = "\r\n";
constexpr int kMostLevels = 100;
constexpr uint32_t kLongestName = 60;

std::vector<unsigned char> ReadBytes(const std::string& path) {
  std::vector<unsigned char> bytes;
  if (!Filters::FileIntoBuffer(path.c_str(), bytes))
    FailEdit(EditCode::open_failed, "Cannot read prefs file '%s'", path.c_str());
  return bytes;
}

StringRef ToText(const std::vector<unsigned char>& bytes) { return {bytes.data(), bytes.size()}; }

// What follows a word on its line, wherever that is.
StringRef FindLine(StringRef text, StringRef word) {
  const uint32_t place = text.Find(word);
  if (place == StringRef::kNotFound) return {};
  StringRef line = text.SubView(static_cast<int32_t>(place + word.size()));
  return line.TakeUntilAnyOf("\r\n^");
}

// The place of the ";" that ends a value, or the end of the text
uint32_t FindValueEnd(StringRef text) {
  uint32_t i = 0;
  while (i < text.size() && text[i] != ';') i += text[i] == '\\' ? 2 : 1;
  return std::min(i, text.size());
}

class Unescaper {
public:
  explicit Unescaper(StringRef value) : m_source(value) {}

  std::string Run() {
    while (m_at < m_source.Body().size()) {
      const char16_t unit = m_source.Body()[m_at++];
      if (unit != '\\')
        m_result.Body() += unit;
      else if (m_at < m_source.Body().size())
        Escape(m_source.Body()[m_at++]);
    }
    return m_result.ConvertToUtf8();
  }

private:
  void Escape(char16_t unit) {
    if (IsDigit(unit)) {
      --m_at;
      m_result.Body() += static_cast<char16_t>(Number(3, 8) & 0xFF);
    } else if (unit == 'x') {
      m_result.Body() += static_cast<char16_t>(Number(4, 16));
    } else if (unit == '\r' || unit == '\n') {  // the value goes on in the next line
      while (m_at < m_source.Body().size() && (m_source.Body()[m_at] == '\r' || m_source.Body()[m_at] == '\n')) ++m_at;
    } else {
      m_result.Body() += unit == 'n' ? u'\n' : unit == 'r' ? u'\r' : unit == 't' ? u'\t' : unit;
    }
  }

  int Number(int most_digits, int base) {
    int number = 0;
    for (; most_digits > 0 && m_at < m_source.Body().size(); --most_digits, ++m_at) {
      const int digit = HexDigit(m_source.Body()[m_at]);
      if (digit < 0 || digit >= std::max(base, 10)) break;
      number = number * base + digit;
    }
    return number;
  }

  UString m_source, m_result;
  size_t m_at = 0;
};

}  // namespace

bool Preferences::IgnoresCase::operator()(std::string_view a, std::string_view b) const noexcept {
  return std::ranges::lexicographical_compare(
      a, b, {}, [](char c) { return ToLower(c); }, [](char c) { return ToLower(c); });
}

Preferences::Preferences(StringRef text, StringRef name) : Preferences(text, name, {}) {}

Preferences::Preferences(StringRef text, StringRef name, const std::string& path) {
  if (!text.StartsWith(kMagic) || text.Find("VERSION:") == StringRef::kNotFound ||
      text.Find("OWNER:") == StringRef::kNotFound)
    FailEdit(EditCode::unexpected_format, "'%s'", name.ToStdString().c_str());
  owner = FindLine(text, "OWNER:").ToStdString();
  StringRef number = FindLine(text, "VERSION:").TrimStart(kBlank);
  uint32_t value = 0;
  if (number.ConsumeUInt32(&value)) version = static_cast<int32_t>(value);
  if (!path.empty()) m_read.insert(path);
  Parse(text, path, 0);
}

Preferences Preferences::ReadFile(const std::string& path) { return {ToText(ReadBytes(path)), path, path}; }

const Preferences::Section& Preferences::GetSection(StringRef name) const {
  static const Section kNone;
  const auto found = sections.find(name.View());
  return found == sections.end() ? kNone : found->second;
}

const std::string* Preferences::Find(StringRef section, StringRef key) const {
  const Section& values = GetSection(section);
  const auto found = values.find(key.View());
  return found == values.end() ? nullptr : &found->second;
}

void Preferences::Parse(StringRef text, const std::string& path, int depth) {
  StringRef rest = text;
  rest.TakeUntilAnyOf(kLineEnds);  // the first line is no such one
  while (!rest.empty()) {
    rest = rest.TrimStart(kLineEnds);
    StringRef line = rest.TakeUntilAnyOf(kLineEnds);
    if (line.ConsumePrefix("#include")) Include(line, path, depth);
  }
  for (rest = text; !rest.empty(); rest = rest.TrimStart(kLineEnds)) {
    StringRef line = rest.TakeUntilAnyOf(kLineEnds);
    const bool is_end = line.StartsWith(kEnd);
    if (!line.ConsumePrefix("[") || is_end) continue;
    const uint32_t end = line.FindChar(']');
    if (end <= kLongestName) rest = ParseSection(line.SubView(0, end).ToStdString(), rest);
  }
}

void Preferences::Include(StringRef line, const std::string& path, int depth) {
  const std::string name = line.Trim(" \t").ToStdString();
  const std::string found = FindNamedFile(name, path);
  if (found.empty()) FailEdit(EditCode::open_failed, "Cannot open include file '%s'", name.c_str());
  if (depth == kMostLevels) FailEdit(EditCode::limit_check, "Too many files include each other: '%s'", name.c_str());
  if (m_read.insert(found).second) Parse(ToText(ReadBytes(found)), found, depth + 1);
}

StringRef Preferences::ParseSection(const std::string& name, StringRef rest) {
  Section& section = sections[name];
  for (;;) {
    rest = rest.TrimStart(kBlank);
    if (rest.ConsumePrefix(kEnd)) return rest;
    const uint32_t equals = rest.FindChar('=');
    if (equals == StringRef::kNotFound) FailEdit(EditCode::syntax, "Missing '=' in config");
    const StringRef key = rest.TakeFront(equals).TrimEnd(kBlank);
    rest.TakeFront(1);
    if (const auto old = section.find(key.View()); old != section.end()) section.erase(old);
    section.emplace(key.ToStdString(), Unescaper(rest.TakeFront(FindValueEnd(rest))).Run());
    rest.TakeUntilAnyOf(kLineEnds);
  }
}

}  // namespace qox::PDF::Editor

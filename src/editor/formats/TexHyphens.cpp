#include "editor/formats/TexHyphens.h"

#include <set>

#include "base/core/Ascii.h"
#include "base/text/Unicode.h"
#include "editor/EditError.h"
#include "io/streams/StdFile.h"

namespace qox::PDF::Editor {
namespace {

constexpr StringRef kBlank = " \t\r\v\f";
constexpr int kMostLevels = 100;

// Longer ones stand before those that they begin with.
constexpr std::pair<std::string_view, std::string_view> kNotations[] = {
    {"\\`a", "à"},  {"\\^a", "â"},  {"\\c{c}", "ç"}, {"\\`e", "è"},   {"\\'e", "é"}, {"\\^e", "ê"}, {"\\\"e", "ë"},
    {"\\^i", "î"},  {"\\\"i", "ï"}, {"\\^o", "ô"},   {"\\oeOT", "œ"}, {"\\oe", "œ"}, {"\\`u", "ù"}, {"\\^u", "û"},
    {"\\\"u", "ü"}, {"\\\"y", "ÿ"}, {"\"a", "ä"},    {"\"o", "ö"},    {"\"u", "ü"},  {"\\n{", ""},  {"}", ""},
};

std::string ReadPattern(StringRef word) {
  std::string pattern;
  while (!word.empty()) {
    const auto* notation =
        std::ranges::find_if(kNotations, [&](const auto& row) { return word.StartsWith(row.first); });
    if (notation != std::end(kNotations)) {
      word.ConsumePrefix(notation->first);
      pattern += notation->second;
    } else if (uint32_t letter = 0; word.StartsWith("^^") && word.SubView(2, 2).ParseHexUInt32(&letter)) {
      word.TakeFront(4);
      pattern += Uni::FromUTF32(&letter, 1, false);
    } else {
      pattern += word.TakeFront(1).Front();
    }
  }
  return pattern;
}

// "uni-ver-sity" becomes ".u8n8i9v8e8r9s8i8t8y.", which no pattern can outdo.
std::string ReadException(StringRef word) {
  std::string pattern = ".";
  char number = 0;  // in front of the next letter
  for (const char c : word) {
    if (c == '-') {
      number = '9';
      continue;
    }
    const bool is_rest = (static_cast<unsigned char>(c) & 0xC0) == 0x80;  // of a letter in UTF-8
    if (number && !is_rest) pattern += number;
    pattern += c;
    number = '8';
  }
  return pattern + '.';
}

class TexReader {
public:
  std::string patterns = "UTF-8\n";

  void Read(const std::string& path, int depth) {
    if (!m_read.insert(path).second) return;
    std::vector<unsigned char> bytes;
    if (depth > kMostLevels || !Filters::FileIntoBuffer(path.c_str(), bytes))
      FailEdit(EditCode::open_failed, "Hyphenation dictionary '%s'", path.c_str());
    for (StringRef rest(bytes.data(), bytes.size()); !rest.empty(); rest.ConsumePrefix("\n")) {
      StringRef line = rest.TakeUntilChar('\n');
      line = line.TakeUntilChar('%');
      if (m_section == Section::none) line = Begin(line, path, depth);
      if (m_section != Section::none) AddWords(line);
    }
    m_section = Section::none;
  }

private:
  enum class Section { none, patterns, exceptions };

  StringRef Begin(StringRef line, const std::string& path, int depth) {
    if (const auto [before, name] = line.After("\\input"); before.size() < line.size()) {
      const std::string file = name.NextToken(kBlank).first.ToStdString();
      if (file.empty()) FailEdit(EditCode::unexpected_format, "/input - parse error");
      Read(path.substr(0, path.rfind('/') + 1) + file + ".tex", depth + 1);
      return {};
    }
    for (const auto& [word, section] :
         {std::pair{StringRef("\\patterns{"), Section::patterns}, {"\\hyphenation{", Section::exceptions}}) {
      const uint32_t place = line.Find(word);
      if (place == StringRef::kNotFound) continue;
      m_section = section;
      return line.SubView(static_cast<int32_t>(place + word.size()));
    }
    return {};
  }

  void AddWords(StringRef line) {
    const Section section = m_section;
    if (!line.Contains('{') && line.Contains('}')) {
      line = line.TakeUntilChar('}');
      m_section = Section::none;
    }
    for (StringRef word; !line.TrimStart(kBlank).empty();) {
      std::tie(word, line) = line.NextToken(kBlank);
      patterns += (section == Section::patterns ? ReadPattern(word) : ReadException(word)) + '\n';
    }
  }

  Section m_section = Section::none;
  std::set<std::string> m_read;  // files may name each other
};

}  // namespace

std::string ReadTexHyphens(const std::string& path) {
  TexReader reader;
  reader.Read(path, 0);
  return std::move(reader.patterns);
}

}  // namespace qox::PDF::Editor

/*
 * Finds the hyphens of a word by matching patterns at each of its positions. The constructor reads
 * a pattern file, whose first line names the encoding of the rest, and sorts the patterns by their
 * letters, which the search in FindHyphens depends on. Find hands out one shared hyphenator for a
 * language name and keeps it until the program ends, so callers hold a plain pointer.
 */
#include "layout/hyphen/Hyphenator.h"

#include <unicode/ucnv.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <memory>
#include <mutex>

#include "base/core/BuiltinData.h"
#include "base/text/Unicode.h"

namespace qox::Layout {
namespace {

constexpr const char* kFolder = "/usr/share/hyphen/hyph_";  // of the installed pattern files
constexpr size_t kLongestWord = 253;

std::u16string ToUTF16(StringRef text, std::string encoding) {
  // What remains of a name like "microsoft-cp1251" is "cp1251", which ICU knows.
  if (encoding.starts_with("microsoft-")) encoding.erase(0, encoding.find('-') + 1);
  UErrorCode error = U_ZERO_ERROR;
  UConverter* converter = ucnv_open(encoding.c_str(), &error);
  if (U_FAILURE(error)) return {};
  std::u16string result(text.size(), u'\0');  // no encoding of these files has shorter characters than this one
  const int32_t length = ucnv_toUChars(converter, result.data(), static_cast<int32_t>(result.size()), text.data(),
                                       static_cast<int32_t>(text.size()), &error);
  ucnv_close(converter);
  // A result that fills the buffer exactly is only a warning in ICU, which U_FAILURE doesn't count
  // as an error.
  result.resize(U_FAILURE(error) ? 0 : static_cast<size_t>(length));
  return result;
}

template <class Char>
std::basic_string_view<Char> TakeLine(std::basic_string_view<Char>& text) {
  // The last line may lack its line end: find then returns npos, and both limits keep the cut
  // within the text.
  const size_t end = std::min(text.find(Char{'\n'}), text.size());
  std::basic_string_view<Char> line = text.substr(0, end);
  text.remove_prefix(std::min(end + 1, text.size()));
  if (line.ends_with(Char{'\r'})) line.remove_suffix(1);
  return line;
}

constexpr bool IsDigit(char16_t c) { return c >= '0' && c <= '9'; }

// The least number of letters, when the line states it under this name.
void ReadLeast(std::u16string_view line, std::u16string_view name, size_t& least) {
  if (!line.starts_with(name) || !IsDigit(line.back())) return;
  // Never 0, because FindHyphens begins with i at this number and writes to i - 1.
  least = std::max<size_t>(line.back() - u'0', 1);
}

std::string ReadFile(const std::string& path) {
  // A file that can't be opened reads as empty, which Load takes as missing.
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

// Names of languages come from documents: only letters and digits reach the path.
std::string GetFileName(StringRef language, size_t parts) {
  std::string name;
  for (const char c : language.View()) {
    // Stops at the separator with the number `parts`: "de-Latn-AT" gives "de_Latn" for 2 and "de"
    // for 1.
    if ((c == '-' || c == '_') && --parts == 0) break;
    const bool is_plain = IsDigit(c) || ((c | 0x20) >= 'a' && (c | 0x20) <= 'z');
    name += is_plain ? c : '_';
  }
  return kFolder + name + ".dic";
}

std::unique_ptr<const Hyphenator> Load(StringRef language) {
  for (const size_t parts : {2, 1})
    if (const std::string file = ReadFile(GetFileName(language, parts)); !file.empty())
      return std::make_unique<Hyphenator>(file);
  return nullptr;
}

bool IsEnglish(StringRef language) {
  // The third character matters: "en_GB" is English, "enm" is another language.
  return language.size() >= 2 && (language[0] | 0x20) == 'e' && (language[1] | 0x20) == 'n' &&
         (language.size() == 2 || language[2] == '-' || language[2] == '_');
}

}  // namespace

const Hyphenator* Hyphenator::Find(StringRef language) {
  if (language.empty()) return nullptr;
  if (IsEnglish(language)) {
    static const Hyphenator english(BuiltinHyphens());
    return &english;
  }
  constexpr size_t kMostLanguages = 256, kLongestName = 32;  // documents may claim any
  static std::mutex mutex;
  static std::map<std::string, std::unique_ptr<const Hyphenator>, std::less<>> known;
  const std::scoped_lock lock(mutex);
  const auto found = known.find(language.View());
  if (found != known.end()) return found->second.get();
  if (known.size() == kMostLanguages || language.size() > kLongestName) return nullptr;
  // Languages without a file are kept as null, so the disk isn't searched again for them. Nothing
  // is ever removed from the map, which keeps the returned pointers valid. The lock is held while
  // loading, so no two threads load the same name.
  return known.emplace(language.View(), Load(language)).first->second.get();
}

Hyphenator::Hyphenator(StringRef pattern_file) {
  std::string_view bytes = pattern_file.View();
  const std::string encoding(TakeLine(bytes));
  const std::u16string text = ToUTF16(bytes, encoding);
  for (std::u16string_view rest = text; !rest.empty();) {
    const std::u16string_view line = TakeLine(rest);
    if (line.empty() || line[0] == '%' || line[0] == '#') continue;
    ReadLeast(line, u"LEFTHYPHENMIN", m_least_before);
    ReadLeast(line, u"RIGHTHYPHENMIN", m_least_behind);
    // Settings such as NEXTLEVEL begin with a capital letter and are no patterns.
    const bool is_command = line[0] >= 'A' && line[0] <= 'Z';
    const bool changes_letters = line.find(u'/') != line.npos;  // as "eszett" does, which lines can't
    if (!is_command && !changes_letters) m_patterns.push_back(ReadPattern(line));
  }
  std::ranges::sort(m_patterns, {}, &Pattern::letters);
}

Hyphenator::Pattern Hyphenator::ReadPattern(std::u16string_view line) {
  // Numbers are always one more than letters: each letter appends a 0, which a digit behind it
  // replaces. So ".ab3ol" becomes ".abol" with 0 0 0 3 0 0, the 3 in front of the "o".
  Pattern pattern{{}, {0}};
  for (const char16_t c : line) {
    if (IsDigit(c)) {
      pattern.numbers.back() = static_cast<char>(c - u'0');
    } else {
      pattern.letters += c;
      pattern.numbers += '\0';
    }
  }
  return pattern;
}

std::vector<bool> Hyphenator::FindHyphens(std::u16string_view word) const {
  std::vector<bool> hyphens(word.size());
  if (word.size() > kLongestWord || word.size() < m_least_before + m_least_behind) return hyphens;
  std::u16string letters = u".";
  // One unit stays one unit, so that places in `letters` match those in the word, shifted by the
  // dot.
  for (const char16_t letter : word) letters += static_cast<char16_t>(Uni::LowerCase(letter));
  letters += u'.';

  std::vector<char> numbers(letters.size() + 1);
  for (size_t begin = 0; begin < letters.size(); ++begin) {
    auto first = m_patterns.begin(), end = m_patterns.end();  // those that agree with the letters seen so far
    for (size_t length = 1; begin + length <= letters.size(); ++length) {
      // Patterns that have ended get -1 and so come before all that go on. As those in the range
      // share their first letters, they are sorted by this one, as equal_range needs.
      const auto get_last = [=](const Pattern& pattern) {
        return pattern.letters.size() < length ? -1 : int32_t{pattern.letters[length - 1]};
      };
      const auto same = std::ranges::equal_range(first, end, int32_t{letters[begin + length - 1]}, {}, get_last);
      first = same.begin();
      end = same.end();
      if (first == end) break;
      // Patterns of just this length stand at the front of the range.
      for (auto match = first; match != end && match->letters.size() == length; ++match)
        for (size_t i = 0; i <= length; ++i) numbers[begin + i] = std::max(numbers[begin + i], match->numbers[i]);
    }
  }
  // The number behind a letter stands in front of the next one, and the dot is the first.
  for (size_t i = m_least_before; i + m_least_behind <= word.size(); ++i) hyphens[i - 1] = numbers[i + 1] & 1;
  return hyphens;
}

}  // namespace qox::Layout

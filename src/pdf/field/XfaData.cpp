#include "pdf/field/XfaData.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "io/packages/XMLParser.h"

namespace qox::PDF {

namespace {

constexpr std::string_view kData = "http://www.xfa.org/schema/xfa-data/1.0/@data";

using Levels = std::vector<std::string>;

Levels SplitLevels(const std::string& path) {
  Levels levels;
  for (const StringRef level : StringRef(path).Split('.'))
    if (!level.empty()) levels.push_back(level.ToStdString());
  return levels;
}

std::string WithoutNumber(const std::string& level) { return level.substr(0, level.find('[')); }

bool IsBlank(const std::string& text) { return text.find_first_not_of(" \t\r\n") == std::string::npos; }

// The levels of the element between its first and its last one, among those of the field
bool HasMiddle(const Levels& field, const Levels& element) {
  auto from = field.begin() + 1;
  for (size_t i = 1; i + 1 < element.size(); ++i) {
    from = std::find(from, field.end() - 1, element[i]);
    if (from++ == field.end() - 1) return false;
  }
  return true;
}

// Fields of one name may lie on levels that hold no data: then each is counted as the first of its own level, but the
// elements are counted together.
std::string WithNumber(const std::string& level, size_t number) {
  const std::string name = WithoutNumber(level), own = level.substr(name.size());
  const std::string counted = "[" + std::to_string(number) + "]";
  const bool is_own = own.size() != counted.size() ? own.size() > counted.size() : own > counted;
  return name + (is_own ? own : counted);
}

class Reader final : public XML::XMLParser {
public:
  Reader(Filters::FilterReader& packet, const XFAFieldMatcher& fields) : XMLParser(packet, false), m_fields(fields) {}

  std::map<std::string, std::string> texts;

private:
  struct Element {
    std::string path, text{};
    bool has_elements = false;
  };

  void OnStartElement(const char* name, const char**) override {
    if (m_open.empty()) {
      if (name == kData) m_open.emplace_back();
      return;
    }
    m_open.back().has_elements = true;
    const std::string path = PathOf(std::string_view(name));
    m_open.push_back({path + "[" + std::to_string(m_counts[path]++) + "]"});
  }
  void OnCharacterData(const char* text, int length) override {
    if (!m_open.empty()) m_open.back().text.append(text, length);
  }
  void OnEndElement(const char*) override {
    if (m_open.empty()) return;
    const Element element = std::move(m_open.back());
    m_open.pop_back();
    if (!m_open.empty() && !(element.has_elements && IsBlank(element.text))) Assign(element);
  }

  // Without its number yet
  std::string PathOf(std::string_view name) const {
    std::string path = m_open.back().path;
    if (!path.empty()) path += '.';
    for (const char c : name.substr(name.find('@') + 1)) path.append(c == '.' ? "\\" : "") += c;
    return path;
  }

  // Of several elements for one field, the deepest counts, and the first of these.
  void Assign(const Element& element) {
    const std::string* field = m_fields.Lookup(element.path);
    if (!field) return;
    std::string& source = m_sources[*field];
    if (source.size() >= element.path.size()) return;
    source = element.path;
    if (element.text.empty())
      texts.erase(*field);
    else
      texts[*field] = element.text;
  }

  const XFAFieldMatcher& m_fields;
  std::vector<Element> m_open;  // from the data element on
  std::unordered_map<std::string, uint32_t> m_counts;
  std::unordered_map<std::string, std::string> m_sources;  // the path that gave a field its text
};

}  // namespace

void XFAFieldMatcher::Add(const std::string& name) {
  Levels levels = SplitLevels(name);
  if (levels.size() < 2 || !m_known.insert(name).second) return;
  const std::string last = WithoutNumber(levels.back());
  m_candidates[last].push_back({name, std::move(levels)});
}

const std::string* XFAFieldMatcher::Lookup(const std::string& path) const {
  const Levels element = SplitLevels(path);
  if (element.size() < 2) return nullptr;
  const auto candidates = m_candidates.find(WithoutNumber(element.back()));
  if (candidates == m_candidates.end()) return nullptr;
  size_t others = 0;
  for (const Candidate& field : candidates->second) {
    const bool fits = field.levels.size() >= element.size() && field.levels[0] == element[0];
    if (!fits || !HasMiddle(field.levels, element)) continue;
    if (WithNumber(field.levels.back(), others++) == element.back()) return &field.name;
  }
  return nullptr;
}

std::map<std::string, std::string> ReadXfaData(Filters::FilterReader& packet, const XFAFieldMatcher& fields) {
  Reader reader(packet, fields);
  try {
    reader.ParseAll();
  } catch (const Common::Exception&) {
  }
  return std::move(reader.texts);
}

}  // namespace qox::PDF

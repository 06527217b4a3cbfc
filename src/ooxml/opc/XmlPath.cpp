#include "ooxml/opc/XmlPath.h"

#include <vector>

#include "base/core/Exception.h"
#include "io/packages/XMLParser.h"
#include "ooxml/opc/OfficePackage.h"

namespace qox::opc {

namespace {

struct Step {
  StringRef name;
  StringRef attribute, value;  // empty: the number counts
  uint32_t number = 1;
};

// A prefix ends at ":", the URI of a namespace at "@".
StringRef GetLocalName(StringRef name, char separator) {
  StringRef rest = name;
  while (rest.Contains(separator)) {
    rest.TakeUntilChar(separator);
    rest.TakeFront(1);
  }
  return rest;
}

std::vector<Step> ReadSteps(StringRef path) {
  std::vector<Step> steps;
  for (const StringRef text : path.Trim("/").Split('/')) {
    auto [name, condition] = text.SplitAtChar('[');
    Step step{GetLocalName(name.Trim(" "), ':'), {}, {}, 1};
    condition = condition.TakeUntilChar(']').Trim(" ");
    if (condition.ConsumePrefix("@")) {
      const auto [attribute, value] = condition.SplitAtChar('=');
      step.attribute = GetLocalName(attribute.Trim(" "), ':');
      step.value = value.Trim(" \t\n\"'");
    } else if (!condition.ParseUInt32(&step.number)) {
      step.number = 1;
    }
    steps.push_back(step);
  }
  return steps;
}

class PathReader final : public XML::XMLParser {
public:
  PathReader(Filters::FilterReader& source, StringRef path)
      : XMLParser(source, false), m_steps(ReadSteps(path)), m_counts(m_steps.size() + 1) {}

  std::optional<std::string> text;
  uint32_t CountLast() const { return m_counts[m_steps.size() - 1]; }

private:
  // The steps that are found are always the outermost of the open elements.
  void OnStartElement(const char* name, const char** attributes) override {
    const bool is_next = m_open++ == m_found && m_found < m_steps.size() && !m_is_done;
    if (!is_next || !Matches(m_steps[m_found], GetLocalName(name, '@'), attributes)) return;
    m_counts[++m_found] = 0;
    if (m_found == m_steps.size()) text.emplace();
  }
  void OnEndElement(const char*) override {
    if (--m_open >= m_found) return;
    m_is_done = m_is_done || m_found == m_steps.size();
    --m_found;
  }
  void OnCharacterData(const char* characters, int length) override {
    if (m_found == m_steps.size() && !m_is_done) text->append(characters, length);
  }

  bool Matches(const Step& step, StringRef name, const char** attributes) {
    if (name != step.name) return false;
    if (step.attribute.empty()) return ++m_counts[m_found] == step.number;
    for (; *attributes; attributes += 2)
      if (GetLocalName(attributes[0], '@') == step.attribute)
        return StringRef(attributes[1]).EqualsIgnoreCase(step.value);
    return false;
  }

  const std::vector<Step> m_steps;
  std::vector<uint32_t> m_counts;  // elements with the name of the next step, by the steps found before it
  size_t m_found = 0, m_open = 0;
  bool m_is_done = false;
};

}  // namespace

std::optional<std::string> FindXmlText(const Part& part, StringRef path) {
  const auto stream = part.Open();
  if (!stream || path.Trim("/").empty()) return {};
  try {
    Filters::FilterReader reader(*stream);
    PathReader parser(reader, path);
    parser.ParseAll();
    return std::move(parser.text);
  } catch (const Common::Exception&) {
    return {};
  }
}

uint32_t CountXmlElements(const Part& part, StringRef path) {
  if (path.Trim(" ").EndsWith("]")) return FindXmlText(part, path) ? 1 : 0;
  const auto stream = part.Open();
  if (!stream || path.Trim("/").empty()) return 0;
  try {
    Filters::FilterReader reader(*stream);
    const std::string to_the_end = path.ToStdString() + '[' + std::to_string(UINT32_MAX) + ']';
    PathReader parser(reader, to_the_end);
    parser.ParseAll();
    return parser.CountLast();
  } catch (const Common::Exception&) {
    return 0;
  }
}

}  // namespace qox::opc

/*
 * Finds the core properties part through the package's relationships and parses it into a plain
 * struct. The parser gathers text between tags and files it under a property when an element ends.
 */
#include "io/opc/CoreProperties.h"

#include "base/core/Exception.h"
#include "io/opc/OfficePackage.h"
#include "io/packages/XMLParser.h"

namespace qox::opc {

namespace {

// Element names arrive as namespace, "@" and local name, so cutting this prefix from a title
// element's name leaves "title".
constexpr StringRef kDublinCore = "http://purl.org/dc/elements/1.1/@";
constexpr StringRef kTerms = "http://purl.org/dc/terms/@";
constexpr StringRef kCore = "http://schemas.openxmlformats.org/package/2006/metadata/core-properties@";

class PropertyReader final : public XML::XMLParser {
public:
  explicit PropertyReader(Filters::FilterReader& source) : XMLParser(source, false) {}
  CoreProperties properties;

private:
  void OnStartElement(const char*, const char**) override { m_text.clear(); }
  // The text of one element may come in several calls.
  void OnCharacterData(const char* text, int length) override { m_text.append(text, length); }

  // Keywords stand as text, one element each, or both.
  void OnEndElement(const char* element) override {
    StringRef name = element;
    if (name.ConsumePrefix(kDublinCore)) {
      if (name == "title") properties.title = m_text;
      if (name == "creator") properties.author = m_text;
      if (name == "subject") properties.subject = m_text;
    } else if (name.ConsumePrefix(kTerms)) {
      if (name == "created") properties.created = m_text;
      if (name == "modified") properties.modified = m_text;
    } else if (name.ConsumePrefix(kCore) && (name == "keywords" || name == "value")) {
      // For two "value" elements inside "keywords", each value is added as it ends. The white
      // space left when "keywords" itself ends is not.
      if (StringRef(m_text).TrimStart(" \t\r\n").size()) properties.keywords.push_back(m_text);
    }
    m_text.clear();
  }

  std::string m_text;
};

}  // namespace

CoreProperties ReadCoreProperties(const Package& package) {
  const Part* part = package.Related("/metadata/core-properties");
  const auto stream = part ? part->Open() : nullptr;
  if (!stream) return {};
  try {
    Filters::FilterReader reader(*stream);
    PropertyReader parser(reader);
    parser.ParseAll();
    return std::move(parser.properties);
  } catch (const Common::Exception&) {
    // Properties read before the error are dropped, too.
    return {};
  }
}

}  // namespace qox::opc

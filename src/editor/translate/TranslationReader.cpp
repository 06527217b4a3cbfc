#include "editor/translate/TranslationReader.h"

#include <algorithm>

#include "base/core/Ascii.h"
#include "editor/EditError.h"
#include "editor/translate/TranslationWriter.h"

namespace qox::PDF::Editor {
namespace {

// One blank stands between them.
std::vector<MarkedRun> ReadRuns(pugi::xml_node text) {
  std::vector<MarkedRun> runs;
  for (MarkedParagraph& paragraph : ReadMarkedText(text)) {
    if (!runs.empty() && !paragraph.runs.empty()) runs.back().text += U' ';
    std::ranges::move(paragraph.runs, std::back_inserter(runs));
  }
  return runs;
}

bool IsSame(const std::vector<MarkedRun>& a, const std::vector<MarkedRun>& b) {
  return std::ranges::equal(a, b, [](const MarkedRun& x, const MarkedRun& y) {
    return x.text == y.text && x.style->original == y.style->original;
  });
}

// "p3-300012", or without the page; the number is that of the paragraph in the document. Another one than that which
// the document would give tells nothing.
void ReadPlace(std::string_view id, TranslationUnit& unit) {
  if (id.starts_with('p')) id.remove_prefix(1);
  const size_t middle = id.find('-');
  uint32_t page = 0, number = 0;
  if (middle != id.npos && !StringRef(id.substr(0, middle)).ParseUInt32(&page)) return;
  if (!StringRef(middle == id.npos ? id : id.substr(middle + 1)).ParseUInt32(&number)) return;
  unit.page = middle == id.npos ? number / kMostParagraphs : page;
  unit.paragraph = number % kMostParagraphs;
}

TranslationUnit ReadUnit(const char* id, pugi::xml_node node) {
  TranslationUnit unit;
  ReadPlace(id, unit);
  const pugi::xml_node source = node.child("source"), target = node.child("target");
  unit.has_source = source;
  if (source) unit.source = ReadRuns(source);
  if (target) unit.target = ReadRuns(target);
  unit.is_translated = !unit.target.empty() && !IsSame(unit.source, unit.target);
  return unit;
}

std::vector<TranslationUnit> ReadXliff(pugi::xml_node root) {
  const pugi::xml_node file = root.child("file");
  if (!file) FailEdit(EditCode::missing_key, "<file> in XLIFF");
  std::vector<TranslationUnit> units;
  if (*root.attribute("version").value() == '2') {
    for (const pugi::xml_node unit : file.children("unit"))
      for (const pugi::xml_node segment : unit.children("segment"))
        units.push_back(ReadUnit((segment.attribute("id") ? segment : unit).attribute("id").value(), segment));
    return units;
  }
  const pugi::xml_node body = file.child("body");
  if (!body) FailEdit(EditCode::missing_key, "<body> in XLIFF");
  for (const pugi::xml_node unit : body.children("trans-unit"))
    units.push_back(ReadUnit(unit.attribute("id").value(), unit));
  return units;
}

// Paragraphs and list items, which may be in lists
std::vector<TranslationUnit> ReadStories(pugi::xml_node root) {
  std::vector<TranslationUnit> units;
  const auto stories = root.children("STORY");
  std::vector<pugi::xml_node> groups(stories.begin(), stories.end());
  for (size_t i = 0; i < groups.size(); ++i)
    for (const pugi::xml_node node : groups[i].children()) {
      const std::string name = ToLower(std::string(node.name()));
      if (name == "ul") groups.push_back(node);
      const pugi::xml_attribute id = node.attribute("id") ? node.attribute("id") : node.attribute("ID");
      if ((name != "p" && name != "li") || !id) continue;
      TranslationUnit unit;
      ReadPlace(id.value(), unit);
      unit.target = ReadRuns(node);
      unit.is_translated = !unit.target.empty();
      units.push_back(std::move(unit));
    }
  return units;
}

}  // namespace

std::vector<TranslationUnit> ReadTranslation(StringRef file) {
  pugi::xml_document xml;
  constexpr unsigned kParsing = pugi::parse_cdata | pugi::parse_escapes | pugi::parse_eol | pugi::parse_ws_pcdata;
  const pugi::xml_parse_result result = xml.load_buffer(file.data(), file.size(), kParsing);
  if (!result) FailEdit(EditCode::syntax, "XML Parse Error: %s", result.description());
  const pugi::xml_node root = xml.document_element();
  return StringRef(root.name()) == "xliff" ? ReadXliff(root) : ReadStories(root);
}

}  // namespace qox::PDF::Editor

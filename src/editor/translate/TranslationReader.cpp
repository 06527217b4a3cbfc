/*
 * Turns the XML of a translated file into a flat list of units, each with the target text of one
 * paragraph, its source where the file gives one, and the numbers that may tell its place. The
 * root element chooses the path: xliff goes through ReadXliff, any other root is searched for
 * stories. Both paths share ReadRuns for the text and ReadPlace for the ids.
 */
#include "editor/translate/TranslationReader.h"

#include <algorithm>

#include "base/core/Ascii.h"
#include "editor/EditError.h"
#include "editor/translate/ParagraphId.h"

namespace qox::PDF::Editor {
namespace {

// One blank stands between them.
std::vector<MarkedRun> ReadRuns(pugi::xml_node text) {
  std::vector<MarkedRun> runs;
  for (MarkedParagraph& paragraph : ReadMarkedText(text)) {
    // The blank goes to the end of the run before it, so "One" and "Two" give "One " and "Two"; a
    // paragraph without runs adds none.
    if (!runs.empty() && !paragraph.runs.empty()) runs.back().text += U' ';
    std::ranges::move(paragraph.runs, std::back_inserter(runs));
  }
  return runs;
}

bool IsSame(const std::vector<MarkedRun>& a, const std::vector<MarkedRun>& b) {
  // Only the text and the style numbers count, run by run; runs that differ in another attribute
  // alone are still the same.
  return std::ranges::equal(a, b, [](const MarkedRun& x, const MarkedRun& y) {
    return x.text == y.text && x.style->original == y.style->original;
  });
}

// A number that the document wouldn't give tells nothing.
void ReadPlace(const char* id, TranslationUnit& unit) {
  const std::optional<ParagraphPlace> place = ReadParagraphId(id);
  if (!place) return;
  unit.page = place->page;
  unit.paragraph = place->paragraph;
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
  // The first character decides: "2.0" comes here, while a missing version reads as an empty
  // string and goes on to <body>. A segment without an id takes that of its unit.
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
  // Nested lists are appended while the loop runs, which would invalidate iterators of the vector,
  // hence the index. Their items come after the direct children of all stories.
  for (size_t i = 0; i < groups.size(); ++i)
    for (const pugi::xml_node node : groups[i].children()) {
      const std::string name = ToLower(std::string(node.name()));
      if (name == "ul") groups.push_back(node);
      const pugi::xml_attribute id = node.attribute("id") ? node.attribute("id") : node.attribute("ID");
      if ((name != "p" && name != "li") || !id) continue;
      TranslationUnit unit;
      ReadPlace(id.value(), unit);
      unit.target = ReadRuns(node);
      // There is no source to compare with, so any text counts as a translation.
      unit.is_translated = !unit.target.empty();
      units.push_back(std::move(unit));
    }
  return units;
}

}  // namespace

std::vector<TranslationUnit> ReadTranslation(StringRef file) {
  pugi::xml_document xml;
  // parse_ws_pcdata keeps text that is only blanks, such as the one between two styled words,
  // which would otherwise run together.
  constexpr unsigned kParsing = pugi::parse_cdata | pugi::parse_escapes | pugi::parse_eol | pugi::parse_ws_pcdata;
  const pugi::xml_parse_result result = xml.load_buffer(file.data(), file.size(), kParsing);
  if (!result) FailEdit(EditCode::syntax, "XML Parse Error: %s", result.description());
  const pugi::xml_node root = xml.document_element();
  return StringRef(root.name()) == "xliff" ? ReadXliff(root) : ReadStories(root);
}

}  // namespace qox::PDF::Editor

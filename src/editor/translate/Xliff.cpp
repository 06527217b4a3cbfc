/*
 * Turns paragraphs into XLIFF text and reads their translations back. The ids join both
 * directions: WriteXliff puts page, paragraph and style into them, and ReadXliff takes these out
 * again through AddUnit and ReadRuns, so the format of the ids has to change on both sides at
 * once. A translation whose id doesn't parse gets page 0, which leaves its source text to find the
 * place.
 */
#include "editor/translate/Xliff.h"

#include <pugixml.hpp>

#include <algorithm>

#include "base/core/StringConcat.h"
#include "base/text/Unicode.h"
#include "base/text/XmlEscape.h"
#include "editor/EditError.h"

namespace qox::PDF::Editor {
namespace {

std::string ToXML(const std::u32string& text) {
  const std::vector<uint32_t> units(text.begin(), text.end());
  return XMLEscape(ToXMLSafeUtf8(UString(Uni::FromUTF32(units.data(), units.size(), false)).View()));
}

// Text of style 0 stands bare. Other runs get an element whose id ends in the style: paragraph 12
// with style 1 gives "12-1", of which ReadRuns uses what follows the last '-'.
std::string WriteRuns(const TranslationUnit& unit, bool is_version2) {
  std::string xml;
  for (const TextRun& run : unit.source) {
    if (run.style == 0) {
      xml += ToXML(run.text);
      continue;
    }
    const char* const format = is_version2 ? "<pc id=\"%u-%u\" type=\"fmt\">" : "<g id=\"%u-%u\" ctype=\"x-cstyle\">";
    xml += StringPrintf(format, unit.paragraph, run.style) + ToXML(run.text) + (is_version2 ? "</pc>" : "</g>");
  }
  return xml;
}

// Text with the styles around it. White space is one blank, or a tab when it begins with one; files may have millions
// of elements in each other.
std::vector<TextRun> ReadRuns(pugi::xml_node parent) {
  std::vector<TextRun> runs;
  bool has_blank = true;  // none at the beginning
  const auto add = [&](const char* text, uint32_t style) {
    for (const uint32_t unit : UString(text).ConvertToUtf32()) {
      const bool is_blank = unit <= ' ' || unit == 0xA0;
      // has_blank outlives the run, so blanks are joined across styles, too: "a " and then a
      // styled " b" give "a " and "b". A blank dropped here begins no run; one at the very end of
      // the text stays.
      if (is_blank && has_blank) continue;
      has_blank = is_blank;
      if (runs.empty() || runs.back().style != style) runs.push_back({style, {}});
      runs.back().text += is_blank && unit != '\t' ? U' ' : static_cast<char32_t>(unit);
    }
  };
  // One entry for each open element, with the parent's 0 at the bottom. The stack and the loop
  // replace recursion, so that deep nesting can't use up the call stack.
  std::vector<uint32_t> styles{0};
  for (pugi::xml_node node = parent.first_child(); node;) {
    if (node.type() == pugi::node_pcdata || node.type() == pugi::node_cdata) add(node.value(), styles.back());
    if (node.first_child()) {
      const std::string_view id = node.attribute("id").value();
      uint32_t style = styles.back();
      // An element whose id has no '-' keeps the style around it.
      if (const size_t middle = id.rfind('-'); middle != id.npos) StringRef(id.substr(middle + 1)).ParseUInt32(&style);
      styles.push_back(style);
      node = node.first_child();
      continue;
    }
    // Climbs to the nearest element with a sibling and drops one style for each that it leaves.
    // Arriving at the parent ends the text, as the parent's own siblings aren't part of it.
    while (node && !node.next_sibling()) {
      node = node.parent();
      styles.pop_back();
      if (node == parent) return runs;
    }
    node = node.next_sibling();
  }
  // Reached just when the parent is absent or has no children; the result is then empty.
  return runs;
}

bool IsSame(const std::vector<TextRun>& a, const std::vector<TextRun>& b) {
  return std::ranges::equal(a, b,
                            [](const TextRun& x, const TextRun& y) { return x.style == y.style && x.text == y.text; });
}

void AddUnit(std::string_view id, pugi::xml_node node, std::vector<TranslationUnit>& units) {
  TranslationUnit unit;
  const size_t middle = id.find('-');
  // "p3-12" gives page 3 and paragraph 12; the first letter is skipped whatever it is. On failure
  // both become 0, since the page may have been parsed before the paragraph fails.
  if (middle == id.npos || id.size() < 2 || !StringRef(id.substr(1, middle - 1)).ParseUInt32(&unit.page) ||
      !StringRef(id.substr(middle + 1)).ParseUInt32(&unit.paragraph))
    unit.page = unit.paragraph = 0;  // its text tells its place
  unit.source = ReadRuns(node.child("source"));
  unit.target = ReadRuns(node.child("target"));
  // An empty target, as WriteXliff leaves it for 1.2, drops out here. A target with the same text
  // but other styles counts as a translation.
  if (!unit.target.empty() && !IsSame(unit.source, unit.target)) units.push_back(std::move(unit));
}

}  // namespace

std::string WriteXliff(const std::vector<TranslationUnit>& units, const XliffSettings& settings) {
  const std::string language = XMLEscapeAttribute(settings.language), document = XMLEscapeAttribute(settings.document);
  std::string xml = "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n";
  if (settings.is_version2)
    xml += "<xliff xmlns=\"urn:oasis:names:tc:xliff:document:2.0\" version=\"2.0\" srcLang=\"" + language +
           "\">\n<file id=\"f-1\" original=\"" + document + "\">\n";
  else
    xml += "<xliff xmlns=\"urn:oasis:names:tc:xliff:document:1.2\" version=\"1.2\">\n<file original=\"" + document +
           "\" source-language=\"" + language +
           "\" datatype=\"x-pdf\" product-name=\"UlvexXLIFF\">\n<header>\n<tool tool-id=\"UlvexXLIFF\" "
           "tool-name=\"UlvexXLIFF\" tool-company=\"Brisel\"/>\n</header>\n<body>\n";
  for (const TranslationUnit& unit : units) {
    const std::string id = StringPrintf("p%u-%u", unit.page, unit.paragraph),
                      text = WriteRuns(unit, settings.is_version2);
    if (settings.is_version2)
      xml +=
          "<unit id=\"" + id + "\">\n<segment id=\"" + id + "\">\n<source>" + text + "</source>\n</segment>\n</unit>\n";
    else
      xml += "<trans-unit id=\"" + id +
             "\" approved=\"yes\" translate=\"yes\" xml:space=\"default\" datatype=\"plaintext\">\n<source>" + text +
             "</source>\n<target/>\n</trans-unit>\n";
  }
  return xml + (settings.is_version2 ? "</file>\n</xliff>\n" : "</body>\n</file>\n</xliff>\n");
}

std::vector<TranslationUnit> ReadXliff(StringRef file) {
  pugi::xml_document xml;
  // parse_ws_pcdata keeps text that is just white space, such as the blank between two styled
  // words, which pugixml would otherwise drop.
  constexpr unsigned kParsing = pugi::parse_cdata | pugi::parse_escapes | pugi::parse_ws_pcdata;
  const pugi::xml_parse_result result = xml.load_buffer(file.data(), file.size(), kParsing);
  if (!result) FailEdit(EditCode::syntax, "XML Parse Error: %s", result.description());
  const pugi::xml_node root = xml.child("xliff"), part = root.child("file");
  if (!part) FailEdit(EditCode::missing_key, "<file> in XLIFF");
  std::vector<TranslationUnit> units;
  // The first digit decides, so 2.1 is read like 2.0, and a file without a version like 1.2.
  if (*root.attribute("version").value() == '2') {
    // The id of the segment goes first; that of the unit stands in when the segment has none.
    for (const pugi::xml_node unit : part.children("unit"))
      for (const pugi::xml_node segment : unit.children("segment"))
        AddUnit(segment.attribute("id") ? segment.attribute("id").value() : unit.attribute("id").value(), segment,
                units);
    return units;
  }
  const pugi::xml_node body = part.child("body");
  if (!body) FailEdit(EditCode::missing_key, "<body> in XLIFF");
  for (const pugi::xml_node unit : body.children("trans-unit")) AddUnit(unit.attribute("id").value(), unit, units);
  return units;
}

}  // namespace qox::PDF::Editor

/*
 * Finds the text of a document property by its name. Names from a fixed table are read from the
 * core or extended properties; if that yields nothing, the custom properties are searched. Each
 * lookup goes from a relationship of the package to its part, and from there along a path of
 * elements.
 */
#include "ooxml/word/fields/DocumentProperty.h"

#include "io/opc/XmlPath.h"

namespace qox::OOXML {

namespace {

struct KnownProperty {
  StringRef name, part;
  const char* path;
};
constexpr StringRef kCore = "/core-properties", kExtended = "/extended-properties";
// Two names may share a path: "Author" and "Creator" read the same element.
constexpr KnownProperty kKnown[] = {
    {"Title", kCore, "coreProperties/title"},
    {"Subject", kCore, "coreProperties/subject"},
    {"Creator", kCore, "coreProperties/creator"},
    {"Author", kCore, "coreProperties/creator"},
    {"Description", kCore, "coreProperties/description"},
    {"Comments", kCore, "coreProperties/description"},
    {"Keywords", kCore, "coreProperties/keywords"},
    {"Category", kCore, "coreProperties/category"},
    {"Created", kCore, "coreProperties/created"},
    {"CreateTime", kCore, "coreProperties/created"},
    {"Company", kExtended, "Properties/Company"},
    {"Manager", kExtended, "Properties/Manager"},
    {"Pages", kExtended, "Properties/Pages"},
    {"Paragraphs", kExtended, "Properties/Paragraphs"},
    {"Words", kExtended, "Properties/Words"},
};

// The names are the user's: they may hold any sign.
std::string FindCustomProperty(opc::Part& part, StringRef name) {
  const XML::Tree& tree = part.Content();
  const XML::Node* properties = tree.Root().First();
  uint32_t number = 0;
  for (const XML::Node* child = properties ? properties->First() : nullptr; child; child = child->Next()) {
    if (tree.LocalName(child->GetName()) != "property") continue;
    // Counted before the names are compared and for "property" elements alone, so that the number
    // fits the path: the third one is read as "Properties/property[3]".
    ++number;
    if (const auto found = tree.FindAttribute(*child, "name"); found && found->EqualsIgnoreCase(name))
      return opc::XmlTexts(part).Find("Properties/property[" + std::to_string(number) + "]").value_or("");
  }
  return {};
}

}  // namespace

// Known names must match exactly, custom ones in whatever case. A known text that is found ends
// the search even if it is empty; a missing part or element lets the custom properties have their
// turn.
std::string FindDocumentProperty(const opc::Package& package, StringRef name) {
  const auto read = [&package](StringRef relationship, StringRef path) {
    opc::Part* part = package.Related(relationship);
    return part ? opc::XmlTexts(*part).Find(path) : std::nullopt;
  };
  for (const KnownProperty& known : kKnown)
    if (known.name == name)
      if (const auto text = read(known.part, known.path)) return *text;
  opc::Part* custom = package.Related("/custom-properties");
  return custom ? FindCustomProperty(*custom, name) : std::string();
}

}  // namespace qox::OOXML

#include "ooxml/word/fields/DocumentProperty.h"

#include "ooxml/opc/XmlPath.h"

namespace qox::OOXML {

namespace {

struct KnownProperty {
  StringRef name, part;
  const char* path;
};
constexpr StringRef kCore = "/core-properties", kExtended = "/extended-properties";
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

}  // namespace

std::string FindDocumentProperty(const opc::Package& package, StringRef name) {
  const auto read = [&package](StringRef relationship, StringRef path) {
    opc::Part* part = package.Related(relationship);
    return part ? opc::XmlTexts(*part).Find(path) : std::nullopt;
  };
  for (const KnownProperty& known : kKnown)
    if (known.name == name)
      if (const auto text = read(known.part, known.path)) return *text;
  const std::string quote = name.Contains('\'') ? "\"" : "'";
  return read("/custom-properties", "Properties/property[@name=" + quote + name.ToStdString() + quote + "]")
      .value_or("");
}

}  // namespace qox::OOXML

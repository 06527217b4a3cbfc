/*
 * Builds the small XML parts around the pages of a package as strings: the list of content types,
 * the sequence that leads to the document, and the properties. The functions share no state and
 * can be called in any order; writing the parts is up to the caller. Values from the document's
 * information are escaped here, while part names and addresses go in as they are and must already
 * suit an attribute.
 */
#include "convert/xps/write/XpsParts.h"

#include "base/core/Exception.h"
#include "base/core/PlatformInfo.h"
#include "base/text/XmlEscape.h"
#include "pdf/doc/PDFDocInfo.h"
#include "sdf/doc/Document.h"

namespace qox::XPS {

// Endings in `types` mustn't repeat the usual ones, as a package may have one default for each.
// The properties need an override, since the default for "xml" is a more general type.
std::string GetContentTypes(std::span<const PartType> types, const std::string& properties_part) {
  constexpr PartType kUsual[] = {
      {"rels", "application/vnd.openxmlformats-package.relationships+xml"},
      {"fdseq", "application/vnd.ms-package.xps-fixeddocumentsequence+xml"},
      {"fdoc", "application/vnd.ms-package.xps-fixeddocument+xml"},
      {"struct", "application/vnd.ms-package.xps-documentstructure+xml"},
      {"tif", "image/tiff"},
      {"jpg", "image/jpeg"},
      {"png", "image/png"},
      {"xml", "application/xml"},
  };
  std::string markup = "<Types xmlns=\"http://schemas.openxmlformats.org/package/2006/content-types\">\n";
  for (const std::span<const PartType> list : {std::span<const PartType>(kUsual), types})
    for (const auto& [ending, type] : list)
      markup += std::string("<Default Extension=\"") + ending + "\" ContentType=\"" + type + "\"/>\n";
  return markup + "<Override PartName=\"" + properties_part +
         "\" ContentType=\"application/vnd.openxmlformats-package.core-properties+xml\"/>\n</Types>\n";
}

// Starts with a space, so that it can directly follow the name of an element.
std::string GetViewerNamespaces(const std::string& uri) {
  return " xmlns:qox=\"" + uri +
         "\" xmlns:mc=\"http://schemas.openxmlformats.org/markup-compatibility/2006\" mc:Ignorable=\"qox\"";
}

std::string GetSequence(const std::string& schema, const std::string& document_part) {
  return "<FixedDocumentSequence xmlns=\"" + schema + "\">\n<DocumentReference Source=\"" + document_part +
         "\"/>\n<!-- Kavello Lumosa Generated! Version: " + kVersionString + " -->\n</FixedDocumentSequence>\n";
}

std::string GetCoreProperties(const PDF::PDFDoc& doc) {
  std::string markup =
      "<coreProperties xmlns=\"http://schemas.openxmlformats.org/package/2006/metadata/core-properties\" "
      "xmlns:dc=\"http://purl.org/dc/elements/1.1/\" xmlns:dcterms=\"http://purl.org/dc/terms/\" "
      "xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\">\n";
  const PDF::PDFDocInfo info(doc.GetDocument().GetObj(0));
  // Empty values leave no element behind. Elements are appended whole, so an exception while a
  // value is read can't leave one open.
  const auto add = [&](const std::string& name, const std::string& escaped, const char* type = "") {
    if (!escaped.empty()) markup += "<" + name + type + ">" + escaped + "</" + name + ">\n";
  };
  const auto add_date = [&](const char* name, const char* key) {
    const SDF::Obj* const entry = info.FindInfoEntry(key);
    if (entry && entry->IsString()) add(name, info.GetDate(key).ToXMPUTCString(true), " xsi:type=\"dcterms:W3CDTF\"");
  };
  // What was read before the damage stays: if the keywords fail, the creation date and the author
  // are kept, and the rest is left out.
  try {
    add_date("dcterms:created", "CreationDate");
    add("dc:creator", ToXMLText(info.GetText("Author").View()));
    add("keywords", ToXMLText(info.GetText("Keywords").View()));
    add_date("dcterms:modified", "ModDate");
    add("dc:subject", ToXMLText(info.GetText("Subject").View()));
    add("dc:title", ToXMLText(info.GetText("Title").View()));
  } catch (const Common::Exception&) {  // the rest is damaged
  }
  return markup + "</coreProperties>\n";
}

}  // namespace qox::XPS

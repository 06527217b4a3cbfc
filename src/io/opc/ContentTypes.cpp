/*
 * Keeps two maps, one from extensions to types and one from single part names to types, where the
 * entry for a part wins. Reading fills them from the XML and then adds the defaults that weren't
 * declared. Set changes them as parts are added, and Write turns both back into XML.
 */
#include "io/opc/ContentTypes.h"

#include "base/sys/Path.h"
#include "base/text/XmlEscape.h"
#include "io/opc/PackageXml.h"

namespace qox::opc {

namespace {

constexpr const char* kNamespace = "http://schemas.openxmlformats.org/package/2006/content-types";

StringRef GetExtension(StringRef part) {
  StringRef extension = SplitFileExtension(part).second;
  extension.ConsumePrefix(".");
  return extension;
}

StringRef SuggestType(StringRef extension) {
  static constexpr StringRef kTypes[][2] = {
      {"png", "image/png"},   {"jpg", "image/jpeg"},    {"jpeg", "image/jpeg"}, {"jp2", "image/jp2"},
      {"tiff", "image/tiff"}, {"gif", "image/gif"},     {"bmp", "image/bmp"},   {"wmf", "image/x-wmf"},
      {"emf", "image/x-emf"}, {"svg", "image/svg+xml"}, {"txt", "text/plain"},
  };
  for (const auto& [known, type] : kTypes)
    if (known == extension) return type;
  // Empty makes Set fall back to a type for the part alone.
  return {};
}

}  // namespace

ContentTypes::ContentTypes() { AddMissingDefaults(); }

ContentTypes::ContentTypes(Filters::FilterReader& source) {
  ReadPackageXml(source, kNamespace, [this](const PackageElement& element) {
    const bool is_default = element.name == "Default";
    if (!is_default && element.name != "Override") return;
    const char* key = element.Find(is_default ? "Extension" : "PartName");
    const char* type = element.Find("ContentType");
    // An element without its key or type is skipped, and of two with the same key the later one
    // counts.
    if (key && type) (is_default ? m_extensions : m_parts)[key] = type;
  });
  AddMissingDefaults();
}

// Many programs leave these out of new packages. What a file declares stays: some call their main part's type that
// of all XML.
void ContentTypes::AddMissingDefaults() {
  // try_emplace leaves a declared type alone, which is why this runs after reading.
  m_extensions.try_emplace("xml", "application/xml");
  m_extensions.try_emplace("rels", "application/vnd.openxmlformats-package.relationships+xml");
}

StringRef ContentTypes::Get(StringRef part) const {
  if (auto found = m_parts.find(part); found != m_parts.end()) return found->second;
  const StringRef extension = GetExtension(part);
  // A name without an extension has no default, even if a file declares one for the empty
  // extension.
  const auto found = extension.empty() ? m_extensions.end() : m_extensions.find(extension);
  return found == m_extensions.end() ? StringRef() : StringRef(found->second);
}

// With nothing known, an empty type for "/media/a.png" adds the default "png", which then holds
// for all parts with that ending. For an ending that isn't in the table, the part alone gets
// "application/octet-stream".
void ContentTypes::Set(StringRef part, StringRef type) {
  const StringRef current = Get(part);
  if (type.empty()) {
    if (!current.empty()) return;
    const StringRef extension = GetExtension(part);
    const StringRef suggested = SuggestType(extension);
    if (!suggested.empty()) return SetDefault(extension, suggested);
    type = "application/octet-stream";
  }
  // A type that the extension already gives needs no entry of its own.
  if (type != current) m_parts[part.ToStdString()] = type.ToStdString();
}

void ContentTypes::SetDefault(StringRef extension, StringRef type) {
  m_extensions[extension.ToStdString()] = type.ToStdString();
}

void ContentTypes::Write(Filters::FilterWriter& out) const {
  // Names and types may come from a file that was read, so both are escaped to keep a quote or "&"
  // from breaking the attribute.
  const auto write = [&](const auto& entries, const char* element, const char* key) {
    for (const auto& [name, type] : entries)
      out.WriteString("<" + std::string(element) + " " + key + "=\"" + XMLEscapeAttribute(name) + "\" ContentType=\"" +
                      XMLEscapeAttribute(type) + "\"/>");
  };
  out.WriteString(kXmlDeclaration);
  out.WriteString("<Types xmlns=\"" + std::string(kNamespace) + "\">");
  write(m_extensions, "Default", "Extension");
  write(m_parts, "Override", "PartName");
  out.WriteString("</Types>");
}

}  // namespace qox::opc

// What packages of fixed pages have in common, whatever their parts are called.
#pragma once

#include <span>
#include <string>

#include "pdf/doc/PDFDoc.h"

namespace qox::XPS {

inline constexpr const char* kDeclaration = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n";
inline constexpr const char* kXpsSchema = "http://schemas.microsoft.com/xps/2005/06";
inline constexpr const char* kRelationships =  // an element that is open
    "<Relationships xmlns=\"http://schemas.openxmlformats.org/package/2006/relationships\">\n";
inline constexpr const char* kPropertiesRelation =
    "http://schemas.openxmlformats.org/package/2006/relationships/metadata/core-properties";

struct PartType {
  const char *ending, *type;
};
inline constexpr const char* kPageType = "application/vnd.ms-package.xps-fixedpage+xml";
inline constexpr const char* kHiddenFontType = "application/vnd.ms-package.obfuscated-opentype";
// The types that all packages have, and further ones
std::string GetContentTypes(std::span<const PartType> types, const std::string& properties_part);

// Attributes of an element within which others have the prefix "qox", which other programs may ignore
std::string GetViewerNamespaces(const std::string& uri);

std::string GetSequence(const std::string& schema, const std::string& document_part);
std::string GetCoreProperties(const PDF::PDFDoc& doc);

}  // namespace qox::XPS

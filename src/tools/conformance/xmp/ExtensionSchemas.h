// Properties that archives don't know must be described in the metadata that have them:
//
//   pdfaExtension:schemas   a bag of schemas, one a namespace
//     pdfaSchema:namespaceURI, prefix
//     pdfaSchema:property   a sequence: pdfaProperty:name, valueType, category, description
//     pdfaSchema:valueType  the same for types that aren't known: pdfaType:type, description, namespaceURI, field
//                           (pdfaField:name, description, valueType)
#pragma once

#include "tools/conformance/run/Finding.h"
#include "tools/conformance/xmp/XmpPacket.h"

namespace qox::PDF::PDFA {

struct SchemaProblem {
  Finding finding;
  std::string uri;  // the namespace that isn't described well; empty when the description as a whole is damaged
};
std::vector<SchemaProblem> CheckDescriptions(const XmpPacket& packet, bool is_part_1);

// Adds what a description lacks though its text says nothing new.
void CompleteDescriptions(XmpPacket& packet);
// Takes out what the problems are about: properties without a description, or both when it is wrong.
void RemoveUndescribed(XmpPacket& packet, const std::vector<SchemaProblem>& problems, bool is_part_1);

}  // namespace qox::PDF::PDFA

// The appearance of an annotation, its /AP, as text: all of its objects as XML, in Base64.
//
//   <DICT KEY="AP"><STREAM KEY="N"><NAME KEY="Subtype" VAL="Form"/> <ARRAY KEY="BBox"><INT VAL="0"/>...</ARRAY>
//     <DATA MODE="RAW" ENCODING="HEX">789C...</DATA></STREAM></DICT>
//
// Data in hexadecimal digits are stored as they are, for the filters that the stream names; plain ones are decoded.
#pragma once

#include "forms/fdf/xfdf/XMLNode.h"
#include "io/streams/XMLTextWriter.h"
#include "sdf/objects/Objects.h"

namespace qox::FDF {

std::string WriteAppearances(const SDF::Obj& appearances);
// A direct object, or null when the text is damaged.
SDF::ObjHolder ReadAppearances(StringRef text, SDF::Document& doc);

// Where the appearance stands in the document that it comes from: see FormDescriber.h.
void WriteAppearanceReferences(XMLTextWriter& writer, const SDF::Obj& annot);
void ReadAppearanceReference(const XMLNode& element, SDF::Obj& annot);

}  // namespace qox::FDF

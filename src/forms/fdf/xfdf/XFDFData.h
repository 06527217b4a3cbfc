// Attached files and sounds in XFDF: the bytes as hexadecimal digits, as they are stored in the document.
//
//   <data encoding="hex" MODE="filtered" filter="FlateDecode" length="12">789C...</data>
#pragma once

#include "forms/fdf/xfdf/XMLNode.h"
#include "io/streams/XMLTextWriter.h"
#include "sdf/objects/Objects.h"

namespace qox::FDF {

std::vector<unsigned char> ReadHex(const std::string& text);  // blanks don't count

void WriteFileAttributes(XMLTextWriter& writer, const SDF::Obj& annot);  // of the annotation's element
void WriteFileData(XMLTextWriter& writer, const SDF::Obj& annot);        // an element within it
void ReadFile(const XMLNode& element, SDF::Obj& annot);

}  // namespace qox::FDF

// Parts that new content needs, such as pictures, and what leads to them.
#pragma once

#include "base/core/ByteSpan.h"
#include "io/opc/OfficePackage.h"
#include "layout/values/Units.h"

namespace qox::OOXML {

XML::Emu ToEmu(Layout::Unit length);

// The type of a relationship, such as "image", in the edition of the standard that the package follows
std::string MakeRelationshipType(const opc::Package& package, StringRef kind);

struct MadePicture {
  ByteSpan file;  // of any format that Word shows
  Layout::Vec size;
  std::string text;  // for those who can't see it
};

// In a line, at the end of the run. False, and nothing is added, when the file is no picture.
bool AddPicture(opc::Part& part, const XML::Node& run, const MadePicture& picture, uint32_t id);

// Around new runs; a target that begins with "@" is a bookmark.
const XML::Node& AddLink(opc::Part& part, const XML::Node& parent, StringRef target);

}  // namespace qox::OOXML

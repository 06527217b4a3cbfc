// Names a file or an address to other objects of a document, and may carry the file's content.
//
//   /Type /Filespec  /F (path as UTF-8)  /UF (path as text)  /EF << /F stream >>
//   /Type /Filespec  /F (address)  /FS /URL
#pragma once

#include "base/text/UString.h"
#include "sdf/doc/SDFDoc.h"

namespace qox::PDF {

class FileSpec {
public:
  static SDF::Obj* Create(SDF::SDFDoc& doc, const UString& path, bool embed);
  static SDF::Obj* CreateURL(SDF::SDFDoc& doc, StringRef url);
};

}  // namespace qox::PDF

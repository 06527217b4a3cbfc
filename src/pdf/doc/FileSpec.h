// Names a file or an address to other objects of a document, and may carry the file's content. A string is a file
// specification, too: the path.
//
//   /Type /Filespec  /F (path as UTF-8)  /UF (path as text)  /EF << /F stream >>
//   /Type /Filespec  /F (address)  /FS /URL
#pragma once

#include "base/core/ByteSpan.h"
#include "base/text/UString.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

class FileSpec {
public:
  static SDF::Obj* Create(SDF::Document& doc, const UString& path, bool embed);
  static SDF::Obj* Create(SDF::Document& doc, StringRef path, const UString& name, const ByteSpan& data);
  static SDF::Obj* CreateURL(SDF::Document& doc, StringRef url);

  // Empty when there is none.
  static UString GetFilePath(const SDF::Obj* fs);
  // The content that the document carries, or else, with `allow_external`, the file itself; null when there is neither.
  // `raw` leaves embedded content as it is stored.
  static std::unique_ptr<Filters::Filter> GetFileData(const SDF::Obj* fs, bool raw, bool allow_external);

  // Writes the file's content to a path. Without one, the file gets its own name, in the current folder: the document
  // doesn't choose where it goes. False when that fails.
  static bool Export(const SDF::Obj* fs, const UString& destination);
};

}  // namespace qox::PDF

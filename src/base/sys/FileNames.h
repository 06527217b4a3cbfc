// Names of documents, and the names that caches give to what they keep for a document.
#pragma once

#include "base/text/UString.h"

namespace qox {

bool IsPdfFileName(StringRef path);  // ".pdf" in any letter case

// The full path as one flat lower-case word: "/docs/My File.pdf" -> "_docs_my_file_pdf". Different paths may share it.
UString MakePathKey(const UString& path);

// A file name that only this path has: its key, unless that is long, and a hash of the exact path.
UString MakeCacheName(const UString& path);

}  // namespace qox

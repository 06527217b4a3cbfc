// Files for web viewers that draw pages out of packages; see convert/wvp. Annotations lie apart from the pages.
//
//   wvp           {"dest": PATH, "root": FOLDER, "force", "noCreate", "noAnnots": false}  the document
//                 {"uri": "data/1.wvp", "flat": 0}; without "force", a document with pages that are hard to show has
//                 "flat": 1 and no package
//   annots        {"dest": PATH, "appearance_dest": PATH}  all annotations as XFDF, and how those look that a viewer
//                 can't draw
//   cAnnots       {"dest": FOLDER, "root": FOLDER}  the same in chunks of a few pages each
//                 {"annots": [{"s": 1, "e": 12, "xfdf": "data/1_12.xfdf", "hasAppearance": "true"}, ...]}
//   ApString2Wvp  {"dest": PATH, "ap_merge_paths": {NAME: PATH, ...}, "parts_paths": {NAME: "WIDTH;HEIGHT", ...}}
//                 appearances in the way of XFDF, as a package
//
// A chunk ends where the next one begins: they share that page.
#pragma once

#include "convert/context/base/Operation.h"

namespace qox::PDF {

JSONValue WritePackage(const OperationInput& input);
JSONValue WriteAnnotFile(const OperationInput& input);
JSONValue WriteAnnotChunks(const OperationInput& input);
JSONValue WriteAppearancePackage(const OperationInput& input);

}  // namespace qox::PDF

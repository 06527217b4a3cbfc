// What a viewer needs before it shows anything: the sizes of all pages, and the bookmarks.
//
//   pages  {"dest": PATH}
//
//   {"tooLarge": false, "pages": [{"i": 1, "n": 12, "w": 612, "h": 792, "mtx": [1, 0, 0, -1, 0, 792]}, ...],
//    "bookmarks": [{"name": "Start", "pageNumber": 1, "verticalOffset": 0, "horizontalOffset": 0, "children": []},
//    ...]}
//
// Pages that are alike stand together: "n" of them from page "i" on. The matrix leads from a page to points from its
// upper left corner, as it is seen. Bookmarks may have a "url" in place of a page.
#pragma once

#include "convert/context/base/Operation.h"

namespace qox::PDF {

JSONValue WritePageList(const OperationInput& input);

}  // namespace qox::PDF

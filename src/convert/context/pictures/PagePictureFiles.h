// Pages as picture files for web viewers.
//
//   image  {"p": 0, "size": 1000, "dest": PATH}    a whole page, whose longer side has so many pixels
//   tiles  {"p": 0, "z": 2, "m": 1, "r": [left, top, right, bottom], "size": 256, "root": FOLDER, "dest": PATH}
//
// Tiles are squares of the page at the next larger zoom that there is (see ZoomSteps); those at its edges are smaller.
// "r" is what the client shows, in pixels at the zoom "z" / "m". The answer lists all tiles that lie there, also those
// that were made before: {"tiles": ["data/p3.4_256_256_3_1_1.jpeg", ...]}. In their names are the zoom, the width and
// the height, the column and the row, and "m".
//
// Both take "rastOptions" (RasterWishes.h), tiles also the quality "q" of JPEG files, or "png": true.
#pragma once

#include "convert/context/base/Operation.h"

namespace qox::PDF {

JSONValue MakePageImage(const OperationInput& input);
JSONValue MakeTiles(const OperationInput& input);

}  // namespace qox::PDF

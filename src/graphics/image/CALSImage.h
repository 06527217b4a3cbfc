// CALS rasters: a text of sixteen records of 128 bytes, "key: value", then a fax (Group 4).
#pragma once

#include "graphics/image/FileBytes.h"

namespace qox::Img {

// The same picture as a TIFF file. Raises an error when the text doesn't tell its size.
FileBytes MakeTIFFOfCALS(const FileBytes& file);

}  // namespace qox::Img

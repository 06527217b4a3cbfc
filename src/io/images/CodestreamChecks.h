// What OpenJPEG must be kept from: some codestreams make it read and write beyond its memory, or take any amount of it.
#pragma once

#include <openjpeg.h>

#include <vector>

#include "io/images/Jp2Boxes.h"

namespace qox::Filters::JPX {

// Looks at the size of the table of tiles, which is made when the main header is read.
bool HasModestHeader(Bytes codestream);

// Looks at the number of code-blocks in a tile. The codec must have read the main header.
bool HasModestTiles(opj_codec_t* codec, const opj_image_t& image);

// True when the codestream can be decoded in the tolerant mode, which makes the best of data that end early but trusts
// the lengths of the tile-parts. When the last one is cut off, `mended` becomes a copy in which it ends with the data.
bool MendTileParts(Bytes codestream, std::vector<unsigned char>& mended);

}  // namespace qox::Filters::JPX

// In which colours the samples of a JPEG 2000 image are handed out: those of the colour space in its dictionary, or
// those that the data have by themselves when there is none, or one that can't be theirs.
#pragma once

#include "io/images/ImageCodecs.h"
#include "sdf/objects/Obj.h"

namespace qox::SDF {

bool UsesStatedColors(const Obj& image, const Filters::JPXDecode::ImageProperties& data);
int GetJPXComponentNum(const Obj& image, const Filters::JPXDecode::ImageProperties& data);

}  // namespace qox::SDF

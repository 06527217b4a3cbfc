// How clients want pages to look: the argument "rastOptions" of pictures and tiles.
#pragma once

#include "base/values/JSONValue.h"
#include "render/draw/PDFRasterizer.h"

namespace qox::PDF {

void ReadRasterWishes(const JSONValue& wishes, PDFRasterizer::Options& options);

}  // namespace qox::PDF

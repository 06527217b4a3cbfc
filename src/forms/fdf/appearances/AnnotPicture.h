// The appearance of a stamp, or of a signature, as a picture that other programs can show: a data URI with a PNG file.
#pragma once

#include <string>

#include "pdf/annot/Annot.h"

namespace qox::FDF {

// Upright, and without the opacity of the annotation. Empty when it shows nothing.
std::string DrawPicture(const PDF::Annot& annot);

// The picture becomes the appearance of an annotation without one, turned and as opaque as the annotation says. Nothing
// happens when there is no picture in the text.
void ShowPicture(PDF::Annot annot, StringRef data_uri);

}  // namespace qox::FDF

// Signatures that look like a picture, of a name written by hand, say.
#pragma once

#include "pdf/annot/Widget.h"

namespace qox::PDF {

// The image, upright on its page, as large as fits into the widget.
void SetSignaturePicture(Widget widget, SDF::Obj& image);

}  // namespace qox::PDF

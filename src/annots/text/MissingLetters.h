// Letters that no font on this machine has. An appearance drawn anew would lose them, though the old one may have
// brought its fonts along.
#pragma once

#include "pdf/annot/Annot.h"

namespace qox::PDF {

// Whether the annotation has to keep its appearance, as no new one could show the same text. Private letters
// depend on the name of the font.
bool AloneShowsText(const Annot& annot, const UString& text, StringRef font);

}  // namespace qox::PDF

// The kinds of annotations that the library draws, for the table of AnnotKinds.h.
#pragma once

#include "pdf/annot/AnnotKinds.h"

namespace qox::PDF {

void RegisterAnnotKinds();

}  // namespace qox::PDF

// A page as the appearance of an annotation.
#pragma once

#include "pdf/annot/Annot.h"

namespace qox::FDF {

// The same appearance again changes nothing.
void ShowPage(PDF::Page page, PDF::Annot annot, PDF::Annot::State state, const char* name);

}  // namespace qox::FDF

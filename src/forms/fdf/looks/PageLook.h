// A page as the look of an annotation.
#pragma once

#include "pdf/annot/Annot.h"

namespace qox::FDF {

// The same look again changes nothing.
void ShowPage(PDF::Page page, PDF::Annot annot, PDF::Annot::State state, const char* name);

}  // namespace qox::FDF

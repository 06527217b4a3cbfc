// What speakers have written for themselves about a slide.
#pragma once

#include "io/opc/OfficePackage.h"

namespace qox::Slides {

std::string ReadNotes(const opc::Part& slide);  // empty: nothing

}  // namespace qox::Slides

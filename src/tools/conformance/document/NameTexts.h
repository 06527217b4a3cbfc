// Names of fonts and inks as older programs wrote them, in Latin-1. From PDF/A-2 on, all names are UTF-8.
#pragma once

#include "sdf/objects/Obj.h"

namespace qox::PDF::PDFA {

void WriteNamesAsUTF8(SDF::Obj& object);  // and all that lies in it

}  // namespace qox::PDF::PDFA

// What annotations need on their way into other files: a copy, a name, and whether their appearance has to go along.
#pragma once

#include "pdf/annot/Annot.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

// With all that it refers to, but no pages.
SDF::Obj* CopyAnnot(Annot annot, SDF::Document& target);
SDF::Obj* CopyWithoutPages(SDF::Obj& object, SDF::Document& target);

// For one without /NM: the same in every session, and another one for each annotation of the document.
std::string MakeAnnotName(Annot annot);

// False when drawing it anew gives the same appearance. The new ones are made in the scratch document.
bool HasCustomAppearance(Annot annot, SDF::Document& scratch);

}  // namespace qox::PDF

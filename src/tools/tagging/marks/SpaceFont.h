// A font with nothing but a space, for words that only their places part. Unlike others, it needs no font program,
// which archives ask for.
#pragma once

#include "pdf/font/Font.h"

namespace qox::PDF::structure_zones {

constexpr char kSpace[] = " ";

Font CreateSpaceFont(SDF::Document& doc);
bool IsSpaceFont(const SDF::Obj* font);

}  // namespace qox::PDF::structure_zones

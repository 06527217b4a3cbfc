// Styles of text that was edited: dictionaries whose entries are inherited.
//
//   << /Type /Para  /Name  /Parent style  /ListStyle style  /FontName  /FontSize  /Leading  /TextAlign ... >>
//
// What a style doesn't say, its parent does. An entry that has "List" in its name may also stand in the list style of
// each of them.
#pragma once

#include <string>

#include "base/values/Matrix2D.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF::Editor {

SDF::Obj* FindStyleEntry(SDF::Obj* style, const std::string& key);  // null when nobody says it
double GetStyleNumber(SDF::Obj* style, const std::string& key);     // 0 when it is missing; an error for others
std::string GetStyleName(SDF::Obj* style, const std::string& key);  // empty when it is no name
bool HasParentStyle(const SDF::Obj& style);

// L, C, R, F (justified), A (the last line, too), f (the last line to the right), or 0 for none of these.
char AlignFromName(StringRef name);
const char* AlignToName(char align);  // null for another one

// For two styles of one kind: they look the same, whatever their names. Numbers that differ by less than 1 are equal,
// unless both are whole.
bool LooksLike(const SDF::Obj& a, const SDF::Obj& b);

// List items begin where the text does: what is centred or to the right doesn't stay so. Null: no list.
void SetListStyle(SDF::Obj& style, const SDF::Obj* list_style);

}  // namespace qox::PDF::Editor

// Dictionaries as callers write and read them: an element for each entry. Several of one name are an array.
//
//   <Subtype>/Link</Subtype> <Border>0</Border><Border>0</Border><Border>1</Border>
//   <A> <S>/URI</S> <URI>https://example.org</URI> </A>
#pragma once

#include "editor/commands/Command.h"

namespace qox::PDF::Editor {

// The children of an element become entries. Those that lead back to pages and parents are left out.
void ReadEntries(CommandRun& run, pugi::xml_node element, SDF::Obj& dictionary);
void AddEntries(pugi::xml_node element, const SDF::Obj& dictionary);  // an error when it is too deep or too large

}  // namespace qox::PDF::Editor

// Links to addresses, which lie over letters of a story and go where these go.
#pragma once

#include "editor/story/edit/LetterEdits.h"

namespace qox::PDF::Editor {

std::string GetAddress(SDF::Obj& annot);                            // empty: it is no link to one
std::string FindAddress(const Story& story, const Letter& letter);  // of the link over it; empty: there is none

Rect GetBox(const Story& story, const TextSelection& letters);  // on the page; empty without letters

// A new link over the letters, which the page is still to get. "www.example.org" gets a scheme.
SDF::Obj& CoverWithLink(Story& story, const TextSelection& letters, StringRef address);

}  // namespace qox::PDF::Editor

// Underlines letters of a story, and strikes them out. Each line is a path of its own, which lies over its letters.
#pragma once

#include "editor/story/decoration/Decoration.h"
#include "editor/story/edit/LetterEdits.h"

namespace qox::PDF::Editor {

bool IsDecorated(const Story& story, const Letter& letter, DecorationKind kind);
void Decorate(Story& story, PageItems& items, const TextSelection& letters, DecorationKind kind);
void Undecorate(Story& story, PageItems& items, const TextSelection& letters, DecorationKind kind);

}  // namespace qox::PDF::Editor

// How a paragraph is set, as the resources of its page say it for later edits.
//
//   << /Type /Para  /TextAlign /Start  /StartIndent 0  /EndIndent 12  /TextIndent 10  /LeadingMode /Exactly
//      /Leading 14.4  /SpaceAfter 6  /MinWordSqueeze 0.8  /MaxWordSqueeze 1.5  /FitCharSpace -0.35
//      /Tabs [<< /Type /Right  /Pos 300  /TabLeader 46 >> ...] >>
//
// Places count from the edge of the frame on which lines begin; a leader is the code of a character. /FitCharSpace is
// how far letters moved so that the text has room: later edits may give it back.
#pragma once

#include "editor/story/Story.h"

namespace qox::PDF::Editor {

// What else the old style says, which may be null, stays.
// The box is that of the frame.
SDF::ObjHolder MakeParagraphStyle(const Story& story, const Frame& frame, const Rect& box, uint32_t paragraph,
                                  const SDF::Obj* old);
// As a caller wants it. The lines are still to be set.
void SetParagraphEntry(Story& story, size_t paragraph, const std::string& key, const SDF::Obj& value);
// For one whose lines were read. The stretch is that of the frame, as the paragraph is read.
void ApplyParagraphStyle(const SDF::Obj& style, const Stretch& frame, Paragraph& paragraph, Story& story);

}  // namespace qox::PDF::Editor

// Frames and paragraphs of edited pages keep their identities: marks in the content say to which ones text belongs.
//
//   /MirokObject << /Type /Galley /TagType /MirokObject /ID 5 /Quad [8 numbers] /TS 0.95 /Overset false >> DP
//   /MirokObject << /Type /Para /Name /Para3-1 >> DP
//   (the text) Tj
//
//   page /Resources /Para << /Para3-1 << /Type /Para /TextAlign /Start /StartIndent 0 /EndIndent 12 ... >> >>
//   catalog /Ulvex /MaxGID          the last number of a frame
//
// A mark holds up to the next one. Where text of another frame comes between, the marks are repeated.
#pragma once

#include "editor/story/Story.h"
#include "editor/styles/StyleStore.h"

namespace qox::PDF::Editor {

constexpr char kFrameId[] = "ID", kFrameQuad[] = "Quad", kFrameScale[] = "TS", kTextAlign[] = "TextAlign",
               kStartIndent[] = "StartIndent", kEndIndent[] = "EndIndent";

Rect GetFrameBox(const Story& story, const Frame& frame);  // along its lines
Quad GetFrameQuad(const Story& story, const Frame& frame);

// Frames and paragraphs without an identity get one.
std::vector<TextMark> MakeMarks(Story& story, StyleStore& styles, uint32_t page);
void SaveParagraphs(const Story& story);  // in the page, once it is written

}  // namespace qox::PDF::Editor

// Frames and paragraphs of edited pages keep their identities: marks in the content say to which ones text belongs.
//
//   /MirokObject << /Type /Galley /TagType /MirokObject /ID 5 /Quad [8 numbers] /TS 0.95 /VAlign /Middle
//                   /NextID 6 /NextPg 2 (from 0, where it is on another page) /EmptyNext << the same of frame 6, while
//                   it has no text >> /Overset false /CanGrow true /MinHeight 40 /GrowthStep 100 /MoveObjects true >>
//                   DP
//   /MirokObject << /Type /Para /Name /Para3-1 >> DP
//   (the text) Tj /Tab MP (behind a tab) Tj (-) Tj /LineHyphen MP
//
//   page /Resources /Para << /Para3-1 << see ParagraphStyles.h >> >>
//   catalog /Ulvex /MaxGID          the last number of a frame
//
// A mark holds up to the next one. Where text of another frame comes between, the marks are repeated. A paragraph
// that goes on in another frame has the same name there.
#pragma once

#include "editor/story/Story.h"
#include "editor/styles/StyleStore.h"

namespace qox::PDF::Editor {

uint32_t ReadFrameId(const SDF::Obj& mark);                  // 0: it has none
uint32_t ReadNextFrameId(const SDF::Obj& mark);              // of that in which its text goes on; 0: none
uint32_t ReadPreviousFrameId(const SDF::Obj& mark);          // of that from which it comes
std::optional<uint32_t> ReadNextPage(const SDF::Obj& mark);  // of that frame, from 1; none: the same
const SDF::Obj* FindEmptyNext(const SDF::Obj& mark);         // which is described there; null: it has text
// Along the lines. None: there is none, or it is damaged.
std::optional<Rect> ReadFrameBox(const SDF::Obj& mark, Point along);
double ReadFrameScale(const SDF::Obj& mark);                         // of its text
Stretch ReadFrameEdges(const SDF::Obj& mark, const TextLine& line);  // as the line is read; empty when it has none
void ReadFrameSettings(const Story& story, Frame& frame);            // of one that has a mark

Rect GetFrameBox(const Story& story, const Frame& frame);  // along its lines
Quad GetFrameQuad(const Story& story, const Frame& frame);

// One for each paragraph. Frames and paragraphs without an identity get one.
std::vector<TextMark> MakeMarks(Story& story, StyleStore& styles, uint32_t page);
void SaveParagraphs(const Story& story);  // in the page, once it is written

}  // namespace qox::PDF::Editor

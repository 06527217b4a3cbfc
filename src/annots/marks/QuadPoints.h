// The areas that marks, links and redactions have on the page: /QuadPoints [x1 y1 ... x4 y4 ...], four corners each.
// Without them, the annotation has one area: its rectangle.
#pragma once

#include <vector>

#include "graphics/vector/Quad.h"
#include "pdf/annot/Annot.h"

namespace qox::PDF {

bool HasQuads(const Annot& annot);  // areas of its own
uint32_t CountQuads(const Annot& annot);
// An error beyond the last one. `whole` is the area of an annotation without any.
Quad ReadQuad(const Annot& annot, uint32_t index, const Rect& whole);
void WriteQuad(const Annot& annot, uint32_t index, const Quad& quad);
std::vector<Quad> ReadQuads(const Annot& annot, const Rect& whole);
// The areas go along when one rectangle becomes the other.
void MoveQuads(const Annot& annot, const Rect& from, const Rect& to);

}  // namespace qox::PDF

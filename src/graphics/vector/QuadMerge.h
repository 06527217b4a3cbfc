// Quads of text: those that run along one line become one, which lies as they do. Their first edge runs along the text,
// the second one across it.
#pragma once

#include <span>

#include "graphics/vector/Quad.h"

namespace qox::inline Geometry {

// Only quads that are nearly parallel, at most so far apart along the line, and whose edges differ across it by at most
// a quarter of that. Otherwise nothing changes.
bool MergeQuads(Quad& quad, const Quad& other, double tolerance);
// The quad grows, in the mean direction of all, until it holds the others, wherever they are.
void CoverQuads(Quad& quad, std::span<const Quad> others);
// Moves each edge outwards, `along` those at the ends of the line. Below zero, it shrinks to the middle at most.
void InflateQuad(Quad& quad, double along, double across);
// Puts corners in order that were given row by row; true when they were.
bool UncrossQuad(Quad& quad);

}  // namespace qox::inline Geometry

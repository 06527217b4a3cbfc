// Areas with four corners, as callers have them.
#pragma once

#include "api/annots/Annots.h"
#include "graphics/vector/Quad.h"

namespace qox::api {

inline Quad ReadQuadPoint(const QOX_QuadPoint* q) {
  QOX_REQUIRE(q, "The area is null");
  return {{{q->p1x, q->p1y}, {q->p2x, q->p2y}, {q->p3x, q->p3y}, {q->p4x, q->p4y}}};
}
inline QOX_QuadPoint ToQuadPoint(const Quad& q) noexcept {
  return {q[0].x, q[0].y, q[1].x, q[1].y, q[2].x, q[2].y, q[3].x, q[3].y};
}

}  // namespace qox::api

// Borders of clouds: half circles along the edges of a polygon, whose bulges point outwards.
#pragma once

#include <vector>

#include "pdf/annot/Markup.h"
#include "pdf/content/ElementBuilder.h"

namespace qox::PDF {

// Appends to the path that is being built. The last corner is the first one. Edges without room for bulges, or with a
// great many of them, stay straight.
void AppendCloud(const Markup& markup, std::vector<Point> corners, ElementBuilder& builder);
void AppendCloud(const Markup& markup, const Rect& rect, ElementBuilder& builder);

}  // namespace qox::PDF

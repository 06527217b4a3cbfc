// Gradients of a layout as patterns of a document. What is transparent in one is told apart, by a mask.
//
//   stops        0.25      0.75
//   functions  0   |   1    |  2     one for each space between two stops; the outer ones are of one colour
#pragma once

#include "layout/drawing/Gradient.h"
#include "pdf/content/ElementBuilderImpl.h"
#include "sdf/objects/Objects.h"

namespace qox::PDF {

enum class GradientShows : uint8_t { colors, opacity };  // opacity as levels of grey

// `pen` is where the gradient's places are seen from, in points. The matrix leads from there to the content that has
// the pattern among its resources.
PatternColor MakeGradientPattern(SDF::Document& doc, const Layout::Gradient& gradient, Point pen,
                                 const Matrix2D& matrix, GradientShows shows);

bool IsTransparent(const Layout::Gradient& gradient);

// A mask that is as transparent as the gradients of this path, wherever it is drawn. Each of the two may be null.
SoftMask MakeGradientSoftMask(SDF::Document& doc, const Layout::Gradient* fill, const Layout::Gradient* stroke,
                              Point pen, const ElementBuilderImpl& path);

}  // namespace qox::PDF

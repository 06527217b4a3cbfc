// Matrices and aligned equations: formulas in rows and columns.
#pragma once

#include "io/schema/Node.h"
#include "ooxml/word/math/MathText.h"

namespace qox::OOXML {

// `properties` are m:mPr and m:eqArrPr, or null. `font_size` is in points.
math::Grid MakeMatrix(std::vector<std::vector<math::Row>> rows, const XML::Node* properties, double font_size);
// Each row has kAlignmentPoint where it meets the others.
math::Grid MakeEquations(std::vector<math::Row> rows, const XML::Node* properties, double font_size);

}  // namespace qox::OOXML

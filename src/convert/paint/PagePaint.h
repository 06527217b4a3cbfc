// What elements are painted with, as writers of vector formats need to know it.
#pragma once

#include <optional>
#include <string>

#include "pdf/content/Element.h"
#include "pdf/doc/PDFDoc.h"
#include "pdf/font/Font.h"

namespace qox::PDF {

// Whether inks are overprinted. The mode is one of PDFRasterizer; copies of pages don't know whether their document is
// for the press.
bool Overprints(const PDFDoc& doc, uint32_t mode);

bool IsPattern(const ColorSpace& space);
bool IsNone(const ColorSpace& space);  // inks of the name "None" leave no mark

// How long a unit becomes, when that is the same in all directions.
std::optional<double> GetEvenScale(const Matrix2D& m);
bool KeepsUpright(const Matrix2D& m);                          // rectangles stay ones
bool HaveSameDirection(const Matrix2D& a, const Matrix2D& b);  // and size, so that texts may be one

// For screens. Black for a colour that can't be read.
ColorPt GetScreenColor(const GState& state, bool fill);

// In the space of the element's transform
GlyphOutline GetTextOutline(const Element& text);

// What the text leaves of all that follows its end, as geometry on the page. Empty when it doesn't clip.
std::string GetTextClip(const Element& text, const Matrix2D& to_page);

}  // namespace qox::PDF

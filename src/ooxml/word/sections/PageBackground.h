// What fills all pages of a Word document.
#pragma once

#include "layout/drawing/Shape.h"
#include "layout/elements/Section.h"
#include "ooxml/word/document/WordDocument.h"

namespace qox::OOXML {

// A colour, or what a drawing in the older language says of it. Without a path; null when the pages stay white.
std::shared_ptr<const Layout::Shape> ReadPageBackground(const WordDocument& document, const Layout::PageFormat& page);

}  // namespace qox::OOXML

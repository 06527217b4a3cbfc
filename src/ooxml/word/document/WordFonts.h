// Fonts that lie in Word documents, and other names of those that don't.
#pragma once

#include "layout/paginate/fonts/EmbeddedFonts.h"
#include "ooxml/word/document/WordDocument.h"

namespace qox::OOXML {

std::shared_ptr<const Layout::EmbeddedFonts> ReadFonts(const WordDocument& document, RunInfo& info);

}  // namespace qox::OOXML

// Drawings beside Word's text: where they stand, and how the text flows around them.
#pragma once

#include "layout/elements/boxes/FloatingBox.h"
#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// An empty box for the content of wp:anchor.
Layout::FloatingBox& AddFloat(const XML::Node& anchor, const Layout::PageFormat& page, Layout::Paragraph& into);

// "left", "center" and so on. Pages with odd numbers have their inner side on the left.
void SetAlignment(StringRef text, Layout::FloatPlace& place);

}  // namespace qox::OOXML

// What stands beside Word's text: where it stands, and how the text flows around it.
#pragma once

#include "io/schema/Node.h"
#include "layout/elements/Paragraph.h"
#include "layout/elements/boxes/FloatingBox.h"

namespace qox::OOXML {

// An empty box for the content of wp:anchor.
Layout::FloatingBox& AddFloat(const XML::Node& anchor, Layout::Paragraph& into);

}  // namespace qox::OOXML

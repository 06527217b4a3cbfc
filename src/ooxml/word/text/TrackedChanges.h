// How changes that nobody has accepted yet show in the text.
#pragma once

#include "ooxml/word/format/RunProperties.h"
#include "ooxml/word/text/Authors.h"

namespace qox::OOXML {

// Whether a paragraph's end or a table's row is there no more, once all changes count.
bool IsRemoved(const XML::Node* properties);  // may be null

// Marks a run that stands in w:ins, w:del, w:moveTo or w:moveFrom.
void ShowChange(Authors& authors, const XML::Node& change, RunProperties& run);

}  // namespace qox::OOXML

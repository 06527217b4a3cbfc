// The parts of a Word document that have tags, written back with what the data have left of their trees.
#pragma once

#include "ooxml/word/write/SourceTree.h"

namespace qox::OOXML {

void WriteFilled(const SourceTree& source, const WordDocument& document, RunInfo& info);

}  // namespace qox::OOXML

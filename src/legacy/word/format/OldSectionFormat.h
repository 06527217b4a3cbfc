// The paper, columns and numbers of a section of an old Word file, as w:sectPr.
#pragma once

#include "legacy/word/file/Modifiers.h"
#include "legacy/parts/WordNodes.h"

namespace qox::Legacy {

void PutSectionFormat(XML::Tree& tree, const XML::Node& section, Bytes modifiers, ModifierForm form);

}  // namespace qox::Legacy

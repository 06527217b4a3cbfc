// Some fields begin and never end. They would take the rest of the document along.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

bool HasEnd(WordBuild& build, const XML::Node& begin);  // w:fldChar

}  // namespace qox::OOXML

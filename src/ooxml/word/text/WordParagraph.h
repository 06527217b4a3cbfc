// Paragraphs that no element of the file stands for.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// An empty one, and the format of its text. Without a style it has that of most paragraphs.
std::unique_ptr<Layout::Paragraph> MakeParagraph(WordBuild& build, const WordStyle* style,
                                                 Layout::ResolvedFormat& text);

}  // namespace qox::OOXML

// The format of paragraphs as a style of the layout.
#pragma once

#include "ooxml/word/text/ParagraphFormats.h"

namespace qox::OOXML {

std::shared_ptr<Layout::Style> MakeStyle(const WordBuild& build, const ParagraphFormats& formats,
                                         const XML::Node* properties);
// The section's, which counts for running text only. Lines are as long as whole letters up to Word 2010.
void SetGrid(const WordBuild& build, const Story& story, const ParagraphProperties& paragraph, Layout::Style& style);

}  // namespace qox::OOXML

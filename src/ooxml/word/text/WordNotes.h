// Footnotes and endnotes of Word documents. Endnotes come behind all text.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// For w:footnoteReference and w:endnoteReference, in this format. One that leads nowhere adds nothing.
void BuildNote(WordBuild& build, const Story& story, const XML::Node& reference, std::shared_ptr<Layout::Style> style,
               Layout::Paragraph& into);

void BuildEndnotes(WordBuild& build, Layout::ContentNode& into);

}  // namespace qox::OOXML

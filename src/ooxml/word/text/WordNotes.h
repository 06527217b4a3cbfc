// Footnotes and endnotes of Word documents. Endnotes come behind all text.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// For w:footnoteReference and w:endnoteReference, in this format. One that leads nowhere adds nothing.
void BuildNote(WordBuild& build, const XML::Node& reference, std::shared_ptr<Layout::Style> style,
               Layout::Paragraph& into);

// Footnotes may have endnotes. Any other note of a note could lead in circles.
bool MayHaveNote(const WordBuild& build, const Story& story, bool is_endnote);

void BuildEndnotes(WordBuild& build, Layout::ContentNode& into);

}  // namespace qox::OOXML

// Footnotes and endnotes of Word documents. Endnotes come behind all text, or that of their section.
#pragma once

#include "ooxml/word/document/WordBuild.h"

namespace qox::OOXML {

// For w:footnoteReference and w:endnoteReference, in this format. One that leads nowhere adds nothing.
void BuildNote(WordBuild& build, const Story& story, const XML::Node& reference, std::shared_ptr<Layout::Style> style,
               Layout::Paragraph& into);

// The number of the endnote in hand, which stands in its own text, too
const std::string& GetEndnoteMark(WordBuild& build);

// Whether the endnotes of the section stand at its end, and not at that of the document
bool EndsWithNotes(const WordBuild& build, const XML::Node& section);

// Builds the endnotes that wait for their place.
void BuildEndnotes(WordBuild& build, Layout::ContentNode& into);

}  // namespace qox::OOXML

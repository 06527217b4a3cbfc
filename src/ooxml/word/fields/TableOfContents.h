// Tables of contents that are made anew: of headings, of captions that a SEQ field numbers, or of entries that TC
// fields name. They are filled when the whole document stands.
#pragma once

#include <set>

#include "ooxml/word/fields/FieldKinds.h"

namespace qox::OOXML {

// For the table of field kinds
FieldContent ShowContents(const FieldCall& call);         // TOC
FieldContent RecordContentsEntry(const FieldCall& call);  // TC
FieldContent RecordSequence(const FieldCall& call);       // SEQ

void FillContents(WordBuild& build);

// Tables of contents know paragraphs by their styles.
void RecordStyle(WordBuild& build, const Layout::Paragraph& paragraph, const WordStyle& style);

// They don't show the numbers of endnotes.
void RecordNoteMark(WordBuild& build, const Layout::TextRun& mark);

// What is recorded of an element holds for its copy, too.
void InheritRecords(WordBuild& build, const Layout::Element& element, const Layout::Element& copy);

// Styles whose paragraphs headers show
struct RunningStyles {
  std::set<const WordStyle*> styles;
};
// The name by which headers know the texts of this style, or the numbers of its paragraphs
std::string GetRunningName(const WordStyle& style, bool is_number = false);

}  // namespace qox::OOXML

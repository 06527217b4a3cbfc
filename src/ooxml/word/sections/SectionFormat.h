// The pages of a section as w:sectPr states them.
#pragma once

#include "layout/elements/Section.h"
#include "ooxml/word/document/WordDocument.h"

namespace qox::OOXML {

// `above` is the page of the last section. One that goes on there and names no paper of its own keeps it.
Layout::PageFormat ReadPageFormat(const XML::Node* section, const WordDocument& document,
                                  const Layout::PageFormat* above = nullptr);

Layout::Columns ReadColumns(const XML::Node& section);

Layout::PageBorder ReadPageBorder(const XML::Node& section, const WordColors& colors);

// How footnotes or endnotes are numbered: what the section says counts before what the document says. Either may be
// null.
Layout::NoteNumbering ReadNoteNumbering(const XML::Node* of_document, const XML::Node* of_section,
                                        Layout::NumberFormat otherwise);

// What its lines are multiples of; 0: of nothing
struct TextGrid {
  Layout::Unit line = 0, letter = 0;  // their height, and their length
};
TextGrid ReadTextGrid(const XML::Node& section, Layout::Unit font_size);

std::optional<Layout::LineNumbers> ReadLineNumbers(const XML::Node& section, const WordDocument& document);

Layout::Section::FirstPage ReadFirstPage(const XML::Node& section);

Layout::Section::Start ReadStart(const XML::Node& section, const WordDocument& document);

}  // namespace qox::OOXML

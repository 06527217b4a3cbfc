// A flow document grows from a Word document, element by element. A table says which function builds what.
#pragma once

#include "ooxml/word/document/WordDocument.h"
#include "ooxml/word/fields/WordField.h"
#include "ooxml/word/sections/WordLists.h"
#include "ooxml/word/text/RunFormat.h"
#include "ooxml/word/vml/VmlTypes.h"

namespace qox::OOXML {

// What a table's style says of the text in a cell
struct CellText {
  RunProperties run;
  ParagraphProperties paragraph;
  uint32_t background = 0;
};

// Where we stand. It is passed by value, so that nothing is put back after nested content.
struct Story {
  Layout::ContentNode* into;
  const opc::Part* part;
  std::vector<OpenField>* fields;
  const CellText* cell = nullptr;  // null outside of tables
  std::string link = {};           // that the text leads to
  int depth = 0;                   // tables in each other
};

// The one that was built last, as far as its neighbour below asks
struct LastParagraph {
  uint64_t serial = 0;
  Layout::Paragraph* paragraph = nullptr;  // good while the neighbour has this serial
  const WordStyle* style = nullptr;
  bool drops_space = false;  // towards neighbours of its style
  ParagraphBorders borders = {};
};

struct NoteTexts {
  opc::Part* part = nullptr;
  std::map<int32_t, const XML::Node*> by_id = {};
};
struct WaitingEndnote {
  const XML::Node* text;
  std::string mark;
};

struct WordBuild {
  const WordDocument& document;
  Layout::FlowDocument& flow;
  RunInfo& info;
  WordLists lists;
  RunStyles run_styles = {};
  LastParagraph last = {};
  size_t section = 0;                                                              // that the next block belongs to
  std::map<const opc::Part*, std::shared_ptr<const Layout::Group>> repeated = {};  // headers and footers
  Layout::RepeatedContent header = {}, footer = {};        // that were named last, whether they show or not
  std::optional<NoteTexts> footnotes = {}, endnotes = {};  // once the first one is met
  std::vector<WaitingEndnote> waiting_endnotes = {};
  uint32_t endnote_count = 0;
  std::map<uint64_t, const XML::Node*> frames = {};  // w:framePr by the serials of their paragraphs
  std::string endnote_mark = {};                     // of the one in hand
  VmlTypes vml_types = {};
};

// Each child of the node by its function. One that fails costs itself, with a warning.
void BuildBlocks(WordBuild& build, const Story& story, const XML::Node& parent);

void BuildParagraph(WordBuild& build, const Story& story, const XML::Node& paragraph);
void BuildTable(WordBuild& build, const Story& story, const XML::Node& table);

// Content that the file holds in another format: HTML or plain text.
void BuildChunk(WordBuild& build, const Story& story, const XML::Node& chunk);

// That of a paragraph with a style of the document; null when there is none.
std::shared_ptr<Layout::Style> MakeNamedStyle(WordBuild& build, const Story& story, StringRef id);

// Page numbers, headers and footers. Those that the section doesn't name are those of the last one.
void SetSection(WordBuild& build, const XML::Node& properties, Layout::Section& into);

std::shared_ptr<Layout::FlowDocument> BuildFlowDocument(const WordDocument& document, RunInfo& info);

}  // namespace qox::OOXML

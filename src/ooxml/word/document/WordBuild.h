// A flow document grows from a Word document, element by element. A table says which function builds what.
#pragma once

#include "ooxml/word/WordInput.h"
#include "ooxml/word/document/BuildParts.h"
#include "ooxml/word/document/WordDocument.h"
#include "ooxml/word/document/WordField.h"
#include "ooxml/word/format/RunFormat.h"
#include "ooxml/word/format/WordLists.h"

namespace qox::OOXML {

// What a table's style says of the text in a cell
struct CellText {
  RunProperties run;
  ParagraphProperties paragraph;
  uint32_t background = 0;
  bool is_in_table = true;  // else in a text box
};

// Where we stand. It is passed by value, so that nothing is put back after nested content.
struct Story {
  Layout::ContentNode* into;
  const opc::Part* part;
  std::vector<OpenField>* fields;
  const CellText* cell = nullptr;     // null outside of tables
  std::string link = {};              // that the text leads to
  const XML::Node* change = nullptr;  // that whole paragraphs belong to, see TrackedChanges.h
  int depth = 0;                      // tables in each other
  bool is_repeated = false;           // in a header or footer
  bool is_in_box = false;             // that floats or stands in a line
};

inline bool IsHidden(const Story& story) { return !story.fields->empty() && story.fields->back().Hides(); }

// The one that was built last, as far as its neighbour below asks
struct LastParagraph {
  uint64_t serial = 0;
  Layout::Paragraph* paragraph = nullptr;  // good while the neighbour has this serial
  const WordStyle* style = nullptr;
  bool drops_space = false;  // towards neighbours of its style
  int32_t list = 0;          // that it belongs to; 0: none
  bool has_automatic_after = false;
  size_t section = 0;  // as WordBuild counts them
};

struct WordBuild {
  const WordDocument& document;
  Layout::FlowDocument& flow;
  RunInfo& info;
  WordLists lists;
  RunStyles run_styles = {};
  LastParagraph last = {};
  size_t section = 0;  // that the next block belongs to
  BuildParts parts = {};

  template <class T>
  T& Part() {
    return parts.Get<T>();
  }
};

// Whether pages may end here, unlike in headers, notes and text boxes
inline bool EndsPages(const WordBuild& build, const Story& story) {
  return story.part == build.document.file.main && !story.is_in_box;
}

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

std::shared_ptr<Layout::FlowDocument> BuildFlowDocument(const WordDocument& document, RunInfo& info,
                                                        const ChangeText& change);

}  // namespace qox::OOXML

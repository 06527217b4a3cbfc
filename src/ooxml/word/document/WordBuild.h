// A flow document grows from a Word document, element by element. A table says which function builds what.
#pragma once

#include <array>
#include <set>
#include <unordered_map>

#include "ooxml/word/document/WordDocument.h"
#include "ooxml/word/fields/WordField.h"
#include "ooxml/word/sections/WordLists.h"
#include "ooxml/word/text/Authors.h"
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
  bool is_repeated = false;        // in a header or footer
};

inline bool IsHidden(const Story& story) { return !story.fields->empty() && story.fields->back().Hides(); }

// The one that was built last, as far as its neighbour below asks
struct LastParagraph {
  uint64_t serial = 0;
  Layout::Paragraph* paragraph = nullptr;  // good while the neighbour has this serial
  const WordStyle* style = nullptr;
  bool drops_space = false;  // towards neighbours of its style
  ParagraphBorders borders = {};
  bool is_item = false, has_automatic_after = false;  // of a list; is its space behind
};

// What number fields have counted so far
struct FieldCounters {
  std::vector<int32_t> legal = {};  // the last number of each level: "1.2.3."
  int32_t last = 0;
  bool was_legal = false;
  std::array<int32_t, 11> automatic = {};  // by the levels of headings; the last one is that of other paragraphs
};

// Where a table of contents is to be made anew. Paragraphs are known by their serials.
struct ContentsPlace {
  uint64_t paragraph;  // the table comes in front of it
  FieldInstruction instruction;
};
struct ContentsEntry {
  uint64_t paragraph;
  int32_t level;
  std::string kind, text;
};
struct SequenceEntry {
  uint64_t paragraph;
  std::string name;
};
struct Contents {
  std::vector<ContentsPlace> places = {};
  std::vector<ContentsEntry> entries = {};
  std::vector<SequenceEntry> sequences = {};
  std::unordered_map<uint64_t, const WordStyle*> styles = {};  // of all paragraphs
};

// The text instead of all runs of a content control, and the font where it is a symbol
struct BoundText {
  std::string text = {};
  std::string font = {};
};
struct BoundControl {
  BoundText text = {};
  bool is_bound = false;  // else it keeps its runs
  bool is_shown = false;  // in place of the first one
};

// Which of several elements of the data counts in the row in hand, instead of the first one
struct DataItem {
  std::string path;
  uint32_t number;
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
  uint64_t unended = 0;  // the serial of a paragraph whose end was removed: the next one goes on in it
  size_t section = 0;    // that the next block belongs to
  std::map<const opc::Part*, std::shared_ptr<const Layout::Group>> repeated = {};  // headers and footers
  Layout::RepeatedContent header = {}, footer = {};        // that were named last, whether they show or not
  std::optional<NoteTexts> footnotes = {}, endnotes = {};  // once the first one is met
  std::vector<WaitingEndnote> waiting_endnotes = {};
  std::set<const XML::Node*> known_notes = {};       // footnotes that something refers to
  std::optional<int32_t> next_endnote = {};          // none before the first one
  size_t endnote_section = 0;                        // of the last one
  std::map<uint64_t, const XML::Node*> frames = {};  // w:framePr and w:tblpPr by the serials of what they place
  std::string endnote_mark = {};                     // of the one in hand
  // Texts that several boxes share: their serials by the numbers that they have in a part
  std::map<const opc::Part*, std::map<uint32_t, uint64_t>> linked_texts = {};
  Authors authors = {};                                                    // of tracked changes and comments
  std::vector<int32_t> open_comments = {};                                 // that are about the text in hand
  std::set<int32_t> begun_comments = {};                                   // these, and those that have ended
  std::unordered_map<const XML::Node*, BoundControl> bound_controls = {};  // by w:sdt, once they were met
  std::vector<DataItem> data_items = {};                                   // the outermost one first
  FieldCounters counters = {};
  Contents contents = {};                          // only where they are made anew
  std::set<const WordStyle*> running_styles = {};  // whose paragraphs headers show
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

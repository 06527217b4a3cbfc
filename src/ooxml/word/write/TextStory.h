// Writes the elements of a source tree, as the data have left them, back into the XML that they come from.
#pragma once

#include "base/sys/RunInfo.h"
#include "io/schema/office/w.h"
#include "layout/elements/tables/Table.h"
#include "ooxml/word/made/MadeLists.h"
#include "ooxml/word/made/StatedFormat.h"
#include "ooxml/word/write/OpenWrappers.h"

namespace qox::OOXML {

// A note whose text has changed, or that is there once more
struct FilledNote {
  const XML::Node* reference;          // in the source
  const Layout::ContentNode* content;  // null: as it was
  int32_t id;
};

inline int32_t GetNoteId(const XML::Node& reference) { return reference.Get(XML::w::FtnEdnRef::id).value_or(0); }

// What the parts of a document share while they are written
struct StoryContext {
  const WordDocument& document;
  const SourceTree& source;
  RunInfo& info;
  FreshIds ids;
  MadeLists lists;
  uint32_t pictures = 0;  // that the data have brought along
};

class TextStory {
public:
  TextStory(StoryContext& all, opc::Part& part);

  // Each takes the place of a node of the source.
  void WriteBody(const XML::Node& body);
  void WriteRunning(const XML::Node& root, const Layout::ContentNode& content);  // a header or footer
  // With the ids that the text refers to, in its order. True: there are more than before.
  bool WriteNotes(const XML::Node& root, const std::vector<FilledNote>& notes, const std::vector<int32_t>& references);

  const std::vector<FilledNote>& GetNotes() const { return m_notes; }  // that the text has referred to

private:
  void TakePlace(const XML::Node& node, const XML::Node& copy);
  void DropRelationships(const XML::Node& source);
  void WriteNote(const XML::Node& into, const XML::Node& source, const FilledNote& note);
  void WriteBlocks(const Layout::ContentNode& content, const XML::Node& into);
  void WriteBlock(const Layout::Element& block, OpenWrappers& wrappers);
  void WriteParagraph(const Layout::Paragraph& paragraph, OpenWrappers& wrappers);
  const XML::Node& AddParagraph(const Layout::Paragraph& paragraph, OpenWrappers& wrappers);
  void SetItem(const Layout::Paragraph& paragraph, const XML::Node& made, bool is_new);
  void KeepIndents(const XML::Node& properties);
  void EndSection(const Layout::Section& section, const XML::Node& body, bool is_empty);
  void EndWithParagraph(const XML::Node& into, const XML::Node& source);

  void WriteTable(const Layout::Table& table, const XML::Node& node, const XML::Node& into);
  void WriteCells(const Layout::Element*& cell, const XML::Node& from, const XML::Node& into);
  void WriteSlots(const Layout::Table& table, uint32_t row, const XML::Node& into);
  void WriteCell(const Layout::Element& cell, const XML::Node& node, const XML::Node& made);

  void WritePieces(const Layout::ContentNode& paragraph, const XML::Node& into);
  void WriteText(const Layout::Style& style, StringRef text, OpenWrappers& wrappers);
  const XML::Node& AddRun(const Layout::Style& style, OpenWrappers& wrappers);
  void AddPicture(const Layout::Element& picture, OpenWrappers& wrappers);
  void WriteDrawing(const Layout::ContentNode& box, const XML::Node& node, const XML::Node& into);
  void WriteReference(const Layout::ContentNode& box, const XML::Node& node, const XML::Node& into);

  StatedFormat GetStated(const Layout::Style& style) const;

  StoryContext& m_all;
  const SourceTree& m_source;
  opc::Part& m_part;
  NodeCopies m_copies;
  std::vector<FilledNote> m_notes;
  std::vector<const XML::Node*> m_sections;  // marks that paragraphs have brought along since the last one ended
};

}  // namespace qox::OOXML

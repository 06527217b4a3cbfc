// Text of old Word files as paragraphs and tables: one walk for the body, headers, notes and comments.
//
// Characters that mean something: 1 a picture, 2 the mark of a note, 5 of a comment, 7 the end of a cell or row, 8 a
// drawing, 9 a tab, 11 a line break, 12 a page break or the end of a section, 13 the end of a paragraph, 14 a column
// break, 19 to 21 the beginning, middle and end of a field, 30 a hyphen that doesn't break, 31 one that only shows
// where a line breaks, 40 a sign of another font. Some of them only with the modifier "special".
#pragma once

#include <functional>
#include <map>
#include <set>

#include "io/opc/OfficePackage.h"
#include "legacy/parts/WordNodes.h"
#include "legacy/word/format/FormatSource.h"
#include "legacy/word/format/TextFormat.h"
#include "legacy/word/styles/OldTableFormat.h"

namespace qox::Legacy {

// What all stories of a document share
struct StorySource {
  using PutDrawing = std::function<void(XML::Tree& tree, const XML::Node& run, opc::Part& part, uint32_t position,
                                        const ModifierLists& modifiers)>;

  explicit StorySource(const OldWordFile& file)
      : file(file), formats(file), text_left(kMostShared * file.GetText().size()) {}

  const OldWordFile& file;
  FormatSource formats;
  std::vector<uint32_t> footnotes, endnotes;  // where their marks stand in the body
  std::vector<std::string> authors;           // of marked changes
  PutDrawing put_picture, put_drawing;        // for the characters 1 and 8; null: they are left out
  // What ends with the last paragraph of a section; null: sections don't count, as in notes.
  std::function<void(XML::Tree& tree, const XML::Node& section, size_t number)> put_section;
  struct Mark {
    uint32_t position;
    int number;
    bool is_end;
    std::string name;
  };
  std::vector<Mark> bookmarks;             // by positions
  std::set<uint32_t>* sessions = nullptr;  // takes those in which text was edited; null: nobody asks
  // In damaged files, any number of notes and boxes may have the same text. What goes beyond this is left out.
  static constexpr uint64_t kMostShared = 10;  // times
  mutable uint64_t text_left;
};

class StoryWriter {
public:
  enum class Kind : uint8_t { body, header, footnote, endnote, comment, text_box };

  StoryWriter(const StorySource& source, opc::Part& part, XML::Tree& tree, Kind kind)
      : m_source(source), m_file(source.file), m_part(part), m_tree(tree), m_kind(kind) {}

  // At least an empty paragraph
  void Write(const XML::Node& parent, OldWordFile::Range range);

private:
  // What the marks of a paragraph say of tables
  struct Place {
    int depth = 0;
    bool ends_cell = false, ends_row = false;
    uint32_t formatted_in = 0;  // which session did that
  };

  Place FindPlace(size_t paragraph) const;
  const Place& GetPlace(size_t paragraph) const { return m_places[paragraph - m_first]; }
  void WriteBlocks(const XML::Node& parent, size_t first, size_t last, int depth);
  size_t WriteTable(const XML::Node& parent, size_t first, size_t last, int depth);
  void WriteRow(const XML::Node& table, size_t first, size_t end, int depth, const OldRow& row,
                const TableEdges& edges);
  size_t FindEnd(size_t first, size_t last, int depth, bool Place::*mark) const;
  void WriteParagraph(const XML::Node& parent, size_t number);
  void PutSection(const XML::Node& properties, uint32_t end);
  void WriteRuns(const XML::Node& paragraph, uint32_t begin, uint32_t end, uint16_t style);
  void NoteSession(const XML::Node& node, XML::Name attribute, uint32_t session);
  void WriteMarks(const XML::Node& paragraph, uint32_t position);
  void WriteRun(const XML::Node& paragraph, uint32_t begin, uint32_t end, const ModifierLists& modifiers,
                uint16_t style);
  void PutText(const XML::Node& properties, const ModifierLists& modifiers, uint16_t style,
               const TextRevision& revision);
  void Describe(const XML::Node& change, const TextRevision& revision);
  const XML::Node& OpenRevision(const XML::Node& paragraph, const TextRevision& revision);
  void WriteSpecial(const XML::Node& run, uint32_t position, const ModifierLists& modifiers);
  bool WriteBreak(const XML::Node& run, uint32_t position, const ModifierLists& modifiers);
  void WriteLineBreak(const XML::Node& run, const ModifierLists& modifiers);
  void WriteField(const XML::Node& run, uint32_t position);
  void WriteNoteMark(const XML::Node& run, uint32_t position);
  void WriteSymbol(const XML::Node& run, const ModifierLists& modifiers);
  void WriteText(const XML::Node& run, std::u16string& text, bool is_deleted);

  const StorySource& m_source;
  const OldWordFile& m_file;
  opc::Part& m_part;
  XML::Tree& m_tree;
  Kind m_kind;
  OldWordFile::Range m_range;
  size_t m_first = 0;           // paragraph of the range
  std::vector<Place> m_places;  // of its paragraphs
  std::vector<bool> m_fields;   // those that are open: whether their instruction goes on
  int m_comment = 0, m_revision = 0;
};

}  // namespace qox::Legacy

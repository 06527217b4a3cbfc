// A text of an RTF document: its body, a header, a note, what stands in a shape. All are the same walk through groups;
// what others than text hold is read elsewhere.
#pragma once

#include <deque>

#include "legacy/rtf/blocks/RtfTables.h"
#include "legacy/rtf/format/RtfProperties.h"
#include "legacy/rtf/format/RtfWords.h"
#include "legacy/rtf/read/RtfText.h"
#include "legacy/rtf/story/RtfDocument.h"
#include "legacy/rtf/story/RtfPieces.h"

namespace qox::Legacy {

class RtfStory {
public:
  enum class Kind : uint8_t { body, header, footnote, endnote, text_box };

  RtfStory(RtfDocument& document, opc::Part& part, XML::Tree& tree, const XML::Node& parent, Kind kind);

  // Up to the end of the group that is open. At least one paragraph comes out.
  void Read();

private:
  enum class Mode : uint8_t { shown, label, instruction, hidden };
  enum class Script : uint8_t { none, low, high, asian, complex };  // in the order of fonts

  // What a group keeps to itself
  struct State {
    RtfShared<RtfTextFormat> text;
    RtfShared<RtfParagraphFormat> paragraph;
    uint32_t code_page = e_page_western;
    int32_t replaced = 1;    // characters behind one that is told by its number
    int32_t tab_leader = 0;  // of the next positional tab
    Mode mode = Mode::shown;
    Script script = Script::none;  // whose font comes next
    RtfTarget border_target = RtfTarget::action;
    uint8_t border = 0;  // the field that border words change
    bool is_deleted = false, is_nested_row = false, is_default_text = false, is_default_paragraph = false;
  };
  struct Field {
    size_t group;     // how many are open around it
    Mode outer_mode;  // which its result has
    std::string instruction{}, form_kind{};
    RtfShared<RtfTextFormat> format{};  // of the instruction, which new results take
    std::unique_ptr<XML::Tree> form{};
    bool has_others = false;  // fields in the instruction
    bool is_known = false;    // what becomes of it
    bool is_open = false;     // its beginning is written, and wants an end
  };

  void ReadToken(const RtfToken& token);
  void CloseGroup();
  void ReadWord(const RtfToken& token, bool is_optional);
  void ChangeFormat(const RtfWord& word, const RtfToken& token);
  void Do(const RtfWord& word, const RtfToken& token);
  bool DoGroup(const RtfWord& word);
  bool DoText(const RtfWord& word, const RtfToken& token);
  bool DoTable(RtfAction action, const RtfToken& token);
  void DoFormat(const RtfWord& word, const RtfToken& token);
  void DoDocument(RtfAction action, int32_t value);

  RtfRow& GetRow() { return m_state.is_nested_row ? m_nested_row : m_row; }
  RtfParagraphFormat& EditParagraph() {
    return m_state.is_default_paragraph ? m_header.default_paragraph : m_state.paragraph.Edit();
  }
  RtfPieces& GetPieces() { return m_state.mode == Mode::label ? m_label : m_pieces; }
  RtfPiece MakePiece(XML::Name element, std::vector<std::pair<XML::Name, std::string>> attributes = {}) const;
  void Add(RtfPiece piece);
  void AddField(StringRef instruction, StringRef result = {});  // with a result, if pages don't know it
  void Flush();                                                 // what was read of a text, before its look changes
  void UpdateCodePages();
  void SetFont(int32_t font);
  void SetOtherFont(int32_t font);

  size_t GetDepth() const;  // of the tables around the paragraph
  const XML::Node& EndParagraph(size_t depth);
  void EndSection(const XML::Node& parent);
  void Finish();

  void ReadHeader(size_t slot);
  void ReadNote();
  void AddNoteMark();
  void AddPicture();
  void AddShape();
  void BeginField();
  void ReadResult();
  void OpenField(Field& field);
  void EndField();

  RtfDocument& m_document;
  RtfReader& m_reader;
  RtfHeader& m_header;
  opc::Part& m_part;
  XML::Tree& m_tree;
  const XML::Node& m_parent;
  Kind m_kind;
  RtfTables m_tables;
  RtfText m_text;
  RtfPieces m_pieces, m_label;  // the label is what a list gave when the file was written
  State m_state;
  std::deque<State> m_groups;
  std::vector<Field> m_fields;
  size_t m_open_fields = 0;
  RtfRow m_row, m_nested_row;
  RtfSection m_section;
  size_t m_column = 0;                            // that words about columns mean
  std::array<std::string, 8> m_headers;           // relationships of those that the section has, by what they are for
  bool m_is_begin = true, m_is_optional = false;  // of a group
  bool m_has_blocks = false;
};

}  // namespace qox::Legacy

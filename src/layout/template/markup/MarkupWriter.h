// Writes paragraphs, lists and tables into a document, at a run of its text.
//
// What comes before the first block goes on in the paragraph of the run. The first block splits that: the blocks stand
// between its halves, and the run begins the second one.
#pragma once

#include <map>
#include <optional>
#include <vector>

#include "layout/document/FlowDocument.h"
#include "layout/elements/tables/Table.h"

namespace qox::Layout {

class MarkupWriter {
public:
  static constexpr uint32_t kLinkColor = 0xFF0000FF;

  // Without a style, new paragraphs look like the one that the run stands in. Headings have those of the document,
  // unless these are ignored or missing.
  MarkupWriter(TextRun& place, FlowDocument& document, std::shared_ptr<Style> style, bool ignores_headings);

  // Adding content begins a paragraph where none is open.
  void AddText(StringRef text);
  void AddSpace();  // one, however often it is called, and none at the ends of a line
  void BreakLine();

  void BeginParagraph() { BeginParagraph(m_flow.style); }
  void BeginParagraph(const std::shared_ptr<Style>& style);
  void BeginHeading(int level);  // from 1 to 6
  void EndParagraph() { m_is_open = false; }
  bool IsOpen() const { return m_is_open; }
  void AddRule();

  ListLevel& BeginList(bool is_numbered);
  void EndList();
  bool IsInList() const { return m_lists.size() > m_flow.lists; }
  uint32_t GetListDepth() const { return m_lists.back().item.level; }
  void BeginItem();
  void EndItem();

  Table& BeginTable();
  void EndTable();
  bool IsInTable() const { return !m_tables.empty(); }
  void AddRow();
  TableCell& AddCell(uint32_t columns, uint32_t rows, bool is_heading);

  // What is stated for the text that comes next, over the style of its paragraph; may be null.
  const std::shared_ptr<Style>& GetFormat() const { return m_format; }
  void SetFormat(std::shared_ptr<Style> format);
  Style& ChangeFormat();
  double GetFontSize() { return ToPoints(GetTextStyle()->Get<&ResolvedFormat::size>()); }

private:
  struct Flow {  // where new blocks go
    ContentNode* node;
    Element* before;  // null: at the end
    std::shared_ptr<Style> style;
    size_t lists = 0;  // that are open around it
  };
  struct List {
    ListItem item;
    bool has_item = false;  // is open
  };
  struct OpenTable {
    Table* table;
    Flow outer;
    uint32_t row = 0, columns = 0;                // of the row in hand, which are counted from 1
    uint32_t from_above = 0;                      // cells that reach into it
    std::map<uint32_t, uint32_t> last_rows = {};  // how many cells end with a row
  };

  void Append(StringRef text, const std::shared_ptr<Style>& style);
  void SplitParagraph();
  void JoinItem();
  void CompleteItem();
  void EndCell();
  void CountCells(uint32_t count);
  const std::shared_ptr<Style>& GetTextStyle();

  FlowDocument& m_document;
  const bool m_ignores_headings;
  TextRun& m_place;
  Flow m_flow;
  Paragraph* m_paragraph;  // that takes the text
  bool m_is_split = false;
  Paragraph* m_rest = nullptr;              // what stood behind the run, once the paragraph is split
  bool m_is_open = true;                    // it takes more text
  bool m_has_text = false;                  // does its last line have some of ours?
  TextRun* m_run = nullptr;                 // the last one; null: not in this paragraph
  std::shared_ptr<Style> m_space;           // that of one that waits for the next text; null: none does
  std::shared_ptr<Style> m_format;          // see GetFormat
  std::shared_ptr<Style> m_text_style;      // what both come to; null: not known yet
  std::shared_ptr<Style> m_paragraph_text;  // the style of text in the paragraph
  std::vector<List> m_lists;
  std::vector<OpenTable> m_tables;
  uint32_t m_cells = 0;  // of all tables
};

}  // namespace qox::Layout

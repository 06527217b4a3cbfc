// What a cell shows, as a paragraph in the look of the cell.
#pragma once

#include "layout/elements/Paragraph.h"
#include "ooxml/sheet/cells/Sheet.h"
#include "ooxml/sheet/cells/TextMeter.h"

namespace qox::Sheets {

struct ShownValue {
  std::string text;
  std::optional<uint32_t> color = {};
  std::string fill = {};      // the character that fills the rest of the cell; empty: none
  uint32_t fill_place = 0;    // in the text
  bool is_general = false;    // a number with as many digits as there is room for
  bool is_formatted = false;  // else the stored text shows, with the looks of its pieces
};

constexpr Layout::Unit kCellPadding = 60;  // on the left and on the right

bool IsNumber(const Cell& cell);       // also a date
bool IsWrapped(const CellLook& look);  // else the text stands in one line

class CellTexts {
public:
  // The source must outlive it.
  CellTexts(CellSource& source, RunInfo& info) : m_source(source), m_meter(info) {}

  ShownValue Show(const Cell& cell, const CellLook& look);
  static Layout::Justification FindSide(const Cell& cell, const CellLook& look, bool right_to_left);

  // Null when nothing is seen. `room` is the width between the paddings, `height` that of the line; 0: the font's own.
  Layout::Paragraph* Add(Layout::ContentNode& into, const Sheet& sheet, CellPlace place, const Cell& cell,
                         const CellLook& look, Layout::Unit room, Layout::Unit height = 0);

  // As much of a text in one line as is seen in so much room, and a bit more
  StringRef CutToRoom(StringRef text, const CellLook& look, Layout::Unit room, bool keeps_end);

  // Of its longest line
  Layout::Unit MeasureWidth(const Sheet& sheet, CellPlace place, const Cell& cell, const CellLook& look);
  Layout::Unit MeasureHeight(const Sheet& sheet, CellPlace place, const Cell& cell, const CellLook& look,
                             Layout::Unit room);
  // True only for text that needn't be measured
  bool SurelyFits(StringRef text, const CellLook& look, Layout::Unit room);
  Layout::Unit GetLineHeight(const CellLook& look);

  TextMeter& GetMeter() { return m_meter; }

private:
  struct StyleKey {
    const CellLook* look;
    Layout::Justification side;
    Layout::Overflow overflow;
    Layout::Unit height;
    friend auto operator<=>(const StyleKey&, const StyleKey&) = default;
  };
  const std::shared_ptr<Layout::Style>& GetStyle(const StyleKey& key);
  const std::array<uint16_t, 128>& MeasureLetters(const CellLook& look);
  void AddPieces(Layout::Paragraph& paragraph, const std::vector<TextPiece>& pieces, StringRef link, double scale);
  // Of letters that are made smaller so that the cell holds them; 1 for others
  double FindScale(const Sheet& sheet, CellPlace place, const Cell& cell, const CellLook& look, Layout::Unit room);

  CellSource& m_source;
  TextMeter m_meter;
  std::map<StyleKey, std::shared_ptr<Layout::Style>> m_styles;
  std::map<const CellLook*, std::array<uint16_t, 128>> m_letters;  // how wide they are
  std::map<const CellLook*, Layout::Unit> m_heights;
};

// A format for text, in a style that may have other properties, too
void PutTextLook(const TextLook& look, Layout::Style& style);

}  // namespace qox::Sheets

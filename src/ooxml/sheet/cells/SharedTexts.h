// The texts of cells, which a workbook stores once, in a list of its own or in the cell.
#pragma once

#include <deque>
#include <span>
#include <vector>

#include "base/memory/SlabAllocator.h"
#include "io/opc/OfficePackage.h"
#include "ooxml/sheet/looks/CellStyles.h"

namespace qox::Sheets {

struct TextPiece {
  StringRef text;
  std::optional<TextLook> look;  // over that of the cell
};

struct StoredText {
  StringRef text;
  const std::vector<TextPiece>* pieces = nullptr;  // null: it is all in the look of the cell
};

class TextStore {
public:
  StringRef Keep(StringRef text) { return CopyText(m_memory, text); }
  StringRef KeepDecoded(StringRef text);  // from the way in which XML carries control characters
  StoredText Read(const XML::Node& text, const CellColors& colors);  // of x:si or x:is

private:
  SlabAllocator m_memory{1 << 16};
  std::deque<std::vector<TextPiece>> m_pieces;
};

class SharedTexts {
public:
  SharedTexts(const opc::Part* part, const CellColors& colors);  // null: there are none

  const StoredText* Find(uint32_t number) const { return number < m_texts.size() ? &m_texts[number] : nullptr; }

private:
  TextStore m_store;
  std::vector<StoredText> m_texts;
};

}  // namespace qox::Sheets

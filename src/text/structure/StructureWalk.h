// Tells the structure of a page's text: paragraphs, tables with rows and cells, recognized zones, lines.
#pragma once

#include "text/page/LineWalk.h"

namespace qox::PDF::Text {

struct iStructureTaker {
  // Between these come lines and zones.
  virtual void BeginParagraph() = 0;
  virtual void EndParagraph() = 0;
  virtual void Add(const LineView& line) = 0;  // zones may stand among its words
  virtual void Add(const Zone& zone) = 0;

  virtual void BeginTable(const Table& table) = 0;
  virtual void BeginRow() = 0;
  virtual void BeginCell(const TableCell* cell) = 0;  // null: the table has none in this place
  virtual void EndCell() = 0;
  virtual void EndRow() = 0;
  virtual void EndTable() = 0;

protected:
  ~iStructureTaker() = default;
};

void WalkStructure(const PageText& text, iStructureTaker& taker);

const Zone& GetZone(const PageText& text, size_t unit);  // that the unit stands for

}  // namespace qox::PDF::Text

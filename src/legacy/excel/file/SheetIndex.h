// Where what lies in a sheet of an old Excel file: the first of two times that it is read. Cells stay in the file until
// somebody wants the rows.
//
// What stands for a user's own view of the sheet is passed over, and charts count as a part of the objects.
#pragma once

#include <unordered_map>

#include "legacy/excel/file/BiffIndex.h"
#include "legacy/excel/file/CellNames.h"

namespace qox::Legacy {

class SheetIndex {
public:
  struct Piece {  // records of one row that follow each other; a row may have several
    uint16_t row;
    uint32_t begin, end;
  };

  SheetIndex() = default;
  explicit SheetIndex(Bytes records);  // with the `begin` of its part

  const BiffIndex& GetRecords() const noexcept { return m_records; }         // but for those of cells and objects
  const std::vector<Piece>& GetPieces() const noexcept { return m_pieces; }  // by rows
  Bytes GetPiece(const Piece& piece) const { return m_stream.subspan(piece.begin, piece.end - piece.begin); }
  Bytes GetObjects() const noexcept { return m_objects; }            // from the first to the last record of them
  uint16_t GetLastColumn() const noexcept { return m_last_column; }  // that has a cell

  double GetRowHeight(uint16_t row) const;  // in points

  // A shared or array formula, by the cell that comes with it
  const Biff* FindFormula(OldCell home) const;

private:
  void AddCells(const Biff& record, size_t begin, size_t end);

  Bytes m_stream;
  BiffIndex m_records{{}};
  std::vector<Piece> m_pieces;
  Bytes m_objects;
  uint16_t m_last_column = 0;
  OldCell m_last_formula;
  std::unordered_map<uint32_t, Biff> m_formulas;  // by row and column
};

}  // namespace qox::Legacy

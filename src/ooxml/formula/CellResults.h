// The results of cells with formulas, evaluated when somebody first asks for them:
//
//   const Scalar& Get(Cell cell) override { return m_results.Get(Find(cell), *this, cell); }
//
// A running total is a chain as long as its column. So that it doesn't fill the stack, a cell that lies too deep is
// evaluated on its own, and then all that wait for it, from the inmost on.
#pragma once

#include "ooxml/formula/SheetFormula.h"

namespace qox::Calc {

// An array formula: one for many cells
struct ComputedArray {
  Cell first, size;
  std::vector<Scalar> results = {};  // by rows; none: it isn't evaluated yet
  bool is_running = false, is_circular = false;
};

struct ComputedCell {
  std::shared_ptr<const Formula> formula;     // gone once the result is there
  std::shared_ptr<ComputedArray> array = {};  // that the cell is part of; null: it is a usual one
  Scalar result = {};
  enum class State : uint8_t { unknown, running, waiting, known } state = State::unknown;
  bool is_circular = false;
};

class CellResults {  // of one workbook
public:
  explicit CellResults(iWorkbook& workbook) : m_workbook(workbook) {}

  const Scalar& Get(ComputedCell& cell, iCells& sheet, Cell at);
  bool HasCircle() const { return m_has_circle; }  // cells that refer to each other count as 0

private:
  struct Task {
    ComputedCell* cell;
    iCells* sheet;
    Cell at;
  };
  Scalar GetFromArray(const Task& task);
  void Run(const Task& task);
  void RunAll(const Task& task);

  iWorkbook& m_workbook;
  std::vector<Task> m_left;       // those that wait for a cell which lies too deep, from the inmost on
  const char* m_stack = nullptr;  // its place when the first cell was asked for; null: none is being evaluated
  bool m_has_circle = false;
};

}  // namespace qox::Calc

#include "ooxml/formula/CellResults.h"

#include "ooxml/formula/FormulaValue.h"

namespace qox::Calc {

namespace {

using State = ComputedCell::State;

// Of cells in each other. One counts for as many more as its formula has brackets in each other.
constexpr uint32_t kDeepest = 200;

}  // namespace

const Scalar& CellResults::Get(ComputedCell& cell, iCells& sheet, Cell at) {
  static const Scalar kNothing = 0.0;
  if (cell.state == State::known) return cell.result;
  if (cell.state != State::unknown) {
    cell.state = cell.state == State::waiting ? State::waiting : State::circular;
    m_has_circle = true;
    return kNothing;
  }
  const Task task{&cell, &sheet, at};
  if (m_depth == 0) {
    RunAll(task);
  } else if (m_depth > kDeepest) {
    throw task;
  } else {
    Run(task);
  }
  return cell.result;
}

void CellResults::Run(const Task& task) {
  ComputedCell& cell = *task.cell;
  const uint32_t depth = 1 + cell.formula->GetDepth();
  const State before = cell.state;
  cell.state = State::running;
  m_depth += depth;
  try {
    cell.result = cell.formula->Evaluate(&m_workbook, task.sheet, task.at);
  } catch (...) {
    m_depth -= depth;
    cell.state = before;
    throw;
  }
  m_depth -= depth;
  if (cell.state == State::circular) cell.result = 0.0;
  if (IsEmpty(cell.result)) cell.result = 0.0;  // as "=A1" shows an empty cell
  cell.state = State::known;
  cell.formula.reset();
}

void CellResults::RunAll(const Task& first) {
  std::vector<Task> waiting{first};
  while (!waiting.empty()) {
    const Task task = waiting.back();
    try {
      Run(task);
      waiting.pop_back();
    } catch (const Task& source) {
      task.cell->state = State::waiting;
      waiting.push_back(source);
    } catch (...) {
      for (const Task& left : waiting) left.cell->state = State::unknown;
      throw;
    }
  }
}

}  // namespace qox::Calc

/*
 * Evaluates formulas on demand and remembers their results. Get starts RunAll for the outermost
 * cell; cells asked for meanwhile are run by nested calls, until the stack gets too deep. Then a
 * Task is thrown, each Run on the way out notes its cell in m_left, and RunAll continues from its
 * own list.
 */
#include "ooxml/formula/CellResults.h"

#include "ooxml/formula/FormulaValue.h"

namespace qox::Calc {

namespace {

using State = ComputedCell::State;

// Of the stack, for cells in each other. Names may make their formulas deeper than they look.
constexpr ptrdiff_t kMostBytes = 256 << 10;

class Running {  // also ends with an exception
public:
  explicit Running(bool& flag) : m_flag(flag) { m_flag = true; }
  Running(const Running&) = delete;
  Running& operator=(const Running&) = delete;
  ~Running() { m_flag = false; }

private:
  bool& m_flag;
};

// Stacks grow downwards on the usual platforms, so a deeper call has a lower address.
const char* GetStackPlace() { return static_cast<const char*>(__builtin_frame_address(0)); }

}  // namespace

const Scalar& CellResults::Get(ComputedCell& cell, iCells& sheet, Cell at) {
  static const Scalar kNothing = 0.0;
  if (cell.state == State::known) return cell.result;
  // Running or waiting means that the cell is needed for its own result.
  if (cell.state != State::unknown) {
    cell.is_circular = m_has_circle = true;
    return kNothing;
  }
  const Task task{&cell, &sheet, at};
  if (!m_stack) {
    RunAll(task);
  } else if (m_stack - GetStackPlace() > kMostBytes) {
    throw task;
  } else {
    Run(task);
  }
  return cell.result;
}

Scalar CellResults::GetFromArray(const Task& task) {
  ComputedArray& array = *task.cell->array;
  if (array.is_running) {  // its formula asks for one of its own cells
    array.is_circular = m_has_circle = true;
    return 0.0;
  }
  if (array.results.empty()) {
    const Running running(array.is_running);
    array.results = task.cell->formula->EvaluateArray(&m_workbook, task.sheet, array.first, array.size);
    // A circle anywhere in the array makes all its cells 0.
    if (array.is_circular) array.results.assign(array.results.size(), 0.0);
  }
  // With three columns from row 2, column 1 on, the cell at row 3, column 2 has index 3 + 1 = 4.
  const size_t index = size_t{task.at.row - array.first.row} * array.size.column + task.at.column - array.first.column;
  return index < array.results.size() ? array.results[index] : Scalar(Error::na);
}

void CellResults::Run(const Task& task) {
  ComputedCell& cell = *task.cell;
  cell.state = State::running;
  try {
    cell.result = cell.array ? GetFromArray(task) : cell.formula->Evaluate(&m_workbook, task.sheet, task.at);
  } catch (const Task&) {
    cell.state = State::waiting;
    m_left.push_back(task);
    throw;
  } catch (...) {
    // Back to unknown, or the next request would take the cell for a circle.
    cell.state = State::unknown;
    throw;
  }
  if (cell.is_circular) cell.result = 0.0;
  if (IsEmpty(cell.result)) cell.result = 0.0;  // as "=A1" shows an empty cell
  cell.state = State::known;
  cell.formula.reset();
}

void CellResults::RunAll(const Task& first) {
  std::vector<Task> waiting{first};
  m_stack = GetStackPlace();
  while (!waiting.empty()) {
    const Task task = waiting.back();
    try {
      Run(task);
      waiting.pop_back();
    } catch (const Task& source) {
      m_left.pop_back();  // this task, which waits already
      // If A needs B, B needs C and C finds D too deep, m_left holds C, B, A. Without A, the list
      // becomes A, B, C, D, and D runs next.
      waiting.insert(waiting.end(), m_left.rbegin(), m_left.rend());
      waiting.push_back(source);
      m_left.clear();
    } catch (...) {
      for (const Task& left : waiting) left.cell->state = State::unknown;
      m_stack = nullptr;
      throw;
    }
  }
  m_stack = nullptr;
}

}  // namespace qox::Calc

#include "pdf/colour/CalculatorFunction.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string_view>

#include "base/core/Exception.h"
#include "pdf/colour/NumberArrays.h"
#include "sdf/doc/Document.h"
#include "sdf/read/Parser.h"

namespace qox::PDF {
namespace {

using Op = CalculatorFunction::Op;
using Instruction = CalculatorFunction::Instruction;

constexpr std::string_view kNames[] = {"abs", "add",  "and", "atan",   "bitshift", "ceiling", "copy",  "cos",   "cvi",
                                       "cvr", "div",  "dup", "eq",     "exch",     "exp",     "false", "floor", "ge",
                                       "gt",  "idiv", "if",  "ifelse", "index",    "le",      "ln",    "log",   "lt",
                                       "mod", "mul",  "ne",  "neg",    "not",      "or",      "pop",   "roll",  "round",
                                       "sin", "sqrt", "sub", "true",   "truncate", "xor"};

constexpr size_t kLongProgram = 80;  // slower than looking up what it gave before
constexpr double kDegree = std::numbers::pi / 180;

class Compiler {
public:
  Compiler(SDF::Document* doc, Filters::Filter& text, std::vector<Instruction>& program)
      : m_parser(doc, text), m_program(program) {}

  void Run() {
    Step();
    QOX_REQUIRE(m_program.size() == 1 && m_program[0].op == Op::Begin, "Invalid PostScript function");
    while (Step()) {
    }
    QOX_REQUIRE(m_open.size() == 1,
                "Invalid PostScript function. if/ifelse statements don't match the procedure brackets.");
  }

private:
  // Takes the values before a keyword, and that; false at the end of the text.
  bool Step() {
    const std::string_view keyword = m_parser.ParseToKeyword(true).View();
    if (keyword.empty()) return false;
    for (size_t i = 0; i < m_parser.m_operand_stack.Size(); ++i) AddValue(i);
    if (keyword == "{") {
      m_open.push_back(m_program.size());
      m_program.push_back({Op::Begin, 0, 0});
    } else if (keyword == "if") {
      Close(Op::If, m_program.size());
    } else if (keyword == "ifelse") {
      const size_t otherwise = m_open.empty() ? 0 : m_open.back();
      Close(Op::Jump, m_program.size());  // from the end of the first procedure over the second one
      Close(Op::Ifelse, otherwise + 1);
    } else if (keyword != "}") {
      const auto name = std::find(std::begin(kNames), std::end(kNames), keyword);
      QOX_REQUIRE(name != std::end(kNames), "Unknown operator: %s encountered in a PostScript function",
                  std::string(keyword).c_str());
      m_program.push_back({static_cast<Op>(name - std::begin(kNames)), 0, 0});
    }
    return true;
  }

  void AddValue(size_t index) {
    SDF::OperandStack& values = m_parser.m_operand_stack;
    if (values.IsNumberAt(index)) return m_program.push_back({Op::Number, values.GetNumberAt(index), 0});
    const SDF::Obj& value = *values.GetObjAt(index);
    QOX_REQUIRE(value.IsBool(), "Invalid operand to a PostScript function");
    m_program.push_back({value.GetBool() ? Op::True : Op::False, 0, 0});
  }

  // The beginning of the last open procedure decides whether it runs.
  void Close(Op op, size_t target) {
    QOX_REQUIRE(!m_open.empty(), "Invalid PostScript function");
    m_program[m_open.back()] = {op, 0, static_cast<uint32_t>(target)};
    m_open.pop_back();
  }

  SDF::Parser m_parser;
  std::vector<Instruction>& m_program;
  std::vector<size_t> m_open;  // where the open procedures begin
};

struct Value {
  double number;
  Op type;  // Number, True or False
};

[[noreturn, gnu::cold]] void Fail(const char* condition) {
  Common::Throw(condition, __LINE__, __FILE__, "qox::PDF::Funct::PostScript::Execute", "%s", "");
}

bool IsInt32(const Value& value) { return value.type == Op::Number && value.number == ToInt32(value.number); }

// A condition that is a number holds when it is 0: odd, but files may rely on it.
bool IsTrue(const Value& value) { return value.type == Op::Number ? value.number == 0 : value.type == Op::True; }

Op Boolean(bool value) { return value ? Op::True : Op::False; }

double Angle(double y, double x) {
  double degrees = std::atan2(y, x) / kDegree;
  if (degrees < 0) degrees += 360;
  return degrees < 360 ? degrees : 0;
}

double Shift(int32_t value, int32_t by) {
  if (by > 0) return static_cast<int32_t>(static_cast<uint32_t>(value) << (by & 31));
  if (by < 0) return static_cast<uint32_t>(value) >> (-static_cast<int64_t>(by) & 31);
  return value;
}

void Combine(Op op, Value& a, const Value& b) {
  if (IsInt32(a) && IsInt32(b)) {
    const int32_t x = ToInt32(a.number), y = ToInt32(b.number);
    a.number = op == Op::And ? x & y : op == Op::Or ? x | y : x ^ y;
  } else {
    const bool x = IsTrue(a), y = IsTrue(b);
    a.type = Boolean(op == Op::And ? x && y : op == Op::Or ? x || y : x != y);
  }
}

bool AreEqual(const Value& a, const Value& b) {
  return b.type == Op::Number ? a.number == b.number : (a.type == Op::True) == (b.type == Op::True);
}

// Operators with one operand, which the result replaces
void Apply(Op op, Value& a) {
  double& x = a.number;
  switch (op) {
    case Op::Abs:
      x = x < 0 ? -x : x;
      break;
    case Op::Ceiling:
      x = std::ceil(x);
      break;
    case Op::Cos:
      x = std::cos(x * kDegree);
      break;
    case Op::Cvi:
      x = ToInt32(x);
      break;
    case Op::Floor:
      x = std::floor(x);
      break;
    case Op::Ln:
      x = x > 0 ? std::log(x) : x;
      break;
    case Op::Log:
      x = x > 0 ? std::log10(x) : x;
      break;
    case Op::Neg:
      x = -x;
      break;
    case Op::Not:
      if (a.type == Op::Number)
        x = ~ToInt32(x);
      else
        a.type = Boolean(a.type == Op::False);
      break;
    case Op::Round:
      x = x >= 0 ? std::floor(x + 0.5) : std::ceil(x - 0.5);
      break;
    case Op::Sin:
      x = std::sin(x * kDegree);
      break;
    case Op::Sqrt:
      x = x >= 0 ? std::sqrt(x) : x;
      break;
    default:
      x = std::trunc(x);
      break;
  }
}

// With two operands: the result replaces the lower one. What can't be divided stays.
void Apply(Op op, Value& a, const Value& b) {
  double& x = a.number;
  const double y = b.number;
  switch (op) {
    case Op::Add:
      x += y;
      break;
    case Op::Sub:
      x -= y;
      break;
    case Op::Mul:
      x *= y;
      break;
    case Op::Div:
      x = y == 0 ? x : x / y;
      break;
    case Op::Idiv:
      if (const int64_t divisor = ToInt32(y)) x = static_cast<double>(ToInt32(x) / divisor);
      break;
    case Op::Mod:
      if (const int64_t divisor = ToInt32(y)) x = static_cast<double>(ToInt32(x) % divisor);
      break;
    case Op::Exp:
      x = std::pow(x, y);
      break;
    case Op::Atan:
      x = Angle(x, y);
      break;
    case Op::Bitshift:
      x = Shift(ToInt32(x), ToInt32(y));
      break;
    case Op::Eq:
      a.type = Boolean(AreEqual(a, b));
      break;
    case Op::Ne:
      a.type = Boolean(!AreEqual(a, b));
      break;
    case Op::Ge:
      a.type = Boolean(x >= y);
      break;
    case Op::Gt:
      a.type = Boolean(x > y);
      break;
    case Op::Le:
      a.type = Boolean(x <= y);
      break;
    case Op::Lt:
      a.type = Boolean(x < y);
      break;
    default:
      Combine(op, a, b);
      break;
  }
}

// The values lie between `bottom` and `top`, which points behind the last one. There is room for all that the program
// can push.
class Machine {
public:
  explicit Machine(Value* bottom) noexcept : m_bottom(bottom), m_top(bottom) {}

  void Push(Value value) { *m_top++ = value; }
  bool IsEmpty() const { return m_top == m_bottom; }
  Value Pop() { return *--m_top; }

  void Run(const std::vector<Instruction>& program) {
    for (size_t i = 0; i < program.size();) {
      const Instruction& now = program[i++];
      switch (now.op) {
        case Op::Begin:
        case Op::Cvr:
          break;
        case Op::Number:
        case Op::True:
        case Op::False:
          Push({now.value, now.op});
          break;
        case Op::Jump:
          i = now.target;
          break;
        case Op::If:
          Need(1);
          if (Pop().type == Op::False) i = now.target;
          break;
        case Op::Ifelse:
          Need(1);
          if (Pop().type != Op::True) i = now.target;
          break;
        case Op::Pop:
          if (!IsEmpty()) --m_top;
          break;
        case Op::Dup:
          Need(1);
          Push(m_top[-1]);
          break;
        case Op::Exch:
          if (Depth() < 2) Fail("stack_sz>=2");
          std::swap(m_top[-1], m_top[-2]);
          break;
        case Op::Copy:
          Copy();
          break;
        case Op::Index:
          Index();
          break;
        case Op::Roll:
          Roll();
          break;
        case Op::And:
        case Op::Or:
        case Op::Xor:
          if (Depth() < 2) Fail("sz>=2");
          --m_top;
          Combine(now.op, m_top[-1], *m_top);
          break;
        case Op::Abs:
        case Op::Ceiling:
        case Op::Cos:
        case Op::Cvi:
        case Op::Floor:
        case Op::Ln:
        case Op::Log:
        case Op::Neg:
        case Op::Not:
        case Op::Round:
        case Op::Sin:
        case Op::Sqrt:
        case Op::Truncate:
          Need(1);
          Apply(now.op, m_top[-1]);
          break;
        default:
          Need(2);
          --m_top;
          Apply(now.op, m_top[-1], *m_top);
          break;
      }
    }
  }

private:
  ptrdiff_t Depth() const { return m_top - m_bottom; }
  void Need(int count) const {
    if (Depth() < count) Fail(count == 1 ? "!exec_stack.empty()" : "exec_stack.size()>=2");
  }
  int32_t PopInt() { return ToInt32(Pop().number); }

  void Copy() {
    Need(1);
    const ptrdiff_t count = PopInt();
    if (count > Depth() || count + Depth() >= 101) Fail("i1<=stack_sz && i1+stack_sz<101");
    if (count > 0) m_top = std::copy_n(m_top - count, count, m_top);
  }

  void Index() {
    Need(1);
    const ptrdiff_t below = PopInt();
    if (below < 0 || below >= Depth()) Fail("i1<stack_sz");
    Push(m_top[-1 - below]);
  }

  void Roll() {
    Need(2);
    const ptrdiff_t by = PopInt(), count = PopInt();
    if (count < 0 || count > Depth()) Fail("i1>=0 && i1<=stack_sz");
    if (count > 0) std::rotate(m_top - count, m_top - (by % count + count) % count, m_top);
  }

  Value* const m_bottom;
  Value* m_top;
};

constexpr size_t kLanes = 32, kMostColumns = 64;

bool HasTwoOperands(Op op) {
  switch (op) {
    case Op::Add:
    case Op::Atan:
    case Op::Div:
    case Op::Exp:
    case Op::Idiv:
    case Op::Mod:
    case Op::Mul:
    case Op::Sub:
      return true;
    default:
      return false;
  }
}

}  // namespace

// Follows the program with the numbers of columns in place of values, so that only calculations are left.
class CalculatorFunction::StepMaker {
public:
  StepMaker(int inputs, std::vector<Step>& steps) : m_inputs(static_cast<uint32_t>(inputs)), m_steps(steps) {
    for (uint32_t i = 0; i < m_inputs; ++i) m_stack.push_back(i);
  }

  // False for what depends on the inputs or fails.
  bool Follow(const std::vector<Instruction>& program) {
    for (size_t i = 1; i < program.size(); ++i) {
      if (!Follow(program[i]) || m_inputs + m_steps.size() > kMostColumns) return false;
    }
    return true;
  }
  uint32_t TakeResult() {
    if (m_stack.empty()) Add({Op::Number, 0, 0, 0});
    return Pop();
  }

private:
  bool Follow(const Instruction& now) {
    const size_t depth = m_stack.size();
    switch (now.op) {
      case Op::Number:
        Add({Op::Number, 0, 0, now.value});
        return true;
      case Op::Cvr:
        return true;
      case Op::Pop:
        if (depth) m_stack.pop_back();
        return true;
      case Op::Dup:
        if (depth) m_stack.push_back(m_stack.back());
        return depth > 0;
      case Op::Exch:
        if (depth > 1) std::swap(m_stack[depth - 1], m_stack[depth - 2]);
        return depth > 1;
      case Op::Copy: {
        const int32_t count = PopNumber();
        if (count < 0 || static_cast<size_t>(count) >= depth || count + depth > 100) return false;
        for (int32_t i = 0; i < count; ++i)
          m_stack.push_back(m_stack[depth - 1 - static_cast<size_t>(count) + static_cast<size_t>(i)]);
        return true;
      }
      case Op::Roll: {
        const int32_t by = PopNumber(), count = PopNumber();
        if (by == kUnknown || count <= 0 || static_cast<size_t>(count) > m_stack.size()) return false;
        std::rotate(m_stack.end() - count, m_stack.end() - (by % count + count) % count, m_stack.end());
        return true;
      }
      case Op::Abs:
      case Op::Ceiling:
      case Op::Cos:
      case Op::Cvi:
      case Op::Floor:
      case Op::Ln:
      case Op::Log:
      case Op::Neg:
      case Op::Round:
      case Op::Sin:
      case Op::Sqrt:
      case Op::Truncate: {
        if (depth < 1) return false;
        const uint32_t a = Pop();
        Add({now.op, a, a, 0});
        return true;
      }
      default: {
        if (depth < 2 || !HasTwoOperands(now.op)) return false;
        const uint32_t b = Pop(), a = Pop();
        Add({now.op, a, b, 0});
        return true;
      }
    }
  }

  void Add(const Step& step) {
    m_stack.push_back(m_inputs + static_cast<uint32_t>(m_steps.size()));
    m_steps.push_back(step);
  }
  uint32_t Pop() {
    const uint32_t column = m_stack.back();
    m_stack.pop_back();
    return column;
  }
  int32_t PopNumber() {
    if (m_stack.empty()) return kUnknown;
    const uint32_t column = Pop();
    if (column < m_inputs || m_steps[column - m_inputs].op != Op::Number) return kUnknown;
    return ToInt32(m_steps[column - m_inputs].value);
  }

  static constexpr int32_t kUnknown = INT32_MIN;
  const uint32_t m_inputs;
  std::vector<Step>& m_steps;
  std::vector<uint32_t> m_stack;
};

CalculatorFunction::CalculatorFunction(SDF::Obj& stream) : FunctionImpl(stream) {
  QOX_REQUIRE(m_has_range, "PostScript function is missing the range");
  const auto text = stream.GetDecodedStream();
  Compiler(stream.GetDoc(), *text, m_program).Run();
  m_program.shrink_to_fit();
  if (m_program.size() > kLongProgram) m_results.emplace(m_inputs, m_outputs);
  StepMaker maker(m_inputs, m_steps);
  if (maker.Follow(m_program)) {
    for (int i = 0; i < m_outputs; ++i) m_results_at.insert(m_results_at.begin(), maker.TakeResult());
  }
  if (m_results_at.empty() || m_inputs + m_steps.size() > kMostColumns) m_steps.clear();
}

void CalculatorFunction::EvalMany(const double* in, size_t stride, size_t count, double* out) const {
  if (m_steps.empty()) return FunctionImpl::EvalMany(in, stride, count, out);
  double columns[kMostColumns][kLanes] = {};
  const auto inputs = static_cast<size_t>(m_inputs), outputs = static_cast<size_t>(m_outputs);
  for (; count > 0; in += kLanes * stride, out += kLanes * outputs) {
    const size_t lanes = std::min(count, kLanes);
    for (size_t k = 0; k < inputs; ++k) {
      for (size_t i = 0; i < lanes; ++i) columns[k][i] = in[i * stride + k];
    }
    for (size_t k = 0; k < m_steps.size(); ++k) {
      const Step& step = m_steps[k];
      const double *const a = columns[step.a], *const b = columns[step.b];
      double* const to = columns[inputs + k];
      if (step.op == Op::Number) {
        std::fill_n(to, kLanes, step.value);
      } else if (step.op == Op::Add) {
        for (size_t i = 0; i < kLanes; ++i) to[i] = a[i] + b[i];
      } else if (step.op == Op::Sub) {
        for (size_t i = 0; i < kLanes; ++i) to[i] = a[i] - b[i];
      } else if (step.op == Op::Mul) {
        for (size_t i = 0; i < kLanes; ++i) to[i] = a[i] * b[i];
      } else {
        const bool has_two = HasTwoOperands(step.op);
        for (size_t i = 0; i < lanes; ++i) {
          Value value{a[i], Op::Number};
          has_two ? Apply(step.op, value, {b[i], Op::Number}) : Apply(step.op, value);
          to[i] = value.number;
        }
      }
    }
    for (size_t j = 0; j < outputs; ++j) {
      const double* const from = columns[m_results_at[j]];
      for (size_t i = 0; i < lanes; ++i) out[i * outputs + j] = ClipToRange(static_cast<int>(j), from[i]);
    }
    count -= lanes;
  }
}

void CalculatorFunction::Eval(const double* in, double* out) const {
  if (!m_results) return Run(in, out);
  m_results->Eval(in, out, [this](const double* from, double* to) { Run(from, to); });
}

void CalculatorFunction::Run(const double* in, double* out) const {
  constexpr size_t kAfterCopy = 100;  // the depth that "copy" may reach
  Value few[256];
  std::vector<Value> many;
  const size_t deepest = m_inputs + m_program.size() + kAfterCopy;
  if (deepest > std::size(few)) many.resize(deepest);
  Machine machine(many.empty() ? few : many.data());
  for (int i = 0; i < m_inputs; ++i) machine.Push({in[i], Op::Number});
  machine.Run(m_program);
  for (int j = m_outputs; j-- > 0;) out[j] = ClipToRange(j, machine.IsEmpty() ? 0 : machine.Pop().number);
}

}  // namespace qox::PDF

// Functions of type 4: a program in a small part of PostScript. It is compiled once, into instructions that only jump
// forwards, and runs on a stack of numbers and booleans.
#pragma once

#include <optional>

#include "pdf/colour/Function.h"
#include "pdf/colour/ResultCache.h"

namespace qox::PDF {

class CalculatorFunction final : public FunctionImpl {
public:
  enum class Op : uint8_t {
    // by name
    Abs,
    Add,
    And,
    Atan,
    Bitshift,
    Ceiling,
    Copy,
    Cos,
    Cvi,
    Cvr,
    Div,
    Dup,
    Eq,
    Exch,
    Exp,
    False,
    Floor,
    Ge,
    Gt,
    Idiv,
    If,
    Ifelse,
    Index,
    Le,
    Ln,
    Log,
    Lt,
    Mod,
    Mul,
    Ne,
    Neg,
    Not,
    Or,
    Pop,
    Roll,
    Round,
    Sin,
    Sqrt,
    Sub,
    True,
    Truncate,
    Xor,
    Begin,  // of a procedure: does nothing
    Jump,
    Number
  };
  struct Instruction {
    Op op;
    double value;     // of a number
    uint32_t target;  // of a jump; of If and Ifelse, for a condition that does not hold
  };

  explicit CalculatorFunction(SDF::Obj& stream);
  Type GetType() const override { return e_postscript; }
  void Eval(const double* in, double* out) const override;
  void EvalMany(const double* in, size_t stride, size_t count, double* out) const override;

private:
  // A program without conditions gives the same steps for all inputs, so each can be done for many at once. A step
  // makes a column of numbers from earlier ones; the first columns are the inputs.
  struct Step {
    Op op;
    uint32_t a, b;  // of one operand: twice the same
    double value;   // of a number
  };
  class StepMaker;

  void Run(const double* in, double* out) const;

  std::vector<Instruction> m_program;
  std::vector<Step> m_steps;           // none when the program doesn't allow it
  std::vector<uint32_t> m_results_at;  // the columns of the outputs
  std::optional<ResultCache> m_results;
};

}  // namespace qox::PDF

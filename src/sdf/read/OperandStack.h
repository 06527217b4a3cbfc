// What the lexer has read: numbers, names, booleans and null as plain values, which become objects only when they end
// up in a container or are asked for.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "base/memory/SlabAllocator.h"
#include "sdf/objects/Objects.h"

namespace qox::SDF {

class Parser;

class OperandStack {
public:
  explicit OperandStack(Parser& parser) : m_parser(parser) { m_values.reserve(256); }
  OperandStack(const OperandStack&) = delete;
  ~OperandStack() { Clear(); }

  size_t Size() const noexcept { return m_values.size(); }
  bool Empty() const noexcept { return m_values.empty(); }
  void Clear() noexcept;

  void PushNumber(double value) { m_values.emplace_back(value); }
  void PushBool(bool value) { m_values.emplace_back(value); }
  void PushNull() { m_values.emplace_back(); }
  void PushName(StringRef text);                                // a copy, unless the name is built in
  void PushObj(Obj* object) { m_values.emplace_back(object); }  // takes it, unless it is a reference

  bool IsNumberAt(size_t index) const;
  double GetNumberAt(size_t index) const;
  bool GetLastNumbers(std::span<double> numbers) const;  // false when there are fewer, or others than numbers
  bool IsNameAt(size_t index) const;                     // not a reference to one
  bool IsNameAtTop() const { return Size() && IsNameAt(Size() - 1); }
  Key GetNameAt(size_t index) const;
  int32_t GetIntAt(size_t index) const;
  int32_t GetPositiveIntAt(size_t index) const;
  int32_t GetNonNegativeIntAt(size_t index) const;

  Obj* GetObjAt(size_t index);  // stays the stack's
  Obj* Pop();                   // now the caller's, unless it is a reference
  Obj* TakeAt(size_t index);    // the same, and leaves an empty place
  void PopAndDiscard() noexcept;
  void Discard(size_t count) noexcept {
    while (count-- > 0) PopAndDiscard();
  }

private:
  struct Value {
    enum Type : uint8_t { e_null, e_number, e_bool, e_name, e_object, e_empty };
    union {
      double number;
      bool boolean;
      Key name;
      Obj* object;
    };
    Type type;

    Value() noexcept : number(0), type(e_null) {}
    explicit Value(double v) noexcept : number(v), type(e_number) {}
    explicit Value(bool v) noexcept : boolean(v), type(e_bool) {}
    explicit Value(Key v) noexcept : name(v), type(e_name) {}
    explicit Value(Obj* v) noexcept : object(v), type(e_object) {}
  };

  Obj* MakeObj(Value& value);

  Parser& m_parser;
  std::vector<Value> m_values;
  SlabAllocator m_names;
};

// Of a number that was read: rounded to the nearest, an error outside the range.
int32_t ToInt(double number);
int32_t ToPositiveInt(double number);
int32_t ToNonNegativeInt(double number);

}  // namespace qox::SDF

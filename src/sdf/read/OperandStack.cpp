/*
 * Holds the operands that a parser has read until a keyword or a caller uses them. Plain numbers,
 * names, booleans and nulls stay as small values and become heap objects only when an object is
 * asked for, which spares allocations for operands that are merely read. The stack owns its
 * objects until they are taken or popped, and the text of unknown names lives in a shared pool
 * until the stack is cleared.
 */
#include "sdf/read/OperandStack.h"

#include <cmath>
#include <cstring>

#include "base/core/Exception.h"
#include "sdf/read/Parser.h"

namespace qox::SDF {

constexpr double Int32_Min = INT32_MIN, Int32_Max = INT32_MAX;  // named as in the conditions that callers see

int32_t ToInt(double raw_num) {
  // Tested before rounding, so 2147483647.4 is refused. NaN fails both comparisons and throws too.
  QOX_REQUIRE(raw_num >= Int32_Min && raw_num <= Int32_Max, "Integer outside allowed range");
  // Rounds instead of cutting off. In the default rounding mode halves go to the even neighbour:
  // 2.5 gives 2, 3.5 gives 4.
  return static_cast<int32_t>(std::nearbyint(raw_num));
}

int32_t ToPositiveInt(double raw_num) {
  QOX_REQUIRE(raw_num > 0 && raw_num <= Int32_Max, "Positive integer outside allowed range");
  return static_cast<int32_t>(std::nearbyint(raw_num));
}

int32_t ToNonNegativeInt(double raw_num) {
  QOX_REQUIRE(raw_num >= 0 && raw_num <= Int32_Max, "Non-negative integer outside allowed range");
  return static_cast<int32_t>(std::nearbyint(raw_num));
}

void OperandStack::Clear() noexcept {
  if (m_values.empty()) return;
  Discard(m_values.size());
  // Freed only after the values, whose names may point into this memory.
  m_names.Clear();
}

void OperandStack::PushName(StringRef text) {
  if (const int slot = Lookup(text.DataOrEmpty(), text.size()); slot >= 0) {
    m_values.emplace_back(Key(static_cast<N>(slot)));
    return;
  }
  // Unknown names are copied, so they don't depend on the caller's text. "Foo" takes 4 bytes with
  // its terminator.
  char* copy = static_cast<char*>(m_names.Allocate(text.size() + 1));
  std::memcpy(copy, text.DataOrEmpty(), text.size());
  copy[text.size()] = '\0';
  m_values.emplace_back(Key(StringRef(copy, text.size())));
}

bool OperandStack::IsNumberAt(size_t i) const {
  // A place beyond the end is simply no number, so callers may probe without checking the size.
  if (i >= m_values.size()) return false;
  const Value& value = m_values[i];
  // A reference is not followed: reading what it stands for would need this very stack.
  return value.type == Value::e_number ||
         (value.type == Value::e_object && !value.object->IsIndirect() && value.object->IsNumber());
}

double OperandStack::GetNumberAt(size_t i) const {
  QOX_REQUIRE(IsNumberAt(i), "Identifier required to be a number was not a number.");
  return m_values[i].type == Value::e_number ? m_values[i].number : m_values[i].object->GetNumber();
}

bool OperandStack::GetLastNumbers(std::span<double> numbers) const {
  if (m_values.size() < numbers.size()) return false;
  // Of five values and a request for two, this starts at index 3 and keeps their order. On
  // failure, some of the caller's numbers may already be overwritten.
  size_t at = m_values.size() - numbers.size();
  for (double& number : numbers) {
    const Value& value = m_values[at];
    if (value.type != Value::e_number && !IsNumberAt(at)) return false;
    number = value.type == Value::e_number ? value.number : value.object->GetNumber();
    ++at;
  }
  return true;
}

int32_t OperandStack::GetIntAt(size_t i) const {
  QOX_REQUIRE(IsNumberAt(i), "Identifier required to be an integer was not a number.");
  return ToInt(GetNumberAt(i));
}

int32_t OperandStack::GetPositiveIntAt(size_t i) const {
  QOX_REQUIRE(IsNumberAt(i), "Identifier required to be a positive integer was not a number.");
  return ToPositiveInt(GetNumberAt(i));
}

int32_t OperandStack::GetNonNegativeIntAt(size_t i) const {
  QOX_REQUIRE(IsNumberAt(i), "Identifier required to be a non-negative integer was not a number.");
  return ToNonNegativeInt(GetNumberAt(i));
}

bool OperandStack::IsNameAt(size_t i) const {
  // Unlike IsNumberAt, this needs an index within the stack.
  const Value& value = m_values[i];
  return value.type == Value::e_name ||
         (value.type == Value::e_object && !value.object->IsIndirect() && value.object->IsName());
}

Key OperandStack::GetNameAt(size_t i) const {
  QOX_REQUIRE(i < m_values.size() && (m_values[i].type == Value::e_name || m_values[i].type == Value::e_object),
              "No name object at given location location");
  return m_values[i].type == Value::e_name ? m_values[i].name : Key(m_values[i].object->GetName());
}

// Replaces the small value in its slot by the object, so a second call returns the same one. The
// stack remains the owner, and a slot already taken gives null.
Obj* OperandStack::MakeObj(Value& value) {
  switch (value.type) {
    case Value::e_null:
      value = Value(m_parser.CreateNull());
      break;
    case Value::e_number:
      value = Value(static_cast<Obj*>(new Number(value.number, true)));
      break;
    case Value::e_bool:
      value = Value(static_cast<Obj*>(new Bool(value.boolean)));
      break;
    case Value::e_name:
      value = Value(static_cast<Obj*>(new Name(value.name)));
      break;
    case Value::e_object:
      break;
    case Value::e_empty:
      return nullptr;
  }
  return value.object;
}

Obj* OperandStack::GetObjAt(size_t index) { return MakeObj(m_values[index]); }

Obj* OperandStack::TakeAt(size_t index) {
  Obj* object = MakeObj(m_values[index]);
  // The slot stays, marked empty, so that the other operands keep their indices and the object is
  // no longer the stack's to free.
  m_values[index].type = Value::e_empty;
  return object;
}

// The stack must not be empty. The caller becomes the owner of the object.
Obj* OperandStack::Pop() {
  Obj* object = MakeObj(m_values.back());
  m_values.pop_back();
  return object;
}

void OperandStack::PopAndDiscard() noexcept {
  // Only objects need freeing; the other kinds are held in the slot or point to names stored
  // elsewhere.
  if (m_values.back().type == Value::e_object) DeleteOrUnlink(m_values.back().object);
  m_values.pop_back();
}

}  // namespace qox::SDF

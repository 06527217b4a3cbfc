// Iterators over numbers, for Java, which reads each item as a word of 64 bits.
#pragma once

#include "api/frame/PolyIterator.h"
#include "jni/frame/Call.h"

namespace qox::java {

template <class Number>
class NumberIterator final : public PolyIterator {
public:
  explicit NumberIterator(std::unique_ptr<PolyIterator> numbers) : m_numbers(std::move(numbers)) {}
  void Next() override { m_numbers->Next(); }
  bool HasNext() const override { return m_numbers->HasNext(); }
  void* Current() override {
    m_word = *static_cast<const Number*>(m_numbers->Current());
    return &m_word;
  }
  void Assign(const PolyIterator& source) override {
    m_numbers->Assign(*SameKind<NumberIterator>(source, "qox::java::NumberIterator::Assign").m_numbers);
  }
  std::unique_ptr<PolyIterator> Clone() const override { return std::make_unique<NumberIterator>(m_numbers->Clone()); }
  void RequireItem() const override { m_numbers->RequireItem(); }

private:
  std::unique_ptr<PolyIterator> m_numbers;
  jlong m_word = 0;
};

// What the C function gives, whose items are of the type `Number`
template <class Number, auto Function>
jlong CallForNumbers(JNIEnv* env, jlong object) {
  const auto numbers = reinterpret_cast<PolyIterator*>(Call<Function>(env, object));
  if (!numbers) return 0;
  return reinterpret_cast<jlong>(
      api::NewHandle(std::make_unique<NumberIterator<Number>>(std::unique_ptr<PolyIterator>(numbers))));
}

}  // namespace qox::java

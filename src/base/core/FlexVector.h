// A growable array that keeps its first N elements in place and moves to the heap beyond them.
// Vectors of bytes keep a zero byte behind their contents, so that they can be handed on as C strings.
#pragma once

#include <algorithm>
#include <cstring>
#include <initializer_list>
#include <memory>
#include <type_traits>

#include "base/core/AlignedBuffer.h"
#include "base/core/StringRef.h"

namespace qox {

// Whether m_heap has a block decides where the elements are: all in the block, or else all in
// m_in_place. Growth moves them to the heap and shrinking never brings them back. In a vector of
// bytes, all room behind the contents is kept zero, which is what terminates the string.
template <class T, uint32_t N>
class FlexVector {
  static constexpr bool kIsText = std::is_same_v<T, char> || std::is_same_v<T, unsigned char>;

public:
  using value_type = T;
  using iterator = T*;
  using const_iterator = const T*;

  FlexVector() noexcept { ZeroRest(); }
  explicit FlexVector(StringRef text) requires kIsText : FlexVector() {
    // With N = 0 there is no room in place and Append returns at once for no bytes, so only this
    // call provides the block with the zero byte.
    Reserve(text.size());  // an empty one is a valid C string too
    Append(text);
  }
  FlexVector(std::initializer_list<T> items) : FlexVector() { Append(items.begin(), items.size()); }
  FlexVector(const FlexVector& other) : FlexVector() { Append(other.data(), other.size()); }
  FlexVector(FlexVector&& other) noexcept : FlexVector() { swap(other); }
  FlexVector& operator=(const FlexVector& other) {
    // The copy is made first, so if it throws, this vector is unchanged. The temporary takes the
    // old elements away with it.
    if (this != &other) FlexVector(other).swap(*this);
    return *this;
  }
  // The other vector gets this one's old elements, which live on until it is changed or destroyed.
  FlexVector& operator=(FlexVector&& other) noexcept {
    swap(other);
    return *this;
  }
  ~FlexVector() { std::destroy_n(data(), m_size); }

  T* data() noexcept { return m_heap.data() ? reinterpret_cast<T*>(m_heap.data()) : InPlace(); }
  const T* data() const noexcept { return const_cast<FlexVector*>(this)->data(); }
  uint32_t size() const noexcept { return m_size; }
  bool empty() const noexcept { return m_size == 0; }
  uint32_t Capacity() const noexcept { return m_heap.data() ? m_heap.Capacity() / sizeof(T) : N; }
  T* begin() noexcept { return data(); }
  T* end() noexcept { return data() + m_size; }
  const T* begin() const noexcept { return data(); }
  const T* end() const noexcept { return data() + m_size; }
  T& operator[](uint32_t i) noexcept { return data()[i]; }
  const T& operator[](uint32_t i) const noexcept { return data()[i]; }
  T& back() noexcept { return data()[m_size - 1]; }
  StringRef GetStringRef() const noexcept requires kIsText { return {reinterpret_cast<const char*>(data()), m_size}; }

  // A negative index counts from the end; outside the array raises std::runtime_error.
  T& At(int32_t index) {
    // Done in signed 64 bits, so that a negative result shows: with 5 elements, -1 gives 4, while
    // -6 gives -1 and raises.
    int64_t i = index < 0 ? int64_t{index} + m_size : index;
    if (i < 0 || i >= m_size) ThrowOutOfBounds();
    return data()[i];
  }

  // Makes room for `count` elements in all, and in a text for its terminator.
  void Reserve(uint64_t count) {
    // kIsText counts as 1 in a text: 16 characters need a capacity of 17.
    if (count + kIsText > Capacity()) Grow(count + kIsText);
  }

  // Added elements are value-initialised.
  void Resize(uint32_t count) {
    if (count > m_size) {
      Reserve(count);
      // A text needs nothing here, since its unused room is zero already.
      if constexpr (!kIsText) std::uninitialized_value_construct_n(data() + m_size, count - m_size);
    } else if constexpr (kIsText) {
      // Restores the zeros behind the new end, on which the terminator and later growth rely.
      if (count < m_size) std::memset(data() + count, 0, m_size - count);
    } else {
      std::destroy_n(data() + count, m_size - count);
    }
    m_size = count;
  }

  void Append(const T* items, uint64_t count) {
    if (count == 0) return;
    if (m_size + count + kIsText > Capacity() && items >= data() && items < end()) {  // a part of itself, about to move
      const FlexVector copy(*this);
      // The position is taken before Reserve, which frees the block that items may point into. The
      // copy keeps the source alive meanwhile.
      const uint64_t from = items - data();
      Reserve(m_size + count);
      std::uninitialized_copy_n(copy.data() + from, count, data() + m_size);
    } else {
      Reserve(m_size + count);
      std::uninitialized_copy_n(items, count, data() + m_size);
    }
    m_size += static_cast<uint32_t>(count);
  }
  void Append(StringRef text) requires kIsText { Append(reinterpret_cast<const T*>(text.data()), text.size()); }

  // Taken by value, so an element of this same vector can be pushed although Reserve may move it.
  void push_back(T item) {
    Reserve(uint64_t{m_size} + 1);
    std::construct_at(data() + m_size, std::move(item));
    ++m_size;
  }
  // The vector must not be empty, or the new size would wrap to 4294967295.
  void pop_back() { Resize(m_size - 1); }

  // The heap block stays for the next use.
  void Clear() { Resize(0); }

  void swap(FlexVector& other) noexcept {
    if (this == &other) return;
    if constexpr (N > 0) {
      // Must come before the exchange below, because SwapInPlace tells by m_heap and m_size where
      // the elements are. When both vectors are on the heap, exchanging the blocks is enough.
      if (!m_heap.data() || !other.m_heap.data()) SwapInPlace(other);
    }
    m_heap.swap(other.m_heap);
    std::swap(m_size, other.m_size);
  }

private:
  static constexpr uint32_t kMaxCount = kMaxArrayBytes / sizeof(T);
  // The first block holds twice the room in place, 16 elements for N = 8. With N = 0 it has at
  // least 128 bytes: elements of 24 bytes get 151 / 24 = 6.
  static constexpr uint32_t kFirstCount = N ? 2 * N : (128 + sizeof(T) - 1) / sizeof(T);
  static_assert(alignof(T) <= 16);

  T* InPlace() noexcept { return N ? reinterpret_cast<T*>(m_in_place) : nullptr; }

  void ZeroRest() noexcept {
    if constexpr (kIsText && N > 0) std::memset(m_in_place, 0, N);
  }

  // Moves a vector's in-place elements; the heap elements of the other one go with its block.
  static void MoveInPlace(FlexVector& from, FlexVector& to) noexcept {
    std::uninitialized_move_n(from.InPlace(), from.m_size, to.InPlace());
    std::destroy_n(from.InPlace(), from.m_size);
  }

  void SwapInPlace(FlexVector& other) noexcept {
    if constexpr (std::is_trivially_copyable_v<T>) {
      // Swaps the whole room, used or not, which for bytes also carries the zeros along.
      std::swap_ranges(m_in_place, m_in_place + sizeof m_in_place, other.m_in_place);
    } else if (m_heap.data()) {
      MoveInPlace(other, *this);
    } else if (other.m_heap.data()) {
      MoveInPlace(*this, other);
    } else {
      FlexVector& longer = m_size > other.m_size ? *this : other;
      FlexVector& shorter = m_size > other.m_size ? other : *this;
      // With 3 and 1 elements, one pair is swapped, then the other 2 are moved to the shorter
      // vector and destroyed in the longer one.
      std::swap_ranges(shorter.InPlace(), shorter.InPlace() + shorter.m_size, longer.InPlace());
      const uint32_t rest = longer.m_size - shorter.m_size;
      std::uninitialized_move_n(longer.InPlace() + shorter.m_size, rest, shorter.InPlace() + shorter.m_size);
      std::destroy_n(longer.InPlace() + shorter.m_size, rest);
    }
  }

  void Grow(uint64_t needed) {
    if (needed > kMaxCount) ThrowArrayTooLarge(needed * sizeof(T));
    // Doubling keeps repeated appends cheap, and a larger need wins: from a capacity of 16, a need
    // of 17 gives 32 and a need of 40 gives 40.
    const uint64_t doubled = m_heap.data() ? std::min<uint64_t>(2 * uint64_t{Capacity()}, kMaxCount) : kFirstCount;
    const auto capacity = static_cast<uint32_t>(std::max(needed, doubled));
    // Allocated before any element moves, so that a failure here leaves the vector as it was.
    AlignedBuffer<16> fresh(capacity * sizeof(T));
    T* to = reinterpret_cast<T*>(fresh.data());
    std::uninitialized_move_n(data(), m_size, to);
    std::destroy_n(data(), m_size);
    if constexpr (kIsText) std::memset(to + m_size, 0, capacity - m_size);
    // The old block, its elements already destroyed, is now in fresh and is freed on return.
    m_heap.swap(fresh);
  }

  // An array can't have length 0, so N = 0 leaves one unused byte without special alignment.
  alignas(N ? 16 : 1) unsigned char m_in_place[N ? N * sizeof(T) : 1];
  AlignedBuffer<16> m_heap;
  uint32_t m_size = 0;
};

}  // namespace qox

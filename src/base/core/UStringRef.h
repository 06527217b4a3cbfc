// A view of UTF-16 code units that somebody else owns.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace qox {

// Copying a view copies just a pointer and a count, so the units must outlive it. Sizes and
// indices count code units: a character outside the basic plane takes two.
class UStringRef {
public:
  static constexpr uint32_t kNotFound = 0xFFFFFFFF;
  class UnitSet;

  constexpr UStringRef() noexcept = default;
  // The size is cut to 32 bits. Unlike StringRef, an empty view keeps the pointer it was given, so
  // test empty() and not data().
  constexpr UStringRef(const char16_t* data, size_t size) noexcept
      : m_data(data), m_size(static_cast<uint32_t>(size)) {}
  constexpr UStringRef(std::u16string_view text) noexcept : UStringRef(text.data(), text.size()) {}
  // The text must be zero-terminated and not null, as its length is found by scanning.
  constexpr UStringRef(const char16_t* text) noexcept : UStringRef(std::u16string_view(text)) {}
  UStringRef(const std::u16string& text) noexcept : UStringRef(text.data(), text.size()) {}

  constexpr const char16_t* data() const noexcept { return m_data; }
  constexpr uint32_t size() const noexcept { return m_size; }
  constexpr bool empty() const noexcept { return m_size == 0; }
  constexpr const char16_t* begin() const noexcept { return m_data; }
  constexpr const char16_t* end() const noexcept { return m_data + m_size; }
  // Unchecked: i must be below size().
  constexpr char16_t operator[](uint32_t i) const noexcept { return m_data[i]; }
  constexpr std::u16string_view View() const noexcept { return {m_data, m_size}; }
  // An empty view gives a zero unit, which looks the same as a real zero in the text.
  constexpr char16_t Front() const noexcept { return m_size ? m_data[0] : u'\0'; }
  constexpr char16_t Back() const noexcept { return m_size ? m_data[m_size - 1] : u'\0'; }

  uint32_t FindFirstOf(UStringRef set, uint32_t from = 0) const;
  UStringRef TrimStart(UStringRef set) const;

private:
  const char16_t* m_data = nullptr;
  uint32_t m_size = 0;
};

}  // namespace qox

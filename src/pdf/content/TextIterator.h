// The characters of shown text, one at a time: code, place and bytes.
//
//   for (CharIterator c = element.GetCharIterator(); c != element.GetCharIteratorEnd(); c.Next()) use(c.Current());
//
// Iterators are plain values that point into their element. They are good until its text changes.
#pragma once

#include <cstdint>
#include <span>

#include "base/core/StringRef.h"
#include "base/values/Point.h"

namespace qox::PDF {

struct CharData {
  uint32_t char_code = 0;
  double x = 0, y = 0;  // of the glyph's origin, before the text matrix
  const unsigned char* char_data = nullptr;
  int32_t bytes = 0;
};

// The number that the bytes of a code stand for. Four bytes that are a pair of surrogates are the character of the
// pair.
inline uint32_t GetCharCode(const unsigned char* bytes, int32_t count) noexcept {
  uint32_t code = 0;
  for (int32_t i = 0; i < count; ++i) code = code << 8 | bytes[i];
  const uint32_t high = code >> 16, low = code & 0xFFFF;
  if (count == 4 && high >> 10 == 0xD800 >> 10 && low >> 10 == 0xDC00 >> 10)
    return 0x10000 + ((high & 0x3FF) << 10 | (low & 0x3FF));
  return code;
}

class CharIterator {
public:
  CharIterator() noexcept = default;
  // A place for each character. Without `code_sizes`, every code is one byte.
  CharIterator(std::span<const Point> places, std::span<const uint8_t> code_sizes, StringRef text) noexcept
      : m_left(static_cast<int32_t>(places.size())),
        m_place(places.data()),
        m_code_size(code_sizes.empty() ? nullptr : code_sizes.data()),
        m_data(text.Bytes()) {
    if (m_left) Load();
  }

  const CharData& Current() const noexcept { return m_current; }
  const CharData& operator*() const noexcept { return m_current; }
  const CharData* operator->() const noexcept { return &m_current; }

  void Next() noexcept {
    m_data += m_current.bytes;
    ++m_place;
    if (m_code_size) ++m_code_size;
    if (--m_left) Load();
  }

  friend bool operator==(const CharIterator& a, const CharIterator& b) noexcept {
    return (a.m_left < 1 && b.m_left < 1) || (a.m_left == b.m_left && a.m_data == b.m_data);
  }

private:
  void Load() noexcept {
    const int32_t size = m_code_size ? *m_code_size : 1;
    m_current = {GetCharCode(m_data, size), m_place->x, m_place->y, m_data, size};
  }

  int32_t m_left = 0;
  const Point* m_place = nullptr;
  const uint8_t* m_code_size = nullptr;
  const unsigned char* m_data = nullptr;
  CharData m_current;
};

}  // namespace qox::PDF

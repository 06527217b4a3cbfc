// The bytes by which a font shows a letter: at most four.
#pragma once

#include <algorithm>
#include <cstdint>
#include <string_view>

namespace qox::PDF::Editor {

class LetterCode {
public:
  LetterCode() = default;
  explicit LetterCode(std::string_view bytes) : m_length(static_cast<uint8_t>(std::min(bytes.size(), sizeof m_bytes))) {
    std::copy_n(bytes.begin(), m_length, m_bytes);
  }
  std::string_view View() const noexcept { return {m_bytes, m_length}; }

private:
  char m_bytes[4]{};
  uint8_t m_length = 0;
};

}  // namespace qox::PDF::Editor

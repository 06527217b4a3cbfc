// The styles of an old Word file, by the numbers that formats name them with.
//
//   table    16 bits size of the information; in it 0 number of styles, 2 size of their fixed part, 12 four usual fonts
//   style    16 bits size; 0 bits 0 to 11 built-in kind; 2 bits 0 to 3 type, 4 to 15 style that it is based on; 4 bits
//            0 to 3 number of formats, 4 to 15 next style; 8 flags, 10 linked
//            style. Behind the fixed part its name, then the formats at even
//            places: 16 bits size, for paragraphs a style's number first
#pragma once

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "legacy/word/file/OldWordFile.h"

namespace qox::Legacy {

struct OldStyle {
  enum Type : uint8_t { paragraph = 1, text = 2, table = 3, numbering = 4 };
  static constexpr uint16_t kNone = 0x0FFF;

  bool IsBuiltIn() const noexcept { return kind < 0x0FFE; }

  std::string id, name;
  uint16_t kind = kNone, base = kNone, next = kNone, link = kNone;
  uint8_t type = 0;
  bool is_hidden = false, is_half_hidden = false, is_locked = false;
  std::optional<Bytes> paragraph_format{}, text_format{}, table_format{};
};

class OldStyles {
public:
  explicit OldStyles(const OldWordFile& file);

  size_t GetCount() const noexcept { return m_styles.size(); }
  const OldStyle* Find(size_t number) const noexcept;  // null: there is none
  std::string GetId(size_t number) const;
  const std::array<uint16_t, 4>& GetUsualFonts() const noexcept {
    return m_fonts;
  }  // Latin, East Asian, other, complex

  // Whether a flag of text such as bold is on in a style, seen from the one that it is based on.
  bool IsOn(size_t style, uint16_t code) const;

private:
  OldStyle ReadStyle(Bytes data, size_t fixed_size) const;

  ModifierForm m_form;
  std::vector<std::optional<OldStyle>> m_styles;
  std::array<uint16_t, 4> m_fonts{};
};

}  // namespace qox::Legacy

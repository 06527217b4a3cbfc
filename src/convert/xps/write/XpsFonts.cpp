#include "convert/xps/write/XpsFonts.h"

#include <algorithm>
#include <cstdio>

#include "os/Random.h"

namespace qox::XPS {

XpsFonts::XpsFonts() { os::FillRandom(m_seed.data(), m_seed.size()); }

std::string XpsFonts::GetPartName(uint32_t index) const {
  std::string name = "/Documents/1/Resources/Fonts/";
  char digits[16];
  for (size_t i = m_seed.size(); i-- > 0;) {
    std::snprintf(digits, sizeof digits, "%02x", m_seed[i]);
    name += digits;
    if (i == 8 || i == 6 || i == 4 || i == 2) name += '-';
  }
  std::snprintf(digits, sizeof digits, "%08x", index);
  return name + digits + ".odttf";
}

XpsFont& XpsFonts::Use(const PDF::Font& font, const SDF::Obj* original) {
  const auto [entry, is_new] = m_fonts.try_emplace(original);
  if (!entry->second) {
    const auto index = static_cast<uint32_t>(m_fonts.size() - 1);
    entry->second = std::make_unique<XpsFont>(PDF::ExportFont(font), index, GetPartName(index));
  }
  return *entry->second;
}

void XpsFonts::Write(PDF::PartWriter& parts) const {
  for (const auto& [original, font] : m_fonts) {
    if (!font) continue;
    std::string file = font->font.MakeFile("Generic" + std::to_string(font->index));
    std::array<uint8_t, 16> key;
    for (size_t i = 0; i < 4; ++i) key[i] = static_cast<uint8_t>(font->index >> 8 * i);
    std::ranges::copy(m_seed, key.begin() + 4);
    for (size_t i = 0; i < std::min<size_t>(file.size(), 32); ++i) file[i] = static_cast<char>(file[i] ^ key[i % 16]);
    parts.Write(font->part.substr(1), file);
  }
}

}  // namespace qox::XPS

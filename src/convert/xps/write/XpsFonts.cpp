/*
 * Chooses the font file that each text is written with, and names and writes these files. Use()
 * looks among the files made for the same original font: one that isn't written yet still takes
 * more glyphs, a written one serves only if it has every glyph of the text. WriteNew() writes what
 * is pending and marks it, so later calls write only newer files.
 */
#include "convert/xps/write/XpsFonts.h"

#include <algorithm>
#include <cstdio>

#include "io/opc/VeiledFont.h"
#include "os/Random.h"

namespace qox::XPS {
namespace {

bool HasGlyphs(const PDF::ExportFont& font, const PDF::Element& text) {
  for (PDF::CharIterator c = text.GetCharIterator(); c != text.GetCharIteratorEnd(); c.Next())
    if (!font.Has(c->char_code)) return false;
  return true;
}

}  // namespace

XpsFonts::XpsFonts(XpsFontFiles files) : m_files(std::move(files)) { os::FillRandom(m_seed.data(), m_seed.size()); }

std::string XpsFonts::GetPartName(uint32_t index) const {
  std::string name = m_files.folder;
  char digits[16];
  // Twelve random bytes, shared by all names, and the index make the GUID. The dashes give groups
  // of 8, 4, 4 and 4 digits; the last two bytes and the eight digits of the index form the final
  // 12.
  for (size_t i = m_seed.size(); i-- > 0;) {
    std::snprintf(digits, sizeof digits, "%02x", m_seed[i]);
    name += digits;
    if (i == 8 || i == 6 || i == 4 || i == 2) name += '-';
  }
  std::snprintf(digits, sizeof digits, "%08x", index);
  return name + digits + (m_files.are_hidden ? ".odttf" : ".otf");
}

XpsFont& XpsFonts::Use(const PDF::Element& text, const SDF::Obj* original) {
  constexpr size_t kTried = 16;  // of the last files: a book may have one a page
  std::vector<XpsFont*>& files = m_of_originals[original];
  const auto fits = [&](const XpsFont* file) { return !file->is_written || HasGlyphs(file->font, text); };
  const auto end = files.size() > kTried ? files.rbegin() + kTried : files.rend();
  if (const auto found = std::find_if(files.rbegin(), end, fits); found != end) return **found;
  const auto index = static_cast<uint32_t>(m_fonts.size());
  m_fonts.push_back(std::make_unique<XpsFont>(PDF::ExportFont(text.GetGState().GetFont()), index, GetPartName(index)));
  files.push_back(m_fonts.back().get());
  return *files.back();
}

void XpsFonts::WriteNew(PDF::PartWriter& parts) {
  for (const auto& font : m_fonts) {
    // A font without used codes stays unmarked, so that a later text can still take it.
    if (font->is_written || font->font.GetUsedCodes().empty()) continue;
    font->is_written = true;
    std::string file =
        font->font.MakeFile("Generic" + std::to_string(font->index), {.max_operators = m_files.max_operators});
    if (m_files.are_hidden)
      opc::UnveilFont({reinterpret_cast<unsigned char*>(file.data()), file.size()},
                      font->part.substr(m_files.folder.size()));
    // The part's name begins with a slash, which the path in the package goes without.
    parts.Write(font->part.substr(1), file);
  }
}

}  // namespace qox::XPS

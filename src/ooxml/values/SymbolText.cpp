/*
 * Replaces the letters of a symbol font with Unicode characters that look like its pictures. The
 * font's name picks an encoding table, each character is looked up there, and the character found
 * may then be swapped for a more common one of similar look. Text in other fonts keeps its
 * characters.
 */
#include "ooxml/values/SymbolText.h"

#include "graphics/font/SymbolFonts.h"

namespace qox::OOXML {

namespace {

// Popular bullets and arrows that hardly any font has, each with one that looks like it.
uint32_t FindCommonLook(uint32_t symbol) {
  constexpr std::pair<char32_t, char32_t> kLooks[] = {
      {U'⦁', U'●'},    {U'🞄', U'•'}, {U'⦿', U'◉'},    {U'⮚', U'➢'},  {U'🞂', U'▸'}, {U'🡪', U'➔'},
      {U'⬧', U'◆'},    {U'🞎', U'□'}, {U'🞐', U'□'}, {U'🞑', U'□'}, {U'🞠', U'◆'}, {U'⬩', U'◆'},
      {U'⬥', U'◆'},    {U'⬪', U'▪'},    {U'🡺', U'➔'}, {U'🡸', U'←'}, {U'🡹', U'↑'}, {U'🡻', U'↓'},
      {U'🡨', U'←'}, {U'🡩', U'↑'}, {U'🡫', U'↓'}, {U'⬛', U'■'},    {U'⬜', U'□'}};
  for (const auto& [rare, common] : kLooks)
    if (rare == symbol) return common;
  // What isn't listed is its own best look.
  return symbol;
}

}  // namespace

std::string ShowSymbols(StringRef text, StringRef font) {
  std::string result = text.ToStdString();
  const FontSupport::EncodingTable* table = FontSupport::GetSymbolTable(FontSupport::GetSymbolFontNumber(font));
  FontSupport::MapCodePoints(result, [table](uint32_t c) {
    const bool is_symbol = c >= FontSupport::kSymbolPage && c < FontSupport::kSymbolPage + 256;
    // Only single-byte codes and the 256 codes of the symbol page are looked up. Blanks stay
    // blanks, and other characters are taken to be real text already.
    if (!table || c == ' ' || (c > 0xFF && !is_symbol)) return c;
    const uint32_t shown = (*table)[c];
    // Zero in the table means that it has no character for this code, so the code stays.
    return shown ? FindCommonLook(shown) : c;
  });
  return result;
}

}  // namespace qox::OOXML

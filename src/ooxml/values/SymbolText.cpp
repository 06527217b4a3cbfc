#include "ooxml/values/SymbolText.h"

#include "graphics/font/SymbolFonts.h"

namespace qox::OOXML {

std::string ShowSymbols(StringRef text, StringRef font) {
  std::string result = text.ToStdString();
  const FontSupport::EncodingTable* table = FontSupport::GetSymbolTable(FontSupport::GetSymbolFontNumber(font));
  FontSupport::MapCodePoints(result, [table](uint32_t c) {
    const bool is_symbol = c >= FontSupport::kSymbolPage && c < FontSupport::kSymbolPage + 256;
    if (!table || c == ' ' || (c > 0xFF && !is_symbol)) return c;
    const uint32_t shown = (*table)[c];
    return shown ? shown : c;
  });
  return result;
}

}  // namespace qox::OOXML

#include <cstring>

#include "base/text/UString.h"
#include "base/text/Unicode.h"
#include "sdf/objects/Objects.h"
#include "sdf/objects/Pool.h"

namespace qox::SDF {

Str::~Str() { PoolFree(m_block); }

void Str::Assign(StringRef bytes) {
  Block* block = nullptr;
  if (!bytes.empty()) {
    block = static_cast<Block*>(PoolAlloc(sizeof(Block) + bytes.size()));
    block->size = bytes.size();
    std::memcpy(block->bytes, bytes.data(), bytes.size());
  }
  PoolFree(std::exchange(m_block, block));
}

// One byte a unit where PDFDocEncoding has all units, else UTF-16 with the high byte first. A text whose bytes would
// begin like a byte-order mark is UTF-16 too, or it would be read back as another one.
void Str::Assign(const UString& text) {
  auto bytes = text.ConvertToPDFText();
  StringRef encoded(bytes.data(), bytes.size());
  bool one_byte = encoded.size() == text.GetLength();
  if (!one_byte ||
      !(encoded.StartsWith("\xFE\xFF") || encoded.StartsWith("\xFF\xFE") || encoded.StartsWith("\xEF\xBB\xBF"))) {
    return Assign(encoded);
  }
  std::string wide = "\xFE\xFF";
  for (char16_t unit : text.View()) {
    wide += static_cast<char>(unit >> 8);
    wide += static_cast<char>(unit);
  }
  Assign(StringRef(wide));
}

}  // namespace qox::SDF

// Str of Objects.h: strings, as bytes and as text.
#include <cstring>

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "base/text/Unicode.h"
#include "sdf/doc/Document.h"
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

// The owner is read once more, and the string found in it by its place.
std::vector<unsigned char> Obj::GetRawBuffer() const {
  if (GetKind() != Kind::String) IllegalFunctionException("GetRawBuffer");
  const Indirect* owner = GetIndirect();
  QOX_REQUIRE_AS("mp_ref_obj->IsIndirect()", owner, "The parent object is not indirect");
  Document& doc = owner->GetDocument();
  QOX_REQUIRE(doc.loader, "Document is not attached to a file");
  std::vector<DirectPathStep> path;
  FindDirectPath(*this, path);
  const ObjHolder stored = doc.loader->ReadStored(*owner);
  const Obj* string = FollowDirectPath(path, stored.get());
  QOX_REQUIRE(string && string->IsString(), "The file has no such string");
  const StringRef bytes = static_cast<const Str*>(string)->Bytes();
  return {bytes.Bytes(), bytes.Bytes() + bytes.size()};
}

}  // namespace qox::SDF

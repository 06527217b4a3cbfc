// Signatures that the caller made himself, over a document that was saved with room for them. They are put into that
// room in a copy of the document's file, and the document reads from the copy then.
#pragma once

#include <span>

namespace qox {
class UString;
}

namespace qox::SDF {

class Document;
class Obj;

void SaveCustomSignatureToPath(Document& doc, std::span<const unsigned char> signature, Obj* field,
                               const UString& path);
std::span<const unsigned char> SaveCustomSignatureToBuffer(Document& doc, std::span<const unsigned char> signature,
                                                           Obj* field);

}  // namespace qox::SDF

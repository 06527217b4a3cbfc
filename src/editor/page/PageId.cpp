/*
 * Gives a page an identifier of 20 capital letters and can store it in the page's dictionary. A
 * stored string comes first; otherwise a hash of the object number and the document's first ID is
 * used, so the same page gets the same name each time.
 */
#include "editor/page/PageId.h"

#include "base/values/Sha1.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::Editor {
namespace {

constexpr char kKey[] = "ZIZIV";  // where stored files have it

}  // namespace

std::string GetPageId(const Page& page) {
  const SDF::Obj& dictionary = *page.GetSDFObj();
  if (const SDF::Obj* const known = SDF::FindLive(&dictionary, kKey); known && known->IsString() && known->Size() > 0)
    return SDF::BytesOf(*known).ToStdString();
  const SDF::Obj* const ids = SDF::FindArray(dictionary.RequireDoc().GetObj(0), SDF::N::ID);
  std::string text = std::to_string(dictionary.GetObjNum()) + ' ';
  if (ids && ids->Size() > 0 && ids->GetAt(0)->IsString()) text += SDF::BytesOf(*ids->GetAt(0)).View();
  SHA1Context context;
  SHA1Update(&context, reinterpret_cast<const uint8_t*>(text.data()), text.size());
  uint8_t digest[20];
  SHA1Final(digest, &context);
  std::string id;
  // The remainder maps each byte to a letter, so 27 gives B.
  for (const uint8_t byte : digest) id += static_cast<char>('A' + byte % 26);
  return id;
}

void StorePageId(const Page& page) {
  // An entry that is already there isn't overwritten.
  if (!SDF::FindLive(page.GetSDFObj(), kKey)) page.GetSDFObj()->PutString(kKey, GetPageId(page));
}

}  // namespace qox::PDF::Editor

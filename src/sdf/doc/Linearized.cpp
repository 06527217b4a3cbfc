// What a linearized file says about itself.
#include <algorithm>

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"
#include "sdf/doc/Document.h"

namespace qox::SDF {

// An update makes the file longer than the dictionary says: then the rest of it holds no more either.
Obj* Document::GetLinearizationDict() {
  if (!first_object) return nullptr;
  try {
    Obj* dict = GetObj(first_object);
    if (!dict->IsDict()) return nullptr;
    for (const char* key : {"Linearized", "H", "O", "E", "N", "T"})
      if (!dict->FindObj(key)) return nullptr;
    const Obj* length = dict->FindObj(N::L);
    if (!length || (source && !(length->IsNumber() && std::floor(length->GetNumber()) == GetSourceSize())))
      return nullptr;
    return dict;
  } catch (const Common::Exception&) {
    return nullptr;
  }
}

Obj* Document::GetHintStream() {
  const Obj* dict = GetLinearizationDict();
  if (!dict || !source) return nullptr;
  try {
    const Obj* place = dict->FindObj("H");
    if (!place->IsArray() || place->Size() < 2) return nullptr;
    const std::unique_ptr<Filters::Filter> file =
        OpenAt(static_cast<uint64_t>(std::max(0., place->GetAt(0)->GetNumber())));
    Filters::FilterReader reader(*file);
    uint32_t number = 0;
    for (int c = reader.Get(); c >= '0' && c <= '9'; c = reader.Get()) number = number * 10 + (c - '0');
    Obj* stream = GetObj(number);
    return stream->IsStream() && stream->FindObj(N::S) ? stream : nullptr;
  } catch (const Common::Exception&) {
    return nullptr;
  }
}

}  // namespace qox::SDF

// Entries of dictionaries that may be missing, free or of another kind than they should be: null then.
#pragma once

#include "base/text/UString.h"
#include "sdf/objects/Objects.h"

namespace qox::SDF {

// The trailer is the object of number 0, which every table has as free. Some files have their whole catalog in it.
inline bool IsFreed(const Obj& object) { return object.IsFree() && object.GetObjNum() != 0; }

inline Obj* FindLive(const Obj* dict, Key key) {
  if (!dict || IsFreed(*dict) || !(dict->IsDict() || dict->IsStream())) return nullptr;
  Obj* found = dict->FindObj(key);
  return found && !IsFreed(*found) ? found : nullptr;
}
inline Obj* FindDict(const Obj* dict, Key key) {
  Obj* found = FindLive(dict, key);
  return found && found->IsDict() ? found : nullptr;
}
inline Obj* FindArray(const Obj* dict, Key key) {
  Obj* found = FindLive(dict, key);
  return found && found->IsArray() ? found : nullptr;
}
inline Obj* FindNumber(const Obj* dict, Key key) {
  Obj* found = FindLive(dict, key);
  return found && found->IsNumber() ? found : nullptr;
}
inline Obj* FindName(const Obj* dict, Key key) {
  Obj* found = FindLive(dict, key);
  return found && found->IsName() ? found : nullptr;
}
inline UString FindText(const Obj* dict, Key key) {  // empty when there is none
  const Obj* found = FindLive(dict, key);
  return found && found->IsString() ? found->GetAsPDFText() : UString();
}
inline bool HasName(const Obj* dict, Key key, Key name) {
  const Obj* found = FindName(dict, key);
  return found && found->IsName(name);
}
inline Obj& GetOrCreateArray(Obj& dict, Key key) {
  Obj* found = FindArray(&dict, key);
  return found ? *found : *dict.PutArray(key);
}
inline Obj& GetOrCreateDict(Obj& dict, Key key) {
  Obj* found = FindDict(&dict, key);
  return found ? *found : *dict.PutDict(key);
}

inline StringRef BytesOf(const Obj& string) { return StringRef(string.GetBuffer(), string.Size()); }

}  // namespace qox::SDF

// Content hashes: codes and numbers go in as four bytes, the lowest first.
#include "base/text/StringHasher.h"
#include "io/streams/FilterRW.h"
#include "io/streams/NumberText.h"
#include "sdf/objects/Nesting.h"
#include "sdf/streams/FileStream.h"
#include "sdf/streams/Indirect.h"

namespace qox::SDF {
namespace {

void Add(StringHasher& hash, uint32_t value) {
  const unsigned char bytes[] = {static_cast<unsigned char>(value), static_cast<unsigned char>(value >> 8),
                                 static_cast<unsigned char>(value >> 16), static_cast<unsigned char>(value >> 24)};
  hash.Add(StringRef(bytes, sizeof bytes));
}

void AddRawData(StringHasher& hash, const FileStream& stream) {
  auto data = stream.GetRawStream(true);
  while (size_t n = data->Size()) {
    hash.Add(StringRef(data->Begin(), n));
    data->Consume(n);
  }
}

}  // namespace

void Obj::HashShallowInto(StringHasher& hash) const {
  if (IsIndirect() || TypeOf(GetKind()) < e_dict) return HashInto(hash);
  Add(hash, GetType());
  if (GetKind() == Kind::Stream) AddRawData(hash, *static_cast<const FileStream*>(this));
}

void Obj::HashInto(StringHasher& hash) const {
  if (IsIndirect()) return Add(hash, GetObjNum());  // the target is not looked at
  switch (GetType()) {
    case e_null:
      return Add(hash, e_null);
    case e_bool:
      Add(hash, e_bool);
      return Add(hash, GetBool());
    case e_number: {  // what is written alike hashes alike
      char buffer[64];
      const char* text = Filters::GetNumberWriteProc()(GetNumber() == 0 ? 0 : GetNumber(), buffer, sizeof buffer);
      Add(hash, e_number);
      return hash.Add(text);
    }
    case e_name:
      Add(hash, e_name);
      return hash.Add(GetName());
    case e_string:
      Add(hash, e_string);
      return hash.Add(static_cast<const Str*>(this)->Bytes());
    case e_array: {
      const Nesting level(*this);
      HashShallowInto(hash);
      for (Obj* element : static_cast<const Array*>(this)->Elements()) element->HashInto(hash);
      return;
    }
    case e_dict: {
      const Nesting level(*this);
      HashShallowInto(hash);
      for (auto [key, value] : Entries()) {
        key->HashInto(hash);
        value->HashInto(hash);
      }
      return;
    }
    case e_stream:
      static_cast<const FileStream*>(this)->GetStreamDict().HashInto(hash);
      return HashShallowInto(hash);
  }
}

uint32_t Obj::GetHash() const {
  StringHasher hash;
  if (!IsIndirect()) {
    HashInto(hash);
  } else {
    Add(hash, 8);
    if (!IsFree()) GetDirect()->HashInto(hash);
  }
  return hash.Hash();
}

uint32_t Obj::GetShallowHash() const {
  StringHasher hash;
  HashShallowInto(hash);
  return hash.Hash();
}

}  // namespace qox::SDF

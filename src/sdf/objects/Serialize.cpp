// Objects as key/value streams.
#include <cmath>

#include "base/format/KeyValueSerializer.h"
#include "sdf/objects/Nesting.h"
#include "sdf/read/ObjStm.h"
#include "sdf/streams/FileStream.h"
#include "sdf/streams/Indirect.h"

namespace qox::SDF {
namespace {

// Whole numbers within 32 bits go out as integers, others as doubles: 3.0 becomes 3, 2.5 stays as
// it is. The range is tested before the cast, which is undefined for a value that doesn't fit; NaN
// fails the test and goes out as a double.
void WriteNumber(KeyValueSerializerBase& out, StringRef key, double value) {
  if (value >= INT32_MIN && value <= INT32_MAX && value == std::floor(value)) {
    out.Write(key, static_cast<int32_t>(value));
  } else {
    out.Write(key, value);
  }
}

// The value goes along while the depth allows it, but never inside itself.
void WriteReference(KeyValueSerializerBase& out, StringRef key, const Obj& reference, SerializeOptions& options) {
  out.BeginObject(key);
  if (options.flags & 1) {
    out.Write("indirect", true);
  } else {
    out.Write("indirect", reference.GetObjNum());
  }
  if (options.depth < options.max_depth) {
    // Counts, by object number, the expansions that are open now. When object 5 leads back to
    // itself, the inner reference finds 1 and writes no value; once the outer one is done the
    // count is 0 again, so a later sibling may expand it anew. The reference is held while nested
    // calls add entries, so the container must not move its elements.
    uint32_t& uses = options.expanding[reference.GetObjNum()];
    if (uses == 0) {
      ++uses;
      ++options.depth;
      reference.GetDirect()->Serialize(out, "value", options);
      --options.depth;
      --uses;
    }
  }
  out.EndObject();
}

// An object stream shows the objects in it; other data is left out.
void WriteStream(KeyValueSerializerBase& out, const FileStream& stream, SerializeOptions& options) {
  const Dict& dict = stream.GetStreamDict();
  dict.Serialize(out, "stream_dict", options);
  const Obj* type = dict.FindObj(N::Type);
  if (!type || !type->IsName(N::ObjStm)) return;
  Indirect& owner = *stream.GetIndirect();
  ObjStmParser parser(owner, owner.GetDocImpl());
  if (parser.GetItems().empty()) return;
  out.BeginObject("objects");
  for (size_t i = 0; i < parser.GetItems().size(); ++i) {
    // An item that yields no object is skipped. The key has the object's number, not its position:
    // number 12 gives "obj_12" even as the first item.
    const ObjHolder object = parser.ReadObj(i);
    if (object) object->Serialize(out, "obj_" + std::to_string(parser.GetItems()[i].number), options);
  }
  out.EndObject();
}

}  // namespace

void Obj::Serialize(KeyValueSerializerBase& out, StringRef key, SerializeOptions& options) const {
  // The casts below need the direct object itself, so an indirect one has to leave first.
  if (IsIndirect()) return WriteReference(out, key, *this, options);
  switch (GetType()) {
    case e_null:
      out.BeginObject(key).Write("type", 0).Write("status", "unhandled").EndObject();
      return;
    case e_bool:
      out.Write(key, GetBool());
      return;
    case e_number:
      return WriteNumber(out, key, GetNumber());
    case e_name:
      out.Write(key, GetName());
      return;
    case e_string:
      out.Write(key, GetUTF8String());
      return;
    case e_array: {
      const Nesting level(*this);
      KeyValueSerializerBase& elements = out.BeginArray(key);
      for (Obj* element : static_cast<const Array*>(this)->Elements()) element->Serialize(elements, {}, options);
      out.EndArray();
      return;
    }
    case e_dict: {
      const Nesting level(*this);
      out.BeginObject(key);
      for (auto [name, value] : Entries()) value->Serialize(out, name->Text(), options);
      out.EndObject();
      return;
    }
    case e_stream:
      out.BeginObject(key);
      WriteStream(out, *static_cast<const FileStream*>(this), options);
      out.EndObject();
      return;
  }
}

// Begins with fresh options, so the depth and the open expansions count for this call alone.
void SerializeObj(const Obj& object, KeyValueSerializerBase& out, StringRef key) {
  SerializeOptions options;
  object.Serialize(out, key, options);
}

}  // namespace qox::SDF

/*
 * Writes an object tree to a key/value serializer by recursion. Serialize picks the output form by
 * type and sends references to WriteReference and streams to WriteStream, which both call it again
 * for what lies inside. One SerializeOptions is shared by the whole descent: its depth and its use
 * counts describe the current path and are put back on the way up.
 */
#include "sdf/read/Serialize.h"

#include <cmath>

#include "base/format/KeyValueSerializer.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Nesting.h"
#include "sdf/read/ObjStm.h"
#include "sdf/streams/FileStream.h"
#include "sdf/streams/Indirect.h"

namespace qox::SDF {
namespace {

void WriteNumber(KeyValueSerializerBase& out, StringRef key, double value) {
  // 3.0 goes out as the integer 3, while 2.5 and 3000000000 stay doubles. The range is tested
  // before the cast, which would be undefined for a value that doesn't fit; NaN fails the test as
  // well.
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
    // The count stops cycles: if 5 refers to 6 and 6 back to 5, the inner 5 gets only its
    // "indirect" entry. Back at zero, the same object can be expanded again on a sibling path. The
    // reference into the map stays valid while nested calls add entries, as std::map doesn't move
    // its nodes.
    uint32_t& uses = options.expanding[reference.GetObjNum()];
    if (uses == 0) {
      ++uses;
      ++options.depth;
      Serialize(*reference.GetDirect(), out, "value", options);
      --options.depth;
      --uses;
    }
  }
  out.EndObject();
}

// An object stream shows the objects in it; other data is left out.
void WriteStream(KeyValueSerializerBase& out, const FileStream& stream, SerializeOptions& options) {
  const Dict& dict = stream.GetStreamDict();
  Serialize(dict, out, "stream_dict", options);
  const Obj* type = dict.FindObj(N::Type);
  if (!type || !type->IsName(N::ObjStm)) return;
  // The parser needs the indirect object that holds the stream, so an object stream must have one
  // by the time it gets here.
  Indirect& owner = *stream.GetIndirect();
  ObjStmParser parser(owner, owner.GetDocument());
  if (parser.GetItems().empty()) return;
  out.BeginObject("objects");
  for (size_t i = 0; i < parser.GetItems().size(); ++i) {
    const ObjHolder object = parser.ReadObj(i);
    // An object that couldn't be read is left out, so the numbers in the keys may have gaps.
    if (object) Serialize(*object, out, "obj_" + std::to_string(parser.GetItems()[i].number), options);
  }
  out.EndObject();
}

}  // namespace

void Serialize(const Obj& object, KeyValueSerializerBase& out, StringRef key, SerializeOptions& options) {
  if (object.IsIndirect()) return WriteReference(out, key, object, options);
  switch (object.GetType()) {
    case Obj::e_null:
      out.BeginObject(key).Write("type", 0).Write("status", "unhandled").EndObject();
      return;
    case Obj::e_bool:
      out.Write(key, object.GetBool());
      return;
    case Obj::e_number:
      return WriteNumber(out, key, object.GetNumber());
    case Obj::e_name:
      out.Write(key, object.GetName());
      return;
    case Obj::e_string:
      out.Write(key, object.GetUTF8String());
      return;
    case Obj::e_array: {
      const Nesting level(object);
      KeyValueSerializerBase& elements = out.BeginArray(key);
      // Array elements have no name, hence the empty key.
      for (Obj* element : static_cast<const Array&>(object).Elements()) Serialize(*element, elements, {}, options);
      out.EndArray();
      return;
    }
    case Obj::e_dict: {
      const Nesting level(object);
      out.BeginObject(key);
      for (auto [name, value] : object.Entries()) Serialize(*value, out, name->Text(), options);
      out.EndObject();
      return;
    }
    case Obj::e_stream:
      out.BeginObject(key);
      WriteStream(out, static_cast<const FileStream&>(object), options);
      out.EndObject();
      return;
  }
}

void SerializeObj(const Obj& object, KeyValueSerializerBase& out, StringRef key) {
  // With the default max_depth of 0 no reference is expanded; each shows just its object number.
  SerializeOptions options;
  Serialize(object, out, key, options);
}

}  // namespace qox::SDF

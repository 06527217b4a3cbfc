/*
 * Passes each typed value straight to a JSON text writer that holds one open object. At writes the
 * key and returns the writer, and the typed call then adds the value. GetText closes the object,
 * so arrays and objects begun by the caller have to be ended before it.
 */
#include "base/format/JsonSerializer.h"

#include "base/values/JSONValue.h"

namespace qox {

StringRef JsonSerializer::GetText() {
  // The flag keeps a second call from closing the object again.
  if (!m_is_closed) m_writer.EndObject();
  m_is_closed = true;
  return m_writer.GetText();
}

// The writer, ready for the value of this key.
JSONTextWriter& JsonSerializer::At(StringRef key) {
  if (m_is_closed) m_writer.StartObject();
  m_is_closed = false;
  // An empty key marks an element of an array, which has no name.
  if (!key.empty()) m_writer.Key(key);
  return m_writer;
}

using Self = KeyValueSerializerBase;

Self& JsonSerializer::Write(StringRef key, PointerValue v) { return Write(key, static_cast<int64_t>(v.address)); }
// The comma operator drops the writer's result and returns the serializer, so that calls can be
// chained.
Self& JsonSerializer::Write(StringRef key, double value) { return At(key).Double(value), *this; }
Self& JsonSerializer::Write(StringRef key, uint64_t value) { return At(key).Uint64(value), *this; }
Self& JsonSerializer::Write(StringRef key, uint32_t value) { return At(key).Uint(value), *this; }
Self& JsonSerializer::Write(StringRef key, int64_t value) { return At(key).Int64(value), *this; }
Self& JsonSerializer::Write(StringRef key, int32_t value) { return At(key).Int(value), *this; }
Self& JsonSerializer::Write(StringRef key, int8_t value) { return At(key).Int(value), *this; }
Self& JsonSerializer::Write(StringRef key, bool value) { return At(key).Bool(value), *this; }
Self& JsonSerializer::WriteNull(StringRef key) { return At(key).Null(), *this; }
Self& JsonSerializer::Write(StringRef key, StringRef text) { return At(key).String(text), *this; }
Self& JsonSerializer::BeginArray(StringRef key) { return At(key).StartArray(), *this; }
Self& JsonSerializer::EndArray() { return m_writer.EndArray(), *this; }
Self& JsonSerializer::BeginObject(StringRef key) { return At(key).StartObject(), *this; }
Self& JsonSerializer::EndObject() { return m_writer.EndObject(), *this; }

// An empty key of a dictionary is a name like others here, not that of an array's element.
Self& JsonSerializer::WriteMembers(const JSONValue& dictionary) {
  const JSONValue::Dict* members = dictionary.GetDict();
  if (!members) return *this;
  for (const auto& [key, value] : *members) {
    const bool is_unnamed = key.GetType() == JSONValue::eString && key.GetStringRef().empty();
    // At writes nothing for an empty key, so the empty name is written here and WriteMember then
    // adds only the value. An undefined value is never written, and a name before it would be left
    // without one.
    if (is_unnamed && value.GetType() != JSONValue::eUndefined) At(StringRef()).Key(StringRef());
    WriteMember(key, value);
  }
  return *this;
}

Self& JsonSerializer::Reset() {
  m_writer = JSONTextWriter();
  // A new writer has no object open yet, while At expects one as long as m_is_closed is false.
  m_writer.StartObject();
  m_is_closed = false;
  return *this;
}

}  // namespace qox

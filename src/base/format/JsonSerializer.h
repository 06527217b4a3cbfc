// Writes typed values under keys as the members of one JSON object, indented.
#pragma once

#include "base/format/KeyValueSerializer.h"
#include "base/values/JSON.h"

namespace qox {

class JsonSerializer : public KeyValueSerializerBase {
public:
  JsonSerializer() { m_writer.StartObject(); }

  // Closes the object; a zero byte follows the text. What is written afterwards goes into another object behind it.
  StringRef GetText();

  using KeyValueSerializerBase::BeginArray;
  using KeyValueSerializerBase::BeginObject;
  using KeyValueSerializerBase::Write;
  using KeyValueSerializerBase::WriteNull;
  Self& Write(StringRef key, PointerValue value) override;
  Self& Write(StringRef key, double value) override;
  Self& Write(StringRef key, uint64_t value) override;
  Self& Write(StringRef key, uint32_t value) override;
  Self& Write(StringRef key, int64_t value) override;
  Self& Write(StringRef key, int32_t value) override;
  Self& Write(StringRef key, int8_t value) override;
  Self& Write(StringRef key, bool value) override;
  Self& WriteNull(StringRef key) override;
  Self& Write(StringRef key, StringRef text) override;
  Self& WriteMembers(const JSONValue& dictionary) override;
  Self& BeginArray(StringRef key) override;
  Self& EndArray() override;
  Self& BeginObject(StringRef key) override;
  Self& EndObject() override;
  Self& Reset() override;

private:
  JSONTextWriter& At(StringRef key);

  JSONTextWriter m_writer;
  bool m_is_closed = false;
};

}  // namespace qox

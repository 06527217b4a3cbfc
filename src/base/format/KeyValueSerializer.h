// The sink for typed values under keys, nested in objects and arrays. What the stream becomes is the serializer's
// matter: bytes, a digest, JSON text, elements of a layout.
//
// A key is a text (empty: no key, as for array elements) or a number; a number without a native form is written as
// its signed decimal text. Callers match every begin with its end; nothing counts them.
#pragma once

#include <cstdint>
#include <string>

#include "base/core/StringRef.h"

namespace qox {

class JSONValue;

struct DoublePair {
  double first, second;
};
struct Int32Pair {
  int32_t first, second;
};
// An address that travels as a number inside this process.
struct PointerValue {
  uint64_t address;
};

class KeyValueSerializerBase {
public:
  using Self = KeyValueSerializerBase;  // every operation returns the serializer that it was called on

  virtual ~KeyValueSerializerBase();

  virtual Self& Write(StringRef key, const JSONValue& value);
  virtual Self& Write(uint32_t id, const char* text);
  virtual Self& Write(uint32_t id, PointerValue value);
  virtual Self& Write(uint32_t id, Int32Pair value);
  virtual Self& Write(uint32_t id, double value);
  virtual Self& Write(uint32_t id, uint64_t value);
  virtual Self& Write(uint32_t id, uint32_t value);
  virtual Self& Write(uint32_t id, int64_t value);
  virtual Self& Write(uint32_t id, int32_t value);
  virtual Self& Write(uint32_t id, int8_t value);
  virtual Self& Write(uint32_t id, bool value);
  virtual Self& WriteNull(uint32_t id);
  virtual Self& Write(uint32_t id, StringRef text);
  virtual Self& Write(StringRef key, const char* text);  // null: the empty text
  virtual Self& Write(StringRef key, PointerValue value);
  virtual Self& Write(StringRef key, const DoublePair& value);
  virtual Self& Write(StringRef key, Int32Pair value);
  virtual Self& Write(StringRef key, double value) = 0;
  virtual Self& Write(StringRef key, uint64_t value);
  virtual Self& Write(StringRef key, uint32_t value);
  virtual Self& Write(StringRef key, int64_t value);
  virtual Self& Write(StringRef key, int32_t value);
  virtual Self& Write(StringRef key, int8_t value);
  virtual Self& Write(StringRef key, bool value) = 0;
  virtual Self& WriteNull(StringRef key) = 0;
  virtual Self& Write(StringRef key, StringRef text) = 0;
  virtual Self& WriteMembers(const JSONValue& dictionary);
  virtual Self& WriteBytes(StringRef key, StringRef bytes);
  virtual Self& BeginArray(uint32_t id);
  virtual Self& BeginArray(StringRef key) = 0;  // returns the serializer that takes the elements
  virtual Self& EndArray() = 0;
  virtual Self& BeginObject(uint32_t id);
  virtual Self& BeginObject(StringRef key, const JSONValue& dictionary);  // stays open for further members
  virtual Self& BeginObject(StringRef key) = 0;
  virtual Self& EndObject() = 0;
  virtual Self& Reset();  // starts the output afresh

  Self& Write(uint32_t id, const JSONValue& value);
  Self& Write(StringRef key, const std::string& text) { return Write(key, StringRef(text)); }
  Self& Write(uint32_t id, const std::string& text) { return Write(id, StringRef(text)); }

protected:
  void WriteMember(const JSONValue& key, const JSONValue& value);  // nothing for a key that is neither number nor text
};

// Discards what it gets.
class NullKeyValueSerializer : public KeyValueSerializerBase {
public:
  using KeyValueSerializerBase::BeginArray;
  using KeyValueSerializerBase::BeginObject;
  using KeyValueSerializerBase::Write;
  using KeyValueSerializerBase::WriteNull;

  static NullKeyValueSerializer& Instance();

  Self& Write(StringRef, double) override { return *this; }
  Self& Write(StringRef, bool) override { return *this; }
  Self& WriteNull(StringRef) override { return *this; }
  Self& Write(StringRef, StringRef) override { return *this; }
  Self& BeginArray(StringRef) override { return *this; }
  Self& EndArray() override { return *this; }
  Self& BeginObject(StringRef) override { return *this; }
  Self& EndObject() override { return *this; }
};

// Forwards to another serializer that it does not own; until one is set, to the null serializer.
class KeyValueSerializerWithImpl : public KeyValueSerializerBase {
public:
  void SetImpl(KeyValueSerializerBase* impl) noexcept { m_impl = impl; }
  KeyValueSerializerBase* GetImpl() const noexcept { return m_impl; }

  using KeyValueSerializerBase::Write;
  Self& Write(uint32_t id, const char* text) override;
  Self& Write(uint32_t id, PointerValue value) override;
  Self& Write(uint32_t id, Int32Pair value) override;
  Self& Write(uint32_t id, double value) override;
  Self& Write(uint32_t id, uint64_t value) override;
  Self& Write(uint32_t id, uint32_t value) override;
  Self& Write(uint32_t id, int64_t value) override;
  Self& Write(uint32_t id, int32_t value) override;
  Self& Write(uint32_t id, int8_t value) override;
  Self& Write(uint32_t id, bool value) override;
  Self& WriteNull(uint32_t id) override;
  Self& Write(uint32_t id, StringRef text) override;
  Self& Write(StringRef key, const char* text) override;
  Self& Write(StringRef key, PointerValue value) override;
  Self& Write(StringRef key, const DoublePair& value) override;
  Self& Write(StringRef key, Int32Pair value) override;
  Self& Write(StringRef key, double value) override;
  Self& Write(StringRef key, uint64_t value) override;
  Self& Write(StringRef key, uint32_t value) override;
  Self& Write(StringRef key, int64_t value) override;
  Self& Write(StringRef key, int32_t value) override;
  Self& Write(StringRef key, int8_t value) override;
  Self& Write(StringRef key, bool value) override;
  Self& WriteNull(StringRef key) override;
  Self& Write(StringRef key, StringRef text) override;
  Self& WriteBytes(StringRef key, StringRef bytes) override;
  Self& BeginArray(uint32_t id) override;
  Self& BeginArray(StringRef key) override;
  Self& EndArray() override;
  Self& BeginObject(uint32_t id) override;
  using KeyValueSerializerBase::BeginObject;
  Self& BeginObject(StringRef key) override;
  Self& EndObject() override;

private:
  KeyValueSerializerBase* m_impl = &NullKeyValueSerializer::Instance();
};

}  // namespace qox

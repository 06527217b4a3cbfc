// Typed values under keys as bytes, to be replayed into another serializer, compared or recognised.
//
// A stream is a row of entries: a key, unless it is empty, then a value or the begin of an array or object. All numbers
// are little-endian. The bytes never leave the process: addresses are among them.
//
//   tag  followed by                       tag  followed by
//    1   bytes, 0                          12   two int32
//    2   uint32 size, text                 13   the elements of an array
//    3   uint32 size, bytes                14   (ends an array)
//    4   double                            15   the members of an object
//    5   (null)                            16   (ends an object)
//    6   uint64 address                    17   (true)
//    7   int8                              18   (false)
//    8   int32                             19   key: uint8 size, text
//    9   int64                             20   key: uint32 size, text
//   10   uint32                            21   key: int16
//   11   uint64                            22   key: int32
#pragma once

#include <array>
#include <optional>

#include "base/format/KeyValueSerializer.h"

namespace qox {

class BinaryKeyValueSerializer : public KeyValueSerializerBase {
public:
  BinaryKeyValueSerializer() = default;
  explicit BinaryKeyValueSerializer(StringRef bytes) : m_data(bytes.View()) {}  // of an earlier stream

  StringRef GetBytes() const noexcept { return m_data; }
  void Replay(KeyValueSerializerBase& sink) const;  // texts are only valid during the call that gets them
  const std::array<unsigned char, 16>& GetDigest() const;
  // Leaves in both what differs. Members of objects are matched by their keys, arrays are compared as a whole. Whether
  // there is something left in the first one.
  static bool Diff(BinaryKeyValueSerializer& a, BinaryKeyValueSerializer& b);

  using KeyValueSerializerBase::BeginObject;
  using KeyValueSerializerBase::Write;
  Self& Write(uint32_t id, PointerValue value) override;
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
  Self& BeginObject(StringRef key) override;
  Self& EndObject() override;
  Self& Reset() override;

private:
  struct KeyToken;
  char* AddEntry(const KeyToken& key, char tag, size_t size);  // returns the place of what follows the tag
  template <class Value>
  Self& Add(const KeyToken& key, char tag, Value value);
  Self& AddSized(const KeyToken& key, char tag, StringRef bytes);
  Self& AddTag(const KeyToken& key, char tag);

  std::string m_data;
  mutable std::optional<std::array<unsigned char, 16>> m_digest;  // of the data as they are
};

}  // namespace qox

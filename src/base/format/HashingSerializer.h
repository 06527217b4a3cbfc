// Reduces typed values under keys to one 32-bit hash, to find equal ones by. It depends on all bytes, but not on where
// one piece ends and the next begins.
#pragma once

#include "base/format/KeyValueSerializer.h"
#include "base/text/StringHasher.h"

namespace qox {

class HashingSerializer : public KeyValueSerializerBase {
public:
  // With `values_only`, neither keys nor arrays and objects count, only what they hold.
  explicit HashingSerializer(bool values_only) noexcept : m_values_only(values_only) {}

  uint32_t GetHash() const noexcept { return m_hasher.Hash(); }  // 0 when nothing was written

  using KeyValueSerializerBase::BeginArray;
  using KeyValueSerializerBase::BeginObject;
  using KeyValueSerializerBase::Write;
  Self& Write(uint32_t id, uint64_t value) override;
  Self& Write(uint32_t id, uint32_t value) override;
  Self& Write(uint32_t id, int64_t value) override;
  Self& Write(uint32_t id, int32_t value) override;
  Self& Write(uint32_t id, int8_t value) override;
  Self& Write(uint32_t id, bool value) override;
  Self& WriteNull(uint32_t id) override;
  Self& Write(uint32_t id, StringRef text) override;
  Self& Write(StringRef key, Int32Pair value) override;
  Self& Write(StringRef key, double value) override;
  Self& Write(StringRef key, uint64_t value) override;
  Self& Write(StringRef key, uint32_t value) override;
  Self& Write(StringRef key, int32_t value) override;
  Self& Write(StringRef key, bool value) override;
  Self& WriteNull(StringRef key) override;
  Self& Write(StringRef key, StringRef text) override;
  Self& BeginArray(StringRef key) override;
  Self& EndArray() override;
  Self& BeginObject(StringRef key) override;
  Self& EndObject() override;
  Self& Reset() override;

private:
  Self& Add(StringRef key, StringRef value);
  Self& Add(uint32_t id, StringRef value);
  Self& AddStructure(StringRef marker, StringRef key);

  const bool m_values_only;
  StringHasher m_hasher;
};

}  // namespace qox

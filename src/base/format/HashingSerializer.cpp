/*
 * Feeds the raw bytes of keys and values to one running hasher, in the order of the calls. The
 * Write overloads view a value as bytes and hand it to Add, which decides whether the key counts;
 * array and object marks take the path through AddStructure. Overloads that are not overridden
 * here reach these through the base class, which turns an id into decimal text and some integers
 * into doubles.
 */
#include "base/format/HashingSerializer.h"

namespace qox {
namespace {

// The markers contain zero bytes, so their length is given explicitly.
constexpr StringRef kNull("\0null\0\0\0", 8);
constexpr StringRef kBeginArray("\0arr\0\0\0\0", 8);
constexpr StringRef kEndArray("\0endarr\0", 8);
constexpr StringRef kBeginObject("\0obj\0\0\0\0", 8);
constexpr StringRef kEndObject("\0endobj\0", 8);

// The view points into the value itself and is good only while that lives. Equal numbers can
// differ in bytes: 0.0 and -0.0 do, and 1 takes four bytes as uint32_t but eight as uint64_t.
template <class Value>
StringRef BytesOf(const Value& value) noexcept {
  return StringRef(reinterpret_cast<const char*>(&value), sizeof value);
}

}  // namespace

using Self = KeyValueSerializerBase;

Self& HashingSerializer::Add(StringRef key, StringRef value) {
  if (!m_values_only) m_hasher.Add(key);
  m_hasher.Add(value);
  return *this;
}

Self& HashingSerializer::Add(uint32_t id, StringRef value) { return Add(BytesOf(id), value); }

Self& HashingSerializer::AddStructure(StringRef marker, StringRef key) {
  // Add would leave out only its first argument, here the marker, and still hash the key, so with
  // values only nothing may be passed on.
  return m_values_only ? *this : Add(marker, key);
}

Self& HashingSerializer::Write(uint32_t id, uint64_t value) { return Add(id, BytesOf(value)); }
Self& HashingSerializer::Write(uint32_t id, uint32_t value) { return Add(id, BytesOf(value)); }
Self& HashingSerializer::Write(uint32_t id, int64_t value) { return Add(id, BytesOf(value)); }
Self& HashingSerializer::Write(uint32_t id, int32_t value) { return Add(id, BytesOf(value)); }
Self& HashingSerializer::Write(uint32_t id, int8_t value) { return Add(id, BytesOf(value)); }
// Widened to a fixed four bytes, so true counts the same as the uint32_t 1.
Self& HashingSerializer::Write(uint32_t id, bool value) { return Write(id, uint32_t{value}); }
// Null counts as a value, even when keys are left out.
Self& HashingSerializer::WriteNull(uint32_t id) { return Add(id, kNull); }
Self& HashingSerializer::Write(uint32_t id, StringRef text) { return Add(id, text); }

Self& HashingSerializer::Write(StringRef key, Int32Pair value) { return Add(key, BytesOf(value)); }
Self& HashingSerializer::Write(StringRef key, double value) { return Add(key, BytesOf(value)); }
Self& HashingSerializer::Write(StringRef key, uint64_t value) { return Add(key, BytesOf(value)); }
Self& HashingSerializer::Write(StringRef key, uint32_t value) { return Add(key, BytesOf(value)); }
Self& HashingSerializer::Write(StringRef key, int32_t value) { return Add(key, BytesOf(value)); }
Self& HashingSerializer::Write(StringRef key, bool value) { return Write(key, uint32_t{value}); }
Self& HashingSerializer::WriteNull(StringRef key) { return Add(key, kNull); }
Self& HashingSerializer::Write(StringRef key, StringRef text) { return Add(key, text); }

Self& HashingSerializer::BeginArray(StringRef key) { return AddStructure(kBeginArray, key); }
Self& HashingSerializer::EndArray() { return AddStructure(kEndArray, {}); }
Self& HashingSerializer::BeginObject(StringRef key) { return AddStructure(kBeginObject, key); }
Self& HashingSerializer::EndObject() { return AddStructure(kEndObject, {}); }

Self& HashingSerializer::Reset() {
  m_hasher = StringHasher();
  return *this;
}

}  // namespace qox

/*
 * Reduces the many overloads of a key-value serializer to a few basic ones. An id becomes a text
 * key, integers become doubles, pairs become arrays, bytes become hexadecimal text, and a JSON
 * value is taken apart recursively into calls for its parts. Because these calls go to the
 * object's own overrides, a derived class need only replace the overloads that it treats
 * differently. A shared null serializer and a forwarder, which hands its calls to another
 * serializer, stand at the end.
 */
#include "base/format/KeyValueSerializer.h"

#include <charconv>

#include "base/values/JSONValue.h"

namespace qox {
namespace {

// A number that stands for a key, as its signed decimal text.
class KeyOf {
public:
  // The id is read as signed, so 4294967295 becomes "-1".
  explicit KeyOf(uint32_t id) noexcept
      : m_end(std::to_chars(m_digits, m_digits + sizeof m_digits, static_cast<int32_t>(id)).ptr) {}
  // The text lies inside this object and has no zero byte after it. A temporary KeyOf lives until
  // the end of the full expression, which covers the call that it is passed to, but the view must
  // not be kept longer.
  operator StringRef() const noexcept { return StringRef(m_digits, m_end - m_digits); }

private:
  // The longest text, "-2147483648", takes 11 characters.
  char m_digits[12];
  char* m_end;
};

}  // namespace

using Self = KeyValueSerializerBase;

Self::~KeyValueSerializerBase() = default;

Self& Self::Write(uint32_t id, const char* text) { return Write(id, StringRef(text)); }
// KeyOf converts to StringRef, which selects the overload for text keys, so an override of that
// one serves ids as well.
Self& Self::Write(uint32_t id, PointerValue value) { return Write(KeyOf(id), value); }
Self& Self::Write(uint32_t id, Int32Pair value) { return Write(KeyOf(id), value); }
Self& Self::Write(uint32_t id, double value) { return Write(KeyOf(id), value); }
Self& Self::Write(uint32_t id, uint64_t value) { return Write(KeyOf(id), value); }
Self& Self::Write(uint32_t id, uint32_t value) { return Write(KeyOf(id), value); }
Self& Self::Write(uint32_t id, int64_t value) { return Write(KeyOf(id), value); }
Self& Self::Write(uint32_t id, int32_t value) { return Write(KeyOf(id), value); }
Self& Self::Write(uint32_t id, int8_t value) { return Write(KeyOf(id), value); }
Self& Self::Write(uint32_t id, bool value) { return Write(KeyOf(id), value); }
Self& Self::WriteNull(uint32_t id) { return WriteNull(KeyOf(id)); }
Self& Self::Write(uint32_t id, StringRef text) { return Write(KeyOf(id), text); }
Self& Self::Write(uint32_t id, const JSONValue& value) { return Write(KeyOf(id), value); }
Self& Self::BeginArray(uint32_t id) { return BeginArray(KeyOf(id)); }
Self& Self::BeginObject(uint32_t id) { return BeginObject(KeyOf(id)); }

Self& Self::Write(StringRef key, const char* text) { return Write(key, StringRef(text)); }
Self& Self::Write(StringRef key, PointerValue value) { return Write(key, value.address); }
// A double holds integers exactly only up to 2^53: 9007199254740993 would become 9007199254740992.
// A serializer that needs all 64 bits has to override this overload and the one for int64_t.
Self& Self::Write(StringRef key, uint64_t value) { return Write(key, static_cast<double>(value)); }
Self& Self::Write(StringRef key, uint32_t value) { return Write(key, static_cast<double>(value)); }
Self& Self::Write(StringRef key, int64_t value) { return Write(key, static_cast<double>(value)); }
Self& Self::Write(StringRef key, int32_t value) { return Write(key, static_cast<double>(value)); }
Self& Self::Write(StringRef key, int8_t value) { return Write(key, static_cast<double>(value)); }

Self& Self::Write(StringRef key, const DoublePair& value) {
  // The elements go to whatever BeginArray returns, but the array is ended on this object. An
  // override of BeginArray must therefore return a serializer that writes to the same place. Empty
  // keys mark the elements.
  BeginArray(key).Write(StringRef(), value.first).Write(StringRef(), value.second);
  return EndArray();
}

Self& Self::Write(StringRef key, Int32Pair value) {
  BeginArray(key).Write(StringRef(), value.first).Write(StringRef(), value.second);
  return EndArray();
}

Self& Self::WriteBytes(StringRef key, StringRef bytes) {
  constexpr char kDigits[] = "0123456789abcdef";
  std::string text;
  // The factor is a size_t, so the product is computed at least that wide.
  text.reserve(size_t{2} * bytes.size());
  for (const char c : bytes) {
    // Where char is signed, a byte from 0x80 up would be negative and give an index outside the
    // digits. Byte 0xaf gives 10 and 15, hence "af".
    const auto byte = static_cast<unsigned char>(c);
    text += {kDigits[byte >> 4], kDigits[byte & 15]};
  }
  return Write(key, text);
}

Self& Self::Write(StringRef key, const JSONValue& value) {
  switch (value.GetType()) {
    case JSONValue::eUndefined:
      // Neither key nor value is written, so an undefined member vanishes from its object.
      return *this;
    case JSONValue::eNull:
      return WriteNull(key);
    case JSONValue::eBool:
      return Write(key, value.GetBool());
    case JSONValue::eInt:
      return Write(key, value.GetInt());
    case JSONValue::eDouble:
      return Write(key, value.GetDouble());
    case JSONValue::eString:
      return Write(key, value.GetStringRef());
    case JSONValue::eDict:
      // The members come back through WriteMember to this method, so the call depth grows with the
      // nesting of the value.
      return BeginObject(key, value).EndObject();
    case JSONValue::eArray: {
      KeyValueSerializerBase& elements = BeginArray(key);
      for (const JSONValue& element : *value.GetArray()) {
        // Skipping the element would move the later ones forward. With null in its place, 1,
        // undefined, 3 keeps 3 at the third position.
        if (element.GetType() == JSONValue::eUndefined) {
          elements.WriteNull(StringRef());
        } else {
          elements.Write(StringRef(), element);
        }
      }
      return EndArray();
    }
    case JSONValue::eArrayBuffer:  // variants hold none so far
      BeginObject(key);
      Write("__qox_ab_ptr", PointerValue{0});
      Write("__qox_ab_size", uint32_t{0});
      return EndObject();
  }
  return *this;
}

void Self::WriteMember(const JSONValue& key, const JSONValue& value) {
  if (key.GetType() == JSONValue::eInt) {
    // The cast is undone in KeyOf, so key -1 is still written as "-1". A serializer that overrides
    // the overloads for ids gets the number itself.
    Write(static_cast<uint32_t>(key.GetInt()), value);
  } else if (key.GetType() == JSONValue::eString) {
    // A key that is neither an integer nor a string is passed over together with its value.
    Write(key.GetStringRef(), value);
  }
}

Self& Self::WriteMembers(const JSONValue& dictionary) {
  // A value that is not a dictionary has no members, and nothing is written.
  if (const JSONValue::Dict* members = dictionary.GetDict()) {
    for (const auto& [key, value] : *members) WriteMember(key, value);
  }
  return *this;
}

Self& Self::BeginObject(StringRef key, const JSONValue& dictionary) {
  // The object stays open, so the caller can add members of its own and has to call EndObject.
  return BeginObject(key).WriteMembers(dictionary);
}
Self& Self::Reset() { return *this; }

NullKeyValueSerializer& NullKeyValueSerializer::Instance() {
  // Built at the first call and shared by all callers from then on.
  static NullKeyValueSerializer instance;
  return instance;
}

// The forwarder answers with itself, whatever the other one returns.
using Forwarder = KeyValueSerializerWithImpl;

// Each overload is passed on as the same overload, not through the defaults above, so the other
// serializer still sees the original type: an int32_t does not arrive as a double. The pointer is
// followed without a test and must be set before the first call.
Self& Forwarder::Write(uint32_t id, const char* text) { return m_impl->Write(id, text), *this; }
Self& Forwarder::Write(uint32_t id, PointerValue value) { return m_impl->Write(id, value), *this; }
Self& Forwarder::Write(uint32_t id, Int32Pair value) { return m_impl->Write(id, value), *this; }
Self& Forwarder::Write(uint32_t id, double value) { return m_impl->Write(id, value), *this; }
Self& Forwarder::Write(uint32_t id, uint64_t value) { return m_impl->Write(id, value), *this; }
Self& Forwarder::Write(uint32_t id, uint32_t value) { return m_impl->Write(id, value), *this; }
Self& Forwarder::Write(uint32_t id, int64_t value) { return m_impl->Write(id, value), *this; }
Self& Forwarder::Write(uint32_t id, int32_t value) { return m_impl->Write(id, value), *this; }
Self& Forwarder::Write(uint32_t id, int8_t value) { return m_impl->Write(id, value), *this; }
Self& Forwarder::Write(uint32_t id, bool value) { return m_impl->Write(id, value), *this; }
Self& Forwarder::WriteNull(uint32_t id) { return m_impl->WriteNull(id), *this; }
Self& Forwarder::Write(uint32_t id, StringRef text) { return m_impl->Write(id, text), *this; }
Self& Forwarder::Write(StringRef key, const char* text) { return m_impl->Write(key, text), *this; }
Self& Forwarder::Write(StringRef key, PointerValue value) { return m_impl->Write(key, value), *this; }
// The pair arrives whole, so the other serializer may write it in a form of its own instead of as
// an array.
Self& Forwarder::Write(StringRef key, const DoublePair& value) { return m_impl->Write(key, value), *this; }
Self& Forwarder::Write(StringRef key, Int32Pair value) { return m_impl->Write(key, value), *this; }
Self& Forwarder::Write(StringRef key, double value) { return m_impl->Write(key, value), *this; }
Self& Forwarder::Write(StringRef key, uint64_t value) { return m_impl->Write(key, value), *this; }
Self& Forwarder::Write(StringRef key, uint32_t value) { return m_impl->Write(key, value), *this; }
Self& Forwarder::Write(StringRef key, int64_t value) { return m_impl->Write(key, value), *this; }
Self& Forwarder::Write(StringRef key, int32_t value) { return m_impl->Write(key, value), *this; }
Self& Forwarder::Write(StringRef key, int8_t value) { return m_impl->Write(key, value), *this; }
Self& Forwarder::Write(StringRef key, bool value) { return m_impl->Write(key, value), *this; }
Self& Forwarder::WriteNull(StringRef key) { return m_impl->WriteNull(key), *this; }
Self& Forwarder::Write(StringRef key, StringRef text) { return m_impl->Write(key, text), *this; }
// The bytes go on as they are; they become hexadecimal text only if the other serializer uses the
// default for them.
Self& Forwarder::WriteBytes(StringRef key, StringRef bytes) { return m_impl->WriteBytes(key, bytes), *this; }
// Returning the forwarder keeps the rest of a chain, such as the elements and EndArray, going
// through it.
Self& Forwarder::BeginArray(uint32_t id) { return m_impl->BeginArray(id), *this; }
Self& Forwarder::BeginArray(StringRef key) { return m_impl->BeginArray(key), *this; }
Self& Forwarder::EndArray() { return m_impl->EndArray(), *this; }
Self& Forwarder::BeginObject(uint32_t id) { return m_impl->BeginObject(id), *this; }
Self& Forwarder::BeginObject(StringRef key) { return m_impl->BeginObject(key), *this; }
Self& Forwarder::EndObject() { return m_impl->EndObject(), *this; }

}  // namespace qox

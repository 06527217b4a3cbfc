/*
 * Keeps small values inline in a union and puts texts, dictionaries and arrays into a
 * reference-counted JSONBody that copies share. The accessors reach a body through ContentOf,
 * which gives null for a value of another type, so a getter or setter used on the wrong type
 * quietly does nothing or returns an empty result. Dictionaries are maps sorted by KeyOrder, and
 * lookups by text and by value depend on its three overloads agreeing. ParseJSON hands the text to
 * a JSONReader and then builds the value tree recursively through FromJSON.
 */
#include "base/values/JSONValue.h"

#include <atomic>
#include <cmath>
#include <variant>

#include "base/values/JSON.h"

namespace qox {

// What the copies of a text, dictionary or array share.
class JSONBody final : public RefCountedObject {
public:
  template <class Content>
  explicit JSONBody(Content content) : m_content(std::move(content)) {}
  const char* GetTypeName() const noexcept override { return "JSONBody"; }

  std::variant<std::string, JSONValue::Dict, JSONValue::Array> m_content;
  // The contents of a key can change after it was inserted, so ordering by contents could break
  // the sorting of the map. This number stays fixed for the life of the body.
  const uint32_t m_identity = NextIdentity();  // orders dictionaries and arrays that are keys

private:
  static uint32_t NextIdentity() noexcept {
    static std::atomic<uint32_t> next{0};
    return next++;
  }
};

namespace {

template <class Content>
Content* ContentOf(const RefPtr<JSONBody>& body) noexcept {
  return body ? std::get_if<Content>(&body->m_content) : nullptr;
}

// One lasting object, so that GetAt can return a reference even when there is no element to refer
// to.
const JSONValue& Undefined() noexcept {
  static const JSONValue undefined;
  return undefined;
}

// The key type is a template parameter so that a StringRef goes straight to the transparent
// KeyOrder, without a JSONBody being allocated for the lookup.
template <class Key>
JSONValue Find(const JSONValue::Dict* dict, const Key& key) noexcept {
  if (!dict) return {};
  const auto found = dict->find(key);
  return found != dict->end() ? found->second : JSONValue();
}

JSONValue FromJSON(const OptionValue& value);

JSONValue FromJSONObject(const JSONReader& reader) {
  JSONValue dict = JSONValue::NewDict();
  const uint32_t count = reader.GetMemberCount();
  for (uint32_t i = 0; i < count; ++i) {
    const OptionValue member = reader.GetMemberAt(i);
    dict.Put(member.m_name, FromJSON(member));  // of two with the same name, the later one stays
  }
  return dict;
}

JSONValue FromJSONArray(const JSONReader& reader) {
  JSONValue array = JSONValue::NewArray();
  const uint32_t count = reader.GetArraySize();
  for (uint32_t i = 0; i < count; ++i) array.SetAt(i, FromJSON(reader.GetValue(i)));
  return array;
}

JSONValue FromJSON(const OptionValue& value) {
  switch (value.m_val_type) {
    case kJsonNone:
      break;
    case kJsonBool:
      return value.m_bool;
    case kJsonObject:
      return FromJSONObject(JSONReader(value));
    case kJsonArray:
      return FromJSONArray(JSONReader(value));
    case kJsonString:
      return JSONValue(value.m_text);
    case kJsonNumber: {
      const double number = value.m_number;
      // The range test comes first, because casting a double outside the range of int32_t is
      // undefined. 3.0 becomes the integer 3, while 2.5 and 3000000000 stay doubles; a NaN fails
      // the comparisons and stays one too.
      if (number >= INT32_MIN && number <= INT32_MAX && number == std::trunc(number))
        return static_cast<int32_t>(number);
      return number;
    }
  }
  // A JSON null becomes eNull and not eUndefined, so a member that is present but null can be told
  // from a missing one.
  return JSONValue::Null();
}

}  // namespace

JSONValue::JSONValue() noexcept = default;
JSONValue::JSONValue(Type type, JSONBody* body) noexcept : m_body(body), m_type(type) {}
JSONValue::JSONValue(StringRef text) : JSONValue(eString, new JSONBody(text.ToStdString())) {}
JSONValue::JSONValue(const JSONValue& other) noexcept = default;
JSONValue::~JSONValue() = default;

// The source is left as eUndefined, which matches its emptied body. The double is the widest
// member of the union, so copying it carries a bool or an integer along.
JSONValue::JSONValue(JSONValue&& other) noexcept
    : m_body(std::move(other.m_body)), m_type(std::exchange(other.m_type, eUndefined)), m_double(other.m_double) {}

// The temporary takes its own reference before the old body is let go, so assigning a value to
// itself keeps its content.
JSONValue& JSONValue::operator=(const JSONValue& other) noexcept { return *this = JSONValue(other); }

JSONValue& JSONValue::operator=(JSONValue&& other) noexcept {
  // The old body goes last: `other` may live inside it.
  const RefPtr<JSONBody> old = std::move(m_body);
  m_body = std::move(other.m_body);
  m_type = std::exchange(other.m_type, eUndefined);
  m_double = other.m_double;
  return *this;
}

JSONValue JSONValue::Null() noexcept { return {eNull, nullptr}; }
JSONValue JSONValue::NewDict() { return {eDict, new JSONBody(Dict())}; }
JSONValue JSONValue::NewArray() { return {eArray, new JSONBody(Array())}; }

int32_t JSONValue::GetInt() const noexcept { return m_type == eInt ? m_int : NearestInt32(GetDouble()); }

StringRef JSONValue::GetStringRef() const noexcept {
  const std::string* text = ContentOf<std::string>(m_body);
  return text ? StringRef(*text) : StringRef();
}

const JSONValue::Dict* JSONValue::GetDict() const noexcept { return ContentOf<Dict>(m_body); }
const JSONValue::Array* JSONValue::GetArray() const noexcept { return ContentOf<Array>(m_body); }

// Integers and doubles compare by value before types are looked at, so 1 and 1.0 are the same key.
// Their type numbers are adjacent, which keeps this consistent with the order of the other types.
// Undefined and null have no body, so two of the same type count as equal.
bool JSONValue::KeyOrder::operator()(const JSONValue& a, const JSONValue& b) const noexcept {
  if (a.IsNumber() && b.IsNumber()) return a.GetDouble() < b.GetDouble();
  if (a.m_type != b.m_type) return a.m_type < b.m_type;
  if (a.m_type == eBool) return a.m_bool < b.m_bool;
  if (a.m_type == eString) return a.GetStringRef().View() < b.GetStringRef().View();
  return a.m_body && a.m_body->m_identity < b.m_body->m_identity;
}

// Has to place a text exactly where the overload for two values would: after types below eString,
// before dictionaries and arrays. Otherwise a lookup by StringRef would miss existing keys.
bool JSONValue::KeyOrder::operator()(const JSONValue& a, StringRef text) const noexcept {
  return a.m_type == eString ? a.GetStringRef().View() < text.View() : a.m_type < eString;
}

bool JSONValue::KeyOrder::operator()(StringRef text, const JSONValue& b) const noexcept {
  return b.m_type == eString ? text.View() < b.GetStringRef().View() : eString < b.m_type;
}

// When an equal key exists, only its value is replaced: putting 1.0 over 1 leaves the integer 1 as
// the key.
void JSONValue::Put(JSONValue key, JSONValue value) {
  if (Dict* dict = ContentOf<Dict>(m_body)) dict->insert_or_assign(std::move(key), std::move(value));
}

JSONValue JSONValue::Get(const JSONValue& key) const noexcept { return Find(GetDict(), key); }
JSONValue JSONValue::Get(StringRef key) const noexcept { return Find(GetDict(), key); }
bool JSONValue::Contains(const JSONValue& key) const noexcept { return GetDict() && GetDict()->contains(key); }
bool JSONValue::Contains(StringRef key) const noexcept { return GetDict() && GetDict()->contains(key); }

// The keys come in KeyOrder, and the array is a new one, though its elements still share their
// bodies with the dictionary. A value of another type gives an empty array.
JSONValue JSONValue::Keys() const {
  Array keys;
  if (const Dict* dict = GetDict()) {
    keys.Reserve(dict->size());
    for (const auto& [key, value] : *dict) keys.push_back(key);
  }
  return {eArray, new JSONBody(std::move(keys))};
}

uint32_t JSONValue::Size() const noexcept { return GetDict() ? static_cast<uint32_t>(GetDict()->size()) : 0; }

// Only the top level is separate: a nested dictionary or array is still shared with the source. A
// source of another type gives an empty dictionary.
JSONValue JSONValue::CopyDict(const JSONValue& source) {
  return {eDict, new JSONBody(source.GetDict() ? *source.GetDict() : Dict())};
}

void JSONValue::SetAt(uint32_t index, JSONValue value) {
  Array* array = ContentOf<Array>(m_body);
  if (!array) return;
  if (index >= array->size()) {
    array->Reserve(uint64_t{index} + 1);
    array->Resize(index + 1);
  }
  (*array)[index] = std::move(value);
}

// ArraySize is 0 for other types, so this one comparison also guards the dereference of GetArray.
const JSONValue& JSONValue::GetAt(uint32_t index) const noexcept {
  return index < ArraySize() ? (*GetArray())[index] : Undefined();
}

uint32_t JSONValue::ArraySize() const noexcept { return GetArray() ? GetArray()->size() : 0; }

JSONValue JSONValue::ParseJSON(StringRef text, uint32_t* error_offset, const char** error_message) {
  JSONReader reader;
  if (!reader.Parse(text)) {
    if (error_offset) *error_offset = reader.GetErrorOffset();
    if (error_message) *error_message = reader.GetErrorMessage();
  }
  // The root kind is asked after a failed parse too, so errors reach the caller only through the
  // outputs. A bare 42 has neither root kind and comes back as the string "42", not as a number.
  if (reader.GetRootKind() == kJsonObject) return FromJSONObject(reader);
  if (reader.GetRootKind() == kJsonArray) return FromJSONArray(reader);
  return JSONValue(text);
}

}  // namespace qox

/*
 * Holds script-like values: numbers, booleans, undefined and null carry no body, while text,
 * dictionaries and arrays sit in a counted WorkerVarInner. Copying a value shares its body, so a
 * Put or SetAt through one copy is seen through the others. KeyOrder sorts dictionary keys of
 * mixed types, and ParseJSON builds a whole tree by letting FromJSON and its two helpers call one
 * another.
 */
#include "base/values/WorkerVar.h"

#include <atomic>
#include <cmath>
#include <variant>

#include "base/values/JSON.h"

namespace qox {

// What the copies of a text, dictionary or array share.
class WorkerVarInner final : public RefCountedObject {
public:
  template <class Content>
  explicit WorkerVarInner(Content content) : m_content(std::move(content)) {}
  const char* GetTypeName() const noexcept override { return "WorkerVarInner"; }

  std::variant<std::string, WorkerVar::Dict, WorkerVar::Array> m_content;
  const uint32_t m_identity = NextIdentity();  // orders dictionaries and arrays that are keys

private:
  static uint32_t NextIdentity() noexcept {
    static std::atomic<uint32_t> next{0};
    return next++;
  }
};

namespace {

template <class Content>
Content* ContentOf(const RefPtr<WorkerVarInner>& body) noexcept {
  // Null means either no body or a body with other content, so callers need a single test for
  // both.
  return body ? std::get_if<Content>(&body->m_content) : nullptr;
}

// GetAt returns a reference, so an index out of range needs an object that outlives the call.
const WorkerVar& Undefined() noexcept {
  static const WorkerVar undefined;
  return undefined;
}

template <class Key>
WorkerVar Find(const WorkerVar::Dict* dict, const Key& key) noexcept {
  if (!dict) return {};
  const auto found = dict->find(key);
  return found != dict->end() ? found->second : WorkerVar();
}

WorkerVar FromJSON(const OptionValue& value);

WorkerVar FromJSONObject(const JSONReader& reader) {
  WorkerVar dict = WorkerVar::NewDict();
  const uint32_t count = reader.GetMemberCount();
  for (uint32_t i = 0; i < count; ++i) {
    const OptionValue member = reader.GetMemberAt(i);
    dict.Put(member.m_name, FromJSON(member));  // of two with the same name, the later one stays
  }
  return dict;
}

WorkerVar FromJSONArray(const JSONReader& reader) {
  WorkerVar array = WorkerVar::NewArray();
  const uint32_t count = reader.GetArraySize();
  for (uint32_t i = 0; i < count; ++i) array.SetAt(i, FromJSON(reader.GetValue(i)));
  return array;
}

WorkerVar FromJSON(const OptionValue& value) {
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
      return WorkerVar(value.m_text);
    case kJsonNumber: {
      const double number = value.m_number;
      // Whole numbers in range become integers: 7.0 turns into 7, while 2.5 and 3000000000 stay
      // doubles. The range is checked before the cast, because casting a double that does not fit
      // is undefined; NaN fails the comparisons and stays a double.
      if (number >= INT32_MIN && number <= INT32_MAX && number == std::trunc(number))
        return static_cast<int32_t>(number);
      return number;
    }
  }
  return WorkerVar::Null();
}

}  // namespace

WorkerVar::WorkerVar() noexcept = default;
WorkerVar::WorkerVar(Type type, WorkerVarInner* body) noexcept : m_body(body), m_type(type) {}
WorkerVar::WorkerVar(StringRef text) : WorkerVar(eString, new WorkerVarInner(text.ToStdString())) {}
WorkerVar::WorkerVar(const WorkerVar& other) noexcept = default;
WorkerVar::~WorkerVar() = default;

// The source becomes undefined as it loses its body, so that no value claims to be a text,
// dictionary or array without one.
WorkerVar::WorkerVar(WorkerVar&& other) noexcept
    : m_body(std::move(other.m_body)), m_type(std::exchange(other.m_type, eUndefined)), m_double(other.m_double) {}

// The copy is complete before this value changes, which keeps self-assignment harmless.
WorkerVar& WorkerVar::operator=(const WorkerVar& other) noexcept { return *this = WorkerVar(other); }

WorkerVar& WorkerVar::operator=(WorkerVar&& other) noexcept {
  // The old body goes last: `other` may live inside it.
  const RefPtr<WorkerVarInner> old = std::move(m_body);
  m_body = std::move(other.m_body);
  m_type = std::exchange(other.m_type, eUndefined);
  m_double = other.m_double;
  return *this;
}

WorkerVar WorkerVar::Null() noexcept { return {eNull, nullptr}; }
WorkerVar WorkerVar::NewDict() { return {eDict, new WorkerVarInner(Dict())}; }
WorkerVar WorkerVar::NewArray() { return {eArray, new WorkerVarInner(Array())}; }

int32_t WorkerVar::GetInt() const noexcept { return m_type == eInt ? m_int : NearestInt32(GetDouble()); }

StringRef WorkerVar::GetStringRef() const noexcept {
  const std::string* text = ContentOf<std::string>(m_body);
  return text ? StringRef(*text) : StringRef();
}

const WorkerVar::Dict* WorkerVar::GetDict() const noexcept { return ContentOf<Dict>(m_body); }
const WorkerVar::Array* WorkerVar::GetArray() const noexcept { return ContentOf<Array>(m_body); }

// Numbers compare by value whatever their types, so an integer 1 and a double 1.0 are one key.
// Other keys go by type first, then by content for booleans and texts. Dictionaries and arrays go
// by identity: two with equal content are different keys, and two copies sharing a body are the
// same key.
bool WorkerVar::KeyOrder::operator()(const WorkerVar& a, const WorkerVar& b) const noexcept {
  if (a.IsNumber() && b.IsNumber()) return a.GetDouble() < b.GetDouble();
  if (a.m_type != b.m_type) return a.m_type < b.m_type;
  if (a.m_type == eBool) return a.m_bool < b.m_bool;
  if (a.m_type == eString) return a.GetStringRef().View() < b.GetStringRef().View();
  return a.m_body && a.m_body->m_identity < b.m_body->m_identity;
}

// Lets a dictionary be searched by text without building a WorkerVar. Both text overloads must
// order keys just as the first overload does, or a lookup would miss keys that are there.
bool WorkerVar::KeyOrder::operator()(const WorkerVar& a, StringRef text) const noexcept {
  return a.m_type == eString ? a.GetStringRef().View() < text.View() : a.m_type < eString;
}

bool WorkerVar::KeyOrder::operator()(StringRef text, const WorkerVar& b) const noexcept {
  return b.m_type == eString ? text.View() < b.GetStringRef().View() : eString < b.m_type;
}

void WorkerVar::Put(WorkerVar key, WorkerVar value) {
  // An existing key gets the new value. On anything but a dictionary the call does nothing.
  if (Dict* dict = ContentOf<Dict>(m_body)) dict->insert_or_assign(std::move(key), std::move(value));
}

// A missing key and a value that is no dictionary both give undefined, as does a stored undefined;
// Contains tells them apart.
WorkerVar WorkerVar::Get(const WorkerVar& key) const noexcept { return Find(GetDict(), key); }
WorkerVar WorkerVar::Get(StringRef key) const noexcept { return Find(GetDict(), key); }
bool WorkerVar::Contains(const WorkerVar& key) const noexcept { return GetDict() && GetDict()->contains(key); }
bool WorkerVar::Contains(StringRef key) const noexcept { return GetDict() && GetDict()->contains(key); }

WorkerVar WorkerVar::Keys() const {
  Array keys;
  if (const Dict* dict = GetDict()) {
    keys.Reserve(dict->size());
    for (const auto& [key, value] : *dict) keys.push_back(key);
  }
  return {eArray, new WorkerVarInner(std::move(keys))};
}

uint32_t WorkerVar::Size() const noexcept { return GetDict() ? static_cast<uint32_t>(GetDict()->size()) : 0; }

// Copies one level only: the new dictionary can be changed on its own, but nested dictionaries and
// arrays still share their bodies with the source. A source that is no dictionary gives an empty
// one.
WorkerVar WorkerVar::CopyDict(const WorkerVar& source) {
  return {eDict, new WorkerVarInner(source.GetDict() ? *source.GetDict() : Dict())};
}

void WorkerVar::SetAt(uint32_t index, WorkerVar value) {
  Array* array = ContentOf<Array>(m_body);
  if (!array) return;
  if (index >= array->size()) {
    // The sum is taken in 64 bits: for index 4294967295 this asks for 4294967296 places, where a
    // 32-bit sum would wrap and ask for 0.
    array->Reserve(uint64_t{index} + 1);
    array->Resize(index + 1);
  }
  (*array)[index] = std::move(value);
}

const WorkerVar& WorkerVar::GetAt(uint32_t index) const noexcept {
  return index < ArraySize() ? (*GetArray())[index] : Undefined();
}

uint32_t WorkerVar::ArraySize() const noexcept { return GetArray() ? GetArray()->size() : 0; }

WorkerVar WorkerVar::ParseJSON(StringRef text, uint32_t* error_offset, const char** error_message) {
  JSONReader reader;
  if (!reader.Parse(text)) {
    if (error_offset) *error_offset = reader.GetErrorOffset();
    if (error_message) *error_message = reader.GetErrorMessage();
  }
  // Text whose root is neither object nor array comes back as a text value, so "7" gives the text
  // "7", not a number. The error outputs are written only when parsing fails.
  if (reader.GetRootKind() == kJsonObject) return FromJSONObject(reader);
  if (reader.GetRootKind() == kJsonArray) return FromJSONArray(reader);
  return WorkerVar(text);
}

}  // namespace qox

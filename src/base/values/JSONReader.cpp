// The reading half of JSON.h. RapidJSON parses the text; what nests too deeply is refused.
#include <rapidjson/document.h>
#include <rapidjson/error/en.h>
#include <rapidjson/memorystream.h>

#include <charconv>

#include "base/values/JSON.h"

namespace qox {
namespace {

using rapidjson::SizeType;

constexpr SizeType kFewMembers = 16;  // are found by looking at each

// Builds a document from the parser's events, and ends the parsing when it nests too deeply.
class LimitedBuilder {
public:
  LimitedBuilder(rapidjson::Document& document, const rapidjson::MemoryStream& stream) noexcept
      : m_document(document), m_stream(stream) {}

  // Stays true after a refusal, since the parsing stops there and no end event lowers the depth
  // again. Parse can thus tell this case from a syntax error.
  bool IsTooDeep() const noexcept { return m_depth > kMaxJSONDepth; }

  bool Null() { return m_document.Null(); }
  bool Bool(bool value) { return m_document.Bool(value); }
  bool Int(int value) { return m_document.Int(value); }
  bool Uint(unsigned value) { return m_document.Uint(value); }
  bool Int64(int64_t value) { return m_document.Int64(value); }
  bool Uint64(uint64_t value) { return m_document.Uint64(value); }
  // The parser's fast conversion misses the last digits, and its precise one takes some zeros for large numbers.
  bool Double(double value) {
    // The stream stands just behind the number, so its text is found by walking back. In [-12.50]
    // the walk starts at the closing bracket and stops after the opening one. If from_chars finds
    // the number out of range, it leaves the value alone and the parser's result stands.
    const char* start = m_stream.src_;
    while (start != m_stream.begin_ && StringRef("0123456789.+-eE").Contains(start[-1])) --start;
    std::from_chars(start, m_stream.src_, value);
    return m_document.Double(value);
  }
  bool RawNumber(const char* text, SizeType size, bool copy) { return m_document.RawNumber(text, size, copy); }
  bool String(const char* text, SizeType size, bool copy) { return m_document.String(text, size, copy); }
  bool Key(const char* text, SizeType size, bool copy) { return m_document.Key(text, size, copy); }
  // Level 1000 still passes. At level 1001 the document hears nothing of the event, and false
  // makes the parser stop.
  bool StartObject() { return ++m_depth <= kMaxJSONDepth && m_document.StartObject(); }
  bool StartArray() { return ++m_depth <= kMaxJSONDepth && m_document.StartArray(); }
  bool EndObject(SizeType count) { return --m_depth, m_document.EndObject(count); }
  bool EndArray(SizeType count) { return --m_depth, m_document.EndArray(count); }

private:
  rapidjson::Document& m_document;
  const rapidjson::MemoryStream& m_stream;  // stands behind the value that is reported
  uint32_t m_depth = 0;
};

// Takes the stored length, so that zero bytes inside a text do not cut it short.
StringRef TextOf(const rapidjson::Value& value) noexcept { return {value.GetString(), value.GetStringLength()}; }

// A JSON null gives the same result as an absent value. Objects and arrays are passed on as
// pointers into the document. All numbers become doubles, so whole ones above 2^53 can lose their
// last digits: 9007199254740993 becomes 9007199254740992.
OptionValue Classify(const rapidjson::Value& value) noexcept {
  OptionValue result;
  switch (value.GetType()) {
    case rapidjson::kNullType:
      break;
    case rapidjson::kFalseType:
    case rapidjson::kTrueType:
      result.SetBool(value.GetBool());
      break;
    case rapidjson::kObjectType:
      result.SetObject(&value);
      break;
    case rapidjson::kArrayType:
      result.SetArray(&value);
      break;
    case rapidjson::kStringType:
      result.SetString(TextOf(value));
      break;
    case rapidjson::kNumberType:
      result.SetNumber(value.GetDouble());
      break;
  }
  return result;
}

}  // namespace

JSONReader::JSONReader() noexcept = default;
// m_document stays null here: the root belongs to the other reader, whose document must stay alive
// and unchanged.
JSONReader::JSONReader(const OptionValue& container) noexcept
    : m_root(static_cast<const rapidjson::Value*>(container.m_container)) {}
// Defined here because the header only declares the RapidJSON types, and unique_ptr needs the
// whole type to delete it.
JSONReader::~JSONReader() = default;

// The text must not be a view into this reader's own document, which is destroyed before the
// parsing starts.
bool JSONReader::Parse(StringRef text) {
  // The names and pointers in the index refer to the old document.
  m_members.clear();
  m_error_offset = 0;
  m_error_message = nullptr;
  m_document = std::make_unique<rapidjson::Document>();
  m_root = m_document.get();
  const auto parse = [&](rapidjson::Document& document) {
    rapidjson::MemoryStream stream(text.data(), text.size());
    LimitedBuilder builder(document, stream);
    rapidjson::Reader reader;
    if (reader.Parse(stream, builder)) return true;
    m_error_offset = static_cast<uint32_t>(reader.GetErrorOffset());
    // When the builder stops the parsing, the parser only knows that it was ended, so the reason
    // is given here.
    m_error_message = builder.IsTooDeep() ? "The document is nested too deeply."
                                          : rapidjson::GetParseError_En(reader.GetParseErrorCode());
    return false;
  };
  // Populate takes over the built tree only if parse returns true. Otherwise the root stays null,
  // which GetRootKind reports as kJsonNone.
  m_document->Populate(parse);
  return m_error_message == nullptr;
}

ValueKind JSONReader::GetRootKind() const noexcept { return m_root ? Classify(*m_root).m_val_type : kJsonNone; }
uint32_t JSONReader::GetArraySize() const noexcept { return IsRootArray() ? m_root->Size() : 0; }

OptionValue JSONReader::GetValue(uint32_t index) const noexcept {
  // The size is 0 for a root that is no array, so this one test covers the wrong type as well.
  return index < GetArraySize() ? Classify((*m_root)[index]) : OptionValue();
}

OptionValue JSONReader::GetValue(StringRef key) const {
  const rapidjson::Value* value = Find(key);
  return value ? Classify(*value) : OptionValue();
}

uint32_t JSONReader::GetMemberCount() const noexcept {
  // RapidJSON allows MemberCount on objects only. The 0 for other roots also keeps the member
  // functions below away from them.
  return GetRootKind() == kJsonObject ? m_root->MemberCount() : 0;
}

OptionValue JSONReader::GetMemberAt(uint32_t index) const noexcept {
  if (index >= GetMemberCount()) return {};
  const auto& member = m_root->MemberBegin()[index];
  OptionValue value = Classify(member.value);
  value.m_name = TextOf(member.name);
  return value;
}

FlexVector<StringRef, 0> JSONReader::GetMemberNames() const {
  FlexVector<StringRef, 0> names;
  const uint32_t count = GetMemberCount();
  names.Reserve(count);
  // GetString comes without its length here, so the name ends at its first zero byte; GetMemberAt
  // gives it whole.
  for (uint32_t i = 0; i < count; ++i) names.push_back(m_root->MemberBegin()[i].name.GetString());
  return names;
}

// Small objects are scanned, larger ones get an index at their first lookup. As this fills
// m_members in a const method, threads that share a reader must take turns.
const rapidjson::Value* JSONReader::Find(StringRef key) const {
  const uint32_t count = GetMemberCount();
  if (count == 0) return nullptr;
  if (count <= kFewMembers) {
    for (auto member = m_root->MemberBegin(); member != m_root->MemberEnd(); ++member)
      if (TextOf(member->name) == key) return &member->value;
    return nullptr;
  }
  // More than 16 members leave at least one entry, so an empty index has not been built yet.
  // try_emplace keeps the first of two equal names, just as the scan does.
  if (m_members.empty()) {
    for (auto member = m_root->MemberBegin(); member != m_root->MemberEnd(); ++member)
      m_members.try_emplace(TextOf(member->name).View(), &member->value);
  }
  const auto found = m_members.find(key.View());
  return found != m_members.end() ? found->second : nullptr;
}

bool JSONReader::GetBoolMember(StringRef key, bool* value) const {
  const rapidjson::Value* member = Find(key);
  if (!member || !member->IsBool()) return false;
  *value = member->GetBool();
  return true;
}

bool JSONReader::GetIntMember(StringRef key, int32_t* value) const {
  const rapidjson::Value* member = Find(key);
  // Refuses 3000000000, which is out of range, and also 2.0, which is stored as a double.
  if (!member || !member->IsInt()) return false;
  *value = member->GetInt();
  return true;
}

bool JSONReader::GetUIntMember(StringRef key, uint32_t* value) const {
  const rapidjson::Value* member = Find(key);
  // Refuses negative numbers and those above 4294967295.
  if (!member || !member->IsUint()) return false;
  *value = member->GetUint();
  return true;
}

bool JSONReader::GetDoubleMember(StringRef key, double* value) const {
  const rapidjson::Value* member = Find(key);
  // 5.0 passes and 5 does not, though GetValue gives a number for both. Whole numbers too large
  // for 64 bits are stored as doubles and pass too.
  if (!member || !member->IsDouble()) return false;
  *value = member->GetDouble();
  return true;
}

bool JSONReader::GetStringMember(StringRef key, StringRef* value) const {
  const rapidjson::Value* member = Find(key);
  if (!member || !member->IsString()) return false;
  *value = TextOf(*member);
  return true;
}

}  // namespace qox

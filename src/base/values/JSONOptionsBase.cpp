/*
 * Keeps options as JSON in two phases. Values first go through a writer into a text; the first
 * read closes that text and parses it, and from then on a reader answers. Asking for the text
 * closes it too, and either way later puts fail. Options made from a text or from a part of other
 * options have a reader alone.
 */
#include "base/values/JSONOptionsBase.h"

#include "base/core/Exception.h"

// Inside each operation, so that the error names it.
#define REQUIRE_WRITABLE()                                                  \
  QOX_REQUIRE_AS("m_writer", m_writer, "Read-only JSONOptionBase Object!"); \
  QOX_REQUIRE(m_writer->GetDepth() > 0, "The options were read already and take no more values")

namespace qox {

JSONOptionsBase::JSONOptionsBase() : m_writer(std::make_unique<JSONTextWriter>()) { m_writer->StartObject(); }

// The result of Parse can be ignored: after a failure the root is empty, and each lookup finds
// nothing.
JSONOptionsBase::JSONOptionsBase(StringRef json) : m_reader(std::make_unique<JSONReader>()) { m_reader->Parse(json); }

// The reader only points into the other options' document, which must outlive this object.
JSONOptionsBase::JSONOptionsBase(const OptionValue& container) : m_reader(std::make_unique<JSONReader>(container)) {}

// Inside a sub-array the writer drops the name, and the value becomes the next element. A number
// that is not finite is written as null and reads back as missing.
OptionsBase& JSONOptionsBase::PutNumber(StringRef name, double value) {
  REQUIRE_WRITABLE();
  m_writer->Key(name);
  m_writer->Double(value);
  return *this;
}

OptionsBase& JSONOptionsBase::PutString(StringRef name, StringRef value) {
  REQUIRE_WRITABLE();
  m_writer->Key(name);
  m_writer->String(value);
  return *this;
}

OptionsBase& JSONOptionsBase::PutBool(StringRef name, bool value) {
  REQUIRE_WRITABLE();
  m_writer->Key(name);
  m_writer->Bool(value);
  return *this;
}

OptionsBase& JSONOptionsBase::PutRect(StringRef name, const Rect& value) {
  REQUIRE_WRITABLE();
  m_writer->Key(name);
  m_writer->StartArray();
  for (const double coordinate : {value.x1, value.y1, value.x2, value.y2}) m_writer->Double(coordinate);
  m_writer->EndArray();
  return *this;
}

OptionsBase& JSONOptionsBase::StartSubOptions(StringRef name) {
  REQUIRE_WRITABLE();
  m_writer->Key(name);
  m_writer->StartObject();
  return *this;
}

OptionsBase& JSONOptionsBase::StartSubArray(StringRef name) {
  REQUIRE_WRITABLE();
  m_writer->Key(name);
  m_writer->StartArray();
  return *this;
}

// The root stays open for further values, however many ends there are.
OptionsBase& JSONOptionsBase::EndSubOptions() {
  REQUIRE_WRITABLE();
  // Depth 1 is the root alone. Closing it here would make the next put fail.
  if (m_writer->GetDepth() > 1) m_writer->EndObject();
  return *this;
}

OptionsBase& JSONOptionsBase::EndSubArray() {
  REQUIRE_WRITABLE();
  if (m_writer->GetDepth() > 1) m_writer->EndArray();
  return *this;
}

void JSONOptionsBase::CloseRoot() {
  while (m_writer->GetDepth() > 0) m_writer->EndObject();
}

// Each constructor makes either a writer or a reader, so without a reader there is a writer. It is
// kept after the parsing, and AsString still works then.
const JSONReader& JSONOptionsBase::Reader() {
  if (!m_reader) {
    CloseRoot();
    m_reader = std::make_unique<JSONReader>();
    m_reader->Parse(m_writer->GetText());
  }
  return *m_reader;
}

OptionValue JSONOptionsBase::Get(uint32_t index) {
  const JSONReader& reader = Reader();
  const std::string name = std::to_string(index);
  // In an object, index 3 means the member named "3".
  if (!reader.IsRootArray()) return Get(StringRef(name));
  OptionValue value = reader.GetValue(index);
  // The local name ends with this call, while m_name lasts until the next Get overwrites it.
  m_name = name;
  value.m_name = m_name;
  return value;
}

OptionValue JSONOptionsBase::Get(StringRef name) {
  const JSONReader& reader = Reader();
  OptionValue value;
  // In an array, the name "2" means element 2; a name that is no number finds nothing.
  if (!reader.IsRootArray()) {
    value = reader.GetValue(name);
  } else if (uint32_t index; name.ParseUInt32(&index)) {
    value = reader.GetValue(index);
  }
  m_name = name.View();
  value.m_name = m_name;
  return value;
}

FlexVector<StringRef, 0> JSONOptionsBase::GetNames() { return Reader().GetMemberNames(); }

uint32_t JSONOptionsBase::GetCount() {
  const JSONReader& reader = Reader();
  return reader.IsRootArray() ? reader.GetArraySize() : reader.GetMemberCount();
}

MaybeOwned<OptionsBase> JSONOptionsBase::MakeSubOptions(const OptionValue& value) {
  // The constructor is private, which rules out make_unique.
  return std::unique_ptr<JSONOptionsBase>(new JSONOptionsBase(value));
}

StringRef JSONOptionsBase::AsString() {
  QOX_REQUIRE_AS("m_writer", m_writer, "Read-only JSONOptionBase Object!");
  // Sub-options and arrays that are still open are closed as well, so the text is complete.
  CloseRoot();
  return m_writer->GetText();
}

}  // namespace qox

// JSON text: a reader that hands out views of a parsed document, and a writer.
#pragma once

#include <rapidjson/fwd.h>

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/values/Options.h"

namespace qox {

// How deep objects and arrays may nest in a text: what reads a document may then follow it recursively.
constexpr uint32_t kMaxJSONDepth = 1000;

// Texts, objects and arrays that come from a reader belong to its document. A value that is absent or of another type
// is kJsonNone, or leaves the output alone; nothing here throws.
class JSONReader {
public:
  JSONReader() noexcept;
  explicit JSONReader(const OptionValue& container) noexcept;  // an object or array of another reader's document
  ~JSONReader();

  // False, and an empty root, for a text that is no JSON.
  bool Parse(StringRef text);
  uint32_t GetErrorOffset() const noexcept { return m_error_offset; }
  const char* GetErrorMessage() const noexcept { return m_error_message; }  // null: no error

  ValueKind GetRootKind() const noexcept;
  bool IsRootArray() const noexcept { return GetRootKind() == kJsonArray; }
  uint32_t GetArraySize() const noexcept;
  OptionValue GetValue(uint32_t index) const noexcept;  // an element of the root array

  // Members of the root object; of two with the same name, a lookup finds the first.
  OptionValue GetValue(StringRef key) const;
  bool HasMember(StringRef key) const { return Find(key) != nullptr; }
  uint32_t GetMemberCount() const noexcept;
  OptionValue GetMemberAt(uint32_t index) const noexcept;  // with its name, in the order of the text
  FlexVector<StringRef, 0> GetMemberNames() const;         // each up to its first zero byte
  bool GetBoolMember(StringRef key, bool* value) const;
  bool GetIntMember(StringRef key, int32_t* value) const;
  bool GetUIntMember(StringRef key, uint32_t* value) const;
  bool GetDoubleMember(StringRef key, double* value) const;  // only a number with a fraction or an exponent
  bool GetStringMember(StringRef key, StringRef* value) const;

private:
  const rapidjson::Value* Find(StringRef key) const;

  std::unique_ptr<rapidjson::Document> m_document;
  const rapidjson::Value* m_root = nullptr;
  uint32_t m_error_offset = 0;
  const char* m_error_message = nullptr;
  mutable std::map<std::string_view, const rapidjson::Value*> m_members;  // of a large object, once it is searched
};

// Writes one value after the other and puts the separators between them. Callers give each member its key; inside an
// array a key is ignored.
class JSONTextWriter {
public:
  enum Form {
    e_pretty,      // members on lines of their own, four spaces a level; arrays on one line
    e_compatible,  // compact; whole numbers without a fraction, other ones with six digits
    e_plain,       // compact
  };
  explicit JSONTextWriter(Form form = e_pretty);

  void Null();
  void Bool(bool value);
  void Int(int32_t value) { Int64(value); }
  void Uint(uint32_t value) { Uint64(value); }
  void Int64(int64_t value);
  void Uint64(uint64_t value);
  void Double(double value);  // the shortest text that reads back as the same number; null for no number
  void String(StringRef value);
  void Key(StringRef name);
  void StartObject();
  void StartArray();
  // Each closes what was opened last, and does nothing when all is closed.
  void EndObject() { End(); }
  void EndArray() { End(); }
  uint32_t GetDepth() const noexcept { return static_cast<uint32_t>(m_open.size()); }

  StringRef GetText() const noexcept { return m_text; }  // a zero byte follows

private:
  struct Level {
    bool is_array;
    bool is_empty;
  };

  void StartValue(bool is_object = false);
  void Start(bool is_array);
  void End();
  void BreakLine();

  Form m_form;
  bool m_after_key = false;
  std::vector<Level> m_open;
  std::string m_text;
};

// Appends the text in quotes. Control characters without a short form are written as \u00XX, in either case of digits.
void AppendJSONString(StringRef text, bool lower_case, std::string& out);
// Appends a whole number without a fraction, any other with six significant digits, and null for no number.
void AppendCompactNumber(double value, std::string& out);

}  // namespace qox

// A value whose type shows at run time: what JSON messages are read into and written from.
// Copies are cheap and share the text, dictionary or array that they hold: a change shows in all of them.
#pragma once

#include <concepts>
#include <cstdint>
#include <map>
#include <string>
#include <utility>

#include "base/core/FlexVector.h"
#include "base/core/RefCounted.h"
#include "base/core/StringRef.h"

namespace qox {

class iStringStream;
class JSONBody;

class JSONValue {
public:
  enum Type : uint32_t {
    eUndefined = 0,  // also what a failed lookup gives
    eNull = 1,
    eBool = 2,
    eInt = 3,
    eDouble = 4,
    eString = 5,
    eDict = 6,
    eArray = 7,
    eArrayBuffer = 8,
  };

  // By type, then numbers by value, texts by their bytes, dictionaries and arrays by age.
  struct KeyOrder {
    using is_transparent = void;
    bool operator()(const JSONValue& a, const JSONValue& b) const noexcept;
    bool operator()(const JSONValue& a, StringRef text) const noexcept;
    bool operator()(StringRef text, const JSONValue& b) const noexcept;
  };
  using Dict = std::map<JSONValue, JSONValue, KeyOrder>;
  using Array = FlexVector<JSONValue, 0>;

  JSONValue() noexcept;
  // An integer beyond 32 bits becomes a double.
  template <class Number>
  requires std::is_arithmetic_v<Number> JSONValue(Number value)
  noexcept : JSONValue() {  // NOLINT: numbers are variants everywhere
    if constexpr (std::same_as<Number, bool>) {
      m_type = eBool;
      m_bool = value;
      return;
    } else if constexpr (std::is_integral_v<Number>) {
      if (std::in_range<int32_t>(value)) {
        m_type = eInt;
        m_int = static_cast<int32_t>(value);
        return;
      }
    }
    m_type = eDouble;
    m_double = static_cast<double>(value);
  }
  explicit JSONValue(StringRef text);
  static JSONValue Null() noexcept;
  static JSONValue NewDict();
  static JSONValue NewArray();
  JSONValue(const JSONValue& other) noexcept;
  JSONValue(JSONValue&& other) noexcept;
  JSONValue& operator=(const JSONValue& other) noexcept;
  JSONValue& operator=(JSONValue&& other) noexcept;
  ~JSONValue();

  void MakeDict() { *this = NewDict(); }
  void MakeArray() { *this = NewArray(); }

  Type GetType() const noexcept { return m_type; }
  bool IsNumber() const noexcept { return m_type == eInt || m_type == eDouble; }
  // These convert numbers; any other type gives 0, false or an empty text.
  bool GetBool() const noexcept { return m_type == eBool && m_bool; }
  int32_t GetInt() const noexcept;  // the nearest integer, ties to even
  double GetDouble() const noexcept { return m_type == eDouble ? m_double : m_type == eInt ? m_int : 0; }
  StringRef GetStringRef() const noexcept;
  std::string GetString() const { return GetStringRef().ToStdString(); }

  // Dictionaries; any other type takes nothing and holds nothing.
  void Put(JSONValue key, JSONValue value);
  void Put(StringRef key, JSONValue value) { Put(JSONValue(key), std::move(value)); }
  void Put(StringRef key, StringRef value) { Put(JSONValue(key), JSONValue(value)); }
  template <class Number>
  requires std::is_arithmetic_v<Number>
  void Put(StringRef key, Number value) { Put(JSONValue(key), JSONValue(value)); }
  JSONValue Get(const JSONValue& key) const noexcept;
  JSONValue Get(StringRef key) const noexcept;
  bool Contains(const JSONValue& key) const noexcept;
  bool Contains(StringRef key) const noexcept;
  JSONValue Keys() const;
  uint32_t Size() const noexcept;
  static JSONValue CopyDict(const JSONValue& source);  // a dictionary of its own, with the same values
  const Dict* GetDict() const noexcept;                // null for other types

  // Arrays; any other type takes nothing and holds nothing.
  void SetAt(uint32_t index, JSONValue value);  // makes the array longer when needed
  const JSONValue& GetAt(uint32_t index) const noexcept;
  uint32_t ArraySize() const noexcept;
  const Array* GetArray() const noexcept;  // null for other types

  // A text that is neither a JSON object nor an array becomes a string variant of the text as it stands.
  // The outputs tell of a parse error and are left alone when there is none.
  static JSONValue ParseJSON(StringRef text, uint32_t* error_offset = nullptr, const char** error_message = nullptr);
  // Append to the sink and return all that it holds.
  StringRef ToJSON(iStringStream& out) const;
  StringRef ToPrettyJSON(iStringStream& out) const;

private:
  JSONValue(Type type, JSONBody* body) noexcept;

  RefPtr<JSONBody> m_body;  // of a string, dictionary or array
  Type m_type = eUndefined;
  union {
    bool m_bool;
    int32_t m_int;
    double m_double = 0;
  };
};

}  // namespace qox

// Variants as JSON text. Open dictionaries and arrays wait on a stack of our own: nesting costs no call depth.
#include "base/core/StringStream.h"
#include "base/values/JSON.h"
#include "base/values/JSONValue.h"

namespace qox {
namespace {

constexpr size_t kFlushSize = 4096;

// Alternates between WriteValue, which writes a scalar or opens a container, and NextValue, which
// closes finished containers and finds what follows. For {"a":[1]} the brace is opened, the key
// written and the array returned; the array is opened and 1 returned; then both brackets are
// closed and null ends the loop.
class VariantWriter {
public:
  VariantWriter(iStringStream& out, bool pretty) : m_out(out), m_pretty(pretty) { m_text.reserve(2 * kFlushSize); }

  void Write(const JSONValue& root) {
    for (const JSONValue* value = &root; value; value = NextValue()) {
      WriteValue(*value);
      // Checked between values only, so a single long text can take the buffer well past this
      // size.
      if (m_text.size() >= kFlushSize) Flush();
    }
    Flush();
  }

private:
  // Borrows its container, so the dictionaries and arrays must not change while they are written.
  // For a dictionary, index and member advance together: index finds the end and the commas,
  // member the entry.
  struct Level {
    const JSONValue::Dict* dict;  // null: an array
    const JSONValue::Array* array;
    JSONValue::Dict::const_iterator member;
    uint32_t index;
  };

  void Flush() {
    m_out << m_text;
    m_text.clear();
  }

  // Every dictionary and array has lines of its own, an empty one too.
  void BreakLine() {
    if (!m_pretty) return;
    m_text += '\n';
    m_text.append(m_open.size(), '\t');
  }

  void Open(char bracket, const Level& level) {
    m_text += bracket;
    m_open.push_back(level);
    BreakLine();
  }

  // Closes what has come to its end, and writes what stands before the next value.
  const JSONValue* NextValue() {
    while (!m_open.empty()) {
      Level& level = m_open.back();
      if (level.index < (level.dict ? level.dict->size() : level.array->size())) {
        if (level.index > 0) {
          m_text += ',';
          BreakLine();
        }
        // The index moves on before the value is returned, because writing the value may push a
        // level and invalidate this reference.
        if (!level.dict) return &(*level.array)[level.index++];
        ++level.index;
        WriteKey(level.member->first);
        return &(level.member++)->second;
      }
      const char bracket = level.dict ? '}' : ']';
      // Popped before the line break, so that the closing bracket is indented like the line that
      // opened it.
      m_open.pop_back();
      BreakLine();
      m_text += bracket;
    }
    return nullptr;
  }

  // JSON allows only texts as names, so the number 1 is written as "1". A key that is neither
  // number nor text has an empty GetStringRef and is written as an empty name.
  void WriteKey(const JSONValue& key) {
    if (key.IsNumber()) {
      m_text += '"';
      AppendCompactNumber(key.GetDouble(), m_text);
      m_text += '"';
    } else {
      WriteString(key.GetStringRef());
    }
    m_text += m_pretty ? ": " : ":";
  }

  // Zero bytes are dropped, not escaped. The text is copied only when it contains one.
  void WriteString(StringRef text) {
    if (!text.Contains('\0')) return AppendJSONString(text, true, m_text);
    std::string without_zeros = text.ToStdString();
    std::erase(without_zeros, '\0');
    AppendJSONString(without_zeros, true, m_text);
  }

  void WriteValue(const JSONValue& value) {
    switch (value.GetType()) {
      case JSONValue::eUndefined:
      case JSONValue::eNull:
        m_text += "null";
        break;
      case JSONValue::eBool:
        m_text += value.GetBool() ? "true" : "false";
        break;
      // A double holds each 32-bit integer exactly, so both types can take the same path.
      case JSONValue::eInt:
      case JSONValue::eDouble:
        AppendCompactNumber(value.GetDouble(), m_text);
        break;
      case JSONValue::eString:
        WriteString(value.GetStringRef());
        break;
      case JSONValue::eDict:
        Open('{', {value.GetDict(), nullptr, value.GetDict()->begin(), 0});
        break;
      case JSONValue::eArray:
        Open('[', {nullptr, value.GetArray(), {}, 0});
        break;
      case JSONValue::eArrayBuffer:
        m_text += "{\"type\":\"arraybuf\"}";
        break;
    }
  }

  iStringStream& m_out;
  const bool m_pretty;
  std::string m_text;
  std::vector<Level> m_open;
};

}  // namespace

StringRef JSONValue::ToJSON(iStringStream& out) const {
  VariantWriter(out, false).Write(*this);
  return out.GetStringRef();
}

StringRef JSONValue::ToPrettyJSON(iStringStream& out) const {
  VariantWriter(out, true).Write(*this);
  return out.GetStringRef();
}

}  // namespace qox

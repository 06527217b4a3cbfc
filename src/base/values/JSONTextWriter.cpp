// The writing half of JSON.h.
#include <rapidjson/internal/dtoa.h>

#include <array>
#include <charconv>
#include <cmath>

#include "base/values/JSON.h"

namespace qox {
namespace {

// What a byte becomes inside a string: itself (0), \u00XX ('u'), or a backslash and this letter.
constexpr std::array<char, 256> MakeEscapes() noexcept {
  std::array<char, 256> escapes{};
  // Comes before the short forms, which replace some of these entries. Bytes from 128 up stay 0,
  // so UTF-8 text is copied as it is.
  for (int i = 0; i < 32; ++i) escapes[i] = 'u';
  escapes['\b'] = 'b';
  escapes['\t'] = 't';
  escapes['\n'] = 'n';
  escapes['\f'] = 'f';
  escapes['\r'] = 'r';
  escapes['"'] = '"';
  escapes['\\'] = '\\';
  return escapes;
}
constexpr std::array<char, 256> kEscapes = MakeEscapes();

template <class Int>
void AppendInteger(Int value, std::string& out) {
  // The longest 64-bit number, -9223372036854775808, takes 20 characters.
  char digits[24];
  out.append(digits, std::to_chars(digits, digits + sizeof digits, value).ptr);
}

void AppendShortestNumber(double value, std::string& out) {
  char digits[32];
  // dtoa returns the end of what it wrote and adds no zero byte. A whole number gets a fraction, 5
  // becomes 5.0, and so reads back as a double.
  out.append(digits, rapidjson::internal::dtoa(value, digits));
}

}  // namespace

void AppendJSONString(StringRef text, bool lower_case, std::string& out) {
  const char* digits = lower_case ? "0123456789abcdef" : "0123456789ABCDEF";
  out += '"';
  // Start of the bytes not copied yet. They are appended in one go when an escape or the end
  // comes: a"b is written as a, then \", then b.
  const char* run = text.begin();
  for (const char* p = run; p != text.end(); ++p) {
    const auto byte = static_cast<unsigned char>(*p);
    const char escape = kEscapes[byte];
    if (escape == 0) continue;
    out.append(run, p);
    run = p + 1;
    out += '\\';
    out += escape;
    if (escape == 'u') out.append({'0', '0', digits[byte >> 4], digits[byte & 15]});
  }
  out.append(run, text.end());
  out += '"';
}

void AppendCompactNumber(double value, std::string& out) {
  if (!std::isfinite(value)) {
    out += "null";
  } else if (value != std::floor(value)) {
    char digits[32];
    // 3.14159265 becomes 3.14159, and 1234567.5 becomes 1.23457e+06.
    out.append(digits, std::to_chars(digits, digits + sizeof digits, value, std::chars_format::general, 6).ptr);
  } else if (std::fabs(value) < 0x1p63) {
    // Only below 2^63 is the conversion to int64_t defined. It also turns a negative zero into 0.
    AppendInteger(static_cast<int64_t>(value), out);
  } else {
    AppendShortestNumber(value, out);
  }
}

JSONTextWriter::JSONTextWriter(Form form) : m_form(form) { m_text.reserve(256); }

void JSONTextWriter::BreakLine() {
  m_text += '\n';
  m_text.append(4 * m_open.size(), ' ');
}

// Writes what separates a value from the one before. After a key nothing is due, since Key has
// called this already, and the root has no neighbours. In the pretty form, numbers give [1, 2],
// while an object in an array starts a new line.
void JSONTextWriter::StartValue(bool is_object) {
  if (m_after_key || m_open.empty()) {
    m_after_key = false;
    return;
  }
  Level& level = m_open.back();
  if (!level.is_empty) m_text += ',';
  if (m_form == e_pretty) {
    if (is_object || !level.is_array) {
      BreakLine();
    } else if (!level.is_empty) {
      m_text += ' ';
    }
  }
  level.is_empty = false;
}

void JSONTextWriter::Key(StringRef name) {
  // Returns before m_after_key is set; otherwise the next array element would lose its comma.
  if (m_open.empty() || m_open.back().is_array) return;
  StartValue();
  AppendJSONString(name, false, m_text);
  m_text += m_form == e_pretty ? ": " : ":";
  m_after_key = true;
}

void JSONTextWriter::Null() {
  StartValue();
  m_text += "null";
}

void JSONTextWriter::Bool(bool value) {
  StartValue();
  m_text += value ? "true" : "false";
}

void JSONTextWriter::Int64(int64_t value) {
  StartValue();
  AppendInteger(value, m_text);
}

void JSONTextWriter::Uint64(uint64_t value) {
  StartValue();
  AppendInteger(value, m_text);
}

void JSONTextWriter::Double(double value) {
  StartValue();
  if (m_form == e_compatible || !std::isfinite(value)) {
    AppendCompactNumber(value, m_text);
  } else {
    AppendShortestNumber(value == 0 ? 0 : value, m_text);  // no negative zero
  }
}

void JSONTextWriter::String(StringRef value) {
  StartValue();
  AppendJSONString(value, false, m_text);
}

void JSONTextWriter::Start(bool is_array) {
  // Must come before the new level is pushed, because the comma and the line break belong to the
  // level around it.
  StartValue(!is_array);
  m_text += is_array ? '[' : '{';
  m_open.push_back({is_array, true});
}

void JSONTextWriter::StartObject() { Start(false); }
void JSONTextWriter::StartArray() { Start(true); }

void JSONTextWriter::End() {
  if (m_open.empty()) return;
  const Level level = m_open.back();
  // Popped before the line break, so that the brace is indented like the line that opened it. An
  // empty object stays {} on one line.
  m_open.pop_back();
  if (m_form == e_pretty && !level.is_array && !level.is_empty) BreakLine();
  m_text += level.is_array ? ']' : '}';
}

}  // namespace qox

// The string class. Conversions to and from other forms of text lie in UStringConvert.cpp.
#include "base/text/UString.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <stdexcept>

#include "base/text/Unicode.h"

namespace qox {
namespace {

// Callers see these texts; the standard library's own differ between releases.
size_t CheckedLength(int count) {
  if (count < 0) throw std::length_error("string too long");
  return count;
}

}  // namespace

UString::UString() : UString(new std::u16string, kOwned) {}
UString::UString(const UString& other) : UString(new std::u16string(*other.m_body), kOwned) {}
// Takes the ownership flag along with the body, so a borrowed body stays borrowed; deleting the
// null left behind does nothing.
UString::UString(UString&& other) noexcept : UString(std::exchange(other.m_body, nullptr), other.m_flags) {}
UString::UString(const char16_t* text) : UString(new std::u16string(text), kOwned) {}
UString::UString(const char16_t* text, int count) : UString(new std::u16string(text, CheckedLength(count)), kOwned) {}
UString::UString(char16_t unit) : UString(new std::u16string(1, unit), kOwned) {}
// The delegated constructor has finished by then, so when AssignText raises, the destructor still
// frees the body.
UString::UString(const char* text, int length, SourceEncoding encoding) : UString() {
  AssignText(*this, text, length, encoding);
}

UString::~UString() {
  if (m_flags & kOwned) delete m_body;
}

UString& UString::operator=(const UString& other) {
  if (!m_body) return *this = UString(other);
  if (m_body != other.m_body) *m_body = *other.m_body;
  return *this;
}

UString& UString::operator=(UString&& other) {
  // Bodies change hands only when both strings own theirs. Otherwise the units are copied, so a
  // borrowed body receives the text in place and its owner sees it.
  if (m_flags & other.m_flags & kOwned) {
    std::swap(m_body, other.m_body);
  } else {
    *this = std::as_const(other);
  }
  return *this;
}

UString UString::operator+(const UString& other) const {
  UString result;
  result.m_body->reserve(m_body->size() + other.m_body->size());
  *result.m_body += *m_body;
  *result.m_body += *other.m_body;
  return result;
}

UString& UString::operator+=(const UString& other) {
  *m_body += *other.m_body;
  return *this;
}

std::u16string* UString::ReleaseBody() {
  auto* const fresh = new std::u16string;
  if (m_flags & kOwned) return std::exchange(m_body, fresh);
  // A borrowed body isn't ours to give: its units move into the new one, and its owner keeps an
  // empty string.
  fresh->swap(*m_body);
  return fresh;
}

UString UString::SubStr(int offset, int count) const {
  const auto start = static_cast<uint32_t>(offset);  // a negative offset lies beyond any end
  if (start > m_body->size()) throw std::out_of_range("invalid string position");
  // An offset equal to the length gives an empty string, and a count past the end is cut there.
  return UString(new std::u16string(*m_body, start, count < 0 ? std::u16string::npos : count), kOwned);
}

int UString::Compare(const UString& other, int count) const noexcept {
  // The count shortens this string only: with 2, "abc" equals "ab", but "ab" sorts before "abc". 0
  // or less compares everything.
  const std::u16string_view start = std::u16string_view(*m_body).substr(0, count > 0 ? count : std::u16string::npos);
  const int order = start.compare(*other.m_body);
  return (order > 0) - (order < 0);
}

void UString::PushBack(uint32_t code_point) {
  // A code point above 0xFFFF takes two units, others one.
  char16_t units[2];
  size_t count;
  Uni::CodePoint_to_UTF16Nat(code_point, units, 2, &count);
  m_body->append(units, count);
}

void UString::Replace(char16_t from, char16_t to) noexcept { std::replace(m_body->begin(), m_body->end(), from, to); }

void UString::ToLower() {
  for (char16_t& unit : *m_body) {
    // Works unit by unit, so the length never changes, and halves of surrogate pairs, which have
    // no case, stay as they are.
    if (u_isUUppercase(unit)) unit = static_cast<char16_t>(Uni::LowerCase(unit));
  }
}

void UString::ToUpper() {
  for (char16_t& unit : *m_body) {
    if (u_isULowercase(unit)) unit = static_cast<char16_t>(Uni::UpperCase(unit));
  }
}

}  // namespace qox

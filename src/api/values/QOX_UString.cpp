// The C family of the Unicode string. A handle is the string's body itself.
#include "base/text/UString.h"

#include <algorithm>
#include <stdexcept>

#include "api/frame/Frame.h"
#include "api/frame/Handles.h"
#include "lumosa/QOX_UString.h"

using namespace qox;
using namespace qox::api;

namespace {

// Returns a reference, so assigning to it changes the string behind the handle.
std::u16string& Body(QOX_UString handle) { return Unwrap<std::u16string>(handle); }

// A negative length: up to the first zero unit.
std::u16string_view Units(const QOX_Unicode* text, int32_t length) {
  // Null is accepted only with length 0. With a negative length it is refused, because there would
  // be nothing to scan for the closing zero.
  QOX_REQUIRE(text || length == 0, "The given text is null");
  const auto* units = reinterpret_cast<const char16_t*>(text);
  return length < 0 ? std::u16string_view(units) : std::u16string_view(units, length);
}

// Checks the sign before converting: -1 as a 64-bit size_t would be 18446744073709551615.
size_t Count(int32_t count) {
  if (count < 0) throw std::length_error("string too long");
  return count;
}

}  // namespace

QOX_Exception QOX_UStringCreate(QOX_UString* result) {
  return Guard([&] { *result = NewHandle(UString()); });
}
QOX_Exception QOX_UStringCopy(QOX_UString source, QOX_UString* result) {
  // Built from a view of the units and not from Text(source), because a UString from Text works on
  // the handle's own string, as QOX_UStringToLower relies on.
  return Guard([&] { *result = NewHandle(UString(UStringRef(Body(source)))); });
}
QOX_Exception QOX_UStringCreateFromCharacter(QOX_Unicode unit, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(UString(static_cast<char16_t>(unit))); });
}
QOX_Exception QOX_UStringCreateFromString(const QOX_Unicode* text, QOX_UString* result) {
  // Passing -1 means the text must end in a zero unit; a null text is refused.
  return Guard([&] { *result = NewHandle(UString(UStringRef(Units(text, -1)))); });
}
QOX_Exception QOX_UStringCreateFromSubstring(const QOX_Unicode* text, int32_t count, QOX_UString* result) {
  // Count refuses a negative length here, which Units would otherwise take as a request to scan
  // for the closing zero.
  return Guard([&] { *result = NewHandle(UString(UStringRef(Units(text, Count(count))))); });
}
QOX_Exception QOX_UStringCreateFromUtf32String(const uint32_t* text, int32_t count, QOX_UString* result) {
  return Guard([&] {
    QOX_REQUIRE(text || count == 0, "The given text is null");
    *result = NewHandle(FromUtf32(text, count));
  });
}
QOX_Exception QOX_UStringCreateFromCharString(const char* text, int32_t length, int32_t encoding, QOX_UString* result) {
  return Guard([&] {
    UString made;
    // The handle is made only after the text has been converted, so if that throws, result is not
    // written.
    AssignText(made, text, length, encoding);
    *result = NewHandle(std::move(made));
  });
}
QOX_Exception QOX_UStringSubStr(QOX_UString source, int32_t offset, int32_t count, QOX_UString* result) {
  return Guard([&] { *result = NewHandle(Text(source).SubStr(offset, count)); });
}
QOX_Exception QOX_UStringDestroy(QOX_UString string) {
  // Ends any pointer obtained from QOX_UStringGetBuffer as well. A null handle does nothing.
  return Guard([&] { delete reinterpret_cast<std::u16string*>(string); });
}

QOX_Exception QOX_UStringAssignString(QOX_UString target, const QOX_Unicode* text, int32_t length) {
  // A temporary string is built first, so the text may point into the target's own buffer.
  return Guard([&] { Body(target) = std::u16string(Units(text, length)); });
}
QOX_Exception QOX_UStringAssignUString(QOX_UString target, QOX_UString source) {
  return Guard([&] { Body(target) = Body(source); });
}
QOX_Exception QOX_UStringAssignAscii(QOX_UString target, const char* text, int32_t length, int32_t encoding) {
  return Guard([&] {
    // The local string has to share the target's body, since nothing is written back after
    // AssignText.
    UString string = Text(target);
    AssignText(string, text, length, encoding);
  });
}
QOX_Exception QOX_UStringAssignConcat(QOX_UString target, QOX_UString other) {
  return Guard([&] { Body(target) += Body(other); });
}
QOX_Exception QOX_UStringPushBack(QOX_UString target, QOX_Unicode unit) {
  return Guard([&] { Body(target) += static_cast<char16_t>(unit); });
}
QOX_Exception QOX_UStringResize(QOX_UString target, int32_t count, QOX_Unicode fill) {
  // Longer counts append the fill unit and shorter ones cut: "abc" resized to 5 with 'x' becomes
  // "abcxx", and to 2 it becomes "ab".
  return Guard([&] { Body(target).resize(Count(count), fill); });
}
QOX_Exception QOX_UStringReserve(QOX_UString target, int32_t count) {
  return Guard([&] {
    // Only ever asks for growth; a smaller count leaves the capacity alone. Count runs first, so
    // the plain count given to reserve cannot be negative.
    if (Count(count) > Body(target).capacity()) Body(target).reserve(count);
  });
}
QOX_Exception QOX_UStringToLower(QOX_UString target) {
  return Guard([&] { Text(target).ToLower(); });
}
QOX_Exception QOX_UStringToUpper(QOX_UString target) {
  return Guard([&] { Text(target).ToUpper(); });
}
QOX_Exception QOX_UStringConcat(QOX_UString first, QOX_UString second, QOX_UString result) {
  // Writes into an existing string instead of making a handle. The sum is complete before it is
  // assigned, so result may also be one of the operands.
  return Guard([&] { Body(result) = Body(first) + Body(second); });
}

QOX_Exception QOX_UStringGetLength(QOX_UString string, uint32_t* result) {
  return Guard([&] { *result = Text(string).GetLength(); });
}
QOX_Exception QOX_UStringIsEmpty(QOX_UString string, bool* result) {
  return Guard([&] { *result = Body(string).empty(); });
}
QOX_Exception QOX_UStringGetBuffer(QOX_UString string, const QOX_Unicode** result) {
  // The pointer is zero-terminated and belongs to the string; changing or destroying the string
  // can make it invalid.
  return Guard([&] { *result = reinterpret_cast<const QOX_Unicode*>(Body(string).c_str()); });
}
QOX_Exception QOX_UStringCStr(QOX_UString string, const QOX_Unicode** result) {
  return QOX_UStringGetBuffer(string, result);
}
QOX_Exception QOX_UStringGetAt(QOX_UString string, int32_t index, QOX_Unicode* result) {
  return Guard([&] {
    const std::u16string& body = Body(string);
    // The sign is tested before the cast, and an index equal to the length is refused, so the
    // closing zero cannot be read this way. Positions count UTF-16 units, so half of a surrogate
    // pair may come back.
    if (index < 0 || static_cast<size_t>(index) >= body.size()) throw std::out_of_range("invalid string position");
    *result = body[index];
  });
}
QOX_Exception QOX_UStringIsInAscii(QOX_UString string, bool* result) {
  // An empty string counts as ASCII, because all_of is true for an empty range.
  return Guard([&] { *result = std::ranges::all_of(Body(string), [](char16_t unit) { return unit < 128; }); });
}
QOX_Exception QOX_UStringCompare(QOX_UString first, QOX_UString second, int32_t count, int32_t* result) {
  return Guard([&] { *result = Text(first).Compare(Text(second), count); });
}

QOX_Exception QOX_UStringConvertToAscii(QOX_UString string, char* buffer, uint32_t size, bool terminate,
                                        uint32_t* result) {
  // This and the conversions below fill a buffer the caller supplies, with its size, so no handle
  // or memory is passed out; the writer's return value goes to result.
  return Guard([&] { *result = WriteAscii(Text(string), buffer, size, terminate, false); });
}
QOX_Exception QOX_UStringConvertToUtf8(QOX_UString string, char* buffer, uint32_t size, bool terminate,
                                       uint32_t* result) {
  return Guard([&] { *result = WriteUtf8(Text(string), buffer, size, terminate); });
}
QOX_Exception QOX_UStringConvertToUtf32(QOX_UString string, uint32_t* buffer, uint32_t size, bool terminate,
                                        uint32_t* result) {
  return Guard([&] { *result = WriteUtf32(Text(string), buffer, size, terminate); });
}
QOX_Exception QOX_UStringConvertToPDFText(QOX_UString string, char* buffer, uint32_t size, bool force_unicode,
                                          uint32_t* result) {
  // Has no terminate flag, unlike the other conversions, so a caller cannot ask for a closing zero
  // here.
  return Guard([&] { *result = WritePDFText(Text(string), buffer, size, force_unicode); });
}

/*
 * Locates /ByteRange and /Contents in a saved signature dictionary by their byte positions, and
 * writes a signature over the digits. Scanner reads the object character by character from its
 * start. Its Get advances the reader and m_position together, so the ranges it returns are offsets
 * in the whole file. Find stops when the outermost dictionary closes.
 */
#include "sdf/save/SignaturePlace.h"

#include <string>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"

namespace qox::SDF {
namespace {

// Goes over one object without building it, and knows where it is.
class Scanner {
public:
  Scanner(Filters::Filter& file, uint64_t position) : m_reader(file), m_position(position) {
    file.Seek(static_cast<ptrdiff_t>(position), Filters::Filter::e_begin);
  }

  SignaturePlace Find() {
    SignaturePlace place;
    while (true) {
      const int c = Get();
      // Strings and comments may hold text such as >> or /Contents, so they are passed over whole.
      if (c == '(') {
        SkipLiteral();
      } else if (c == '%') {
        SkipBehind('\n');
      } else if (c == '<' && !Take('<')) {
        SkipBehind('>');
      } else if (c == '<') {
        ++m_depth;
      } else if (c == '>') {
        // Hex strings are consumed together with their closing bracket, so this one is the first
        // half of >>.
        Get();
        if (--m_depth <= 0) break;
      } else if (c == '/') {
        const std::string key = ReadName();
        if (key == "ByteRange") place.byte_range = ReadArray();
        // /Contents counts only with a hex string as its value; a dictionary there just goes one
        // level deeper.
        if (key == "Contents" && (SkipSpace(), Take('<'))) {
          if (m_reader.Peek() != '<') {
            place.contents = ReadDigits();
          } else {
            Get();
            ++m_depth;
          }
        }
      } else if (c < 0) {
        break;
      }
    }
    // An offset of 0 means not found, as at least the opening bracket precedes the digits.
    if (place.contents.offset) return place;
    QOX_FAIL("Could not find position for writing signature");
  }

private:
  int Get() {
    ++m_position;
    return m_reader.Get();
  }
  bool Take(char c) { return m_reader.Peek() == c && Get(); }
  void SkipSpace() {
    while (m_reader.Peek() >= 0 && m_reader.Peek() <= ' ') Get();
  }
  void SkipBehind(char end) {
    for (int c = 0; c >= 0 && c != end;) c = Get();
  }
  void SkipLiteral() {
    for (int open = 1; open;) {
      const int c = Get();
      if (c < 0) return;
      // The character behind a backslash neither opens nor closes. In (a\)b(c)d) the count goes 1,
      // 2, 1, 0 and ends at the last bracket.
      if (c == '\\') Get();
      open += c == '(' ? 1 : c == ')' ? -1 : 0;
    }
  }
  std::string ReadName() {
    std::string name;
    // The delimiter is only peeked at, so that Find still sees the bracket in /Contents<00>.
    for (int c = m_reader.Peek(); c > ' ' && !StringRef("()<>[]{}/%").Contains(static_cast<char>(c));
         c = m_reader.Peek())
      name += static_cast<char>(Get());
    return name;
  }
  ByteRange ReadArray() {
    SkipSpace();
    const uint64_t start = m_position;
    if (m_reader.Peek() != '[') return {};
    SkipBehind(']');
    return {start, m_position - start};
  }
  ByteRange ReadDigits() {
    const uint64_t start = m_position;
    // Blanks between digits are refused too, since the signature is written as one unbroken run.
    for (int c = Get(); c != '>'; c = Get()) {
      if (HexDigit(c) >= 0) continue;
      QOX_REQUIRE_AS("(c >= '0' && c <= '9') || (c >= 'A' && c <= 'F') || (c >= 'a' && c <= 'f')", false,
                     "Digsig Contents not a (terminated) hex string");
    }
    // Leaves out the closing bracket, which Get has passed: for <0000> the size is 4.
    return {start, m_position - start - 1};
  }

  Filters::FilterReader m_reader;
  uint64_t m_position;
  int m_depth = 0;
};

}  // namespace

SignaturePlace FindSignature(Filters::Filter& file, uint64_t object) { return Scanner(file, object).Find(); }

void WriteSignature(Filters::Filter& file, const ByteRange& contents, std::span<const unsigned char> signature) {
  // Two digits make a byte, so 8000 digits take up to 4000 bytes. A shorter signature leaves the
  // remaining digits as they were saved.
  const uint64_t room = contents.size / 2;
  QOX_REQUIRE_AS("available_contents_space > 0 && ((UInt64) available_contents_space >= required_space)",
                 signature.size() <= room,
                 "Insufficient space reserved for signature within DigitalSignatureField digital signature "
                 "dictionary's Contents string. To fix, clear this signature if editing an existing signature, then "
                 "create a new signature dictionary with more space, then attempt to sign again. Required space "
                 "(bytes): %llu, available space (bytes): %llu",
                 static_cast<unsigned long long>(signature.size()), static_cast<unsigned long long>(room));
  file.FlushAll();
  file.Seek(static_cast<ptrdiff_t>(contents.offset), Filters::Filter::e_begin);
  Filters::FilterWriter writer(file);
  writer.WriteHex(signature.data(), signature.size());
  writer.FlushAll();
}

}  // namespace qox::SDF

// The words, signs and texts of an RTF document, one after the other.
//
//   { }        begin and end a group, which keeps what its words change to itself
//   \li-360    a word, perhaps with a number; one blank behind it belongs to it
//   \~         a sign; \'e4 is a byte of text
//   \bin3      three bytes of data follow, whatever they are
//
// All else is text. Line breaks mean nothing, except behind a backslash, where they end a paragraph.
#pragma once

#include "legacy/cfb/ByteReader.h"

namespace qox::Legacy {

struct RtfToken {
  enum Kind : uint8_t { end, open, close, word, sign, letters, byte, data };

  Kind kind = end;
  bool has_number = false;
  int32_t number = 0;  // of a word; the value of a byte
  StringRef text{};    // the word without its backslash, the sign, the text or the data

  bool Is(StringRef name) const noexcept { return kind == word && text == name; }
  int32_t GetNumber(int32_t other) const noexcept { return has_number ? number : other; }
};

class RtfReader {
public:
  explicit RtfReader(Bytes file) noexcept : m_file(AsText(file)) {}

  RtfToken Next() noexcept;
  // What closes a group is read by whoever opened it: others step back when they meet it.
  void StepBackToBrace() noexcept { --m_at; }
  void SkipGroup() noexcept;  // up to its closing brace
  bool IsAtEnd() const noexcept { return m_at == m_file.size(); }

private:
  RtfToken ReadBackslash() noexcept;
  RtfToken ReadWord() noexcept;
  RtfToken ReadByte() noexcept;

  StringRef m_file;
  uint32_t m_at = 0;
};

// What a group holds, those within it as well, up to its closing brace.
//
//   for (RtfGroup group(reader); const RtfToken* token = group.Next();) ...
class RtfGroup {
public:
  explicit RtfGroup(RtfReader& reader) noexcept : m_reader(reader) {}

  const RtfToken* Next() noexcept;
  size_t GetDepth() const noexcept { return m_depth; }  // groups within it that are open

private:
  RtfReader& m_reader;
  RtfToken m_token;
  size_t m_depth = 0;
};

}  // namespace qox::Legacy

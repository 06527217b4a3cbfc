// Texts in records of old Excel files. The first byte behind their length tells whether characters have 16 bits
// (bit 0) or 8, which are U+0000 to U+00FF.
//
//   shared text   16 bits length, flags: 2 notes on pronunciation, 3 formats; number of formats in 16 bits, size of the
//                 notes in 32 bits, the characters, 4 bytes a format, the notes
//
// Where a shared text is broken at the end of a record, the next one begins with new flags for the characters, but not
// for what follows these.
#pragma once

#include <string>
#include <vector>

#include "legacy/excel/file/Biff.h"

namespace qox::Legacy {

std::u16string ReadUnits(ByteReader& reader, size_t count);  // with their flags
std::string ReadText(ByteReader& reader, size_t count);      // the same in UTF-8
inline std::string ReadShortText(ByteReader& reader) { return ReadText(reader, reader.Read<uint8_t>()); }
inline std::string ReadLongText(ByteReader& reader) { return ReadText(reader, reader.Read<uint16_t>()); }

std::string ToUtf8(std::u16string_view units);
// As spreadsheets write it: with "_x000B_" for what XML can't carry
std::string ToXstring(std::u16string_view units);

struct FormattedText {
  struct Run {
    uint16_t begin, font;  // in UTF-16 units; a number of the file
  };
  std::u16string units;
  std::vector<Run> runs;
};

// The texts that all cells share, found by their places.
class SharedTextTable {
public:
  SharedTextTable() = default;
  // The position of the record
  SharedTextTable(Bytes stream, size_t position);

  size_t GetCount() const noexcept { return m_places.size(); }
  FormattedText Get(size_t number) const;  // empty: there is none

private:
  struct Place {
    uint32_t part, offset;
  };
  class Reader;

  std::vector<Bytes> m_parts;  // the record and those that go on with it
  std::vector<Place> m_places;
};

}  // namespace qox::Legacy

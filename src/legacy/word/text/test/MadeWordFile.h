// Makes old Word files for tests, without pages of formats.
#pragma once

#include <cstring>
#include <map>

#include "legacy/cfb/test/MadeCompoundFile.h"
#include "legacy/word/file/OldWordInfo.h"

namespace qox::Legacy {

template <class Number>
void AppendNumber(std::vector<unsigned char>& data, Number number) {
  const auto* bytes = reinterpret_cast<const unsigned char*>(&number);
  data.insert(data.end(), bytes, bytes + sizeof number);
}

struct MadePiece {
  std::u16string text;
  uint16_t change = 0;  // an odd number: the list of modifiers with half of it
};

// A document of Word 97 whose formats all stand in the table of pieces
inline std::vector<unsigned char> MakeWordFile(const std::vector<MadePiece>& pieces,
                                               const std::vector<std::vector<unsigned char>>& lists = {},
                                               std::map<OldWordTable, std::vector<unsigned char>> tables = {}) {
  constexpr size_t kTables = 100, kText = 1024;
  std::vector<unsigned char> main(kText), positions(4), places;
  uint32_t length = 0;
  for (const MadePiece& piece : pieces) {
    AppendNumber(places, uint16_t{0});
    AppendNumber(places, static_cast<uint32_t>(main.size()));
    AppendNumber(places, piece.change);
    for (const char16_t unit : piece.text) AppendNumber(main, unit);
    AppendNumber(positions, length += static_cast<uint32_t>(piece.text.size()));
  }
  std::vector<unsigned char>& table = tables[OldWordTable::pieces];
  for (const std::vector<unsigned char>& list : lists) {
    table.push_back(1);
    AppendNumber(table, static_cast<uint16_t>(list.size()));
    table.insert(table.end(), list.begin(), list.end());
  }
  table.push_back(2);
  AppendNumber(table, static_cast<uint32_t>(positions.size() + places.size()));
  table.insert(table.end(), positions.begin(), positions.end());
  table.insert(table.end(), places.begin(), places.end());

  const auto put = [&main](size_t place, uint32_t number) { std::memcpy(main.data() + place, &number, 4); };
  put(0, 193u << 16 | 0xA5EC);
  put(76, length);
  put(152, kTables);
  std::vector<unsigned char> all(1);
  for (const auto& [kind, data] : tables) {
    put(154 + 8 * static_cast<size_t>(kind), static_cast<uint32_t>(all.size()));
    put(158 + 8 * static_cast<size_t>(kind), static_cast<uint32_t>(data.size()));
    all.insert(all.end(), data.begin(), data.end());
  }
  return MakeCompoundFile({{u"WordDocument", main}, {u"0Table", all}});
}

}  // namespace qox::Legacy

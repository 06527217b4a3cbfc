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

struct MadeDocument {
  std::vector<MadePiece> pieces;
  std::vector<std::vector<unsigned char>> lists{};
  std::map<OldWordTable, std::vector<unsigned char>> tables{};
  std::map<int, uint32_t> stories{};  // lengths of those behind the body, by their places in the block: 1 footnotes ...
};

// Appends the document to both streams: its block, then its text. Its formats all stand in the table of pieces.
inline void AppendDocument(MadeDocument document, std::vector<unsigned char>& main, std::vector<unsigned char>& all) {
  constexpr size_t kTables = 100, kText = 1024;
  const size_t block = main.size();
  main.resize(block + kText);
  std::vector<unsigned char> positions(4), places;
  uint32_t length = 0;
  for (const MadePiece& piece : document.pieces) {
    AppendNumber(places, uint16_t{0});
    AppendNumber(places, static_cast<uint32_t>(main.size()));
    AppendNumber(places, piece.change);
    for (const char16_t unit : piece.text) AppendNumber(main, unit);
    AppendNumber(positions, length += static_cast<uint32_t>(piece.text.size()));
  }
  std::vector<unsigned char>& table = document.tables[OldWordTable::pieces];
  for (const std::vector<unsigned char>& list : document.lists) {
    table.push_back(1);
    AppendNumber(table, static_cast<uint16_t>(list.size()));
    table.insert(table.end(), list.begin(), list.end());
  }
  table.push_back(2);
  AppendNumber(table, static_cast<uint32_t>(positions.size() + places.size()));
  table.insert(table.end(), positions.begin(), positions.end());
  table.insert(table.end(), places.begin(), places.end());

  const auto put = [&](size_t place, uint32_t number) { std::memcpy(main.data() + block + place, &number, 4); };
  put(0, 193u << 16 | 0xA5EC);
  for (const auto& [place, size] : document.stories) {
    put(76 + 4 * static_cast<size_t>(place), size);
    length -= size;
  }
  put(76, length);
  put(152, kTables);
  for (const auto& [kind, data] : document.tables) {
    put(154 + 8 * static_cast<size_t>(kind), static_cast<uint32_t>(all.size()));
    put(158 + 8 * static_cast<size_t>(kind), static_cast<uint32_t>(data.size()));
    all.insert(all.end(), data.begin(), data.end());
  }
}

// A document of Word 97. One with pieces of text to insert may lie behind it.
inline std::vector<unsigned char> MakeWordFile(MadeDocument document, const MadeDocument& auto_text = {}) {
  constexpr size_t kUnit = 512;
  std::vector<unsigned char> main, all(1);
  AppendDocument(std::move(document), main, all);
  if (!auto_text.pieces.empty()) {
    main.resize((main.size() + kUnit - 1) / kUnit * kUnit);
    main[8] = static_cast<unsigned char>(main.size() / kUnit);
    AppendDocument(auto_text, main, all);
  }
  return MakeCompoundFile({{u"WordDocument", main}, {u"0Table", all}, {u"Data", std::vector<unsigned char>(64)}});
}

}  // namespace qox::Legacy

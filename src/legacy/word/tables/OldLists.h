// The lists of an old Word file. Paragraphs name an override by its number from 1 on; that one names a list.
//
//   lists      16 bits count; 28 bytes each: 0 identifier, 8 nine styles, 26 bit 0: one level, else nine; then levels
//   level      0 first number, 4 format, 5 bits 0 and 1 alignment, 2 legal numbers, 3 no restart, 6 as in Word 6; 15
//              what follows, 16 and 20 space and indent of Word 6, 24 and 25 sizes
//              of the formats of text and paragraph, 26 level that it begins anew
//              behind; the formats, that of the paragraph first; 16 bits length of
//              its text, in which 0 to 8 stand for the numbers of levels
//   overrides  32 bits count; 16 bytes each: 0 identifier, 12 number of levels; then for each 4 bytes and its levels:
//              0 first number, 4 bits 0 to 3 level, 4 has a first number, 5 a level follows
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "legacy/word/file/OldWordFile.h"

namespace qox::Legacy {

struct OldLevel {
  int32_t first = 0;
  uint8_t format = 0, alignment = 0, follows = 0, restarts_behind = 0;
  bool is_legal = false, never_restarts = false, is_of_word_6 = false;
  int32_t space = 0, indent = 0;
  Bytes text_format{}, paragraph_format{};
  std::string text;  // "%1.%2"
};

struct OldList {
  static constexpr uint16_t kNoStyle = 0x0FFF;

  int32_t id = 0;
  std::array<uint16_t, 9> styles{};
  std::vector<std::optional<OldLevel>> levels{};  // none: damaged
};

struct OldListOverride {
  struct Level {
    uint8_t number = 0;
    std::optional<int32_t> first{};
    std::optional<OldLevel> level{};
  };

  int32_t list = 0;  // its identifier
  std::vector<Level> levels{};
};

std::vector<OldList> ReadLists(const OldWordFile& file);
std::vector<OldListOverride> ReadListOverrides(const OldWordFile& file);

}  // namespace qox::Legacy

// One script, one feature and one lookup, each in a list of its own. Offsets count from the begin of what names them;
// all numbers have 16 bits, the most significant byte first.
//
//    0  1 0, offsets of the lists: 10 30 44
//   10  scripts   1 "DFLT" 8    script: 4 0    language: 0 0xFFFF 1 (feature) 0
//   30  features  1 "ccmp" 8    feature: 0 1 (lookup) 0
//   44  lookups   1 4           lookup: 4 (ligatures) 0 1 8
//   56  1, offset of the first glyphs, their count, an offset for each of them
//       for each of them: count, offsets of    the ligature, the count of its glyphs, those behind the first
//       the first glyphs: 1, their count, in their order
#include "graphics/font/LigatureTable.h"

#include <algorithm>

#include "graphics/font/CFFNumbers.h"

namespace qox::PDF::Fnt {
namespace {

void Put(std::string& bytes, size_t number) { PutBigEndian(bytes, static_cast<uint32_t>(number), 2); }

using Glyphs = std::vector<uint16_t>;

// Those that begin with the same glyph; the first one that fits counts.
std::string MakeSet(std::vector<std::pair<Glyphs, uint16_t>> ligatures) {
  std::ranges::stable_sort(ligatures, [](const auto& a, const auto& b) { return a.first.size() > b.first.size(); });
  std::string offsets, bodies;
  for (const auto& [glyphs, ligature] : ligatures) {
    Put(offsets, 2 + 2 * ligatures.size() + bodies.size());
    Put(bodies, ligature);
    Put(bodies, glyphs.size());
    for (size_t i = 1; i < glyphs.size(); ++i) Put(bodies, glyphs[i]);
  }
  std::string set;
  Put(set, ligatures.size());
  return set + offsets + bodies;
}

}  // namespace

std::string MakeLigatureTable(const std::vector<std::pair<std::u32string, uint16_t>>& ligatures,
                              const std::map<uint32_t, uint16_t>& glyphs) {
  if (ligatures.empty()) return {};
  std::map<uint16_t, std::vector<std::pair<Glyphs, uint16_t>>> by_first;
  for (const auto& [codes, ligature] : ligatures) {
    Glyphs sequence;
    for (const char32_t code : codes) sequence.push_back(glyphs.at(code));
    by_first[sequence[0]].emplace_back(sequence, ligature);
  }
  std::string offsets, sets, first_glyphs;
  for (const auto& [first, set] : by_first) {
    Put(offsets, 6 + 2 * by_first.size() + sets.size());
    sets += MakeSet(set);
    Put(first_glyphs, first);
  }
  std::string table;
  for (const size_t number : {1, 0, 10, 30, 44, 1}) Put(table, number);
  table += "DFLT";
  for (const size_t number : {8, 4, 0, 0, 0xFFFF, 1, 0, 1}) Put(table, number);
  table += "ccmp";
  for (const size_t number : {8, 0, 1, 0, 1, 4, 4, 0, 1, 8, 1}) Put(table, number);
  Put(table, 6 + offsets.size() + sets.size());
  Put(table, by_first.size());
  table += offsets + sets;
  Put(table, 1);
  Put(table, by_first.size());
  return table + first_glyphs;
}

}  // namespace qox::PDF::Fnt

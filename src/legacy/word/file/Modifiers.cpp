/*
 * Walks a list of format changes and hands out one code with its operand at a time. Codes of 8
 * bits go through a table first, so callers compare 16-bit codes whatever the age of the file. The
 * form given to the constructor decides how wide codes are and which sizes apply. Finding the
 * right size matters most: the next code is read directly behind the operand, so one wrong size
 * spoils the rest of the list.
 */
#include "legacy/word/file/Modifiers.h"

#include <algorithm>

namespace qox::Legacy {

namespace {

// Those without a code today only tell how long their operands are: 0x2000 1 byte, 0x4000 2, 0xC000 a size in front of
// it, 0xE000 3.
// clang-format off
constexpr uint16_t kOldCodes[] = {
    0, 0, 0x4600, 0xC601, 0x2000, 0x2461, 0x2404, 0x2405,  // 0
    0x2406, 0x2000, 0x2408, 0x2409, 0xFFFE, 0xFFFF, 0x240C, 0xC60D,  // 8
    0x845D, 0x845E, 0x465F, 0x8460, 0x6412, 0xA413, 0xA414, 0xC615,  // 16
    0x2416, 0x2417, 0x8418, 0x8419, 0x841A, 0x261B, 0x461C, 0x461D,  // 24
    0x461E, 0x461F, 0x4620, 0x4621, 0x4000, 0x2423, 0xC64E, 0xC64F,  // 32
    0xC650, 0xC651, 0xC652, 0xC653, 0x242A, 0x442B, 0x442C, 0xC64D,  // 40
    0x842E, 0x842F, 0x2430, 0x2431, 0xC632, 0, 0, 0,  // 48
    0, 0, 0, 0, 0, 0, 0, 0,  // 56
    0xC000, 0x2000, 0x0801, 0x0802, 0x6A03, 0x4804, 0x6805, 0x0806,  // 64
    0x4000, 0xE000, 0x6A09, 0x080A, 0, 0xC000, 0, 0xC000,  // 72
    0x4A30, 0xCA31, 0x2A32, 0x2A33, 0, 0x0835, 0x0836, 0x0837,  // 80
    0x0838, 0x0839, 0x083A, 0x083B, 0x083C, 0xFFFD, 0x2A3E, 0xEA3F,  // 88
    0x8840, 0x4A41, 0x2A42, 0x4A43, 0x2A44, 0x4845, 0x2A46, 0xCA47,  // 96
    0x2A48, 0xCA49, 0xCA4A, 0x484B, 0xCA4C, 0x4A4D, 0x4000, 0,  // 104
    0, 0, 0xC000, 0xC000, 0xC000, 0x0855, 0x0856, 0x2E00,  // 112
    0xCE01, 0xCE08, 0xCE09, 0xCE0A, 0xCE0B, 0, 0, 0,  // 120
    0, 0, 0, 0x2000, 0x3001, 0xD202, 0, 0,  // 128
    0xF203, 0xF204, 0x3005, 0x3006, 0x5007, 0x5008, 0x3009, 0x300A,  // 136
    0x500B, 0x900C, 0x300D, 0x300E, 0xB00F, 0xB010, 0x3011, 0x3012,  // 144
    0x3013, 0x3014, 0x5015, 0x9016, 0xB017, 0xB018, 0x3019, 0x301A,  // 152
    0x501B, 0x7044, 0x301D, 0, 0xB01F, 0xB020, 0xB021, 0xB022,  // 160
    0x9023, 0x9024, 0xB025, 0x4000, 0, 0, 0, 0,  // 168
    0, 0, 0, 0xC000, 0, 0xC000, 0x5400, 0x9601,  // 176
    0x9602, 0x3403, 0x3404, 0xD613, 0xD606, 0x9407, 0xD608, 0xD612,  // 184
    0x740A, 0xD62F, 0x7621, 0x5622, 0x7623, 0x5624, 0x5625, 0xD626,  // 192
    0xD62D, 0, 0, 0, 0, 0, 0, 0xC000,  // 200
};
// clang-format on

constexpr uint16_t kTabs = 0xC615, kTableDefinition = 0xD608, kOldTableDefinition = 0xD606;
constexpr size_t kStated = SIZE_MAX;  // the operand begins with its size

// Codes of old files whose operands aren't as long as the code says
constexpr std::pair<uint16_t, size_t> kOldSizes[] = {
    {0x2A32, kStated}, {0x2A33, 0}, {0x6A03, kStated}, {0x6A09, kStated}, {0x7044, 2},       {0xC632, 0},
    {0xC64D, 2},       {0xC64E, 2}, {0xC64F, 2},       {0xC650, 2},       {0xC651, 2},       {0xC652, 2},
    {0xC653, 2},       {0xCE08, 2}, {0xCE09, 2},       {0xCE0A, 2},       {0xCE0B, 2},       {0xD613, 12},
    {0xD626, 5},       {0xD62D, 4}, {0xD62F, 5},       {0xFFFD, 2},       {0xFFFE, kStated}, {0xFFFF, 1},
};

// The upper three bits of a code tell the size: 0x0835 gives 0, one byte, and 0xC615 gives 6, a
// stated size. In old files the exceptions go first: 0x6A03 would have 4 bytes by its bits, but
// states its size there.
size_t GetSize(uint16_t code, ModifierForm form) {
  if (form != ModifierForm::word_97) {
    const auto* row = std::ranges::find(kOldSizes, code, &std::pair<uint16_t, size_t>::first);
    if (row != std::end(kOldSizes)) return row->second;
  }
  constexpr size_t kSizes[] = {1, 1, 2, 4, 2, 2, kStated, 3};
  return kSizes[code >> 13];
}

// Many tabs: 4 bytes for each that goes, behind their number, and 3 for each that comes, behind theirs.
size_t GetSizeOfTabs(const ByteReader& reader) {
  // Peeking leaves the reader in front of the first number, so the result counts both numbers too.
  // Two tabs that go and one that comes make 1 + 8 + 1 + 3 = 13 bytes.
  const size_t gone = 1 + 4 * size_t{reader.Peek<uint8_t>()};
  return gone + 1 + 3 * size_t{reader.Peek<uint8_t>(gone)};
}

}  // namespace

uint16_t TranslateOldCode(uint8_t code, ModifierForm form) noexcept {
  // The table has zeros for these three. Their operand has 2 bytes in the far eastern form and a
  // stated size in the others.
  if (code >= 111 && code <= 113) return form == ModifierForm::older_far_east ? 0x4000 : 0xC000;
  return code < std::size(kOldCodes) ? kOldCodes[code] : 0;
}

// When this returns false the modifier may already have the new code with the operand of the one
// before, so it must not be used.
bool Modifiers::Next(Modifier& modifier) noexcept {
  const bool is_old = m_form != ModifierForm::word_97;
  do {
    if (m_reader.GetLeft() < (is_old ? 1 : 2)) return false;
    // A code of 0 has no operand, so reading goes on directly behind it.
    modifier.code = is_old ? TranslateOldCode(m_reader.Read<uint8_t>(), m_form) : m_reader.Read<uint16_t>();
  } while (modifier.code == 0);
  size_t size = GetSize(modifier.code, m_form);
  if (size == kStated) {
    const bool is_definition = modifier.code == kTableDefinition || modifier.code == kOldTableDefinition;
    // Table definitions have a size of 16 bits that is one more than the bytes behind it: 35 means
    // 34. The lower limit of 1 keeps a size of 0 from wrapping to a huge one.
    size = is_definition ? std::max<size_t>(m_reader.Read<uint16_t>(), 1) - 1 : m_reader.Read<uint8_t>();
    // 255 doesn't tell the size here; it follows from the numbers of tabs inside.
    if (modifier.code == kTabs && size == 255) size = GetSizeOfTabs(m_reader);
  }
  if (size > m_reader.GetLeft()) return false;
  modifier.operand = m_reader.ReadBytes(size);
  return true;
}

}  // namespace qox::Legacy

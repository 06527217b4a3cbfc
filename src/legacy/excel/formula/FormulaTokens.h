// What formulas of old Excel files consist of: tokens in the order in which they are calculated.
//
//   token      8 bits: 0 to 4 what it is, 5 and 6 whether its result is a reference, a value or an array; then its data
//   column     16 bits: 14 the column is relative, 15 the row is
//   constants  behind all tokens, those of each array in turn
#pragma once

#include "legacy/cfb/ByteReader.h"

namespace qox::Legacy {

constexpr uint16_t kRelativeColumn = 1 << 14, kRelativeRow = 1 << 15, kColumn = 0x3FFF;

enum FormulaToken : uint8_t {
  e_home = 0x01,
  e_data_table = 0x02,
  e_first_operator = 0x03,
  e_last_binary = 0x11,
  e_plus = 0x12,
  e_minus = 0x13,
  e_percent = 0x14,
  e_bracket = 0x15,
  e_missing = 0x16,
  e_text = 0x17,
  e_extended = 0x18,
  e_attribute = 0x19,
  e_error = 0x1C,
  e_flag = 0x1D,
  e_whole_number = 0x1E,
  e_number = 0x1F,
  e_array = 0x20,
  e_function = 0x21,
  e_variable_function = 0x22,
  e_name = 0x23,
  e_cell = 0x24,
  e_area = 0x25,
  e_stored_areas = 0x26,
  e_stored_error = 0x27,
  e_stored_nothing = 0x28,
  e_stored_function = 0x29,
  e_lost_cell = 0x2A,
  e_lost_area = 0x2B,
  e_relative_cell = 0x2C,
  e_relative_area = 0x2D,
  e_other_name = 0x39,
  e_sheet_cell = 0x3A,
  e_sheet_area = 0x3B,
  e_lost_sheet_cell = 0x3C,
  e_lost_sheet_area = 0x3D,
};

enum FormulaAttribute : uint8_t { e_choose = 0x04, e_sum = 0x10 };

// References, values and arrays have tokens of their own.
inline uint8_t ReadToken(ByteReader& tokens) {
  const auto token = tokens.Read<uint8_t>();
  return token & 0x60 ? (token & 0x1F) | 0x20 : token;
}

// Returns its kind.
inline uint8_t ReadAttribute(ByteReader& tokens) {
  const auto kind = tokens.Read<uint8_t>();
  const size_t data = tokens.Read<uint16_t>();
  if (kind & e_choose) tokens.Skip(2 * (data + 1));
  return kind;
}

}  // namespace qox::Legacy

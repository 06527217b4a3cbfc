// A date as PDF strings have it: D:YYYYMMDDHHmmSS, then its relation to universal time, Z or +HH'mm' or -HH'mm'.
#pragma once

#include <cstdint>
#include <string>

#include "sdf/objects/Obj.h"

namespace qox::PDF {

// Its layout is that of the C interface. The values are not checked.
struct Date {
  uint16_t m_year = 0;
  uint8_t m_month = 1, m_day = 1;
  uint8_t m_hour = 0, m_minute = 0, m_second = 0;
  char m_UT = 0;  // '+': local time is later than universal time, '-': earlier, 'Z': the same, 0: nobody knows
  uint8_t m_UT_hour = 0, m_UT_minutes = 0;
  SDF::Obj* mp_obj = nullptr;  // the string that the date was read from or written to; it belongs to its document

  // Whether the document has the date's string.
  bool IsValid() const { return mp_obj && !mp_obj->IsFree(); }
  // Reads a string. What it doesn't tell has the values above; one without a year gives the current time. Null changes
  // nothing.
  void Attach(SDF::Obj* string);
  bool Update(SDF::Obj* string);  // writes the date; false for null
  void SetCurrentTime();          // in universal time

  std::string ToString() const;
  // In universal time, such as 2021-03-04T05:06:00Z. Empty for a date that isn't valid, if one is asked for.
  std::string ToXMPUTCString(bool only_valid) const;
};

}  // namespace qox::PDF

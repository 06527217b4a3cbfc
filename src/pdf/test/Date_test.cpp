/*
 * Checks how dates are read from PDF strings, complete, shortened or damaged, and how they are
 * written back as PDF text and as XMP time in UTC.
 */
#include "pdf/doc/Date.h"

#include <gtest/gtest.h>

#include "sdf/objects/Objects.h"

namespace qox::PDF {

TEST(Date, ReadsWhatThereIs) {
  struct Case {
    const char *text, *written, *universal;
  };
  // Missing or unreadable parts take their lowest value. Month 13 and day 99 are written back as
  // they are, but UTC carries them over: month 13 is January 2024, and its day 99, less 31, 29 and
  // 31 days, is April 8.
  const Case cases[] = {
      {"D:19981223195200-08'00'", "D:19981223195200-08'00'", "1998-12-24T03:52:00Z"},
      {"D:20230405101112+05'30'", "D:20230405101112+05'30'", "2023-04-05T04:41:12Z"},
      {"D:20240301001500+01", "D:20240301001500+01'00'", "2024-02-29T23:15:00Z"},
      {"D:202304051011+0530", "D:20230405101100+05'30'", "2023-04-05T04:41:00Z"},
      {"d:20230405101112z", "D:20230405101112Z", "2023-04-05T10:11:12Z"},
      {"20230405", "D:20230405000000Z", "2023-04-05T00:00:00Z"},
      {"2023", "D:20230101000000Z", "2023-01-01T00:00:00Z"},
      {"D:20230405ab", "D:20230405000000Z", "2023-04-05T00:00:00Z"},
      {"D:20231399", "D:20231399000000Z", "2024-04-08T00:00:00Z"},
  };
  for (const Case& c : cases) {
    SDF::Str string{StringRef(c.text)};
    Date date;
    date.Attach(&string);
    EXPECT_EQ(date.ToString(), c.written) << c.text;
    EXPECT_EQ(date.ToXMPUTCString(true), c.universal) << c.text;
  }
}

TEST(Date, WithoutAYearIsNow) {
  Date now;
  now.SetCurrentTime();
  for (const char* text : {"", "D:2", "D:ABCD", "D:20x3"}) {
    SDF::Str string{StringRef(text)};
    Date date;
    date.Attach(&string);
    // The clock may have moved on since now was taken. The text runs from year to second, so
    // comparing it compares time.
    EXPECT_GE(date.ToString(), now.ToString()) << text;
    EXPECT_EQ(date.m_UT, 'Z') << text;
    EXPECT_EQ(date.mp_obj, &string) << text;
  }
}

}  // namespace qox::PDF

/*
 * Tests buffered reading and writing, copying between filters, and the conversion of numbers to
 * and from text. Sources and sinks with windows of a few bytes force the reader and writer over
 * window borders in the middle of a value. The number tests are tables of inputs and exact
 * results, which fix the rounding, the range and the handling of odd input.
 */
#include "io/streams/FilterRW.h"

#include <gtest/gtest.h>

#include <clocale>
#include <cmath>

#include "base/core/Exception.h"
#include "io/streams/test/SmallWindows.h"

namespace qox::Filters {

TEST(FilterReader, CrossesWindows) {
  // The windows are "0123", "4567", "89" with two zeros, and so on.
  SmallSource source("0123456789" + std::string(40, '\0') + "  x", 4);
  FilterReader reader(source);
  unsigned char bytes[16] = {};
  EXPECT_EQ(reader.Get(), '0');
  // A refused request takes nothing: the next read still begins with '1'.
  EXPECT_FALSE(reader.ReadFromWindow(bytes, 4));  // three are left in the window
  // Eight bytes come from three windows: three, four and one.
  EXPECT_EQ(reader.Read(bytes, 8), 8u);
  EXPECT_EQ(std::string(bytes, bytes + 8), "12345678");
  EXPECT_EQ(reader.Peek(), '9');
  // One byte from Get and eight from Read; Peek adds nothing.
  EXPECT_EQ(reader.Count(), 9u);

  bool skip[256] = {};
  skip[0] = skip[' '] = skip['9'] = true;
  // Skips the 9, forty zeros and two spaces over many windows. The 'x' is returned but stays
  // unread, as the next read shows.
  EXPECT_EQ(reader.SkipWhile(skip), 'x');
  EXPECT_EQ(reader.Read(bytes, 16), 1u);
  EXPECT_EQ(reader.Get(), -1);
  EXPECT_EQ(reader.Get(), -1);
}

TEST(FilterReader, SkipsZerosOfAnyAlignment) {
  // Sets the entry for byte 0 alone; the others stay false.
  bool skip[256] = {true};
  // The lengths 0 to 39 put the 'x' at different offsets, so a skip in steps of several bytes that
  // ran past it would show.
  for (int zeros = 0; zeros < 40; ++zeros) {
    SmallSource source("." + std::string(zeros, '\0') + "x", 64);
    FilterReader reader(source);
    reader.Get();
    EXPECT_EQ(reader.SkipWhile(skip), 'x') << zeros;
  }
}

TEST(FilterWriter, WritesText) {
  std::string out;
  SmallSink sink(out, 3);
  FilterWriter writer(sink);
  const auto* text = reinterpret_cast<const unsigned char*>("\x0a\xff\x10\x83");
  // Flushes and takes the output away, so that each check sees its own text alone.
  const auto next = [&] {
    writer.Flush();
    return std::exchange(out, "");
  };
  writer.WriteInt16(-5);
  writer.WriteUInt16(65535);
  writer.WriteInt64(INT64_MIN);
  writer.WriteLine("end", '\r');
  // A null pointer writes nothing.
  writer.WriteString(static_cast<const char*>(nullptr));
  EXPECT_EQ(next(), "-565535-9223372036854775808end\r");
  writer.WriteHex(text, 4);
  EXPECT_EQ(next(), "0AFF1083");
  for (const char* expected : {"", "Cg==", "Cv8=", "Cv8Q", "Cv8Qgw=="}) {
    // Each character before the padding stands for six bits: "Cv8=" has three, and 3 * 3 / 4 gives
    // 2 bytes.
    const size_t length = std::strlen(expected) == 8 ? 4 : std::strcspn(expected, "=") * 3 / 4;
    writer.WriteBase64(text, length);
    EXPECT_EQ(next(), expected);
  }
  writer.WriteUInt64LittleEndian(0x3132333435363738);
  // The lowest byte, 0x38 or '8', comes first.
  EXPECT_EQ(next(), "87654321");
}

TEST(FilterWriter, FullSinkIsAnError) {
  std::string out;
  SmallSink sink(out, 4, 8);
  FilterWriter writer(sink);
  // Pieces of three bytes meet a window of four, so the borders don't coincide. Filling the sink
  // exactly to its capacity of 8 is no error; the ninth byte is.
  SmallSource fits("12345678", 3);
  EXPECT_EQ(CopyToFilter(fits, sink), 8u);
  EXPECT_EQ(out, "12345678");
  EXPECT_THROW(writer.WriteUChar('9'), Common::Exception);
  SmallSource more("9", 3);
  EXPECT_THROW(CopyToFilter(more, sink), Common::Exception);
}

TEST(CopyToFilter, StopsAtTheLimitAndLeavesTheRest) {
  std::string out;
  SmallSink sink(out, 5);
  SmallSource source("0123456789", 4);
  // The limit falls inside the second source window "4567", whose "67" has to stay for the next
  // copy.
  EXPECT_EQ(CopyToFilter(source, sink, 6), 6u);
  EXPECT_EQ(CopyToFilter(source, sink), 4u);
  EXPECT_EQ(out, "0123456789");
}

TEST(NumberText, WritesLikeThis) {
  // German writes a decimal comma, which must not get into the numbers. The call returns null if
  // this locale isn't installed; the cases then run in the current one.
  const char* const old_locale = std::setlocale(LC_ALL, "de_DE.UTF-8");
  // Whole numbers are exact up to 2251799813685246; the next one is already rounded to
  // 2251800000000000.0. Rounded results keep a ".0", as in "12.0" for 12.000001. Values too large
  // or too small, infinity and NaN become "0.0".
  const struct {
    double value;
    const char* text;
  } cases[] = {{3, "3"},
               {-0.0, "0"},
               {-2.5, "-2.5"},
               {0.1, "0.1"},
               {12.5, "12.5"},
               {12.000001, "12.0"},
               {0.001234, "0.001234"},
               {1234567.5, "1234570.0"},
               {-999999.5, "-1000000.0"},
               {1.0000001, "1.0"},
               {1.000123, "1.000123"},
               {-1.000123, "-1.00012"},
               {0.99999999, "1.0"},
               {2251799813685246, "2251799813685246"},
               {2251799813685247, "2251800000000000.0"},
               {1e40, "10000000000000000000000000000000000000000.0"},
               {9e40, "90000000000000000000000000000000000000000.0"},
               {1e41, "0.0"},
               {1e-38, "0.00000000000000000000000000000000000001"},
               {1e-40, "0.0"},
               {INFINITY, "0.0"},
               {NAN, "0.0"}};
  for (const auto& c : cases) {
    char buffer[64];
    EXPECT_STREQ(DefaultNumberWriteProc(c.value, buffer, sizeof buffer), c.text);
  }
  char small[4];
  // Three digits and the terminating zero fill the four bytes; "1234" and "12.5" need five and
  // give null.
  EXPECT_STREQ(DefaultNumberWriteProc(123, small, 4), "123");
  EXPECT_EQ(DefaultNumberWriteProc(1234, small, 4), nullptr);
  EXPECT_EQ(DefaultNumberWriteProc(12.5, small, 4), nullptr);
  // The locale belongs to the whole process, so later tests would inherit it.
  if (old_locale) std::setlocale(LC_ALL, "C");
}

TEST(NumberText, ReadsLikeThis) {
  // The first sign counts and further ones are skipped: "+-7" is 7, "--5" is -5. Without a point a
  // number must fit 32 bits, so "3000000000" is refused and "3000000000.0" accepted.
  const struct {
    const char* text;
    bool valid;
    double value;
  } cases[] = {{"", true, 0},
               {"-", true, 0},
               {"12", true, 12},
               {"+-7", true, 7},
               {"--5", true, -5},
               {"12.", true, 12},
               {"-.25", true, -0.25},
               {".", true, 0},
               {"0.1", true, 0.1},
               {"12a", false, 0},
               {"1.5e3", false, 0},
               {"1.2.3", false, 0},
               {"3000000000", false, 3e9},
               {"3000000000.0", true, 3e9},
               {"-2147483648", true, -2147483648.0},
               {"-2147483649", false, -2147483649.0},
               {"123456789012345678901234567890123456789.5", false, 0}};
  for (const auto& c : cases) {
    // Starting from -1 shows that the function sets the value even when it refuses the text.
    double value = -1;
    EXPECT_EQ(DefaultNumberReadProc(c.text, &value), c.valid) << c.text;
    EXPECT_EQ(value, c.value) << c.text;
  }
}

}  // namespace qox::Filters

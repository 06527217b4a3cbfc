/*
 * Feeds whole, cut and damaged data to the decoders and compares the text they give. Most formats
 * go through one table of cases, run with several window sizes, since the result must not depend
 * on where a window ends. Flate, LZMA, LZW and the custom cipher have tests of their own for what
 * a table cannot show: the source's position afterwards, exceptions, and code widths over a long
 * stream.
 */
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/codecs/test/Run.h"

namespace qox::Filters {

TEST(Decoders, ReadGoodAndDamagedData) {
  using Decoder = std::string (*)(const std::string& data, size_t window);
  const Decoder ascii85 = [](const std::string& d, size_t w) { return Decode<ASCII85Decode>(d, w, size_t{4}); };
  const Decoder hex = [](const std::string& d, size_t w) { return Decode<ASCIIHexDecode>(d, w); };
  const Decoder run_length = [](const std::string& d, size_t w) { return Decode<RunLengthDecode>(d, w); };
  const Decoder lzw = [](const std::string& d, size_t w) { return Decode<LZWDecode>(d, w); };
  const Decoder brotli = [](const std::string& d, size_t w) { return Decode<BrotliDecode>(d, w); };
  const Decoder lzma = [](const std::string& d, size_t w) { return Decode<LZMADecode>(d, w); };

  std::string lumosa;
  for (int i = 0; i < 40; ++i) lumosa += "lumosa ";
  const std::string brotli_data = FromHex("1f1701f88d946edeb40e637bab93206d73315b2470e93500");
  const std::string lzma_data = FromHex("5d0000010000361d49de9e4038af26eaaa2dffffffdd200000");

  // Some cases by their numbers. "1GG1" is 1 * 16 + 16 = 32, a space, then 16 * 16 + 1 = 257,
  // which keeps its low byte, 1. In "runs", 0x02 copies 3 bytes and 0xFE repeats the next one 257
  // - 254 = 3 times. "cut in a run" promises 6 bytes and has 2, so four 0xFF stand in. 20C0A020
  // holds the 9-bit codes 65, 258, 257: 258 is used before it is complete, and so means "A" and
  // its own first letter again, "AA".
  const struct {
    const char* name;
    Decoder decode;
    std::string data;
    std::string expected;
  } kCases[] = {
      {"zeros", ascii85, "z~>", std::string(4, '\0')},
      {"no end marker", ascii85, "9jqo^", "Man "},
      {"white space", ascii85, "9j q\no^~>", "Man "},
      {"short group", ascii85, "9jqo^9jq~>x", "Man Ma"},
      {"only the end", ascii85, "~>", ""},
      {"pairs", hex, "48 65 6C\n6c 6F>00", "Hello"},
      {"odd digit", hex, "ABC", "\xAB\xC0"},
      {"G is 16", hex, "1GG1", " \x01"},
      {"another byte is the end", hex, "41x41", "A"},
      {"runs", run_length,
       "\x02"
       "abc"
       "\xFE"
       "x"
       "\x80"
       "z",
       "abcxxx"},
      {"cut in a run", run_length,
       "\x05"
       "ab",
       "ab\xFF\xFF\xFF\xFF"},
      {"example of the standard", lzw, FromHex("800B6050220C0C8501"), "-----A---B"},
      {"258 when 258 is next", lzw, FromHex("20C0A020"), "AAA"},
      {"258 directly after Clear", lzw, FromHex("8040A05020"), ""},
      {"a code that is too high", lzw, FromHex("20CB00"), "A"},
      {"Brotli", brotli, brotli_data, lumosa},
      {"Brotli of nothing", brotli, "\x06", ""},
      {"LZMA", lzma, lzma_data, lumosa},
      {"LZMA cut short", lzma, lzma_data.substr(0, 12), "lu"},
  };
  for (const auto& c : kCases) {
    for (size_t window : {1, 2, 4096}) EXPECT_EQ(c.decode(c.data, window), c.expected) << c.name << ", " << window;
  }
}

TEST(Decoders, EndWhenPackedDataDo) {
  const std::string sample = Sample(200000);
  const std::string packed = Encode<FlateEncode>(sample, 4096);
  EXPECT_EQ(Decode<FlateDecode>(packed, 1000), sample);
  const std::string part = Decode<FlateDecode>(packed.substr(0, packed.size() / 2), 1000);
  EXPECT_GT(part.size(), sample.size() / 3);
  EXPECT_TRUE(sample.starts_with(part));
  // The two bytes that gzip data begin with are no zlib header, so nothing comes out.
  EXPECT_EQ(Decode<FlateDecode>("\x1F\x8B" + packed, 1000), "");

  // What follows stays in the source, wherever its windows end.
  for (size_t size = 1; size < 40000; size += size / 5 + 1) {
    const std::string data = sample.substr(0, size);
    for (bool raw : {false, true}) {
      for (size_t window : {1, 2, 5, 64, 4096}) {
        FlateDecode decoder(
            std::make_unique<SmallSource>(Encode<FlateEncode>(data, 4096, -1, size_t{4096}, raw) + "rest", window),
            raw);
        // The decoder must be read to its end first; only then does its source stand at "rest".
        EXPECT_EQ(ReadAll(decoder), data);
        EXPECT_EQ(ReadAll(*decoder.GetAttachedFilter()), "rest") << size << ", " << window;
      }
    }
  }
}

TEST(Decoders, LZMARaisesOnDamage) {
  EXPECT_THROW(Decode<LZMADecode>("1234", 1), Common::Exception);
  // Differs from the good data above in the sixth byte, the first after the 5 bytes of properties:
  // it has to be 0.
  EXPECT_THROW(Decode<LZMADecode>(FromHex("5d00000100ff361d49de9e4038af26eaaa2dffffffdd200000"), 1), Common::Exception);
}

// A stream of single bytes only: codes still grow with the table, and it is emptied when it is full.
TEST(Decoders, LZWCodesGrow) {
  const std::string sample = Sample(10000);
  for (int early : {0, 1}) {
    std::string packed;
    uint32_t bits = 0;
    int pending = 0, next = 258, width = 9;
    bool first = true;
    for (unsigned char c : sample) {
      bits = bits << width | c;
      for (pending += width; pending >= 8; pending -= 8) packed += static_cast<char>(bits >> (pending - 8));
      // The table is full. No Clear code is written, so the decoder has to start again by itself.
      // The code just written counts as the first of the new table, and a first code adds no
      // entry, having none before it.
      if (next == 4097) {
        next = 258;
        width = 9;
        first = true;
      }
      if (!first) ++next;
      first = false;
      // With early = 1 the codes widen one entry sooner: to 10 bits when next is 511 instead of
      // 512.
      if (next + early == 512 || next + early == 1024 || next + early == 2048) ++width;
    }
    // Fills the last byte with zeros. No end code follows, so the comparison stops at the sample's
    // length.
    packed += static_cast<char>(bits << (8 - pending));
    EXPECT_EQ(Decode<LZWDecode>(packed, 64, early).substr(0, sample.size()), sample) << early;
  }
}

TEST(Decoders, CustomCipherUndoesItself) {
  const std::string sample = Sample(10001);
  // The same key undoes the cipher. Windows of 7 and then 1000 bytes show that the result does not
  // hang on how the data are split, and 10001 leaves an odd byte at the end.
  const std::string secret = Decode<KavelloCustomDecryptFilter>(sample, 7, 0x12345678u);
  EXPECT_NE(secret.substr(0, 4), sample.substr(0, 4));
  EXPECT_EQ(Decode<KavelloCustomDecryptFilter>(secret, 1000, 0x12345678u), sample);
}

}  // namespace qox::Filters

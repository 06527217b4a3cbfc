/*
 * Checks the encoders by known output, by decoding again, and by zlib itself for gzip. Data go
 * through a FilterWriter into the encoder and on to a SmallSink that appends to a string. The
 * output is complete only after the chain has been finished, and a sink without room has to raise
 * an exception instead of losing data quietly.
 */
#include <gtest/gtest.h>
#include <zlib.h>

#include "base/core/Exception.h"
#include "io/codecs/test/Run.h"

namespace qox::Filters {

TEST(Encoders, WriteText) {
  EXPECT_EQ(Encode<ASCII85Encode>("Man ", 3, 72u), "9jqo^~>");
  // Four zeros shorten to "z"; the 2 bytes left over become 3 digits.
  EXPECT_EQ(Encode<ASCII85Encode>(std::string(4, '\0') + "Ma", 3, 72u), "z9jn~>");
  EXPECT_EQ(Encode<ASCII85Encode>("Man Man ", 3, 4u), "9jqo^\n9jqo^\n~>");
  EXPECT_EQ(Encode<Base64Encode>("abcd", 3), "YWJjZA==");
  EXPECT_EQ(Encode<Base64Encode>("abcde", 3, size_t{2}), "YWJjZGU=");
  const std::string sample = Sample(1001);
  EXPECT_EQ(Decode<ASCII85Decode>(Encode<ASCII85Encode>(sample, 7), 7), sample);
}

// FlushAll reaches each filter of a chain twice: directly and from the one above.
TEST(Encoders, EndOnce) {
  std::string out;
  FlateEncode chain(std::make_unique<ASCII85Encode>(std::make_unique<SmallSink>(out, 5)));
  chain.FlushAll();
  // An empty zlib stream has 8 bytes, so 10 digits. The last five stand for 00 00 00 01, the
  // checksum of no data. A single "~>" shows that the end was written once.
  EXPECT_EQ(out, ".$4T3!!!!\"~>");
  EXPECT_EQ(chain.Size(), 0u);
}

TEST(Encoders, FlateLevels) {
  const std::string sample = Sample(50000);
  EXPECT_EQ(Encode<FlateEncode>(sample, 99, 12), Encode<FlateEncode>(sample, 99, 9));
  SetDefaultFlateCompressionLevel(1);
  EXPECT_EQ(Encode<FlateEncode>(sample, 99, -5), Encode<FlateEncode>(sample, 99, 1));
  // The default is shared by the whole process, so it is put back for the tests that follow.
  SetDefaultFlateCompressionLevel(-1);
  EXPECT_EQ(Decode<FlateDecode>(Encode<FlateEncode>(sample, 99, -1, size_t{0}, true), 99, true), sample);
  const std::string more_than_one_buffer = Sample(5 << 20);
  EXPECT_EQ(Decode<FlateDecode>(Encode<FlateEncode>(more_than_one_buffer, 4096, 1), 4096), more_than_one_buffer);
}

TEST(Encoders, GZIPMember) {
  for (size_t size : {0, 100000}) {
    const std::string sample = Sample(size);
    std::string out;
    {
      GZIPEncode encoder(std::make_unique<SmallSink>(out, 3));
      FilterWriter writer(encoder);
      writer.WriteBuffer(reinterpret_cast<const unsigned char*>(sample.data()), sample.size());
      // Passes on the writer's data but does not finish the member. Nothing calls Finish here, so
      // the encoder has to write the trailer when the scope closes, before out is read.
      writer.Flush();
    }
    std::string unpacked(size, '\0');
    z_stream z = {};
    inflateInit2(&z, 16 + MAX_WBITS);  // checks all of it
    z.next_in = reinterpret_cast<Bytef*>(out.data());
    z.avail_in = out.size();
    z.next_out = reinterpret_cast<Bytef*>(unpacked.data());
    z.avail_out = size;
    // The output buffer has exactly the size expected, so a member that unpacks to more does not
    // get here.
    EXPECT_EQ(inflate(&z, Z_FINISH), Z_STREAM_END);
    EXPECT_EQ(z.avail_in, 0u);
    EXPECT_EQ(unpacked, sample);
    inflateEnd(&z);
  }
}

TEST(Encoders, TellWhenTheSinkIsFull) {
  const std::string sample = Sample(100);
  for (size_t capacity : {5, 30, 70}) {  // in the header, the data, the trailer
    std::string out;
    GZIPEncode gzip(std::make_unique<SmallSink>(out, 1, capacity));
    FilterWriter writer(gzip);
    writer.WriteBuffer(reinterpret_cast<const unsigned char*>(sample.data()), sample.size());
    writer.Flush();
    // The write and the flush stand outside, so they must not raise; Finish has to report the
    // failure.
    EXPECT_THROW(gzip.Finish(), Common::Exception) << capacity;
  }
  std::string out;
  FlateEncode flate(std::make_unique<SmallSink>(out, 1, 5));
  EXPECT_THROW(flate.Flush(), Common::Exception);
}

}  // namespace qox::Filters

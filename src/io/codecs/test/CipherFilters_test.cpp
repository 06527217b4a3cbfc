/*
 * Runs sample text through the AES, RC4 and counting filters and compares what comes out. AES has
 * a filter for each direction, so the output of one is fed to the other; CryptoFilter serves both
 * ways. Windows of 7 bytes cut the data inside blocks, which the filters have to bridge.
 */
#include "io/codecs/Ciphers.h"

#include <gtest/gtest.h>

#include "io/codecs/test/Run.h"
#include "io/streams/CountFilter.h"
#include "io/streams/ExtBufInputFilter.h"

namespace qox::Filters {
namespace {

const unsigned char* Bytes(const std::string& text) { return reinterpret_cast<const unsigned char*>(text.data()); }
const std::string kKey = "0123456789abcdefghijklmnopqrstuv";

TEST(Ciphers, AESOfEveryLengthAroundTheEdgesOfBuffers) {
  for (size_t length : {0, 1, 15, 16, 17, 991, 992, 993, 1008, 1024, 4047, 4048, 4049, 4064, 4080, 4096, 5000, 8160}) {
    for (size_t key_size : {16, 32}) {
      for (size_t window : {7, 4096}) {
        const std::string data = Sample(length);
        const std::string encrypted = Decode<AESEncryptFilter>(data, window, Bytes(kKey), key_size);
        EXPECT_EQ(encrypted.size(), AESEncryptFilter::EncryptedSize(length));
        EXPECT_EQ(Decode<AESDecryptFilter>(encrypted, window, Bytes(kKey), key_size), data) << length << ' ' << window;
      }
    }
  }
}

TEST(Ciphers, DamagedAESLosesNoWholeBlock) {
  const std::string data = Sample(5008);
  std::string encrypted = Decode<AESEncryptFilter>(data, 4096, Bytes(kKey), 16);
  auto decrypted = [](const std::string& bytes) { return Decode<AESDecryptFilter>(bytes, 4096, Bytes(kKey), 16); };
  EXPECT_EQ(decrypted(encrypted + "\r\n"), data);  // a length that counts the line end
  EXPECT_EQ(decrypted(encrypted.substr(0, 16 + 5008)), data);
  // Behind the first 16 bytes, 5000 bytes make 312 blocks (4992 bytes) and 8 spare ones, which are
  // dropped.
  EXPECT_EQ(decrypted(encrypted.substr(0, 16 + 5000)), data.substr(0, 4992));
  EXPECT_EQ(decrypted("short"), "");
}

TEST(Ciphers, RC4HasTheKeyStreamOfTheStandard) {
  const std::string key = "\x01\x02\x03\x04\x05";
  // RC4 combines by XOR, so zeros leave the key stream itself in the output. With windows of 7
  // bytes the state has to carry over many calls before offset 4096.
  const std::string stream = Decode<CryptoFilter>(std::string(5000, '\0'), 7, Bytes(key), key.size());
  EXPECT_EQ(stream.substr(0, 16), FromHex("b2396305f03dc027ccc3524a0a1118a8"));
  EXPECT_EQ(stream.substr(4096, 16), FromHex("ff25b58995996707e51fbdf08b34d875"));
}

TEST(Ciphers, IteratorsGoOnWhereTheFilterStands) {
  const std::string data = Sample(10000);
  const std::string aes = Decode<AESEncryptFilter>(data, 4096, Bytes(kKey), 32);
  const std::string rc4 = Decode<CryptoFilter>(data, 4096, Bytes(kKey), 5);
  AESDecryptFilter aes_filter(std::make_unique<ExtBufInputFilter>(Bytes(aes), aes.size()), Bytes(kKey), 32);
  CryptoFilter rc4_filter(std::make_unique<ExtBufInputFilter>(Bytes(rc4), rc4.size()), Bytes(kKey), 5);
  for (Filter* filter : {static_cast<Filter*>(&aes_filter), static_cast<Filter*>(&rc4_filter)}) {
    FilterReader reader(*filter);
    unsigned char skipped[5000];
    reader.Read(skipped, sizeof skipped);
    // Gives back what the reader took but did not read, so that the filter stands at 5000, which
    // is 8 bytes into an AES block. The iterator is read first below, since reading the filter
    // itself uses it up.
    reader.ReturnWindow();
    EXPECT_EQ(ReadAll(*filter->CreateInputIterator()), data.substr(5000));
    EXPECT_EQ(ReadAll(*filter), data.substr(5000));
  }
}

TEST(CountFilter, Counts) {
  CountFilter counter(16);
  FilterWriter writer(counter);
  writer.WriteString(StringRef(Sample(5000)));
  // Nothing is flushed before, so Tell has to include what the writer still holds.
  EXPECT_EQ(writer.Tell(), 5000);
}

}  // namespace
}  // namespace qox::Filters

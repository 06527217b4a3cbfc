/*
 * Holds small DER encoders and decoders to octets written out by hand, so that a change of a
 * single length, tag or default in what they produce or accept shows up.
 */
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "crypto/DigestAlgorithm.h"
#include "crypto/HexText.h"
#include "crypto/ObjectIdentifierArcs.h"
#include "crypto/TimestampUtils.h"
#include "crypto/certs/AlgorithmIdentifier.h"

namespace qox {

TEST(DecodeOidArcs, ReadsContentOctets) {
  // The first number holds two arcs: 0x2A is 42 = 40 * 1 + 2, and 0x88 0x37 is 8 * 128 + 55 = 1079
  // = 80 + 999. The last row reaches 16 * 128^4 = 2^32, one more than an arc can hold, and gives
  // no arcs at all.
  const std::pair<std::vector<unsigned char>, std::vector<uint32_t>> cases[] = {
      {{0x2A, 0x86, 0x48, 0x86, 0xF7, 0x0D}, {1, 2, 840, 113549}},
      {{0x55, 0x1D, 0x0F}, {2, 5, 29, 15}},
      {{0x88, 0x37}, {2, 999}},
      {{0x00}, {0, 0}},
      {{0x2A}, {}},
      {{}, {}},
      {{0x2A, 0x90, 0x80, 0x80, 0x80, 0x00}, {}},
  };
  for (const auto& [octets, arcs] : cases) EXPECT_EQ(DecodeOidArcs(octets), arcs);
}

// The nonce is a positive number whatever its first bit is.
TEST(Timestamp, RequestsAreExact) {
  const std::vector<uint8_t> digest(20, 0xAB), nonce = {0x80, 1};
  const std::vector<uint8_t> request =
      Common::CreateTimestampRequest(digest, Crypto::DigestAlgorithm::GetOID(Crypto::DigestAlgorithm::e_sha1), nonce);
  // 0x2C is 44: 3 octets of version, 33 of algorithm and digest, 5 of nonce and 3 of the request
  // for certificates.
  std::vector<uint8_t> expected = {0x30, 0x2C, 2, 1, 1, 0x30, 0x1F, 0x30, 7, 6, 5, 0x2B, 14, 3, 2, 26, 4, 20};
  expected.insert(expected.end(), digest.begin(), digest.end());
  expected.insert(expected.end(), {2, 3, 0, 0x80, 1, 1, 1, 0xFF});
  EXPECT_EQ(request, expected);
}

TEST(AlgorithmIdentifier, IsEncodedByteForByte) {
  using namespace Crypto;
  const auto of = [](uint32_t predefined) { return ObjectIdentifier::CreateFromPredefined(predefined); };
  // The PSS parameters are written out although they equal the standard's defaults: SHA-1, MGF1
  // with SHA-1, salt length 20 (0x14), trailer 1.
  const std::string sha1 = "300906052B0E03021A0500",
                    defaults = "3031A00B" + sha1 + "A118301606092A864886F70D010108" + sha1 + "A203020114A303020101";
  RSASSAPSSParams parameters;
  const std::pair<DER::Bytes, std::string> cases[] = {
      {AlgorithmIdentifier(of(ObjectIdentifier::e_SHA1)).EncodeDER(), sha1},
      {AlgorithmIdentifier(of(ObjectIdentifier::e_RSA_encryption)).EncodeDER(), "300D06092A864886F70D0101010500"},
      {parameters.EncodeDER(), defaults},
      {AlgorithmIdentifier(of(ObjectIdentifier::e_RSASSA_PSS), parameters.EncodeDER()).EncodeDER(),
       "303E06092A864886F70D01010A" + defaults},
      {DER::Unsigned(128), "02020080"},
      {DER::Value(DER::kOctetString, DER::Bytes(300)), "0482012C" + std::string(600, '0')},
  };
  for (const auto& [der, expected] : cases) EXPECT_EQ(HexText(der), expected);
  // The first number joins two arcs, so one alone cannot be encoded.
  EXPECT_THROW(AlgorithmIdentifier(ObjectIdentifier({1})).EncodeDER(), Common::Exception);
  EXPECT_THROW(of(16), Common::Exception);
}

}  // namespace qox

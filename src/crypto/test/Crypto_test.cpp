#include <botan/auto_rng.h>
#include <botan/ecdsa.h>
#include <botan/x509_ca.h>
#include <botan/x509self.h>
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "crypto/CRLCache.h"
#include "crypto/DigestAlgorithm.h"
#include "crypto/ObjectIdentifierArcs.h"
#include "crypto/TimestampUtils.h"

namespace qox {

TEST(CRLCache, HoldsDifferentListsUpToItsLimit) {
  Botan::AutoSeeded_RNG random;
  const Botan::ECDSA_PrivateKey key(random, Botan::EC_Group("secp256r1"));
  Botan::X509_Cert_Options options("Authority");
  options.CA_key();
  const Botan::X509_Certificate authority = Botan::X509::create_self_signed_cert(options, key, "SHA-256", random);
  const Botan::X509_CA issuer(authority, key, "SHA-256", random);

  CRLCache cache;
  const auto first = std::make_shared<const Botan::X509_CRL>(issuer.new_crl(random));
  cache.PushBackItemIfNotPresent(first);
  EXPECT_EQ(cache.GetSize(), 0u);
  cache.SetMaxSize(2);
  cache.PushBackItemIfNotPresent(first);
  cache.PushBackItemIfNotPresent(std::make_shared<const Botan::X509_CRL>(first->BER_encode()));
  EXPECT_EQ(cache.GetSize(), 1u);
  for (int i = 0; i < 3; ++i)
    cache.PushBackItemIfNotPresent(std::make_shared<const Botan::X509_CRL>(
        issuer.update_crl(*first, std::vector(i, Botan::CRL_Entry(authority)), random)));
  EXPECT_EQ(cache.GetSize(), 2u);
}

TEST(DecodeOidArcs, ReadsContentOctets) {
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
  std::vector<uint8_t> expected = {0x30, 0x2C, 2, 1, 1, 0x30, 0x1F, 0x30, 7, 6, 5, 0x2B, 14, 3, 2, 26, 4, 20};
  expected.insert(expected.end(), digest.begin(), digest.end());
  expected.insert(expected.end(), {2, 3, 0, 0x80, 1, 1, 1, 0xFF});
  EXPECT_EQ(request, expected);
}

}  // namespace qox

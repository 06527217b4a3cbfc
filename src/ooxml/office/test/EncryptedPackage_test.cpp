/*
 * Checks DecryptPackage with packages built in memory and with sample files from a folder that an
 * environment variable names. The built ones go through FromHex and MakePackage, which wrap two
 * streams in a compound file, so they run anywhere. The tests that need samples skip themselves
 * when ReadSample returns nothing. Together they cover right and wrong passwords, data longer than
 * one segment, and damaged input.
 */
#include "ooxml/office/EncryptedPackage.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "base/values/Aes.h"
#include "base/values/DigestContext.h"
#include "io/streams/ReadAllBytes.h"
#include "io/streams/StdFile.h"
#include "legacy/cfb/test/MadeCompoundFile.h"
#include "ooxml/office/OfficeErrors.h"

namespace qox::OOXML {
namespace {

std::vector<unsigned char> ReadSample(const char* name) {
  const char* corpus = std::getenv("LUMOSA_CORPUS");
  if (!corpus) return {};
  Filters::StdFile file(UString(StringRef(std::string(corpus) + "/office/" + name)), Filters::StdFile::e_read_mode);
  return Filters::ReadAll(file);
}

using Bytes = std::vector<unsigned char>;

// Takes two digits for each byte, so "0a00" gives 10 and 0. The number of digits should be even.
Bytes FromHex(StringRef hex) {
  Bytes bytes;
  for (int32_t i = 0; i < static_cast<int32_t>(hex.size()); i += 2) {
    uint32_t byte = 0;
    hex.SubView(i, 2).ParseHexUInt32(&byte);
    bytes.push_back(static_cast<unsigned char>(byte));
  }
  return bytes;
}

Legacy::CompoundFile MakePackage(Bytes info, Bytes package) {
  return Legacy::CompoundFile(
      Legacy::MakeCompoundFile({{u"EncryptionInfo", std::move(info)}, {u"EncryptedPackage", std::move(package)}}));
}

TEST(EncryptedPackage, OpensThoseOfRC4) {
  const Legacy::CompoundFile file = MakePackage(
      FromHex(
          "0300020004000000200000000400000000000000016800000480000080000000010000000000000000000000100000000001020304"
          "05060708090a0b0c0d0e0f91e2ab401c1ea6531423f2924d1e495c140000004dbf0545611780ca2a6178413d8e08cbab3a3254"),
      FromHex("0a00000000000000b2c0f3441818a3121f23"));
  const std::vector<unsigned char> package = DecryptPackage(file, "word");
  EXPECT_EQ(std::string(package.begin(), package.end()), "PK package");
  // The password differs only in its first letter, so this also shows that case counts.
  EXPECT_THROW(DecryptPackage(file, "Word"), Common::Exception);
}

// Each 4,096 bytes have a vector of their own, which their first block can't be read without.
TEST(EncryptedPackage, IsDecryptedToItsEnd) {
  const std::string salt = "AAECAwQFBgcICQoLDA0ODw==", key = "the package key!";
  // Used for the data and for the password key alike, so both have the same salt and algorithms.
  const std::string method =
      " keyBits='128' blockSize='16' cipherAlgorithm='AES' cipherChaining='ChainingModeCBC' "
      "hashAlgorithm='SHA1' saltValue='" +
      salt + "'";
  const std::string description =
      "<encryption xmlns='http://schemas.microsoft.com/office/2006/encryption' "
      "xmlns:p='http://schemas.microsoft.com/office/2006/keyEncryptor/password'><keyData" +
      method +
      "/>"
      "<p:encryptedKey spinCount='1' encryptedVerifierHashInput='w3eureI5Yv96hcJPH2GqLA==' "
      "encryptedVerifierHashValue='sDrLnQNoOKoXz2Qm420CXISyJP5+RcR/dtrCUw4dQC4=' "
      "encryptedKeyValue='yh4LFGOxzI5kG8FnW9WThA=='" +
      method + "/></encryption>";
  // The package starts with its length in eight bytes, lowest first: 10 27 is 0x2710, or 10,000,
  // the size of expected. That is a multiple of 16, so the last block needs no padding.
  Bytes info = FromHex("0400040040000000"), expected(10000), package = FromHex("1027000000000000");
  info.insert(info.end(), description.begin(), description.end());
  for (size_t i = 0; i < expected.size(); ++i) expected[i] = static_cast<unsigned char>(i * i >> 4);

  AesKeySchedule schedule;
  // Reads 16 bytes, which is just the length of key.
  AesExpandKey128(reinterpret_cast<const uint8_t*>(key.data()), &schedule);
  package.insert(package.end(), expected.begin(), expected.end());
  // Starts behind the length, at 8, 4104 and 8200. The last segment has 10,008 - 8,200 = 1,808
  // bytes.
  for (size_t begin = 8; begin < package.size(); begin += 4096) {
    Bytes salted = FromHex("000102030405060708090a0b0c0d0e0f00000000");
    // The number of the segment follows the 16 bytes of the salt, lowest byte first. One byte is
    // enough for 0, 1 and 2.
    salted[16] = static_cast<unsigned char>(begin / 4096);
    uint8_t vector[20];
    DigestContext digest;
    digest.Init(DigestContext::kSHA1);
    digest.Update(salted.data(), salted.size());
    // SHA-1 gives 20 bytes, of which AES takes the first 16 as its vector.
    digest.Final(vector);
    uint8_t* const segment = package.data() + begin;
    AesCbcEncrypt(&schedule, segment, segment, std::min<size_t>(4096, package.size() - begin), vector);
  }
  EXPECT_TRUE(DecryptPackage(MakePackage(info, package), "word") == expected);
}

TEST(EncryptedPackage, OpensWithItsPasswordOnly) {
  const auto bytes = ReadSample("office/bug53475-password-is-solrcell.docx");
  if (bytes.empty()) GTEST_SKIP();
  const Legacy::CompoundFile file(bytes);
  // A decrypted package is a ZIP file, which begins with PK.
  EXPECT_EQ(DecryptPackage(file, "solrcell")[0], 'P');
  try {
    DecryptPackage(file, "Solrcell");
    // Reached only when the wrong password raises no error.
    FAIL();
  } catch (const Common::Exception& error) {
    EXPECT_EQ(error.GetErrorCode(), 2u);
  }
}

TEST(EncryptedPackage, DamagedFilesAreErrors) {
  const auto bytes = ReadSample("office/protected_agile.docx");
  if (bytes.empty()) GTEST_SKIP();
  EXPECT_EQ(DecryptPackage(Legacy::CompoundFile(bytes), "")[0], 'P');
  // Odd steps cut the file, from a sixtieth of its length upwards. Even steps flip one bit in each
  // of eight bytes among the first 2,048, at other places each time.
  for (size_t step = 1; step < 60; ++step) {
    std::vector<unsigned char> damaged = bytes;
    if (step % 2)
      damaged.resize(bytes.size() * step / 60);
    else
      for (size_t i = 0; i < 8; ++i) damaged[(i * 97 + step * 131) % 2048] ^= 1 << i;
    try {
      const Legacy::CompoundFile file(damaged);
      // A result is accepted as well as a Common::Exception. What fails the test is a crash or an
      // exception of another type.
      if (IsEncryptedPackage(file)) DecryptPackage(file, "");
    } catch (const Common::Exception&) {
      continue;
    }
  }
}

}  // namespace
}  // namespace qox::OOXML

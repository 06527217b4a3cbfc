/*
 * Compares the digests, the ciphers and the identifiers with known results and with each other.
 * Long outputs are boiled down to a SHA-256 digest or its beginning, so one short text stands for
 * hundreds of messages or thousands of bytes. Inputs come from formulas or generators with fixed
 * seeds, which makes each run repeat the last. Since Fingerprint itself uses Sha256Context, a
 * fault in SHA-256 shows up in the cipher tests too.
 */
#include <gtest/gtest.h>

#include <random>
#include <string>

#include "base/values/Aes.h"
#include "base/values/AesEngine.h"
#include "base/values/DigestContext.h"
#include "base/values/FourLaneHasher.h"
#include "base/values/Sha2.h"
#include "base/values/TimeOrderedId.h"

namespace qox {
namespace {

using Bytes = std::vector<uint8_t>;

std::string Hex(const uint8_t* bytes, size_t size) {
  std::string text;
  for (size_t i = 0; i < size; ++i) {
    text += "0123456789abcdef"[bytes[i] >> 4];
    text += "0123456789abcdef"[bytes[i] & 15];
  }
  return text;
}

// The first half of the SHA-256 digest, to compare long results by.
std::string Fingerprint(const Bytes& data) {
  Sha256Context context;
  uint8_t digest[32];
  Sha256Init(&context);
  Sha256Update(&context, data.data(), data.size());
  Sha256Final(&context, digest);
  // Eight bytes of the digest make 16 hex digits.
  return Hex(digest, 8);
}

// The SHA-256 digest of the digests of all messages of 0 to 300 bytes, each fed in random pieces.
template <size_t kSize, class Context>
std::string DigestOfDigests(void (*init)(Context*) noexcept, void (*update)(Context*, const uint8_t*, size_t) noexcept,
                            void (*final)(Context*, uint8_t*) noexcept) {
  // The seed fixes the cuts, though the digests must not depend on them.
  std::mt19937 random(7);
  uint8_t message[300];
  for (int i = 0; i < 300; ++i) message[i] = static_cast<uint8_t>(i * 7);
  Context context;
  init(&context);
  Sha256Context all;
  Sha256Init(&all);
  uint8_t digest[kSize];
  for (size_t length = 0; length <= 300; ++length) {
    for (size_t done = 0; done < length;) {
      // A piece has 0 to 199 bytes. With 0 the loop goes round again without progress, which also
      // tests an empty update.
      const size_t piece = std::min<size_t>(length - done, random() % 200);
      update(&context, message + done, piece);
      done += piece;
    }
    final(&context, digest);  // and the context takes the next message
    Sha256Update(&all, digest, kSize);
  }
  // The last digest reuses the buffer and needs 32 bytes of it, so kSize must not be less than 32.
  Sha256Final(&all, digest);
  return Hex(digest, 32);
}

}  // namespace

// The expected texts come from OpenSSL.
TEST(Sha2, DigestsMessagesOfAllLengths) {
  EXPECT_EQ(DigestOfDigests<32>(Sha256Init, Sha256Update, Sha256Final),
            "3b05b530351f50663ba5ac734c246d169eafec6b57c70dc6dc94cad39d04aad8");
  // SHA-384 differs from SHA-512 in its start values and in the length of its result, so both
  // share one update function.
  EXPECT_EQ(DigestOfDigests<48>(Sha384Init, Sha512Update, Sha384Final),
            "dbeba84165cdb61effa35b2b82df9b716d2c8a8d02f8494f721b59f472d8bf04");
  EXPECT_EQ(DigestOfDigests<64>(Sha512Init, Sha512Update, Sha512Final),
            "51f1c9c2cc0ebc52276a2377dea97cbb7fc58f2eb571e7e0d93e849a4e5c4c6e");
}

TEST(DigestContext, DigestsMessagesOfAllLengths) {
  uint8_t message[300];
  for (int i = 0; i < 300; ++i) message[i] = static_cast<uint8_t>(i * 7);
  // These are the same messages as in the Sha2 test, so the SHA-2 rows repeat the first 16 digits
  // expected there. The row for kind 6 expects the SHA-256 digest of empty input: Final must
  // report a size of 0 for it each time.
  const std::pair<uint32_t, const char*> cases[] = {
      {DigestContext::kSHA1, "6fdfa80a98f1cac9"},   {DigestContext::kSHA256, "3b05b530351f5066"},
      {DigestContext::kSHA384, "dbeba84165cdb61e"}, {DigestContext::kSHA512, "51f1c9c2cc0ebc52"},
      {DigestContext::kMD5, "8d58ab13d6336954"},    {6, "e3b0c44298fc1c14"},
  };
  for (const auto& [kind, fingerprint] : cases) {
    DigestContext context;
    context.Init(kind);
    Bytes digests;
    for (size_t length = 0; length <= 300; ++length) {
      uint8_t digest[64];
      // The cut moves with the length: 2 bytes go in as 0 and 2, 300 bytes as 100 and 200.
      context.Update(message, length / 3);
      context.Update(message + length / 3, length - length / 3);
      const size_t size = context.Final(digest);
      digests.insert(digests.end(), digest, digest + size);
    }
    EXPECT_EQ(Fingerprint(digests), fingerprint) << kind;
  }
}

// Where the input is cut matters here, unlike with SHA-2. "abc" in one piece changes three lanes,
// while "ab" and then "c" change two, because each piece starts at the first lane again.
TEST(FourLaneHasher, CutsEachPieceIntoFour) {
  const auto hex = [](const Common::FourLaneHasher& hasher) { return Hex(hasher.Digest().data(), 16); };
  Common::FourLaneHasher once, twice;
  EXPECT_EQ(hex(once), "00000000000000000000000000000000");
  EXPECT_EQ(hex(once.Update("abc")), "b4862361b38dfa0e62e0a08e00000000");
  EXPECT_EQ(hex(twice.Update("ab").Update("").Update("c")), "b2a14571b38dfa0e0000000000000000");
}

TEST(TimeOrderedIds, Ascend) {
  TimeOrderedIds ids(1);
  std::string last = ids.NextId(1);
  // The time 1 fills the eight leading characters with seven times digit 0, written "-", and one
  // digit 1, written "0".
  EXPECT_EQ(last.substr(0, 8), "-------0");
  // The two further 1s and the second 2 take the path that counts the digits up; the other times
  // draw new ones. 64 and 4096 carry into the next characters of the time, 64 giving "------0-".
  for (const uint64_t time : {1, 1, 2, 2, 64, 4096}) {
    const std::string id = ids.NextId(time);
    EXPECT_EQ(id.size(), 20u);
    EXPECT_GT(id, last);
    last = id;
  }
}

TEST(Aes, ModesAgreeWithOpenSsl) {
  const struct {
    int (*expand)(const uint8_t*, AesKeySchedule*) noexcept;
    int (*expand_decrypt)(const uint8_t*, AesKeySchedule*) noexcept;
    const char *cbc_encrypted, *cbc_decrypted, *ecb_decrypted, *cfb_decrypted;
  } cases[] = {
      {AesExpandKey128, AesExpandDecryptKey128, "a782da48b723790b", "b3c4ee9da766eb9f", "a076f9ff1dc83c4c",
       "389af93e4209a572"},
      {AesExpandKey192, AesExpandDecryptKey192, "e69b61ff114ede29", "2cce21077ef5f183", "2dbcf2a439a1bd1a",
       "373c13acf1cd19b1"},
      {AesExpandKey256, AesExpandDecryptKey256, "b861e91e998b0f9d", "1afea3faf601bd44", "ba4df52d53cd4cac",
       "fd80bd7ce56621e5"},
  };
  uint8_t key[32];
  for (int i = 0; i < 32; ++i) key[i] = static_cast<uint8_t>(i);
  Bytes data(3200);
  // The largest product, 3199 * 3199 * 31 = 317241631, still fits an int.
  for (int i = 0; i < 3200; ++i) data[i] = static_cast<uint8_t>((i * i * 31 + i) >> 3);

  for (const auto& c : cases) {
    AesKeySchedule encrypt, decrypt;
    // The shorter key sizes use the first 16 or 24 of these 32 bytes.
    c.expand(key, &encrypt);
    c.expand_decrypt(key, &decrypt);
    // Runs a mode in place and in two uneven calls, which must go on where the first one stopped.
    const auto run = [&](int first, auto mode) {
      // Each run starts from a fresh vector, because a mode changes it to carry the chain into the
      // second call.
      uint8_t iv[16];
      for (int i = 0; i < 16; ++i) iv[i] = static_cast<uint8_t>(100 + i);
      Bytes out = data;
      EXPECT_EQ(mode(out.data(), first, iv), 0);
      EXPECT_EQ(mode(out.data() + first, 3200 - first, iv), 0);
      return Fingerprint(out);
    };
    EXPECT_EQ(run(48, [&](uint8_t* p, size_t n, uint8_t* iv) { return AesCbcEncrypt(&encrypt, p, p, n, iv); }),
              c.cbc_encrypted);
    // Decryption runs on the raw data rather than on the encrypted output, so an error in one
    // direction cannot hide one in the other.
    EXPECT_EQ(run(48, [&](uint8_t* p, size_t n, uint8_t* iv) { return AesCbcDecrypt(&decrypt, p, p, n, iv); }),
              c.cbc_decrypted);
    // ECB blocks do not depend on each other, so there is no vector to pass on.
    EXPECT_EQ(run(48, [&](uint8_t* p, size_t n, uint8_t*) { return AesEcbDecrypt(p, p, n, &decrypt); }),
              c.ecb_decrypted);
    // CFB uses the cipher's forward direction even to decrypt, hence the encrypting schedule. The
    // first call ends 5 bytes into a block, as 37 = 2 * 16 + 5.
    EXPECT_EQ(run(37, [&](uint8_t* p, size_t n, uint8_t* iv) { return AesCfbDecrypt(p, p, n, iv, &encrypt); }),
              c.cfb_decrypted);
  }
}

TEST(Aes, TablesAndInstructionsAgree) {
  const AesEngine* instructions = GetAesInstructions();
  if (!instructions) GTEST_SKIP() << "no AES instructions";
  std::mt19937 random(3);
  for (int key_words : {4, 6, 8}) {
    // Key words have four bytes, giving keys of 16, 24 and 32 bytes. Eleven blocks are no multiple
    // of 2, 4 or 8, so code that takes several blocks at once also has to handle a rest.
    Bytes key(4 * key_words), data(11 * 16), encrypted(data.size()), encrypted2(data.size()), decrypted(data.size());
    for (uint8_t& b : key) b = static_cast<uint8_t>(random());
    for (uint8_t& b : data) b = static_cast<uint8_t>(random());
    AesKeySchedule encrypt, decrypt;
    ExpandAesKey(key.data(), key_words, encrypt);
    ExpandAesDecryptKey(key.data(), key_words, decrypt);
    kAesTables.encrypt(data.data(), encrypted.data(), 11, encrypt);
    instructions->encrypt(data.data(), encrypted2.data(), 11, encrypt);
    EXPECT_EQ(encrypted, encrypted2);
    kAesTables.decrypt(encrypted.data(), decrypted.data(), 11, decrypt);
    EXPECT_EQ(decrypted, data);
    instructions->decrypt(encrypted.data(), decrypted.data(), 11, decrypt);
    EXPECT_EQ(decrypted, data);
  }
}

TEST(Aes, RefusesWhatItCannotDecrypt) {
  const AesKeySchedule unset{};
  uint8_t data[17] = {};
  // The schedule was never expanded, and 1 reports the refusal. The last two calls also pass
  // lengths that are not whole blocks of 16 bytes.
  EXPECT_EQ(AesEncryptBlock(data, data, &unset), 1);
  EXPECT_EQ(AesDecryptBlock(data, data, &unset), 1);
  EXPECT_EQ(AesEcbDecrypt(data, data, 17, &unset), 1);
  EXPECT_EQ(AesCbcDecrypt(&unset, data, data, 15, data), 1);
}

}  // namespace qox

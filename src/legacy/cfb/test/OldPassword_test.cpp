/*
 * Checks that OldPassword accepts the right password, decrypts with it, and throws for a wrong
 * password or a header that is cut short. Each case pairs a header in hex with the encrypted form
 * of one known text, so a single loop runs the same checks over all kinds of keys.
 */
#include "legacy/cfb/OldPassword.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"

namespace qox::Legacy {
namespace {

// The byte is appended in the loop's step, after the body has parsed two digits into it: "0102"
// gives 1 and 2.
std::vector<unsigned char> FromHex(StringRef hex) {
  std::vector<unsigned char> bytes;
  for (uint32_t byte = 0; !hex.empty(); bytes.push_back(static_cast<unsigned char>(byte)))
    hex.TakeFront(2).ParseHexUInt32(&byte);
  return bytes;
}

// Descriptions made by another program, with the password "word", and "plain text" as it stands in block 1
TEST(OldPassword, OpensAllKindsOfKeys) {
  const std::string salt = "000102030405060708090a0b0c0d0e0f";
  // The first digit of key_bits completes the field before it, and the other two are the low byte
  // of the key's size: "080" stands for 128 bits, "038" for 56.
  const auto describe = [&](StringRef key_bits, StringRef verifier, StringRef digest) {
    return "0200020004000000240000000400000000000000016800000480000" + key_bits.ToStdString() +
           "000000010000000000000000000000500000001000000" + "0" + salt + verifier.ToStdString() + "14000000" +
           digest.ToStdString();
  };
  const std::pair<std::string, StringRef> cases[] = {
      {"01000100" + salt + "133796d8aaa08017e36ebf7891efa72535be0ee5904b0c290981b6a3a1fb461a", "e127ed507b26bd2a7472"},
      {describe("080", "584e0bf9d1faa33e74e9708940917457", "6aeee955f752ce414ce48434c30d52baba17f248"),
       "ec635e146b4991e6f359"},
      {describe("000", "eea3a1a17ea02d8e6bafaa01c9ca59d9", "e61f8095b8d92df7a8f11656fb4f8b965524ffc3"),
       "cb24218cfd113c4e4aac"},
      {describe("038", "6644d5f751d302c4a8cb2fb84995fdf5", "f67f1dae67265b74a92f92806cac7f6085a0fc48"),
       "8449267a78b967fdf382"},
  };
  for (const auto& [description, stored] : cases) {
    const std::vector<unsigned char> header = FromHex(description);
    std::vector<unsigned char> text = FromHex(stored);
    // Decrypt works in place, and the block number must be the one the text was encrypted for.
    OldPassword(header, "word").Decrypt(text, 1);
    EXPECT_EQ(AsText(text), "plain text") << description;
    try {
      // Differs from the right password in one capital, and the constructor alone has to refuse
      // it.
      OldPassword(header, "Word");
      ADD_FAILURE() << description;
    } catch (const Common::Exception& error) {
      EXPECT_EQ(error.GetErrorCode(), 2u);
    }
    // The password is right here, so the missing bytes are what must cause the error, from an
    // empty header to one that lacks its last byte.
    for (size_t size = 0; size < header.size(); ++size)
      EXPECT_THROW(OldPassword(Bytes(header).first(size), "word"), Common::Exception) << size;
  }
}

}  // namespace
}  // namespace qox::Legacy

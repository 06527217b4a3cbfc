// The encryption of Word, PowerPoint and Excel files of 1997 to 2003: RC4, with a key of its own for each block of a
// stream, which is made from the password and the block's number.
//
//   version       two 16-bit numbers. 1, 1: the keys have 128 bits and come from MD5; else from SHA-1, and here follow
//                 32 bits of flags, the size of the header, and the header: 16 the size of the keys in bits (0: 40)
//   salt          16 bytes; in newer files behind its size
//   verifier      16 bytes, encrypted with the key of block 0
//   its digest    encrypted, too: 16 bytes, in newer files 20 behind their size
#pragma once

#include <vector>

#include "legacy/cfb/ByteReader.h"

namespace qox::Legacy {

// Callers know the code 2 of this error and its words.
[[noreturn]] void RaiseWrongPassword();

// Office's own, for files that nobody gave a password
constexpr const char* kUsualPassword = "VelvetSweatshop";

class OldPassword {
public:
  // The description begins with the version. Raises an error when neither the password, in UTF-8, nor the usual one
  // opens the file.
  OldPassword(Bytes description, StringRef password);

  // From the beginning of a block; what is longer than it goes on with the same key.
  void Decrypt(std::span<unsigned char> bytes, uint32_t block) const;
  std::vector<unsigned char> DecryptStream(Bytes stream, size_t block_size) const;

private:
  struct Check {
    Bytes salt, verifier, digest;
  };

  std::vector<unsigned char> DeriveKey(uint32_t block) const;
  bool Opens(StringRef password, const Check& check);

  bool m_is_newer;
  size_t m_key_size = 16;
  std::vector<unsigned char> m_seed;  // what all keys begin with: salt and password
};

}  // namespace qox::Legacy

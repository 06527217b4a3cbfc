/*
 * Checks a password against the description of an encrypted file and then decrypts the file's
 * streams with RC4. The constructor reads the salt and the encrypted verifier, and Opens turns a
 * password into the seed and tests it. Later calls derive a key for each block from the seed that
 * passed, so an object that was constructed is ready to decrypt.
 */
#include "legacy/cfb/OldPassword.h"

#include "base/core/Exception.h"
#include "base/text/Unicode.h"
#include "base/values/Md5.h"
#include "base/values/Rc4.h"
#include "base/values/Sha1.h"

namespace qox::Legacy {

namespace {

using Data = std::vector<unsigned char>;

constexpr uint32_t kWrongPassword = 2;          // callers know this error code
constexpr size_t kFixedHeader = 24;             // behind it the name of a provider
constexpr size_t kShortKey = 5, kLongKey = 16;  // 40 bits, filled up with zeros, and 128

Data Md5Of(const Data& data) {
  Data digest(16);
  MD5(data.data(), data.size(), digest.data());
  return digest;
}

Data Sha1Of(const Data& data) {
  Data digest(20);
  SHA1Context context;
  SHA1Update(&context, data.data(), data.size());
  SHA1Final(digest.data(), &context);
  return digest;
}

void Append(Data& data, Bytes more) { data.insert(data.end(), more.begin(), more.end()); }

// Lowest byte first, on whatever machine: 258 becomes 02 01 00 00.
void AppendNumber(Data& data, uint32_t number) {
  for (int shift = 0; shift < 32; shift += 8) data.push_back(static_cast<unsigned char>(number >> shift));
}

Data GetUnits(StringRef password) {
  Data bytes;
  for (const char16_t unit : Uni::ToUTF16Native(password)) {
    bytes.push_back(static_cast<unsigned char>(unit));
    bytes.push_back(static_cast<unsigned char>(unit >> 8));
  }
  return bytes;
}

// Leaves the reader behind the header, at the size of the salt. The size is checked first, so that
// the field at 16 lies within the header. A stated 0 means 40 bits, which gives 5 bytes.
size_t ReadKeySize(ByteReader& header) {
  header.Skip(4);
  const uint32_t size = header.Read<uint32_t>();
  QOX_REQUIRE(size >= kFixedHeader && size <= header.GetLeft(),
              "The file is encrypted with incorrect encryption info.");
  const uint32_t stated = header.Peek<uint32_t>(16), bits = stated == 0 ? 8 * kShortKey : stated;
  QOX_REQUIRE(bits >= 8 * kShortKey && bits <= 8 * kLongKey, "The file is encrypted with incorrect encryption info.");
  header.Skip(size);
  return bits / 8;
}

}  // namespace

void RaiseWrongPassword() {
  throw Common::Exception("", 0, "", "Encrypted Document",
                          "The document is encrypted. The correct password has to be provided to open the document.",
                          kWrongPassword);
}

OldPassword::OldPassword(Bytes description, StringRef password) {
  ByteReader header(description);
  m_is_newer = header.Read<uint32_t>() != 0x00010001;
  // Has to come before Opens, which already derives a key of this size.
  if (m_is_newer) m_key_size = ReadKeySize(header);
  Check check;
  if (m_is_newer) header.Skip(4);
  check.salt = header.ReadBytes(16);
  check.verifier = header.ReadBytes(16);
  if (m_is_newer) header.Skip(4);
  check.digest = header.ReadBytes(m_is_newer ? 20 : 16);
  // The order matters: each try overwrites the seed, and the second is left out once the first has
  // succeeded. An empty password goes straight to the usual one.
  const bool opens = (!password.empty() && Opens(password, check)) || Opens(kUsualPassword, check);
  if (!opens) RaiseWrongPassword();
}

bool OldPassword::Opens(StringRef password, const Check& check) {
  const Data units = GetUnits(password);
  Data salted;
  if (m_is_newer) {
    Append(salted, check.salt);
    Append(salted, units);
    m_seed = Sha1Of(salted);
  } else {
    const Data digest = Md5Of(units);
    // 16 rounds of 5 bytes of digest and 16 of salt make 336 bytes, whose MD5 is cut to 5 bytes
    // again.
    for (int i = 0; i < 16; ++i) {
      Append(salted, Bytes(digest).first(kShortKey));
      Append(salted, check.salt);
    }
    m_seed = Md5Of(salted);
    m_seed.resize(kShortKey);
  }
  // Verifier and digest are decrypted in one run, because the cipher goes on from one to the
  // other. Two calls would start the key stream again for the digest, and no password would fit.
  Data plain(check.verifier.begin(), check.verifier.end());
  Append(plain, check.digest);
  Decrypt(plain, 0);
  const auto middle = plain.begin() + static_cast<ptrdiff_t>(check.verifier.size());
  const Data verifier(plain.begin(), middle), digest = m_is_newer ? Sha1Of(verifier) : Md5Of(verifier);
  return std::equal(digest.begin(), digest.end(), middle, plain.end());
}

Data OldPassword::DeriveKey(uint32_t block) const {
  Data key = m_seed;
  AppendNumber(key, block);
  key = m_is_newer ? Sha1Of(key) : Md5Of(key);
  // SHA-1 gives 20 bytes, of which 16 are kept for 128 bits. A key of 5 bytes is cut first and
  // then filled up with zeros to 16, and the cipher gets all 16.
  key.resize(m_key_size);
  if (m_key_size == kShortKey) key.resize(kLongKey);
  return key;
}

void OldPassword::Decrypt(std::span<unsigned char> bytes, uint32_t block) const {
  const Data key = DeriveKey(block);
  RC4Context cipher;
  RC4Init(&cipher, key.data(), key.size());
  RC4Crypt(&cipher, bytes.data(), bytes.data(), bytes.size());
}

Data OldPassword::DecryptStream(Bytes stream, size_t block_size) const {
  Data plain(stream.begin(), stream.end());
  // With blocks of 512, a stream of 1300 bytes is decrypted as 512, 512 and 276 with the keys 0, 1
  // and 2. The block size must be above zero, or the loop wouldn't advance.
  for (size_t begin = 0, block = 0; begin < plain.size(); begin += block_size, ++block)
    Decrypt(std::span(plain).subspan(begin, std::min(block_size, plain.size() - begin)), static_cast<uint32_t>(block));
  return plain;
}

}  // namespace qox::Legacy

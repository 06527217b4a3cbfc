// Two kinds of encryption [MS-OFFCRYPTO]: "standard", a binary description with a fixed number of rounds, and "agile",
// an XML description.
//
//   password key   H0 = hash(salt, password); Hi = hash(i, Hi-1) so many times; key = hash(Hn, purpose)
//   agile          this key opens a random key, which the package is encrypted with, 4,096 bytes at a time
//   standard       the package is encrypted with a key that is made of this one, by AES or RC4
#include "ooxml/office/EncryptedPackage.h"

#include <algorithm>
#include <array>
#include <optional>

#include "base/core/StringStream.h"
#include "base/text/UString.h"
#include "base/values/Aes.h"
#include "base/values/DigestContext.h"
#include "base/values/Rc4.h"
#include "io/packages/XMLParser.h"
#include "io/streams/ExtBufInputFilter.h"
#include "legacy/cfb/OldPassword.h"
#include "ooxml/office/OfficeErrors.h"

namespace qox::OOXML {

namespace {

using Bytes = std::vector<unsigned char>;
using Purpose = std::array<unsigned char, 8>;

// Opens an Office document that is stored encrypted inside a compound file and returns the package
// in it. DecryptPackage reads the description stream, lets ReadDescription choose a Decryptor by
// version, tries passwords on it and then decrypts the package segment by segment. Open has to
// succeed before DecryptSegment is called, because it derives the key that this uses. Both kinds
// share Hash, HashPassword and Decrypt, steered by a Method. Descriptions that don't fit are
// refused while they are read, so later steps rely on their sizes.
constexpr uint32_t kMostRounds = 10'000'000;
// An AES block, and the piece of the package that is decrypted at once. The second is a multiple
// of the first, so no block is split between pieces.
constexpr size_t kBlock = 16, kSegment = 4096;

// Each of these is hashed after the password's hash, so one password gives three different keys.
// They have to match the bytes used for encryption exactly.
constexpr Purpose kVerifierInput{0xFE, 0xA7, 0xD2, 0x76, 0x3B, 0x4B, 0x9E, 0x79};
constexpr Purpose kVerifierHash{0xD7, 0xAA, 0x0F, 0x6D, 0x30, 0x61, 0x34, 0x4E};
constexpr Purpose kPackageKey{0x14, 0x6E, 0x0B, 0xE7, 0xAB, 0xAC, 0xD0, 0xD6};

// Lowest byte first, whatever the machine's order: 1 is 01 00 00 00. Round and segment numbers are
// hashed in this form.
std::array<unsigned char, 4> Number(uint32_t value) {
  return {static_cast<unsigned char>(value), static_cast<unsigned char>(value >> 8),
          static_cast<unsigned char>(value >> 16), static_cast<unsigned char>(value >> 24)};
}

uint32_t ReadNumber(const Bytes& bytes, size_t offset) {
  if (offset + 4 > bytes.size()) QOX_FAIL_BAD_DOCUMENT("The file is encrypted with incorrect encryption info.");
  // The last byte is cast before the shift, since 128 or more would run into the sign bit of an
  // int.
  return bytes[offset] | bytes[offset + 1] << 8 | bytes[offset + 2] << 16 |
         static_cast<uint32_t>(bytes[offset + 3]) << 24;
}

template <class First, class Second>
Bytes Hash(uint32_t kind, const First& first, const Second& second) {
  DigestContext context;
  context.Init(kind);
  context.Update(first.data(), first.size());
  context.Update(second.data(), second.size());
  // Room for SHA-512, the longest digest in use here; Final tells how much of it was filled. An
  // empty second part makes this a plain hash of the first.
  Bytes digest(64);
  digest.resize(context.Final(digest.data()));
  return digest;
}

// Keys and vectors come from digests of other lengths. A SHA-1 digest of 20 bytes loses 4 for a
// key of 16 and gains 12 filling bytes for one of 32.
Bytes Fit(Bytes bytes, size_t size) {
  bytes.resize(size, 0x36);
  return bytes;
}

// Cipher and hash, as the description names them for one of its uses
struct Method {
  bool is_rc4 = false;  // else AES
  uint32_t hash = DigestContext::kSHA1;
  size_t key_size = 16;  // bytes
  bool feeds_back = false;
  Bytes salt;
};

// Without a vector each block stands for itself.
Bytes Decrypt(const Method& method, const Bytes& key, const std::optional<Bytes>& vector, Bytes data) {
  if (method.is_rc4) {
    RC4Context context;
    RC4Init(&context, key.data(), method.key_size);
    RC4Crypt(&context, data.data(), data.data(), data.size());
    return data;
  }
  const bool forward = vector && method.feeds_back;  // this mode decrypts with the keys of encryption
  AesKeySchedule schedule{};
  const auto expand = method.key_size == 32   ? (forward ? AesExpandKey256 : AesExpandDecryptKey256)
                      : method.key_size == 24 ? (forward ? AesExpandKey192 : AesExpandDecryptKey192)
                                              : (forward ? AesExpandKey128 : AesExpandDecryptKey128);
  expand(Fit(key, method.key_size).data(), &schedule);
  // ECB and CBC need whole blocks, so of 20 bytes 16 remain; CFB takes any length.
  if (!forward) data.resize(data.size() / kBlock * kBlock);
  if (!vector) {
    AesEcbDecrypt(data.data(), data.data(), data.size(), &schedule);
    return data;
  }
  // Also shortens a digest that serves as a vector, such as 64 bytes of SHA-512, to one block.
  Bytes state = Fit(*vector, kBlock);
  if (forward)
    AesCfbDecrypt(data.data(), data.data(), data.size(), state.data(), &schedule);
  else
    AesCbcDecrypt(&schedule, data.data(), data.data(), data.size(), state.data());
  return data;
}

// The long way from a password to its key is gone once, whatever the key is for.
Bytes HashPassword(const Method& method, uint32_t rounds, StringRef password) {
  const UString text(password);
  Bytes units;
  for (const char16_t unit : text.View()) units.push_back(unit & 0xFF), units.push_back(unit >> 8);
  Bytes hash = Hash(method.hash, method.salt, units);
  for (uint32_t i = 0; i < rounds; ++i) hash = Hash(method.hash, Number(i), hash);
  return hash;
}

// Open may be called again after false, with another password.
class Decryptor {
public:
  virtual ~Decryptor() = default;
  virtual bool Open(StringRef password) = 0;  // false: it isn't this one
  virtual Bytes DecryptSegment(uint32_t number, Bytes data) const = 0;
};

class StandardDecryptor final : public Decryptor {
public:
  // Reads fixed offsets: flags at 4, the header's size at 8 and the header from 12 on. The
  // verifier follows it, so a header of 140 bytes puts it at 152, the salt at 156, the encrypted
  // verifier at 172 and its hash at 192.
  explicit StandardDecryptor(const Bytes& info) {
    constexpr uint32_t kCryptoAPI = 4, kExternal = 16, kAES = 32;
    const uint32_t flags = ReadNumber(info, 4), header = ReadNumber(info, 8);
    if (!(flags & kCryptoAPI) || flags & kExternal)
      QOX_FAIL_BAD_DOCUMENT("The file is encrypted with an unsupported encryption algorithm.");
    m_method.is_rc4 = !(flags & kAES);
    m_method.key_size = ReadNumber(info, 12 + 16) / 8;
    // A key size of 0 stands for the default of the cipher.
    if (!m_method.key_size) m_method.key_size = m_method.is_rc4 ? 5 : 16;
    const bool fits = m_method.is_rc4 ? m_method.key_size <= 16
                                      : m_method.key_size == 16 || m_method.key_size == 24 || m_method.key_size == 32;
    // In size_t, so that a huge header size can't wrap around. The hash has 20 bytes, which AES
    // fills up to two blocks, or 32.
    const size_t verifier = size_t{12} + header, hash_size = m_method.is_rc4 ? 20 : 32;
    // This has to come before take, which checks nothing itself.
    if (!fits || verifier + 4 + 16 + 16 + 4 + hash_size > info.size())
      QOX_FAIL_BAD_DOCUMENT("The file is encrypted with incorrect encryption info.");
    const auto take = [&info](size_t begin, size_t size) {
      return Bytes(info.begin() + begin, info.begin() + begin + size);
    };
    m_method.salt = take(verifier + 4, 16);
    m_verifier = take(verifier + 20, 16);
    m_verifier_hash = take(verifier + 40, hash_size);
  }

  bool Open(StringRef password) override {
    constexpr uint32_t kRounds = 50000;
    const Bytes hash = Hash(m_method.hash, HashPassword(m_method, kRounds, password), Number(0));
    // The two digests of 20 bytes make 40, of which Decrypt uses as many as the key has: for 32
    // bytes that is the first digest and 12 bytes of the second.
    m_key = MakePad(hash, 0x36);
    const Bytes rest = MakePad(hash, 0x5C);
    m_key.insert(m_key.end(), rest.begin(), rest.end());
    const Bytes verifier = Decrypt(m_method, m_key, {}, m_verifier);
    const Bytes expected = Hash(m_method.hash, verifier, Bytes());
    const Bytes stored = Decrypt(m_method, m_key, {}, m_verifier_hash);
    // Compares as many bytes as the digest has; the filling after it in the AES case is left out.
    return std::equal(expected.begin(), expected.end(), stored.begin());
  }

  // The number isn't needed: with AES each block is decrypted by itself, so it doesn't matter
  // where a segment starts.
  Bytes DecryptSegment(uint32_t, Bytes data) const override { return Decrypt(m_method, m_key, {}, std::move(data)); }

private:
  // XORs the hash into 64 filling bytes and hashes the result. The two fillings give the two
  // halves of the key material.
  Bytes MakePad(const Bytes& hash, unsigned char filling) const {
    Bytes pad(64, filling);
    for (size_t i = 0; i < hash.size(); ++i) pad[i] ^= hash[i];
    return Hash(m_method.hash, pad, Bytes());
  }

  Method m_method;
  Bytes m_verifier, m_verifier_hash, m_key;
};

class AgileDecryptor final : public Decryptor {
public:
  explicit AgileDecryptor(const Bytes& info) {
    // The XML starts after 8 bytes. ReadDescription makes sure that there are more, or this size
    // would wrap around.
    Filters::ExtBufInputFilter source(info.data() + 8, info.size() - 8);
    Filters::FilterReader reader(source);
    // Writes into the fields of this object while it parses.
    Description xml(reader, *this);
    xml.ParseAll();
    // Catches a description that lacks either element. A round count of 0 is refused as well, as
    // it can't be told from a missing one.
    if (!m_rounds || m_data.salt.empty() || m_package_key.empty() || m_verifier.empty() || m_verifier_hash.empty())
      QOX_FAIL_BAD_DOCUMENT("The file is encrypted with incorrect encryption info.");
  }

  bool Open(StringRef password) override {
    // Done once for the three keys below, because it is by far the slowest step.
    const Bytes hash = HashPassword(m_password, m_rounds, password);
    const auto decrypt = [&](const Purpose& purpose, const Bytes& data) {
      return Decrypt(m_password, Hash(m_password.hash, hash, purpose), m_password.salt, data);
    };
    const Bytes expected = Hash(m_password.hash, decrypt(kVerifierInput, m_verifier), Bytes());
    const Bytes stored = decrypt(kVerifierHash, m_verifier_hash);
    // The stored hash comes from the file and may be too short, so its size is compared before its
    // bytes.
    if (stored.size() < expected.size() || !std::equal(expected.begin(), expected.end(), stored.begin())) return false;
    // Set only for the right password. It may come with filling up to a whole block, which Decrypt
    // cuts off.
    m_key = decrypt(kPackageKey, m_package_key);
    return true;
  }

  Bytes DecryptSegment(uint32_t number, Bytes data) const override {
    // The vector depends on the segment's number, so segments can be decrypted in any order, but a
    // wrong number spoils the start of one.
    return Decrypt(m_data, m_key, Hash(m_data.hash, m_data.salt, Number(number)), std::move(data));
  }

private:
  class Description final : public XML::XMLParser {
  public:
    Description(Filters::FilterReader& source, AgileDecryptor& into) : XMLParser(source, false), m_into(into) {}

  private:
    void OnStartElement(const char* element, const char** attributes) override {
      const StringRef name = element;
      // Names and values alternate up to a null pointer. A missing attribute gives an empty text,
      // which the cipher and hash checks then refuse.
      const auto get = [attributes](StringRef wanted) {
        for (const char** a = attributes; *a; a += 2)
          if (wanted == a[0]) return StringRef(a[1]);
        return StringRef();
      };
      if (name.EndsWith("@keyData")) m_into.m_data = ReadMethod(get);
      // A round count that is already set means that a password key was read, so the first one
      // counts.
      if (!name.EndsWith("/password@encryptedKey") || m_into.m_rounds) return;  // others are for certificates
      m_into.m_password = ReadMethod(get);
      // The count comes from the file and each round costs a hash, so without the limit a document
      // could keep the program busy for very long.
      if (!get("spinCount").ParseUInt32(&m_into.m_rounds) || m_into.m_rounds > kMostRounds)
        QOX_FAIL_BAD_DOCUMENT("The file is encrypted with incorrect encryption info.");
      m_into.m_verifier = Decode(get("encryptedVerifierHashInput"));
      m_into.m_verifier_hash = Decode(get("encryptedVerifierHashValue"));
      m_into.m_package_key = Decode(get("encryptedKeyValue"));
    }

    static Bytes Decode(StringRef text) {
      FlexStringStream<256> out;
      const StringRef bytes = text.Base64DecodedMultiline(out);
      // Copied out, because the decoded text may lie in the local stream.
      return Bytes(bytes.Bytes(), bytes.Bytes() + bytes.size());
    }

    // Used for both elements, so the password's key and the package may differ in hash, key size
    // and salt.
    template <class Get>
    static Method ReadMethod(const Get& get) {
      constexpr std::pair<StringRef, uint32_t> kHashes[] = {
          {"SHA1", DigestContext::kSHA1},     {"SHA-1", DigestContext::kSHA1},    {"SHA256", DigestContext::kSHA256},
          {"SHA384", DigestContext::kSHA384}, {"SHA512", DigestContext::kSHA512}, {"MD5", DigestContext::kMD5}};
      Method method;
      if (!get("cipherAlgorithm").EqualsIgnoreCase("AES"))
        QOX_FAIL_BAD_DOCUMENT("The file is encrypted with an unsupported encryption algorithm.");
      const auto* hash = std::ranges::find_if(
          kHashes, [&](const auto& row) { return get("hashAlgorithm").EqualsIgnoreCase(row.first); });
      if (hash == std::end(kHashes)) QOX_FAIL_BAD_DOCUMENT("The file is encrypted with an unsupported hash algorithm.");
      method.hash = hash->second;
      uint32_t bits = 0, block = 0;
      // Decrypt works with blocks of 16 bytes alone, so another size can't be accepted.
      const bool fits = get("keyBits").ParseUInt32(&bits) && get("blockSize").ParseUInt32(&block) && block == kBlock &&
                        (bits == 128 || bits == 192 || bits == 256);
      if (!fits) QOX_FAIL_BAD_DOCUMENT("The file is encrypted with incorrect encryption info.");
      method.key_size = bits / 8;
      // Any other mode is taken for CBC.
      method.feeds_back = get("cipherChaining").EqualsIgnoreCase("ChainingModeCFB");
      method.salt = Decode(get("saltValue"));
      return method;
    }

    AgileDecryptor& m_into;
  };

  // m_password opens the verifier and the package key, m_data the package itself.
  Method m_password, m_data;
  uint32_t m_rounds = 0;
  Bytes m_verifier, m_verifier_hash, m_package_key, m_key;
};

std::unique_ptr<Decryptor> ReadDescription(const Bytes& info) {
  // The major version is in the low half: 0x00020004 is 4.2 and standard, 0x00040004 is 4.4 and
  // agile.
  const uint32_t version = ReadNumber(info, 0), major = version & 0xFFFF, minor = version >> 16;
  if (major >= 2 && major <= 4 && minor == 2) return std::make_unique<StandardDecryptor>(info);
  if (major == 4 && minor == 4 && info.size() > 8) return std::make_unique<AgileDecryptor>(info);
  QOX_FAIL_BAD_DOCUMENT("The file is encrypted with an unsupported version of encryption.");
}

Bytes ReadStream(const Legacy::CompoundFile& file, StringRef name) {
  const ByteSpan stream = file.Read(name);
  return Bytes(stream.bytes.begin(), stream.bytes.end());
}

}  // namespace

// Either stream alone isn't enough, since DecryptPackage reads both.
bool IsEncryptedPackage(const Legacy::CompoundFile& file) {
  return file.Find("EncryptionInfo") && file.Find("EncryptedPackage");
}

Bytes DecryptPackage(const Legacy::CompoundFile& file, StringRef password) {
  // An empty password goes straight to the usual one, which is also tried after a wrong one; a
  // document with the usual password thus opens whatever the caller gave.
  const std::unique_ptr<Decryptor> decryptor = ReadDescription(ReadStream(file, "EncryptionInfo"));
  // Each try takes long, and the caller's password is more likely the right one.
  if ((password.empty() || !decryptor->Open(password)) && !decryptor->Open(Legacy::kUsualPassword))
    Legacy::RaiseWrongPassword();
  const Bytes stored = ReadStream(file, "EncryptedPackage");
  // The real size in 64 bits, stored before the encrypted data. The package is cut to it at the
  // end to drop filling, and a size larger than the data changes nothing.
  const uint64_t size = ReadNumber(stored, 0) | uint64_t{ReadNumber(stored, 4)} << 32;
  Bytes package;
  for (size_t begin = 8; begin < stored.size(); begin += kSegment) {
    const size_t end = std::min(begin + kSegment, stored.size());
    // Starting at 8 doesn't disturb the numbers: 8 / 4096 is 0 and 4104 / 4096 is 1.
    const Bytes part = decryptor->DecryptSegment(static_cast<uint32_t>(begin / kSegment),
                                                 Bytes(stored.begin() + begin, stored.begin() + end));
    package.insert(package.end(), part.begin(), part.end());
  }
  package.resize(std::min<uint64_t>(size, package.size()));
  return package;
}

}  // namespace qox::OOXML

#include "sdf/security/PasswordEntries.h"

#include <algorithm>
#include <cstring>
#include <numeric>
#include <vector>

#include "base/values/Aes.h"
#include "base/values/Md5.h"
#include "base/values/Rc4.h"
#include "base/values/Sha2.h"
#include "os/Random.h"

namespace qox::SDF {
namespace {

constexpr std::array<uint8_t, 32> kPadding = {0x28, 0xBF, 0x4E, 0x5E, 0x4E, 0x75, 0x8A, 0x41, 0x64, 0x00, 0x4E,
                                              0x56, 0xFF, 0xFA, 0x01, 0x08, 0x2E, 0x2E, 0x00, 0xB6, 0xD0, 0x68,
                                              0x3E, 0x80, 0x2F, 0x0C, 0xA9, 0xFE, 0x64, 0x53, 0x69, 0x7A};

std::array<uint8_t, 32> Pad(StringRef password) {
  std::array<uint8_t, 32> padded;
  const size_t size = std::min<size_t>(password.size(), padded.size());
  std::copy_n(password.Bytes(), size, padded.begin());
  std::copy_n(kPadding.begin(), padded.size() - size, padded.begin() + size);
  return padded;
}

std::string Unpad(const std::array<uint8_t, 32>& padded) {
  size_t size = 0;
  while (!std::equal(padded.begin() + size, padded.end(), kPadding.begin())) ++size;
  return {padded.begin(), padded.begin() + size};
}

// One pass of RC4, or in the newer revisions twenty, each with another key.
void Crypt(uint32_t revision, const uint8_t* key, size_t key_size, uint8_t* data, size_t size) {
  for (int pass = 0; pass < (revision >= 3 ? 20 : 1); ++pass) {
    uint8_t pass_key[16];
    for (size_t i = 0; i < key_size; ++i) pass_key[i] = key[i] ^ pass;
    RC4Context cipher;
    RC4Init(&cipher, pass_key, key_size);
    RC4Crypt(&cipher, data, data, size);
  }
}

// The hash of revision 6 grows slowly out of the plain one: whoever guesses passwords has to do the same.
void HardenHash(StringRef password, StringRef extra, std::array<uint8_t, 32>& hash) {
  uint8_t k[64];
  size_t k_size = hash.size();
  std::copy(hash.begin(), hash.end(), k);
  std::vector<uint8_t> data;
  for (int round = 1;; ++round) {
    const size_t part = password.size() + k_size + extra.size();
    data.resize(64 * part);
    uint8_t* end = std::copy_n(password.Bytes(), password.size(), data.data());
    end = std::copy_n(k, k_size, end);
    std::copy_n(extra.Bytes(), extra.size(), end);
    for (size_t done = part; done < data.size(); done *= 2) std::memcpy(data.data() + done, data.data(), done);

    AesKeySchedule schedule;
    AesExpandKey128(k, &schedule);
    AesCbcEncrypt(&schedule, data.data(), data.data(), data.size(), k + 16);
    const int choice = std::accumulate(data.begin(), data.begin() + 16, 0) % 3;
    if (choice == 0) {
      Sha256Context sha;
      Sha256Init(&sha);
      Sha256Update(&sha, data.data(), data.size());
      Sha256Final(&sha, k);
    } else {
      Sha512Context sha;
      (choice == 1 ? Sha384Init : Sha512Init)(&sha);
      Sha512Update(&sha, data.data(), data.size());
      (choice == 1 ? Sha384Final : Sha512Final)(&sha, k);
    }
    k_size = 32 + 16 * choice;
    if (round >= 64 && data.back() <= round - 32) break;
  }
  std::copy_n(k, hash.size(), hash.begin());
}

StringRef CutLong(StringRef password) { return password.SubView(0, 127); }

StringRef AsText(const std::array<uint8_t, 48>& bytes) { return StringRef(bytes.data(), bytes.size()); }

}  // namespace

// Revisions 2 to 4

PasswordEntries::FileKey PasswordEntries::ComputeKey(const Padded& password) const {
  const uint8_t p[] = {static_cast<uint8_t>(permissions), static_cast<uint8_t>(permissions >> 8),
                       static_cast<uint8_t>(permissions >> 16), static_cast<uint8_t>(permissions >> 24)};
  FileKey key{};
  MD5Context md5;
  MD5Update(&md5, password.data(), password.size());
  MD5Update(&md5, owner.data(), 32);
  MD5Update(&md5, p, sizeof p);
  MD5Update(&md5, reinterpret_cast<const uint8_t*>(file_id.data()), file_id.size());
  if (revision >= 4 && !encrypts_metadata) MD5Update(&md5, reinterpret_cast<const uint8_t*>("\xFF\xFF\xFF\xFF"), 4);
  MD5Final(key.data(), &md5);
  for (int i = 0; revision >= 3 && i < 50; ++i) MD5(key.data(), key_length, key.data());
  std::fill(key.begin() + key_length, key.end(), 0);
  return key;
}

PasswordEntries::Padded PasswordEntries::ComputeUser(const FileKey& key) const {
  Padded result = kPadding;
  if (revision >= 3) {  // 16 bytes; the rest is free
    MD5Context md5;
    MD5Update(&md5, kPadding.data(), kPadding.size());
    MD5Update(&md5, reinterpret_cast<const uint8_t*>(file_id.data()), file_id.size());
    MD5Final(result.data(), &md5);
  }
  Crypt(revision, key.data(), key_length, result.data(), revision >= 3 ? 16 : 32);
  return result;
}

// Encrypts the padded user password, or decrypts it.
PasswordEntries::Padded PasswordEntries::CryptUserPassword(StringRef owner_password, Padded user_password) const {
  const Padded padded = Pad(owner_password);
  uint8_t key[16];
  MD5(padded.data(), padded.size(), key);
  for (int i = 0; revision >= 3 && i < 50; ++i) MD5(key, key_length, key);
  Crypt(revision, key, key_length, user_password.data(), user_password.size());
  return user_password;
}

bool PasswordEntries::CheckPadded(const Padded& password, FileKey& key) const {
  const FileKey candidate = ComputeKey(password);
  const Padded expected = ComputeUser(candidate);
  if (!std::equal(expected.begin(), expected.begin() + (revision >= 3 ? 16 : 32), user.begin())) return false;
  key = candidate;
  return true;
}

void PasswordEntries::SetOwner(StringRef password, StringRef user_password) {
  const Padded entry = CryptUserPassword(password, Pad(user_password));
  std::copy(entry.begin(), entry.end(), owner.begin());
}

void PasswordEntries::SetUser(StringRef password, FileKey& key) {
  key = ComputeKey(Pad(password));
  const Padded entry = ComputeUser(key);
  std::copy(entry.begin(), entry.end(), user.begin());
}

// Revisions 5 and 6

PasswordEntries::FileKey PasswordEntries::Hash(StringRef password, const uint8_t* salt, StringRef extra) const {
  FileKey hash;
  Sha256Context sha;
  Sha256Init(&sha);
  Sha256Update(&sha, password.Bytes(), password.size());
  Sha256Update(&sha, salt, 8);
  Sha256Update(&sha, extra.Bytes(), extra.size());
  Sha256Final(&sha, hash.data());
  if (revision >= 6) HardenHash(password, extra, hash);
  return hash;
}

bool PasswordEntries::OpenKey(StringRef password, const std::array<uint8_t, 48>& entry, StringRef extra,
                              const FileKey& encrypted, FileKey& key) const {
  password = CutLong(password);
  const FileKey hash = Hash(password, &entry[32], extra);
  if (!std::equal(hash.begin(), hash.end(), entry.begin())) return false;
  AesKeySchedule schedule;
  uint8_t chain[16] = {};
  AesExpandDecryptKey256(Hash(password, &entry[40], extra).data(), &schedule);
  AesCbcDecrypt(&schedule, encrypted.data(), key.data(), key.size(), chain);
  return true;
}

void PasswordEntries::CloseKey(StringRef password, std::array<uint8_t, 48>& entry, StringRef extra, FileKey& encrypted,
                               const FileKey& key) const {
  password = CutLong(password);
  os::FillRandom(&entry[32], 16);
  const FileKey hash = Hash(password, &entry[32], extra);
  std::copy(hash.begin(), hash.end(), entry.begin());
  AesKeySchedule schedule;
  uint8_t chain[16] = {};
  AesExpandKey256(Hash(password, &entry[40], extra).data(), &schedule);
  AesCbcEncrypt(&schedule, key.data(), encrypted.data(), key.size(), chain);
}

void PasswordEntries::SetUserOfKey(StringRef password, const FileKey& key) {
  CloseKey(password, user, {}, user_key, key);
}

void PasswordEntries::SetOwnerOfKey(StringRef password, const FileKey& key) {
  CloseKey(password, owner, AsText(user), owner_key, key);
}

void PasswordEntries::SetPerms(const FileKey& key) {
  perms = {static_cast<uint8_t>(permissions),
           static_cast<uint8_t>(permissions >> 8),
           static_cast<uint8_t>(permissions >> 16),
           static_cast<uint8_t>(permissions >> 24),
           0xFF,
           0xFF,
           0xFF,
           0xFF,
           static_cast<uint8_t>(encrypts_metadata ? 'T' : 'F'),
           'a',
           'd',
           'b'};
  os::FillRandom(&perms[12], 4);
  AesKeySchedule schedule;
  AesExpandKey256(key.data(), &schedule);
  AesEncryptBlock(perms.data(), perms.data(), &schedule);
}

// All revisions

bool PasswordEntries::CheckUser(StringRef password, FileKey& key) const {
  return IsRandomKey() ? OpenKey(password, user, {}, user_key, key) : CheckPadded(Pad(password), key);
}

bool PasswordEntries::CheckOwner(StringRef password, FileKey& key, std::string* user_password) const {
  if (IsRandomKey()) return OpenKey(password, owner, AsText(user), owner_key, key);
  Padded encrypted;
  std::copy_n(owner.begin(), encrypted.size(), encrypted.begin());
  const Padded padded = CryptUserPassword(password, encrypted);
  if (!CheckPadded(padded, key)) return false;
  if (user_password) *user_password = Unpad(padded);
  return true;
}

}  // namespace qox::SDF

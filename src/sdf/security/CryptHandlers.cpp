/*
 * Encrypts and decrypts the strings and streams of a document with RC4, AES or a custom chain of
 * filters. A stream gets a filter around its source that does the work as it is read, while a
 * string's buffer is changed directly. RC4 and AESV2 derive a key per object through
 * ComputeObjectKey, and AESV3 takes the file key itself. The AES handlers share their code and
 * differ in KeyOf.
 */
#include "sdf/security/CryptHandlers.h"

#include <algorithm>
#include <cstring>

#include "base/values/Md5.h"
#include "io/codecs/Ciphers.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/FilterRW.h"
#include "os/Random.h"

namespace qox::SDF {
namespace {

constexpr size_t kBlock = 16;

// Returns the size of the key, which takes up to 16 bytes of `digest`.
size_t ComputeObjectKey(const CryptHandler::Key& key, bool is_aes, uint8_t* digest) {
  // Three bytes of the number and two of the generation, lowest first. A file key of 5 bytes gives
  // an object key of 10, and one of 16 bytes stays at 16.
  const uint8_t object[] = {static_cast<uint8_t>(key.number), static_cast<uint8_t>(key.number >> 8),
                            static_cast<uint8_t>(key.number >> 16), static_cast<uint8_t>(key.generation),
                            static_cast<uint8_t>(key.generation >> 8)};
  MD5Context md5;
  MD5Update(&md5, key.file_key.data(), key.file_key.size());
  MD5Update(&md5, object, sizeof object);
  if (is_aes) MD5Update(&md5, reinterpret_cast<const uint8_t*>("sAlT"), 4);
  MD5Final(digest, &md5);
  return std::min<size_t>(key.file_key.size() + 5, 16);
}

// What a filter makes of a string.
template <class MakeFilter>
void PassThrough(CryptHandler::Bytes& bytes, size_t most, MakeFilter make_filter) {
  auto filter = make_filter(std::make_unique<Filters::ExtBufInputFilter>(bytes.data(), bytes.size()));
  // The filter reads from the old buffer, so the output needs one of its own until everything is
  // read. A limit below the real output would cut it off.
  CryptHandler::Bytes result(most);
  result.resize(Filters::FilterReader(*filter).Read(result.data(), result.size()));
  bytes.swap(result);
}

}  // namespace

CryptHandler::Source V2CryptHandler::CreateEncryptFilter(Source source, const Key& key) const {
  uint8_t digest[16];
  const size_t size = ComputeObjectKey(key, false, digest);
  return std::make_unique<Filters::CryptoFilter>(std::move(source), digest, size);
}

// RC4 applies the same key stream both ways, so encrypting again decrypts; DecryptString relies on
// that too.
CryptHandler::Source V2CryptHandler::CreateDecryptFilter(Source source, const Key& key) const {
  return CreateEncryptFilter(std::move(source), key);
}

void V2CryptHandler::EncryptString(Bytes& bytes, const Key& key) const {
  uint8_t digest[16];
  const size_t size = ComputeObjectKey(key, false, digest);
  RC4Context cipher;
  RC4Init(&cipher, digest, size);
  RC4Crypt(&cipher, bytes.data(), bytes.data(), bytes.size());
}

void V2CryptHandler::DecryptString(Bytes& bytes, const Key& key) const { EncryptString(bytes, key); }

CryptHandler::Source AESCryptHandler::CreateEncryptFilter(Source source, const Key& key) const {
  const ObjectKey object_key = KeyOf(key);
  return std::make_unique<Filters::AESEncryptFilter>(std::move(source), object_key.bytes, object_key.size);
}

CryptHandler::Source AESCryptHandler::CreateDecryptFilter(Source source, const Key& key) const {
  const ObjectKey object_key = KeyOf(key);
  return std::make_unique<Filters::AESDecryptFilter>(std::move(source), object_key.bytes, object_key.size);
}

uint64_t AESCryptHandler::GetEncryptedSize(uint64_t size) const {
  return Filters::AESEncryptFilter::EncryptedSize(size);
}

void AESCryptHandler::EncryptString(Bytes& bytes, const Key& key) const {
  const ObjectKey object_key = KeyOf(key);
  AesKeySchedule schedule;
  (object_key.size == 16 ? AesExpandKey128 : AesExpandKey256)(object_key.bytes, &schedule);
  uint8_t chain[kBlock];
  os::FillRandom(chain, kBlock);
  // There is always padding, so that the last byte can tell how much to remove: 20 bytes get 12,
  // and 16 bytes get a whole block. With the vector in front, both end up as 48 bytes.
  const size_t padding = kBlock - bytes.size() % kBlock;
  bytes.insert(bytes.end(), padding, static_cast<unsigned char>(padding));
  bytes.insert(bytes.begin(), chain, chain + kBlock);
  AesCbcEncrypt(&schedule, bytes.data() + kBlock, bytes.data() + kBlock, bytes.size() - kBlock, chain);
}

void AESCryptHandler::DecryptString(Bytes& bytes, const Key& key) const {
  // Needs the vector and at least one whole block; other strings stay as they are.
  if (bytes.size() < 2 * kBlock || bytes.size() % kBlock) return;
  const ObjectKey object_key = KeyOf(key);
  AesKeySchedule schedule;
  (object_key.size == 16 ? AesExpandDecryptKey128 : AesExpandDecryptKey256)(object_key.bytes, &schedule);
  uint8_t chain[kBlock];
  std::memcpy(chain, bytes.data(), kBlock);
  bytes.erase(bytes.begin(), bytes.begin() + kBlock);
  AesCbcDecrypt(&schedule, bytes.data(), bytes.data(), bytes.size(), chain);
  const size_t padding = bytes.back();
  // Of 48 bytes 32 are left without the vector, and 20 if the last byte is 12. A value above 16
  // can't be padding, so nothing is removed then.
  if (padding <= kBlock) bytes.resize(bytes.size() - padding);
}

AESCryptHandler::ObjectKey AESV2CryptHandler::KeyOf(const Key& key) const {
  ObjectKey result;
  result.size = ComputeObjectKey(key, true, result.bytes);
  return result;
}

AESCryptHandler::ObjectKey AESV3CryptHandler::KeyOf(const Key& key) const {
  ObjectKey result{{}, sizeof result.bytes};
  // The object's number and generation play no part here. A file key that is too long is cut off,
  // and behind a shorter one the bytes stay zero.
  std::copy_n(key.file_key.data(), std::min(key.file_key.size(), result.size), result.bytes);
  return result;
}

CryptHandler::Source KavelloCustomCryptHandler::CreateEncryptFilter(Source source, const Key& key) const {
  // Bytes pass the filters in the order in which these are made: RC4, the custom one, then AES.
  // The object number enters only in the custom one.
  source = std::make_unique<Filters::CryptoFilter>(std::move(source), key.file_key.data(), key.file_key.size());
  source = std::make_unique<Filters::KavelloCustomDecryptFilter>(std::move(source), key.number ^ m_custom_id);
  return AESV3CryptHandler::CreateEncryptFilter(std::move(source), key);
}

CryptHandler::Source KavelloCustomCryptHandler::CreateDecryptFilter(Source source, const Key& key) const {
  // Undoes the steps from the last to the first, so the order here and in CreateEncryptFilter must
  // be changed together.
  source = AESV3CryptHandler::CreateDecryptFilter(std::move(source), key);
  source = std::make_unique<Filters::KavelloCustomDecryptFilter>(std::move(source), key.number ^ m_custom_id);
  return std::make_unique<Filters::CryptoFilter>(std::move(source), key.file_key.data(), key.file_key.size());
}

void KavelloCustomCryptHandler::EncryptString(Bytes& bytes, const Key& key) const {
  PassThrough(bytes, GetEncryptedSize(bytes.size()),
              [&](Source source) { return CreateEncryptFilter(std::move(source), key); });
}

void KavelloCustomCryptHandler::DecryptString(Bytes& bytes, const Key& key) const {
  if (bytes.size() < 2 * kBlock || bytes.size() % kBlock) return;
  PassThrough(bytes, bytes.size(), [&](Source source) { return CreateDecryptFilter(std::move(source), key); });
}

}  // namespace qox::SDF

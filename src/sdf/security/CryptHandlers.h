// The ciphers of crypt filters. They hold no key: each call brings the key of the document.
//
//   filter   cipher    key of an object
//   V2       RC4       MD5 of the document's key with the object's number and generation
//   AESV2    AES-128   the same, with a salt
//   AESV3    AES-256   the document's key
//
// AES data starts with the initialisation vector and ends with 1 to 16 bytes that hold their number.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "io/streams/Filter.h"

namespace qox::SDF {

class CryptHandler {
public:
  using Source = std::unique_ptr<Filters::Filter>;
  using Bytes = std::vector<unsigned char>;
  struct Key {
    std::span<const uint8_t> file_key;
    uint32_t number;  // of the object
    uint16_t generation;
  };

  virtual ~CryptHandler() = default;
  virtual Source CreateEncryptFilter(Source source, const Key& key) const = 0;
  virtual Source CreateDecryptFilter(Source source, const Key& key) const = 0;
  virtual uint64_t GetEncryptedSize(uint64_t size) const { return size; }
  virtual bool IsBoundToNumber() const { return true; }
  virtual void EncryptString(Bytes& bytes, const Key& key) const = 0;
  virtual void DecryptString(Bytes& bytes, const Key& key) const = 0;
};

class NoneCryptHandler final : public CryptHandler {
public:
  bool IsBoundToNumber() const override { return false; }
  Source CreateEncryptFilter(Source source, const Key&) const override { return source; }
  Source CreateDecryptFilter(Source source, const Key&) const override { return source; }
  void EncryptString(Bytes&, const Key&) const override {}
  void DecryptString(Bytes&, const Key&) const override {}
};

class V2CryptHandler final : public CryptHandler {
public:
  Source CreateEncryptFilter(Source source, const Key& key) const override;
  Source CreateDecryptFilter(Source source, const Key& key) const override;
  void EncryptString(Bytes& bytes, const Key& key) const override;
  void DecryptString(Bytes& bytes, const Key& key) const override;
};

class AESCryptHandler : public CryptHandler {
public:
  Source CreateEncryptFilter(Source source, const Key& key) const override;
  Source CreateDecryptFilter(Source source, const Key& key) const override;
  uint64_t GetEncryptedSize(uint64_t size) const override;
  void EncryptString(Bytes& bytes, const Key& key) const override;
  void DecryptString(Bytes& bytes, const Key& key) const override;  // leaves what is no AES data as it is

protected:
  struct ObjectKey {
    uint8_t bytes[32];
    size_t size;
  };
  virtual ObjectKey KeyOf(const Key& key) const = 0;
};

class AESV2CryptHandler final : public AESCryptHandler {
  ObjectKey KeyOf(const Key& key) const override;
};

class AESV3CryptHandler : public AESCryptHandler {
public:
  bool IsBoundToNumber() const override { return false; }

private:
  ObjectKey KeyOf(const Key& key) const override;
};

// The library's own scheme: RC4, then a mask made of the object's number and the application's identifier, then
// AES-256.
class KavelloCustomCryptHandler final : public AESV3CryptHandler {
public:
  explicit KavelloCustomCryptHandler(uint32_t custom_id) noexcept : m_custom_id(custom_id) {}
  bool IsBoundToNumber() const override { return true; }
  Source CreateEncryptFilter(Source source, const Key& key) const override;
  Source CreateDecryptFilter(Source source, const Key& key) const override;
  void EncryptString(Bytes& bytes, const Key& key) const override;
  void DecryptString(Bytes& bytes, const Key& key) const override;

private:
  uint32_t m_custom_id;
};

}  // namespace qox::SDF

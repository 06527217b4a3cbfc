// The ciphers of encrypted documents as input filters: each reads its source and delivers it decrypted, or encrypted.
//
// Data under AES starts with the 16 bytes of the initialisation vector; the last block is filled up with 1 to 16 bytes
// that hold their number.
#pragma once

#include "base/values/Aes.h"
#include "base/values/Rc4.h"
#include "io/codecs/Codecs.h"

namespace qox::Filters {

// What the ciphers share: an iterator goes on exactly where the filter stands.
class CipherFilter : public ReadingFilter {
public:
  void SetStreamLength(size_t n) override;  // of the source

protected:
  explicit CipherFilter(std::unique_ptr<Filter> source) : ReadingFilter(std::move(source), 4096) {}
  CipherFilter(CipherFilter& origin);
  std::unique_ptr<Filter> SourceFromHere();
};

// RC4, in both directions.
class CryptoFilter final : public CipherFilter {
public:
  CryptoFilter(std::unique_ptr<Filter> source, const unsigned char* key, size_t key_size);
  const char* GetName() const override { return "CryptoFilter"; }
  std::unique_ptr<Filter> CreateInputIterator() override;

private:
  CryptoFilter(CryptoFilter& origin) = default;
  size_t Process() override;

  RC4Context m_cipher;
};

// AES in CBC mode; the key has 16 or 32 bytes. A last block whose padding makes no sense is delivered whole.
class AESDecryptFilter final : public CipherFilter {
public:
  AESDecryptFilter(std::unique_ptr<Filter> source, const unsigned char* key, size_t key_size);
  const char* GetName() const override { return "AESDecryptFilter"; }
  std::unique_ptr<Filter> CreateInputIterator() override;

private:
  AESDecryptFilter(AESDecryptFilter& origin) = default;
  size_t Process() override;

  AesKeySchedule m_key;
  uint8_t m_chain[16];
  bool m_started = false;
  bool m_holds_block = false;  // decrypted, at the end of the buffer: it may turn out to be the last one
};

class AESEncryptFilter final : public CipherFilter {
public:
  AESEncryptFilter(std::unique_ptr<Filter> source, const unsigned char* key, size_t key_size);
  const char* GetName() const override { return "AESEncryptFilter"; }
  // How long `size` bytes are when they are encrypted
  static constexpr uint64_t EncryptedSize(uint64_t size) noexcept { return size - size % 16 + 32; }

private:
  size_t Process() override;

  AesKeySchedule m_key;
  uint8_t m_chain[16];
  bool m_started = false;
};

}  // namespace qox::Filters

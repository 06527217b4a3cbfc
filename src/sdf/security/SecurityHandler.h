// Encrypts and decrypts the streams and strings of a document, each under its object number and generation.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "io/streams/Filter.h"

namespace qox::SDF {

class SecurityHandler {
public:
  explicit SecurityHandler(uint32_t algorithm) noexcept : m_algorithm(algorithm) {}
  virtual ~SecurityHandler() = default;

  // The /V of the encryption dictionary. From 4 on, streams may name a crypt filter of their own.
  uint32_t GetEncryptionAlgorithmID() const noexcept { return m_algorithm; }

  // Input filters that deliver the data of the source encrypted or decrypted.
  virtual std::unique_ptr<Filters::Filter> CreateEncryptFilter(std::unique_ptr<Filters::Filter> source, uint32_t number,
                                                               uint16_t generation) = 0;
  virtual std::unique_ptr<Filters::Filter> CreateDecryptFilter(std::unique_ptr<Filters::Filter> source, uint32_t number,
                                                               uint16_t generation) = 0;
  virtual uint64_t GetEncryptedSize(uint64_t size) const = 0;  // of a stream of `size` bytes

  virtual void EncryptString(std::vector<unsigned char>& bytes, uint32_t number, uint16_t generation) = 0;
  virtual void DecryptString(std::vector<unsigned char>& bytes, uint32_t number, uint16_t generation) = 0;

  virtual bool GetEncryptMetadata() const { return true; }  // of the catalog

  // Whether the settings changed since the last save, so that other keys may be in use.
  bool IsModified() const noexcept { return m_modified; }
  void SetModified(bool modified) noexcept { m_modified = modified; }

protected:
  uint32_t m_algorithm;

private:
  bool m_modified = false;
};

}  // namespace qox::SDF

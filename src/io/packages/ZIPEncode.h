// Writes ZIP archives into an output filter that can seek: each entry's header is completed when the entry ends.
//
// With a password, an entry's data is a random vector of 16 bytes and the AES-128-CBC encryption of its stored or
// deflated bytes, padded as in PKCS #7; its checksum is 0. This is a scheme of our own, no other ZIP program knows it.
#pragma once

#include <string>
#include <vector>

#include "base/values/Aes.h"
#include "io/packages/Package.h"
#include "io/streams/FilterRW.h"

struct z_stream_s;

namespace qox::Filters::zipencode {

class ZIPEncode final : public BufFilter {
public:
  // The output stays the caller's; one given to AttachFilter is owned.
  explicit ZIPEncode(Filter* output = nullptr);
  ~ZIPEncode() override;

  const char* GetName() const override { return "ZIPEncode"; }
  const char* GetDecodeName() const override { return "ZIPDecode"; }
  void AttachFilter(std::unique_ptr<Filter> output) override;
  void Flush() override {}

  // For the entries begun from now on
  uint16_t m_method = 8;  // 0: stored
  int m_level;
  std::string m_password;  // empty: not encrypted
  std::string m_comment;   // of the archive

  // What is written into this filter afterwards is the entry's data. The time is that of the call.
  void BeginEntry(const std::string& name);
  void EndEntry();
  void RemoveLastEntry();  // the next one overwrites it
  // Ends the archive. The result is the length to which the output must be cut, or 0.
  uint64_t Finish();

private:
  size_t Process() override;
  void Deflate(int flush);
  void Store(const unsigned char* data, size_t size);
  void StoreEncrypted(const unsigned char* data, size_t size);
  void StartEncryption(const std::string& name);
  void EndData();
  void WriteLocalHeader(const FileEntry& entry);
  void WriteDirectoryEntry(const FileEntry& entry);
  void WriteZip64End(uint64_t offset, uint64_t size);

  Filter* m_output;
  FilterWriter m_writer;
  std::unique_ptr<z_stream_s> m_stream;
  std::vector<unsigned char> m_deflated;
  std::vector<FileEntry> m_entries;
  uint64_t m_high_water = 0;  // where the output ended when an entry was removed
  bool m_entry_open = false;
  bool m_encrypting = false;
  AesKeySchedule m_key{};
  unsigned char m_vector[16];
  std::vector<unsigned char> m_carry;  // waits for a whole block
};

}  // namespace qox::Filters::zipencode

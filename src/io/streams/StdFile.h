// Files as streams, and what else is done with whole files.
#pragma once

#include <cstdio>
#include <vector>

#include "base/text/UString.h"
#include "io/streams/PositionedFilter.h"
#include "os/Files.h"

namespace qox::Filters {

class StdFile : public PositionedFilter {
public:
  enum OpenMode {
    e_read_mode = 0,
    e_write_mode = 1,   // created or emptied
    e_append_mode = 2,  // every write goes to the end
    e_rw_mode = 3,      // an existing file
  };
  static constexpr size_t kBufferSize = 0x10000;

  StdFile(const UString& path, OpenMode mode, size_t buffer_size = kBufferSize);
  StdFile(const char* utf8_path, OpenMode mode) : StdFile(UString(StringRef(utf8_path)), mode) {}
  // Over an open file, for writing and reading from its start.
  StdFile(os::File file, const UString& path);
  // Over the file of a caller's stream, which stays his own.
  StdFile(std::FILE* stream, const UString& path);
  // Writes what is still in the buffer; only Flush tells whether that worked.
  ~StdFile() override;

  const char* GetName() const override { return "StdFile"; }
  bool CanSeek() const override { return true; }
  void Seek(ptrdiff_t offset, ReferencePos origin) override;
  std::unique_ptr<Filter> CreateInputIterator() override;  // stands where this filter does
  const UString& GetFilePath() const override { return m_fname; }
  size_t Truncate(size_t new_size) override;
  bool CanSetReadMode() const override { return m_original_mode == e_append_mode || m_original_mode == e_rw_mode; }
  void SetReadMode(bool read) override;  // the position stays

protected:
  size_t ReadBlock(unsigned char* to, size_t n) override;
  void WriteBlock(ptrdiff_t position, const unsigned char* from, size_t n) override;

private:
  explicit StdFile(const StdFile& origin);

  std::shared_ptr<os::File> m_file;  // shared with the iterators: reads name their offset
  OpenMode m_original_mode;
  UString m_fname;
};

// Raises an error when the file can't be read whole.
void FileIntoBufferChecked(const UString& path, std::vector<unsigned char>& out);
// These answer false instead.
bool FileIntoBuffer(const UString& path, std::vector<unsigned char>& out);
bool FileIntoBuffer(const char* utf8_path, std::vector<unsigned char>& out);
bool WriteBufferToFile(const UString& path, const unsigned char* data, size_t size);

void CreateZeroFilledFile(const UString& path, size_t size);
// Whether both paths lead to one existing file; two empty paths are equal too.
bool PathCompare(const UString& a, const UString& b);

}  // namespace qox::Filters

// Where a document keeps the data of new streams, so that they need no memory but for a few small ones. The file has no
// name: nobody else can open it, and it is gone with the process, however that ends.
#pragma once

#include <atomic>

#include "io/streams/StdFile.h"

namespace qox::SDF {

class ScratchFile {
public:
  // Whether data of this size had better stay in memory. It counts as kept there then.
  static constexpr size_t kSmall = 4096;
  bool KeepInMemory(size_t size) noexcept { return size < kSmall && m_kept.fetch_add(size) < kMostKept; }

  // A filter that writes at the end. Null when there is no file to be had, or while another one is being written.
  std::unique_ptr<Filters::Filter> Append();
  std::unique_ptr<Filters::Filter> ReadFrom(uint64_t offset) const;

private:
  class Writer;
  static constexpr size_t kMostKept = size_t{1} << 20;

  std::unique_ptr<Filters::StdFile> m_reader;
  os::File m_file;
  std::atomic<bool> m_is_writing = false;
  std::atomic<size_t> m_kept = 0;
};

}  // namespace qox::SDF

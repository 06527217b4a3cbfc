// Where a document keeps the data of new streams, so that they need no memory. The file has no name: nobody else can
// open it, and it is gone with the process, however that ends.
#pragma once

#include <atomic>

#include "io/streams/StdFile.h"

namespace qox::SDF {

class ScratchFile {
public:
  // A filter that writes at the end. Null when there is no file to be had, or while another one is being written.
  std::unique_ptr<Filters::Filter> Append();
  std::unique_ptr<Filters::Filter> ReadFrom(uint64_t offset) const;

private:
  class Writer;

  std::unique_ptr<Filters::StdFile> m_reader;
  os::File m_file;
  std::atomic<bool> m_is_writing = false;
};

}  // namespace qox::SDF

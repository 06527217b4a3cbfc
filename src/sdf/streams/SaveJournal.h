// What a save has moved. It takes effect only when the output has become the document's file: until then everything is
// read from where it was, so that a failed save leaves the document whole.
#pragma once

#include <cstdint>
#include <vector>

namespace qox::SDF {

class FileStream;

class SaveJournal {
public:
  // The data of a stream was written, `size` bytes at this offset of the output.
  void Moved(const FileStream& stream, uint64_t offset, uint64_t size);
  void Commit(uint64_t start = 0);  // where the output begins in the document's file

private:
  struct Move {
    FileStream* stream;
    uint64_t offset;
    uint64_t size;
  };
  std::vector<Move> m_moves;
};

}  // namespace qox::SDF

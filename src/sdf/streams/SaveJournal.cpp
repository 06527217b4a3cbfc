/*
 * Collects the new places of written streams, which Commit then hands to them, shifted by the
 * start of the output.
 */
#include "sdf/streams/SaveJournal.h"

#include "sdf/streams/FileStream.h"

namespace qox::SDF {

void SaveJournal::Moved(const FileStream& stream, uint64_t offset, uint64_t size) {
  m_moves.push_back({const_cast<FileStream*>(&stream), offset, size});
}

void SaveJournal::Commit(uint64_t start) {
  for (const Move& move : m_moves) move.stream->MoveToFile(start + move.offset, move.size);
  m_moves.clear();
}

}  // namespace qox::SDF

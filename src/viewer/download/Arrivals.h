// Which pieces of a document have arrived. Each waits for one chunk of its bytes at a time, so that a new chunk costs a
// look at few pieces.
#pragma once

#include <functional>
#include <unordered_map>

#include "viewer/download/ChunkStore.h"
#include "viewer/download/LinearHints.h"

namespace qox::View {

struct Piece {
  enum Kind : uint8_t { page, thumbnail, outline, named_dests, info };
  Kind kind;
  uint32_t page_number = 0;
};

class Arrivals {
public:
  Arrivals(const LinearHints& hints, const ChunkStore& store, ByteRange info)
      : m_hints(hints), m_store(store), m_info(info) {}

  std::vector<ByteRange> GetRanges(Piece piece) const;  // empty: the file has no such piece, or doesn't tell
  // The first missing chunk that also fulfils the condition; the number of chunks when there is none.
  uint64_t FindMissing(Piece piece, const std::function<bool(uint64_t)>& is_wanted = {}) const;

  // The piece is among the results of OnChunk when all of it is there. False when it is there already.
  bool Watch(Piece piece);
  void WaitFor(uint64_t chunk, Piece piece) { m_waiting[chunk].push_back(piece); }  // which it turned out to need
  std::vector<Piece> OnChunk(uint64_t chunk);

private:
  const LinearHints& m_hints;
  const ChunkStore& m_store;
  const ByteRange m_info;
  std::unordered_map<uint64_t, std::vector<Piece>> m_waiting;  // by chunk
};

}  // namespace qox::View

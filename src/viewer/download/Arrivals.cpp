/*
 * Finds out which pieces of a document are complete. Watch files a piece under its first missing
 * chunk; when that chunk comes, OnChunk files it under the next one or returns it as complete.
 */
#include "viewer/download/Arrivals.h"

namespace qox::View {

std::vector<ByteRange> Arrivals::GetRanges(Piece piece) const {
  if (piece.kind == Piece::page) return m_hints.GetPageRanges(piece.page_number);
  const ByteRange range = piece.kind == Piece::thumbnail ? m_hints.GetThumbRange(piece.page_number)
                          : piece.kind == Piece::outline ? m_hints.GetOutlineRange()
                          : piece.kind == Piece::info    ? m_info
                                                         : m_hints.GetNamedDestsRange();
  return {range};
}

uint64_t Arrivals::FindMissing(Piece piece, const std::function<bool(uint64_t)>& is_wanted) const {
  for (const ByteRange& range : GetRanges(piece)) {
    // An empty range has no last byte, and the subtraction below would go wrong.
    if (!range.size) continue;
    // With chunks of 64 bytes, a range of 50 bytes at 100 ends at 150 and touches chunks 1 to 2.
    const uint64_t last = (range.GetEndOffset() - 1) / m_store.GetChunkSize();
    uint64_t chunk = m_store.FindMissing(range.offset / m_store.GetChunkSize());
    while (chunk <= last && is_wanted && !is_wanted(chunk)) chunk = m_store.FindMissing(chunk + 1);
    if (chunk <= last) return chunk;
  }
  return m_store.GetChunkCount();
}

bool Arrivals::Watch(Piece piece) {
  const uint64_t missing = FindMissing(piece);
  if (missing == m_store.GetChunkCount()) return false;
  WaitFor(missing, piece);
  return true;
}

std::vector<Piece> Arrivals::OnChunk(uint64_t chunk) {
  // Taken out first, since Watch adds to the same map. The store must have the chunk already, or
  // its pieces would wait for it again.
  const auto found = m_waiting.extract(chunk);
  if (!found) return {};
  std::vector<Piece> pieces = std::move(found.mapped());
  std::erase_if(pieces, [this](Piece piece) { return Watch(piece); });
  return pieces;
}

}  // namespace qox::View

/*
 * Shows a run of bytes from another filter as a stream counted from 0. Seeks only move m_pos, and
 * ReadBlock brings the inner filter to m_start + m_pos before it reads. Nothing else may read the
 * inner filter's position as its own.
 */
#include "io/streams/PartFilter.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"

namespace qox::Filters {

PartFilter::PartFilter(std::unique_ptr<Filter> whole, size_t length)
    : PositionedFilter(16384, true), m_whole(std::move(whole)), m_start(m_whole->Tell()), m_length(length) {}

size_t PartFilter::ReadBlock(unsigned char* to, size_t n) {
  // With a length of 100 and m_pos 90, 10 bytes are left. The limit is set anew for each block,
  // after the seek, so that the inner filter offers nothing beyond the part.
  const size_t left = m_length - std::min<size_t>(m_length, m_pos);
  m_whole->Seek(m_start + m_pos, e_begin);
  m_whole->SetStreamLength(left);
  return FilterReader(*m_whole).Read(to, std::min(n, left));
}

void PartFilter::Seek(ptrdiff_t offset, ReferencePos origin) {
  const ptrdiff_t target = SeekTarget(offset, origin, static_cast<ptrdiff_t>(m_length));
  QOX_REQUIRE(target >= 0 && target <= static_cast<ptrdiff_t>(m_length), "The position lies outside of the stream");
  MoveTo(target);
}

std::unique_ptr<Filter> PartFilter::CreateInputIterator() {
  auto whole = m_whole->CreateInputIterator();
  whole->Seek(m_start, e_begin);
  return std::make_unique<PartFilter>(std::move(whole), m_length);
}

std::unique_ptr<Filter> TakePart(std::unique_ptr<Filter> whole, size_t length) {
  // Handed on as it is: the length is not applied here.
  if (!whole->CanSeek()) return whole;
  return std::make_unique<PartFilter>(std::move(whole), length);
}

}  // namespace qox::Filters

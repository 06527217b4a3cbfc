/*
 * Fills one buffer from the filters in turn, so a window may hold the end of one and the start of
 * the next; a filter whose Size is 0 is left for good.
 */
#include "io/streams/ChainedFilter.h"

#include <algorithm>
#include <cstring>

namespace qox::Filters {

size_t ChainedFilter::Process() {
  size_t done = 0;
  while (done < m_buf_size && m_current < m_filters.size()) {
    Filter& filter = *m_filters[m_current];
    const size_t n = std::min(filter.Size(), m_buf_size - done);
    if (n) {
      std::memcpy(mp_buf_begin + done, filter.Begin(), n);
      filter.Consume(n);
      done += n;
    } else {
      ++m_current;
    }
  }
  return done;
}

}  // namespace qox::Filters

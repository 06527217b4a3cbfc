/*
 * Gives each thread a filter with its own position and window, while the filters underneath sit in
 * a pool with one mutex. An instance borrows one of them for its lifetime and returns it when it
 * ends. Seeks stay inside the instance; the lock is taken only when a block is read, an instance
 * is made or ends, or the source is truncated.
 */
#include "io/streams/ThreadSafeFilter.h"

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"

namespace qox::Filters {
namespace {

constexpr size_t kBlockSize = 4096;

}  // namespace

Filter& FilterPool::Add(std::unique_ptr<Filter> filter) {
  // Room for all filters is made here, before the new one is added, so that Free can't fail: it is
  // noexcept and runs in destructors.
  m_free.reserve(m_filters.size() + 1);
  m_filters.push_back(std::move(filter));
  return *m_filters.back();
}

Filter& FilterPool::Take(Filter& like) {
  if (m_free.empty()) return Add(like.CreateInputIterator());
  // It stands wherever its last user left it, which does no harm because ReadBlock seeks before
  // each read.
  Filter& filter = *m_free.back();
  m_free.pop_back();
  return filter;
}

ThreadSafeFilter::ThreadSafeFilter(std::unique_ptr<Filter> source, RefPtr<FilterPool> pool)
    : PositionedFilter(kBlockSize, true), m_pool(std::move(pool)) {
  const std::lock_guard lock(m_pool->m_mutex);
  m_base_filter = &m_pool->Add(std::move(source));
  QOX_REQUIRE(m_base_filter->CanSeek() && m_base_filter->IsInputFilter(),
              "Provided filter is not a seekable input filter");
  m_base_filter->Seek(0, e_end);
  m_base_size = m_base_filter->Tell();
  m_base_filter->Seek(0, e_begin);
  m_name = std::string("ThreadSafeFilter: ") + m_base_filter->GetName();
}

// Takes no lock, as CreateInputIterator holds it while this runs.
ThreadSafeFilter::ThreadSafeFilter(const ThreadSafeFilter& origin, Filter& base)
    : PositionedFilter(kBlockSize, true),
      m_pool(origin.m_pool),
      m_base_filter(&base),
      m_base_size(origin.m_base_size),
      m_name(origin.m_name) {}

ThreadSafeFilter::~ThreadSafeFilter() {
  // The guard ends before m_pool lets go of the pool, so the mutex still exists when it is
  // unlocked.
  const std::lock_guard lock(m_pool->m_mutex);
  m_pool->Free(*m_base_filter);
}

std::unique_ptr<Filter> ThreadSafeFilter::CreateInputIterator() {
  const std::lock_guard lock(m_pool->m_mutex);
  return std::unique_ptr<Filter>(new ThreadSafeFilter(*this, m_pool->Take(*m_base_filter)));
}

// The reader keeps its window: the next block is often found in it.
size_t ThreadSafeFilter::ReadBlock(unsigned char* to, size_t n) {
  const std::lock_guard lock(m_pool->m_mutex);
  m_base_filter->Seek(m_pos, e_begin);
  return FilterReader(*m_base_filter).Read(to, n);
}

void ThreadSafeFilter::Seek(ptrdiff_t offset, ReferencePos origin) {
  const ptrdiff_t tmp_offset = SeekTarget(offset, origin, m_base_size);
  QOX_REQUIRE_AS("tmp_offset >= 0 && tmp_offset <= (Int64)m_base_size",
                 tmp_offset >= 0 && tmp_offset <= static_cast<ptrdiff_t>(m_base_size), "Seek failed");
  MoveTo(tmp_offset);
}

size_t ThreadSafeFilter::Truncate(size_t new_size) {
  const std::lock_guard lock(m_pool->m_mutex);
  size_t result = 0;
  // Each pooled filter has its own state, so all are told, the free ones too. The result is that
  // of the one added last.
  for (const auto& filter : m_pool->m_filters) result = filter->Truncate(new_size);
  return result;
}

}  // namespace qox::Filters

// Lets several threads read one seekable source, each through an instance of its own.
#pragma once

#include <mutex>
#include <string>
#include <vector>

#include "base/core/RefCounted.h"
#include "io/streams/PositionedFilter.h"

namespace qox::Filters {

// The source and the readers made of it. Those that no instance uses are kept for the next one.
class FilterPool : public RefCountedObject {
public:
  const char* GetTypeName() const noexcept override { return "FilterPool"; }

private:
  friend class ThreadSafeFilter;

  Filter& Add(std::unique_ptr<Filter> filter);
  Filter& Take(Filter& like);  // a free one, or a new reader of `like`
  void Free(Filter& filter) noexcept { m_free.push_back(&filter); }

  std::mutex m_mutex;  // held whenever one of the filters, or a list, is used
  std::vector<std::unique_ptr<Filter>> m_filters;
  std::vector<Filter*> m_free;  // always has room for all
};

class ThreadSafeFilter : public PositionedFilter {
public:
  explicit ThreadSafeFilter(std::unique_ptr<Filter> source, RefPtr<FilterPool> pool = MakeRef<FilterPool>());
  ~ThreadSafeFilter() override;

  virtual size_t GetBaseSize() const { return m_base_size; }

  const char* GetName() const override { return m_name.c_str(); }
  bool CanSeek() const override { return true; }
  void Seek(ptrdiff_t offset, ReferencePos origin) override;  // takes no lock
  std::unique_ptr<Filter> CreateInputIterator() override;     // stands at the start
  const UString& GetFilePath() const override { return m_base_filter->GetFilePath(); }
  size_t Truncate(size_t new_size) override;

protected:
  size_t ReadBlock(unsigned char* to, size_t n) override;

private:
  ThreadSafeFilter(const ThreadSafeFilter& origin, Filter& base);

  RefPtr<FilterPool> m_pool;
  Filter* m_base_filter;
  size_t m_base_size = 0;
  std::string m_name;
};

}  // namespace qox::Filters

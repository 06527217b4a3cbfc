// A store that data is poured into from filters and read back as one stream, and the one that keeps it in a file.
#pragma once

#include "base/core/RefCounted.h"
#include "io/streams/StdFile.h"

namespace qox::Filters {

class iFilterStore : public RefCountedObject {
public:
  virtual size_t Store(Filter& source) = 0;              // returns the bytes stored
  virtual std::unique_ptr<Filter> OpenForReading() = 0;  // nothing when nothing was stored
};

// The file and its folder come with the first data and stay; data stored after reading began replaces the old.
class DiskFilterStorage final : public iFilterStore {
public:
  explicit DiskFilterStorage(const UString& path) : m_path(path) {}

  const char* GetTypeName() const noexcept override { return "DiskFilterStorage"; }
  size_t Store(Filter& source) override;  // 0 also when the folder can't be made
  std::unique_ptr<Filter> OpenForReading() override;

private:
  UString m_path;
  std::unique_ptr<StdFile> m_file;  // while writing
};

}  // namespace qox::Filters

#include "sdf/history/SnapshotStore.h"

#include <algorithm>
#include <cstring>
#include <mutex>

#include "base/core/Exception.h"
#include "io/streams/PositionedFilter.h"
#include "io/streams/TempFile.h"

namespace qox::SDF {

class SnapshotStore::Reader : public Filters::PositionedFilter {
public:
  explicit Reader(std::shared_ptr<const SnapshotStore> store)
      : PositionedFilter(kWindowSize, true), m_store(std::move(store)) {}

  const char* GetName() const override { return "SnapshotStore"; }
  bool CanSeek() const override { return true; }
  void Seek(ptrdiff_t offset, ReferencePos origin) override {
    const ptrdiff_t target = SeekTarget(offset, origin, static_cast<ptrdiff_t>(m_store->GetEnd()));
    QOX_REQUIRE(target >= 0, "Seek before the start");
    m_stream_length = SIZE_MAX;
    MoveTo(target);
  }
  std::unique_ptr<Filter> CreateInputIterator() override { return std::make_unique<Reader>(m_store); }

protected:
  size_t ReadBlock(unsigned char* to, size_t size) override { return m_store->Read(m_pos, to, size); }

private:
  static constexpr size_t kWindowSize = 16384;
  std::shared_ptr<const SnapshotStore> m_store;
};

std::unique_ptr<Filters::Filter> SnapshotStore::CreateReader() const {
  return std::make_unique<Reader>(shared_from_this());
}

void SnapshotStore::Append(Filters::Filter& image, size_t size) {
  Filters::FilterReader reader(image);
  std::lock_guard lock(m_lock);
  m_images.emplace_back(reader, m_end, size);
  m_end += size;
  m_in_memory += size;
  try {
    while (m_in_memory > kMostMemory) MoveFirstToDisk();
  } catch (const std::system_error&) {  // memory does as well
  }
}

void SnapshotStore::MoveFirstToDisk() {
  if (!m_file.IsOpen()) m_file = CreateNamelessFile();
  if (!m_file.IsOpen()) throw std::system_error(std::make_error_code(std::errc::no_space_on_device));
  const IncrementalSaveData& first = m_images.front();
  const StringRef data = first.Data();
  m_file.WriteAt(first.GetValue() - kStart, data.data(), data.size());
  m_disk_end = first.GetValue() + data.size();
  m_in_memory -= data.size();
  m_images.pop_front();
}

void SnapshotStore::CutBack(uint64_t position) {
  std::lock_guard lock(m_lock);
  for (; !m_images.empty() && m_images.back().GetValue() >= position; m_images.pop_back())
    m_in_memory -= m_images.back().Data().size();
  if (m_disk_end <= position) return;
  m_disk_end = position;
  m_file.Truncate(position - kStart);
}

size_t SnapshotStore::Read(uint64_t position, unsigned char* to, size_t size) const {
  std::shared_lock lock(m_lock);
  if (position < m_disk_end)
    return position < kStart ? 0 : m_file.ReadAt(position - kStart, to, std::min(size, m_disk_end - position));
  auto next = std::ranges::upper_bound(m_images, position, {}, &IncrementalSaveData::GetValue);
  if (next == m_images.begin()) return 0;
  const StringRef data = std::prev(next)->Data();
  const uint64_t offset = position - std::prev(next)->GetValue();
  if (offset >= data.size()) return 0;
  size = std::min<size_t>(size, data.size() - offset);
  std::memcpy(to, data.data() + offset, size);
  return size;
}

}  // namespace qox::SDF

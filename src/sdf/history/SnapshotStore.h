// What the objects of a document held in the states of its history: an image a state, one behind the other, as objects
// stand in a file.
//
// The images have positions of their own, above those of any file, so the table of objects can lead to them as it leads
// into the document's file. The older ones go to a file without a name when they take too much memory.
#pragma once

#include <deque>
#include <memory>
#include <shared_mutex>

#include "io/streams/Filter.h"
#include "os/Files.h"
#include "sdf/doc/Document.h"
#include "sdf/history/IncrementalSaveData.h"

namespace qox::SDF {

class SnapshotStore : public std::enable_shared_from_this<SnapshotStore> {
public:
  static constexpr uint64_t kStart = iRecordedStates::kStart;
  static constexpr uint64_t kMostMemory = 32 << 20;

  uint64_t GetEnd() const noexcept { return m_end; }
  void Append(Filters::Filter& image, size_t size);  // an input filter
  // Forgets the images from this position on. Their positions are not used again.
  void CutBack(uint64_t position);
  std::unique_ptr<Filters::Filter> CreateReader() const;
  uint64_t GetMemoryUsage() const noexcept { return m_in_memory; }

private:
  class Reader;

  size_t Read(uint64_t position, unsigned char* to, size_t size) const;
  void MoveFirstToDisk();

  mutable std::shared_mutex m_lock;          // for readers that outlive a call
  std::deque<IncrementalSaveData> m_images;  // those in memory; their value is the position
  os::File m_file;                           // has the others, at their position less kStart
  uint64_t m_disk_end = kStart;
  uint64_t m_end = kStart;
  uint64_t m_in_memory = 0;
};

}  // namespace qox::SDF

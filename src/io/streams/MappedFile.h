// The filter through which documents are opened from a path: many readers, on any threads, of one open file.
#pragma once

#include <array>
#include <atomic>
#include <mutex>
#include <shared_mutex>
#include <vector>

#include "base/text/UString.h"
#include "io/streams/PositionedFilter.h"
#include "os/Files.h"

namespace qox::Filters {

// One descriptor for all readers of a file. They read in parallel, each behind a gate that it shares with few others;
// who changes the file closes all gates, and so waits until no read is in progress.
//
// The file stays the same when another one is renamed over its path, until it is released: the next read then opens
// what lies at the path.
class MappingManager {
public:
  explicit MappingManager(const UString& path);

  // Who goes on from where the last read ended won't come back for the bytes.
  size_t Read(uint32_t reader, uint64_t offset, unsigned char* to, size_t count, bool goes_on = false);
  size_t GetFileSize();
  os::FileId GetFileId();  // of the open file, whatever lies at the path by now
  // Takes over the file's present length, or the given one when that is smaller.
  void UpdateFileSize(size_t size = SIZE_MAX);
  // Closes the file: before it is cut or written in place, and after it was replaced.
  void Release();

  // Between these two, which may be nested, nobody changes the file.
  void BeginWork() noexcept { ++m_works; }
  void EndWork() noexcept;
  bool IsAtWork() const noexcept { return m_works; }

  uint32_t NewReader() noexcept { return m_next_reader.fetch_add(1, std::memory_order_relaxed); }
  // Changes when bytes that were read before may be out of date.
  uint32_t Version() const noexcept { return m_version.load(std::memory_order_acquire); }

private:
  static constexpr size_t kNumGates = 32;
  static constexpr size_t kUnknownSize = SIZE_MAX;
  struct alignas(64) Gate {  // a cache line of its own
    std::shared_mutex m_mutex;
  };
  class AllGates;

  struct Block {
    uint64_t start;
    size_t size;  // less than a whole one at the end of the file
    std::unique_ptr<unsigned char[]> bytes;
  };

  std::shared_lock<std::shared_mutex> Enter(uint32_t reader);  // with the file open
  void OpenIfReleased();
  bool ReadFromBlocks(uint64_t offset, unsigned char* to, size_t count, bool goes_on);
  const Block* FindBlock(uint64_t start) const;
  const Block& ReadBlock(uint64_t start);

  const std::string m_path;
  std::array<Gate, kNumGates> m_gates;
  os::File m_file;
  std::atomic<size_t> m_size = kUnknownSize;
  std::atomic<uint32_t> m_version = 0;
  std::atomic<uint32_t> m_next_reader = 0;

  std::atomic<uint32_t> m_works = 0;
  std::mutex m_block_lock;
  std::vector<Block> m_blocks;  // read during the work
  size_t m_next_block = 0;      // to be replaced
};

// Work that reads a document in many small pieces, here and there. Each call of the system costs more than some pages
// of memory, so what was read stays there until the work is done. Later on, callers may have changed the file: some
// sign it themselves.
class FileWork {
public:
  explicit FileWork(const Filter* file);  // null, or one that is read from elsewhere: then nothing is kept
  FileWork(const FileWork&) = delete;
  ~FileWork();

private:
  std::shared_ptr<MappingManager> m_manager;
};

class MappedFile : public PositionedFilter {
public:
  explicit MappedFile(const UString& path);

  size_t FileSize() const { return m_manager->GetFileSize(); }
  MappingManager& Manager() noexcept { return *m_manager; }

  const char* GetName() const override { return "MappedFile"; }
  bool CanSeek() const override { return true; }
  void Seek(ptrdiff_t offset, ReferencePos origin) override;
  std::unique_ptr<Filter> CreateInputIterator() override;  // stands at the start
  const UString& GetFilePath() const override { return m_path; }

protected:
  size_t ReadBlock(unsigned char* to, size_t n) override;

private:
  friend class FileWork;
  MappedFile(std::shared_ptr<MappingManager> manager, const UString& path);

  std::shared_ptr<MappingManager> m_manager;
  UString m_path;
  uint32_t m_reader;
  uint32_t m_version;              // of the bytes in the window
  ptrdiff_t m_end_of_window = -1;  // of the last one that was read
};

}  // namespace qox::Filters

/*
 * Serves positioned reads of one file to many readers through the single descriptor that
 * MappingManager holds. A read passes its reader's gate in shared mode, which opens a released
 * file again, and then takes its bytes from blocks kept in memory during FileWork, or straight
 * from the file. Opening, resizing and releasing lock all gates exclusively, so m_file and m_size
 * can't change under a read. A gate is taken before m_block_lock. The version number tells a
 * MappedFile at its next seek that its window may be out of date.
 */
#include "io/streams/MappedFile.h"

#include <algorithm>
#include <cstring>
#include <mutex>

#include "base/core/Exception.h"
#include "base/sys/PathOps.h"

namespace qox::Filters {

constexpr size_t kBlockSize = 1 << 15;

// Gates are not recursive: a thread that still holds one, even shared, would wait for itself here.
// That is why Enter unlocks its gate before it calls OpenIfReleased.
class MappingManager::AllGates {
public:
  explicit AllGates(MappingManager& manager) : m_gates(manager.m_gates) {
    for (Gate& gate : m_gates) gate.m_mutex.lock();
  }
  ~AllGates() {
    for (Gate& gate : m_gates) gate.m_mutex.unlock();
  }

private:
  std::array<Gate, kNumGates>& m_gates;
};

MappingManager::MappingManager(const UString& path) : m_path(path.ConvertToUtf8()) {
  const StringRef filename = m_path;
  QOX_REQUIRE(PathOps::Exists(filename), "MappingManager file not found: %s", m_path.c_str());
  QOX_REQUIRE(!PathOps::IsDirectory(filename), "MappingManager expected file but got a folder: %s", m_path.c_str());
  OpenIfReleased();
}

void MappingManager::OpenIfReleased() {
  const AllGates closed(*this);
  // Several readers may have found the file closed at once; the first one through opens it and the
  // others leave here.
  if (m_file.IsOpen()) return;
  try {
    m_file = os::File(m_path, os::OpenMode::kRead);
    m_size = m_file.Size();
  } catch (const std::system_error& error) {
    QOX_FAIL("Error opening file: %s\n%s", m_path.c_str(), error.what());
  }
}

std::shared_lock<std::shared_mutex> MappingManager::Enter(uint32_t reader) {
  std::shared_mutex& gate = m_gates[reader % kNumGates].m_mutex;
  std::shared_lock lock(gate);
  // A loop, because Release may close the file again between the opening and the moment the gate
  // is locked once more.
  while (!m_file.IsOpen()) {
    lock.unlock();
    OpenIfReleased();
    lock.lock();
  }
  return lock;
}

size_t MappingManager::Read(uint32_t reader, uint64_t offset, unsigned char* to, size_t count, bool goes_on) {
  const auto open = Enter(reader);
  const size_t size = m_size.load(std::memory_order_relaxed);
  // With a size of 100, 20 bytes at offset 90 become 10, and at offset 100 or later 0, which is
  // the end and no error.
  count = offset < size ? std::min(count, size - offset) : 0;
  size_t actually_read = 0;
  try {
    if (m_works && ReadFromBlocks(offset, to, count, goes_on)) return count;
    actually_read = m_file.ReadAt(offset, to, count);
  } catch (const std::system_error&) {
  }
  if (actually_read != count) {
    throw Common::ReadFailure(
        {"actually_read == count", __LINE__, __FILE__, __PRETTY_FUNCTION__, "File read failed", 0});
  }
  return count;
}

// False when the bytes had better be read from the file: nobody needs them again, or the work has just ended, and what
// came into memory now would stay.
bool MappingManager::ReadFromBlocks(uint64_t offset, unsigned char* to, size_t count, bool goes_on) {
  std::lock_guard lock(m_block_lock);
  // For a read that goes on, only its first block is looked up; when that one is there, the blocks
  // after it are loaded as needed.
  if (!m_works || (goes_on && !FindBlock(offset - offset % kBlockSize))) return false;
  while (count) {
    // 4096 bytes at 65000 take two rounds: place 32232 leaves 536 bytes of the block at 32768,
    // then 3560 come from the one at 65536.
    const size_t place = offset % kBlockSize;
    const Block* known = FindBlock(offset - place);
    const Block& block = known ? *known : ReadBlock(offset - place);
    // Without this, a block that ends at place would give size 0 and an endless loop, and a
    // shorter one would wrap around. Read catches the error and reports a ReadFailure.
    if (block.size <= place) throw std::system_error(std::make_error_code(std::errc::io_error));  // it was cut
    const size_t size = std::min(count, block.size - place);
    std::memcpy(to, block.bytes.get() + place, size);
    offset += size, to += size, count -= size;
  }
  return true;
}

const MappingManager::Block* MappingManager::FindBlock(uint64_t start) const {
  const auto found = std::ranges::find(m_blocks, start, &Block::start);
  return found == m_blocks.end() ? nullptr : &*found;
}

const MappingManager::Block& MappingManager::ReadBlock(uint64_t start) {
  constexpr size_t kMostBlocks = 32;
  Block read{start, 0, std::make_unique_for_overwrite<unsigned char[]>(kBlockSize)};
  read.size = m_file.ReadAt(start, read.bytes.get(), kBlockSize);
  // May move the vector, so a reference to a block holds only until the next call. The limit is 32
  // blocks of 32 KiB, 1 MiB in all; after that the slots are replaced in turn.
  if (m_blocks.size() < kMostBlocks) return m_blocks.emplace_back(std::move(read));
  m_next_block = (m_next_block + 1) % kMostBlocks;
  return m_blocks[m_next_block] = std::move(read);
}

void MappingManager::EndWork() noexcept {
  // The count drops before the lock is taken: a reader that gets the lock later sees 0 and adds no
  // block, and what an earlier one added is cleared here.
  if (--m_works) return;
  std::lock_guard lock(m_block_lock);
  m_blocks.clear();
}

size_t MappingManager::GetFileSize() {
  const size_t size = m_size.load(std::memory_order_acquire);
  if (size != kUnknownSize) return size;
  // The size is unknown only while the file is closed; entering a gate opens and measures it.
  const auto open = Enter(0);
  return m_size.load(std::memory_order_relaxed);
}

os::FileId MappingManager::GetFileId() {
  const auto open = Enter(0);
  return m_file.Id();
}

void MappingManager::UpdateFileSize(size_t size) {
  const AllGates closed(*this);
  if (!m_file.IsOpen()) return;  // measured when it is opened
  m_size = std::min<size_t>(size, m_file.Size());
  m_blocks.clear();
  ++m_version;
}

void MappingManager::Release() {
  const AllGates closed(*this);
  m_file.Close();
  m_size = kUnknownSize;
  m_blocks.clear();
  ++m_version;
}

// The shared pointer keeps the manager alive until EndWork, even if the filter is destroyed first.
FileWork::FileWork(const Filter* file) {
  if (const auto* mapped = dynamic_cast<const MappedFile*>(file)) m_manager = mapped->m_manager;
  if (m_manager) m_manager->BeginWork();
}

FileWork::~FileWork() {
  if (m_manager) m_manager->EndWork();
}

MappedFile::MappedFile(const UString& path) : MappedFile(std::make_shared<MappingManager>(path), path) {}

MappedFile::MappedFile(std::shared_ptr<MappingManager> manager, const UString& path)
    : PositionedFilter(16384, true),
      m_manager(std::move(manager)),
      m_path(path),
      m_reader(m_manager->NewReader()),
      m_version(m_manager->Version()) {}

size_t MappedFile::ReadBlock(unsigned char* to, size_t n) {
  constexpr size_t kSmall = 4096;  // as most objects are, and what is in memory costs little to come back for
  const bool goes_on = m_pos == m_end_of_window;
  // A jump to 70000 during work fetches at most 4096 bytes; if reading then goes on at 74096, the
  // full n is asked for.
  if (!goes_on && m_manager->IsAtWork()) n = std::min(n, kSmall);
  // Taken before the read: if the file changes in between, the window counts as old and is dropped
  // at the next seek. The other order could pass old bytes off as new.
  m_version = m_manager->Version();
  n = m_manager->Read(m_reader, m_pos, to, n, goes_on);
  m_end_of_window = m_pos + static_cast<ptrdiff_t>(n);
  return n;
}

void MappedFile::Seek(ptrdiff_t offset, ReferencePos origin) {
  const auto m_entire_file_size = static_cast<ptrdiff_t>(m_manager->GetFileSize());
  const ptrdiff_t tmp_offset = SeekTarget(offset, origin, m_entire_file_size);
  QOX_REQUIRE_AS("tmp_offset >= 0 && tmp_offset <= static_cast<Int64>(m_entire_file_size)",
                 tmp_offset >= 0 && tmp_offset <= m_entire_file_size, "File seek failed");
  if (m_version != m_manager->Version()) BufFilter::Reset();
  MoveTo(tmp_offset, true);
}

std::unique_ptr<Filter> MappedFile::CreateInputIterator() {
  std::unique_ptr<MappedFile> iterator(new MappedFile(m_manager, m_path));
  iterator->m_stream_length = m_stream_length;
  return iterator;
}

}  // namespace qox::Filters

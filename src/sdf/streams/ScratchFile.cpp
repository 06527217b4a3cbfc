#include "sdf/streams/ScratchFile.h"

#include <mutex>

#include "base/core/Exception.h"
#include "base/core/RefCountedBuffer.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/TempFile.h"

namespace qox::SDF {
namespace {

// Most streams are small, and a call of the system costs more than their data. So the last ones wait in a block of
// memory, which goes to the file when it is full. Each stream lies as a whole in one of the two.
//
//   0                 m_start                            m_start + m_size
//   | in the file     | in the block: complete streams   | room for the next one |
class ScratchStore final : public Filters::StdFile {
public:
  explicit ScratchStore(os::File& file)
      : StdFile(os::File::Duplicate(file.Descriptor()), UString(u"scratch")), m_file(file) {
    SetReadMode(true);
  }

  std::unique_ptr<Filters::Filter> ReadFrom(uint64_t offset) {
    std::unique_lock lock(m_lock);
    const bool is_waiting = offset >= m_start;
    m_is_lent |= is_waiting;
    auto reader = is_waiting ? std::make_unique<Filters::ExtSharedBufInputFilter>(m_block) : CreateInputIterator();
    reader->Seek(static_cast<ptrdiff_t>(is_waiting ? offset - m_start : offset), e_begin);
    return reader;
  }

  // What follows is for the only one who writes.
  uint64_t GetEnd() const noexcept { return m_start + m_size; }
  std::span<unsigned char> GetRoom(size_t filled) {  // of the room that he got before
    std::lock_guard lock(m_lock);
    m_size += filled;
    if (m_size == kBlockSize) EmptyBlock();
    return {m_block->data() + m_size, kBlockSize - m_size};
  }
  void EndStream(uint64_t start) {
    std::lock_guard lock(m_lock);
    if (start < m_start) EmptyBlock();
  }
  void DropStream(uint64_t start) noexcept {
    std::lock_guard lock(m_lock);
    m_size = start - std::min(start, m_start);
  }

private:
  static constexpr size_t kBlockSize = 1 << 16;

  void EmptyBlock() {
    RefPtr<RefCountedLargeBuffer> next = m_is_lent ? RefCountedLargeBuffer::Create(kBlockSize) : m_block;
    try {
      m_file.WriteAt(m_start, m_block->data(), m_size);
    } catch (const std::system_error&) {
      QOX_FAIL("Error writing to the file");
    }
    m_start += std::exchange(m_size, 0);
    m_block = std::move(next);
    m_is_lent = false;
  }

  os::File& m_file;
  std::mutex m_lock;
  RefPtr<RefCountedLargeBuffer> m_block = RefCountedLargeBuffer::Create(kBlockSize);
  uint64_t m_start = 0;
  size_t m_size = 0;
  bool m_is_lent = false;  // somebody may still read the block
};

}  // namespace

class ScratchFile::Writer final : public Filters::BufFilter {
public:
  Writer(ScratchStore& store, std::atomic<bool>& is_writing)
      : BufFilter(store.GetRoom(0), false), m_store(store), m_start(store.GetEnd()), m_is_writing(is_writing) {}
  ~Writer() override {
    if (!m_is_complete) m_store.DropStream(m_start);
    m_is_writing = false;
  }

  const char* GetName() const override { return "ScratchFile"; }
  ptrdiff_t Tell() override { return static_cast<ptrdiff_t>(m_store.GetEnd()) + (mp_pos - mp_buf_begin); }
  void Flush() override {
    Process();
    mp_pos = mp_buf_begin;
    m_store.EndStream(m_start);
    m_avail = Process();  // the room may have moved, and some encoders go on
    mp_pos = mp_buf_begin;
    m_is_complete = true;
  }

private:
  size_t Process() override {
    const size_t filled = mp_pos - std::exchange(mp_buf_begin, mp_pos);
    const std::span<unsigned char> room = m_store.GetRoom(filled);
    mp_buf_begin = room.data();
    mp_buf_end = mp_buf_begin + room.size();
    return m_buf_size = room.size();
  }

  ScratchStore& m_store;
  const uint64_t m_start;
  std::atomic<bool>& m_is_writing;
  bool m_is_complete = false;
};

std::unique_ptr<Filters::Filter> ScratchFile::Append() {
  if (m_is_writing.exchange(true)) return nullptr;
  try {
    if (!m_file.IsOpen()) m_file = CreateNamelessFile();
    if (m_file.IsOpen()) {
      if (!m_reader) m_reader = std::make_unique<ScratchStore>(m_file);
      return std::make_unique<Writer>(static_cast<ScratchStore&>(*m_reader), m_is_writing);
    }
  } catch (const std::exception&) {  // memory does as well
  }
  m_is_writing = false;
  return nullptr;
}

std::unique_ptr<Filters::Filter> ScratchFile::ReadFrom(uint64_t offset) const {
  QOX_REQUIRE(m_reader, "The document has no new streams");
  return static_cast<ScratchStore&>(*m_reader).ReadFrom(offset);
}

}  // namespace qox::SDF

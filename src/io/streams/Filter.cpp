/*
 * Gives filters their common ground: ownership of the attached filter, errors for calls a derived
 * class doesn't support, and writing the remaining data to a file. BufFilter lends out parts of
 * one buffer: Consume moves mp_pos and lowers m_avail, and Process is called when m_avail is 0.
 * WriteToFile reads through an iterator where there is one, which leaves this filter's position
 * alone, and takes another way when the target is the very file its source reads.
 */
#include "io/streams/Filter.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"
#include "io/streams/StdFile.h"

namespace qox::Filters {
namespace {

// Nothing when the filter has no readers of its own.
std::unique_ptr<Filter> IteratorAt(Filter& filter, ptrdiff_t position) {
  std::unique_ptr<Filter> iterator;
  try {
    // The default implementation raises an error, which is swallowed here; WriteToFile then reads
    // the filter itself.
    iterator = filter.CreateInputIterator();
    if (iterator->CanSeek()) iterator->Seek(position, Filter::e_begin);
  } catch (const Common::Exception&) {
  }
  return iterator;
}

// Writes beside the file first: it may be the one that the source reads.
void ReplaceWith(Filter& source, const UString& path) {
  const std::string target = path.ConvertToUtf8();
  std::string draft = os::MakeNeighbour(target, ".XXXXXX");
  // mkostemp writes the real name over the X's, so draft must be writable and afterwards names the
  // file to rename or unlink.
  os::File file = os::File::Adopt(mkostemp(draft.data(), O_CLOEXEC));
  QOX_REQUIRE(file.IsOpen(), "Unable to open the file: %s", draft.c_str());
  try {
    StdFile sink(std::move(file), path);
    // Ends with a flush of the sink, which has to happen before the draft takes the target's
    // place.
    CopyToFilter(source, sink);
    os::ReplaceFile(draft, target);
  } catch (...) {
    unlink(draft.c_str());
    throw;
  }
}

// To the old end of the file, which the source reads and which grows meanwhile.
void AppendToItself(Filter& source, Filter& file) {
  // The amount is fixed before the first write: at 200 in a file of 1000 bytes, 800 are copied.
  // Without a limit the source would go on to read what was just appended. A rest of 0 must be
  // skipped, since CopyToFilter takes 0 as no limit.
  const size_t rest = GetFilterSize(source) - source.Tell();
  if (rest) CopyToFilter(source, file, rest);
}

}  // namespace

Filter::Filter(std::unique_ptr<Filter> attached) noexcept : m_attached(std::move(attached)) {}

Filter::~Filter() = default;

void Filter::AttachFilter(std::unique_ptr<Filter> filter) {
  // Two owners of one object meet here. A move would delete the object and keep a dangling pointer
  // to it.
  if (filter == m_attached) {
    (void)filter.release();  // owned already
  } else {
    m_attached = std::move(filter);
  }
}

// Leaves null behind, so Attached raises an error until another filter is attached.
std::unique_ptr<Filter> Filter::ReleaseAttachedFilter() { return std::move(m_attached); }

Filter* Filter::GetAttachedFilter() const { return m_attached.get(); }

Filter& Filter::Attached() const {
  QOX_REQUIRE(m_attached, "No filter is attached");
  return *m_attached;
}

Filter* Filter::GetSourceFilter() {
  Filter* last = this;
  while (Filter* next = last->GetAttachedFilter()) last = next;
  return last;
}

void Filter::Seek(ptrdiff_t, ReferencePos) { QOX_FAIL("Seek is not supported by this filter"); }

ptrdiff_t Filter::Tell() { QOX_FAIL("Tell is not supported by this filter"); }

std::unique_ptr<Filter> Filter::CreateInputIterator() {
  QOX_FAIL("CreateInputIterator() is not supported by this filter (\"%s\")", GetName());
}

const UString& Filter::GetFilePath() const {
  static const UString kNone;
  return kNone;
}

size_t Filter::Truncate(size_t) { QOX_FAIL("Truncate() is not supported by this filter"); }

void Filter::SetReadMode(bool) { QOX_FAIL("Not supported call"); }

// Measures an iterator, so that this filter doesn't move. The result is 0 when the iterator can't
// seek.
size_t Filter::GetTotalSize() { return GetFilterSizeIfSeekable(*CreateInputIterator()); }

void Filter::FlushAll() {
  // Goes from this filter towards the end of the chain, because a flush may push bytes into the
  // next filter, which is then flushed after it.
  for (Filter* filter = this; filter; filter = filter->GetAttachedFilter()) filter->Flush();
}

void Filter::WriteToFile(const UString& path, bool append) {
  const ptrdiff_t position = CanSeek() ? Tell() : 0;
  const std::unique_ptr<Filter> iterator = IteratorAt(*this, position);
  Filter* self = iterator ? iterator.get() : this;
  QOX_REQUIRE_AS("self != 0 && self->IsInputFilter()", self != 0 && self->IsInputFilter(),
                 "Cannot write output filter to file.");

  // The path is asked of the last filter in the chain, as a decoder on top may have none of its
  // own.
  const UString& own_path = self->GetSourceFilter()->GetFilePath();
  const bool same_file = !own_path.Empty() && PathCompare(own_path, path);
  if (same_file && !append) {
    ReplaceWith(*self, path);
  } else {
    StdFile file(path, append ? StdFile::e_append_mode : StdFile::e_write_mode);
    if (same_file && self->CanSeek()) {
      AppendToItself(*self, file);
    } else {
      CopyToFilter(*self, file);
    }
  }
  // Needed only when the filter itself was read; an iterator has its own position.
  if (self == this && CanSeek()) Seek(position, e_begin);
}

size_t GetFilterSizeIfSeekable(Filter& filter) { return filter.CanSeek() ? GetFilterSize(filter) : 0; }

size_t GetFilterSize(Filter& filter) {
  const ptrdiff_t position = filter.Tell();
  filter.Seek(0, Filter::e_end);
  const ptrdiff_t size = filter.Tell();
  filter.Seek(position, Filter::e_begin);
  return size;
}

BufFilter::BufFilter(std::unique_ptr<Filter> attached, size_t buffer_size, bool is_input)
    : BufFilter({new unsigned char[buffer_size], buffer_size}, is_input) {
  // The constructor above treats the memory as somebody else's; from here the destructor deletes
  // it.
  m_owns_buffer = true;
  m_attached = std::move(attached);
}

// Input starts with nothing available, so the first Size or Begin calls Process. Output starts
// with the whole buffer free.
BufFilter::BufFilter(std::span<unsigned char> memory, bool is_input) noexcept
    : m_is_input(is_input),
      m_owns_buffer(false),
      mp_buf_begin(memory.data()),
      mp_buf_end(mp_buf_begin + memory.size()),
      m_buf_size(memory.size()),
      mp_pos(is_input ? mp_buf_end : mp_buf_begin),
      m_avail(is_input ? 0 : m_buf_size) {}

BufFilter::~BufFilter() {
  if (m_owns_buffer) delete[] mp_buf_begin;
}

unsigned char* BufFilter::Begin() {
  if (m_avail == 0) {
    // Process still sees the old mp_pos, which goes back to the start only afterwards. After a 0
    // the window stays empty and the next call asks again.
    m_avail = Process();
    mp_pos = mp_buf_begin;
  }
  return mp_pos;
}

size_t BufFilter::Size() {
  if (m_avail == 0) Begin();
  return m_avail;
}

void BufFilter::Consume(size_t n) {
  n = std::min(n, m_avail);  // two readers may hand back the same bytes
  m_count += n;
  m_avail -= n;
  mp_pos += n;
}

size_t BufFilter::SetCount(size_t n) { return std::exchange(m_count, n); }

// Drops unread or unwritten bytes without calling Process; the attached filter is not touched.
void BufFilter::Reset() {
  m_count = 0;
  m_avail = m_is_input ? 0 : m_buf_size;
  mp_pos = m_is_input ? mp_buf_end : mp_buf_begin;
}

}  // namespace qox::Filters

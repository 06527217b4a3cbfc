/*
 * Reads and writes files through the window of PositionedFilter, with an explicit offset for each
 * block. That lets a filter and its iterators share one open file while each keeps its own
 * position and buffer. Bytes written stay in the window until a flush, so whatever looks at the
 * file's size, moves the position or changes the mode flushes first. The functions at the end
 * handle whole files on top of this class.
 */
#include "io/streams/StdFile.h"

#include <algorithm>

#include "base/core/Exception.h"
#include "base/sys/PathOps.h"
#include "io/streams/FilterRW.h"

namespace qox::Filters {
namespace {

os::OpenMode SystemMode(StdFile::OpenMode mode) {
  switch (mode) {
    case StdFile::e_write_mode:
      return os::OpenMode::kWrite;
    case StdFile::e_append_mode:
      return os::OpenMode::kAppend;
    case StdFile::e_rw_mode:
      return os::OpenMode::kUpdate;
    default:
      return os::OpenMode::kRead;
  }
}

// Made absolute so that the name still fits after the working directory changes. A system error
// becomes the library's own exception, which callers here catch.
UString AbsolutePath(const UString& path) {
  try {
    return UString(PathOps::GetAbsolutePath(path.View()).GetStringRef());
  } catch (const std::system_error&) {
    QOX_FAIL("Invalid filename");
  }
}

os::File DescriptorOf(std::FILE* stream) {
  // What the caller's stream still buffers has to reach the file before this filter reads or
  // writes there. The duplicate can be closed without closing his descriptor.
  std::fflush(stream);
  return os::File::Duplicate(fileno(stream));
}

}  // namespace

StdFile::StdFile(const UString& path, OpenMode mode, size_t buffer_size)
    : PositionedFilter(buffer_size, mode == e_read_mode), m_original_mode(mode), m_fname(AbsolutePath(path)) {
  const std::string name = m_fname.ConvertToUtf8();
  std::error_code error;
  m_file = std::make_shared<os::File>(name, SystemMode(mode), error);
  QOX_REQUIRE_AS("m_stream != NULL", m_file->IsOpen(), "Unable to open the file: %s", name.c_str());
  // Tell counts from the start of the file, so appending to a file of 500 bytes begins at 500.
  if (mode == e_append_mode) m_count = m_pos = m_file->Size();
}

StdFile::StdFile(os::File file, const UString& path)
    : PositionedFilter(kBufferSize, false),
      m_file(std::make_shared<os::File>(std::move(file))),
      m_original_mode(e_rw_mode),
      m_fname(path) {}

StdFile::StdFile(std::FILE* stream, const UString& path) : StdFile(DescriptorOf(stream), path) {}

// An iterator of an output filter gets e_read_mode, so it can't be switched to writing. One made
// from an input filter keeps the original mode and also the limit on the bytes still to be read.
StdFile::StdFile(const StdFile& origin)
    : PositionedFilter(origin.m_buf_size, true),
      m_file(origin.m_file),
      m_original_mode(origin.m_is_input ? origin.m_original_mode : e_read_mode),
      m_fname(origin.m_fname) {
  m_pos = origin.m_pos;
  if (origin.m_is_input) m_stream_length = origin.m_stream_length;
}

StdFile::~StdFile() {
  // This can't be left to the base's destructor: by then WriteBlock would no longer be the one of
  // this class.
  if (m_is_input || mp_pos == mp_buf_begin) return;
  try {
    Flush();
  } catch (const std::exception&) {
    // told to those who flush
  }
}

size_t StdFile::ReadBlock(unsigned char* to, size_t n) {
  try {
    return m_file->ReadAt(m_pos, to, n);
  } catch (const std::system_error& error) {
    const std::string message = std::string("Error reading from the file: ") + error.what();
    // A type of its own lets callers tell a failed read from other errors.
    throw Common::ReadFailure({"false", __LINE__, __FILE__, __PRETTY_FUNCTION__, message.c_str(), 0});
  }
}

void StdFile::WriteBlock(ptrdiff_t position, const unsigned char* from, size_t n) {
  // Without this, a flush with nothing waiting would move m_pos to the end of a file opened for
  // appending.
  if (n == 0) return;
  try {
    if (m_original_mode == e_append_mode) {
      // Others may have made the file longer since the last write, so the end is looked up each
      // time. With 500 bytes there and 20 to write, they go to 500 and m_pos becomes 520.
      position = m_file->Size();
      m_pos = position + n;
    }
    m_file->WriteAt(position, from, n);
  } catch (const std::system_error&) {
    QOX_REQUIRE_AS("count_bytes == bytes_to_write", false, "Error writing to the file");
  }
}

void StdFile::Seek(ptrdiff_t offset, ReferencePos origin) {
  // The waiting bytes must be in the file before its size is taken, and before MoveTo drops the
  // window. A target past the end is allowed.
  Flush();
  const ptrdiff_t target = SeekTarget(offset, origin, origin == e_end ? m_file->Size() : 0);
  if (target < 0) {
    QOX_FAIL("File seek failed. %s, size=%lld, origin=%lld, offset=%lld", m_fname.ConvertToUtf8().c_str(),
             static_cast<long long>(m_avail), static_cast<long long>(origin), static_cast<long long>(offset));
  }
  MoveTo(target);
}

std::unique_ptr<Filter> StdFile::CreateInputIterator() {
  QOX_REQUIRE(m_is_input || !m_fname.Empty(), "CreateInputIterator is not supported by this filter");
  // The iterator reads from the file, not from this buffer, so it would miss the waiting bytes.
  Flush();
  return std::unique_ptr<Filter>(new StdFile(*this));
}

// The length tells whether the file could be cut or extended.
size_t StdFile::Truncate(size_t new_size) {
  QOX_REQUIRE(!m_is_input, "Cannot truncate a read-only filter");
  Flush();
  try {
    // A failure is not reported as an error; the caller compares the returned length with what he
    // asked for.
    m_file->Truncate(new_size);
  } catch (const std::system_error&) {
  }
  const size_t length = m_file->Size();
  // After a cut to 500, a position of 900 becomes 500; one inside the file stays.
  MoveTo(std::min<ptrdiff_t>(m_pos, length));
  return length;
}

void StdFile::SetReadMode(bool read) {
  QOX_REQUIRE_AS("m_original_stream_open_mode == e_rw_mode || m_original_stream_open_mode == e_append_mode",
                 read == m_is_input || CanSetReadMode(), "This file stream cannot switch read/write modes");
  // Must come before m_is_input changes, since Flush does nothing for an input filter.
  Flush();
  m_is_input = read;
  // The base's Reset is called by name. The one of PositionedFilter would, after a switch to
  // writing, take the bytes already read for unwritten ones and move m_pos back over them.
  BufFilter::Reset();
}

void FileIntoBufferChecked(const UString& path, std::vector<unsigned char>& out) {
  const std::string name = path.ConvertToUtf8();
  QOX_REQUIRE_AS("boost::filesystem::exists(ConvertUStringToPath(filename))", PathOps::Exists(name),
                 "file does not exist");
  StdFile file(path, StdFile::e_read_mode);
  std::vector<unsigned char> bytes(GetFilterSize(file));
  const size_t read = FilterReader(file).Read(bytes.data(), bytes.size());
  const size_t file_size = bytes.size();
  QOX_REQUIRE(read == file_size, "read in an unexpected number of bytes");
  // The caller's vector changes only here, so after an error it holds what it held before.
  out.swap(bytes);
}

bool FileIntoBuffer(const UString& path, std::vector<unsigned char>& out) {
  try {
    FileIntoBufferChecked(path, out);
    // Only the library's own exceptions become false; others go on to the caller.
    return true;
  } catch (const Common::Exception&) {
    return false;
  }
}

bool FileIntoBuffer(const char* utf8_path, std::vector<unsigned char>& out) {
  return FileIntoBuffer(UString(StringRef(utf8_path)), out);
}

bool WriteBufferToFile(const UString& path, const unsigned char* data, size_t size) {
  try {
    StdFile file(path, StdFile::e_write_mode);
    FilterWriter writer(file);
    writer.WriteBuffer(data, size);
    // The destructor swallows write errors, so without this flush a full disk could go unnoticed
    // and the answer would be true.
    writer.Flush();
    return true;
  } catch (const Common::Exception&) {
    return false;
  }
}

void CreateZeroFilledFile(const UString& path, size_t size) {
  StdFile file(path, StdFile::e_write_mode);
  size_t length = file.Truncate(size);
  if (length >= size) return;
  // A file system that can't extend files gets the zeros written.
  file.Seek(0, Filter::e_end);
  FilterWriter writer(file);
  for (; length < size; ++length) writer.WriteUChar(0);
  writer.Flush();
}

// Compares the identity of the files, not the text: two spellings of one file are equal, while a
// path to a missing file doesn't even equal itself.
bool PathCompare(const UString& a, const UString& b) {
  os::FileId id_a, id_b;
  return (a.Empty() && b.Empty()) ||
         (os::GetFileId(a.ConvertToUtf8(), id_a) && os::GetFileId(b.ConvertToUtf8(), id_b) && id_a == id_b);
}

}  // namespace qox::Filters

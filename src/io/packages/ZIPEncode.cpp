/*
 * Data written into this filter gather in its buffer; Process passes them through Deflate if the
 * entry is compressed, and Store encrypts them if there is a password and hands them to m_writer.
 * BeginEntry writes a local header whose sizes and checksum are still 0, and EndEntry goes back to
 * write it again with the real values. m_entries remembers each entry for the directory, which
 * Finish puts behind the data, so without Finish the output is no complete archive.
 */
#include "io/packages/ZIPEncode.h"

#include <zlib.h>

#include <algorithm>
#include <ctime>

#include "base/core/Exception.h"
#include "io/codecs/Codecs.h"
#include "os/Random.h"

namespace qox::Filters::zipencode {
namespace {

constexpr size_t kBufferSize = 16384;
constexpr uint32_t kSaturated = 0xFFFFFFFF;
constexpr uint16_t kVersion = 20;
constexpr uint32_t kRegularFile = 0x81B40000;  // Unix mode 0100664

uint32_t Saturate(uint64_t value) { return static_cast<uint32_t>(std::min<uint64_t>(value, kSaturated)); }

// Little-endian fields of a record.
class Record {
public:
  Record& U16(uint16_t v) { return Put(v, 2); }
  Record& U32(uint32_t v) { return Put(v, 4); }
  Record& U64(uint64_t v) { return Put(v, 8); }
  Record& Text(const std::string& text) {
    m_bytes += text;
    return *this;
  }
  const std::string& Bytes() const { return m_bytes; }
  void Write(FilterWriter& out) const { out.WriteString(StringRef(m_bytes)); }

private:
  Record& Put(uint64_t v, int size) {
    for (int i = 0; i < size; ++i) m_bytes += static_cast<char>(v >> 8 * i);
    return *this;
  }
  std::string m_bytes;
};

void SetTimeToNow(FileEntry& entry) {
  const std::time_t now = std::time(nullptr);
  std::tm t;
  QOX_REQUIRE(localtime_r(&now, &t), "could not convert calendar time to local time");
  // 13:45:31 gives 26624 + 1440 + 15 = 28079; the odd second is lost.
  entry.dos_time = static_cast<uint16_t>(t.tm_hour << 11 | t.tm_min << 5 | t.tm_sec / 2);
  // The year has only seven bits, hence the remainder. tm_year counts from 1900 and tm_mon from 0.
  entry.dos_date = static_cast<uint16_t>((t.tm_year - 80) % 128 << 9 | (t.tm_mon + 1) << 5 | t.tm_mday);
}

// The extra field with those values that don't fit into the 32 bits of the header
std::string Zip64Block(const FileEntry& entry) {
  Record values;
  // The format fixes this order. A reader tells which values are present by the header fields that
  // Saturate has set to 0xFFFFFFFF. If only the uncompressed size is too large, the field takes 4
  // + 8 = 12 bytes.
  for (uint64_t value : {entry.uncompressed_size, entry.compressed_size, entry.local_header_offset})
    if (value > kSaturated) values.U64(value);
  if (values.Bytes().empty()) return {};
  return Record().U16(1).U16(static_cast<uint16_t>(values.Bytes().size())).Text(values.Bytes()).Bytes();
}

}  // namespace

ZIPEncode::ZIPEncode(Filter* output)
    : BufFilter(nullptr, kBufferSize, false),
      m_level(GetDefaultFlateCompressionLevel()),
      m_output(output),
      m_stream(std::make_unique<z_stream>()),
      m_deflated(kBufferSize) {
  if (output) m_writer.AttachFilter(*output);
}

ZIPEncode::~ZIPEncode() {
  // This only frees the state of zlib. An entry still open is not completed, and no directory is
  // written.
  if (m_entry_open) deflateEnd(m_stream.get());
}

void ZIPEncode::AttachFilter(std::unique_ptr<Filter> output) {
  m_output = output.get();
  BufFilter::AttachFilter(std::move(output));
  if (m_output) m_writer.AttachFilter(*m_output);
}

void ZIPEncode::BeginEntry(const std::string& name) {
  // Must come first: it moves the writer back to the end of the previous entry's data, where the
  // new header belongs.
  EndEntry();
  QOX_REQUIRE(name.size() <= UINT16_MAX, "The name of a ZIP entry is too long");
  FileEntry entry;
  entry.name = name;
  // The method, like m_encrypting below, is fixed here for the whole entry, so a change of
  // m_method or m_password while it is open counts only from the next one.
  entry.method = m_method;
  entry.local_header_offset = m_writer.Tell();
  SetTimeToNow(entry);
  m_entries.push_back(entry);
  m_encrypting = !m_password.empty();
  WriteLocalHeader(entry);
  if (m_encrypting) StartEncryption(name);
  Reset();
  if (m_method != 0) {
    *m_stream = {};
    // Negative window bits make zlib write bare deflate data without its own header and checksum,
    // as ZIP demands.
    if (deflateInit2(m_stream.get(), std::clamp(m_level, -1, 9), Z_DEFLATED, -MAX_WBITS, 8, Z_DEFAULT_STRATEGY) != Z_OK)
      throw std::bad_alloc();
  }
  m_entry_open = true;
}

// The key mixes the password with the end of the entry's name.
void ZIPEncode::StartEncryption(const std::string& name) {
  unsigned char key[16] = {};
  for (size_t i = 0; i < 16; ++i) {
    if (i < m_password.size()) key[i] |= static_cast<unsigned char>(m_password[i]);
    if (name.size() + i >= 16) key[i] |= static_cast<unsigned char>(name[name.size() + i - 16]);
  }
  AesExpandKey128(key, &m_key);
  os::FillRandom(m_vector, sizeof m_vector);
  m_writer.WriteBuffer(m_vector, sizeof m_vector);
  m_carry.clear();
}

size_t ZIPEncode::Process() {
  if (!m_entry_open) return 0;
  const auto size = static_cast<uInt>(mp_pos - mp_buf_begin);
  if (m_entries.back().method != 0) {
    m_stream->next_in = mp_buf_begin;
    m_stream->avail_in = size;
    Deflate(Z_NO_FLUSH);
  } else {
    Store(mp_buf_begin, size);
  }
  // Taken over the data before compression, buffer by buffer, starting from 0. An encrypted entry
  // keeps the 0.
  if (!m_encrypting) m_entries.back().crc = static_cast<uint32_t>(crc32(m_entries.back().crc, mp_buf_begin, size));
  return m_buf_size;
}

void ZIPEncode::Deflate(int flush) {
  int result;
  do {
    m_stream->next_out = m_deflated.data();
    m_stream->avail_out = static_cast<uInt>(m_deflated.size());
    result = deflate(m_stream.get(), flush);
    QOX_REQUIRE(result == Z_OK || result == Z_STREAM_END || result == Z_BUF_ERROR, "Error encoding a Flate stream");
    Store(m_deflated.data(), m_deflated.size() - m_stream->avail_out);
  } while (flush == Z_FINISH ? result != Z_STREAM_END : m_stream->avail_out == 0);
}

void ZIPEncode::Store(const unsigned char* data, size_t size) {
  if (m_encrypting)
    StoreEncrypted(data, size);
  else
    m_writer.WriteBuffer(data, size);
}

void ZIPEncode::StoreEncrypted(const unsigned char* data, size_t size) {
  m_carry.insert(m_carry.end(), data, data + size);
  // Only whole blocks can be encrypted. Of 20 bytes, 16 are written and 4 stay in m_carry for the
  // next call, so fewer than 16 bytes are ever left over.
  const size_t whole = m_carry.size() / 16 * 16;
  AesCbcEncrypt(&m_key, m_carry.data(), m_carry.data(), whole, m_vector);
  m_writer.WriteBuffer(m_carry.data(), whole);
  m_carry.erase(m_carry.begin(), m_carry.begin() + static_cast<ptrdiff_t>(whole));
}

void ZIPEncode::EndData() {
  // The rest of the buffer goes out while the entry still counts as open, since Process ignores
  // data otherwise.
  Process();
  m_entry_open = false;
  if (m_entries.back().method != 0) {
    // Frees the state of zlib even if the last Deflate throws. m_entry_open is false by now, so
    // the destructor does not free it a second time.
    const std::unique_ptr<z_stream, int (*)(z_stream*)> end(m_stream.get(), deflateEnd);
    m_stream->avail_in = 0;
    Deflate(Z_FINISH);
  }
  if (m_encrypting) {
    // With 4 bytes left over, 12 bytes of value 12 are added; with none, a whole block of 16 bytes
    // of value 16, so that a reader always finds padding to remove.
    const size_t padding = 16 - m_carry.size();
    const std::vector<unsigned char> block(padding, static_cast<unsigned char>(padding));
    StoreEncrypted(block.data(), padding);
  }
}

void ZIPEncode::EndEntry() {
  if (!m_entry_open) return;
  EndData();
  FileEntry& entry = m_entries.back();
  const auto end = m_writer.Tell();
  entry.uncompressed_size = Count();
  // 30 is the fixed part of the local header, which has no extra field. With a password the size
  // includes the vector: 5 stored bytes give 16 + 16 = 32.
  entry.compressed_size = end - entry.local_header_offset - 30 - entry.name.size();
  m_writer.Seek(static_cast<ptrdiff_t>(entry.local_header_offset), e_begin);
  // The name is unchanged, so the new header has the length of the old one and does not touch the
  // data behind it.
  WriteLocalHeader(entry);
  m_writer.Seek(end, e_begin);
}

void ZIPEncode::RemoveLastEntry() {
  if (m_entry_open) EndData();
  if (m_entries.empty()) return;
  // Noted after EndData, which may still write. Finish needs it to tell whether old bytes remain
  // behind the archive.
  m_high_water = std::max<uint64_t>(m_high_water, m_writer.Tell());
  m_writer.Seek(static_cast<ptrdiff_t>(m_entries.back().local_header_offset), e_begin);
  m_entries.pop_back();
}

void ZIPEncode::WriteLocalHeader(const FileEntry& entry) {
  Record()
      .Text("PK\3\4")
      .U16(kVersion)
      .U16(0)
      .U16(entry.method)
      .U16(entry.dos_time)
      .U16(entry.dos_date)
      .U32(entry.crc)
      .U32(static_cast<uint32_t>(entry.compressed_size))
      .U32(static_cast<uint32_t>(entry.uncompressed_size))
      .U16(static_cast<uint16_t>(entry.name.size()))
      .U16(0)
      .Text(entry.name)
      .Write(m_writer);
  m_writer.Flush();
}

void ZIPEncode::WriteDirectoryEntry(const FileEntry& entry) {
  const std::string extra = Zip64Block(entry);
  Record()
      .Text("PK\1\2")
      .U16(kVersion)
      .U16(kVersion)
      .U16(0)
      .U16(entry.method)
      .U16(entry.dos_time)
      .U16(entry.dos_date)
      .U32(entry.crc)
      .U32(Saturate(entry.compressed_size))
      .U32(Saturate(entry.uncompressed_size))
      .U16(static_cast<uint16_t>(entry.name.size()))
      .U16(static_cast<uint16_t>(extra.size()))
      .U16(0)  // comment
      .U16(0)  // disk
      .U16(0)  // internal attributes
      .U32(kRegularFile)
      .U32(Saturate(entry.local_header_offset))
      .Text(entry.name)
      .Text(extra)
      .Write(m_writer);
}

void ZIPEncode::WriteZip64End(uint64_t offset, uint64_t size) {
  // The position is taken before the record is written, because the locator after it must point to
  // its start.
  const uint64_t position = m_writer.Tell(), count = m_entries.size();
  // 44 is the size of the record without its signature and this size field: 56 - 12.
  Record().Text("PK\6\6").U64(44).U16(45).U16(45).U32(0).U32(0).U64(count).U64(count).U64(size).U64(offset).Write(
      m_writer);
  Record().Text("PK\6\7").U32(0).U64(position).U32(1).Write(m_writer);
}

uint64_t ZIPEncode::Finish() {
  if (!m_output) return 0;
  EndEntry();
  const uint64_t offset = m_writer.Tell();
  for (const FileEntry& entry : m_entries) WriteDirectoryEntry(entry);
  const uint64_t size = m_writer.Tell() - offset;
  const bool zip64 = offset > kSaturated || size > kSaturated || m_entries.size() > UINT16_MAX;
  if (zip64) WriteZip64End(offset, size);

  // In a ZIP64 archive these fields are all ones, which sends a reader to the ZIP64 record for the
  // real values.
  const uint16_t disk = zip64 ? 0xFFFF : 0, count = zip64 ? 0xFFFF : static_cast<uint16_t>(m_entries.size());
  // The length field of the comment has 16 bits; what exceeds 65535 bytes is cut off.
  m_comment.resize(std::min<size_t>(m_comment.size(), UINT16_MAX));
  Record end;
  end.Text("PK\5\6").U16(disk).U16(disk).U16(count).U16(count);
  end.U32(zip64 ? kSaturated : static_cast<uint32_t>(size)).U32(zip64 ? kSaturated : static_cast<uint32_t>(offset));
  end.U16(static_cast<uint16_t>(m_comment.size())).Text(m_comment).Write(m_writer);
  m_writer.Flush();

  const uint64_t length = m_writer.Tell();
  m_entries.clear();
  m_comment.clear();
  // If the output reached 9000 when an entry was removed and the archive ends at 7000, the result
  // is 7000; if it ends at 9500, everything old is overwritten and the result is 0.
  return std::exchange(m_high_water, 0) > length ? length : 0;
}

}  // namespace qox::Filters::zipencode

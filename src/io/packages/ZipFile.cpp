/*
 * Reads ZIP archives from their end: the constructor looks for the end record, follows it to the
 * directory, through the ZIP64 records where needed, and keeps the entries with an index by
 * normalized name. FindEntry works on that index alone. GetEntryStream goes back to the source for
 * the local header and returns a separate filter over the entry's data. m_reader is shared by all
 * these steps, so each of them seeks before it reads.
 */
#include "io/packages/ZipFile.h"

#include <algorithm>
#include <cstring>
#include <optional>

#include "base/core/Ascii.h"
#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "io/codecs/Codecs.h"
#include "io/streams/StdFile.h"

namespace qox::Filters::zip {
namespace {

constexpr char kEndSignature[] = "PK\5\6";
constexpr char kLocatorSignature[] = "PK\6\7";

// The fixed part of a record. What the source no longer has reads as 0xFF.
template <size_t N>
class Record {
public:
  explicit Record(FilterReader& reader) {
    // A record beyond the end thus fails in later checks: a directory entry there has a name
    // length of 65535, which ReadText cannot fill.
    std::memset(m_bytes, 0xFF, N);
    reader.Read(m_bytes, N);
  }
  uint16_t U16(size_t at) const { return Get<uint16_t>(at); }
  uint32_t U32(size_t at) const { return Get<uint32_t>(at); }
  uint64_t U64(size_t at) const { return Get<uint64_t>(at); }

private:
  template <class T>
  T Get(size_t at) const {
    T value = 0;
    for (size_t i = sizeof(T); i-- > 0;) value = static_cast<T>(value << 8 | m_bytes[at + i]);
    return value;
  }
  unsigned char m_bytes[N];
};

std::string ReadText(FilterReader& reader, uint16_t length) {
  std::string text(length, '\0');
  QOX_REQUIRE(reader.Read(reinterpret_cast<unsigned char*>(text.data()), length) == length,
              "Unable to process the zip package.");
  return text;
}

std::string IndexKey(std::string name) {
  // "Word\Document.xml" and "word/document.xml" get the same key, so lookups ignore case and the
  // kind of slash.
  std::ranges::replace(name, '\\', '/');
  return ToLower(std::move(name));
}

// The last place before `end` where the four bytes of `signature` start. Most lie in the first window.
std::optional<uint64_t> FindBackwards(FilterReader& reader, uint64_t end, const char* signature) {
  constexpr size_t kWindow = 65536;
  std::string window;
  while (end >= 4) {
    const uint64_t start = end > kWindow ? end - kWindow : 0;
    window.resize(end - start);
    reader.Seek(static_cast<ptrdiff_t>(start), Filter::e_begin);
    QOX_REQUIRE(reader.Read(reinterpret_cast<unsigned char*>(window.data()), window.size()) == window.size(),
                "Error reading Package file");
    if (const size_t found = window.rfind(signature, std::string::npos, 4); found != std::string::npos)
      return start + found;
    if (start == 0) break;
    // The windows overlap by three bytes, so that a signature across their border is found. With
    // 100000 bytes the first window starts at 34464 and the second ends at 34467, which covers a
    // signature starting at 34463.
    end = start + 3;
  }
  return std::nullopt;
}

// Takes the 64-bit values of the extra field for those that did not fit into 32 bits.
void ReadZip64Block(StringRef extra, FileEntry& entry) {
  while (extra.size() >= 4) {
    const unsigned char* p = extra.Bytes();
    const uint32_t id = p[0] | p[1] << 8;
    // A size that claims more than is left is cut down to the rest.
    const uint32_t size = std::min<uint32_t>(p[2] | p[3] << 8, extra.size() - 4);
    extra.TakeFront(4);
    StringRef block = extra.TakeFront(size);
    if (id != 1) continue;
    // The block holds values only for the fields that are 0xFFFFFFFF, in this order. If the
    // compressed size fits into 32 bits and the other two do not, the first 8 bytes are the
    // uncompressed size and the next 8 the offset.
    for (uint64_t* value : {&entry.uncompressed_size, &entry.compressed_size, &entry.local_header_offset}) {
      if (*value != 0xFFFFFFFF || block.size() < 8) continue;
      std::memcpy(value, block.TakeFront(8).data(), 8);
    }
    return;
  }
}

FileEntry ReadDirectoryEntry(FilterReader& reader) {
  const Record<46> record(reader);
  FileEntry entry;
  entry.method = record.U16(10);
  entry.dos_time = record.U16(12);
  entry.dos_date = record.U16(14);
  entry.crc = record.U32(16);
  entry.compressed_size = record.U32(20);
  entry.uncompressed_size = record.U32(24);
  entry.local_header_offset = record.U32(42);
  // Name, extra field and comment follow the 46 fixed bytes in this order. All three are read,
  // even if empty, so that the reader then stands at the next entry.
  entry.name = ReadText(reader, record.U16(28));
  QOX_REQUIRE(!entry.name.empty(), "PackagePart name is empty");
  ReadZip64Block(ReadText(reader, record.U16(30)), entry);
  entry.comment = ReadText(reader, record.U16(32));
  return entry;
}

}  // namespace

ZipFile::ZipFile(const std::string& path)
    : ZipFile(std::make_unique<StdFile>(UString(path, UString::e_src_utf8), StdFile::e_read_mode, 65536)) {}

ZipFile::ZipFile(std::unique_ptr<Filter> source) : m_source(std::move(source)), m_reader(*m_source) {
  // A source without a usable directory makes the constructor raise, so a finished object can be
  // searched at once.
  ReadDirectory(FindDirectory());
}

ZipFile::Directory ZipFile::FindDirectory() {
  const uint64_t size = m_reader.TotalFilterSize();
  const uint64_t end_record = FindBackwards(m_reader, size, kEndSignature).value_or(0);
  // An end record at offset 0 has no directory before it and is refused like a missing one.
  QOX_REQUIRE(end_record != 0, "File is not valid Package file");
  m_reader.Seek(static_cast<ptrdiff_t>(end_record), Filter::e_begin);
  const Record<22> end(m_reader);
  const uint16_t this_disk = end.U16(4), directory_disk = end.U16(6);
  QOX_REQUIRE(this_disk == 0xFFFF || directory_disk == 0xFFFF || (this_disk == 0 && directory_disk <= 1),
              "File is not valid: ZIP cannot be split into disks");
  const Directory plain{end.U32(16), end.U16(10)};
  const bool must_be_zip64 = plain.offset == 0xFFFFFFFF;
  // Any field with all bits set may point to ZIP64. Only the offset proves it here: a count of
  // 0xFFFF can also be real, as in an archive of exactly 65535 entries, and then a missing locator
  // just means that the plain values hold.
  if (!must_be_zip64 && plain.count != 0xFFFF && end.U32(12) != 0xFFFFFFFF) return plain;

  // The locator lies right before the end record, unless somebody put something between them.
  uint64_t near = end_record >= 20 ? end_record - 20 : 0;
  m_reader.Seek(static_cast<ptrdiff_t>(near), Filter::e_begin);
  // The signature "PK\6\7" read as a little-endian number.
  if (Record<4>(m_reader).U32(0) != 0x07064b50) {
    if (!must_be_zip64) return plain;
    const std::optional<uint64_t> locator = FindBackwards(m_reader, end_record, kLocatorSignature);
    QOX_REQUIRE(locator, "File is not valid Package file");
    near = *locator;
  }
  return ReadZip64End(near);
}

ZipFile::Directory ZipFile::ReadZip64End(uint64_t locator_offset) {
  m_reader.Seek(static_cast<ptrdiff_t>(locator_offset), Filter::e_begin);
  const Record<20> locator(m_reader);
  QOX_REQUIRE(locator.U32(4) == 0, "File is not valid: ZIP file cannot be split into disks");
  // This field is the total number of disks, not an index, so 1 stands for an undivided archive; 0
  // is accepted as well.
  QOX_REQUIRE(locator.U32(16) <= 1, "File is not valid: ZIP cannot be splited into disks");
  m_reader.Seek(static_cast<ptrdiff_t>(locator.U64(8)), Filter::e_begin);
  const Record<56> end(m_reader);
  QOX_REQUIRE(end.U16(14) == 45, "File is not valid: ZIP version is incorrect");
  QOX_REQUIRE(end.U32(16) == 0, "File is not valid: ZIP cannot be splited into disks");
  return {end.U64(48), end.U64(24)};
}

void ZipFile::ReadDirectory(const Directory& directory) {
  m_reader.Seek(static_cast<ptrdiff_t>(directory.offset), Filter::e_begin);
  for (uint64_t i = 0; i < directory.count; ++i) {
    FileEntry entry = ReadDirectoryEntry(m_reader);
    // Names that end in a slash are folders without data; they appear neither in the index nor
    // among the entries.
    if (entry.name.back() == '/') continue;
    // The index holds positions, not pointers, as the entries may move while the list grows.
    m_index.emplace(IndexKey(entry.name), m_entries.size());
    m_entries.push_back(std::move(entry));
  }
}

const FileEntry* ZipFile::FindEntry(const char* name) const {
  // Part names may begin with a slash, the names in the archive usually do not. The name must not
  // be null; an empty one finds nothing, since empty names are refused on reading.
  const auto found = m_index.find(IndexKey(*name == '/' ? name + 1 : name));
  return found == m_index.end() ? nullptr : &m_entries[found->second];
}

std::unique_ptr<Filter> ZipFile::GetEntryStream(const FileEntry& entry) {
  m_reader.Seek(static_cast<ptrdiff_t>(entry.local_header_offset), Filter::e_begin);
  const Record<30> header(m_reader);
  const uint16_t version = header.U16(4) & 0xFF, method = header.U16(8);  // some name their system in the upper byte
  QOX_REQUIRE(version == 10 || version == 20 || version == 45, "File is not valid: ZIP version is incorrect");
  // The lengths come from the local header, because its extra field may differ from the one in the
  // directory. With the header at 1000, a name of 8 bytes and an extra field of 20, the data start
  // at 1058.
  const uint64_t data = entry.local_header_offset + 30 + header.U16(26) + header.U16(28);
  std::unique_ptr<Filter> stream = m_source->CreateInputIterator();
  stream->Seek(static_cast<ptrdiff_t>(data), Filter::e_begin);
  // The size comes from the directory: the local header may hold 0 there if the archive was
  // written as a stream.
  stream->SetStreamLength(entry.compressed_size);
  if (method == 0) return stream;
  if (method == 8) return std::make_unique<FlateDecode>(std::move(stream), true);
  QOX_FAIL("Unsupported compression format");
}

}  // namespace qox::Filters::zip

/*
 * Reads an embedded font file as a whole and keeps the plain font it holds. Process walks through
 * the header with a FileReader, undoes the XOR if a flag says so, then either keeps the data or
 * unpacks their three blocks and has RebuildFont join them. Failure mostly shows in IsGood rather
 * than as an exception, so callers have to ask before using the font.
 */
#include "io/packages/EmbeddedOpenTypeDecode.h"

#include <algorithm>

#include "io/packages/CompactFont.h"
#include "io/packages/Lzcomp.h"

namespace qox::Filters {
namespace {

constexpr uint32_t kCompressed = 0x4;
constexpr uint32_t kObfuscated = 0x10000000;

// Reads the file from its start and counts the bytes. Raises when it ends early.
class FileReader {
public:
  explicit FileReader(FilterReader& source) : m_source(source) {}

  FontBytes Bytes(size_t size) {
    FontBytes bytes;
    while (bytes.size() < size) {  // the size may be wrong, so memory is taken for what is there
      const size_t old_size = bytes.size();
      // Memory doubles with what has arrived: 10000 bytes come as 4096, 4096 and 1808.
      bytes.resize(std::min(size, std::max<size_t>(2 * old_size, 4096)));
      const size_t num_read = m_source.Read(&bytes[old_size], bytes.size() - old_size);
      // Counted before the check, so that Process can return the right number for a file that ends
      // early.
      m_count += num_read;
      QOX_REQUIRE(num_read == bytes.size() - old_size, "The file ends early");
    }
    return bytes;
  }
  uint32_t Number(size_t size) {
    uint32_t value = 0;
    const FontBytes bytes = Bytes(size);
    // Goes from the last byte to the first, as numbers are little-endian: 0x2C, 0x01 give 300.
    for (size_t i = size; i-- > 0;) value = value << 8 | bytes[i];
    return value;
  }
  // A field is a 16-bit length and as many bytes.
  void SkipField() { Bytes(Number(2)); }
  size_t Count() const { return m_count; }

private:
  FilterReader& m_source;
  size_t m_count = 0;
};

FontBytes ReadFontData(FileReader& in, uint32_t& flags) {
  const uint32_t file_size = in.Number(4);
  const uint32_t font_size = in.Number(4);
  const uint32_t version = in.Number(4);
  QOX_REQUIRE(version == 0x00010000 || version == 0x00020001 || version == 0x00020002, "Unknown version");
  flags = in.Number(4);
  in.Bytes(64);
  const int num_names = version == 0x00010000 ? 4 : 5;
  for (int i = 0; i < num_names; ++i) {
    in.Bytes(2);
    in.SkipField();
  }
  if (version == 0x00020002) {
    in.Bytes(10);
    in.SkipField();  // the signature
    in.Bytes(4);
    in.Bytes(in.Number(4));  // a font of the user's own characters
  }
  FontBytes data = in.Bytes(font_size);
  // Compares all that was read, header included, with the size stated at the start.
  QOX_REQUIRE(in.Count() == file_size, "The file has another size than stated");
  return data;
}

FontBytes UnpackInstructions(std::span<const unsigned char> block) {
  try {
    return UnpackLzcomp(block);
  } catch (const LzcompBadCopy&) {
    return {};  // a font without instructions is complete all the same
  }
}

FontBytes Decompress(const FontBytes& data) {
  FontReader header(data);
  QOX_REQUIRE(header.U8() == 3, "Unknown compression");
  header.Take(3);
  const uint32_t second = header.U24();
  const uint32_t third = header.U24();
  // The offsets count from the start of the data, whose header takes 1 + 3 + 3 + 3 = 10 bytes.
  // Their order keeps the block sizes below from going negative.
  QOX_REQUIRE(second >= 10 && second <= third && third <= data.size(), "A block lies outside the data");
  const std::span<const unsigned char> all(data);
  return RebuildFont(UnpackLzcomp(all.subspan(10, second - 10)),
                     UnpackInstructions(all.subspan(second, third - second)), UnpackInstructions(all.subspan(third)));
}

}  // namespace

EmbeddedOpenTypeDecode::EmbeddedOpenTypeDecode(std::unique_ptr<Filter> source, size_t)
    : BufFilter(std::move(source), 256, true) {
  // A virtual call from the base constructor would not reach the override below, so the reader is
  // connected here.
  if (m_attached) m_reader.AttachFilter(*m_attached);
}

void EmbeddedOpenTypeDecode::AttachFilter(std::unique_ptr<Filter> filter) {
  BufFilter::AttachFilter(std::move(filter));
  // Has to follow the base call, which puts the new filter into m_attached.
  m_reader.AttachFilter(*m_attached);
}

size_t EmbeddedOpenTypeDecode::Process() {
  // Tells that decoding was tried, even if it fails. The other two are reset so that a second run
  // leaves nothing of the first.
  m_is_decoded = true;
  m_is_good = false;
  m_font.clear();
  FileReader in(m_reader);
  try {
    uint32_t flags;
    FontBytes data = ReadFontData(in, flags);
    // The XOR lies over the compressed bytes, so it must be undone before unpacking.
    if (flags & kObfuscated)
      for (unsigned char& byte : data) byte ^= 0x50;
    m_font = flags & kCompressed ? Decompress(data) : std::move(data);
    m_is_good = true;
  } catch (const LzcompBadCopy&) {
    // Only the first block gets here, since UnpackInstructions catches the same exception for the
    // other two.
    QOX_REQUIRE_AS("error_code == 0", false, "Microtype decompression failed");
  } catch (const Common::Exception&) {
    // The callers go on without the font.
  }
  return in.Count();
}

}  // namespace qox::Filters

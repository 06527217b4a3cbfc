/*
 * Judges a text's Unicode encoding from successive pieces of up to 8192 bytes. The first call
 * looks for a byte-order mark and goes back to the start if there is none. A piece without zero
 * bytes is then lengthened to a whole UTF-8 character before it is judged. The caller repeats
 * ScanChunk until it returns 0, then asks for the encoding.
 */
#include "io/streams/UTFEncodingFilter.h"

#include <bit>

#include "base/core/Exception.h"

namespace qox::Filters {
namespace {

constexpr size_t kChunkSize = 8192;

enum class Family { kUTF8, kUTF16, kUTF32, kUnknown };

// Relies on the order of the enumerators: UTF-8, then UTF-16, then UTF-32. A new value has to be
// placed within its family's range.
Family FamilyOf(Uni::DetectedEncoding encoding) {
  return encoding <= Uni::e_det_utf8      ? Family::kUTF8
         : encoding <= Uni::e_det_utf16be ? Family::kUTF16
         : encoding <= Uni::e_det_utf32be ? Family::kUTF32
                                          : Family::kUnknown;
}

// How many bytes the UTF-8 sequence at the end of the text still lacks.
size_t MissingBytes(const std::string& text) {
  // A text ending in E2 82 shows a continuation byte first, then a lead byte with three leading
  // ones: 3 - 2 leaves one byte missing.
  for (size_t behind = 1; behind <= std::min<size_t>(text.size(), 3); ++behind) {
    const auto byte = static_cast<uint8_t>(text[text.size() - behind]);
    if ((byte & 0xC0) == 0x80) continue;  // look for its lead byte
    const size_t length = std::countl_one(byte);
    return length > behind && length <= 4 ? length - behind : 0;
  }
  return 0;
}

}  // namespace

void UTFEncodingFilter::CompleteLastCharacter(std::string& chunk) {
  for (size_t missing = MissingBytes(chunk); missing > 0; --missing) {
    const int next = Get();
    QOX_REQUIRE(next != -1, "I don't think it is possible");
    chunk.push_back(static_cast<char>(next));
  }
}

size_t UTFEncodingFilter::ScanChunk() {
  if (!m_mark_was_checked) {
    unsigned char mark[4];
    m_encoding = Uni::DetectBOM(StringRef(mark, Read(mark, sizeof mark)));
    if (m_encoding != Uni::e_det_none) return 0;
    Seek(0, Filter::e_begin);
    m_mark_was_checked = true;
  }
  std::string chunk(kChunkSize, '\0');
  chunk.resize(Read(reinterpret_cast<unsigned char*>(chunk.data()), kChunkSize));
  if (chunk.empty()) return 0;
  // UTF-16 and UTF-32 are told by their zero bytes, wherever a piece ends.
  if (chunk.find('\0') == std::string::npos) CompleteLastCharacter(chunk);

  const Uni::DetectedEncoding found = Uni::DetectEncoding(chunk);
  const bool agrees = m_encoding == Uni::e_det_none || FamilyOf(m_encoding) == FamilyOf(found);
  // At the end, the next call reads nothing and returns 0; this one still returns its own length.
  if (found == Uni::e_det_none || !agrees) Seek(0, Filter::e_end);
  m_encoding = found;
  return chunk.size();
}

}  // namespace qox::Filters

/*
 * Expands the packed RTF of Outlook's messages. UnpackRtf reads the header and returns a stored
 * text directly, or checks the checksum and calls Unpack. That one appends to a copy of
 * kEarlierText, so that repeats can reach into it, and UnpackRtf cuts this beginning off again.
 */
#include "legacy/mail/outlook/CompressedRtf.h"

#include <zlib.h>

namespace qox::Legacy {

namespace {

constexpr StringRef kEarlierText =
    "{\\rtf1\\ansi\\mac\\deff0\\deftab720{\\fonttbl;}{\\f0\\fnil \\froman \\fswiss \\fmodern \\fscript \\fdecor MS "
    "Sans "
    "SerifSymbolArialTimes New RomanCourier{\\colortbl\\red0\\green0\\blue0\r\n\\par "
    "\\pard\\plain\\f0\\fs20\\b\\i\\u\\tab\\tx";
constexpr size_t kWindow = 4096;

// That of ZIP files, but for the bits that those turn before and after.
uint32_t GetChecksum(Bytes bytes) { return ~static_cast<uint32_t>(crc32_z(0xFFFFFFFF, bytes.data(), bytes.size())); }

std::string Unpack(ByteReader reader) {
  std::string text = kEarlierText.ToStdString();
  while (!reader.AtEnd()) {
    const unsigned kinds = reader.Read<uint8_t>();
    for (int bit = 0; bit < 8 && !reader.AtEnd(); ++bit) {
      if (!(kinds >> bit & 1)) {
        text += static_cast<char>(reader.Read<uint8_t>());
        continue;
      }
      const unsigned place = reader.Read<uint8_t>() << 4, low = reader.Read<uint8_t>();
      // Places count within a window of 4096 bytes, so with 4100 bytes of text place 2 means (4100
      // - 2) % 4096 = 2 bytes back.
      const size_t back = (text.size() - (place | low >> 4)) % kWindow;
      if (back == 0) return text;
      // Copied byte by byte, as a repeat may run into its own output: 1 back with length 3 writes
      // the last byte three times.
      for (size_t left = (low & 15) + 2; left > 0; --left) text += back > text.size() ? ' ' : text[text.size() - back];
    }
  }
  return text;
}

}  // namespace

std::string UnpackRtf(Bytes packed) {
  ByteReader reader(packed);
  reader.Skip(4);
  const auto size = reader.Read<uint32_t>();
  const StringRef kind = AsText(reader.ReadBytes(4));
  const auto checksum = reader.Read<uint32_t>();
  if (kind == "MELA") return AsText(reader.ReadBytes(size)).ToStdString();
  if (kind != "LZFu" || GetChecksum(packed.subspan(reader.Tell())) != checksum) return {};
  return Unpack(reader).substr(kEarlierText.size(), size);
}

}  // namespace qox::Legacy

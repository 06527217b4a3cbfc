/*
 * Cuts a Type 1 font file into its clear, encrypted and closing parts and gives their bytes and
 * lengths. The first byte decides the way: after '%' the borders are searched for in the text,
 * after 0x80 they are read from the marks between the parts. Input that doesn't fit is refused
 * with an error.
 */
#include "pdf/font/Type1File.h"

#include "base/core/Exception.h"

namespace qox::PDF::Fnt {
namespace {

constexpr char kBadText[] = "Could not parse PFA font";

bool IsBlank(char c) { return c == '\n' || c == '\r' || c == ' '; }

Type1Program ReadBinary(StringRef file) {
  Type1Program program;
  size_t at = 0;
  // Each part starts with six bytes: 0x80, its kind (1, 2, 1 in this order) and its length, lowest
  // byte first. 80 01 34 12 00 00 announces 0x1234 or 4660 bytes. These marks are not copied.
  for (int part = 0; part < 3; ++part) {
    const unsigned char kind = part == 1 ? 2 : 1;
    QOX_REQUIRE(file.size() - at >= 6, "Could not parse PFB font");
    const unsigned char* mark = file.Bytes() + at;
    QOX_REQUIRE(mark[0] == 0x80 && mark[1] == kind, "Could not parse PFB font");
    const uint32_t length = mark[2] | mark[3] << 8 | mark[4] << 16 | static_cast<uint32_t>(mark[5]) << 24;
    at += 6;
    // Keeps at within the file, so that file.size() - at can't wrap around in the next turn.
    QOX_REQUIRE(length <= file.size() - at, "Could not parse PFB font");
    program.bytes.Append(file.Bytes() + at, length);
    program.lengths[part] = length;
    at += length;
  }
  return program;
}

// The last part counts as none: readers add it when it is missing, and its length is often wrong.
uint32_t FindEndOfEncrypted(StringRef file) {
  const size_t mark = file.View().rfind("cleartomark");
  QOX_REQUIRE(mark != std::string_view::npos && mark > 0 && IsBlank(file[static_cast<uint32_t>(mark) - 1]),
              "%s - section 3", kBadText);
  uint32_t end = static_cast<uint32_t>(mark);
  // Goes backwards over 512 zeros with blanks between them, then over the blanks before these.
  // Counting matters, as a zero beyond the 512 belongs to the encrypted part.
  for (int zeros = 512; zeros > 0 || (end > 0 && IsBlank(file[end - 1])); --end) {
    QOX_REQUIRE(end > 0 && (file[end - 1] == '0' || IsBlank(file[end - 1])), "%s - section 3", kBadText);
    if (file[end - 1] == '0') --zeros;
  }
  return end;
}

Type1Program ReadText(StringRef file) {
  constexpr std::string_view kEnd = "currentfile eexec";
  QOX_REQUIRE(file.StartsWith("%!"), kBadText);
  const size_t mark = file.View().find(kEnd);
  QOX_REQUIRE(mark != std::string_view::npos, "%s - section 1", kBadText);
  auto start = static_cast<uint32_t>(mark + kEnd.size());
  // Skips two blanks at most, enough for a line end of two characters.
  for (int i = 0; i < 2 && start < file.size() && IsBlank(file[start]); ++i) ++start;
  const uint32_t end = FindEndOfEncrypted(file);
  // Otherwise end - start would wrap around to a huge length.
  QOX_REQUIRE(end >= start, "%s - section 3", kBadText);
  Type1Program program;
  // The bytes keep the whole file with its closing part, though only the first two lengths are
  // set.
  program.bytes.Append(file.Bytes(), file.size());
  program.lengths[0] = start;
  program.lengths[1] = end - start;
  return program;
}

}  // namespace

Type1Program ReadType1File(StringRef file) {
  if (file.Front() == '%') return ReadText(file);
  QOX_REQUIRE(file.size() && file.Bytes()[0] == 0x80, "Could not parse Type1 font");
  return ReadBinary(file);
}

}  // namespace qox::PDF::Fnt

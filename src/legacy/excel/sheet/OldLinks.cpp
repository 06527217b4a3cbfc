/*
 * Decodes the record of one link into its area, target and place. The fields are optional and have
 * no offsets, so ReadLink goes through them in their stored order and reads even the texts it
 * drops, to get to those behind them.
 */
#include "legacy/excel/sheet/OldLinks.h"

#include "legacy/cfb/TextDecode.h"

namespace qox::Legacy {

namespace {

std::string ReadWide(ByteReader& reader, size_t size) {
  return CleanText(DecodeText(reader.ReadBytes(size), e_page_utf16));
}
std::string ReadCounted(ByteReader& reader) { return ReadWide(reader, reader.ReadCount(2) * 2); }

std::string ReadFile(ByteReader& reader) {
  constexpr size_t kUnused = 24;
  std::string name;
  // Stops at 300 characters, which is 100 levels, so a broken count can't make the name grow
  // without end.
  for (auto levels = reader.Read<uint16_t>(); levels > 0 && name.size() < 300; --levels) name += "../";
  std::string short_name = CleanText(DecodeText(reader.ReadBytes(reader.Read<uint32_t>()), e_page_western));
  reader.Skip(kUnused);
  ByteReader long_name(reader.ReadBytes(reader.Read<uint32_t>()));
  const size_t size = long_name.Read<uint32_t>();
  long_name.Skip(2);
  // The wide name, whose size is in bytes, wins; the 8-bit one serves when that size is 0.
  name += size ? ReadWide(long_name, size) : short_name;
  std::ranges::replace(name, '\\', '/');
  return name;
}

std::string ReadTarget(ByteReader& reader) {
  constexpr uint32_t kAddress = 0x79EAC9E0, kFile = 0x00000303;  // how their identifiers begin
  const auto kind = reader.Read<uint32_t>();
  reader.Skip(12);
  if (kind == kAddress) return ReadWide(reader, reader.Read<uint32_t>());
  return kind == kFile ? ReadFile(reader) : std::string();
}

}  // namespace

OldLink ReadLink(Bytes record) {
  enum Flag : uint32_t { e_target = 1, e_place = 8, e_shown_text = 16, e_frame = 128, e_plain_target = 256 };
  ByteReader reader(record);
  OldLink link{ReadArea(reader), {}, {}};
  reader.Skip(20);
  const auto flags = reader.Read<uint32_t>();
  if (flags & e_shown_text) ReadCounted(reader);
  if (flags & e_frame) ReadCounted(reader);
  if (flags & e_target) link.target = flags & e_plain_target ? ReadCounted(reader) : ReadTarget(reader);
  if (flags & e_place) link.place = ReadCounted(reader);
  std::string escaped;
  // Only spaces are escaped: "a b.xls" becomes "a%20b.xls".
  for (const char c : link.target) escaped += c == ' ' ? "%20" : std::string(1, c);
  link.target = std::move(escaped);
  return link;
}

}  // namespace qox::Legacy

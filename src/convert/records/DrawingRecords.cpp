/*
 * Cuts packed drawings into records. TakeRecordBlock checks and unpacks one block, and
 * DrawingRecord::Take then cuts records off the unpacked bytes, with a table that tells the size
 * of each kind. Both shorten the view they are given only on success. The records point into the
 * unpacked bytes, so that string must outlive them.
 */
#include "convert/records/DrawingRecords.h"

#include <lz4.h>

#include <algorithm>

namespace qox::PDF {
namespace {

constexpr uint32_t kBlockBegin = 0x7F2A8B24;
constexpr uint32_t kBlockHead = 12, kUnit = 8;
constexpr uint64_t kMostExpansion = 255;  // more can't come out of an LZ4 block

// How many units a record has with its head: a fixed number, and as many more as its own number tells.
struct RecordSize {
  enum Counts : uint8_t { nothing, units, bytes, words } counts;
  uint8_t fixed;
};
// The index is the kind. A marker with 10 bytes of text has 1 + (10 + 7) / 8 = 3 units, or 24
// bytes. Dashes with the number 3 have 1 + (3 + 1) / 2 = 3 units. Kind 0 gets 0 units, which Take
// refuses.
constexpr RecordSize kSizes[] = {
    {RecordSize::nothing, 0}, {RecordSize::nothing, 2}, {RecordSize::nothing, 2}, {RecordSize::nothing, 4},
    {RecordSize::nothing, 3}, {RecordSize::nothing, 4}, {RecordSize::nothing, 1}, {RecordSize::nothing, 3},
    {RecordSize::nothing, 2}, {RecordSize::units, 1},   {RecordSize::units, 1},   {RecordSize::words, 1},
    {RecordSize::units, 0},   {RecordSize::bytes, 4},   {RecordSize::units, 0},   {RecordSize::nothing, 2},
    {RecordSize::nothing, 1}, {RecordSize::nothing, 3}, {RecordSize::units, 0},   {RecordSize::nothing, 1},
    {RecordSize::nothing, 1}, {RecordSize::bytes, 1},   {RecordSize::bytes, 1},   {RecordSize::nothing, 1},
    {RecordSize::units, 0},   {RecordSize::nothing, 3}, {RecordSize::units, 2},   {RecordSize::nothing, 3},
    {RecordSize::bytes, 1},   {RecordSize::bytes, 1},   {RecordSize::bytes, 2},   {RecordSize::units, 1},
    {RecordSize::units, 2},   {RecordSize::bytes, 1},   {RecordSize::units, 7},   {RecordSize::bytes, 1},
    {RecordSize::nothing, 2}, {RecordSize::nothing, 2}, {RecordSize::units, 2},   {RecordSize::nothing, 1},
    {RecordSize::nothing, 2}};

// Counts in 64 bits, so a number near the 32-bit limit can't overflow. A negative number can make
// the result less than 1.
int64_t CountUnits(RecordSize size, int64_t number) {
  switch (size.counts) {
    case RecordSize::units:
      return size.fixed + number;
    case RecordSize::bytes:
      return size.fixed + (number + 7) / 8;
    case RecordSize::words:
      return size.fixed + (number + 1) / 2;
    default:
      return size.fixed;
  }
}

}  // namespace

std::optional<DrawingRecord> DrawingRecord::Take(StringRef& records) {
  if (records.size() < kUnit) return {};
  // For now the data is all that is left, so that Get can read the head with its checks. Below it
  // becomes the part behind the head.
  DrawingRecord record{{}, {}, records};
  const auto kind = record.Get<uint32_t>(0);
  record.kind = static_cast<RecordKind>(kind);
  record.number = record.Get<int32_t>(4);
  const int64_t units = kind < std::size(kSizes) ? CountUnits(kSizes[kind], record.number) : 0;
  if (units < 1 || units * kUnit > records.size()) return {};
  record.data = records.TakeFront(static_cast<uint32_t>(units * kUnit)).SubView(kUnit);
  return record;
}

StringRef DrawingRecord::GetBytes(size_t offset, size_t size) const {
  // The size is compared with what is left behind the offset, since offset + size could wrap
  // around.
  if (offset > data.size() || size > data.size() - offset) throw BadRecord();
  return {data.data() + offset, size};
}

Layout::Vec DrawingRecord::GetOffset(size_t offset) const {
  const auto get = [&](size_t at) { return std::clamp(Get<int32_t>(at), -Layout::kMostUnits, Layout::kMostUnits); };
  return {get(offset), get(offset + 4)};
}

std::optional<std::string> TakeRecordBlock(StringRef& blocks) {
  if (blocks.size() < kBlockHead) return {};
  const DrawingRecord head{{}, {}, blocks};
  const auto size = head.Get<uint32_t>(4), packed = head.Get<uint32_t>(8);
  if (head.Get<uint32_t>(0) != kBlockBegin || size % kUnit != 0 || packed > blocks.size() - kBlockHead) return {};
  // Checked before the memory is taken, so a false size can't claim gigabytes: 10 packed bytes may
  // become 2550 at most. LZ4 counts in int, hence the second limit.
  if (size > kMostExpansion * packed || size > INT32_MAX) return {};
  std::string records(size, '\0');
  const int read =
      LZ4_decompress_safe(blocks.data() + kBlockHead, records.data(), static_cast<int>(packed), static_cast<int>(size));
  // LZ4 gives a negative number for damaged input, and a smaller one if less came out than the
  // head promised.
  if (read != static_cast<int64_t>(size)) return {};
  // With 5 packed bytes, 12 + 5 = 17 is rounded up to 24. The last block may lack its zeros, so no
  // more is taken than there is.
  const uint64_t end = (uint64_t{packed} + kBlockHead + kUnit - 1) / kUnit * kUnit;
  blocks.TakeFront(static_cast<uint32_t>(std::min<uint64_t>(end, blocks.size())));
  return records;
}

}  // namespace qox::PDF

/*
 * Reads a stream into a tree of records and walks it. The constructor makes a root whose body is
 * the whole stream, and ReadChildren goes down from there. Records point at each other, which
 * works because a deque leaves its elements in place when it grows at the end.
 */
#include "legacy/drawing/OfficeRecord.h"

namespace qox::Legacy {

namespace {

constexpr int kMostLevels = 100;  // files have 8

}  // namespace

const OfficeRecord* OfficeRecord::Child(uint16_t wanted) const noexcept {
  const Range range = Children(wanted);
  return range.begin() == range.end() ? nullptr : &*range.begin();
}

const OfficeRecord* OfficeRecord::Ancestor(uint16_t wanted) const noexcept {
  const OfficeRecord* record = parent;
  while (record && record->type != wanted) record = record->parent;
  return record;
}

const OfficeRecord* OfficeRecord::NextInTree() const noexcept {
  // Down first, then on, then up until some parent has a next one; past the last record this gives
  // null.
  if (first_child) return first_child;
  const OfficeRecord* record = this;
  while (record && !record->next) record = record->parent;
  return record ? record->next : nullptr;
}

RecordTree::RecordTree(Bytes stream) {
  OfficeRecord& root = m_records.emplace_back();
  root.version = 15;
  root.body = stream;
  ReadChildren(root, 0);
}

void RecordTree::ReadChildren(OfficeRecord& parent, int depth) {
  if (depth == kMostLevels) return;
  // The place for the next pointer: first_child at first, then next of the record just read, which
  // keeps the order of the stream.
  const OfficeRecord** link = &parent.first_child;
  for (ByteReader reader = parent.Read(); reader.GetLeft() >= 8;) {
    OfficeRecord& record = m_records.emplace_back();
    const auto head = reader.Read<uint16_t>();
    record.version = head & 15;
    record.instance = head >> 4;
    record.type = reader.Read<uint16_t>();
    if (record.type >= RecordType::drawing_group && record.type <= RecordType::solver)
      record.version = 15;  // which some programs forget
    record.body = reader.ReadBytes(reader.Read<uint32_t>());
    record.parent = &parent;
    *link = &record;
    link = &record.next;
    if (record.IsContainer()) ReadChildren(record, depth + 1);
  }
}

}  // namespace qox::Legacy

/*
 * Turns the flat run of chart records into a tree, with one call of ReadChildren for each level.
 */
#include "legacy/excel/chart/ChartRecord.h"

namespace qox::Legacy {

namespace {

// Bounds the recursion, so that deep nesting can't use up the stack.
constexpr int kMostLevels = 30;

// Up to the `close` of the parent
void ReadChildren(BiffReader& reader, ChartRecord& parent, int level) {
  Biff record;
  while (reader.Next(record) && record.id != BiffId::end && record.id != ChartId::close) {
    if (record.id == BiffId::begin) {
      reader.SkipPart();
    } else if (record.id != ChartId::open) {
      parent.children.push_back({record, {}});
    } else if (level < kMostLevels) {
      // An open with no record in front is still read to its close, to keep the levels right, and
      // then dropped.
      ChartRecord stray;
      ReadChildren(reader, parent.children.empty() ? stray : parent.children.back(), level + 1);
    }
  }
}

}  // namespace

// The pointer holds only as long as the children aren't changed.
const ChartRecord* ChartRecord::Child(uint16_t id) const {
  for (const ChartRecord& child : children)
    if (child.record.id == id) return &child;
  return nullptr;
}

std::vector<const ChartRecord*> ChartRecord::Children(uint16_t id) const {
  std::vector<const ChartRecord*> found;
  for (const ChartRecord& child : children)
    if (child.record.id == id) found.push_back(&child);
  return found;
}

ChartRecord ReadChart(Bytes records) {
  ChartRecord all;
  BiffReader reader(records);
  Biff begin;
  // The part's own begin has to be taken first, or ReadChildren would skip the whole as a part
  // within it.
  reader.Next(begin);
  ReadChildren(reader, all, 0);
  return all;
}

}  // namespace qox::Legacy

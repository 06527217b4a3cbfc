/*
 * Builds the hint tables as one string of bytes, from the numbers in the plan and the measured
 * places. The constructor appends table after table and notes where the later ones begin; the page
 * offsets start at 0, which is why 0 can mean that another table is missing. Headers give the
 * least value and the bit width for the arrays behind them, which then hold only differences.
 * AddPageOffsets names shared objects by the index at which AddSharedObjects lists them, so both
 * must keep the same order.
 */
#include "sdf/linear/HintTables.h"

#include <algorithm>
#include <bit>

#include "io/codecs/BitStreamWriter.h"

namespace qox::SDF {
namespace {

class BitWriter : public Filters::BitStreamWriterBase<BitWriter> {
public:
  BitWriter(std::string& to, int width) noexcept : BitStreamWriterBase(width), m_to(to) {}
  void WriteByte(unsigned char byte) { m_to.push_back(static_cast<char>(byte)); }

private:
  std::string& m_to;
};

// For 5, 7 and 12, least is 5 and width is 3, as the largest difference is 7. Equal values get
// width 0, and their array takes no room.
struct Range {
  explicit Range(const std::vector<uint64_t>& values) {
    if (values.empty()) return;
    const auto [low, high] = std::ranges::minmax(values);
    least = low;
    width = std::bit_width(high - low);
  }
  uint64_t least = 0;
  int width = 0;
};

}  // namespace

// Counts from the start of the first object to the end of the last. Without the early return, an
// empty run would take the number before its first as the last.
uint64_t ObjectPlaces::GetSize(FilePlan::Run run) const noexcept {
  if (!run.count) return 0;
  const uint32_t last = run.first + run.count - 1;
  return positions[last] + sizes[last] - positions[run.first];
}

HintTables::HintTables(const FilePlan& plan, const ObjectPlaces& places, ObjectGraph& graph,
                       const std::vector<Indirect*>& pages) {
  AddPageOffsets(plan, places, graph, pages);
  AddSharedObjects(plan, places);
  AddThumbnails(plan, places);
  outlines = AddGroup(places, plan.outlines, plan.outline_objects);
  dests = AddGroup(places, plan.dests, plan.dests.count);
}

// Only the low 32 bits are written. LinearWriter::Write checks that the positions fit before it
// has the tables made.
void HintTables::Add32(uint64_t value) {
  for (int shift = 24; shift >= 0; shift -= 8) data.push_back(static_cast<char>(value >> shift));
}

void HintTables::Add16(uint64_t value) {
  for (int shift = 8; shift >= 0; shift -= 8) data.push_back(static_cast<char>(value >> shift));
}

void HintTables::AddArray(const std::vector<uint64_t>& values, uint64_t least, int width) {
  if (!width) return;
  // Each array gets a writer of its own and so begins at a whole byte.
  BitWriter bits(data, width);
  for (uint64_t value : values) bits.PutSample(static_cast<uint32_t>(value - least));
  bits.Flush();
}

void HintTables::AddPageOffsets(const FilePlan& plan, const ObjectPlaces& places, ObjectGraph& graph,
                                const std::vector<Indirect*>& pages) {
  const uint32_t group_count = plan.first_page.count + plan.shared.count;
  const int id_width = std::bit_width(group_count);
  const std::vector<uint64_t> object_counts(plan.page_sizes.begin(), plan.page_sizes.end());
  std::vector<uint64_t> sizes, reference_counts;
  // Holds, by group, the last page that named it, so that a page names a group once however many
  // of its objects lead there. SIZE_MAX means no page so far.
  std::vector<size_t> last_page(group_count, SIZE_MAX);
  // Gathered apart, since the header and the counts that go before it are known only after the
  // loop. One writer serves all pages, so their bits follow each other without padding.
  std::string references;
  BitWriter reference_bits(references, id_width);
  uint64_t reference_count = 0;
  for (size_t i = 0; i < pages.size(); ++i) {
    const uint32_t page = pages[i]->GetNumber();
    // Relies on the page object having the first number of its page.
    sizes.push_back(places.GetSize({plan.numbers[page], plan.page_sizes[i]}));
    if (i == 0) {  // its objects lie together, so that none has to be named
      reference_counts.push_back(0);
      continue;
    }
    const uint64_t known = reference_count;
    graph.Walk(graph.ReferencesOf(page), [&](uint32_t id) {
      // A packed object is represented by its stream, which is what a reader has to fetch.
      const uint32_t number = plan.numbers[plan.containers[id]];
      // With the first page at 10 to 14 and shared objects at 4 to 6, number 5 becomes group 5 + 5
      // - 4 = 6. The subtraction may wrap for a number outside the first page, but then the result
      // is replaced or dropped.
      uint32_t group = number - plan.first_page.first;
      if (!plan.first_page.Contains(number)) {
        if (!plan.shared.Contains(number)) return;
        group = plan.first_page.count + number - plan.shared.first;
      }
      if (std::exchange(last_page[group], i) == i) return;
      reference_bits.PutSample(group);
      ++reference_count;
    });
    reference_counts.push_back(reference_count - known);
  }
  reference_bits.Flush();

  const Range counts(object_counts), bytes(sizes);
  const int reference_width =
      std::bit_width(std::max<uint64_t>(plan.first_page.count, std::ranges::max(reference_counts)));
  Add32(counts.least);
  Add32(places.positions[plan.first_page.first]);
  Add16(counts.width);
  Add32(bytes.least);
  Add16(bytes.width);
  Add32(0);  // where the page's contents begin is not told
  Add16(0);
  Add32(0);
  // This width and the 4 below also determine how many zero bytes end the table, so they must
  // change together with those.
  Add16(bytes.width);
  Add16(reference_width);
  Add16(id_width);
  Add16(4);  // nor where in its contents a page needs a shared object
  Add16(8);
  AddArray(object_counts, counts.least, counts.width);
  AddArray(sizes, bytes.least, bytes.width);
  AddArray(reference_counts, 0, reference_width);
  data += references;
  // Three references take 12 bits and so 2 bytes.
  data.append((reference_count * 4 + 7) / 8, '\0');
  data.append((pages.size() * bytes.width + 7) / 8, '\0');
}

void HintTables::AddSharedObjects(const FilePlan& plan, const ObjectPlaces& places) {
  shared = data.size();
  std::vector<uint64_t> sizes;
  for (const FilePlan::Run& run : {plan.first_page, plan.shared})
    for (uint32_t i = 0; i < run.count; ++i) sizes.push_back(places.sizes[run.first + i]);
  const Range bytes(sizes);
  Add32(plan.shared.count ? plan.shared.first : 1);
  Add32(plan.shared.count ? places.positions[plan.shared.first] : 0);
  Add32(plan.first_page.count);
  Add32(sizes.size());
  Add16(0);  // every group is one object
  Add32(bytes.least);
  Add16(bytes.width);
  AddArray(sizes, bytes.least, bytes.width);
  data.append((sizes.size() + 7) / 8, '\0');  // none has a signature
}

void HintTables::AddThumbnails(const FilePlan& plan, const ObjectPlaces& places) {
  if (!plan.thumbnails.count) return;
  thumbnails = data.size();
  std::vector<uint64_t> gaps, counts, sizes;
  // Sizes of 0, 0, 1, 2, 0, 1 give the gaps 2, 0, 1 and the counts 1, 2, 1. The run moves on by
  // each count, which is right only because CountThumbnails accepts numbers without holes.
  FilePlan::Run next{plan.thumbnails.first, 0};
  uint64_t gap = 0, longest_gap = 0;
  for (uint32_t count : plan.thumbnail_sizes) {
    if (!count) {
      longest_gap = std::max(longest_gap, ++gap);
      continue;
    }
    gaps.push_back(std::exchange(gap, 0));
    counts.push_back(next.count = count);
    sizes.push_back(places.GetSize(next));
    next.first += count;
  }
  const Range objects(counts), bytes(sizes);
  const int gap_width = std::bit_width(longest_gap);
  Add32(plan.thumbnails.first);
  Add32(places.positions[plan.thumbnails.first]);
  Add32(counts.size());
  Add16(gap_width);
  Add32(bytes.least);
  Add16(bytes.width);
  Add32(objects.least);
  Add16(objects.width);
  data.append(16, '\0');  // no thumbnails share objects
  AddArray(gaps, 0, gap_width);
  AddArray(counts, objects.least, objects.width);
  AddArray(sizes, bytes.least, bytes.width);
}

// The count comes separately because for outlines it includes objects that lie with the first
// page, while position and bytes cover the run alone.
size_t HintTables::AddGroup(const ObjectPlaces& places, FilePlan::Run run, uint32_t count) {
  if (!run.count) return 0;
  const size_t start = data.size();
  Add32(run.first);
  Add32(places.positions[run.first]);
  Add32(count);
  Add32(places.GetSize(run));
  return start;
}

}  // namespace qox::SDF

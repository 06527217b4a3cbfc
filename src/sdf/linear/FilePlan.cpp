/*
 * Turns the used objects of a document into an order in the file and gives them their new numbers.
 * The objects are sorted by a key made of section, page and weight; if wanted, the packable ones
 * go into streams, which are then sorted along with the rest. Numbers follow from that order, and
 * runs and counts are read off the numbers, so the steps cannot be swapped. They share m_uses,
 * which is indexed by id and grows by one entry for each stream that Pack opens.
 */
#include "sdf/linear/FilePlan.h"

#include <algorithm>

#include "sdf/write/ObjStreamPacker.h"

namespace qox::SDF {

FilePlan::FilePlan(ObjectGraph& graph, const std::vector<Indirect*>& pages, bool packs)
    : first_stream(static_cast<uint32_t>(graph.GetSize())) {
  UsedObjects used(graph, pages);
  m_uses = std::move(used.uses);
  m_opens_with_outlines = used.opens_with_outlines;
  containers.resize(graph.GetSize());
  // Unused objects keep container 0, whose number is 0 as well, so that no run contains them.
  for (uint32_t id : used.order) containers[id] = id;
  std::vector<uint32_t> units = std::move(used.order);
  Sort(graph, units);
  if (packs) {
    units = Pack(graph, units);
    Sort(graph, units);  // a stream may go elsewhere than each of its objects would
  }
  Number(units, packs);
  FindRuns(units, pages.size());
  CountThumbnails(graph, pages);
}

// Images and fonts go last in a page, so that its text shows first; thumbnails lie next to each other.
uint64_t FilePlan::KeyOf(const ObjectGraph& graph, uint32_t id) const {
  const Section section = FindSection(m_uses[id], m_opens_with_outlines);
  const uint64_t page = section == Section::e_page || section == Section::e_page_and_more ? m_uses[id].page : 0;
  // IsHeavy must not be asked about a stream, as its id lies behind those of the graph.
  const bool is_late = IsObjStream(id) ? section == Section::e_thumbnails : graph.IsHeavy(id);
  // The section outweighs the page, and the page the weight: within a section, light objects of
  // page 3 get 6, heavy ones 7, and page 4 starts at 8.
  return static_cast<uint64_t>(section) << 40 | page << 1 | is_late;
}

void FilePlan::Sort(const ObjectGraph& graph, std::vector<uint32_t>& order) const {
  std::vector<std::pair<uint64_t, uint32_t>> keys;
  keys.reserve(order.size());
  for (uint32_t id : order) keys.emplace_back(KeyOf(graph, id), id);
  // Stable, so that objects with equal keys keep the order in which they came.
  std::ranges::stable_sort(keys, {}, &std::pair<uint64_t, uint32_t>::first);
  std::ranges::transform(keys, order.begin(), &std::pair<uint64_t, uint32_t>::second);
}

// What goes together into the file goes together into a stream, and what belongs to one page is not torn apart.
std::vector<uint32_t> FilePlan::Pack(const ObjectGraph& graph, const std::vector<uint32_t>& order) {
  std::vector<uint32_t> units;
  Section section{};
  for (auto next = order.begin(); next != order.end();) {
    const uint64_t key = KeyOf(graph, *next);
    const auto end = std::find_if(next, order.end(), [&](uint32_t id) { return KeyOf(graph, id) != key; });
    const auto is_packable = [&](uint32_t id) { return graph.IsPackable(id); };
    const auto count = static_cast<size_t>(std::count_if(next, end, is_packable));
    const Section new_section = FindSection(m_uses[*next], m_opens_with_outlines);
    // A group of equal keys joins the last stream only if all its packable objects fit. Were the
    // limit 100, 40 objects would go to a stream that has 60, but not to one that has 61. A larger
    // group fills one stream after another.
    bool is_open = !packed.empty() && section == new_section && packed.back().size() + count <= kMostInObjStream;
    section = new_section;
    for (; next != end; ++next) {
      if (!is_packable(*next)) {
        units.push_back(*next);
        continue;
      }
      if (!is_open || packed.back().size() == kMostInObjStream) {
        units.push_back(static_cast<uint32_t>(m_uses.size()));
        m_uses.emplace_back();
        packed.emplace_back();
        is_open = true;
      }
      packed.back().push_back(*next);
      // A stream counts as used by all that use its members, so its section may differ from
      // theirs.
      m_uses.back().Add(m_uses[*next]);
      containers[*next] = static_cast<uint32_t>(m_uses.size() - 1);
    }
  }
  // containers ended at first_stream so far, so each stream lands at its own id.
  for (uint32_t id = first_stream; id < m_uses.size(); ++id) containers.push_back(id);
  return units;
}

// With five units before the opening, one of them a stream of three objects, others is 1 to 5, the
// members get 6 to 8 and the dictionary 9. Members come behind the units so that what lies in the
// file on its own is numbered without holes.
void FilePlan::Number(const std::vector<uint32_t>& units, bool with_streams) {
  ids.assign(1, 0);
  const auto add_members = [&](size_t begin) {
    // The end is taken beforehand, as the loop appends to the vector that it reads.
    for (size_t number = begin, end = ids.size(); number < end; ++number) {
      if (!IsObjStream(ids[number])) continue;
      const auto& members = packed[ids[number] - first_stream];
      ids.insert(ids.end(), members.begin(), members.end());
    }
  };
  const auto add_own = [&] {
    ids.push_back(0);
    return static_cast<uint32_t>(ids.size() - 1);
  };
  // A binary search, which works only because the units are sorted by section.
  const auto front = std::ranges::partition_point(
      units, [&](uint32_t id) { return FindSection(m_uses[id], m_opens_with_outlines) < Section::e_opening; });
  ids.insert(ids.end(), units.begin(), front);
  others = {1, static_cast<uint32_t>(front - units.begin())};
  add_members(1);
  dictionary = add_own();
  ids.insert(ids.end(), front, units.end());
  hint_stream = add_own();
  if (with_streams) {
    first_xref = add_own();
    main_xref = add_own();
  }
  add_members(dictionary);
  numbers.resize(m_uses.size());
  // Numbers without an id are passed over; they would overwrite the 0 that belongs to id 0.
  for (uint32_t number = 1; number < ids.size(); ++number)
    if (ids[number]) numbers[ids[number]] = number;
}

void FilePlan::FindRuns(const std::vector<uint32_t>& units, size_t page_count) {
  page_sizes.resize(page_count);
  const auto add = [](Run& run, uint32_t number) {
    if (run.count++ == 0) run.first = number;
  };
  Run all_outlines;
  // Only units are looked at: a stream counts as one object, its members not at all.
  for (uint32_t id : units) {
    const uint32_t number = numbers[id];
    if (m_uses[id].users & ObjectUse::e_outlines) add(all_outlines, number);
    switch (FindSection(m_uses[id], m_opens_with_outlines)) {
      case Section::e_page:
        ++page_sizes[m_uses[id].page];
        break;
      case Section::e_shared:
        add(shared, number);
        break;
      case Section::e_dests:
        add(dests, number);
        break;
      case Section::e_opening:
        add(opening, number);
        break;
      case Section::e_first_outlines:
        add(first_page, number);
        [[fallthrough]];
      case Section::e_outlines:
        add(outlines, number);
        break;
      case Section::e_first_page:
        add(first_page, number);
        break;
      default:
        break;
    }
  }
  outline_objects = all_outlines.count;
  if (!outlines.count) outlines = all_outlines;  // the first page uses all of them
  page_sizes[0] = first_page.count;
}

// They are numbered in the order in which the pages lead to them.
void FilePlan::CountThumbnails(ObjectGraph& graph, const std::vector<Indirect*>& pages) {
  thumbnail_sizes.resize(pages.size());
  for (size_t i = 0; i < pages.size(); ++i) {
    Obj* thumbnail = pages[i]->FindObj(N::Thumb);
    if (!thumbnail) continue;
    graph.Walk(graph.ReferencesIn(*thumbnail), [&](uint32_t id) {
      if (containers[id] != id || FindSection(m_uses[id], m_opens_with_outlines) != Section::e_thumbnails) return;
      if (thumbnails.count == 0) thumbnails.first = numbers[id];
      // Only the next number in line counts: with first 20 and count 3, that is 23. A thumbnail
      // that two pages share thus goes to the first of them, and the sizes add up to
      // thumbnails.count, which the hint table relies on.
      if (numbers[id] != thumbnails.first + thumbnails.count) return;
      ++thumbnails.count;
      ++thumbnail_sizes[i];
    });
  }
}

}  // namespace qox::SDF

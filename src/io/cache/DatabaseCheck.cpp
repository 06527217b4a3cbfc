// A database file of LMDB 0.9 consists of pages. All have a header of 16 bytes, 8: number, 2: unused, 2: kind, then
// 2 and 2: where the free room within the page begins and ends or, on the first page of a large value, 4: its pages.
// After the header come the places of the nodes, 2 bytes each; the nodes fill the end of the page.
//
// A node is 6: on branch pages the number of the page below, else 4: the size of the value and 2: 1 when it is a large
// one; 2: size of the key; the key; the value or, for a large one, 8: its first page.
//
// Pages 0 and 1 describe two states of the database, of which that with the higher number holds.
#include "io/cache/DatabaseCheck.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <span>
#include <string_view>
#include <vector>

#include "base/core/Exception.h"
#include "os/Files.h"

namespace qox::Common {
namespace {

constexpr size_t kHeaderSize = 16;
constexpr size_t kNodeSize = 8;
constexpr uint32_t kMagic = 0xBEEFC0DE;
constexpr uint64_t kNoPage = ~uint64_t{0};
enum PageKind : uint16_t { kBranch = 1, kLeaf = 2, kValue = 4 };

struct Tree {
  uint32_t page_size;  // only in the first tree
  uint16_t flags;
  uint16_t depth;
  uint64_t num_branches, num_leaves, num_value_pages, num_entries;
  uint64_t root;
};

struct State {
  uint32_t magic;
  uint32_t version;
  uint64_t address;
  uint64_t map_size;
  Tree free_pages;
  Tree records;
  uint64_t last_page;
  uint64_t number;
};
static_assert(sizeof(Tree) == 48 && sizeof(State) == 136);

struct Extent {
  uint64_t first;
  uint64_t count;
  friend auto operator<=>(const Extent&, const Extent&) = default;
};

void Require(bool condition) { QOX_REQUIRE(condition, "The database is damaged"); }

template <class T>
T Read(const unsigned char* from) {
  T value;
  std::memcpy(&value, from, sizeof value);
  return value;
}

class Checker {
public:
  explicit Checker(const os::File& file) : m_file(file, 0, file.Size(), false) {
    Require(m_file.size() >= kHeaderSize + sizeof(State));
    m_state = Read<State>(m_file.data() + kHeaderSize);
    m_page_size = m_state.free_pages.page_size;
    Require(m_page_size >= 512 && m_file.size() >= 2 * m_page_size);
    const State other = Read<State>(m_file.data() + m_page_size + kHeaderSize);
    if (other.number > m_state.number) m_state = other;
  }

  void Run() {
    Require(m_state.last_page < m_state.map_size / m_page_size);
    m_extents.push_back({0, 2});
    CheckTree(m_state.records, false);
    CheckTree(m_state.free_pages, true);
    std::sort(m_extents.begin(), m_extents.end());
    for (size_t i = 1; i < m_extents.size(); ++i)
      Require(m_extents[i].first - m_extents[i - 1].first >= m_extents[i - 1].count);
    const Extent& last = m_extents.back();
    Require(last.first + last.count - 1 <= m_state.last_page);
  }

private:
  const unsigned char* Page(uint64_t number) const {
    Require(number >= 2 && number < m_file.size() / m_page_size);
    return m_file.data() + number * m_page_size;
  }

  void CheckTree(const Tree& tree, bool is_free_list) {
    m_is_free_list = is_free_list;
    m_found = {};
    Require(tree.flags == (is_free_list ? 8 : 0) && tree.depth < 32 && (tree.depth == 0) == (tree.root == kNoPage));
    if (tree.depth) CheckPage(tree.root, tree.depth);
    CheckLargeValues();
    Require(m_found.num_branches == tree.num_branches && m_found.num_leaves == tree.num_leaves &&
            m_found.num_value_pages == tree.num_value_pages && m_found.num_entries == tree.num_entries);
  }

  void CheckPage(uint64_t number, int depth) {
    const unsigned char* page = Page(number);
    m_extents.push_back({number, 1});
    Require(++m_num_visited <= m_file.size() / m_page_size);  // else many ways lead to the same pages
    const bool is_leaf = depth == 1;
    const size_t begin = Read<uint16_t>(page + 12), end = Read<uint16_t>(page + 14);
    Require(Read<uint64_t>(page) == number && Read<uint16_t>(page + 10) == (is_leaf ? kLeaf : kBranch));
    Require(begin > kHeaderSize && begin % 2 == 0 && begin <= end && end <= m_page_size);
    const size_t count = (begin - kHeaderSize) / 2;
    Require(is_leaf || count > 1);
    ++(is_leaf ? m_found.num_leaves : m_found.num_branches);

    std::vector<Extent> nodes;
    std::string_view last_key;
    for (size_t i = 0; i < count; ++i) {
      const size_t offset = Read<uint16_t>(page + kHeaderSize + 2 * i);
      Require(offset >= end && offset + kNodeSize <= m_page_size);
      const std::string_view key = KeyAt(page, offset);
      const bool is_first_branch = !is_leaf && i == 0;  // its key has no meaning
      Require(is_first_branch || i == (is_leaf ? 0 : 1) || IsBefore(last_key, key));
      last_key = key;
      size_t size = kNodeSize + key.size();
      if (is_leaf) {
        size += CheckEntry(page, offset, key.size());
      } else {
        CheckPage(Read<uint64_t>(page + offset) & 0xFFFFFFFFFFFF, depth - 1);
      }
      nodes.push_back({offset, (size + 1) / 2 * 2});
    }
    std::sort(nodes.begin(), nodes.end());
    size_t position = end;
    for (const Extent& node : nodes) {
      Require(node.first == position);
      position += node.count;
    }
    Require(position == m_page_size);
  }

  std::string_view KeyAt(const unsigned char* page, size_t offset) const {
    const size_t size = Read<uint16_t>(page + offset + 6);
    Require(offset + kNodeSize + size <= m_page_size);
    return {reinterpret_cast<const char*>(page + offset + kNodeSize), size};
  }

  bool IsBefore(std::string_view a, std::string_view b) const {
    if (!m_is_free_list) return a < b;
    Require(a.size() == 8 && b.size() == 8);
    return Read<uint64_t>(Bytes(a)) < Read<uint64_t>(Bytes(b));
  }
  static const unsigned char* Bytes(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
  }

  // Returns the room that the value takes on the page.
  size_t CheckEntry(const unsigned char* page, size_t offset, size_t key_size) {
    const size_t size = Read<uint32_t>(page + offset);
    const uint16_t flags = Read<uint16_t>(page + offset + 4);
    const size_t value = offset + kNodeSize + key_size;
    Require(key_size > 0 && flags <= 1);
    ++m_found.num_entries;
    const size_t room = flags ? 8 : size;
    Require(value + room <= m_page_size);
    if (flags) {
      m_large_values.push_back({Read<uint64_t>(page + value), size});
    } else if (m_is_free_list) {
      AddFreePages(page + value, size);
    }
    return room;
  }

  // In the order in which they lie in the file, which disks read faster.
  void CheckLargeValues() {
    std::vector<Extent> values = std::exchange(m_large_values, {});
    std::sort(values.begin(), values.end());
    for (const auto& [first, size] : values) {
      const unsigned char* page = Page(first);
      const uint64_t count = Read<uint32_t>(page + 12);
      Require(Read<uint64_t>(page) == first && Read<uint16_t>(page + 10) == kValue);
      Require(count > 0 && count <= m_file.size() / m_page_size - first);
      Require(size <= count * m_page_size - kHeaderSize);
      m_found.num_value_pages += count;
      m_extents.push_back({first, count});
      if (m_is_free_list) AddFreePages(page + kHeaderSize, size);
    }
  }

  // A list is the number of pages, then these. They may lie beyond the end of the file.
  void AddFreePages(const unsigned char* list, size_t size) {
    Require(size >= 8);
    const uint64_t count = Read<uint64_t>(list);
    Require(count < size / 8);
    for (uint64_t i = 1; i <= count; ++i) m_extents.push_back({Read<uint64_t>(list + 8 * i), 1});
  }

  os::Mapping m_file;
  size_t m_page_size;
  State m_state;
  std::vector<Extent> m_extents;       // all pages in use or free: none is both
  std::vector<Extent> m_large_values;  // of the current tree: first page and size in bytes
  uint64_t m_num_visited = 0;
  bool m_is_free_list = false;
  Tree m_found;  // what the current tree really has
};

}  // namespace

bool HasSoundHeader(const std::string& path) {
  std::error_code error;
  const os::File file(path, os::OpenMode::kRead, error);
  if (error) return true;
  State states[2];
  if (file.ReadAt(kHeaderSize, &states[0], sizeof(State)) < sizeof(State)) return file.Size() == 0;
  const uint32_t page_size = states[0].free_pages.page_size;
  return std::has_single_bit(page_size) && page_size >= 512 && page_size <= 65536 &&
         file.ReadAt(page_size + kHeaderSize, &states[1], sizeof(State)) == sizeof(State) &&
         states[1].free_pages.page_size == page_size;
}

bool HasSoundPages(const std::string& path) {
  try {
    Checker(os::File(path, os::OpenMode::kRead)).Run();
    return true;
  } catch (const std::exception&) {
    return false;
  }
}

}  // namespace qox::Common

/*
 * Unpacks one LZCOMP block: literal bytes and copies of earlier output, coded with trees that
 * adapt to the symbols read. Unpacker takes the header bits, sets up three trees, appends items
 * behind a preset window until the stated length is reached, and finally expands runs if the
 * header asks for it. Each symbol read changes its tree, so the order of reads must follow the
 * data exactly, or everything after a slip decodes wrongly.
 */
#include "io/packages/Lzcomp.h"

#include <algorithm>

#include "base/core/Exception.h"

namespace qox::Filters {
namespace {

using Bytes = std::vector<unsigned char>;

class BitReader {
public:
  explicit BitReader(std::span<const unsigned char> data) : m_data(data) {}

  // The highest bit of a byte comes first.
  uint32_t Bit() {
    const size_t byte = m_position / 8;
    QOX_REQUIRE(byte < m_data.size(), "The compressed data end early");
    return m_data[byte] >> (7 - m_position++ % 8) & 1;
  }
  uint32_t Bits(int count) {
    uint32_t value = 0;
    while (count--) value = value << 1 | Bit();
    return value;
  }

private:
  std::span<const unsigned char> m_data;
  size_t m_position = 0;  // in bits
};

// The nodes lie in the order of falling weight, the root first at index 1. A node whose weight grows first changes
// places with the foremost one of its old weight, so that the order holds.
class AdaptiveTree {
public:
  // Starts as a heap: the children of node i are 2 * i and 2 * i + 1, and the leaves, each of
  // weight 1, fill the second half. Index 0 is no part of the tree; its weight stays 0.
  explicit AdaptiveTree(uint32_t num_symbols) : m_nodes(2 * num_symbols), m_leaves(num_symbols) {
    for (uint32_t i = 2; i < 2 * num_symbols; ++i) m_nodes[i].parent = i / 2;
    for (uint32_t i = 0; i < num_symbols; ++i) {
      m_nodes[num_symbols + i] = {(num_symbols + i) / 2, 0, i, 1};
      m_leaves[i] = num_symbols + i;
    }
    // Goes backwards so that children have their weights before their parent adds them up.
    for (uint32_t i = num_symbols - 1; i > 0; --i) {
      m_nodes[i].child = 2 * i;
      m_nodes[i].weight = m_nodes[2 * i].weight + m_nodes[2 * i + 1].weight;
    }
  }

  void Count(uint32_t symbol, int times = 1) {
    while (times--) Grow(m_leaves[symbol]);
  }

  uint32_t Read(BitReader& bits) {
    uint32_t node = 1;
    while (m_nodes[node].child) node = m_nodes[node].child + bits.Bit();
    // Fetched before Grow, which may move the leaf to another index.
    const uint32_t symbol = m_nodes[node].symbol;
    Grow(node);
    return symbol;
  }

private:
  struct Node {
    uint32_t parent = 0;
    uint32_t child = 0;  // the left one, the right one follows it; 0 for a leaf
    uint32_t symbol = 0;
    uint32_t weight = 0;
  };

  void Grow(uint32_t node) {
    for (; node > 1; node = m_nodes[node].parent) {
      // The search towards the front stops at index 0 at the latest, as nodes of the tree weigh at
      // least 1.
      uint32_t first = node;
      while (m_nodes[first - 1].weight == m_nodes[node].weight) --first;
      if (first > 1 && first != node) {
        Swap(first, node);
        // The climb goes on from the new place, so that the parent there gets the added weight.
        node = first;
      }
      ++m_nodes[node].weight;
    }
    // The loop stops short of the root, which still has to count the symbol.
    ++m_nodes[1].weight;
  }

  void Swap(uint32_t a, uint32_t b) {
    std::swap(m_nodes[a], m_nodes[b]);
    // A parent belongs to the place and not to the node, so the parents are swapped back. Children
    // and m_leaves then have to learn where their node went.
    std::swap(m_nodes[a].parent, m_nodes[b].parent);
    for (const uint32_t moved : {a, b}) {
      const Node& node = m_nodes[moved];
      if (node.child) {
        m_nodes[node.child].parent = m_nodes[node.child + 1].parent = moved;
      } else {
        m_leaves[node.symbol] = moved;
      }
    }
  }

  std::vector<Node> m_nodes;
  std::vector<uint32_t> m_leaves;  // by symbol
};

// Has to equal what AppendWindow writes: 3072 pairs and 256 values four times, 7168 bytes.
constexpr uint32_t kWindowSize = 2 * 32 * 96 + 4 * 256;

// What copies can reach before there are any data.
void AppendWindow(Bytes& out) {
  for (int first = 0; first < 32; ++first) {
    for (int second = 0; second < 96; ++second) {
      out.push_back(static_cast<unsigned char>(first));
      out.push_back(static_cast<unsigned char>(second));
    }
  }
  for (int value = 0; value < 256; ++value) out.insert(out.end(), 4, static_cast<unsigned char>(value));
}

class Unpacker {
public:
  // The initializers read the header, so they depend on the order in which the members are
  // declared: bits, run flag, length, and then what follows from the length.
  explicit Unpacker(std::span<const unsigned char> block)
      : m_bits(block),
        m_has_runs(m_bits.Bit()),
        m_length(m_bits.Bits(24)),
        m_num_ranges(CountRanges(m_length)),
        m_symbols(kCopies + 8 * m_num_ranges + 3),
        m_lengths(8),
        m_distances(8) {
    const uint32_t shorts = kCopies + 8 * m_num_ranges;
    // These counts give the trees their starting weights. They decide the first codes, so changing
    // them would make existing data unreadable.
    m_symbols.Count(kCopies);
    m_symbols.Count(kCopies + 1);
    m_symbols.Count(shorts, 12);
    m_symbols.Count(shorts + 1, 6);
    for (AdaptiveTree* tree : {&m_lengths, &m_distances})
      for (int round = 0; round < 2; ++round)
        for (uint32_t symbol = 0; symbol < 8; ++symbol) tree->Count(symbol);
  }

  Bytes Run() {
    AppendWindow(m_out);
    const size_t end = kWindowSize + m_length;
    while (m_out.size() < end) ReadItem();
    // The last copy may run past the end.
    QOX_REQUIRE(m_out.size() == end, "The compressed data are longer than stated");
    m_out.erase(m_out.begin(), m_out.begin() + kWindowSize);
    return m_has_runs ? ExpandRuns() : std::move(m_out);
  }

private:
  static constexpr uint32_t kCopies = 256;  // the symbols before are literal bytes

  // The number of three-bit digits that distances may need: a length of 1000 gives 4, since 512 is
  // too small and 4096 is enough.
  static uint32_t CountRanges(uint32_t length) {
    uint32_t ranges = 1;
    while (uint32_t{1} << 3 * ranges < length) ++ranges;
    return ranges;
  }

  void ReadItem() {
    const uint32_t symbol = m_symbols.Read(m_bits);
    if (symbol < kCopies) return m_out.push_back(static_cast<unsigned char>(symbol));
    const uint32_t copy = symbol - kCopies;
    // The last three symbols copy a single byte from 2, 4 or 6 back.
    if (copy >= 8 * m_num_ranges) return Copy(2 * (copy - 8 * m_num_ranges + 1), 1);
    // The symbol holds the number of distance digits and the first chunk of the length. With copy
    // = 9 there are two digits and a length of 3; digits 1 and 2 make 8 + 2 + 1 = 11, so the copy
    // starts 13 back.
    uint32_t length = ReadLength(copy % 8);
    uint32_t distance = 0;
    for (uint32_t i = 0; i <= copy / 8; ++i) distance = distance << 3 | m_distances.Read(m_bits);
    ++distance;
    if (distance >= 512) ++length;
    Copy(distance + length - 1, length);  // distances are measured from the end of what is copied
  }

  // Chunks of two bits; the third one tells that more follow.
  uint32_t ReadLength(uint32_t chunk) {
    // Chunk 5 gives 1 and asks for more; chunk 2 then makes 1 * 4 + 2 = 6, and the result is 8.
    uint32_t length = chunk & 3;
    while (chunk & 4) {
      chunk = m_lengths.Read(m_bits);
      length = length << 2 | (chunk & 3);
      // Checked in each round, before further shifts could overflow the length.
      QOX_REQUIRE(length <= m_length, "A copy is longer than the data");
    }
    return length + 2;
  }

  void Copy(size_t back, size_t length) {
    // The window counts as output, so even the first copy may reach up to 7168 bytes back.
    if (back > m_out.size()) throw LzcompBadCopy();
    // The source is an index because m_out may move in memory as it grows.
    for (size_t from = m_out.size() - back; length; --length) m_out.push_back(m_out[from++]);
  }

  // After the escape byte comes a count: 0 is the escape byte itself, others repeat the byte that follows.
  Bytes ExpandRuns() const {
    Bytes expanded;
    if (m_out.empty()) return expanded;
    // The first byte names the escape and is not output itself: FF 41 FF 03 42 FF 00 becomes 41 42
    // 42 42 FF.
    const unsigned char escape = m_out[0];
    for (size_t i = 1; i < m_out.size(); ++i) {
      if (m_out[i] != escape) {
        expanded.push_back(m_out[i]);
        continue;
      }
      QOX_REQUIRE(++i < m_out.size(), "A run has no length");
      const unsigned char count = m_out[i];
      // With a count of 0 the index does not advance, as no byte follows.
      QOX_REQUIRE(!count || ++i < m_out.size(), "A run has no byte");
      expanded.insert(expanded.end(), count ? count : 1, count ? m_out[i] : escape);
      QOX_REQUIRE(expanded.size() < 1 << 24, "The font is too large");
    }
    return expanded;
  }

  BitReader m_bits;
  bool m_has_runs;
  uint32_t m_length;
  uint32_t m_num_ranges;  // of distances: each takes three more bits
  AdaptiveTree m_symbols;
  AdaptiveTree m_lengths;
  AdaptiveTree m_distances;
  Bytes m_out;
};

}  // namespace

std::vector<unsigned char> UnpackLzcomp(std::span<const unsigned char> block) { return Unpacker(block).Run(); }

}  // namespace qox::Filters

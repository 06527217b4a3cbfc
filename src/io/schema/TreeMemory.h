// The memory of one tree: nodes, their attributes and long texts, in the order in which they come.
#pragma once

#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"
#include "io/schema/Node.h"
#include "os/NearMemory.h"

namespace qox::XML {

// Hands out memory for nodes, attribute values and long texts by moving an end pointer through
// pieces that grow with the tree. Nothing is freed singly: a mark notes the current place, and
// going back to it drops all that came later but keeps the pieces for new use. Places refer to
// each other by distances in steps of 8 bytes, so sizes are rounded up to 8 and all pieces come
// from one reserved range.
class TreeMemory {
public:
  struct Mark {
    size_t piece;
    std::byte* end;
  };

  Node& AddNode() { return *new (Take(sizeof(Node))) Node{}; }
  Node::Value* AddValues(size_t count) { return reinterpret_cast<Node::Value*>(Take(count * sizeof(Node::Value))); }
  void SetText(Node::Value& value, StringRef text);

  Mark GetMark() const { return {m_current, m_end}; }
  void ReturnTo(Mark mark);  // what was added since then goes

  static int32_t Link(const void* from, const void* to) {
    return static_cast<int32_t>((static_cast<const char*>(to) - static_cast<const char*>(from)) / 8);
  }
  static int32_t Link(const Node& from, const Node& to) {
    // A distance of 0 would read as no link, so a node that refers to itself needs a value of its
    // own.
    return &from == &to ? Node::kSelf : Link(static_cast<const void*>(&from), &to);
  }

private:
  struct Piece {
    std::byte* begin;
    size_t size;
  };
  static constexpr size_t kReach = size_t{1} << 34;  // of links, which have 32 bits and count steps of 8 bytes
  static constexpr size_t kLimit = size_t{1} << 32;  // small archives can unpack to any size
  static constexpr size_t kFirst = size_t{1} << 16, kMost = size_t{1} << 26;

  std::byte* Take(size_t size) {
    // 13 bytes become 16.
    size = (size + 7) / 8 * 8;
    if (size > static_cast<size_t>(m_limit - m_end)) [[unlikely]]
      Grow(size);
    return std::exchange(m_end, m_end + size);
  }
  void Grow(size_t needed);
  void Use(size_t piece) {
    m_current = piece;
    m_end = m_pieces[piece].begin;
    m_limit = m_end + m_pieces[piece].size;
  }

  os::NearMemory m_memory{kReach};
  std::vector<Piece> m_pieces;  // those after the current one are free
  size_t m_current = 0, m_total = 0;
  std::byte *m_end = nullptr, *m_limit = nullptr;
};

inline void TreeMemory::Grow(size_t needed) {
  const size_t next = m_pieces.empty() ? 0 : m_current + 1;
  // A free piece that is too small stays behind the new one. Earlier pieces keep their numbers, so
  // older marks still hold.
  if (next == m_pieces.size() || m_pieces[next].size < needed) {
    // As large as all pieces so far, within 64 KiB and 64 MiB unless more is needed, in steps of
    // 64 KiB: 64, 64, 128, then 256 KiB.
    const size_t size = (std::max(needed, std::clamp(m_total, kFirst, kMost)) + kFirst - 1) / kFirst * kFirst;
    QOX_REQUIRE(m_total + size <= kLimit, "The XML is too large");
    m_pieces.insert(m_pieces.begin() + static_cast<ptrdiff_t>(next), Piece{m_memory.Add(size), size});
    m_total += size;
  }
  Use(next);
}

inline void TreeMemory::ReturnTo(Mark mark) {
  if (mark.piece != m_current) Use(mark.piece);
  // Comes after Use, which sets the end to the start of the piece.
  m_end = mark.end;
}

inline void TreeMemory::SetText(Node::Value& value, StringRef text) {
  if (text.size() <= sizeof value.text) {
    value.length = static_cast<uint8_t>(text.size());
    std::memcpy(value.text, text.DataOrEmpty(), text.size());
    return;
  }
  const uint32_t size = text.size();
  // The size stands before the text. A long text that the value held before isn't given back.
  std::byte* far = Take(sizeof size + size);
  std::memcpy(far, &size, sizeof size);
  std::memcpy(far + sizeof size, text.data(), size);
  const int32_t link = Link(&value, far);
  value.length = Node::Value::kFar;
  std::memcpy(value.text + 1, &link, sizeof link);
}

}  // namespace qox::XML

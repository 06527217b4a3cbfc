// The memory of one tree: a range of addresses of its own, with the texts from its start, the nodes from its middle.
#pragma once

#include <cstring>

#include "io/schema/Node.h"
#include "os/AddressRange.h"

namespace qox::XML {

class TreeMemory {
public:
  struct Mark {
    size_t texts, nodes;
  };
  TreeMemory() : m_range(kSize), m_texts{0, 0}, m_nodes{m_range.Size() / 2, m_range.Size() / 2} {}

  Node& AddNode() { return *new (Take(m_nodes, sizeof(Node), m_range.Size())) Node{}; }
  Node::Value* AddValues(size_t count) {
    return reinterpret_cast<Node::Value*>(Take(m_nodes, count * sizeof(Node::Value), m_range.Size()));
  }
  void SetText(Node::Value& value, StringRef text);

  Mark GetMark() const { return {m_texts.end, m_nodes.end}; }
  void ReturnTo(Mark mark) { m_texts.end = mark.texts, m_nodes.end = mark.nodes; }

  static int32_t Link(const void* from, const void* to) {
    return static_cast<int32_t>((static_cast<const char*>(to) - static_cast<const char*>(from)) / 8);
  }
  static int32_t Link(const Node& from, const Node& to) {
    return &from == &to ? Node::kSelf : Link(static_cast<const void*>(&from), &to);
  }

private:
  static constexpr size_t kSize = size_t{1} << 34;  // what links of 32 bits reach
  static constexpr size_t kStep = size_t{1} << 18;
  struct Area {
    size_t end, committed;
  };
  std::byte* Take(Area& area, size_t size, size_t limit);

  os::AddressRange m_range;
  Area m_texts, m_nodes;
};

inline std::byte* TreeMemory::Take(Area& area, size_t size, size_t limit) {
  const size_t begin = area.end;
  const size_t end = begin + (size + 7) / 8 * 8;
  if (end > area.committed) [[unlikely]] {
    const size_t wanted = (end + kStep - 1) / kStep * kStep;
    if (wanted > limit) throw std::bad_alloc();
    m_range.Commit(area.committed, wanted);
    area.committed = wanted;
  }
  area.end = end;
  return m_range.Begin() + begin;
}

inline void TreeMemory::SetText(Node::Value& value, StringRef text) {
  if (text.size() <= sizeof value.text) {
    value.length = static_cast<uint8_t>(text.size());
    std::memcpy(value.text, text.DataOrEmpty(), text.size());
    return;
  }
  const uint32_t size = text.size();
  std::byte* far = Take(m_texts, sizeof size + size, m_range.Size() / 2);
  std::memcpy(far, &size, sizeof size);
  std::memcpy(far + sizeof size, text.data(), size);
  const int32_t link = Link(&value, far);
  value.length = Node::Value::kFar;
  std::memcpy(value.text + 1, &link, sizeof link);
}

}  // namespace qox::XML

// Records of drawings in old office files, and of whole presentations: a tree, read once as views into the stream. What
// a record says is decoded when somebody asks.
//
//   header   8 bytes: 4 bits version (15: the body is records again), 12 bits instance, whose meaning hangs on the
//            type, 16 bits type, 32
//            bits size of the body
//
//   const RecordTree tree(stream);
//   for (const OfficeRecord& shape : tree.GetRoot().Children(RecordType::shape_container))
//     if (const OfficeRecord* shape_data = shape.Child(RecordType::shape)) ...
#pragma once

#include <deque>

#include "legacy/cfb/ByteReader.h"

namespace qox::Legacy {

// Of drawings. Presentations add theirs.
namespace RecordType {
enum : uint16_t {
  drawing_group = 0xF000,
  blip_store = 0xF001,
  drawing = 0xF002,
  group_container = 0xF003,
  shape_container = 0xF004,
  solver = 0xF005,
  drawing_group_data = 0xF006,
  blip_store_entry = 0xF007,
  drawing_data = 0xF008,
  group_bounds = 0xF009,
  shape = 0xF00A,
  options = 0xF00B,
  client_textbox = 0xF00D,
  child_anchor = 0xF00F,
  client_anchor = 0xF010,
  client_data = 0xF011,
  connector_rule = 0xF012,
  arc_rule = 0xF014,
  callout_rule = 0xF017,
  first_blip = 0xF018,
  last_blip = 0xF117,
  split_menu_colours = 0xF11E,
  secondary_options = 0xF121,
  tertiary_options = 0xF122,
};
}  // namespace RecordType

class OfficeRecord {
public:
  class Iterator;
  struct Range;

  uint16_t type = 0, instance = 0;
  uint8_t version = 0;
  Bytes body;  // what there is of it
  const OfficeRecord *parent = nullptr, *first_child = nullptr, *next = nullptr;

  bool IsContainer() const noexcept { return version == 15; }
  ByteReader Read() const noexcept { return ByteReader(body); }
  const OfficeRecord* Child(uint16_t wanted) const noexcept;     // the first one of the type; null: there is none
  const OfficeRecord* Ancestor(uint16_t wanted) const noexcept;  // the nearest one
  const OfficeRecord* NextInTree() const noexcept;               // all records come, each before those in it
  Range Children() const noexcept;
  Range Children(uint16_t wanted) const noexcept;
};

class OfficeRecord::Iterator {
public:
  static constexpr uint32_t kAll = UINT32_MAX;

  Iterator(const OfficeRecord* at, uint32_t wanted) noexcept : m_at(at), m_wanted(wanted) { Pass(); }
  const OfficeRecord& operator*() const noexcept { return *m_at; }
  Iterator& operator++() noexcept {
    m_at = m_at->next;
    Pass();
    return *this;
  }
  bool operator==(const Iterator& other) const noexcept { return m_at == other.m_at; }

private:
  void Pass() noexcept {
    while (m_at && m_wanted != kAll && m_at->type != m_wanted) m_at = m_at->next;
  }

  const OfficeRecord* m_at;
  uint32_t m_wanted;
};

struct OfficeRecord::Range {
  const OfficeRecord* first;
  uint32_t wanted;

  Iterator begin() const noexcept { return {first, wanted}; }
  Iterator end() const noexcept { return {nullptr, wanted}; }
};

inline OfficeRecord::Range OfficeRecord::Children() const noexcept { return {first_child, Iterator::kAll}; }
inline OfficeRecord::Range OfficeRecord::Children(uint16_t wanted) const noexcept { return {first_child, wanted}; }

class RecordTree {
public:
  explicit RecordTree(Bytes stream);
  RecordTree(const RecordTree&) = delete;
  RecordTree& operator=(const RecordTree&) = delete;

  const OfficeRecord& GetRoot() const noexcept { return m_records.front(); }  // not in the file: holds all others

private:
  void ReadChildren(OfficeRecord& parent, int depth);

  std::deque<OfficeRecord> m_records;
};

}  // namespace qox::Legacy

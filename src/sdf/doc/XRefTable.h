// The document's table from object number to indirect object. Entry 0 is free, holds the trailer dictionary and heads
// the list of free numbers. New entries may move the table: whoever adds objects has the document for himself.
//
// Files have hundreds of thousands of objects, of which most readers need few. Until somebody asks for an object, its
// slot holds what the file's table says of it, in place of a pointer:
//
//   bits 63 to 19: the location    18 to 3: the generation    2 and 1: the state    0: set
#pragma once

#include <atomic>
#include <cstdint>
#include <iterator>
#include <utility>
#include <vector>

namespace qox::SDF {

class Document;
class Indirect;

class XRefTable {
public:
  explicit XRefTable(Document& doc) noexcept : m_doc(doc) {}
  XRefTable(const XRefTable&) = delete;
  ~XRefTable() { Clear(); }

  // The slot, which may be empty. Several readers may ask for the same object at once.
  Indirect** GetEntry(uint64_t number) {
    Indirect*& slot = m_entries[number];
    if (IsPacked(std::atomic_ref(slot).load(std::memory_order_acquire))) Unpack(number);
    return &slot;
  }
  // The object, unless nobody has asked for it so far.
  Indirect* FindMade(uint64_t number) noexcept {
    Indirect* const entry = std::atomic_ref(m_entries[number]).load(std::memory_order_acquire);
    return IsPacked(entry) ? nullptr : entry;
  }
  // Takes what a table in the file says of a number, unless a newer one has told it before: then the result is false.
  bool Locate(uint64_t number, uint8_t state, uint64_t location, uint32_t generation);
  uint64_t GetSize() const noexcept { return m_entries.size(); }
  void Resize(uint64_t size) { m_entries.resize(size); }  // shrinking drops slots, not entries: remove those first
  void PushBack(Indirect* entry);
  void RemoveEntry(uint64_t number);
  void Clear();
  // Gives the document other entries, which know their numbers. Those that stay out of it remain for who still holds
  // them, as references to null.
  void Renumber(std::vector<Indirect*> entries);
  // The entries from `size` on leave the table. Whoever takes them gives each back with PushBack or Retire.
  std::vector<Indirect*> CutBack(uint64_t size);
  void Retire(Indirect* entry) { m_removed.push_back(entry); }

  // Of the newest section in the file, and of the file's header: positions in the file count from there.
  uint64_t GetLastXRefOffset() const noexcept { return m_last_xref_offset; }
  void SetLastXRefOffset(uint64_t offset) noexcept { m_last_xref_offset = offset; }
  uint64_t GetHeaderOffset() const noexcept { return m_header_offset; }
  void SetHeaderOffset(uint64_t offset) noexcept { m_header_offset = offset; }

  void NoteModified(Indirect& entry);
  void ClearModified();
  bool IsModified() const;  // since the last save
  // The objects from `first` on only show what the file says. They are no change, but go into the file with the next
  // one. Those that come right behind others of the kind join them.
  void TakeAsShown(uint64_t first) noexcept { m_shown = {first == m_shown.second ? m_shown.first : first, GetSize()}; }
  bool HasChanges() const;  // since then, or since its state was recorded
  const std::vector<Indirect*>& ModifiedEntries() const noexcept { return m_modified; }  // some may have been reverted

  // Over all slots.
  class Iterator {
  public:
    using iterator_category = std::forward_iterator_tag;
    using value_type = Indirect*;
    using difference_type = ptrdiff_t;
    using pointer = Indirect**;
    using reference = Indirect*;

    Iterator(XRefTable& table, uint64_t number) noexcept : m_table(&table), m_number(number) {}
    Indirect* operator*() const { return *m_table->GetEntry(m_number); }
    Iterator& operator++() noexcept { return ++m_number, *this; }
    Iterator operator++(int) noexcept { return {*m_table, m_number++}; }
    friend bool operator==(const Iterator& a, const Iterator& b) noexcept { return a.m_number == b.m_number; }

  private:
    XRefTable* m_table;
    uint64_t m_number;
  };
  Iterator begin() noexcept { return {*this, 0}; }
  Iterator end() noexcept { return {*this, GetSize()}; }

private:
  static bool IsPacked(const Indirect* entry) noexcept { return reinterpret_cast<uintptr_t>(entry) & 1; }
  void Unpack(uint64_t number);

  Document& m_doc;
  std::vector<Indirect*> m_entries;
  std::vector<Indirect*> m_modified;
  std::vector<Indirect*> m_removed;
  std::pair<uint64_t, uint64_t> m_shown;  // the first of these numbers, and the one behind them
  uint64_t m_last_xref_offset = 0;
  uint64_t m_header_offset = 0;
};

}  // namespace qox::SDF

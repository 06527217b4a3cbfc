// The document's table from object number to indirect object. Entry 0 is free, holds the trailer dictionary and heads
// the list of free numbers. New entries may move the table: whoever adds objects has the document for himself.
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

namespace qox::SDF {

class Indirect;

class XRefTable {
public:
  XRefTable() = default;
  XRefTable(const XRefTable&) = delete;
  ~XRefTable() { Clear(); }

  Indirect** GetEntry(uint64_t number) noexcept { return &m_entries[number]; }  // the slot, which may be empty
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

  std::vector<Indirect*>::const_iterator begin() const noexcept { return m_entries.begin(); }
  std::vector<Indirect*>::const_iterator end() const noexcept { return m_entries.end(); }

private:
  std::vector<Indirect*> m_entries;
  std::vector<Indirect*> m_modified;
  std::vector<Indirect*> m_removed;
  std::pair<uint64_t, uint64_t> m_shown;  // the first of these numbers, and the one behind them
  uint64_t m_last_xref_offset = 0;
  uint64_t m_header_offset = 0;
};

}  // namespace qox::SDF

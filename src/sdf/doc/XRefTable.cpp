#include "sdf/doc/XRefTable.h"

#include <algorithm>

#include "sdf/doc/Document.h"

namespace qox::SDF {

// Whoever still holds the entry has a reference to null.
static void Empty(Indirect& entry) {
  entry.UnloadDirect();
  entry.SetDirect(entry.GetDocument().SharedNull(), false);
  entry.SetFlags(Indirect::e_in_use);
  entry.SetNumber(0);
}

static uint64_t Pack(uint8_t state, uint64_t location, uint32_t generation) {
  return location << 19 | uint64_t{generation} << 3 | uint64_t{state} << 1 | 1;
}

bool XRefTable::Locate(uint64_t number, uint8_t state, uint64_t location, uint32_t generation) {
  Indirect*& slot = m_entries[number];
  if (!slot) {
    if (location >> 45 || generation > UINT16_MAX)
      slot = new Indirect(m_doc, nullptr, location, static_cast<uint32_t>(number), generation, state, false);
    else
      slot = reinterpret_cast<Indirect*>(Pack(state, location, generation));
    return true;
  }
  if (IsPacked(slot) || slot->GetLocation() != Indirect::kNotLocated) return false;
  slot->SetLocation(location);  // it was only referred to, so far
  slot->SetGeneration(generation);
  slot->SetState(static_cast<Indirect::State>(state));
  return true;
}

// Of readers who do this at the same time, the first one's object stays.
void XRefTable::Unpack(uint64_t number) {
  const std::atomic_ref slot(m_entries[number]);
  Indirect* entry = slot.load(std::memory_order_acquire);
  if (!IsPacked(entry)) return;
  const auto packed = reinterpret_cast<uintptr_t>(entry);
  auto* const made =
      new Indirect(m_doc, nullptr, packed >> 19, static_cast<uint32_t>(number), static_cast<uint16_t>(packed >> 3),
                   static_cast<uint8_t>(packed >> 1 & Indirect::kStateMask), false);
  if (!slot.compare_exchange_strong(entry, made, std::memory_order_acq_rel))
    Obj::operator delete(static_cast<void*>(made));  // nobody has seen it
}

void XRefTable::PushBack(Indirect* entry) {
  entry->SetNumber(static_cast<uint32_t>(m_entries.size()));
  m_entries.push_back(entry);
}

void XRefTable::RemoveEntry(uint64_t number) {
  Indirect* entry = std::exchange(m_entries[number], nullptr);
  if (!entry || IsPacked(entry)) return;
  if (entry->HasFlag(Indirect::e_listed)) {  // most often one of the last
    auto place = std::find(m_modified.rbegin(), m_modified.rend(), entry);
    std::swap(*place, m_modified.back());
    m_modified.pop_back();
  }
  entry->UnloadDirect();
  delete entry;
}

// Only when the document ends, or begins anew: nobody watches its objects any more, so no one is told.
void XRefTable::Clear() {
  m_modified.clear();
  std::erase_if(m_entries, [](const Indirect* entry) { return !entry || IsPacked(entry); });
  // Containers look at what they refer to when they go, so all values go before the first entry does.
  for (Indirect* entry : m_entries) {
    if (entry->Loaded()) DeleteOrUnlink(entry->Loaded());
  }
  const auto free = [](Indirect* entry) { Obj::operator delete(static_cast<void*>(entry)); };
  std::ranges::for_each(m_entries, free);
  std::ranges::for_each(m_removed, free);
  m_entries.clear();
  m_removed.clear();
}

void XRefTable::Renumber(std::vector<Indirect*> entries) {
  for (Indirect* entry : m_entries) {
    if (!entry || IsPacked(entry) || (entry->GetNumber() < entries.size() && entries[entry->GetNumber()] == entry))
      continue;
    Empty(*entry);
    Retire(entry);
  }
  m_entries = std::move(entries);
}

std::vector<Indirect*> XRefTable::CutBack(uint64_t size) {
  std::vector<Indirect*> cut(Iterator(*this, size), end());
  m_entries.resize(size);
  std::erase_if(m_modified, [size](const Indirect* entry) { return entry->GetNumber() >= size; });
  for (Indirect* entry : cut) Empty(*entry);
  return cut;
}

void XRefTable::NoteModified(Indirect& entry) {
  if (entry.HasFlag(Indirect::e_listed)) return;
  m_modified.push_back(&entry);
  entry.SetFlag(Indirect::e_listed, true);
}

void XRefTable::ClearModified() {
  for (Indirect* entry : m_modified) {
    entry->SetFlags(entry->GetFlags() & ~(Indirect::e_dirty | Indirect::e_changed | Indirect::e_listed));
  }
  m_modified.clear();
  m_shown = {};
}

bool XRefTable::IsModified() const {
  return std::any_of(m_modified.begin(), m_modified.end(), [this](const Indirect* entry) {
    const bool is_shown = entry->GetNumber() >= m_shown.first && entry->GetNumber() < m_shown.second;
    return entry->HasFlag(Indirect::e_dirty) && !is_shown;
  });
}

bool XRefTable::HasChanges() const {
  return std::any_of(m_modified.begin(), m_modified.end(), [](Indirect* e) { return e->HasFlag(Indirect::e_changed); });
}

}  // namespace qox::SDF

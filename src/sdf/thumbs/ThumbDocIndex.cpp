#include "sdf/thumbs/ThumbDocIndex.h"

#include <algorithm>
#include <bitset>
#include <charconv>

#include "base/core/StringRef.h"
#include "base/sys/ProcessInfo.h"

namespace qox::SDF {
namespace {

constexpr char kListKey[] = "DocList";
constexpr size_t kNumSlots = 256;
constexpr size_t kNumLines = 6;  // of a slot

uint8_t SlotOf(uint64_t id) { return static_cast<uint8_t>(id >> 56); }

ThumbDocIndex::Slot::Process ThisProcess() {
  const ProcessInfo& process = ProcessInfo::Get();
  return {process.m_process_id, process.m_start_time};
}

uint64_t NumberIn(StringRef line) {
  uint64_t number = 0;
  std::from_chars(line.begin(), line.end(), number);
  return number;
}

}  // namespace

bool ThumbDocIndex::Slot::IsUsedHere() const { return std::ranges::find(users, ThisProcess()) != users.end(); }
void ThumbDocIndex::Slot::AddUser() { users.push_back(ThisProcess()); }
void ThumbDocIndex::Slot::RemoveUser() {
  if (const auto user = std::ranges::find(users, ThisProcess()); user != users.end()) users.erase(user);
}

ThumbDocIndex::ThumbDocIndex(Common::BackingStore& store, Common::BackingStore::Transaction& transaction)
    : m_store(store), m_transaction(transaction) {
  const Common::BackingStore::Bytes record = store.Get(transaction, kListKey);
  if (!record) return;
  const std::vector<StringRef> lines = StringRef(record->data(), record->size()).Split('\n');
  for (size_t i = 0; i + kNumLines <= lines.size(); i += kNumLines) {
    const auto number = static_cast<uint8_t>(NumberIn(lines[i]));
    if (m_slots.empty() || m_slots.back().number != number)
      m_slots.push_back({number, lines[i + 1].ToStdString(), NumberIn(lines[i + 2]) == 1, {}});
    const auto process = static_cast<uint32_t>(NumberIn(lines[i + 3]));
    if (process && IsProcessAlive(process)) m_slots.back().users.emplace_back(process, NumberIn(lines[i + 4]));
  }
  std::erase_if(m_slots, [](const Slot& slot) { return slot.users.empty() && slot.is_private; });
}

void ThumbDocIndex::Write() {
  std::string text;
  const auto add = [&text](const Slot& slot, const Slot::Process& process) {
    text += std::to_string(slot.number) + '\n' + slot.key + (slot.is_private ? "\n1\n" : "\n2\n") +
            std::to_string(process.first) + '\n' + std::to_string(process.second) + "\n0\n";
  };
  for (const Slot& slot : m_slots) {
    for (const Slot::Process& process : slot.users) add(slot, process);
    if (slot.users.empty()) add(slot, {});
  }
  m_store.Put(m_transaction, kListKey, text.data(), text.size());
}

ThumbDocIndex::Slot* ThumbDocIndex::Find(uint8_t number) {
  const auto found = std::ranges::find(m_slots, number, &Slot::number);
  return found == m_slots.end() ? nullptr : &*found;
}

ThumbDocIndex::Slot* ThumbDocIndex::FindShared(const std::string& key) {
  const auto found =
      std::ranges::find_if(m_slots, [&](const Slot& slot) { return !slot.is_private && slot.key == key; });
  return found == m_slots.end() ? nullptr : &*found;
}

void ThumbDocIndex::DropEmpty() {
  std::bitset<kNumSlots> filled;
  for (const uint64_t id : m_store.GetLRUList(m_transaction)) filled.set(SlotOf(id));
  std::erase_if(m_slots, [&](const Slot& slot) { return slot.users.empty() && !filled[slot.number]; });
}

ThumbDocIndex::Slot& ThumbDocIndex::Take() {
  DropEmpty();
  Slot taken;
  if (m_slots.size() == kNumSlots) {
    taken.number = m_slots.front().number;
    m_slots.pop_front();
  } else {
    while (Find(taken.number)) ++taken.number;
  }
  for (const uint32_t page : GetPages(taken.number)) RemoveThumbnail(taken.number, page);
  return m_slots.emplace_back(std::move(taken));
}

void ThumbDocIndex::MoveToEnd(const Slot& slot) {
  m_slots.splice(m_slots.end(), m_slots, std::ranges::find(m_slots, slot.number, &Slot::number));
}

void ThumbDocIndex::ReleaseProcessRefs() {
  for (Slot& slot : m_slots) std::erase(slot.users, ThisProcess());
}

std::vector<uint32_t> ThumbDocIndex::GetPages(uint8_t slot) {
  std::vector<uint32_t> pages;
  for (const uint64_t id : m_store.GetLRUList(m_transaction))
    if (SlotOf(id) == slot) pages.push_back(static_cast<uint32_t>(id));
  return pages;
}

void ThumbDocIndex::RemoveThumbnail(uint8_t slot, uint32_t page) {
  m_store.RemoveEntry(m_transaction, MakeId(slot, page));
}

}  // namespace qox::SDF

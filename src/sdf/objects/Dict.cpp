// Dict of Objects.h.
#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/KeptObjects.h"
#include "sdf/objects/Objects.h"
#include "sdf/objects/Pool.h"
#include "sdf/objects/Visitors.h"
#include "sdf/streams/Indirect.h"

namespace qox::SDF {
namespace {

constexpr uint32_t kMaxBlock = 512;  // entries: beyond that, moving them costs more than a directory
constexpr uint32_t kMaxScan = 24;    // up to here, comparing pointers in a row beats a search by text

// Nearly all keys are built-in names, whose order is known.
int Compare(const Name* key, Key other) {
  if (other.IsBuiltIn()) {
    const auto rank = [](N slot) { return kNameRanks[static_cast<size_t>(slot)]; };
    if (const std::optional<N> slot = FindSlot(*key)) return rank(*slot) - rank(other.Slot());
  }
  const StringRef text = other.Text();
  int order = std::strncmp(key->c_str(), text.DataOrEmpty(), text.size());
  return order ? order : key->c_str()[text.size()] != 0;
}

}  // namespace

struct Dict::Directory : Head {
  std::vector<Block*> blocks;  // none is empty, but for the last one that is left
};

Dict::Block* Dict::NewBlock(uint32_t capacity) {
  auto* block = static_cast<Block*>(PoolAlloc(sizeof(Block) + capacity * sizeof(Entry)));
  block->size = 0;
  block->capacity = capacity;
  return block;
}

std::span<Dict::Block*> Dict::Blocks() const noexcept {
  if (!m_entries) return {};
  if (m_entries->capacity == 0) return static_cast<Directory*>(m_entries)->blocks;
  return {reinterpret_cast<Block**>(const_cast<Head**>(&m_entries)), 1};
}

bool Dict::FindPlace(Key key, Place& place) const noexcept {
  if (!m_entries) return false;
  if (key.IsBuiltIn() && m_entries->size <= kMaxScan && m_entries->capacity) {
    const Name* wanted = &BuiltInKey(key.Slot());
    const Entry* entries = static_cast<Block*>(m_entries)->entries;
    for (uint32_t i = 0; i < m_entries->size; ++i) {
      if (entries[i].key != wanted) continue;
      place = {0, i};
      return true;
    }
    return false;
  }
  place = PlaceFor(key);
  return place.index < Blocks()[place.block]->size && Compare(At(place).key, key) == 0;
}

// Where a new key goes: before the first greater one, in the last block that begins with a smaller one. The keys of a
// copy come in their order, each behind the others.
Dict::Place Dict::PlaceFor(Key new_key) const noexcept {
  std::span<Block*> blocks = Blocks();
  if (blocks.empty()) return {};
  const Block& last = *blocks.back();
  if (last.size && Compare(last.entries[last.size - 1].key, new_key) < 0)
    return {static_cast<uint32_t>(blocks.size() - 1), last.size};
  auto block = blocks.begin();
  if (blocks.size() > 1) {
    block = std::partition_point(blocks.begin() + 1, blocks.end(),
                                 [&](const Block* b) { return Compare(b->entries[0].key, new_key) <= 0; }) -
            1;
  }
  const Entry* begin = (*block)->entries;
  const Entry* place =
      std::partition_point(begin, begin + (*block)->size, [&](const Entry& e) { return Compare(e.key, new_key) < 0; });
  return {static_cast<uint32_t>(block - blocks.begin()), static_cast<uint32_t>(place - begin)};
}

// Entries move when others come and go; the iterator knows where its own was last.
bool Dict::FindPlace(const DictIterator& position, Place& place) const noexcept {
  if (!position.m_key) return false;
  std::span<Block*> blocks = Blocks();
  place = {position.m_block, position.m_index};
  if (place.block < blocks.size() && place.index < blocks[place.block]->size && At(place).key == position.m_key) {
    return true;
  }
  if (blocks.size() > 1) return FindPlace(Key(*position.m_key), place);
  for (uint32_t i = 0; i < Size(); ++i) {
    place = {0, i};
    if (At(place).key == position.m_key) return true;
  }
  return false;
}

DictIterator Dict::IteratorAt(Place place) const noexcept {
  std::span<Block*> blocks = Blocks();
  if (place.block < blocks.size() && place.index == blocks[place.block]->size) place = {place.block + 1, 0};
  DictIterator position = end();
  if (place.block >= blocks.size()) return position;
  position.m_key = At(place).key;
  position.m_block = place.block;
  position.m_index = place.index;
  return position;
}

DictIterator Dict::begin() const noexcept { return Size() ? IteratorAt({}) : end(); }

DictIterator Dict::end() const noexcept {
  DictIterator position;
  position.m_dict = this;
  return position;
}

DictIterator Dict::FindNext(const DictIterator& position) const {
  Place place;
  if (!FindPlace(position, place)) return end();
  ++place.index;
  return IteratorAt(place);
}

Obj* Dict::FindValue(const DictIterator& position) const {
  Place place;
  return FindPlace(position, place) ? At(place).value : nullptr;
}

// An entry with a null, or with a reference to a free object, counts as absent.
bool Dict::IsPresent(const Obj& value) {
  return !(value.IsIndirect() && value.IsFree() && value.GetObjNum() != 0) && !value.IsNull();
}

Obj* Dict::FindObj(Key key) const {
  Place place;
  if (!FindPlace(key, place)) return nullptr;
  Obj* value = At(place).value;
  return IsPresent(*value) ? value : nullptr;
}

DictIterator Dict::Find(Key key) const {
  Place place;
  return FindPlace(key, place) && IsPresent(*At(place).value) ? IteratorAt(place) : end();
}

DictIterator Dict::Get(Key key) const {
  Place place;
  QOX_REQUIRE_AS("false", FindPlace(key, place), "The dictionary does not contain required key: %s",
                 key.Text().ToStdString().c_str());
  return IteratorAt(place);
}

DictIterator Dict::Put(Key key, Obj* value) {
  QOX_REQUIRE_AS("obj", value, "The value can't be NULL (0)");
  if (Document * this_doc; value->IsIndirect() && (this_doc = GetDoc()) && this_doc != value->GetDoc()) {
    QOX_REQUIRE_AS("this_doc == obj->GetDoc()", false, "Objects cannot belong to different documents");
  }
  RequireChangeable();
  Place place;
  const bool is_there = FindPlace(key, place);
  if (is_there && At(place).value == value) return IteratorAt(place);
  value->RequireLoose();
  AssocIndirectVst(GetIndirect(), true).Visit(*value);
  if (!is_there) {
    DictIterator position = Insert(std::unique_ptr<Name>(NewKey(key)), value);
    SetDirty(true, value);
    return position;
  }
  LetGo(std::exchange(At(place).value, value));
  SetDirty(true, value);
  return IteratorAt(place);
}

void Dict::Append(const Name& key, Obj* value) {
  if (!m_entries || m_entries->size >= m_entries->capacity) {  // it is full, or has many blocks
    Put(key, value);
    return;
  }
  static_cast<Block*>(m_entries)->entries[m_entries->size++] = {NewKey(key), value};
}

void Dict::Replace(const DictIterator& position, Obj* value) {
  QOX_REQUIRE_AS("obj", value, "The value can't be NULL (0)");
  if (Document * this_doc; value->IsIndirect() && (this_doc = GetDoc()) && this_doc != value->GetDoc()) {
    QOX_REQUIRE_AS("this_doc == obj->GetDoc()", false, "Objects can't belong to different documents");
  }
  Place place;
  QOX_REQUIRE_AS("pos != end()", FindPlace(position, place), "Invalid iterator");
  RequireChangeable();
  if (At(place).value != value) {
    value->RequireLoose();
    AssocIndirectVst(GetIndirect(), true).Visit(*value);
    LetGo(std::exchange(At(place).value, value));
  }
  SetDirty(true, value);
}

void Dict::Erase(const DictIterator& position) {
  Place place;
  QOX_REQUIRE_AS("pos != end()", FindPlace(position, place),
                 "Invalid iterator to erase. Please call HasNext to verify the iterator.");
  RequireChangeable();
  Remove(place);
  SetDirty(true);
}

void Dict::Erase(Key key) {
  Place place;
  if (!FindPlace(key, place)) return;
  RequireChangeable();
  Remove(place);
  SetDirty(true);
}

DictIterator Dict::Rename(const DictIterator& position, Key new_key) {
  Place place;
  if (FindPlace(new_key, place) || !FindPlace(position, place)) return end();
  RequireChangeable();
  std::unique_ptr<Name> key(NewKey(new_key));
  Obj* value = std::exchange(At(place).value, nullptr);
  Remove(place);
  DictIterator renamed = Insert(std::move(key), value);
  SetDirty(true);
  return renamed;
}

// A built-in name is its own key. Others get an object that belongs where the dictionary does.
Name* Dict::NewKey(Key key) const {
  if (key.IsBuiltIn()) return &BuiltInKey(key.Slot());
  Name* name = new Name(key, true);
  name->SetLink(GetIndirect());
  return name;
}

DictIterator Dict::Insert(std::unique_ptr<Name> key, Obj* value) {
  Place place = PlaceFor(*key);
  if (!m_entries) m_entries = NewBlock(4);
  if (Blocks()[place.block]->size == kMaxBlock) SplitBlock(place);
  Block*& block = Blocks()[place.block];
  if (block->size == block->capacity) {
    Block* larger = NewBlock(std::min(block->size + block->size / 2 + 2, kMaxBlock));
    larger->size = block->size;
    std::memcpy(larger->entries, block->entries, block->size * sizeof(Entry));
    PoolFree(std::exchange(block, larger));
  }
  Entry* entry = block->entries + place.index;
  std::memmove(entry + 1, entry, (block->size++ - place.index) * sizeof(Entry));
  *entry = {key.release(), value};
  if (!m_entries->capacity) ++m_entries->size;
  return IteratorAt(place);
}

// Moves the upper half of a full block to a new one. A key that goes to the end starts a new block instead, so that
// keys that come in order leave full blocks.
void Dict::SplitBlock(Place& place) {
  if (m_entries->capacity) {
    auto* directory = new Directory{{m_entries->size, 0}, {static_cast<Block*>(m_entries)}};
    m_entries = directory;
  }
  auto& blocks = static_cast<Directory*>(m_entries)->blocks;
  Block* full = blocks[place.block];
  uint32_t keep = place.index == kMaxBlock ? kMaxBlock : kMaxBlock / 2;
  Block* upper = NewBlock(kMaxBlock);
  blocks.insert(blocks.begin() + place.block + 1, upper);
  upper->size = full->size - keep;
  std::memcpy(upper->entries, full->entries + keep, upper->size * sizeof(Entry));
  full->size = keep;
  if (place.index >= keep) place = {place.block + 1, place.index - keep};
}

void Dict::Remove(Place place) noexcept {
  std::span<Block*> blocks = Blocks();
  Block* block = blocks[place.block];
  Entry* entry = block->entries + place.index;
  LetGo(entry->key);
  LetGo(entry->value);
  std::memmove(entry, entry + 1, (--block->size - place.index) * sizeof(Entry));
  if (m_entries->capacity) return;
  --m_entries->size;
  if (block->size || blocks.size() == 1) return;
  PoolFree(block);
  auto& list = static_cast<Directory*>(m_entries)->blocks;
  list.erase(list.begin() + place.block);
}

void Dict::Clear() noexcept {
  std::unique_ptr<Directory> directory;
  if (m_entries && !m_entries->capacity) directory.reset(static_cast<Directory*>(m_entries));
  for (Block* block : Blocks()) {
    for (Entry& entry : std::span(block->entries, block->size)) {
      DeleteOrUnlink(entry.key);
      DeleteOrUnlink(entry.value);
    }
    PoolFree(block);
  }
  m_entries = nullptr;
}

void Dict::Reserve(uint32_t capacity) {
  if (!m_entries && capacity) m_entries = NewBlock(std::min(capacity, kMaxBlock));
}

}  // namespace qox::SDF

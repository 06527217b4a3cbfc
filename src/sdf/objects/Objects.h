// The kinds of direct objects, each a cell of 16 bytes: see Obj.h for the first word.
#pragma once

#include <optional>
#include <span>

#include "sdf/objects/Obj.h"

namespace qox::SDF {

class Null : public Obj {
public:
  // A shared null may be in many containers at once, and none deletes it.
  explicit Null(bool shared = false) noexcept : Obj(Kind::Null), m_is_shared(shared) {}

private:
  friend class Obj;
  const bool m_is_shared;
};

class Bool : public Obj {
public:
  explicit Bool(bool value) noexcept : Obj(Kind::Bool), m_value(value) {}

private:
  friend class Obj;
  bool m_value;
};

// Numbers are written with six digits, but one that comes from a file loses none of its own: places on the earth, for
// instance, have more.
class Number : public Obj {
public:
  explicit Number(double value, bool is_stored = false) noexcept
      : Obj(is_stored ? Kind::StoredNumber : Kind::Number), m_value(value) {}

protected:
  friend class Obj;
  Number(Kind kind, double value) noexcept : Obj(kind), m_value(value) {}
  double m_value;
};

// A number that keeps its text as it stood in the file. Its clone is a plain number.
class OriginalStringNumber : public Number {
public:
  OriginalStringNumber(double value, StringRef text) : Number(Kind::OriginalNumber, value), m_text(text.View()) {}
  const std::string& Text() const noexcept { return m_text; }

private:
  std::string m_text;
};

// A byte string without a zero byte. Built-in texts are shared, up to seven bytes lie in the cell, longer ones in a
// block of their own.
class Name : public Obj {
public:
  explicit Name(Key text) : Name(text, false) {}
  constexpr ~Name() { FreeText(); }

  const char* c_str() const noexcept {
    return GetKind() == Kind::ShortName || GetKind() == Kind::ShortKey ? m_short : m_text;
  }
  StringRef Text() const noexcept { return StringRef(c_str()); }

private:
  friend class Obj;
  friend class Dict;
  friend struct BuiltInKeys;

  struct BuiltIn {
    const char* text;
  };
  constexpr explicit Name(BuiltIn key) noexcept : Obj(Kind::BuiltInKey), m_text(key.text) {}
  Name(Key text, bool is_key);
  void Assign(Key text);
  constexpr void FreeText() noexcept {
    if (GetKind() == Kind::LongName || GetKind() == Kind::LongKey) delete[] m_text;
  }

  union {
    const char* m_text;
    char m_short[8];
  };
};

// The key of a built-in name in every dictionary. It belongs to no document and never changes.
Name& BuiltInKey(N slot) noexcept;
std::optional<N> FindSlot(const Name& key) noexcept;  // of a built-in key

// A run of bytes: binary data or text, see GetAsPDFText.
class Str : public Obj {
public:
  explicit Str(StringRef bytes) : Obj(Kind::String) { Assign(bytes); }
  explicit Str(const UString& text) : Obj(Kind::String) { Assign(text); }
  ~Str();

  StringRef Bytes() const noexcept { return m_block ? StringRef(m_block->bytes, m_block->size) : StringRef(); }
  void Assign(StringRef bytes);  // may be a part of this string's own bytes
  void Assign(const UString& text);

private:
  struct Block {
    uint32_t size;
    char bytes[];
  };
  Block* m_block = nullptr;
};

class Array : public Obj {
public:
  explicit Array(uint32_t capacity = 0);
  ~Array() { Clear(); }

  uint32_t Size() const noexcept { return m_block ? m_block->size : 0; }
  Obj* operator[](size_t index) const noexcept { return m_block->items[index]; }
  std::span<Obj* const> Elements() const noexcept {
    return m_block ? std::span<Obj* const>(m_block->items, m_block->size) : std::span<Obj* const>();
  }
  Obj* GetAt(size_t index) const;
  Obj* Insert(size_t index, Obj* value);
  Obj* PushBack(Obj* value) { return Insert(SIZE_MAX, value); }
  Obj* PushFront(Obj* value) { return Insert(0, value); }
  void Append(Obj* value);  // for copies: a loose object, into an array that is loose itself
  void Replace(size_t index, Obj* value);
  void EraseAt(size_t index);
  void MoveTail(size_t first, Array& to);  // the elements from there on, to the end of the other one
  void Clear() noexcept;                   // marks nothing dirty

private:
  friend class Obj;
  struct Block {
    uint32_t size, capacity;
    Obj* items[];
  };
  void Adopt(Obj* value);
  void Reserve(size_t capacity);

  Block* m_block = nullptr;
};

class Dict : public Obj {
public:
  Dict() noexcept : Obj(Kind::Dict) {}
  ~Dict() { Clear(); }

  size_t Size() const noexcept { return m_entries ? m_entries->size : 0; }
  DictIterator begin() const noexcept;
  DictIterator end() const noexcept;
  DictIterator Find(Key key) const;
  Obj* FindObj(Key key) const;
  DictIterator Get(Key key) const;
  DictIterator Put(Key key, Obj* value);
  // For copies: a loose object, into a dictionary that is loose itself, under a key that comes behind all others.
  void Append(const Name& key, Obj* value);
  // Calls back for all entries, in their order. None may come or go meanwhile.
  template <class Callback>
  void ForEach(Callback&& callback) const {
    for (const Block* block : Blocks())
      for (uint32_t i = 0; i < block->size; ++i) callback(*block->entries[i].key, *block->entries[i].value);
  }
  void Replace(const DictIterator& position, Obj* value);
  void Erase(const DictIterator& position);
  void Erase(Key key);
  DictIterator Rename(const DictIterator& position, Key new_key);
  void Clear() noexcept;            // marks nothing dirty
  void Reserve(uint32_t capacity);  // of an empty dictionary

private:
  friend class DictIterator;
  friend class Obj;

  // Entries lie in key order in one block; when there are more than fit one, in many, listed by a directory.
  using Entry = DictEntry;
  struct Head {
    uint32_t size;      // all entries
    uint32_t capacity;  // 0: this is a directory
  };
  struct Block : Head {
    Entry entries[];
  };
  struct Directory;
  struct Place {
    uint32_t block = 0, index = 0;
  };
  static Block* NewBlock(uint32_t capacity);
  static bool IsPresent(const Obj& value);
  Name* NewKey(Key key) const;

  const Entry* EntryAt(const DictIterator& position) const noexcept;
  Obj* FindValue(const DictIterator& position) const;
  DictIterator FindNext(const DictIterator& position) const;

  std::span<Block*> Blocks() const noexcept;
  bool FindPlace(Key key, Place& place) const noexcept;
  bool FindPlace(const DictIterator& position, Place& place) const noexcept;
  Place PlaceFor(Key new_key) const noexcept;
  Entry& At(Place place) const noexcept { return Blocks()[place.block]->entries[place.index]; }
  DictIterator IteratorAt(Place place) const noexcept;
  DictIterator Insert(std::unique_ptr<Name> key, Obj* value);
  void SplitBlock(Place& place);
  void Remove(Place place) noexcept;

  Head* m_entries = nullptr;
};

// With this /Length, whatever the dictionary has.
void WriteStreamDict(Filters::FilterWriter& out, const Dict& dict, uint64_t length, const WriteContext* context);

// The entry, when it is still where the iterator saw it last.
inline const DictEntry* Dict::EntryAt(const DictIterator& position) const noexcept {
  if (!m_entries || position.m_index >= m_entries->size || !m_entries->capacity) return nullptr;
  const Entry* entry = static_cast<const Block*>(m_entries)->entries + position.m_index;
  return entry->key == position.m_key ? entry : nullptr;
}

inline Obj* DictIterator::Value() const {
  const DictEntry* entry = m_dict->EntryAt(*this);
  return entry ? entry->value : m_dict->FindValue(*this);
}

inline DictIterator& DictIterator::operator++() {
  const DictEntry* entry = m_dict->EntryAt(*this);
  if (!entry) return *this = m_dict->FindNext(*this);
  m_key = ++m_index < m_dict->Size() ? entry[1].key : nullptr;
  return *this;
}

}  // namespace qox::SDF

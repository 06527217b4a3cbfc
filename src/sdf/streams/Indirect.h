// An indirect object: what stands in the document's table for an object number. It knows where the object lies, loads
// it when it is first asked for, and keeps the flags of change. 32 bytes.
#pragma once

#include "sdf/objects/Obj.h"

namespace qox::SDF {

class Document;

class Indirect : public Obj {
public:
  enum State : uint8_t { e_free = 0, e_in_use = 1, e_compressed = 2 };
  static constexpr uint8_t kStateMask = 3;
  enum Flag : uint8_t {
    e_dirty = 4,  // modified since the last save
    e_mark = 8,
    e_changed = 16,    // modified since then, or since the document's state was recorded
    e_listed = 32,     // the table has it among the modified ones
    e_stand_in = 64,   // for what the document doesn't have; it can't be changed
    e_too_deep = 128,  // nested deeper than can be read; no save may put null in its place
  };
  static constexpr uint64_t kNotLocated = (uint64_t(1) << 56) - 1;

  // `direct` may be null. A dirty object is noted in the document's table.
  Indirect(Document& doc, Obj* direct, uint64_t offset, uint32_t number, uint32_t generation, uint8_t flags,
           bool dirty);
  ~Indirect();  // leaves the direct object to UnloadDirect

  Document& GetDocument() const noexcept { return *m_doc; }
  Obj* Loaded() const noexcept { return GetLink(); }  // null while not loaded

  // Associate: the held object goes, and the new one and all in it belong to this one. Otherwise only the link is set.
  void SetDirect(Obj* direct, bool associate = true);
  void SetDirect(ObjHolder direct) { SetDirect(direct.release()); }
  void UnloadDirect();

  State GetState() const noexcept { return static_cast<State>(GetFlags() & kStateMask); }
  void SetState(State state) noexcept { SetFlags((GetFlags() & ~kStateMask) | state); }
  uint8_t GetFlags() const noexcept { return static_cast<uint8_t>(Place()); }
  bool HasFlag(Flag flag) const noexcept { return GetFlags() & flag; }
  void SetFlag(Flag flag, bool on) noexcept { SetFlags(on ? GetFlags() | flag : GetFlags() & ~flag); }
  void SetFlags(uint8_t flags) noexcept { SetPlace(GetLocation(), flags); }

  // In use: the byte position in the file. Compressed: the number of the object stream. Free: the next free number.
  uint64_t GetLocation() const noexcept { return Place() >> 8; }
  void SetLocation(uint64_t location) noexcept { SetPlace(location, GetFlags()); }
  uint32_t GetGeneration() const noexcept { return m_generation; }  // compressed: the index in the object stream
  void SetGeneration(uint32_t generation) noexcept { m_generation = generation; }
  uint32_t GetNumber() const noexcept { return m_number; }
  void SetNumber(uint32_t number) noexcept { m_number = number; }

  // What SetDirty does; `changed` is what was modified in this object, or null for all of it.
  void NoteDirty(bool dirty, Obj* changed);

  void ToVariant(JSONValue& out, const VariantExport* flags) const;
  void FromVariant(const JSONValue& value, Document* doc);

  // The 20 bytes of a classic cross-reference entry.
  static void WriteXRefEntry(Filters::FilterWriter& out, uint64_t location, uint32_t generation, bool in_use);

private:
  // One thread at a time changes these, but others may read them while it loads the object.
  uint64_t Place() const noexcept { return __atomic_load_n(&m_place, __ATOMIC_RELAXED); }
  void SetPlace(uint64_t location, uint8_t flags) noexcept {
    __atomic_store_n(&m_place, location << 8 | flags, __ATOMIC_RELAXED);
  }

  Document* m_doc;
  uint64_t m_place;  // the location, and the flags in the lowest 8 bits
  uint32_t m_number;
  uint32_t m_generation;
};

inline Indirect* Obj::Owner() const noexcept {
  return static_cast<Indirect*>(IsIndirect() ? const_cast<Obj*>(this) : GetLink());
}

inline bool Obj::IsFree() const {
  const Indirect* owner = Owner();
  return owner && owner->GetState() == Indirect::e_free;
}

// Stands in for a page that the document doesn't have. It can't be changed and is never saved.
class DummyPage : public Indirect {
public:
  explicit DummyPage(Document& doc);
};

}  // namespace qox::SDF

// Array of Objects.h.
#include <algorithm>
#include <cstring>

#include "base/core/Exception.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/KeptObjects.h"
#include "sdf/objects/Objects.h"
#include "sdf/objects/Pool.h"
#include "sdf/objects/Visitors.h"

namespace qox::SDF {

Array::Array(uint32_t capacity) : Obj(Kind::Array) {
  if (capacity) Reserve(capacity);
}

// Blocks fill their memory cell: 8 bytes of head, 8 an element.
void Array::Reserve(size_t capacity) {
  if (capacity >= UINT32_MAX) throw std::bad_alloc();
  capacity |= 1;
  auto* block = static_cast<Block*>(PoolAlloc(sizeof(Block) + capacity * sizeof(Obj*)));
  block->size = Size();
  block->capacity = static_cast<uint32_t>(capacity);
  if (m_block) std::memcpy(block->items, m_block->items, m_block->size * sizeof(Obj*));
  PoolFree(std::exchange(m_block, block));
}

Obj* Array::GetAt(size_t index) const {
  QOX_REQUIRE_AS("index<size()", index < Size(), "Array::GetAt - Index is out of range");
  return m_block->items[index];
}

// Checks a new element and makes it belong to this array's indirect object.
void Array::Adopt(Obj* value) {
  QOX_REQUIRE_AS("obj", value, "Obj can't be NULL (0)");
  RequireChangeable();
  if (!value->IsIndirect()) {
    value->RequireLoose();
    return AssocIndirectVst(GetIndirect(), true).Visit(*value);
  }
  const Document* this_doc = GetDoc();
  QOX_REQUIRE_AS("this_doc == obj->GetDoc()", !this_doc || this_doc == value->GetDoc(),
                 "Objects cannot belong to different documents");
}

Obj* Array::Insert(size_t index, Obj* value) {
  Adopt(value);
  size_t size = Size();
  if (!m_block || size == m_block->capacity) Reserve(size + size / 2 + 1);
  index = std::min(index, size);
  Obj** place = m_block->items + index;
  std::memmove(place + 1, place, (size - index) * sizeof(Obj*));
  *place = value;
  ++m_block->size;
  SetDirty(true);
  return value;
}

void Array::Append(Obj* value) {
  const uint32_t size = Size();
  if (!m_block || size == m_block->capacity) Reserve(size + size / 2 + 1);
  m_block->items[m_block->size++] = value;
}

void Array::Replace(size_t index, Obj* value) {
  if (value && index < Size() && m_block->items[index] == value) return;
  Adopt(value);
  QOX_REQUIRE_AS("pos < size()", index < Size(), "Array::Replace: Index is out of range");
  LetGo(std::exchange(m_block->items[index], value));
  SetDirty(true);
}

void Array::EraseAt(size_t index) {
  if (index >= Size()) return;
  RequireChangeable();
  Obj** place = m_block->items + index;
  LetGo(*place);
  std::memmove(place, place + 1, (--m_block->size - index) * sizeof(Obj*));
  SetDirty(true);
}

void Array::MoveTail(size_t first, Array& to) {
  if (first >= Size()) return;
  RequireChangeable();
  const std::span<Obj* const> moved = Elements().subspan(first);
  to.Reserve(to.Size() + moved.size());
  AssocIndirectVst associate(to.GetIndirect());
  for (Obj* element : moved) {
    associate.Visit(*element);
    to.m_block->items[to.m_block->size++] = element;
  }
  m_block->size = static_cast<uint32_t>(first);
  SetDirty(true);
  to.SetDirty(true);
}

void Array::Clear() noexcept {
  for (Obj* element : Elements()) DeleteOrUnlink(element);
  PoolFree(std::exchange(m_block, nullptr));
}

}  // namespace qox::SDF

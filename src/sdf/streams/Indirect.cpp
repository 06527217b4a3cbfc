#include "sdf/streams/Indirect.h"

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"
#include "sdf/doc/DocImpl.h"
#include "sdf/objects/Visitors.h"

namespace qox::SDF {

Indirect::Indirect(DocImpl& doc, Obj* direct, uint64_t offset, uint32_t number, uint32_t generation, uint8_t flags,
                   bool dirty)
    : Obj(Kind::Indirect), m_doc(&doc), m_location(offset), m_flags(flags), m_number(number), m_generation(generation) {
  if (direct) {
    AssocIndirectVst(this).Visit(*direct);
    SetLink(direct);
  }
  if (dirty) {
    doc.xref.NoteModified(*this);
    m_flags |= e_dirty | e_changed;
  }
}

Indirect::~Indirect() {
  if (!IsShared()) m_doc->invalidator.NotifyRemoved(this);
}

// The new object is complete before others can see it, and the old one goes last.
void Indirect::SetDirect(Obj* direct, bool associate) {
  std::lock_guard lock(m_doc->object_lock);
  if (!associate) return SetLink(direct);
  QOX_REQUIRE(!direct || !direct->IsIndirect(), "An indirect object can't be the value of another one");
  Obj* old = GetLink();
  if (direct) AssocIndirectVst(this).Visit(*direct);
  SetLink(direct);
  if (old != direct) DeleteOrUnlink(old);
}

void Indirect::UnloadDirect() {
  std::lock_guard lock(m_doc->object_lock);
  Obj* direct = GetLink();
  if (!direct) return;
  m_doc->invalidator.NotifyRemoved(direct);
  SetLink(nullptr);
  DeleteOrUnlink(direct);
}

void Indirect::NoteDirty(bool dirty, Obj* changed) {
  if (HasFlag(e_dummy_page)) IllegalFunctionException("SetDirty");
  if (!dirty) return SetFlag(e_dirty, false);
  if (!HasFlag(e_dirty)) m_doc->xref.NoteModified(*this);
  m_doc->invalidator.NotifyChange(this, changed);
  m_flags |= e_dirty | e_changed;
}

void Indirect::WriteXRefEntry(Filters::FilterWriter& out, uint64_t offset_base) const {
  uint64_t location = GetState() == e_in_use ? m_location - offset_base : m_location;
  QOX_REQUIRE(location < 10'000'000'000 && m_generation <= 65535,
              "Object %u does not fit a classic cross-reference table", m_number);
  char entry[] = "0000000000 00000  \r\n";
  auto put = [&entry](uint64_t value, size_t end) {
    for (; value; value /= 10) entry[--end] = static_cast<char>('0' + value % 10);
  };
  put(location, 10);
  put(m_generation, 16);
  entry[17] = GetState() == e_free ? 'f' : 'n';
  out.WriteString(StringRef(entry, 20));
}

DummyPage::DummyPage(DocImpl& doc, uint32_t number) : Indirect(doc, nullptr, 0, number, 0, e_dummy_page, true) {}

}  // namespace qox::SDF

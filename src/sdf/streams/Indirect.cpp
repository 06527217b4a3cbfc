/*
 * Changes the value and state of an entry in the object table, and tells the document's table,
 * listeners and resources about it. Setting and unloading a value take the document's object lock.
 * Entries can also be exported, read back, and written in the classic cross-reference form.
 */
#include "sdf/streams/Indirect.h"

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/KeptObjects.h"
#include "sdf/objects/VariantForms.h"
#include "sdf/objects/Visitors.h"

namespace qox::SDF {

// Location and flags share one integer: offset 1000 with flags 1 is stored as 256001.
Indirect::Indirect(Document& doc, Obj* direct, uint64_t offset, uint32_t number, uint32_t generation, uint8_t flags,
                   bool dirty)
    : Obj(Kind::Indirect), m_doc(&doc), m_place(offset << 8 | flags), m_number(number), m_generation(generation) {
  if (direct) {
    AssocIndirectVst(this).Visit(*direct);
    SetLink(direct);
  }
  if (dirty) {
    doc.xref.NoteModified(*this);
    // The flags are read after NoteModified, so that any it sets itself are kept.
    SetFlags(GetFlags() | e_dirty | e_changed);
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
  SetFlag(e_too_deep, false);
  // Setting the object that is already held must not destroy it.
  if (old != direct) LetGo(old);
}

void Indirect::UnloadDirect() {
  std::lock_guard lock(m_doc->object_lock);
  SetFlag(e_too_deep, false);
  Obj* direct = GetLink();
  if (!direct) return;
  // Listeners are told while the object still exists, and the link is cleared before it goes.
  m_doc->invalidator.NotifyRemoved(direct);
  m_doc->resources.NotifyChange(*this);
  SetLink(nullptr);
  LetGo(direct);
}

void Indirect::NoteDirty(bool dirty, Obj* changed) {
  if (HasFlag(e_stand_in)) IllegalFunctionException("SetDirty");
  // Only the dirty flag goes; e_changed stays set.
  if (!dirty) return SetFlag(e_dirty, false);
  if (!HasFlag(e_dirty)) m_doc->xref.NoteModified(*this);
  m_doc->invalidator.NotifyChange(this, changed);
  m_doc->resources.NotifyChange(*this);
  SetFlags(GetFlags() | e_dirty | e_changed);
}

void Indirect::WriteXRefEntry(Filters::FilterWriter& out, uint64_t location, uint32_t generation, bool in_use) {
  QOX_REQUIRE(location < 10'000'000'000 && generation <= 65535,
              "The document is too large for a classic cross-reference table");
  char entry[] = "0000000000 00000  \r\n";
  auto put = [&entry](uint64_t value, size_t end) {
    // Digits are filled in from the right and the zeros before them stay: 1234 becomes 0000001234.
    // The limits above keep both numbers within their fields of ten and five digits.
    for (; value; value /= 10) entry[--end] = static_cast<char>('0' + value % 10);
  };
  put(location, 10);
  put(generation, 16);
  entry[17] = in_use ? 'n' : 'f';
  out.WriteString(StringRef(entry, 20));
}

void Indirect::ToVariant(JSONValue& out, const VariantExport* flags) const {
  out.MakeDict();
  out.Put("obj", static_cast<double>(m_number));
  if (flags && flags->full_references) {
    out.Put(kFormKey, "I");
    out.Put("type", static_cast<int32_t>(GetState()));
    out.Put("gen_num", static_cast<double>(m_generation));
    PutOffset(out, GetLocation());
  } else {
    out.Put(kFormKey, "X");
  }
  if (!flags || !flags->include_direct || (IsFree() && m_number != 0)) return;
  VariantExport inner = *flags;
  // Objects inside the value are exported as mere references, so that objects that refer to each
  // other don't recurse forever.
  inner.include_direct = false;
  try {
    JSONValue direct;
    GetDirect()->ToVariant(direct, &inner);
    out.Put("direct", std::move(direct));
  } catch (const Common::Exception&) {  // the reference alone says enough
  }
}

// The object keeps its number, which is its place in the table.
void Indirect::FromVariant(const JSONValue& value, Document* doc) {
  JSONValue form = value.Get(kFormKey);
  StringRef marks = form.GetStringRef();
  const bool is_entry = marks.Contains('I');
  if (is_entry) {
    SetState(static_cast<State>(value.Get("type").GetInt() & kStateMask));
    SetLocation(SDF::GetOffset(value));
    m_generation = static_cast<uint32_t>(GetCount(value, "gen_num"));
  }
  const bool is_value = marks.empty();
  if (!doc || !(is_value || ((is_entry || marks.Contains('X')) && value.Contains("direct")))) return;
  ObjHolder direct(CreateObjFromVariant(is_value ? value : value.Get("direct"), doc));
  if (!direct) return;
  SetDirect(direct.get());
  // Released only after SetDirect, so the holder still owns the object if that throws.
  direct.release();
}

DummyPage::DummyPage(Document& doc) : Indirect(doc, nullptr, 0, 0, 0, uint8_t{e_in_use} | e_stand_in, false) {}

}  // namespace qox::SDF

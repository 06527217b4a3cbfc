/*
 * Carries out the operations of an object by its kind, in place of virtual calls. A reader or
 * setter goes through Target(), which loads the value behind a reference, then checks the kind,
 * and only then casts. Setters also ask RequireChangeable() before they write and report the
 * change with SetDirty(), which passes it to the owning indirect object, where the dirty flag
 * lives. Work on containers and streams is handed to Dict, Array or FileStream once DictPart() and
 * its siblings have checked the kind. Deleting and cloning look at the object's own kind and don't
 * follow references.
 */
#include "sdf/objects/Obj.h"

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/KeptObjects.h"
#include "sdf/objects/Nesting.h"
#include "sdf/objects/Pool.h"
#include "sdf/streams/FileStream.h"

namespace qox::SDF {

// Never returns, so callers may cast right after their check, and functions with a result may end
// with this call.
void Obj::IllegalFunctionException(const char* operation) {
  QOX_FAIL("%s() can't be invoked on Obj of this type.", operation);
}

void* Obj::operator new(size_t size) { return PoolAlloc(size); }
void Obj::operator delete(void* block) noexcept { PoolFree(block); }

// Members of a container are deleted by its destructor. Those that are containers themselves wait in a list, linked
// through their first words, so that deep nesting needs no deep stack.
void Obj::operator delete(Obj* object, std::destroying_delete_t) noexcept {
  // One list for each thread, so no lock is needed.
  static thread_local Obj* waiting;
  static thread_local bool is_running;
  // A destroying delete leaves both steps to the function: run the destructor, then free the cell.
  // The destructor isn't virtual, so the pointer must have the object's real type here.
  auto destroy = [](auto* dying) {
    std::destroy_at(dying);
    PoolFree(dying);
  };
  switch (object->GetKind()) {
    // Built-in keys lie in a table, not in the pool, so there is nothing to free.
    case Kind::BuiltInKey:
      return;
    case Kind::LongName:
    case Kind::LongKey:
      return destroy(static_cast<Name*>(object));
    case Kind::String:
      return destroy(static_cast<Str*>(object));
    case Kind::OriginalNumber:
      return destroy(static_cast<OriginalStringNumber*>(object));
    case Kind::Indirect:
      return destroy(static_cast<Indirect*>(object));
    case Kind::Dict:
    case Kind::Array:
    case Kind::Stream:
      break;
    // Values that fit in the cell, and names whose text is short or built in. They own no other
    // memory, so no destructor has to run.
    default:
      return PoolFree(object);
  }
  // The link replaces the owner but leaves the kind bits, which the loop below still needs.
  object->SetLink(waiting);
  waiting = object;
  // A destructor that runs in the loop below comes back here for each inner container, which is
  // only queued. With three arrays inside each other, the loop destroys the first, which queues
  // the second, and that one queues the third; the stack stays equally deep throughout.
  if (is_running) return;
  is_running = true;
  while (Obj* next = waiting) {
    // Taken off the list before it is destroyed: its destructor may put new objects at the head,
    // and its link is gone once the cell is freed.
    waiting = next->GetLink();
    if (next->GetKind() == Kind::Dict) {
      destroy(static_cast<Dict*>(next));
    } else if (next->GetKind() == Kind::Array) {
      destroy(static_cast<Array*>(next));
    } else {
      destroy(static_cast<FileStream*>(next));
    }
  }
  is_running = false;
}

// References belong to the document, and a shared object is in use elsewhere, so both survive
// their container. Null is accepted.
void DeleteOrUnlink(Obj* object) noexcept {
  if (object && !object->IsIndirect() && !object->IsShared()) delete object;
}

// Like DeleteOrUnlink(), except that an object whose document has a KeptObjects part goes there
// instead of being deleted. The owner leads to the document, so it must still be set; an object
// without one is deleted at once.
void LetGo(Obj* object) {
  const Indirect* owner = object && !object->IsIndirect() && !object->IsShared() ? object->GetIndirect() : nullptr;
  KeptObjects* kept = owner ? owner->GetDocument().FindPart<KeptObjects>() : nullptr;
  if (kept)
    kept->Keep(ObjHolder(object));
  else
    DeleteOrUnlink(object);
}

// Only for an indirect object: the cast isn't checked. Target() comes here when the link is still
// null.
Obj* Obj::Load() const {
  auto* indirect = static_cast<const Indirect*>(this);
  return indirect->GetDocument().LoadObj(const_cast<Indirect&>(*indirect));
}

Document* Obj::GetDoc() const {
  Indirect* owner = Owner();
  return owner ? &owner->GetDocument() : nullptr;
}

Document& Obj::RequireDoc() const {
  Document* doc = GetDoc();
  QOX_REQUIRE_AS("doc", doc, "The object belongs to no document");
  return *doc;
}

// The answer comes from the owner, so a value inside an indirect object gives that object's
// number, and nothing is loaded for it.
uint32_t Obj::GetObjNum() const {
  if (Indirect* owner = Owner()) return owner->GetNumber();
  IllegalFunctionException("GetObjNum");
}

// The PDF format gives objects in object streams generation 0, so the owner's own field isn't used
// for them.
uint16_t Obj::GetGenNum() const {
  Indirect* owner = Owner();
  if (!owner) IllegalFunctionException("GetGenNum");
  return owner->GetState() == Indirect::e_compressed ? 0 : static_cast<uint16_t>(owner->GetGeneration());
}

uint64_t Obj::GetOffset() const {
  if (Indirect* owner = Owner()) return owner->GetLocation();
  IllegalFunctionException("GetOffset");
}

// The mark is the owner's: marking one value marks everything in the same indirect object. Without
// an owner nothing happens.
void Obj::SetMark(bool mark) {
  if (Indirect* owner = Owner()) owner->SetFlag(Indirect::e_mark, mark);
}

bool Obj::IsMarked() const {
  Indirect* owner = Owner();
  return owner && owner->HasFlag(Indirect::e_mark);
}

bool Obj::IsDirty() const {
  Indirect* owner = Owner();
  return owner && owner->HasFlag(Indirect::e_dirty);
}

// Setters ask this before they write, so that a refused change leaves the value as it was. The
// error names SetDirty whichever setter asked. An object without owner passes.
void Obj::RequireChangeable() const {
  const Indirect* owner = Owner();
  if (owner && owner->HasFlag(Indirect::e_stand_in)) IllegalFunctionException("SetDirty");
}

// The link of a direct object is its owner, so one that has it already lies in a container. A
// second container would delete it again.
void Obj::RequireLoose() const {
  QOX_REQUIRE(IsIndirect() || IsShared() || !GetLink(), "A direct object can't be in two places");
}

// The owner is told which object changed: the one given, else this one. When this is the owner
// itself and none was given, it gets null.
void Obj::SetDirty(bool dirty, Obj* changed) {
  if (Indirect* owner = Owner()) owner->NoteDirty(dirty, changed || owner == this ? changed : this);
}

bool Obj::IsLoaded() const { return !IsIndirect() || GetLink(); }
bool Obj::IsDummyPage() const {
  return IsIndirect() && static_cast<const Indirect*>(this)->HasFlag(Indirect::e_stand_in);
}

// Two cases: a Null that carries the flag, and the indirect object that its document uses as
// MissingObj().
bool Obj::IsShared() const {
  if (!IsIndirect()) return GetKind() == Kind::Null && static_cast<const Null*>(this)->m_is_shared;
  return static_cast<const Indirect*>(this)->GetDocument().MissingObj() == this;
}

// Beyond the same pointer, only a reference and its value can match, so two references or two
// direct objects are unequal. Nothing is loaded: a reference not loaded yet equals only itself.
bool Obj::IsEqual(const Obj* other) const {
  if (this == other) return true;
  if (!other || IsIndirect() == other->IsIndirect()) return false;
  return IsIndirect() ? GetLink() == other : other->GetLink() == this;
}

bool Obj::GetBool() const {
  Obj* target = Target();
  if (target->GetKind() != Kind::Bool) IllegalFunctionException("GetBool");
  return static_cast<Bool*>(target)->m_value;
}

void Obj::SetBool(bool value) {
  Obj* target = Target();
  if (target->GetKind() != Kind::Bool) IllegalFunctionException("SetBool");
  RequireChangeable();
  // Setting the value it already has leaves the object clean.
  if (std::exchange(static_cast<Bool*>(target)->m_value, value) != value) target->SetDirty(true);
}

double Obj::GetNumber() const {
  Obj* target = Target();
  if (TypeOf(target->GetKind()) != e_number) IllegalFunctionException("GetNumber");
  return static_cast<Number*>(target)->m_value;
}

void Obj::SetNumber(double value) {
  Obj* target = Target();
  if (TypeOf(target->GetKind()) != e_number) IllegalFunctionException("SetNumber");
  RequireChangeable();
  // An equal value returns before the kind changes, so a StoredNumber remains one. With a new
  // value it is no longer what the file has and becomes a plain Number.
  if (std::exchange(static_cast<Number*>(target)->m_value, value) == value) return;
  if (target->GetKind() == Kind::StoredNumber) target->SetKind(Kind::Number);
  target->SetDirty(true);
}

// Works on this very object, not on Target(): a reference raises an error even if it stands for a
// number.
void Obj::SetNumberNoSetDirty(double value) {
  if (TypeOf(GetKind()) != e_number) IllegalFunctionException("SetNumberNoSetDirty");
  static_cast<Number*>(this)->m_value = value;
}

bool Obj::IsName(Key text) const {
  Obj* target = Target();
  // A name with a built-in text points into the table of these texts, since Key looks up the slot
  // first. Comparing pointers is therefore enough.
  if (text.IsBuiltIn()) {
    return target->GetKind() == Kind::Name && static_cast<Name*>(target)->m_text == BuiltInText(text.Slot());
  }
  return TypeOf(target->GetKind()) == e_name && static_cast<Name*>(target)->Text() == text.Text();
}

// A short text lies in the object itself, so the pointer is good only until the name is changed or
// deleted.
const char* Obj::GetName() const {
  Obj* target = Target();
  if (TypeOf(target->GetKind()) != e_name) IllegalFunctionException("GetName");
  return static_cast<Name*>(target)->c_str();
}

void Obj::SetName(StringRef text) {
  Obj* target = Target();
  Kind kind = target->GetKind();
  // Keys are refused, though GetName() accepts them: a new text in place would break the order of
  // their dictionary. Rename() is the way for those.
  if (kind != Kind::Name && kind != Kind::ShortName && kind != Kind::LongName) IllegalFunctionException("SetName");
  RequireChangeable();
  static_cast<Name*>(target)->Assign(text);
  target->SetDirty(true);
}

const unsigned char* Obj::GetBuffer() const {
  Obj* target = Target();
  if (target->GetKind() != Kind::String) IllegalFunctionException("GetBuffer");
  return static_cast<Str*>(target)->Bytes().Bytes();
}

UString Obj::GetAsPDFText() const {
  Obj* target = Target();
  if (target->GetKind() != Kind::String) IllegalFunctionException("GetAsPDFText");
  StringRef bytes = static_cast<Str*>(target)->Bytes();
  // An empty string may have no data, so DataOrEmpty() supplies a pointer that can be read.
  return UString(bytes.DataOrEmpty(), static_cast<int>(bytes.size()), UString::e_src_pdftext);
}

std::string Obj::GetUTF8String() const {
  Type type = GetType();
  if (type == e_string) return GetAsPDFText().ConvertToUtf8();
  if (type != e_name) IllegalFunctionException("GetUTF8String");
  return UString(GetName(), -1, UString::e_src_ascii).ConvertToUtf8();
}

void Obj::SetString(const UString& text) {
  Obj* target = Target();
  if (target->GetKind() != Kind::String) IllegalFunctionException("SetString");
  RequireChangeable();
  static_cast<Str*>(target)->Assign(text);
  target->SetDirty(true);
}

void Obj::SetString(const unsigned char* bytes, size_t size) {
  Obj* target = Target();
  if (target->GetKind() != Kind::String) IllegalFunctionException("SetString");
  RequireChangeable();
  static_cast<Str*>(target)->Assign(StringRef(bytes, size));
  target->SetDirty(true);
}

size_t Obj::Size() const {
  Obj* target = Target();
  switch (target->GetKind()) {
    case Kind::String:
      return static_cast<Str*>(target)->Bytes().size();
    case Kind::Array:
      return static_cast<Array*>(target)->Size();
    case Kind::Dict:
      return static_cast<Dict*>(target)->Size();
    // Counts the entries of the stream's dictionary, not its data; GetRawStreamLength() is for
    // that.
    case Kind::Stream:
      return static_cast<FileStream*>(target)->GetStreamDict().Size();
    default:
      return 1;
  }
}

// Lets a stream pass for its dictionary, so Put() or Find() work on both. The caller gives its own
// name for the error.
Dict& Obj::DictPart(const char* operation) const {
  Obj* target = Target();
  if (target->GetKind() == Kind::Dict) return *static_cast<Dict*>(target);
  if (target->GetKind() == Kind::Stream) return static_cast<FileStream*>(target)->GetStreamDict();
  IllegalFunctionException(operation);
}

Array& Obj::ArrayPart(const char* operation) const {
  Obj* target = Target();
  if (target->GetKind() != Kind::Array) IllegalFunctionException(operation);
  return *static_cast<Array*>(target);
}

FileStream& Obj::StreamPart(const char* operation) const {
  Obj* target = Target();
  if (target->GetKind() != Kind::Stream) IllegalFunctionException(operation);
  return *static_cast<FileStream*>(target);
}

DictIterator Obj::DictBegin() const { return DictPart("DictBegin").begin(); }
DictIterator Obj::DictEnd() const { return DictPart("DictEnd").end(); }
DictRange Obj::Entries() const { return {DictBegin(), DictEnd()}; }
DictIterator Obj::Find(Key key) const { return DictPart("Find").Find(key); }
Obj* Obj::FindObj(Key key) const { return DictPart("FindObj").FindObj(key); }
DictIterator Obj::Get(Key key) const { return DictPart("Get").Get(key); }
DictIterator Obj::Put(Key key, Obj* value) { return DictPart("Put").Put(key, value); }
// The holder lets go only after Put() has succeeded. If that raises an error, the holder still
// owns the value and deletes it.
DictIterator Obj::Put(Key key, ObjHolder value) {
  const DictIterator place = Put(key, value.get());
  value.release();
  return place;
}
void Obj::Erase(const DictIterator& position) { DictPart("Erase").Erase(position); }
void Obj::Erase(Key key) { DictPart("Erase").Erase(key); }
void Obj::Replace(const DictIterator& position, Obj* value) { DictPart("Replace").Replace(position, value); }
DictIterator Obj::Rename(const DictIterator& position, Key new_key) {
  return DictPart("Rename").Rename(position, new_key);
}
// Find() passes over entries whose value is null, so such a key counts as missing here.
DictIterator Obj::Rename(Key old_key, Key new_key) {
  Dict& dict = DictPart("Rename");
  return dict.Rename(dict.Find(old_key), new_key);
}

Obj* Obj::GetAt(size_t index) const { return ArrayPart("GetAt").GetAt(index); }
Obj* Obj::Insert(size_t index, Obj* value) { return ArrayPart("Insert").Insert(index, value); }
Obj* Obj::PushBack(Obj* value) { return ArrayPart("PushBack").PushBack(value); }
// Released last for the same reason as in Put(): an error must leave the value with its holder.
Obj* Obj::Insert(size_t index, ObjHolder value) {
  Insert(index, value.get());
  return value.release();
}
Obj* Obj::PushBack(ObjHolder value) {
  PushBack(value.get());
  return value.release();
}
void Obj::Replace(size_t index, Obj* value) { ArrayPart("Replace").Replace(index, value); }
void Obj::EraseAt(size_t index) { ArrayPart("EraseAt").EraseAt(index); }
// Compares pointers, not values: a reference in the array is found by the reference, not by the
// object it stands for.
size_t Obj::GetObjIndex(const Obj* element) const {
  auto elements = ArrayPart("GetObjIndex").Elements();
  auto found = std::find(elements.begin(), elements.end(), element);
  return found == elements.end() ? SIZE_MAX : found - elements.begin();
}

bool Obj::IsNewStream() const { return StreamPart("IsNewStream").IsNewStream(); }
uint64_t Obj::GetRawStreamLength() const { return StreamPart("GetRawStreamLength").GetRawStreamLength(); }
std::unique_ptr<Filters::Filter> Obj::GetRawStream(bool decrypt) const {
  return StreamPart("GetRawStream").GetRawStream(decrypt);
}
std::unique_ptr<Filters::Filter> Obj::GetDecodedStream(bool before_last_filter) const {
  return StreamPart("GetDecodedStream").GetDecodedStream(before_last_filter);
}
void Obj::SetStreamData(const unsigned char* data, size_t size, std::unique_ptr<Filters::Filter> filter_chain) {
  StreamPart("SetStreamData").SetStreamData(data, size, std::move(filter_chain));
}

// A deep copy, built from the top down: each new container waits until its members are filled in.
Obj* Obj::Clone() const {
  // GetKind(), not Target(): a reference is copied as a reference, which also ends the descent
  // where objects refer to each other in a circle.
  switch (GetKind()) {
    case Kind::Indirect:
      return const_cast<Obj*>(this);
    // A PDF stream is always an indirect object, so a container can hold it only by reference.
    case Kind::Stream:
      return GetIndirect();
    case Kind::Null:
      return new Null;
    case Kind::Bool:
      return new Bool(GetBool());
    case Kind::Number:
      return new Number(GetNumber());
    case Kind::StoredNumber:
    case Kind::OriginalNumber:
      return new Number(GetNumber(), true);
    case Kind::String:
      return new Str(static_cast<const Str*>(this)->Bytes());
    case Kind::Array: {
      // Raises an error at the 1000th level when the count began at zero. The copies made so far
      // are held by the callers' unique_ptr and go with them.
      const Nesting level(*this);
      auto elements = static_cast<const Array*>(this)->Elements();
      auto copy = std::make_unique<Array>(static_cast<uint32_t>(elements.size()));
      for (Obj* element : elements) copy->Append(element->Clone());
      return copy.release();
    }
    case Kind::Dict: {
      const Nesting level(*this);
      auto copy = std::make_unique<Dict>();
      copy->Reserve(static_cast<uint32_t>(Size()));
      static_cast<const Dict*>(this)->ForEach([&](Name& key, Obj& value) { copy->Append(key, value.Clone()); });
      return copy.release();
    }
    // Names and keys of all kinds. Key finds a built-in key by its address and the others by their
    // text.
    default:
      return new Name(Key(*static_cast<const Name*>(this)));
  }
}

// For a reference this gives the loaded value. A stream gives null, though it has a dictionary;
// the argument itself must not be null.
Dict* ToDict(Obj* object) { return object->IsDict() ? static_cast<Dict*>(object->GetDirect()) : nullptr; }
Array* ToArray(Obj* object) { return object->IsArray() ? static_cast<Array*>(object->GetDirect()) : nullptr; }

bool IsLiveDictOrStream(const Obj* object) {
  // Asked first, because IsDict() would load the object.
  if (!object || (object->IsIndirect() && object->IsFree())) return false;
  return object->IsDict() || object->IsStream();
}

bool IsLiveNull(const Obj* object) { return object && !(object->IsIndirect() && object->IsFree()) && object->IsNull(); }

}  // namespace qox::SDF

// The PDF object: the one interface through which every layer reads and changes objects of every kind.
//
// A direct object is a cell of 16 bytes. Its first word holds the indirect object that owns it and, in the four low
// bits, its kind; its second word is the value. There is no vtable: an operation looks at the kind. Asked for what
// its kind does not have, an object raises an error that names the operation. An indirect object answers for the
// object it stands for, and loads that on demand.
//
// Containers own their direct children. Indirect objects belong to the document and are only referred to.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <new>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "base/core/StringRef.h"
#include "base/values/Matrix2D.h"
#include "base/values/Rect.h"
#include "sdf/objects/Key.h"

namespace qox {
class StringHasher;
class UString;
class JSONValue;
class XMLTextWriter;
}  // namespace qox
namespace qox::Filters {
class Filter;
class FilterReader;
class FilterWriter;
}  // namespace qox::Filters

namespace qox::SDF {

class Array;
class Bool;
class Dict;
class DictIterator;
class DictRange;
class Document;
class FileStream;
class Indirect;
class Name;
class Null;
class Number;
class Obj;
class ObjVisitor;
class SaveJournal;
class Str;

struct EqualityOptions {
  bool compare_stream_offsets = false;  // streams at the same place of the file have equal data
  double tolerance = 0.006;             // numbers that differ by less are equal
  // To the last digit, and strings to the last byte: else their texts count. Where numbers keep them, "1.0" isn't "1".
  bool is_exact = false;
  std::set<std::pair<const Obj*, const Obj*>> equal_pairs;  // proven so far
};

// Members that a comparison leaves out.
struct ObjSkipSet {
  std::set<const Obj*> objects;
  bool compare_by_reference = false;  // indirect ones are not left out but compared by object number
};

struct VariantExport {
  bool plain_names = false;
  bool full_references = false;  // with the entry of the document's table
  bool include_direct = false;   // the value of a reference along with it, but not of those inside it
};

// Finds the text that a number of the document has in its file.
class iNumberText {
public:
  virtual bool Find(const Obj& number, std::string* text) = 0;

protected:
  ~iNumberText() = default;
};
struct WriteContext {
  iNumberText* original_numbers = nullptr;  // when set, unchanged numbers keep their text
  SaveJournal* journal = nullptr;           // learns where the data of streams was written
  // Of a save that gives objects new numbers, by the old ones; 0: the file doesn't have the object.
  const std::vector<uint32_t>* new_numbers = nullptr;
  bool hex_strings = false;      // those that are not encrypted
  bool encrypts_strings = true;  // off for objects in an object stream, which is encrypted as a whole
};

void DeleteOrUnlink(Obj* object) noexcept;  // what a container does with a child that it lets go
struct ObjReleaser {
  constexpr ObjReleaser() noexcept = default;
  template <class Kind>
  constexpr ObjReleaser(std::default_delete<Kind>) noexcept {}  // a Dict or the like becomes any object
  void operator()(Obj* object) const noexcept { DeleteOrUnlink(object); }
};
// Holds a new object, which may be a reference, until a container takes it.
using ObjHolder = std::unique_ptr<Obj, ObjReleaser>;

class alignas(16) Obj {
public:
  enum Type : uint32_t { e_null, e_bool, e_number, e_name, e_string, e_dict, e_array, e_stream };

  Obj(const Obj&) = delete;
  Obj& operator=(const Obj&) = delete;
  static void* operator new(size_t size);
  static void operator delete(Obj* object, std::destroying_delete_t) noexcept;
  static void operator delete(void* block) noexcept;  // when a constructor throws

  // Every kind
  Type GetType() const { return TypeOf(Target()->GetKind()); }
  void Accept(ObjVisitor& visitor);
  Document* GetDoc() const;  // null for an object that belongs to no document
  Document& RequireDoc() const;
  Obj* Clone() const;  // a new object without owner; an indirect object and a stream give their reference
  void Write(Filters::FilterWriter& out, const WriteContext* context = nullptr) const;
  void WriteTree(XMLTextWriter& out, const char* key, std::set<const Obj*>& active) const;
  bool IsEqual(const Obj* other) const;  // the same object, or the loaded value of an indirect one
  bool IsEqualValue(const Obj* other, bool follow, EqualityOptions& options) const;
  bool IsEqualValue(const Obj* other, const ObjSkipSet& skip, bool follow, EqualityOptions& options) const;
  Obj* GetDirect(bool load = true) const { return load ? Target() : IsIndirect() ? GetLink() : const_cast<Obj*>(this); }
  Indirect* GetIndirect() const { return Owner(); }  // null for an object that no indirect object owns
  uint32_t GetHash() const;
  uint32_t GetShallowHash() const;  // without the members of a container
  void HashInto(StringHasher& hash) const;
  void HashShallowInto(StringHasher& hash) const;
  void ToVariant(JSONValue& out, const VariantExport* flags = nullptr) const;
  void FromVariant(const JSONValue& value, Document* doc);  // references are looked up in the document's table
  bool IsShared() const;                                    // held by many containers and deleted by none
  bool IsDummyPage() const;
  void RequireLoose() const;  // asked of a new member: a direct object has one container, which deletes it

  // Scalars
  bool IsNull() const { return GetType() == e_null; }
  bool IsBool() const { return GetType() == e_bool; }
  bool GetBool() const;
  void SetBool(bool value);
  bool IsNumber() const { return GetType() == e_number; }
  double GetNumber() const;
  void SetNumber(double value);
  void SetNumberNoSetDirty(double value);
  bool HasOriginalText() const noexcept { return GetKind() == Kind::OriginalNumber; }
  bool IsName() const { return GetType() == e_name; }
  bool IsName(Key text) const;  // a name with this text
  const char* GetName() const;
  void SetName(StringRef text);

  // Strings
  bool IsString() const { return GetType() == e_string; }
  const unsigned char* GetBuffer() const;           // Size() bytes; null when empty
  std::vector<unsigned char> GetRawBuffer() const;  // as the file has them, before decryption
  UString GetAsPDFText() const;
  std::string GetUTF8String() const;  // of a string or a name
  void SetString(const UString& text);
  void SetString(const unsigned char* bytes, size_t size);

  // The indirect object that this one is or belongs to
  bool IsIndirect() const noexcept { return GetKind() == Kind::Indirect; }
  uint32_t GetObjNum() const;
  uint16_t GetGenNum() const;
  uint64_t GetOffset() const;
  bool IsFree() const;
  void SetMark(bool mark);
  bool IsMarked() const;
  bool IsLoaded() const;
  void SetDirty(bool dirty, Obj* changed = nullptr);
  void ClearDirty() { SetDirty(false); }
  bool IsDirty() const;

  // Containers
  bool IsContainer() const { return GetType() >= e_dict; }
  size_t Size() const;  // members, bytes of a string, else 1

  // Dictionaries and streams. Entries are in the byte order of their keys. An entry whose value is null is there for
  // Get and iteration, but not for Find and FindObj.
  bool IsDict() const { return GetType() == e_dict; }
  DictIterator DictBegin() const;
  DictIterator DictEnd() const;
  DictRange Entries() const;  // for (DictEntry entry : obj->Entries())
  DictIterator Find(Key key) const;
  Obj* FindObj(Key key) const;
  DictIterator Get(Key key) const;        // raises an error when the key is missing
  DictIterator Put(Key key, Obj* value);  // takes the value, unless it raises an error
  DictIterator Put(Key key, ObjHolder value);
  void Erase(const DictIterator& position);
  void Erase(Key key);
  void Replace(const DictIterator& position, Obj* value);
  DictIterator Rename(Key old_key, Key new_key);  // the end when the new key exists or the old one does not
  DictIterator Rename(const DictIterator& position, Key new_key);

  // Arrays. An index past the end appends.
  bool IsArray() const { return GetType() == e_array; }
  Obj* GetAt(size_t index) const;
  Obj* Insert(size_t index, Obj* value);  // takes the value, unless it raises an error; so do the next two
  Obj* PushBack(Obj* value);
  Obj* Insert(size_t index, ObjHolder value);
  Obj* PushBack(ObjHolder value);
  void Replace(size_t index, Obj* value);
  void EraseAt(size_t index);
  size_t GetObjIndex(const Obj* element) const;  // SIZE_MAX when it is none

  // Streams
  bool IsStream() const { return GetType() == e_stream; }
  bool IsNewStream() const;
  uint64_t GetRawStreamLength() const;
  std::unique_ptr<Filters::Filter> GetRawStream(bool decrypt) const;
  std::unique_ptr<Filters::Filter> GetDecodedStream(bool before_last_filter = false) const;
  void SetStreamData(const unsigned char* data, size_t size, std::unique_ptr<Filters::Filter> filter_chain);

  // "/"-separated keys and indexes; null when the path leads nowhere
  Obj* FindObjWithPath(StringRef path) const;

  // New values for a dictionary or a stream; each returns what it put
  Obj* PutName(Key key, Key value);
  Obj* PutArray(Key key);
  Obj* PutBool(Key key, bool value);
  Obj* PutDict(Key key);
  Obj* PutNumber(Key key, double value);
  Obj* PutString(Key key, StringRef bytes);
  Obj* PutText(Key key, const UString& text);
  void PutNull(Key key);
  Obj* PutCopy(Key key, const Obj& value);  // a clone, so a reference for an indirect object
  Obj* PutRect(Key key, double x1, double y1, double x2, double y2);
  Obj* PutRect(Key key, const Rect& rect) { return PutRect(key, rect.x1, rect.y1, rect.x2, rect.y2); }
  Obj* PutMatrix(Key key, const Matrix2D& matrix);

  // The same for an array
  Obj* InsertName(size_t index, Key value);
  Obj* InsertArray(size_t index);
  Obj* InsertBool(size_t index, bool value);
  Obj* InsertDict(size_t index);
  Obj* InsertNumber(size_t index, double value);
  Obj* InsertString(size_t index, StringRef bytes);
  Obj* InsertText(size_t index, const UString& text);
  Obj* InsertNull(size_t index);
  Obj* InsertCopy(size_t index, const Obj& value);
  Obj* InsertRect(size_t index, double x1, double y1, double x2, double y2);
  Obj* InsertMatrix(size_t index, const Matrix2D& matrix);
  Obj* PushBackName(Key value);
  Obj* PushBackArray();
  Obj* PushBackBool(bool value);
  Obj* PushBackDict();
  Obj* PushBackNumber(double value);
  Obj* PushBackString(StringRef bytes);
  Obj* PushBackText(const UString& text);
  Obj* PushBackNull();
  Obj* PushBackCopy(const Obj& value);
  Obj* PushBackRect(double x1, double y1, double x2, double y2);
  Obj* PushBackMatrix(const Matrix2D& matrix);

protected:
  friend class AssocIndirectVst;
  friend class Document;

  enum class Kind : uintptr_t {
    // the codes of Type
    Null,
    Bool,
    Number,
    Name,
    String,
    Dict,
    Array,
    Stream,
    Indirect,
    StoredNumber,  // as a file has it
    OriginalNumber,
    ShortName,
    LongName,  // a name with its own text
    BuiltInKey,
    ShortKey,
    LongKey  // keys of dictionaries: they can't be renamed in place
  };
  static constexpr uintptr_t kKindMask = 15;

  constexpr explicit Obj(Kind kind) noexcept : m_head(static_cast<uintptr_t>(kind)) {}
  constexpr ~Obj() = default;

  constexpr Kind GetKind() const noexcept {
    if (std::is_constant_evaluated()) return static_cast<Kind>(m_head & kKindMask);
    return static_cast<Kind>(__atomic_load_n(&m_head, __ATOMIC_RELAXED) & kKindMask);
  }
  // What the pointer in the first word refers to: the owner of a direct object, the value of an indirect one. Readers
  // may ask for the value while another thread loads it.
  Obj* GetLink() const noexcept {
    return reinterpret_cast<Obj*>(__atomic_load_n(&m_head, __ATOMIC_ACQUIRE) & ~kKindMask);
  }
  void SetLink(Obj* object) noexcept {
    __atomic_store_n(&m_head, reinterpret_cast<uintptr_t>(object) | static_cast<uintptr_t>(GetKind()),
                     __ATOMIC_RELEASE);
  }
  void SetKind(Kind kind) noexcept { m_head = (m_head & ~kKindMask) | static_cast<uintptr_t>(kind); }
  static constexpr Type TypeOf(Kind kind) noexcept {
    constexpr Type kTypes[] = {e_null, e_bool,   e_number, e_name, e_string, e_dict, e_array, e_stream,
                               e_null, e_number, e_number, e_name, e_name,   e_name, e_name,  e_name};
    return kTypes[static_cast<uintptr_t>(kind)];
  }
  // This object, or the value of an indirect one.
  Obj* Target() const {
    if (!IsIndirect()) return const_cast<Obj*>(this);
    Obj* loaded = GetLink();
    return loaded ? loaded : Load();
  }
  Obj* Load() const;
  Indirect* Owner() const noexcept;  // the indirect object that this one is or belongs to
  void RequireChangeable() const;    // asked before a change: what stands in for something must stay as it is
  Dict& DictPart(const char* operation) const;
  Array& ArrayPart(const char* operation) const;
  FileStream& StreamPart(const char* operation) const;
  [[noreturn, gnu::cold]] static void IllegalFunctionException(const char* operation);

private:
  uintptr_t m_head;
};

// A place in a dictionary. It stays good while other entries come and go.
struct DictEntry {
  Name* key;
  Obj* value;
};
class DictIterator {
public:
  DictIterator() noexcept = default;

  Name* Key() const noexcept { return m_key; }  // null at the end
  Obj* Value() const;
  DictEntry operator*() const { return {m_key, Value()}; }
  DictIterator& operator++();
  friend bool operator==(const DictIterator& a, const DictIterator& b) noexcept {
    return a.m_key == b.m_key && a.m_dict == b.m_dict;
  }

private:
  friend class Dict;
  const Dict* m_dict = nullptr;
  Name* m_key = nullptr;
  uint32_t m_block = 0;  // where the entry was last seen
  uint32_t m_index = 0;
};
class DictRange {
public:
  DictRange(DictIterator begin, DictIterator end) noexcept : m_begin(begin), m_end(end) {}
  DictIterator begin() const noexcept { return m_begin; }
  DictIterator end() const noexcept { return m_end; }

private:
  DictIterator m_begin, m_end;
};

// The order of dictionary keys: by the unsigned bytes of their texts.
struct NameCompare {
  bool operator()(const Name* a, const Name* b) const noexcept;
};

class ObjVisitor {
public:
  virtual ~ObjVisitor() = default;
  virtual void VisitObj(Obj&) {}
  virtual void VisitBool(Bool& object);
  virtual void VisitNumber(Number& object);
  virtual void VisitNull(Null& object);
  virtual void VisitStr(Str& object);
  virtual void VisitName(Name& object);
  virtual void VisitArray(Array& object);
  virtual void VisitDict(Dict& object);
  virtual void VisitStream(FileStream& object);
  virtual void VisitIndirect(Indirect& object);  // sees through the reference
};

// The way from the root of an indirect object down to one of its direct objects.
struct DirectPathStep {
  uint32_t kind;  // Obj::e_dict or Obj::e_array
  std::string key;
  size_t index;
};
void FindDirectPath(const Obj& object, std::vector<DirectPathStep>& path);
Obj* FollowDirectPath(const std::vector<DirectPathStep>& path, Obj* root);

// A new object, or an indirect one of the document for a reference; null for a value that describes none.
Obj* CreateObjFromVariant(const JSONValue& value, Document* doc);
Obj* CreateFromJSON(const UString& text);  // null when it is no JSON
Dict* ToDict(Obj* object);
Array* ToArray(Obj* object);
// What the file that is being written calls the indirect object that this one is or belongs to.
struct ObjId {
  uint32_t number;
  uint16_t generation;
};
ObjId IdInFile(const Obj& object, const WriteContext* context);
std::string GetEscapedNameText(const Obj& name);  // as it is written, without the slash

// Calls back for the value of a key, or for each element when the value is an array.
template <class Callback>
void ForEachInArrayOrSingle(const Obj& dict, Key key, Callback&& callback) {
  Obj* value = dict.FindObj(key);
  if (!value) return;
  if (!value->IsArray()) return callback(value, size_t(0));
  for (size_t i = 0; i < value->Size(); ++i) callback(value->GetAt(i), i);
}

// Free indirect objects are not live.
bool IsLiveDictOrStream(const Obj* object);
bool IsLiveNull(const Obj* object);
struct ObjNumLess {
  bool operator()(const Obj* a, const Obj* b) const { return a->GetObjNum() < b->GetObjNum(); }
};

}  // namespace qox::SDF

#include "sdf/objects/Objects.h"  // the kinds, which the inline parts above need
#include "sdf/streams/Indirect.h"

// What a document is made of: its table of objects, the null that all containers share, the loader of objects, its file
// and its encryption. What features remember about it are its parts; what is done with it are functions of their rooms.
// Whoever keeps it open holds a RefPtr.
#pragma once

#include <array>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <span>
#include <vector>

#include "base/core/RefCounted.h"
#include "base/sys/RecursiveSharedMutex.h"
#include "base/text/UString.h"
#include "io/streams/Filter.h"
#include "sdf/doc/CacheIdentifier.h"
#include "sdf/doc/DocPart.h"
#include "sdf/doc/SharedResource.h"
#include "sdf/doc/XRefTable.h"
#include "sdf/objects/Objects.h"
#include "sdf/streams/Indirect.h"
#include "sdf/streams/ScratchFile.h"

namespace qox::SDF {

class SecurityHandler;

// Reads objects from the document's file.
class iObjLoader {
public:
  virtual ~iObjLoader() = default;
  virtual void GetObj(Indirect& object) = 0;  // parses the object and binds it with SetDirect
  // The object as it stands in the file: a value of its own, whose strings were not decrypted one by one.
  virtual ObjHolder ReadStored(const Indirect& object) = 0;
};

// Where objects lie that the history of the document has recorded: at positions behind those of any file.
class iRecordedStates {
public:
  static constexpr uint64_t kStart = uint64_t(1) << 50;

  virtual iObjLoader& GetLoader() noexcept = 0;
  virtual std::unique_ptr<Filters::Filter> CreateReader() const = 0;
  virtual void OnFound(const Indirect& object) = 0;  // not where the table said

protected:
  ~iRecordedStates() = default;
};

// The encryption of the file as it is, and the one of the next save. Null: none.
struct CryptState {
  std::unique_ptr<SecurityHandler> loaded;
  std::unique_ptr<SecurityHandler> writing;
  std::optional<bool> is_locked = false;  // the file still waits for its password; not known while it is opened
};

class Document : public RefCountedObject {
public:
  Document();  // a new one, with an empty trailer
  // Opened, see sdf/read/OpenDocument.h. With `check_pages`, a file whose page tree leads nowhere is taken for damaged
  // and searched for what it holds.
  explicit Document(const UString& path);
  explicit Document(std::unique_ptr<Filters::Filter> file, bool check_pages = false);
  Document(const Document&) = delete;
  ~Document() override;
  const char* GetTypeName() const noexcept override { return "SDFDoc"; }

  uint64_t GetSourceSize();
  void ReleaseFileHandles();  // the file is opened again when something is read from it
  void Detach();              // for good: what was not read so far is an error then
  bool IsLocked();            // it still waits for its password: saving it would lose its content

  // What a feature remembers about the document, see DocPart.h.
  template <class T>
  T& Part() {
    return parts.Get<T>(*this);
  }
  template <class T>
  T* FindPart() const noexcept {
    return parts.Find<T>();
  }
  const std::array<unsigned char, 16>& GetUUID();  // a random one, the same for as long as the document is open
  Obj* GetRoot();                                  // the catalog
  Indirect* GetObj(uint32_t number);               // never null: a missing object is a reference to null with number 0
  Indirect* GetReferenced(uint32_t number);  // the same for what the file refers to, which keeps its number if it can
  // Makes an indirect object of a new number that holds `object`, which may be null. One that is already in this
  // document is returned as it is.
  Obj* AddObj(Obj* object);
  Obj* CreateIndirectArray(uint32_t capacity = 0);
  Obj* CreateIndirectDict();
  // A stream with this data. The encoders of the chain, which may be null, compress it and give the stream its /Filter.
  Obj* CreateIndirectStream(const void* data, size_t size, std::unique_ptr<Filters::Filter> filter_chain);
  Obj* CreateIndirectStream(Filters::FilterReader& data, std::unique_ptr<Filters::Filter> filter_chain);
  // Puts a font that every reader has into the /Font of a resource dictionary, for one that is missing there. Returns
  // the font, or null when a parameter is null.
  Obj* CreateAndAddReplacementFontDictToResourceDict(Obj* resources, const char* font_name);
  void FreeObj(Indirect& object);
  void OnNewFile() noexcept { m_first_added = UINT32_MAX; }  // it has the objects that were added so far
  void Swap(uint32_t a, uint32_t b);                         // what two numbers stand for
  void SwapObjNums(uint32_t a, uint32_t b);                  // the numbers of two objects
  void ClearMarks();

  // Of a file that shows its first page before the rest has arrived. Null when it is no such file any more.
  Obj* GetLinearizationDict();
  Obj* GetHintStream();

  Obj* LoadObj(Indirect& object);
  // What an object is read from: the document's file, or a state of its history. A reader for the data at the position.
  iObjLoader& GetLoader(const Indirect& object);
  std::unique_ptr<Filters::Filter> OpenAt(uint64_t position);

  Null* SharedNull() noexcept { return &m_shared_null; }
  Indirect* MissingObj() noexcept { return &m_missing; }

  std::recursive_mutex object_lock;   // loading, binding and unbinding of direct objects
  Common::RecursiveSharedMutex lock;  // for callers who share the document between threads
  CacheInvalidator invalidator;
  SharedResourceCache resources;
  XRefTable xref{*this};
  DocParts parts;
  std::unique_ptr<Filters::Filter> source;       // the document's file; null for a document made in memory
  std::unique_ptr<Filters::Filter> loader_view;  // the loader's own: any thread may make readers from `source`
  std::unique_ptr<iObjLoader> loader;
  iRecordedStates* states = nullptr;  // of the history, when there is one
  CryptState crypt;
  UString file_name;             // where the document was opened or last saved; empty for one in memory
  std::string header;            // of the file: "%PDF-1.7" or the like
  uint32_t first_object = 0;     // the number of the first object in the file, when there is one
  bool has_xref_stream = false;  // the newest table in the file is one
  bool has_repaired_xref = false;
  // Others search such files for their objects, but not once something was appended:
  bool has_moved_table = false;  // it lies a few bytes beside its place
  std::set<uint32_t> misplaced;  // objects found elsewhere than where the table has them, or in a faulty table
  bool disk_caching;             // data of new streams goes to the scratch file, not to memory
  ScratchFile new_streams;

private:
  struct WithoutTrailer {};
  explicit Document(WithoutTrailer);

  Null m_shared_null{true};
  Indirect m_missing;
  Obj* m_replacement_font = nullptr;
  uint32_t m_first_added = UINT32_MAX;  // since the file was read, which may refer to such a number without having it
  std::once_flag m_has_uuid;
  std::array<unsigned char, 16> m_uuid;
  std::vector<const Indirect*> m_loading;  // the objects being loaded, each for the one before it
};

}  // namespace qox::SDF

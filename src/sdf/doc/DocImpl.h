// What a document is made of: its table of objects, the null that all containers share, the loader of objects.
#pragma once

#include <array>
#include <memory>
#include <mutex>
#include <optional>
#include <set>
#include <span>
#include <vector>

#include "base/sys/RecursiveSharedMutex.h"
#include "base/text/UString.h"
#include "io/streams/Filter.h"
#include "sdf/doc/CacheIdentifier.h"
#include "sdf/doc/DocPart.h"
#include "sdf/doc/SharedResource.h"
#include "sdf/doc/XRefTable.h"
#include "sdf/objects/Objects.h"
#include "sdf/read/PDFAComplianceImpl.h"
#include "sdf/save/Jbig2Queue.h"
#include "sdf/save/SignatureManager.h"
#include "sdf/streams/Indirect.h"
#include "sdf/streams/ScratchFile.h"

namespace qox::SDF {

class SDFDoc;
class DocWriter;
class ImportObjClonerBase;
class SecurityHandler;
class UndoHistory;
class XRefRebuilder;

// Reads objects from the document's file.
class iObjLoader {
public:
  virtual ~iObjLoader() = default;
  virtual void GetObj(Indirect& object) = 0;  // parses the object and binds it with SetDirect
  // The object as it stands in the file: a value of its own, whose strings were not decrypted one by one.
  virtual std::unique_ptr<Obj> ReadStored(const Indirect& object) = 0;
};

// The encryption of the file as it is, and the one of the next save. Null: none.
struct CryptState {
  std::unique_ptr<SecurityHandler> loaded;
  std::unique_ptr<SecurityHandler> writing;
  std::optional<bool> is_locked = false;  // the file still waits for its password; not known while it is opened
};

class DocImpl {
public:
  explicit DocImpl(SDFDoc& owner);
  DocImpl(const DocImpl&) = delete;
  ~DocImpl();

  // Of a document that was just made. Without its password, an encrypted one opens but can't be read yet.
  void Open(std::unique_ptr<Filters::Filter> file, bool check_pages);
  void FinishRebuild();

  // The header, "%PDF-1.7" or the like, is for a file that is written anew. After a save the document reads from what
  // was saved; a pipe or a device gets a copy only.
  void SaveToPath(const UString& path, uint32_t flags, StringRef header);
  std::span<const unsigned char> SaveToBuffer(uint32_t flags, StringRef header);  // valid until the next save
  // Writes from where the filter stands, which stays the caller's.
  void SaveToFilter(Filters::Filter& output, uint32_t flags = 1, StringRef header = "%PDF-1.7");
  // Writes only what an update would append, into a file of its own or behind what that has from before. The document
  // then needs both files. False when there is nothing to write, or when the document must be saved in full.
  bool SaveIncrementalData(const UString& path);  // of a folder: the file is called like the document's
  static bool CanSaveToPath(const UString& path);
  // Put a signature that the caller made into the room that the saved document has for it, in a copy of its file. The
  // document reads from the copy then.
  void SaveCustomSignatureToPath(std::span<const unsigned char> signature, Obj* field, const UString& path);
  std::span<const unsigned char> SaveCustomSignatureToBuffer(std::span<const unsigned char> signature, Obj* field);
  bool IsModified() const;  // since the last save
  bool IsFullSaveRequired() const;
  bool CheckIntegrity();
  uint64_t GetSourceSize();
  void ReleaseFileHandles();  // the file is opened again when something is read from it
  void Detach();              // for good: what was not read so far is an error then

  SDFDoc& GetOwner() const noexcept { return m_owner; }
  // What a feature remembers about the document, see DocPart.h.
  template <class T>
  T& Part() {
    return m_parts.Get<T>(*this);
  }
  template <class T>
  T* FindPart() const noexcept {
    return m_parts.Find<T>();
  }
  const std::array<unsigned char, 16>& GetUUID();  // a random one, the same for as long as the document is open
  Obj* GetRoot();                                  // the catalog
  Indirect* GetObj(uint32_t number);               // never null: a missing object is a reference to null with number 0
  Indirect* GetReferenced(uint32_t number);  // the same for what the file refers to, which keeps its number if it can
  // Makes an indirect object of a new number that holds `object`, which may be null. One that is already in this
  // document is returned as it is.
  Obj* AddObj(Obj* object);
  void FreeObj(Indirect& object);
  void Swap(uint32_t a, uint32_t b);         // what two numbers stand for
  void SwapObjNums(uint32_t a, uint32_t b);  // the numbers of two objects
  void ClearMarks();

  // Copies of objects of another document, which become indirect objects of this one, see sdf/import. What they refer
  // to is copied along with them, once, unless it is excluded. A copy that is not deep has nulls for it.
  Obj* ImportObj(Obj* object, bool deep);
  std::vector<Obj*> ImportObjs(const std::vector<Obj*>& objects, const std::set<const Obj*>* excluded = nullptr);
  std::vector<Obj*> ImportObjHelper(const std::vector<Obj*>& objects, ImportObjClonerBase& cloner);

  // Of a file that shows its first page before the rest has arrived. Null when it is no such file any more.
  Obj* GetLinearizationDict();
  Obj* GetHintStream();

  // What the last save made of an object number: linearized files have an order of their own. 0 when the object isn't
  // in the file any more.
  ObjId GetFinalId(ObjId before_save) const;

  Obj* LoadObj(Indirect& object);
  // What an object is read from: the document's file, or a state of its history. A reader for the data at the position.
  iObjLoader& GetLoader(const Indirect& object);
  std::unique_ptr<Filters::Filter> OpenAt(uint64_t position);

  // Fonts by name, which a save completes: their private entries go, and new character codes come into /ToUnicode.
  Obj* GetFontFromTable(Key name);
  void PutFontInTable(Key name, const Obj& font);

  UndoHistory& GetUndoManager();  // begins the history when there is none

  // Encryption, see sdf/security. The first three give a document its password, and are true when it can be read.
  bool InitSecurityHandler(void* custom_data);  // through the handler that is registered for it
  bool InitStdSecurityHandler(const UString& password);
  bool InitStdSecurityHandler(StringRef password);
  bool IsLocked();  // it still waits for its password: saving it would lose its content
  void SetSecurityHandler(std::unique_ptr<SecurityHandler> handler);  // of the next save; null for none
  void CommitSecurityHandler();                                       // the document was saved with it

  Obj* GetDummyPage();  // a blank one, for a place in the page tree where there is none
  Null* SharedNull() noexcept { return &m_shared_null; }
  Indirect* MissingObj() noexcept { return &m_missing; }

  std::recursive_mutex object_lock;   // loading, binding and unbinding of direct objects
  Common::RecursiveSharedMutex lock;  // for callers who share the document between threads
  CacheInvalidator invalidator;
  SharedResourceCache resources;
  XRefTable xref;
  std::unique_ptr<Filters::Filter> source;       // the document's file; null for a document made in memory
  std::unique_ptr<Filters::Filter> loader_view;  // the loader's own: any thread may make readers from `source`
  std::unique_ptr<iObjLoader> loader;
  std::unique_ptr<UndoHistory> history;  // null until somebody asks for it
  UString file_name;                     // where the document was opened or last saved; empty for one in memory
  std::string header;                    // of the file: "%PDF-1.7" or the like
  uint32_t first_object = 0;             // the number of the first object in the file, when there is one
  std::vector<uint32_t> final_numbers;   // by the number before the last save; empty when that changed none
  bool has_xref_stream = false;          // the newest table in the file is one
  CryptState crypt;
  bool disk_caching;  // data of new streams goes to the scratch file, not to memory
  ScratchFile new_streams;
  PDF::PDFA::PDFAComplianceImpl compliance;
  int conformance = 0;  // the PDF/A level that the document is checked for while it is read, 0 for none

  Jbig2Queue jbig2_queue;
  SignatureManager signatures;

  static constexpr int kOwnChangesUndone = 2;
  int collaboration_mode = 3;  // of those who work on the document together; 3: nobody does

  bool has_repaired_xref = false;
  bool has_moved_table = false;              // it lies a few bytes beside its place
  std::set<uint32_t> misplaced;              // objects found elsewhere than where the table has them
  std::unique_ptr<XRefRebuilder> rebuilder;  // while it waits for the password

  // Embeds what is used of a font in the table that has /_Subst. Set by who makes such fonts.
  void (*finish_font)(SDFDoc& doc, Obj& font, uint32_t rounding) = nullptr;
  Dict private_dict;  // never saved: what the layers above have to remember
  // Its keys for content that was taken out of the document and must not stay in the file.
  static constexpr const char* kRemovedContent[] = {"QOX_REDACTED", "QOX_SANITIZED"};

private:
  friend class DocWriter;
  friend class UndoHistory;
  void Attach(std::unique_ptr<Filters::Filter> file);
  void Rebuild();
  bool SetUpSecurity();  // without a password; false: the content can't be read yet
  bool UseSecurityHandler(std::unique_ptr<SecurityHandler> handler, const Obj& encrypt_dict);
  void ForgetUndecrypted();
  void ReOpen(std::unique_ptr<Filters::Filter> file);
  void GoOnWith(std::unique_ptr<Filters::Filter> saved, DocWriter& writer);
  bool HasRemovedContent() const;
  bool ChangesAllObjects() const;
  void CheckPositions();
  void ConfirmIncremental(uint32_t& flags);
  void PrepareForSave();
  void PrepareForUpdate();
  void EncodeQueuedJBIG2Images();
  void FinalizeFonts();
  void WriteWhole(DocWriter& writer, Filters::Filter& out, StringRef header);
  void UpdateFile(const UString& path, uint32_t flags);
  std::unique_ptr<Filters::Filter> StageUpdate(std::unique_ptr<Filters::Filter> room);
  bool IsOwnFile(const std::string& path) const;
  uint64_t CopyWithSignature(std::span<const unsigned char> signature, const Indirect& dict, Filters::Filter& copy);
  void ReadSignature(Indirect& dict, uint64_t position);
  void SetFileName(const UString& path);
  void CopyToPath(const std::string& path);
  void PassTo(Filters::Filter& output, uint32_t flags, StringRef header, bool goes_on_with_it);

  SDFDoc& m_owner;
  Null m_shared_null{true};
  Indirect m_missing;
  DummyPage m_dummy_page;
  std::once_flag m_has_uuid;
  std::array<unsigned char, 16> m_uuid;
  std::vector<const Indirect*> m_loading;  // the objects being loaded, each for the one before it
  DocParts m_parts;
};

}  // namespace qox::SDF

// The database under the thumbnail cache: records of bytes in one folder, which several processes may share.
//
// Keys are text with its final zero. An entry, known by a number such as 42, is the records "42_data" and
// "42_metadata". "LRU" lists all entries, "[7][42]", the least recently used first; these go when the database comes
// near its limit. "qox_thumb_cache_version" is 3, in 4 bytes.
//
// Within a process, callers serialise all calls.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "base/core/Exception.h"
#include "base/core/RefCountedBuffer.h"
#include "io/streams/TempFile.h"

struct MDB_env;
struct MDB_txn;

namespace qox::Common {

class LMDB_Exception : public Exception {
public:
  LMDB_Exception(const char* condition, int code)
      : Exception(condition, 0, "Common/BitmapCache/BackingStore", "CheckMDB", "", static_cast<uint32_t>(code)) {}
  const char* GetName() const noexcept override { return "LMDB_Exception"; }
};

class BackingStore {
public:
  using Bytes = RefPtr<RefCountedLargeBuffer>;  // null: there is no such record

  // Changes the database for good when it is committed, else not at all.
  class Transaction {
  public:
    explicit Transaction(BackingStore& store);
    Transaction(const Transaction&) = delete;
    Transaction& operator=(const Transaction&) = delete;
    ~Transaction();
    void Commit();

  private:
    friend BackingStore;
    BackingStore& m_store;
    MDB_txn* m_handle;
    std::optional<std::vector<uint64_t>> m_ids;  // the list of all entries, once it was read
    bool m_has_changes = false;
  };

  // The database may take that part of the free disk, and at most `max_map_size` bytes. One that can't be read is
  // replaced by an empty one.
  BackingStore(uint64_t max_map_size, double disk_fraction);
  BackingStore(const BackingStore&) = delete;
  BackingStore& operator=(const BackingStore&) = delete;
  ~BackingStore();
  void Close();  // and deletes the database

  void Put(Transaction& transaction, const std::string& key, const void* data, size_t size);
  Bytes Get(Transaction& transaction, const std::string& key);
  void Delete(Transaction& transaction, const std::string& key);  // raises when there is no such record

  // Removes older entries when the new one needs their room.
  void PutEntry(Transaction& transaction, uint64_t id, const void* data, size_t size, const void* metadata,
                size_t metadata_size);
  std::pair<Bytes, Bytes> GetEntry(Transaction& transaction, uint64_t id);  // metadata, data
  void RemoveEntry(Transaction& transaction, uint64_t id);
  const std::vector<uint64_t>& GetLRUList(Transaction& transaction);

  bool NeedsEviction(uint64_t bytes);  // whether so many more would fill the database beyond 80 %
  uint64_t GetMapSize();               // how large it may become
  bool IsUsable();                     // whether its records are of this version

private:
  int Open(uint64_t map_size);
  void CloseEnvironment() noexcept;
  uint64_t GetRoom();
  std::optional<uint64_t> TakeOut(Transaction& transaction, const std::string& key);
  uint64_t DropEntry(Transaction& transaction, uint64_t id);
  std::vector<uint64_t>& ReadLRUList(Transaction& transaction);
  void WriteLRUList(Transaction& transaction);

  std::string m_folder;
  SDF::TempFile m_fallback;  // names another folder when the usual one is of no use
  MDB_env* m_environment = nullptr;
  unsigned int m_database = 0;
  std::vector<uint64_t> m_used;  // since the list of entries was written. Reading alone writes nothing: disks are slow
};

// The store of this process; the arguments count when it is created.
std::shared_ptr<BackingStore> GetBackingStore(uint64_t max_map_size, double disk_fraction);
// Closes it and deletes its files, now or, when there is none, before the next one opens them.
void ResetBackingStore();

}  // namespace qox::Common

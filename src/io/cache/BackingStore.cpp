/*
 * Keeps cache entries in an LMDB database on disk that several processes may share. An entry is
 * two records, data and metadata, found by a numeric id; one more record lists the ids, the least
 * recently used first. Callers open a Transaction, pass it to the methods that put, get or remove,
 * and commit it, or else its changes are dropped. Reading an entry just notes its id in memory,
 * and the next commit with changes writes the new order. A database that can't be used is deleted
 * and begun anew, and the process shares one store.
 */
#include "io/cache/BackingStore.h"

#include <lmdb.h>

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <chrono>
#include <cstring>
#include <filesystem>
#include <optional>
#include <thread>
#include <unordered_set>

#include "base/sys/PathOps.h"
#include "io/cache/CacheFolder.h"
#include "io/cache/DatabaseCheck.h"

namespace qox::Common {
namespace {

constexpr char kFolderName[] = "qox_thumb_cache";
constexpr char kDatabase[] = "/data.mdb";
constexpr char kLockFile[] = "/lock.mdb";
constexpr char kListKey[] = "LRU";
constexpr char kVersionKey[] = "qox_thumb_cache_version";
// A database with other bytes here counts as unusable and is replaced, so a change of them
// discards existing caches.
constexpr unsigned char kVersion[] = {3, 0, 0, 0};
constexpr MDB_dbi kFreePages = 0;  // the database of LMDB itself that lists them

// Readers begin inside of write transactions. A cache may lose its last change when the system fails.
constexpr unsigned int kFlags = MDB_NOTLS | MDB_NOMETASYNC;

void Check(int code) {
  if (code != MDB_SUCCESS) throw LMDB_Exception("MDB op return != 0", code);
}

// The closing zero byte is part of the key on disk; without it existing records would not be
// found. The result points into the text, which must outlive it.
MDB_val KeyOf(const std::string& text) { return {text.size() + 1, const_cast<char*>(text.c_str())}; }
std::string DataKey(uint64_t id) { return std::to_string(id) + "_data"; }
std::string MetadataKey(uint64_t id) { return std::to_string(id) + "_metadata"; }

// When another process has enlarged the database, its size is taken over first.
MDB_txn* Begin(MDB_env* environment, unsigned int flags) {
  MDB_txn* handle = nullptr;
  // After a Close there is no environment, and beginning a transaction throws.
  int code = environment ? mdb_txn_begin(environment, nullptr, flags, &handle) : EINVAL;
  if (code == MDB_MAP_RESIZED) {
    // A size of 0 tells LMDB to take over the one stored in the file.
    Check(mdb_env_set_mapsize(environment, 0));
    code = mdb_txn_begin(environment, nullptr, flags, &handle);
  }
  Check(code);
  return handle;
}

// Held while files are opened or deleted: with the lock file of one database and the data of another, processes would
// write over each other. One that stands still with it is not waited for.
class FolderLock {
public:
  explicit FolderLock(const std::string& folder) : m_file(folder + ".lock", os::OpenMode::kAppend, m_error) {
    // Waits for about five seconds at most, then goes on without the lock. A lock file that can't
    // be opened isn't waited for at all.
    for (int i = 0; m_file.IsOpen() && !m_file.TryLock() && i < 5000; ++i)
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }

private:
  // Must be declared before m_file, which fills it in while it is constructed.
  std::error_code m_error;
  os::File m_file;
};

void DeleteDatabase(const std::string& folder) {
  for (const char* name : {kLockFile, kDatabase}) PathOps::Remove(folder + name);
}

// LMDB writes to its lock file through memory: were there no room for it on the disk, that would end the process.
int ReserveLockFile(const std::string& path) {
  constexpr uint64_t kSize = 8192;
  try {
    std::error_code exists;
    os::File file(path, os::OpenMode::kNew, exists);
    // An existing lock file is in use by others, perhaps, so it is opened for update and not
    // created anew.
    if (exists) file = os::File(path, os::OpenMode::kUpdate);
    file.Reserve(kSize);
    return MDB_SUCCESS;
  } catch (const std::system_error& error) {
    // LMDB reports system errors as plain error numbers, too, so Open can treat this code like its
    // own.
    return error.code().value();
  }
}

uint64_t SizeOfFile(const std::string& path) {
  std::error_code error;
  const uintmax_t size = std::filesystem::file_size(path, error);
  return error ? 0 : size;
}

uint64_t MapSize(const std::string& folder, uint64_t max_size, double disk_fraction) {
  std::error_code error;
  const uintmax_t available = std::filesystem::space(folder, error).available;
  // What the database takes already counts as room, as it will be used again: 900 MB free and a
  // file of 100 MB at a fraction of 0.1 allow 100 MB. After an error the available space has no
  // meaning and is taken as 0.
  const uint64_t room = (error ? 0 : available) + SizeOfFile(folder + kDatabase);
  return static_cast<uint64_t>(std::min(static_cast<double>(max_size), static_cast<double>(room) * disk_fraction));
}

}  // namespace

// A transaction that may write. LMDB admits one at a time, so this waits while another process has
// its own.
BackingStore::Transaction::Transaction(BackingStore& store) : m_store(store), m_handle(Begin(store.m_environment, 0)) {}

BackingStore::Transaction::~Transaction() {
  if (m_handle) mdb_txn_abort(m_handle);
}

void BackingStore::Transaction::Commit() {
  // The list has to go in before the commit, so that entries and order change together or not at
  // all.
  if (m_has_changes) m_store.WriteLRUList(*this);
  // LMDB frees the handle even when the commit fails. It is cleared first, so that the destructor
  // doesn't abort it again.
  Check(mdb_txn_commit(std::exchange(m_handle, nullptr)));
  // Not reached when the commit throws, and skipped when nothing was written: the noted ids then
  // wait for a later commit.
  if (m_has_changes) m_store.m_used.clear();
}

BackingStore::BackingStore(uint64_t max_map_size, double disk_fraction) : m_folder(MakeCacheFolder(kFolderName)) {
  const FolderLock lock(m_folder);
  uint64_t map_size = MapSize(m_folder, max_map_size, disk_fraction);
  int code = Open(map_size);
  // Each try takes a quarter off; after ten about 6 percent of the first size are left.
  for (int i = 0; code == ENOMEM && i < 10; ++i) {  // the address space may be limited
    map_size = map_size / 4 * 3;
    code = Open(map_size);
  }
  if (code != MDB_SUCCESS) {
    // Whatever the reason for the failure, the database is given up once before another folder is
    // tried.
    DeleteDatabase(m_folder);
    code = Open(map_size);
  }
  if (code != MDB_SUCCESS) {
    m_folder = m_fallback.MakeUniquePath().ConvertToUtf8();
    PathOps::CreateDirectories(m_folder);
    // The size is worked out again, because this folder may lie on another disk.
    code = Open(MapSize(m_folder, max_map_size, disk_fraction));
  }
  // Open has closed the environment when it failed, so throwing here leaks nothing although the
  // destructor won't run.
  Check(code);
}

BackingStore::~BackingStore() { CloseEnvironment(); }

// The code of what failed, or 0.
int BackingStore::Open(uint64_t map_size) {
  const std::string path = m_folder + kDatabase;
  if (!HasSoundHeader(path)) return MDB_INVALID;
  int code = ReserveLockFile(m_folder + kLockFile);
  if (code == MDB_SUCCESS) code = mdb_env_create(&m_environment);
  if (code == MDB_SUCCESS) code = mdb_env_open(m_environment, m_folder.c_str(), kFlags, 0600);
  // LMDB allows this on an open environment while the process has no transaction running, so it
  // has to come before the one below.
  if (code == MDB_SUCCESS) code = mdb_env_set_mapsize(m_environment, map_size);
  if (code == MDB_SUCCESS) {
    int num_dead_readers;
    mdb_reader_check(m_environment, &num_dead_readers);  // of killed processes; their pages would never be free again
    MDB_txn* transaction = nullptr;
    code = mdb_txn_begin(m_environment, nullptr, 0, &transaction);  // keeps other processes from writing
    // The pages are checked inside of the write transaction, so that no other process changes them
    // meanwhile.
    if (code == MDB_SUCCESS && !HasSoundPages(path)) code = MDB_CORRUPTED;
    if (code == MDB_SUCCESS) code = mdb_dbi_open(transaction, nullptr, 0, &m_database);
    if (code == MDB_SUCCESS) {
      // The database handle remains valid for later transactions only if this one is committed.
      code = mdb_txn_commit(transaction);
    } else if (transaction) {
      mdb_txn_abort(transaction);
    }
  }
  if (code != MDB_SUCCESS) CloseEnvironment();
  return code;
}

void BackingStore::CloseEnvironment() noexcept {
  // Clearing the pointer makes a second call harmless, as when the destructor follows Close.
  if (m_environment) mdb_env_close(std::exchange(m_environment, nullptr));
}

void BackingStore::Close() {
  CloseEnvironment();
  const FolderLock lock(m_folder);
  DeleteDatabase(m_folder);
}

void BackingStore::Put(Transaction& transaction, const std::string& key, const void* data, size_t size) {
  transaction.m_has_changes = true;
  MDB_val name = KeyOf(key);
  MDB_val value{size, const_cast<void*>(data)};
  Check(mdb_put(transaction.m_handle, m_database, &name, &value, 0));
}

BackingStore::Bytes BackingStore::Get(Transaction& transaction, const std::string& key) {
  MDB_val name = KeyOf(key);
  MDB_val value;
  const int code = mdb_get(transaction.m_handle, m_database, &name, &value);
  if (code == MDB_NOTFOUND) return nullptr;
  Check(code);
  // LMDB's memory is valid until the next change or the end of the transaction, so the value is
  // copied. A null result means no record; an empty record gives an empty buffer.
  Bytes copy = RefCountedLargeBuffer::Create(value.mv_size);
  if (value.mv_size) std::memcpy(copy->data(), value.mv_data, value.mv_size);
  return copy;
}

// Returns the size of the removed value; nothing when there was none.
std::optional<uint64_t> BackingStore::TakeOut(Transaction& transaction, const std::string& key) {
  MDB_val name = KeyOf(key);
  MDB_val value;
  int code = mdb_get(transaction.m_handle, m_database, &name, &value);
  if (code == MDB_NOTFOUND) return std::nullopt;
  Check(code);
  // Read before the deletion, after which the value must not be touched.
  const uint64_t size = value.mv_size;
  transaction.m_has_changes = true;
  Check(mdb_del(transaction.m_handle, m_database, &name, nullptr));
  return size;
}

void BackingStore::Delete(Transaction& transaction, const std::string& key) {
  // Unlike RemoveEntry, this throws when there is no such record.
  if (!TakeOut(transaction, key)) Check(MDB_NOTFOUND);
}

const std::vector<uint64_t>& BackingStore::GetLRUList(Transaction& transaction) { return ReadLRUList(transaction); }

std::vector<uint64_t>& BackingStore::ReadLRUList(Transaction& transaction) {
  // The list is parsed once in a transaction. Later calls return the same vector, so PutEntry and
  // RemoveEntry change what Commit will write.
  if (transaction.m_ids) return *transaction.m_ids;
  std::vector<uint64_t> ids;
  if (const Bytes text = Get(transaction, kListKey)) {
    const char* at = reinterpret_cast<const char*>(text->data());
    // The text "[12][7]" gives 12 and 7: at stands on the opening bracket, moves to the closing
    // one and then steps past it. An empty text is an empty list; anything malformed throws.
    for (const char* end = at + text->size(); at != end; ++at) {
      uint64_t id = 0;
      const auto [after, error] = std::from_chars(at + 1, end, id);
      if (*at != '[' || error != std::errc() || after == end || *after != ']')
        throw LMDB_Exception("end_bracket == std::string::npos", -1);
      ids.push_back(id);
      at = after;
    }
  }
  if (!m_used.empty()) {
    // The noted ids move to the end in the order of their use: 1 2 3 4 with 2 and 1 used becomes 3
    // 4 2 1. The set of listed ids is made before the erasing, and keeps ids that another process
    // has removed from coming back.
    const std::unordered_set<uint64_t> listed(ids.begin(), ids.end()), used(m_used.begin(), m_used.end());
    std::erase_if(ids, [&](uint64_t id) { return used.contains(id); });
    std::ranges::copy_if(m_used, std::back_inserter(ids), [&](uint64_t id) { return listed.contains(id); });
  }
  return transaction.m_ids.emplace(std::move(ids));
}

void BackingStore::WriteLRUList(Transaction& transaction) {
  std::string text;
  for (const uint64_t id : ReadLRUList(transaction)) text += '[' + std::to_string(id) + ']';
  Put(transaction, kListKey, text.data(), text.size());
}

// Returns the bytes that it had: none when another process has removed it before.
uint64_t BackingStore::DropEntry(Transaction& transaction, uint64_t id) {
  return TakeOut(transaction, DataKey(id)).value_or(0) + TakeOut(transaction, MetadataKey(id)).value_or(0);
}

void BackingStore::PutEntry(Transaction& transaction, uint64_t id, const void* data, size_t size, const void* metadata,
                            size_t metadata_size) {
  std::vector<uint64_t>& ids = ReadLRUList(transaction);
  // An id that is replaced must not be dropped as an old entry or be listed twice.
  std::erase(ids, id);
  const uint64_t room = GetRoom();
  uint64_t needed = size + metadata_size;
  // Asking for the room again would not show what was dropped, so the need is lowered instead:
  // with 100 of room, 250 needed and entries of 80 and 90, two go and 80 remain. The minimum keeps
  // the unsigned number from wrapping below 0.
  auto oldest = ids.begin();
  while (needed > room && oldest != ids.end()) needed -= std::min(needed, DropEntry(transaction, *oldest++));
  // Erased after the loop, as doing it earlier would invalidate the iterator.
  ids.erase(ids.begin(), oldest);
  ids.push_back(id);
  Put(transaction, DataKey(id), data, size);
  Put(transaction, MetadataKey(id), metadata, metadata_size);
}

std::pair<BackingStore::Bytes, BackingStore::Bytes> BackingStore::GetEntry(Transaction& transaction, uint64_t id) {
  // The metadata comes first in the pair, then the data; either may be null.
  std::pair entry(Get(transaction, MetadataKey(id)), Get(transaction, DataKey(id)));
  // An entry without data doesn't count as used. The transaction isn't marked as changed, so
  // reading alone writes nothing to disk.
  if (entry.second) {
    std::erase(m_used, id);
    m_used.push_back(id);
  }
  return entry;
}

void BackingStore::RemoveEntry(Transaction& transaction, uint64_t id) {
  // The shortened list has to be written even when the records themselves are gone already.
  if (std::erase(ReadLRUList(transaction), id)) transaction.m_has_changes = true;
  DropEntry(transaction, id);
}

// The bytes in whole pages that the database may still take. What the running transaction frees does not count: it
// can't be used before the transaction is committed.
uint64_t BackingStore::GetRoom() {
  // A separate reader sees the last committed state, which leaves out what the running transaction
  // has freed.
  const std::unique_ptr<MDB_txn, decltype(&mdb_txn_abort)> reader(Begin(m_environment, MDB_RDONLY), mdb_txn_abort);
  MDB_cursor* cursor;
  Check(mdb_cursor_open(reader.get(), kFreePages, &cursor));
  uint64_t num_free = 0;
  MDB_val key, pages;  // a record is a list of pages, their number first
  int code;
  while ((code = mdb_cursor_get(cursor, &key, &pages, MDB_NEXT)) == MDB_SUCCESS) {
    size_t count;
    std::memcpy(&count, pages.mv_data, sizeof count);
    num_free += count;
  }
  mdb_cursor_close(cursor);
  // Reaching the end is reported as MDB_NOTFOUND. Other codes throw, but after the cursor was
  // closed, which LMDB doesn't do for a reader.
  if (code != MDB_NOTFOUND) Check(code);

  MDB_envinfo info;
  MDB_stat sizes;
  Check(mdb_env_info(m_environment, &info));
  Check(mdb_env_stat(m_environment, &sizes));
  const double used = static_cast<double>(info.me_last_pgno) - static_cast<double>(num_free);
  // A fifth of the map is kept in reserve: of 1000 pages, with 700 as the last and 100 of them
  // free, 800 - 600 = 200 are left.
  const double room = static_cast<double>(info.me_mapsize / sizes.ms_psize) * 0.8 - used;
  // The room may be negative, which must be cut to 0 before it becomes unsigned.
  return static_cast<uint64_t>(std::max(room, 0.0)) * sizes.ms_psize;
}

bool BackingStore::NeedsEviction(uint64_t bytes) { return bytes > GetRoom(); }

uint64_t BackingStore::GetMapSize() {
  MDB_envinfo info;
  Check(mdb_env_info(m_environment, &info));
  return info.me_mapsize;
}

bool BackingStore::IsUsable() {
  try {
    Transaction transaction(*this);
    const Bytes version = Get(transaction, kVersionKey);
    // Called for its exception, which tells that the list can't be parsed.
    GetLRUList(transaction);
    return version && version->size() == sizeof kVersion && !std::memcmp(version->data(), kVersion, sizeof kVersion);
  } catch (const LMDB_Exception&) {
    return false;
  }
}

namespace {

struct Shared {
  std::shared_ptr<BackingStore> store;
  // Remembers a reset that came before there was a store.
  bool is_purged_on_open = false;
};

Shared& GetShared() {
  static Shared shared;
  return shared;
}

}  // namespace

std::shared_ptr<BackingStore> GetBackingStore(uint64_t max_map_size, double disk_fraction) {
  Shared& shared = GetShared();
  // The size and fraction matter just for the call that creates the store.
  if (shared.store) return shared.store;
  if (std::exchange(shared.is_purged_on_open, false)) {
    const std::string folder = MakeCacheFolder(kFolderName);
    const FolderLock lock(folder);
    DeleteDatabase(folder);
  }
  auto store = std::make_shared<BackingStore>(max_map_size, disk_fraction);
  // A new database comes here as well, since it has no version yet: it is deleted, made again and
  // then marked.
  if (!store->IsUsable()) {
    store->Close();
    store = std::make_shared<BackingStore>(max_map_size, disk_fraction);
    BackingStore::Transaction transaction(*store);
    store->Put(transaction, kVersionKey, kVersion, sizeof kVersion);
    // Without changes from elsewhere, this also writes an empty list.
    transaction.Commit();
  }
  // Shared at the very end, so that after an exception the next call begins again.
  return shared.store = std::move(store);
}

void ResetBackingStore() {
  Shared& shared = GetShared();
  if (const auto store = std::exchange(shared.store, nullptr)) {
    // Others may still hold the store, but its environment is closed, so their next transaction
    // throws.
    store->Close();
  } else {
    shared.is_purged_on_open = true;
  }
}

}  // namespace qox::Common

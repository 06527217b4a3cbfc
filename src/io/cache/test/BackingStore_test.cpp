/*
 * Checks a store of numbered entries in an LMDB database on disk, each with data and metadata. The
 * tests get the store from GetBackingStore and reach it through Store, Load and List, which open
 * one transaction per call. The fixture points the persistent cache path at a folder of its own
 * and drops the store before it deletes that folder.
 */
#include "io/cache/BackingStore.h"

#include <gtest/gtest.h>
#include <lmdb.h>

#include <filesystem>
#include <fstream>

#include "base/sys/Settings.h"

namespace qox::Common {
namespace {

constexpr uint64_t kMegabyte = 1 << 20;

class BackingStoreTest : public testing::Test {
protected:
  void SetUp() override {
    // The process id keeps test processes that run side by side out of each other's database.
    m_folder = std::filesystem::temp_directory_path() / ("store_test" + std::to_string(getpid()));
    Lumosa::SetPersistentCachePath(m_folder);
  }
  void TearDown() override {
    ResetBackingStore();
    Lumosa::SetPersistentCachePath("");
    std::filesystem::remove_all(m_folder);
  }
  std::filesystem::path Database() const { return m_folder / "qox_thumb_cache/data.mdb"; }

  std::filesystem::path m_folder;
};

void Store(BackingStore& store, uint64_t id, const std::string& data) {
  BackingStore::Transaction transaction(store);
  store.PutEntry(transaction, id, data.data(), data.size(), "meta", 4);
  transaction.Commit();
}

std::string Load(BackingStore& store, uint64_t id) {
  // Commits although it only reads, because reading counts as a use: the first test expects entry
  // 1 to move to the end of the list.
  BackingStore::Transaction transaction(store);
  const auto [metadata, data] = store.GetEntry(transaction, id);
  transaction.Commit();
  EXPECT_EQ(!metadata, !data);
  return data ? std::string(reinterpret_cast<const char*>(data->data()), data->size()) : "(none)";
}

// The least recently used entry comes first.
std::vector<uint64_t> List(BackingStore& store) {
  BackingStore::Transaction transaction(store);
  return store.GetLRUList(transaction);
}

using Ids = std::vector<uint64_t>;

}  // namespace

TEST_F(BackingStoreTest, EntriesAreKeptInTheOrderOfTheirUse) {
  const auto store = GetBackingStore(64 * kMegabyte, 1);
  for (const uint64_t id : {1, 2, 3}) Store(*store, id, "data" + std::to_string(id));
  EXPECT_EQ(Load(*store, 1), "data1");
  EXPECT_EQ(Load(*store, 99), "(none)");
  EXPECT_EQ(List(*store), Ids({2, 3, 1}));
  {
    BackingStore::Transaction transaction(*store);
    store->RemoveEntry(transaction, 2);
    // RemoveEntry has deleted this key already, so a second deletion raises. The transaction can
    // still be committed afterwards.
    EXPECT_THROW(store->Delete(transaction, "2_data"), LMDB_Exception);
    transaction.Commit();
  }
  {
    // Ends without Commit, so the removal is undone and 3 stays in the list below.
    BackingStore::Transaction forgotten(*store);
    store->RemoveEntry(forgotten, 3);
  }
  EXPECT_EQ(List(*store), Ids({3, 1}));
}

TEST_F(BackingStoreTest, OldEntriesMakeRoom) {
  const auto store = GetBackingStore(4 * kMegabyte, 1);
  // 100 entries of 100000 bytes are 10 million bytes, but the limit is 4194304, so early entries
  // must go while later ones are stored.
  for (uint64_t id = 0; id < 100; ++id) Store(*store, id, std::string(100000, static_cast<char>(id)));
  EXPECT_LE(std::filesystem::file_size(Database()), 4 * kMegabyte);
  EXPECT_EQ(Load(*store, 99), std::string(100000, 99));
  const Ids kept = List(*store);
  EXPECT_GT(kept.size(), 20);
  // Ids were stored in rising order, so the survivors are the highest ones: if 30 are kept, the
  // oldest is 70.
  EXPECT_EQ(kept.front(), 100 - kept.size());
  // Larger than the whole store, so no removal of old entries could make it fit.
  EXPECT_THROW(Store(*store, 100, std::string(5 * kMegabyte, 'x')), LMDB_Exception);
}

TEST_F(BackingStoreTest, ADatabaseOfNoUseIsReplaced) {
  Store(*GetBackingStore(kMegabyte, 1), 1, "data");
  ResetBackingStore();
  // The reset deletes the database file but leaves its folder, in which the next line puts a file
  // that LMDB can't open.
  EXPECT_FALSE(std::filesystem::exists(Database()));
  std::ofstream(Database()) << "This is no database" << std::string(10000, '!');
  EXPECT_EQ(List(*GetBackingStore(kMegabyte, 1)), Ids());
  Store(*GetBackingStore(kMegabyte, 1), 1, "data");
  EXPECT_EQ(Load(*GetBackingStore(kMegabyte, 1), 1), "data");
}

}  // namespace qox::Common

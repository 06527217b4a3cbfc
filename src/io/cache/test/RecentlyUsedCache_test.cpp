/*
 * Checks the cache of recently used documents by what it leaves on disk: the tests write pictures
 * and records by hand, call the cache, then compare the record and the names of the files. Most of
 * them own a RecentlyUsedCacheImpl. One goes through the functions of RecentlyUsedCache instead,
 * whose cache belongs to the process and writes pictures in the background, so it has to wait for
 * them.
 */
#include "io/cache/RecentlyUsedCache.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <set>
#include <thread>

#include "base/core/Exception.h"
#include "base/sys/Settings.h"

namespace qox::Common {
namespace {

class RecentlyUsedCacheTest : public testing::Test {
protected:
  void SetUp() override {
    m_folder = std::filesystem::temp_directory_path() / ("recent_test" + std::to_string(getpid())) / "cache";
    std::filesystem::create_directories(m_folder);
  }
  void TearDown() override { std::filesystem::remove_all(m_folder.parent_path()); }

  void Write(const std::string& name, const std::string& text) const {
    std::ofstream(m_folder / name, std::ios::binary) << text;
  }
  std::string Record() const {
    std::ifstream file(m_folder / "record.qox");
    return {std::istreambuf_iterator<char>(file), {}};
  }
  // The set sorts the names, since a directory is listed in no particular order.
  std::string Files() const {  // but for the record
    std::set<std::string> names;
    for (const auto& file : std::filesystem::directory_iterator(m_folder)) names.insert(file.path().filename());
    std::string text;
    names.erase("record.qox");
    for (const std::string& name : names) text += name + ";";
    return text;
  }

  std::filesystem::path m_folder;
};

UString Name(const std::string& text) { return UString(StringRef(text)); }

}  // namespace

TEST_F(RecentlyUsedCacheTest, KeepsTheLastUsedWithinItsLimits) {
  RecentlyUsedCacheImpl cache(m_folder);
  cache.SetLimits(3, 10000, 2);
  for (const char* name : {"a", "b b", "c"}) {
    cache.AccessDocument(Name(name));
    // Written after the access, so the cache learns the size of a picture only at a later call.
    // The access to "a" below finds all three, 3000 bytes together.
    Write(std::string(name) + ".png", std::string(1000, '.'));
  }
  cache.AccessDocument(Name("a"));
  EXPECT_EQ(Record(), "DT_50\n0.35\n3000\na 0 0 0 1000\nc 0 0 0 1000\nb b 0 0 0 1000\n");
  EXPECT_EQ(cache.GetBitmapPathIfExists(Name("b b")), Name(m_folder / "b b.png"));

  // The fourth document where three are allowed: "b b", the least recently used, goes with its
  // picture. The new one is listed but has no picture, because of the "/" in its name.
  cache.AccessDocument(Name("/home/d"));
  EXPECT_EQ(Files(), "a.png;c.png;");
  EXPECT_TRUE(cache.GetBitmapPathIfExists(Name("/home/d")).Empty());
  // "a" and "c" take 2000 bytes, more than 1500, so the older "c" goes and 1000 remain.
  cache.SetLimits(3, 1500, 1);
  EXPECT_EQ(Files(), "a.png;");
  // A negative fraction of the free room leaves no room at all.
  cache.SetLimits(3, 1500, -1);
  EXPECT_EQ(Files(), "");
}

TEST_F(RecentlyUsedCacheTest, OnlyTheLastUsedIsRenamed) {
  RecentlyUsedCacheImpl cache(m_folder);
  for (const char* name : {"a", "b"}) {
    cache.AccessDocument(Name(name));
    Write(std::string(name) + ".png", name);
  }
  // "b" was used after "a", so this changes nothing, while the next call succeeds. The old b.png
  // stays beside y.png until "b" is removed.
  cache.RenameDocument(Name("a"), Name("x"));
  cache.RenameDocument(Name("b"), Name("y"));
  EXPECT_EQ(Files(), "a.png;b.png;y.png;");
  cache.RemoveDocument(Name("b"));
  EXPECT_EQ(Files(), "a.png;y.png;");
  cache.ResetCache();
  EXPECT_EQ(Files(), "");
}

TEST_F(RecentlyUsedCacheTest, TakesFromAnEarlierRunWhatFitsTogether) {
  struct Case {
    const char* record;
    const char* files;
    const char* new_record;
  };
  const std::string good = "DT_50\n0.35\n9\nb b 7 8 9 1\na 0 0 0 1\n";
  // A sound record is kept as it is, even with a total that isn't the sum. A document without its
  // picture is dropped and the total corrected from 9 to 1, and pictures that aren't listed are
  // deleted. Lines without a name or with missing or bad numbers don't count, and another version
  // number discards the whole list.
  for (const Case& c : {
           Case{good.c_str(), "a.png;b b.png;", good.c_str()},
           {"DT_50\n0.35\n9\nlost 0 0 0 5\na 0 0 0 1\n", "a.png;", "DT_50\n0.35\n1\na 0 0 0 1\n"},
           {"DT_50\n0.35\n9\n\n 0 0 0 0\na 0 0\na 0 0 0 x\n\xFF", "", nullptr},
           {"DT_50\n0.34\n9\na 0 0 0 1\n", "", ""},
           {"\0\1\2", "", nullptr},
       }) {
    Write("record.qox", c.record);
    // The last one is a leftover draft, which has to go in every case.
    for (const char* file : {"a.png", "b b.png", "old.png_tmp"}) Write(file, ".");
    // Destroyed at the end of each round, which frees the folder for the cache of the next one.
    RecentlyUsedCacheImpl cache(m_folder);
    EXPECT_EQ(Files(), c.files) << c.record;
    if (c.new_record) {
      EXPECT_EQ(Record(), c.new_record);
    }
  }
}

TEST_F(RecentlyUsedCacheTest, PicturesAreWrittenForListedDocuments) {
  Lumosa::SetPersistentCachePath(m_folder);
  RecentlyUsedCache::InitializeRecentlyUsedCache(2, 1 << 20, 1);
  const unsigned char pixels[] = {1, 2, 3, 4, 5, 6, 7, 8, 0, 0};
  const BitmapRecord bitmap{pixels, 1, 2, 4, 4, 8, false, nullptr, 0};
  RecentlyUsedCache::AccessDocument(Name("a"), {1});
  RecentlyUsedCache::AccessDocument(Name("b.pdf"));
  // Document 1 is listed as "a", and this name wins over the file's. Document 2 has no name of its
  // own, so its file name counts, which is listed. Document 3 is found neither way and gets no
  // picture.
  RecentlyUsedCache::StoreBitmap({1}, Name("/home/a.pdf"), bitmap);
  RecentlyUsedCache::StoreBitmap({2}, Name("b.pdf"), bitmap);
  RecentlyUsedCache::StoreBitmap({3}, Name("c.pdf"), bitmap);
  for (const char* name : {"a", "b.pdf"}) {
    UString path;
    // Waits for the background writing, for 5000 steps of a millisecond at least before it gives
    // up.
    for (int i = 0; path.Empty() && i < 5000; ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      path = RecentlyUsedCache::GetBitmapPathIfExists(Name(name));
    }
    // The last 8 bytes are the two pixels, now red, green, blue, alpha: 1 2 3 4 has become 3 2 1
    // 4.
    const std::string command = "pngtopam -alphapam " + path.ConvertToUtf8() + " | tail -c 8 | od -An -tu1";
    const std::unique_ptr<FILE, int (*)(FILE*)> pipe(popen(command.c_str(), "r"), pclose);
    char text[100] = "";
    EXPECT_STREQ(fgets(text, sizeof text, pipe.get()), "   3   2   1   4   7   6   5   8\n") << name;
  }
  EXPECT_TRUE(RecentlyUsedCache::GetBitmapPathIfExists(Name("c.pdf")).Empty());
  m_folder /= "recently_used_cache";
  EXPECT_EQ(Files(), "a.png;b.pdf.png;");
  // TearDown deletes the parent of m_folder, so it must be the outer folder again.
  m_folder = m_folder.parent_path();
  Lumosa::SetPersistentCachePath("");
}

TEST_F(RecentlyUsedCacheTest, ASecondOwnerIsRefused) {
  RecentlyUsedCacheImpl cache(m_folder);
  // The folder is refused even to a second cache within the same process.
  EXPECT_THROW(RecentlyUsedCacheImpl second(m_folder), Exception);
}

}  // namespace qox::Common

/*
 * Tests sources that many threads read at once, each through iterators of its own. CountWrongReads
 * compares random pieces with the expected text while the calling thread may change the file
 * underneath. Other cases check seeking in a mapped file, and that the thread-safe wrapper uses
 * its readers again.
 */
#include <gtest/gtest.h>

#include <random>
#include <thread>

#include "base/core/Exception.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/MappedFile.h"
#include "io/streams/MemoryFilter.h"
#include "io/streams/ThreadSafeFilter.h"
#include "io/streams/test/SmallWindows.h"
#include "io/streams/test/TempFolder.h"

namespace qox::Filters {
namespace {

constexpr int kNumThreads = 16;

// Bytes that tell their own position.
std::string Pattern(size_t size) {
  std::string text(size, '\0');
  // Takes bits 24 to 31 of the product: positions 0, 1 and 2 give 0x00, 0x9E and 0x3C. A piece
  // read from a wrong place is thus very likely to differ.
  for (size_t i = 0; i < size; ++i) text[i] = static_cast<char>(i * 2654435761u >> 24);
  return text;
}

// Every thread reads random pieces through readers of its own, while `meanwhile` runs.
template <class Meanwhile>
int CountWrongReads(Filter& source, const std::string& expected, int reads, Meanwhile meanwhile) {
  // The threads add to it together, so it has to be atomic.
  std::atomic<int> wrong = 0;
  std::vector<std::thread> threads;
  for (int t = 0; t < kNumThreads; ++t) {
    // Made on the calling thread before the reading thread starts, and kept alive by the copy in
    // the lambda.
    std::shared_ptr<Filter> own = source.CreateInputIterator();
    threads.emplace_back([&, t, own] {
      // The thread's number is the seed, so a repeated run asks for the same pieces.
      std::mt19937 random(t);
      for (int i = 0; i < reads; ++i) {
        const size_t offset = random() % expected.size();
        std::string piece(random() % 20000, '\0');
        // In one round of 16 a new iterator is made from the thread's own, while other threads do
        // the same or read.
        const std::unique_ptr<Filter> fresh = i % 16 ? nullptr : own->CreateInputIterator();
        FilterReader reader(fresh ? *fresh : *own);
        reader.Seek(offset, Filter::e_begin);
        // Near the end Read gives less than was asked; the bytes it gave are what gets compared.
        piece.resize(reader.Read(reinterpret_cast<unsigned char*>(piece.data()), piece.size()));
        wrong += expected.compare(offset, piece.size(), piece) != 0;
      }
    });
  }
  meanwhile();
  // The threads use local variables of this function, so they must end before it returns.
  for (std::thread& thread : threads) thread.join();
  return wrong;
}

}  // namespace

TEST(MappedFile, ManyThreadsReadWhileTheFileGrowsAndIsReplaced) {
  TempFolder folder;
  const std::string text = Pattern(3 << 20);
  const UString path = folder.File("a", text);
  MappedFile file(path);
  const std::string name = path.ConvertToUtf8();
  EXPECT_EQ(CountWrongReads(file, text, 300,
                            [&] {
                              std::ofstream(name, std::ios::app) << "more";
                              for (int i = 0; i < 20; ++i) {
                                // States the old size again and again while the file on disk is
                                // already longer and the readers are at work.
                                file.Manager().UpdateFileSize(text.size());
                                std::this_thread::yield();
                              }
                              // The name now belongs to another file; readers must go on getting
                              // the old bytes.
                              std::filesystem::rename(folder.File("b", "other").ConvertToUtf8(), name);
                            }),
            0);
  EXPECT_EQ(file.FileSize(), text.size());
  // After the release the file is opened anew by its name, and that is now the one with "other".
  file.Manager().Release();
  EXPECT_EQ(file.FileSize(), 5u);
  file.Seek(0, Filter::e_begin);
  EXPECT_EQ(Rest(file), "other");
}

TEST(MappedFile, SeeksWithinTheFile) {
  TempFolder folder;
  const std::string text = Pattern(50000);
  MappedFile file(folder.File("a", text));
  EXPECT_EQ(file.GetTotalSize(), text.size());
  for (const bool file_changes : {false, true}) {
    // The order jumps back and forth and touches both sides of 16384. At 50000, the end, nothing
    // is read and substr gives an empty string.
    for (const size_t offset : {40000, 100, 0, 16384, 16383, 20000, 16400, 50000}) {
      if (file_changes) file.Manager().UpdateFileSize();
      file.Seek(offset, Filter::e_begin);
      unsigned char some[10];
      const size_t n = FilterReader(file).Read(some, 10);  // stays in the window
      EXPECT_EQ(std::string(some, some + n), text.substr(offset, 10)) << offset;
    }
  }
  EXPECT_THROW(file.Seek(1, Filter::e_end), Common::Exception);
  EXPECT_THROW(file.Seek(-1, Filter::e_begin), Common::Exception);

  MappedFile empty(folder.File("b", ""));
  EXPECT_EQ(Rest(empty), "");
  EXPECT_THROW(MappedFile(folder.Path("")), Common::Exception);
  EXPECT_THROW(MappedFile(folder.Path("c")), Common::Exception);
}

TEST(ThreadSafeFilter, ManyThreadsReadOneSource) {
  const std::string text = Pattern(1 << 20);
  auto memory = std::make_unique<MemoryFilter>(0, false);
  Write(*memory, text);
  memory->SetAsInputFilter();
  ThreadSafeFilter filter(std::move(memory));
  EXPECT_STREQ(filter.GetName(), "ThreadSafeFilter: MemoryFilter");
  EXPECT_EQ(CountWrongReads(filter, text, 200, [] {}), 0);
  EXPECT_THROW(filter.Seek(text.size() + 1, Filter::e_begin), Common::Exception);
  // SmallSource has no CreateInputIterator of its own, so the wrapper must refuse it.
  EXPECT_THROW(ThreadSafeFilter(std::make_unique<SmallSource>("x", 1)), Common::Exception);
}

TEST(ThreadSafeFilter, UsesReadersAgain) {
  // Static, because a member function of a local struct can't use the ordinary local variables
  // around it.
  static int num_iterators;
  struct Counted : MemoryFilter {
    Counted() : MemoryFilter(64, true) {}
    std::unique_ptr<Filter> CreateInputIterator() override {
      ++num_iterators;
      return MemoryFilter::CreateInputIterator();
    }
  };
  // A static keeps its value if the test is repeated in the same process.
  num_iterators = 0;
  ThreadSafeFilter filter(std::make_unique<Counted>());
  // Each iterator is gone before the next is made, so one inner reader can serve all ten, starting
  // again at the first byte each time.
  for (int i = 0; i < 10; ++i) EXPECT_EQ(Rest(*filter.CreateInputIterator()).size(), 64u);
  EXPECT_EQ(num_iterators, 1);
}

}  // namespace qox::Filters

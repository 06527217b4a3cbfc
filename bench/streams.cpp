// bench_streams [FOLDER]: 16 threads read random windows of a shared file of 1 GB there, against pread. Then they read
// and check it while it is appended to and replaced.
#include <atomic>
#include <filesystem>
#include <random>
#include <thread>
#include <vector>

#include "Ratio.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MappedFile.h"

using namespace qox::Filters;

// Writes a file in which each 8-byte word follows from its offset, so that a window can be checked
// without a second copy. First, threads read random windows through MappedFile and with pread, for
// the time. Then they read again and compare each word while another thread appends to the file
// and replaces it at its path. Wrong words are counted, and one is enough for a failing exit
// status.
constexpr size_t kFileSize = size_t{1} << 30;
// Must be a multiple of 8, since the check reads a window as 2048 whole words.
constexpr size_t kWindow = 16384;
// For each thread: 16 threads make 320,000 reads in a pass.
constexpr int kReads = 20000;

// The product wraps at 64 bits. As the factor is odd, different offsets still give different
// words, so data from a wrong place is noticed.
uint64_t WordAt(size_t offset) { return offset * 0x9E3779B97F4A7C15; }

void WritePattern(const std::string& path) {
  std::vector<uint64_t> words(1 << 17);
  qox::os::File file(path, qox::os::OpenMode::kWrite);
  // Writes 2^17 words, 1 MB, at a time. kFileSize must be a multiple of that, or the last write
  // would go past it.
  for (size_t offset = 0; offset < kFileSize; offset += words.size() * 8) {
    for (size_t i = 0; i < words.size(); ++i) words[i] = WordAt(offset + i * 8);
    file.WriteAt(offset, words.data(), words.size() * 8);
  }
}

// Calls read(offset) at random places on all threads. `make` gives each of them its own.
template <class Make>
void ReadOnAllThreads(Make make) {
  std::vector<std::thread> threads;
  for (int t = 0; t < 16; ++t) {
    threads.emplace_back([&make, t] {
      // Seeded with the thread's number, so both sides of the comparison read the same offsets in
      // the same order.
      std::mt19937_64 random(t);
      auto read = make();
      // % binds tighter than &, so the offset is first kept below kFileSize - kWindow and then
      // rounded down to a multiple of 8: 1000013 becomes 1000008. Windows thus never reach the
      // appended bytes.
      for (int i = 0; i < kReads; ++i) read(random() % (kFileSize - kWindow) & ~size_t{7});
    });
  }
  for (std::thread& thread : threads) thread.join();
}

int main(int argc, char** argv) {
  const std::string path = std::string(argc > 1 ? argv[1] : "/tmp") + "/bench_streams." + std::to_string(getpid());
  WritePattern(path);
  MappedFile file{qox::UString(path)};
  const qox::os::File plain_file(path, qox::os::OpenMode::kRead);

  const auto reader = [&] {
    return [own = std::shared_ptr<Filter>(file.CreateInputIterator())](size_t offset) {
      own->Seek(offset, Filter::e_begin);
      own->Size();
    };
  };
  const auto plain = [&] {
    return [&, buffer = std::vector<char>(kWindow)](size_t offset) mutable {
      // pread takes the offset with the call and leaves the file position alone, so all threads
      // can share one descriptor.
      if (pread(plain_file.Descriptor(), buffer.data(), kWindow, offset) != kWindow) std::abort();
    };
  };
  PrintRatio(
      "MappedFile", [&] { ReadOnAllThreads(reader); }, [&] { ReadOnAllThreads(plain); });

  std::atomic<int> wrong = 0;
  std::atomic<bool> done = false;
  std::thread writer([&] {
    qox::os::File appended(path, qox::os::OpenMode::kUpdate);
    for (int i = 0; !done; ++i) {
      if (i < 100) appended.WriteAt(appended.Size(), "more", 4);
      if (i == 100) {
        qox::os::File(path + ".new", qox::os::OpenMode::kWrite).WriteAt(0, "other", 5);
        // The rename gives the path a new file of 5 bytes. Descriptors that are already open still
        // lead to the old one with its pattern.
        std::filesystem::rename(path + ".new", path);
      }
      file.Manager().UpdateFileSize(kFileSize);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  });
  ReadOnAllThreads([&] {
    return [&, own = std::shared_ptr<Filter>(file.CreateInputIterator())](size_t offset) {
      uint64_t words[kWindow / 8];
      FilterReader window(*own);
      window.Seek(offset, Filter::e_begin);
      if (window.Read(reinterpret_cast<unsigned char*>(words), kWindow) != kWindow) ++wrong;
      for (size_t i = 0; i < kWindow / 8; ++i) wrong += words[i] != WordAt(offset + i * 8);
    };
  });
  // Set only when all readers have ended, so the writer keeps going for as long as they read.
  done = true;
  writer.join();
  std::filesystem::remove(path);
  std::printf("%d wrong words while the file changed\n", wrong.load());
  return wrong != 0;
}

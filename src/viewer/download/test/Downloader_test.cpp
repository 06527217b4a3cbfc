// Documents over lines that are slow, bad or hostile.
#include "viewer/download/Downloader.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <random>
#include <set>
#include <thread>

#include "base/core/Exception.h"
#include "io/streams/ReadAllBytes.h"
#include "io/streams/StdFile.h"
#include "io/streams/TempFile.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"
#include "viewer/core/ShownDocument.h"

namespace qox::View {
namespace {

using Bytes = std::vector<unsigned char>;
// Small, so that even short test files consist of many chunks.
constexpr uint64_t kChunk = 1000;

// The text of each page is its own, and long enough to fill some chunks.
std::string ContentOf(uint32_t page) {
  // The page number is the seed, and std::mt19937 gives the same sequence everywhere, so a test
  // can compute the expected text again instead of storing it. The 500 numbers come to about 6 KB.
  std::mt19937 random(page);
  std::string text = "BT ";
  for (int i = 0; i < 500; ++i) text += std::to_string(random()) + " w ";
  return text + "ET";
}

// With the default flags the file is linearized; flags of 0 give one without hints.
Bytes MakeFile(uint32_t num_pages, uint32_t flags = SDF::e_linear_layout) {
  PDF::PDFDoc doc;
  for (uint32_t i = 1; i <= num_pages; ++i) {
    // Page 1 is 100.1 wide and page 40 is 104, so pages differ in their boxes as well as in their
    // text.
    PDF::Page page = doc.PageCreate({0, 0, 100 + i / 10., 200});
    const std::string text = ContentOf(i);
    page.GetSDFObj()->Put("Contents", doc.GetDocument().CreateIndirectStream(text.data(), text.size(), nullptr));
    doc.PagePushBack(page);
  }
  // One bookmark is enough to have an outline whose arrival can be told.
  SDF::Obj* outlines = doc.GetRoot()->Put("Outlines", doc.GetDocument().CreateIndirectDict()).Value();
  SDF::Obj* item = doc.GetDocument().CreateIndirectDict();
  item->PutString("Title", "First");
  item->Put("Parent", outlines);
  outlines->Put("First", item);
  outlines->Put("Last", item);
  const auto saved = SDF::SaveToBuffer(doc.GetDocument(), flags, "%PDF-1.7");
  return {saved.data(), saved.data() + saved.size()};
}

std::string ReadContent(PDF::Page page) {
  const Bytes data = Filters::ReadAll(*page.GetContents()->GetDecodedStream());
  return {data.begin(), data.end()};
}

// What the host has seen, and how it answers. It outlives the downloader.
struct Line {
  // at_once answers within Fetch, on the thread that asks. held just notes the request, and the
  // test answers or doesn't. by_thread answers each request from a thread of its own.
  enum Kind { at_once, held, by_thread };
  explicit Line(Bytes bytes, Kind how = at_once) : file(std::move(bytes)), kind(how) {}

  void Fetch(uint64_t offset, uint64_t size) {
    {
      const std::lock_guard guard(lock);
      // Requests must stay within the file; a failure here also returns before anything is
      // answered.
      ASSERT_LE(offset + size, file.size());
      asked.push_back({offset, size});
      changed.notify_all();
    }
    // Outside the guarded block, because a delivery can lead to calls that take the same lock, and
    // a std::mutex can't be locked twice by one thread.
    if (kind == at_once) Answer({offset, size});
    if (kind == by_thread) threads.emplace_back([this, offset, size] { Answer({offset, size}); });
  }
  void Answer(ByteRange range) {
    // An answer that comes after the downloader has gone is dropped.
    const auto target = downloader.lock();
    if (target) target->Deliver(range.offset, std::span(file).subspan(range.offset, range.size));
  }
  // The condition runs with the lock held, so it may read asked, pages and others, but must not
  // lock again. After 30 seconds it gives false, so that a hang becomes a failed test.
  template <class Condition>
  bool WaitFor(Condition condition) {
    std::unique_lock guard(lock);
    return changed.wait_for(guard, std::chrono::seconds(30), condition);
  }
  // The threads use this object and must end before its members do. A std::thread destroyed while
  // joinable would end the program.
  ~Line() {
    if (const auto target = downloader.lock())
      target->Stop();  // its thread may have been the last to hold the document
    for (std::thread& thread : threads) thread.join();
  }

  const Bytes file;
  // Atomic, as a test may change it while other threads are fetching.
  std::atomic<Kind> kind;
  // Turns off the comparison of page texts, which damaged files can't pass.
  bool is_damaged = false;
  // Weak, so that the line doesn't prolong the life of a downloader whose host refers back to it.
  std::weak_ptr<Downloader> downloader;
  std::mutex lock;
  std::condition_variable changed;
  std::vector<ByteRange> asked;
  std::vector<uint32_t> pages;
  std::string others;  // a letter for each
  std::vector<std::thread> threads;
};

class Host final : public iDownloadHost {
public:
  explicit Host(Line& line) : m_line(line) {}
  void Fetch(uint64_t offset, uint64_t size) override { m_line.Fetch(offset, size); }
  uint32_t GetCurrentPage(SDF::Document&) override { return 1; }
  void OnArrived(SDF::Document& doc, Piece piece, uint32_t object) override {
    if (piece.kind == Piece::page) {
      // Reads the page before the lock is taken: a read may call Fetch, which needs the lock. It
      // also shows that a page told as arrived can be used at once, within the call.
      const PDF::Page page = PDF::PDFDoc(RefPtr(&doc)).GetPage(piece.page_number);
      EXPECT_EQ(page.GetSDFObj()->GetObjNum(), object);
      EXPECT_TRUE(m_line.is_damaged || ReadContent(doc.GetObj(object)) == ContentOf(piece.page_number));
    }
    const std::lock_guard guard(m_line.lock);
    if (piece.kind == Piece::page) m_line.pages.push_back(piece.page_number);
    // The kind is the index into the text, so the letters depend on the order of the enumerators.
    // The tests look for 'o', the outline, and for '!', which OnFinished adds.
    if (piece.kind != Piece::page) m_line.others += "-todi"[piece.kind];
    m_line.changed.notify_all();
  }
  void OnFinished(SDF::Document&) override {
    const std::lock_guard guard(m_line.lock);
    m_line.others += '!';
    m_line.changed.notify_all();
  }

private:
  Line& m_line;
};

// The weak pointer must be set before Start, since at_once answers find the downloader through it.
std::shared_ptr<Downloader> Connect(Line& line, DownloadMode mode, const UString& cache = {}) {
  auto downloader = std::make_shared<Downloader>(std::make_unique<Host>(line), line.file.size(), kChunk, cache, mode);
  line.downloader = downloader;
  return downloader;
}

TEST(Downloader, PagesArriveOneByOneAndOnDemand) {
  Line line(MakeFile(40));
  const auto downloader = Connect(line, DownloadMode::on_demand);
  auto file = downloader->OpenFile();
  downloader->Start();
  ASSERT_TRUE(downloader->IsLinearized());
  {
    PDF::PDFDoc doc = PDF::PDFDoc::CreateFromFilter(std::move(file));
    // Which chunks a page needs isn't known until Attach has the document from which the hint
    // tables are read.
    EXPECT_TRUE(downloader->GetChunksOf(1).empty());
    downloader->Attach(doc.GetDocument());
    EXPECT_EQ(Downloader::Find(doc.GetDocument()), downloader);
    EXPECT_EQ(doc.GetPageCount(), 40u);
    // A page that hasn't arrived is a placeholder. Asking for it gives the dummy instead of
    // waiting.
    EXPECT_TRUE(doc.GetPage(30).GetSDFObj()->IsDummyPage());

    const uint32_t wanted[] = {30, 17};
    downloader->FetchPages(wanted, true, false);
    ASSERT_TRUE(
        line.WaitFor([&] { return std::ranges::count(line.pages, 30u) && std::ranges::count(line.pages, 17u); }));
    EXPECT_TRUE(ReadContent(doc.GetPage(30)) == ContentOf(30));
    // Page 25 wasn't asked for and must still be missing; together with the byte count below this
    // shows that on_demand doesn't load everything.
    EXPECT_TRUE(doc.GetPage(25).GetSDFObj()->IsDummyPage());
    EXPECT_LT(downloader->CountBytes(), line.file.size() / 2);
    // Chunks are named by their offsets, which are multiples of 1000.
    for (uint64_t chunk : downloader->GetChunksOf(30)) EXPECT_EQ(chunk % kChunk, 0u);

    downloader->FetchAll();
    ASSERT_TRUE(line.WaitFor([&] { return line.pages.size() == 40 && line.others.find('o') != std::string::npos; }));
    // However many requests it took, the end is told once.
    EXPECT_EQ(std::ranges::count(line.others, '!'), 1);
    EXPECT_EQ(PDF::PDFDoc(doc).GetFirstBookmark()->Get("Title").Value()->GetAsPDFText(), u"First");
  }
  while (!downloader->IsStopped()) std::this_thread::yield();  // its thread may have held the document
}

TEST(Downloader, OtherFilesArriveAsAWhole) {
  Line line(MakeFile(10, 0), Line::by_thread);
  const auto downloader = Connect(line, DownloadMode::ahead);
  auto file = downloader->OpenFile();
  downloader->Start();
  EXPECT_FALSE(downloader->IsLinearized());
  const PDF::PDFDoc doc = PDF::PDFDoc::CreateFromFilter(std::move(file));
  downloader->Attach(doc.GetDocument());
  // Waits for the outline told right after the end. Without hints, the pages must still be told in
  // ascending order, although the answers come from many threads.
  ASSERT_TRUE(line.WaitFor([&] { return line.others.find("!o") != std::string::npos; }));
  EXPECT_EQ(line.pages, (std::vector<uint32_t>{1, 2, 3, 4, 5, 6, 7, 8, 9, 10}));
}

TEST(Downloader, AnswersMayComeInAnyForm) {
  Line line(MakeFile(20), Line::held);
  const auto downloader = Connect(line, DownloadMode::whole);
  auto file = downloader->OpenFile();
  std::atomic<bool> is_over = false;
  // Out of order, twice, in parts, too long, cut, and beyond the end
  std::thread answers([&] {
    // A fixed seed repeats the same random choices, though the timing of the threads still varies.
    std::mt19937 random(1);
    while (!is_over) {
      ByteRange range;
      {
        std::unique_lock guard(line.lock);
        // Waits a millisecond at most, so the loop also notices is_over when no more requests
        // come.
        line.changed.wait_for(guard, std::chrono::milliseconds(1));
        if (line.asked.empty()) continue;
        const size_t index = random() % line.asked.size();
        range = line.asked[index];
        line.asked.erase(line.asked.begin() + index);
      }
      if (random() % 4 == 0) line.Answer({range.offset, range.size / 2});
      // For a request at 6000 this sends up to 2000 bytes from 3000 on: right data that nobody
      // asked for at that moment, and that needn't begin at a chunk.
      if (random() % 4 == 0) line.Answer({range.offset / 2, std::min(2 * kChunk, line.file.size() - range.offset / 2)});
      line.Answer(range);
      // Wrong bytes for a chunk that has just been answered; they must not replace the right ones.
      if (random() % 4 == 0) downloader->Deliver(range.offset, Bytes(kChunk, 'x'));
      // Five wrong bytes at the end of the file and 95 beyond it. None may be taken.
      downloader->Deliver(line.file.size() - 5, Bytes(100, 'x'));
      // Offset plus length overflows 64 bits here, so a plain comparison of the sum with the file
      // size would let it pass.
      downloader->Deliver(UINT64_MAX - 5, Bytes(100, 'x'));
    }
  });
  downloader->Start();
  const PDF::PDFDoc doc = PDF::PDFDoc::CreateFromFilter(std::move(file));
  downloader->Attach(doc.GetDocument());
  EXPECT_TRUE(line.WaitFor([&] { return line.pages.size() == 20; }));
  is_over = true;
  answers.join();
  // Nobody answers any more after the join, so every byte read here must have arrived before, and
  // must be the right one.
  EXPECT_TRUE(Filters::ReadAll(*doc.GetDocument().OpenAt(0)) == line.file);
}

TEST(Downloader, AStopWakesWhoWaits) {
  for (const bool has_failed : {false, true}) {
    Line line(MakeFile(20));
    const auto downloader = Connect(line, DownloadMode::on_demand);
    auto file = downloader->OpenFile();
    downloader->Start();
    PDF::PDFDoc doc = PDF::PDFDoc::CreateFromFilter(std::move(file));
    downloader->Attach(doc.GetDocument());
    // Answers came at once while the document was opened. From here on requests are just noted, so
    // a read of page 15 has to wait.
    line.kind = Line::held;
    const uint32_t object = downloader->GetPageObjNum(15);
    std::string error;
    // Holds the document by value. Both reads are meant to end in a ReadFailure, whose text is
    // checked below.
    std::thread reader([&error, object, doc] {
      try {
        doc.GetDocument().GetObj(object)->GetDirect();
        ReadContent(doc.GetDocument().GetObj(object));
      } catch (const Common::ReadFailure& failure) {
        error = failure.what();
      }
    });
    const uint64_t start = downloader->GetChunksOf(15)[0];
    // Stops no earlier than the reader's request for the first chunk of the page; otherwise the
    // test might end the download before anybody waits.
    EXPECT_TRUE(line.WaitFor([&] { return std::ranges::count(line.asked, start, &ByteRange::offset); }));
    has_failed ? downloader->Fail("The line is dead") : downloader->Stop();
    reader.join();
    EXPECT_EQ(error, has_failed ? "The line is dead" : "The download was stopped");
    // A read that was broken off must not leave the object marked as free, which would look like
    // one that doesn't exist.
    EXPECT_FALSE(doc.GetDocument().GetObj(object)->IsFree());
  }
}

// A server that never has what it is asked for doesn't keep everybody waiting for ever.
TEST(Downloader, TasksMayWaitForTheWholeFile) {
  Line line(MakeFile(20));
  const auto downloader = Connect(line, DownloadMode::on_demand);
  const auto file = downloader->OpenFile();
  downloader->Start();
  const auto shown = std::make_shared<ShownDocument>(MakeRef<SDF::Document>());
  std::atomic<int> runs = 0;
  std::promise<void> end;
  // The task is expected to run twice: RequireAll breaks off the first run while data are missing,
  // and the task starts again when the file is there. So the counter reaches 2, while set_value,
  // which would throw the second time, is reached once.
  shown->Start("needs all", [&](ShownDocument&) {
    ++runs;
    downloader->RequireAll();
    end.set_value();
  });
  end.get_future().wait();
  shown->Close();
  EXPECT_TRUE(downloader->IsComplete());
  EXPECT_EQ(runs, 2);
}

TEST(Downloader, GivesUpWhenOnlyUselessDataArrive) {
  // Not a PDF at all, and each request gets ten zero bytes, far less than a chunk. Start must
  // throw instead of asking for ever.
  Line line(Bytes(5000, 'x'), Line::held);
  const auto downloader = Connect(line, DownloadMode::on_demand);
  const auto file = downloader->OpenFile();
  std::thread answers([&] {
    while (!downloader->IsStopped()) {
      line.WaitFor([&] { return !line.asked.empty() || downloader->IsStopped(); });
      const std::lock_guard guard(line.lock);
      for (const ByteRange& range : std::exchange(line.asked, {})) downloader->Deliver(range.offset, Bytes(10));
      if (downloader->IsStopped()) break;
    }
  });
  EXPECT_THROW(downloader->Start(), Common::Exception);
  answers.join();
}

class CacheFile : public testing::Test {
protected:
  // The number of chunks that a whole download asks for, and whether the document was right. A reader may ask for one
  // that is on its way already.
  size_t Download(const Bytes& file) {
    Line line(file);
    const auto downloader = Connect(line, DownloadMode::whole, path);
    auto stream = downloader->OpenFile();
    downloader->Start();
    EXPECT_TRUE(Filters::ReadAll(*stream->CreateInputIterator()) == file);
    const std::lock_guard guard(line.lock);
    // A set, so that a chunk asked for twice counts once.
    std::set<uint64_t> chunks;
    for (const ByteRange& range : line.asked) chunks.insert(range.offset);
    return chunks.size();
  }
  // Leaves a cache file that has the first half.
  void DownloadHalf(const Bytes& file) {
    Line line(file);
    const auto downloader = Connect(line, DownloadMode::on_demand, path);
    const auto stream = downloader->OpenFile();
    downloader->Start();
    // Delivered without being asked for. The downloader ends with this function, and what remains
    // is the cache file.
    downloader->Deliver(0, std::span(file).first(file.size() / 2));
  }

  // Declared before path, whose initializer uses it; members are initialized in the order of their
  // declaration.
  SDF::TempFile temp;
  const UString path = temp.MakeUniquePath();
  const Bytes file = MakeFile(20);
  // Rounded up, as the last chunk may be short: 2500 bytes make 3 chunks.
  const size_t num_chunks = (file.size() + kChunk - 1) / kChunk;
};

TEST_F(CacheFile, ALaterDownloadGoesOn) {
  DownloadHalf(file);
  const size_t rest = Download(file);
  EXPECT_GE(rest, num_chunks / 2);
  EXPECT_LE(rest, num_chunks / 2 + 2);  // the first and the last one are compared
  // The download before completed the cache, so nothing at all is asked for now.
  EXPECT_EQ(Download(file), 0u);
  // Another length is enough to reject the cache, and every chunk is fetched anew.
  const Bytes longer = MakeFile(21);
  EXPECT_EQ(Download(longer), (longer.size() + kChunk - 1) / kChunk);
}

TEST_F(CacheFile, AnotherVersionOfTheFileBeginsAnew) {
  DownloadHalf(file);
  Bytes other = file;
  // The length stays the same, so the change must be found in the content. Byte 5 lies in the
  // first chunk, which is compared. The second change lies in the cached half and would survive
  // there if the cache were kept.
  other[5] ^= 1;
  other[file.size() / 3] ^= 1;
  EXPECT_EQ(Download(other), num_chunks);
}

TEST_F(CacheFile, CuttingItIsAnError) {
  Line line(file);
  const auto downloader = Connect(line, DownloadMode::on_demand, path);
  const auto stream = downloader->OpenFile();
  downloader->Start();
  // Cuts the cache file behind the back of the downloader. The read must fail rather than return
  // bytes that are no longer there.
  os::File(path.ConvertToUtf8(), os::OpenMode::kUpdate).Truncate(10);
  EXPECT_THROW(Filters::ReadAll(*stream->CreateInputIterator()), Common::ReadFailure);
}

// Whatever the beginning of a file says of the rest, it opens, or says that it can't.
TEST(Downloader, DamagedHintsAreNoDanger) {
  const Bytes sound = MakeFile(5);
  std::mt19937 random(2);
  for (int i = 0; i < 100; ++i) {
    Bytes damaged = sound;
    // Four random bytes among the first 3000, where a linearized file describes itself. A byte may
    // by chance get its old value.
    for (int k = 0; k < 4; ++k) damaged[random() % std::min<size_t>(sound.size(), 3000)] = random() % 256;
    Line line(damaged);
    line.is_damaged = true;
    const auto downloader = Connect(line, DownloadMode::on_demand);
    auto file = downloader->OpenFile();
    // Outside of the try block: damaged hints alone must not make Start throw. Just opening,
    // attaching and asking for chunks may end in an exception of the library.
    downloader->Start();
    try {
      const PDF::PDFDoc doc = PDF::PDFDoc::CreateFromFilter(std::move(file));
      downloader->Attach(doc.GetDocument());
      // The results aren't compared, as damaged tables may say anything; the calls just have to
      // return or throw.
      for (uint32_t page = 1; page <= 5; ++page) downloader->GetChunksOf(page);
    } catch (const Common::Exception&) {
    }
  }
}

}  // namespace
}  // namespace qox::View

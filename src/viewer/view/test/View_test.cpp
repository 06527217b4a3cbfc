// What programs can't reach through the C interface.
#include "viewer/view/View.h"

#include <gtest/gtest.h>

#include <map>

#include "annots/marks/Ink.h"
#include "annots/marks/TextMarkup.h"
#include "annots/shapes/Shapes.h"
#include "base/core/Exception.h"
#include "io/net/test/LocalServer.h"
#include "io/streams/TempFile.h"
#include "pdf/annot/AnnotKinds.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"

namespace qox::View {
namespace {

using PDF::Annot;
using namespace std::literals;

// What the threads of a viewer tell
template <class Item>
class Mailbox {
public:
  // Called from the view's threads while the test waits in WaitFor.
  void Add(Item item) {
    const std::lock_guard lock(m_lock);
    m_items.push_back(std::move(item));
    m_changed.notify_all();
  }
  // Everything up to this one
  template <class IsLast>
  std::vector<Item> WaitFor(IsLast is_last) {
    // Takes out the items up to and including the first that is_last accepts, and leaves later
    // ones for the next call. After 30 seconds without such an item the test fails, but the call
    // still returns what has come.
    std::unique_lock lock(m_lock);
    const auto find = [&] { return std::ranges::find_if(m_items, is_last); };
    EXPECT_TRUE(m_changed.wait_for(lock, 30s, [&] { return find() != m_items.end(); }));
    // The end must not be stepped over, so one is added only if the item was found.
    const auto end = find() == m_items.end() ? find() : find() + 1;
    std::vector<Item> found(m_items.begin(), end);
    m_items.erase(m_items.begin(), end);
    return found;
  }

private:
  std::mutex m_lock;
  std::condition_variable m_changed;
  std::vector<Item> m_items;
};

// Adds to the end of page 1, so annotations get their indexes in the order of the calls. The
// appearance is refreshed after the colour is set, so that it is drawn in red.
Annot AddAnnot(PDF::PDFDoc& doc, Annot::Type type, const Rect& rect) {
  Annot annot = Annot::Create(doc.GetDocument(), type, rect);
  annot.SetColor(PDF::ColorPt(1, 0, 0));
  PDF::RefreshAppearance(annot);
  PDF::Page page = doc.GetPage(1);
  page.AnnotInsert(page.GetNumAnnots(), annot.GetSDFObj());
  return annot;
}

struct Told {
  AnnotNews news;
  std::string data;
};

// A page of 200 by 200 in a window of 400 by 400, so one unit of the page is two pixels in the
// expected numbers.
class FloatingAnnotsTest : public testing::Test {
protected:
  FloatingAnnotsTest() {
    doc.PagePushBack(doc.PageCreate({0, 0, 200, 200}));
    view.OnSize(400, 400);
  }
  void Float(uint32_t options) {
    view.SetFloatingAnnots(
        [this](const AnnotNews& news) {
          // The bytes are copied within the callback, because the test looks at them later and
          // news holds just a pointer.
          told.Add({news, news.data ? std::string(reinterpret_cast<const char*>(news.data),
                                                  static_cast<size_t>(news.stride * news.height))
                                    : std::string()});
        },
        options);
  }
  // Kinds and indexes, until all is there
  std::string Next(AnnotNews::Kind last = AnnotNews::e_complete) {
    // Writes each item as kind/index and a space, and keeps the items in latest for closer checks.
    std::string kinds;
    for (const Told& item : latest = told.WaitFor([last](const Told& t) { return t.news.kind == last; }))
      kinds += std::to_string(item.news.kind) + "/" + std::to_string(item.news.index) + " ";
    return kinds;
  }

  PDF::PDFDoc doc;
  Mailbox<Told> told;
  std::vector<Told> latest;
  // Declared last and so destroyed first, while the mailbox that its callback fills still exists.
  View view;
};

TEST_F(FloatingAnnotsTest, FollowTheWindowAndTheDocument) {
  const Annot square = AddAnnot(doc, Annot::e_square, {20, 150, 60, 180});
  AddAnnot(doc, Annot::e_circle, {100, 150, 140, 180});
  view.SetDoc(doc.GetHandle());
  Float(0);
  EXPECT_EQ(Next(), "1/0 1/1 131/0 ");
  const AnnotNews first = latest[0].news;
  EXPECT_EQ(first.annot, square.GetSDFObj());
  // The page counts y from below: the square's top at 180 lies 20 units under the page's edge,
  // which is 40 pixels. Its 40 by 30 units become 80 by 60 pixels.
  EXPECT_EQ(first.x, 40);
  EXPECT_EQ(first.y, 40);
  EXPECT_EQ(first.width, 80);
  EXPECT_EQ(first.height, 60);
  // Four bytes a pixel and 80 pixels a row: row 30, column 40 is the middle, at byte 9760.
  EXPECT_EQ(latest[0].data.substr(4 * (30 * 80 + 40), 4), std::string(4, '\0'));  // its middle is empty
  // Column 40 of the top row. The bytes are blue, green, red and alpha; the sv literal keeps the
  // zeros, at which a C string would end.
  EXPECT_EQ(latest[0].data.substr(4 * 40, 4), "\0\0\xFF\xFF"sv);                  // and its border red

  // The pages have no annotations any more.
  while (!view.IsFinishedRendering(true)) std::this_thread::yield();
  const std::span picture(view.GetBuffer(), 400 * 400 * 4);
  // White and opaque everywhere means 255 in all 640000 bytes; an annotation still drawn into the
  // page would break that.
  EXPECT_EQ(std::ranges::count(picture, 255), std::ssize(picture));

  ASSERT_TRUE(view.ZoomAt(0, 0, view.GetViewport().Layout().Zoom() / 2));
  EXPECT_EQ(Next(), "128/0 128/1 1/0 1/1 131/0 ");
  // Items 0 and 1 are of kind 128, so the square's new picture is item 2. At half the zoom its 80
  // pixels become 40.
  EXPECT_EQ(latest[2].news.width, 40);

  {
    // The block ends the exclusive lock before Refresh, as readers can't get in while it is held.
    const std::lock_guard writing(doc.GetDocument().lock);
    doc.GetPage(1).AnnotRemove(0u);
  }
  PDF::ViewChangeCollection changes;
  changes.annots.push_back({square.GetSDFObj(), 1});
  view.Refresh(changes, false);
  EXPECT_EQ(Next(AnnotNews::e_removed), "132/1 129/0 ");
}

TEST_F(FloatingAnnotsTest, MayBeTexts) {
  AddAnnot(doc, Annot::e_square, {20, 150, 60, 180});
  PDF::TextMarkup mark(AddAnnot(doc, Annot::e_highlight, {20, 50, 60, 80}));
  AddAnnot(doc, Annot::e_text, {100, 100, 120, 120});
  view.SetDoc(doc.GetHandle());
  Float(FloatingAnnots::e_outlines);
  EXPECT_EQ(Next(), "3/0 2/1 1/2 131/0 ");
  EXPECT_TRUE(latest[0].data.starts_with("{h:0.025}{v:0.025}")) << latest[0].data;
  // The red of AddAnnot again, here with alpha written first.
  EXPECT_NE(latest[0].data.find("{s:ffff0000}"), std::string::npos) << latest[0].data;
  EXPECT_EQ(latest[0].news.offset_x, 80);
}

// Twenty pages of 5000 spaces make 100000 bytes of content, ten times the chunk_size used below.
// The heights run from 100 to 119, so no two pages have the same size.
std::string SaveDoc(uint32_t flags) {
  PDF::PDFDoc doc;
  for (int i = 0; i < 20; ++i) {
    PDF::Page page = doc.PageCreate({0, 0, 100, 100.0 + i});
    const std::string text(5000, ' ');
    page.GetSDFObj()->Put("Contents", doc.GetDocument().CreateIndirectStream(text.data(), text.size(), nullptr));
    doc.PagePushBack(page);
  }
  const auto saved = SDF::SaveToBuffer(doc.GetDocument(), flags, "%PDF-1.7");
  return {reinterpret_cast<const char*>(saved.data()), saved.size()};
}

// Serves a file, perhaps in parts.
std::string Serve(const std::string& file, bool has_ranges, const std::string& request) {
  const auto answer = [](const std::string& status, const std::string& headers, const std::string& body) {
    return "HTTP/1.1 " + status + "\r\n" + headers + "\r\n" + body;
  };
  const std::string length = "content-length: " + std::to_string(file.size()) + "\r\n";
  // Tested before HEAD, so that both kinds of request fail for this path.
  if (request.find("/missing") != std::string::npos) return answer("404 Gone", "content-length: 0\r\n", "");
  if (request.starts_with("HEAD")) return answer("200 OK", length, "");
  const size_t range = request.find("bytes=");
  // A server without ranges sends the whole file even if a part was asked for.
  if (!has_ranges || range == std::string::npos) return answer("200 OK", length, file);
  // For "bytes=0-9999" the first number begins 6 characters on. The hyphen is searched from there,
  // as other headers contain hyphens too.
  const size_t first = std::stoul(request.substr(range + 6)),
               last = std::stoul(request.substr(request.find('-', range) + 1));
  // Both ends of a range belong to it, so 0 to 9999 are 10000 bytes.
  const std::string part = file.substr(first, last - first + 1);
  return answer("206 Partial Content",
                "content-length: " + std::to_string(part.size()) + "\r\ncontent-range: bytes " + std::to_string(first) +
                    "-" + std::to_string(last) + "/" + std::to_string(file.size()) + "\r\n",
                part);
}

TEST(ViewOpenURL, ShowsDocumentsOfServers) {
  // Combines servers with and without ranges, a linear layout and a cache file. An empty failure
  // means that the document has to open.
  struct {
    const char* path;
    bool has_ranges;
    uint32_t flags;
    bool has_cache;
    const char* failure;
  } const cases[] = {
      {"/parts.pdf", true, SDF::e_linear_layout, false, ""},
      {"/parts.pdf", true, 0, true, ""},
      {"/whole.pdf", false, 0, false, ""},
      {"/whole.pdf", false, 0, true, ""},
      {"/missing.pdf", true, 0, false, "Server returned an HTTP error code (404): Gone\n"},
  };
  for (const auto& test : cases) {
    const std::string file = SaveDoc(test.flags);
    LocalServer server([&](const std::string& request) { return Serve(file, test.has_ranges, request); });
    SDF::TempFile cache;
    Mailbox<std::pair<WebDocument::Event, std::string>> events;
    // Declared after the server, the cache and the mailbox, so it is destroyed before them and can
    // still use them until then.
    View view;
    view.OnSize(100, 100);
    view.SetDocumentReport([&](WebDocument::Event event, SDF::Document*, uint32_t, uint32_t, const std::string& text) {
      events.Add({event, text});
    });
    view.OpenURL(server.Url(test.path).c_str(), nullptr, test.has_cache ? cache.MakeUniquePath() : UString(),
                 {.chunk_size = 10000});
    using enum WebDocument::Event;
    const auto told = events.WaitFor([](const auto& event) { return event.first == opened || event.first == failed; });
    ASSERT_FALSE(told.empty());
    EXPECT_EQ(told.back().second, test.failure);
    // The view takes over what its download has reported only in this call, so GetDoc is checked
    // after it.
    view.TakeNews();
    EXPECT_EQ(view.GetDoc() != nullptr, told.back().first == opened);
    if (!view.GetDoc()) continue;
    EXPECT_EQ(view.GetViewport().Shape().NumPages(), 20u);
    // The last page may need parts that haven't arrived, so the loop keeps taking news until the
    // page is drawn.
    view.SetCurrentPage(20);
    while (!view.IsFinishedRendering(true)) {
      view.TakeNews();
      std::this_thread::sleep_for(1ms);
    }
    const std::shared_lock reading(view.GetDoc()->lock);
    // Waiting is refused while this thread holds the document's lock: a change in the background
    // would need that lock, and the wait could not end.
    EXPECT_THROW(view.WaitForModificationEvents(), Common::Exception);
  }
}

TEST(ViewOpenURL, ADeadLineHoldsNobodyUp) {
  // An empty answer stands for a server that takes the request and says nothing.
  LocalServer server([](const std::string&) { return std::string(); });
  const auto begin = std::chrono::steady_clock::now();
  {
    View view;
    view.OpenURL(server.Url("/a.pdf").c_str(), nullptr, {}, {});
    std::this_thread::sleep_for(50ms);
    view.OpenURL(server.Url("/b.pdf").c_str(), nullptr, {}, {.assume_byte_ranges = true, .file_size = 100000});
    // Time for the request to get under way. The view is then destroyed at the end of the block,
    // so its destructor counts in the measured time.
    std::this_thread::sleep_for(50ms);
  }
  EXPECT_LT(std::chrono::steady_clock::now() - begin, 20s);  // silence itself has a limit of 30
}

// The lock may come before the thread that draws has begun.
TEST(View, AShortLockLosesNoDrawing) {
  PDF::PDFDoc doc;
  doc.PagePushBack(doc.PageCreate({0, 0, 100, 100}));
  View view;
  view.OnSize(100, 100);
  view.SetDoc(doc.GetHandle());
  // The order of the two threads is a matter of chance, so it is tried a hundred times. A lost
  // drawing shows as a loop that never ends.
  for (int i = 0; i < 100; ++i) {
    view.Update(true);
    view.LockDoc(true);
    view.UnlockDoc();
    while (!view.IsFinishedRendering(true)) std::this_thread::yield();
  }
}

TEST(View, APageMayChangeTheDocumentInTheBackground) {
  PDF::PDFDoc doc;
  for (int i = 0; i < 2; ++i) doc.PagePushBack(doc.PageCreate({0, 0, 100, 100}));
  // AA with O holds the action that runs when the page is opened; resetting the form changes the
  // document.
  SDF::Obj* const action = doc.GetPage(2).GetSDFObj()->PutDict("AA")->PutDict("O");
  action->PutName("S", "ResetForm");
  View view;
  view.OnSize(100, 100);
  view.SetDoc(doc.GetHandle());
  // The test's own shared lock keeps the action from writing, so the task is certain to be still
  // pending when it is counted.
  doc.GetDocument().lock.lock_shared();
  view.SetCurrentPage(2);
  EXPECT_EQ(view.GetPendingTaskCount(), 1u);
  doc.GetDocument().lock.unlock_shared();
  view.WaitForModificationEvents();
  EXPECT_EQ(view.GetPendingTaskCount(), 0u);
}

int FindMark(const PDF::PDFDoc& doc) {
  const SDF::Obj* const mark = doc.GetPage(1).GetSDFObj()->FindObj("Mark");
  return mark ? static_cast<int>(mark->GetNumber()) : 0;
}

TEST(ViewUndo, ASaveIsNoStep) {
  const std::string file = SaveDoc(0);
  const PDF::PDFDoc doc = PDF::PDFDoc::CreateFromBuffer(file.data(), file.size());
  View view;
  view.SetDoc(doc.GetHandle());
  view.EnableUndo();
  const auto mark = [&](int number) { view.Edit([&] { doc.GetPage(1).GetSDFObj()->PutNumber("Mark", number); }); };
  const auto save = [&] { SDF::SaveToBuffer(doc.GetDocument(), SDF::e_incremental, ""); };
  // A save before any edit must leave nothing to undo.
  save();
  EXPECT_FALSE(view.CanUndo());
  mark(1);
  view.TakeSnapshot(u"one");
  save();
  mark(2);
  save();
  EXPECT_TRUE(view.CanUndo());
  // The first Undo takes back mark 2, which has no name, and leaves 1. The second takes back the
  // step named "one" and leaves no mark, which FindMark reads as 0.
  EXPECT_FALSE(view.Undo() == UString(u"one"));
  EXPECT_EQ(FindMark(doc), 1);
  EXPECT_TRUE(view.Undo() == UString(u"one"));
  EXPECT_EQ(FindMark(doc), 0);
  EXPECT_FALSE(view.CanUndo());
  EXPECT_TRUE(view.Redo() == UString(u"one"));
  EXPECT_EQ(FindMark(doc), 1);
}

struct ThreePages final : iPageProducer {
  RefPtr<SDF::Document> GetDocument() override { return doc.GetHandle(); }
  uint32_t MakePage() override {
    // The view may read the document while pages are being added, so each one is added under the
    // exclusive lock.
    const std::lock_guard writing(doc.GetDocument().lock);
    doc.PagePushBack(doc.PageCreate({0, 0, 100, 100}));
    return ++count;
  }
  bool IsFinished() override { return count == 3; }
  void Cancel() override {}
  PDF::PDFDoc doc;
  std::atomic<uint32_t> count = 0;
};

TEST(ViewUndo, LeavesThePagesOfAConversion) {
  const auto pages = std::make_shared<ThreePages>();
  View view;
  view.EnableUndo();
  view.ShowWhileMade(pages);
  // Waits for the three pages, but for no more than 5000 rounds of about a millisecond.
  for (int i = 0; i < 5000 && view.GetViewport().Shape().NumPages() < 3; ++i) {
    view.TakeNews();
    std::this_thread::sleep_for(1ms);
  }
  view.Undo();
  // The pages came from the conversion and not from an edit, so Undo must leave all three.
  EXPECT_EQ(pages->doc.GetPageCount(), 3u);
}

}  // namespace
}  // namespace qox::View

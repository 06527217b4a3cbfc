// Which changes of a document make data stale that were derived from it.
#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <mutex>
#include <thread>

#include "io/streams/ExtBufInputFilter.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"

namespace qox::SDF {
namespace {

// A document with one page, one note, an outline and a layer setting, linked in both directions:
// the page names its parent and the note its page. The pointers are bare and belong to the
// document, so they are of no use once it is gone.
struct CacheIdentifiers : testing::Test {
  CacheIdentifiers() {
    (*doc->xref.GetEntry(0))->Put("Root", catalog);
    catalog->PutName("Type", "Catalog");
    catalog->Put("Pages", pages);
    catalog->PutName("PageMode", "UseNone");
    catalog->PutDict("OCProperties")->PutDict("D")->PutName("BaseState", "ON");
    catalog->PutDict("Outlines")->Put("First", outline);
    pages->PutName("Type", "Pages");
    pages->PutNumber("Count", 1);
    pages->PutDict("Resources");
    pages->PutArray("Kids")->PushBack(page);
    page->PutName("Type", "Page");
    page->Put("Parent", pages);
    page->Put("Contents", content);
    page->PutNumber("Rotate", 0);
    page->PutArray("Annots")->PushBack(annot);
    annot->Put("P", page);
  }

  // Must stay the first member: the ones below are created from it, and members are initialized in
  // the order of their declaration.
  RefPtr<Document> doc = MakeRef<Document>();
  Obj* catalog = doc->CreateIndirectDict();
  Obj* pages = doc->CreateIndirectDict();
  Obj* page = doc->CreateIndirectDict();
  Obj* annot = doc->CreateIndirectDict();
  Obj* outline = doc->CreateIndirectDict();
  Obj* content = doc->CreateIndirectStream("q Q", 3, nullptr);
};

// The changes pile up in one document from case to case. That does no harm, because each case
// makes its identifiers just before its own change and so sees only that one.
TEST_F(CacheIdentifiers, EachKindHasItsOwnDependencies) {
  // As long as the old content "q Q", so the length alone can't give the change away.
  const auto data = reinterpret_cast<const unsigned char*>("Q q");
  struct Case {
    const char* name;
    std::function<void()> change;
    // The letters must stand in the order of the identifiers below, as the strings are compared
    // whole: "PL" would match, "LP" would not.
    const char* stale;  // Thumbnail, Display list, Pages, Layers
  } const cases[] = {
      {"nothing", [] {}, ""},
      {"a note more", [&] { page->FindObj("Annots")->PushBack(doc->CreateIndirectDict()); }, ""},
      {"a note changed", [&] { annot->PutNumber("F", 4); }, ""},
      {"content", [&] { content->SetStreamData(data, 3, nullptr); }, "TD"},
      {"rotation", [&] { page->FindObj("Rotate")->SetNumber(90); }, "T"},
      {"crop box", [&] { page->PutRect("CropBox", 0, 0, 1, 1); }, "TD"},
      {"number of pages", [&] { pages->FindObj("Count")->SetNumber(2); }, "P"},
      {"a page more", [&] { pages->FindObj("Kids")->PushBack(doc->CreateIndirectDict()); }, "P"},
      {"inherited resources", [&] { pages->FindObj("Resources")->PutDict("Font"); }, "DP"},
      {"outline", [&] { outline->PutString("Title", "a"); }, ""},
      {"page mode", [&] { catalog->FindObj("PageMode")->SetName("UseOC"); }, "P"},
      {"layers", [&] { catalog->FindObjWithPath("OCProperties/D/BaseState")->SetName("OFF"); }, "PL"},
  };
  for (const Case& c : cases) {
    const std::pair<char, std::unique_ptr<CacheIdentifier>> identifiers[] = {
        {'T', std::make_unique<ThumbCacheIdentifier>(*page)},
        {'D', std::make_unique<DispCacheIdentifier>(*page)},
        {'P', std::make_unique<SkipPagesCacheIdentifier>(*catalog)},
        {'L', std::make_unique<OCGCacheIdentifier>(*catalog)}};
    c.change();
    // Asking must not use up the answer: the second time has to give the same letters as the
    // first.
    for (int time : {1, 2}) {
      std::string stale;
      for (const auto& [letter, identifier] : identifiers) {
        if (identifier->IsStale()) stale += letter;
      }
      EXPECT_EQ(stale, c.stale) << c.name << ", asked " << time;
    }
  }
}

// Here a change of the object doesn't matter, only whether it still exists: the new Count leaves
// the identifier fresh, the removed entry makes it stale. The one of the page is asked once more
// after the fixture has let go of the document, so it has to answer without the page.
TEST_F(CacheIdentifiers, AreStaleWhenTheirObjectIsGone) {
  auto of_page = std::make_unique<CacheIdentifier>(*page);
  Obj* object = doc->CreateIndirectDict();
  DummyObjectIdentifier of_object(*object);
  object->PutNumber("Count", 1);
  EXPECT_FALSE(of_object.IsStale());
  EXPECT_FALSE(of_page->IsStale());
  doc->xref.RemoveEntry(object->GetObjNum());
  EXPECT_TRUE(of_object.IsStale());
  doc = nullptr;
  EXPECT_TRUE(of_page->IsStale());
}

// For ThreadSanitizer: questions while another thread unloads, changes and frees what they are about.
TEST_F(CacheIdentifiers, AreAskedWhileTheDocumentChanges) {
  // Saved and opened again so that there are bytes from which unloaded objects can be read back.
  // The buffer is declared before the document and thus outlives it.
  const auto file = SaveToBuffer(*doc, 0, "%PDF-1.7");
  const auto saved = MakeRef<Document>(std::make_unique<Filters::ExtBufInputFilter>(file.data(), file.size()));
  Document& impl = *saved;
  Obj* saved_page = impl.GetRoot()->FindObj("Pages")->FindObj("Kids")->GetAt(0);
  std::atomic<int> num_stale = 0;
  // Declared after what the threads use, so that it is destroyed first: a jthread asks its thread
  // to stop and waits for it.
  std::vector<std::jthread> readers;
  for (int i = 0; i < 3; ++i) {
    readers.emplace_back([&](const std::stop_token& stop) {
      while (!stop.stop_requested()) {
        ThumbCacheIdentifier identifier(*saved_page);
        while (!identifier.IsStale() && !stop.stop_requested()) std::this_thread::yield();
        // Asked again, since the inner loop may also have ended because of the stop; then this
        // adds 0.
        num_stale += identifier.IsStale();
      }
    });
  }
  const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(50);
  // Goes on until both hold: 50 milliseconds have passed and the readers have met 10 stale
  // answers. A slow machine thus can't end the test before anything was observed.
  while (std::chrono::steady_clock::now() < end || num_stale < 10) {
    std::this_thread::sleep_for(std::chrono::microseconds(20));  // or the readers hardly get a turn
    std::lock_guard lock(impl.lock);
    for (Indirect* object : impl.xref) {
      // Entry 0 holds the Root and is left alone. So are changed objects, as the saved bytes don't
      // have their changes.
      if (object->GetNumber() != 0 && !object->IsDirty()) object->UnloadDirect();
    }
    Obj* font = saved->CreateIndirectDict();
    saved_page->Put("Resources", font);
    // The page must let go of the dictionary before it is freed below, or it would refer to an
    // object that no longer exists.
    saved_page->Erase("Resources");
    impl.FreeObj(*font->GetIndirect());
  }
}

}  // namespace
}  // namespace qox::SDF

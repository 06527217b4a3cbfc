// Linearized files: another program compares their hint tables with what it finds, and the first page must be whole
// before the end of its part of the file.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <set>

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/PageTree.h"
#include "sdf/objects/Visitors.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"

namespace qox::SDF {
namespace {

// What a page needs: not its thumbnail, and no other page.
class PageNeeds final : public ReferenceFollower {
public:
  // The walk runs inside the constructor. The set is built before the body starts, and Enter
  // already resolves to this class. The page itself is not entered by this loop, only what its
  // entries lead to.
  explicit PageNeeds(Indirect& page) {
    for (auto [key, value] : page.Entries())
      if (key->Text() != "Parent" && key->Text() != "Thumb") value->Accept(*this);
  }
  std::set<Indirect*> found;

protected:
  // The result tells the walk whether to go on into the object. Another page is refused before it
  // is inserted, so it never appears in the set. An object that was met before is refused because
  // the insertion fails, which ends loops such as widget, field, widget.
  bool Enter(Indirect& object) override {
    const Obj* type = object.IsDict() ? object.FindObj(N::Type) : nullptr;
    return !(type && type->IsName(N::Page)) && found.insert(&object).second;
  }
};

class LinearTest : public testing::Test {
protected:
  void SetUp() override {
    // The process number keeps test programs that run at the same time out of each other's
    // folders. Tests of one process use the same name in turn, so each must remove the folder at
    // its end.
    m_folder = std::filesystem::temp_directory_path() / ("linear_test" + std::to_string(getpid()));
    std::filesystem::create_directories(m_folder);
  }
  void TearDown() override { std::filesystem::remove_all(m_folder); }
  UString Path(const char* name) const { return UString(StringRef((m_folder / name).string())); }

  Obj* AddStream(Document& doc, const std::string& data) const {
    // Without a filter the bytes stand in the file as they are given, which lets PrimeData search
    // the saved file for them.
    return doc.CreateIndirectStream(data.data(), data.size(), nullptr);
  }
  Obj* AddFont(Document& doc, const char* name) const {
    Obj* font = doc.CreateIndirectDict();
    font->PutName(N::Type, N::Font);
    font->PutName(N::Subtype, N::Type1);
    font->PutName(N::BaseFont, name);
    return font;
  }

  // Five pages that inherit a font and a box, and share two forms; thumbnails, outlines that lead to a font of the
  // first page, a form field, named destinations, and a reference to an object that is gone.
  RefPtr<Document> MakeDocument(bool opens_with_outlines) const {
    const auto doc = MakeRef<Document>();
    Obj* catalog = doc->CreateIndirectDict();
    Obj* pages = doc->CreateIndirectDict();
    (*doc->xref.GetEntry(0))->PutCopy(N::Root, *catalog);
    // Putting an indirect object stores a reference to it, so the page tree stays an object of its
    // own.
    catalog->PutCopy(N::Pages, *pages);
    if (opens_with_outlines) catalog->PutName(N::PageMode, N::UseOutlines);
    pages->PutName(N::Type, N::Pages);
    pages->PutNumber(N::Count, 5);
    // The box and the font stand only here, not on the pages, so that a test can see whether
    // saving hands them down.
    pages->PutRect(N::MediaBox, 0, 0, 100, 100);
    pages->PutDict(N::Resources)->PutDict(N::Font)->PutCopy("F1", *AddFont(*doc, "Helvetica"));
    Obj* kids = pages->PutArray(N::Kids);
    Obj* shared[] = {AddStream(*doc, "q"), AddStream(*doc, "Q")};
    Obj* field = doc->CreateIndirectDict();
    field->PutArray(N::Kids);
    Obj* font = AddFont(*doc, "Courier");
    for (int i = 0; i < 5; ++i) {
      Obj* page = doc->CreateIndirectDict();
      kids->PushBackCopy(*page);
      page->PutName(N::Type, N::Page);
      page->PutCopy(N::Parent, *pages);
      Obj* contents = page->PutArray(N::Contents);
      // The lengths are 1, 101, 201, 301 and 401, so no two pages have equal contents.
      contents->PushBackCopy(*AddStream(*doc, std::string(100 * i + 1, ' ')));
      // Pages 1 and 3 (from 0) share the second form, 2 and 4 the first. The first page uses
      // neither, so both are shared only among later pages.
      if (i) contents->PushBackCopy(*shared[i % 2]);
      // Pages 0, 2 and 4 get thumbnails of 1, 3 and 5 bytes.
      if (i % 2 == 0) page->PutCopy(N::Thumb, *AddStream(*doc, std::string(i + 1, 't')));
      Obj* widget = doc->CreateIndirectDict();
      widget->PutCopy(N::Parent, *field);
      widget->PutCopy("Font", *font);
      // Through its field a widget leads to the widgets of all pages, so the first page needs more
      // than its own entries show.
      field->FindObj(N::Kids)->PushBackCopy(*widget);
      page->PutArray(N::Annots)->PushBackCopy(*widget);
    }
    Obj* outlines = doc->CreateIndirectDict();
    catalog->PutCopy(N::Outlines, *outlines);
    outlines->PutCopy(N::First, *AddStream(*doc, "item"));
    outlines->PutCopy("Font", *font);
    catalog->PutDict(N::Dests)->PutCopy("Start", *AddStream(*doc, "destination"));
    // The object is freed only after the catalog refers to it, which leaves a reference to a free
    // entry.
    Obj* gone = doc->CreateIndirectDict();
    catalog->PutCopy("Gone", *gone);
    doc->FreeObj(static_cast<Indirect&>(*gone));
    return doc;
  }

  std::string Check(const char* name) const {
    // The program runs inside the folder because its message repeats the file name as given, and
    // the tests compare the whole message. Output and errors both go to the log, so a failure
    // shows its text in the comparison.
    std::system(("cd " + m_folder.string() + " && qpdf --check-linearization " + name + " >log 2>&1").c_str());
    std::ifstream file(m_folder / "log");
    return {std::istreambuf_iterator<char>(file), {}};
  }

  std::filesystem::path m_folder;
};

uint64_t PlaceInFile(Document& doc, const Indirect& object) {
  // The location of a packed object is the number of the stream that holds it, not an offset. An
  // object with the location 12 therefore counts as lying where object 12 begins.
  const bool is_packed = object.GetState() == Indirect::e_compressed;
  return is_packed ? doc.GetObj(static_cast<uint32_t>(object.GetLocation()))->GetLocation() : object.GetLocation();
}

}  // namespace

TEST_F(LinearTest, HintsAreTrueAndTheFirstPageIsWhole) {
  // The cast gives both elements of the list one type, without which the loop could not deduce it.
  for (uint32_t flags : {uint32_t{e_linear_layout}, e_linear_layout | e_legacy_syntax}) {
    for (bool opens_with_outlines : {false, true}) {
      const RefPtr<Document> made = MakeDocument(opens_with_outlines);
      SaveToPath(*made, Path("a.pdf"), flags, "%PDF-1.7");
      EXPECT_EQ(Check("a.pdf"), "a.pdf: no linearization errors\n");

      const RefPtr<Document> doc = MakeRef<Document>(Path("a.pdf"));
      Document& impl = *doc;
      const std::vector<Indirect*> pages = ListPages(impl);
      ASSERT_EQ(pages.size(), 5u);
      // In the linearization dictionary, E is the offset at which the part for the first page
      // ends.
      const double end = impl.GetObj(impl.first_object)->FindObj(N::E)->GetNumber();
      const PageNeeds needs(*pages[0]);
      // A walk that found next to nothing would let the loop below pass without proof.
      EXPECT_GE(needs.found.size(), 10u);
      for (const Indirect* object : needs.found) EXPECT_LT(PlaceInFile(impl, *object), end) << object->GetNumber();
      for (const Indirect* page : pages) {
        // The pages were made without these two entries, so here they show what the save has
        // handed down from the root of the tree.
        EXPECT_TRUE(page->FindObjWithPath("Resources/Font/F1")->IsDict());
        EXPECT_EQ(page->FindObj(N::MediaBox)->Size(), 4u);
      }
      EXPECT_FALSE(impl.GetRoot()->FindObj("Gone"));
    }
  }
}

TEST_F(LinearTest, TheFirstPageMayUseTheOutlines) {
  const RefPtr<Document> doc = MakeDocument(false);
  // The page now needs the outlines although the document does not open with them, so they have
  // two claims on their place in the file.
  ListPages(*doc)[0]->PutCopy("Test", *doc->GetRoot()->FindObj(N::Outlines));
  SaveToPath(*doc, Path("a.pdf"), e_linear_layout, "%PDF-1.7");
  EXPECT_EQ(Check("a.pdf"), "a.pdf: no linearization errors\n");
}

// The document goes on under the numbers of the file, with everything that callers still hold.
TEST_F(LinearTest, TheDocumentFollowsTheFile) {
  const RefPtr<Document> doc = MakeDocument(false);
  // Nothing refers to this object, so no number in the file belongs to it and it must end as null.
  Obj* unused = doc->CreateIndirectDict();
  const std::vector<Indirect*> pages = ListPages(*doc);
  // The second round starts from the numbers that the first save gave out, and must again match
  // its own file.
  for (const char* name : {"a.pdf", "b.pdf"}) {
    SaveToPath(*doc, Path(name), e_linear_layout, "%PDF-1.7");
    const RefPtr<Document> copy = MakeRef<Document>(Path(name));
    const std::vector<Indirect*> read = ListPages(*copy);
    for (size_t i = 0; i < pages.size(); ++i) {
      EXPECT_EQ(pages[i]->GetNumber(), read[i]->GetNumber());
      EqualityOptions options;
      EXPECT_TRUE(pages[i]->FindObj(N::Contents)->IsEqualValue(read[i]->FindObj(N::Contents), true, options));
    }
    EXPECT_TRUE(unused->IsNull());
  }
  pages[3]->PutNumber(N::Rotate, 90);
  // The change is added to b.pdf, the file of the last save. It reaches the fourth page there only
  // if the held object goes by the number that the file uses.
  SaveToPath(*doc, Path("b.pdf"), e_incremental, "");
  const RefPtr<Document> copy = MakeRef<Document>(Path("b.pdf"));
  EXPECT_EQ(ListPages(*copy)[3]->FindObj(N::Rotate)->GetNumber(), 90);
}

// A viewer finds the shapes of the pages and the data of the thumbnails without reading the document.
TEST_F(LinearTest, PrimeData) {
  const RefPtr<Document> doc = MakeDocument(false);
  const std::vector<Indirect*> pages = ListPages(*doc);
  // The save must replace these five bytes with the real data.
  doc->GetRoot()->PutCopy("__qoxPrime", *AddStream(*doc, "unset"));
  // Minus 270 degrees is the same turn as 90.
  pages[3]->PutNumber(N::Rotate, -270);
  pages[4]->PutNumber(N::Rotate, 100);  // counts as none
  // Cut to the media box, this leaves 10 to 50 by 80 to 100, so 40 wide and 20 high. The turn
  // makes that 20 by 40, as expected below.
  pages[3]->PutRect(N::CropBox, 10, 80, 50, 500);
  // Pages are counted from 1 here. The thumbnail of the third page gets no mark and must be
  // missing from the result.
  for (int i : {0, 4}) pages[i]->FindObj(N::Thumb)->PutNumber("__qoxPrimePg", i + 1);
  for (uint32_t flags : {uint32_t{e_linear_layout}, e_linear_layout | e_legacy_syntax}) {
    SaveToPath(*doc, Path("a.pdf"), flags, "%PDF-1.7");
    EXPECT_EQ(Check("a.pdf"), "a.pdf: no linearization errors\n");
    std::ifstream input(m_folder / "a.pdf", std::ios::binary);
    const std::string file{std::istreambuf_iterator<char>(input), {}};
    const RefPtr<Document> read = MakeRef<Document>(Path("a.pdf"));
    const Obj& dict = *read->GetObj(read->first_object);
    const auto number = [&dict](const char* key) { return static_cast<size_t>(dict.FindObj(key)->GetNumber()); };
    EXPECT_EQ(number("__qoxPrTotalBytes"), file.size());
    // Neighbours of the same shape form one run: "i" is its first page and "n" its length, so
    // pages 1 to 3 are one entry. The matrix moves the upper left corner to the origin: for page
    // 4, x is 80 - 80 = 0 and y is 10 - 10 = 0 at the point (10, 80).
    std::string expected = R"({"pages":[{"i":1,"n":3,"w":100.0,"h":100.0,"mtx":[1.0,0.0,0.0,-1.0,0.0,100.0]},)"
                           R"({"i":4,"n":1,"w":20.0,"h":40.0,"mtx":[0.0,1.0,1.0,0.0,-80.0,-10.0]},)"
                           R"({"i":5,"n":1,"w":100.0,"h":100.0,"mtx":[1.0,0.0,0.0,-1.0,0.0,100.0]}],"thumbs":{)";
    for (int i : {0, 4}) {
      const std::string data(i + 1, 't');
      expected += (i ? ",\"" : "\"") + std::to_string(i + 1) +
                  "\":{\"start\":" + std::to_string(file.find("stream\n" + data + "\nend") + 7) +
                  ",\"size\":" + std::to_string(data.size()) +
                  ",\"page_objnum\":" + std::to_string(pages[i]->GetNumber()) + "}";
    }
    EXPECT_EQ(file.substr(number("__qoxPrStart"), number("__qoxPrSize")), expected + "}}");
    // The open document must hold the new data too, not only the file.
    const auto held = doc->GetRoot()->FindObj("__qoxPrime")->GetRawStreamLength();
    EXPECT_EQ(held, number("__qoxPrSize"));
  }
}

TEST_F(LinearTest, NeedsAPage) {
  const auto doc = MakeRef<Document>();
  Obj* catalog = doc->CreateIndirectDict();
  (*doc->xref.GetEntry(0))->PutCopy(N::Root, *catalog);
  EXPECT_THROW(SaveToPath(*doc, Path("a.pdf"), e_linear_layout, "%PDF-1.7"), Common::Exception);
  // A save that fails must not leave a file behind.
  EXPECT_FALSE(std::filesystem::exists(m_folder / "a.pdf"));
}

}  // namespace qox::SDF

// Objects that are copied between documents, with what they refer to.
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>

#include "base/core/Exception.h"
#include "io/codecs/Codecs.h"
#include "sdf/doc/Document.h"
#include "sdf/import/Import.h"
#include "sdf/import/ImportObjCloner.h"
#include "sdf/streams/FileStream.h"

namespace qox::SDF {
namespace {

// Checks that objects copied into another document, or within one, bring along what they refer to,
// unless that is excluded or references are not followed. The fixture links a small graph in the
// source with a shared font and loops back to the first page, and each test copies from it and
// compares the copies with the originals. The documents are declared before the objects that are
// made from them, and members are initialized in that order, so the constructor body finds
// everything ready to be linked.
class Import : public testing::Test {
protected:
  // Two pages with the same font, whose program is compressed. The first page has a note that refers back to it.
  Import() {
    // Five thousand equal bytes deflate to far fewer, so the raw length differs clearly from the
    // decoded one.
    const std::string program(5000, 'p');
    Obj* file =
        source->CreateIndirectStream(program.data(), program.size(), std::make_unique<Filters::FlateEncode>(nullptr));
    font->Put("FontFile2", file);
    for (Obj* page : pages) {
      page->PutDict("Resources")->PutDict("Font")->Put("F1", font);
      page->Put("Parent", parent);
    }
    Obj* note = source->CreateIndirectDict();
    note->Put("P", pages[0]);
    Obj* notes = pages[0]->PutArray("Annots");
    // The tests reach the font at 0 and the note at 1, so this order matters.
    notes->PushBack(font);
    notes->PushBack(note);
    parent->PutArray("Kids")->PushBack(pages[0]);
  }
  static Obj* FontOf(const Obj& page) { return page.FindObjWithPath("Resources/Font/F1"); }

  RefPtr<Document> source = MakeRef<Document>();
  RefPtr<Document> target = MakeRef<Document>();
  Obj* font = source->CreateIndirectDict();
  Obj* parent = source->CreateIndirectDict();
  std::vector<Obj*> pages{source->CreateIndirectDict(), source->CreateIndirectDict()};
};

TEST_F(Import, SharedObjectsAreCopiedOnce) {
  const std::vector<Obj*> copies = ImportObjs(*target, pages);
  ASSERT_EQ(copies.size(), 2u);
  // The pages lead to all six objects of the fixture. A second copy of the font would make the
  // target's table longer.
  EXPECT_EQ(target->xref.GetSize(), source->xref.GetSize());
  Obj* copy = FontOf(*copies[0]);
  EXPECT_EQ(copy, FontOf(*copies[1]));
  EXPECT_EQ(copy->GetDoc(), target.get());
  EXPECT_EQ(copies[0]->FindObj("Annots")->GetAt(1)->FindObj("P"), copies[0]);
  EXPECT_EQ(copies[0]->FindObjWithPath("Parent/Kids")->GetAt(0), copies[0]);

  const Obj& original = *font->FindObj("FontFile2");
  const Obj& program = *copy->FindObj("FontFile2");
  EXPECT_EQ(program.GetRawStreamLength(), original.GetRawStreamLength());
  EXPECT_EQ(program.FindObj("Length")->GetNumber(), static_cast<double>(original.GetRawStreamLength()));
  auto data = program.GetDecodedStream();
  ASSERT_GT(data->Size(), 0u);
  EXPECT_EQ(*data->Begin(), 'p');
}

TEST_F(Import, ExcludedObjectsStayBehind) {
  const std::set<const Obj*> excluded{font};
  // The font stays behind everywhere, the parent only where the first page refers to it. The
  // second page still brings the parent along, so it has a clone.
  const ImportExclusions exclusions{{font}, {{pages[0], {parent}}}, {}, {}};
  ImportObjClonerMap cloner(*target, &exclusions);
  const std::vector<Obj*> copies = ImportObjHelper(pages, cloner);
  EXPECT_EQ(copies[0]->FindObj("Parent"), nullptr);
  EXPECT_EQ(copies[1]->FindObj("Parent"), cloner.FindClone(*parent));
  EXPECT_EQ(FontOf(*copies[0]), nullptr);
  // An excluded element is taken out of its array, so the note moves from 1 to 0.
  ASSERT_EQ(copies[0]->FindObj("Annots")->Size(), 1u);
  EXPECT_EQ(copies[0]->FindObj("Annots")->GetAt(0)->FindObj("P"), copies[0]);
  EXPECT_EQ(cloner.FindClone(*font), nullptr);

  // A copy within one document goes on using what it need not copy.
  const Obj* twin = ImportObjs(*source, {pages[1]}, &excluded)[0];
  EXPECT_NE(twin, pages[1]);
  EXPECT_EQ(FontOf(*twin), font);
  // An excluded object that is itself asked for has no copy to return, so this must throw.
  EXPECT_THROW(ImportObjs(*target, {font}, &excluded), Common::Exception);
}

TEST_F(Import, WithoutItsReferences) {
  pages[0]->PutRect("MediaBox", 0, 0, 100, 200);
  const Obj* copy = ImportObj(*target, pages[0], false);
  // Entry 0 and the page alone.
  EXPECT_EQ(target->xref.GetSize(), 2u);
  EXPECT_EQ(copy->FindObj("MediaBox")->GetAt(3)->GetNumber(), 200);
  EXPECT_EQ(copy->FindObj("Annots")->Size(), 2u);
  // Array elements keep their places, so a reference that is not followed becomes null here, while
  // a dictionary loses the entry.
  EXPECT_TRUE(copy->FindObj("Annots")->GetAt(0)->IsNull());
  EXPECT_EQ(copy->FindObj("Parent"), nullptr);
  const Obj* program = ImportObj(*target, font->FindObj("FontFile2"), false);
  EXPECT_EQ(*program->GetDecodedStream()->Begin(), 'p');
}

// Damaged data are left out, but what the destination has no room for must not seem to be there.
TEST_F(Import, DamagedSourcesAndFullDisks) {
  font->Put("FontFile", source->AddObj(new FileStream(std::make_unique<Dict>(), 0, 99, 0)));
  const Obj* copy = ImportObj(*target, font, true);
  EXPECT_EQ(copy->FindObj("FontFile"), nullptr);
  EXPECT_TRUE(copy->FindObj("FontFile2")->IsStream());

  const std::string data(1000000, 'd');
  Obj* large = source->CreateIndirectStream(data.data(), data.size(), nullptr);
  target->disk_caching = true;
  // Writing past the limit raises this signal, which by default ends the process. Ignored, it lets
  // the write fail with an error instead.
  signal(SIGXFSZ, SIG_IGN);
  rlimit limit, small;
  getrlimit(RLIMIT_FSIZE, &limit);
  small = limit;
  // Only the soft limit is lowered, so that it can be raised again below.
  small.rlim_cur = 30000;
  setrlimit(RLIMIT_FSIZE, &small);
  EXPECT_THROW(ImportObj(*target, large, true), Common::Exception);
  setrlimit(RLIMIT_FSIZE, &limit);
  EXPECT_EQ(ImportObj(*target, large, true)->GetRawStreamLength(), data.size());
}

}  // namespace
}  // namespace qox::SDF

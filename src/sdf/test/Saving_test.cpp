// Saving documents, judged by another program, with files that must survive whatever happens.
#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>

#include "base/core/Exception.h"
#include "io/streams/StdFile.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/PageTree.h"
#include "sdf/doc/SecurityHandler.h"
#include "sdf/history/UndoHistory.h"
#include "sdf/import/Import.h"
#include "sdf/save/Draft.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"
#include "sdf/security/DocSecurity.h"
#include "sdf/test/SavedDocument.h"
#include "sdf/write/SaveState.h"

namespace qox::SDF {
namespace {

using SavingTest = SavedDocument;

// While it lives, reads from the open file fail.
class UnreadableFile {
public:
  // Looks through the open descriptors of this process for those that lead to the path, keeps a
  // duplicate of each and puts a write-only descriptor in its place. The number stays the same, so
  // the document doesn't notice the exchange until a read fails. The path has to be written as the
  // system gives it, since the links are compared with it.
  explicit UnreadableFile(const std::filesystem::path& path) {
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd")) {
      // With the error code a descriptor that can't be followed is passed over and doesn't end the
      // search with an exception.
      if (std::filesystem::read_symlink(entry, error) != path) continue;
      const int descriptor = std::stoi(entry.path().filename());
      m_kept.emplace_back(descriptor, dup(descriptor));
    }
    const int unreadable = open("/dev/null", O_WRONLY);
    for (const auto& [descriptor, kept] : m_kept) dup2(unreadable, descriptor);
    // The copies made by dup2 stay open without it.
    close(unreadable);
  }
  // Puts the file back under the old numbers first and then closes the duplicates, so the document
  // can go on reading with the descriptors that it has.
  ~UnreadableFile() {
    for (const auto& [descriptor, kept] : m_kept) {
      dup2(kept, descriptor);
      close(kept);
    }
  }

private:
  // The number that was taken over, and the duplicate that still leads to the file.
  std::vector<std::pair<int, int>> m_kept;
};

}  // namespace

// What is damaged is saved as null. What the disk only failed to give for a while must not be.
TEST_F(SavingTest, AFailingDiskLosesNothing) {
  for (uint32_t flags : {uint32_t{e_legacy_syntax}, uint32_t{e_prune_unreachable}, uint32_t{e_linear_layout}}) {
    const RefPtr<Document> doc = Open(Path("a.pdf"));
    {
      const UnreadableFile failing(m_folder / "a.pdf");
      for (Indirect* object : doc->xref) {
        // Free numbers and objects that are already in memory need no read, so they can't fail.
        if (!object || object->IsFree() || object->Loaded()) continue;
        EXPECT_THROW(object->GetDirect(), Common::ReadFailure);
      }
      // The save has to fail as a whole. A file in which unread objects had become null would look
      // complete.
      EXPECT_THROW(SaveToPath(*doc, Path("b.pdf"), flags, "%PDF-1.7"), Common::Exception);
    }
    // The same document, now that the file can be read again. It would lose objects here if the
    // failed reads had been remembered as null.
    SaveToPath(*doc, Path("b.pdf"), flags, "%PDF-1.7");
    ExpectSound("b.pdf", "first");
    EXPECT_EQ(ListPages(*Open(Path("b.pdf"))).size(), 3);
  }
}

// Both a document without a file and one that has its own
TEST_F(SavingTest, ObjectsWaitOnTheDisk) {
  for (const RefPtr<Document>& doc : {MakeDocument(), Open(Path("a.pdf"))}) {
    Document& impl = *doc;
    // The second round changes objects that have been moved out before and have to come back
    // first.
    for (const char* title : {"one", "two"}) {
      SetTitle(*doc, title);
      const Obj* added = doc->CreateIndirectDict();
      MoveToDisk(impl, 1);
      // Everything with a number has left memory. The trailer, which has number 0, may stay.
      for (const Indirect* object : impl.xref) EXPECT_TRUE(!object->GetNumber() || !object->Loaded());
      // The pointer from before the move is still good, and using it brings the object back.
      EXPECT_TRUE(added->IsDict());
    }
    SaveToPath(impl, Path("b.pdf"), 0, "%PDF-1.7");
    ExpectSound("b.pdf", "two");
  }
}

TEST_F(SavingTest, NumbersKeepTheirDigits) {
  // Has no table, and its page has the generation 7. Saving it once gives a sound file for the
  // updates below to build on.
  std::ofstream(m_folder / "map.pdf", std::ios::binary)
      << "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R /Place [47.6062095 -122.3320708 0.001]>> endobj\n"
         "2 0 obj <</Type /Pages /Kids [3 7 R] /Count 1>> endobj 3 7 obj <</Type /Page /Parent 2 0 R>> endobj\n"
         "trailer <</Root 1 0 R /Size 4>>\n";
  SaveToPath(*Open(Path("map.pdf")), Path("sound.pdf"), 0, "%PDF-1.7");
  for (uint32_t flags : {0u, uint32_t{e_incremental}, uint32_t{e_prune_unreachable}, uint32_t{e_linear_layout}}) {
    const RefPtr<Document> doc = Open(Path("sound.pdf"));
    Obj* place = doc->GetRoot()->FindObj("Place");
    // One number is changed and another cloned into the same array, so the array must be written
    // again. The numbers that nobody touched must come out as they were.
    place->GetAt(2)->SetNumber(0.002);
    place->PushBack(place->GetAt(0)->Clone());
    SaveToPath(*doc, Path("saved.pdf"), flags, "%PDF-1.7");
    EXPECT_EQ(Shell("qpdf --check saved.pdf"), 0) << Contents("log");  // the second number of objects is kept, too
    const RefPtr<Document> saved = Open(Path("saved.pdf"));
    const Obj* numbers = saved->GetRoot()->FindObj("Place");
    const double expected[] = {47.6062095, -122.3320708, 0.002, 47.6062095};
    // Compared exactly. A writer that rounded to five decimals would turn 47.6062095 into 47.60621
    // and fail.
    for (size_t i = 0; i < 4; ++i) EXPECT_EQ(numbers->GetAt(i)->GetNumber(), expected[i]) << flags;
  }
}

// Whether it lies in the file by itself or in an object stream.
TEST_F(SavingTest, ValuesWithTooManyLevelsAreNotLost) {
  // 1500 levels are more than the 1000 at which the parser refuses.
  const std::string deep = std::string(1500, '[') + std::string(1500, ']');
  // The same value as the only item of an object stream: the pair "4 0 " is four bytes long, which
  // is the First given below.
  const std::string packed = "4 0 " + deep;
  const std::string file =
      "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R /Deep 4 0 R>> endobj\n"
      "2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> endobj 3 0 obj <</Type /Page /Parent 2 0 R>> endobj\n";
  for (const std::string& object : {"4 0 obj " + deep + " endobj\n", "5 0 obj <</Type /ObjStm /N 1 /First 4 /Length " +
                                                                         std::to_string(packed.size()) + ">> stream\n" +
                                                                         packed + "\nendstream endobj\n"}) {
    std::ofstream(m_folder / "deep.pdf", std::ios::binary) << file << object << "trailer <</Root 1 0 R /Size 6>>\n";
    const RefPtr<Document> doc = Open(Path("deep.pdf"));
    Document& impl = *doc;
    for (uint32_t flags : {0u, uint32_t{e_legacy_syntax}, uint32_t{e_prune_unreachable}, uint32_t{e_linear_layout}})
      EXPECT_THROW(SaveToPath(impl, Path("deep.pdf"), flags, "%PDF-1.7"), Common::Exception) << flags;
    // The failed saves all aimed at the document's own file, which must still hold the value in
    // full.
    EXPECT_NE(Contents("deep.pdf").find(deep), std::string::npos);
    // Nothing refers to object 4 any longer. A save that leaves out what can't be reached doesn't
    // have to read it and goes through.
    impl.GetRoot()->PutNumber("Deep", 1);
    SaveToPath(impl, Path("deep.pdf"), e_prune_unreachable, "%PDF-1.7");
  }
}

// What a program nests without end is refused by whatever walks into it, and may still be taken out again.
TEST_F(SavingTest, NoValueNestsDeeperThanItCanBeRead) {
  for (size_t levels : {999, 1000, 300000}) {
    const RefPtr<Document> doc = Open(Path("a.pdf"));
    Document& impl = *doc;
    // This array is the first level, which is why the loop below starts at 1: 999 levels are this
    // one and 998 inside it.
    Obj* value = doc->CreateIndirectArray();
    impl.GetRoot()->Put("Deep", value);
    Obj* inner = value;
    for (size_t i = 1; i < levels; ++i) inner = inner->PushBackArray();
    inner->PushBackNumber(7);
    // Three ways to walk through a value: cloning it, importing it into another document, and
    // writing it. They share the limit that the parser has, so what can be written can also be
    // read again.
    const auto copy = [&] { ObjHolder(value->GetDirect()->Clone()); };
    const auto import = [&] { ImportObj(*MakeRef<Document>(), value, true); };
    const auto save = [&] { SaveToPath(impl, Path("deep.pdf"), 0, "%PDF-1.7"); };
    if (levels < 1000) {
      EXPECT_NO_THROW(copy());
      EXPECT_NO_THROW(import());
      save();
      const RefPtr<Document> saved = Open(Path("deep.pdf"));
      EXPECT_TRUE(saved->GetRoot()->FindObj("Deep")->IsArray());
      continue;
    }
    EXPECT_THROW(copy(), Common::Exception) << levels;
    EXPECT_THROW(import(), Common::Exception) << levels;
    EXPECT_THROW(save(), Common::Exception) << levels;
    impl.GetRoot()->Erase("Deep");
    // Takes out the inner levels at once, 299999 of them in the last round, and leaves an empty
    // array that can be saved.
    value->EraseAt(0);
    EXPECT_NO_THROW(save());
  }
}

TEST_F(SavingTest, EveryFormIsSoundAndGoesOn) {
  for (uint32_t flags : {0u, uint32_t{e_prune_unreachable}, e_prune_unreachable | e_legacy_syntax,
                         uint32_t{e_incremental}, e_incremental | e_legacy_syntax, e_strings_as_hex | e_legacy_syntax,
                         e_strings_as_hex | e_incremental, e_strings_as_hex | e_linear_layout | e_legacy_syntax,
                         uint32_t{e_linear_layout}, e_linear_layout | e_legacy_syntax}) {
    const RefPtr<Document> doc = Open(Path("a.pdf"));
    // The second title shows that the document can still be changed and saved after it has been
    // written in this form.
    for (const char* title : {"one", "two"}) {
      SetTitle(*doc, title);
      SaveToPath(*doc, Path("b.pdf"), flags, "%PDF-1.7");
      ExpectSound("b.pdf", title);
      EXPECT_EQ(Title(*doc), title);
    }
    // An update leaves the bytes of the old file in front, while the other forms start afresh.
    EXPECT_EQ(Contents("b.pdf").starts_with(Contents("a.pdf")), (flags & e_incremental) != 0);
    // 74, 77 and 6F are the codes of the letters in "two".
    EXPECT_EQ(Contents("b.pdf").find("<74776F>") != std::string::npos, (flags & e_strings_as_hex) != 0) << flags;
    // The next form shall not find a file from the last one at its target.
    std::filesystem::remove(m_folder / "b.pdf");
  }
}

TEST_F(SavingTest, RemovedContentLeavesTheFile) {
  const RefPtr<Document> doc = Open(Path("a.pdf"));
  SetTitle(*doc, "secret");
  SaveToPath(*doc, Path("b.pdf"), e_legacy_syntax, "%PDF-1.7");
  (*doc->xref.GetEntry(0))->Erase(N::Info);
  // An update would keep the old bytes, and with them the title that was taken out. This mark
  // makes the next save a full one, although an incremental one is asked for.
  doc->Part<SaveState>().has_removed_content = true;
  SaveToPath(*doc, Path("b.pdf"), e_incremental, "%PDF-1.7");
  EXPECT_EQ(Contents("b.pdf").find("secret"), std::string::npos);
  // The full save has settled the matter, so later saves may append again.
  EXPECT_FALSE(IsFullSaveRequired(*doc));
}

// Text that somebody has replaced is gone with the next save. Yet the caller may still have a use for such an object.
TEST_F(SavingTest, NewObjectsWaitUntilSomethingRefersToThem) {
  for (bool has_history : {false, true}) {
    for (uint32_t flags : {0u, uint32_t{e_legacy_syntax}, uint32_t{e_incremental}, uint32_t{e_prune_unreachable}}) {
      SCOPED_TRACE(std::to_string(flags) + (has_history ? " with a history" : ""));
      const RefPtr<Document> doc = Open(Path("a.pdf"));
      Document& impl = *doc;
      if (has_history) impl.Part<UndoHistory>();
      // Nothing refers to this dictionary yet, and the stream is known to it alone, so neither
      // belongs in the file.
      Obj* unused = doc->CreateIndirectDict();
      unused->Put("Text", doc->CreateIndirectStream("secret", 6, nullptr));
      Obj* used = impl.GetRoot()->PutDict("Test");
      used->Put("Used", doc->CreateIndirectDict()).Value()->PutString("Text", "written");
      // The second save starts from a document that has already been saved with these objects
      // waiting. They must stay out again, and waiting must not count as a change.
      for (int i = 0; i < 2; ++i) {
        SetTitle(*doc, "one");
        SaveToPath(impl, Path("b.pdf"), flags, "%PDF-1.7");
        EXPECT_EQ(Contents("b.pdf").find("secret"), std::string::npos);
        EXPECT_FALSE(IsModified(impl));
      }
      // From here on the dictionary can be reached, and through it the stream. Both have to be
      // written now, although two saves have passed them over.
      used->Put("Unused", unused);
      SaveToPath(impl, Path("b.pdf"), flags, "%PDF-1.7");
      ExpectSound("b.pdf", "one");
      EXPECT_NE(Contents("b.pdf").find("secret"), std::string::npos);
      const RefPtr<Document> saved = Open(Path("b.pdf"));
      EXPECT_TRUE(saved->GetRoot()->FindObjWithPath("Test/Unused/Text")->IsStream());
      EXPECT_EQ(saved->GetRoot()->FindObjWithPath("Test/Used/Text")->GetUTF8String(), "written");
      std::filesystem::remove(m_folder / "b.pdf");
    }
  }
}

// Some readers take the other kind for damage.
TEST_F(SavingTest, UpdatesHaveTheTableOfTheirFile) {
  for (uint32_t flags : {0u, uint32_t{e_legacy_syntax}}) {
    const RefPtr<Document> doc = Open(Path("a.pdf"));
    SaveToPath(*doc, Path("b.pdf"), flags | e_prune_unreachable, "%PDF-1.7");
    // Where the update will begin. The search below starts there and doesn't see the table of the
    // first part.
    const size_t size = Contents("b.pdf").size();
    SetTitle(*doc, "new");
    // The flags ask for no particular kind of table, so the update has to take that of the file: a
    // stream in the first round, the older plain table in the second.
    SaveToPath(*doc, Path("b.pdf"), e_incremental, "");
    ExpectSound("b.pdf", "new");
    EXPECT_EQ(Contents("b.pdf").find("/XRef", size) == std::string::npos, flags == e_legacy_syntax);
  }
}

// The catalog's outline lies in an object stream that the table has in another one, which lies in the first.
TEST_F(SavingTest, ObjectsAreReadFromWhereTheyAre) {
  // The first eight digits are the entry of number 0. With W [1 2 1] an entry has four bytes,
  // written as eight hexadecimal digits: type, place, and a last field.
  std::string file = "%PDF-1.7\n", table = "00000000";
  for (const char* object :
       {"1 0 obj <</Type /Catalog /Pages 2 0 R /Outlines 7 0 R>>", "2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>>",
        "3 0 obj <</Type /Page /Parent 2 0 R>>", "4 0 obj null",
        "5 0 obj <</Type /ObjStm /N 1 /First 4 /Length 21>> stream\n7 0 <</Test (found)>>\nendstream"}) {
    // Type 1 and the position in the file: object 1, at 9, gives 01000900.
    char entry[12];
    snprintf(entry, sizeof entry, "01%04zx00", file.size());
    table += entry;
    file += object + std::string(" endobj\n");
  }
  // Keeps the entries 0 to 4 and replaces that of object 5. By the new ones 5 lies in stream 6,
  // while 6 and 7 lie in stream 5. Following them would go in a circle, whereas object 5 really
  // stands in the file by itself. Eight entries and the closing bracket make the Length of 65.
  table = table.substr(0, 40) +
          "02000600"
          "02000500"
          "02000500";
  const std::string place = std::to_string(file.size());
  file += "8 0 obj <</Type /XRef /Size 8 /W [1 2 1] /Root 1 0 R /Filter /ASCIIHexDecode /Length 65>> stream\n" + table +
          ">\nendstream endobj\nstartxref\n" + place + "\n%%EOF\n";
  std::ofstream(m_folder / "odd.pdf", std::ios::binary) << file;
  for (uint32_t flags : {0u, uint32_t{e_prune_unreachable}, uint32_t{e_linear_layout}}) {
    const RefPtr<Document> doc = Open(Path("odd.pdf"));
    SetTitle(*doc, "saved");
    SaveToPath(*doc, Path("b.pdf"), flags, "%PDF-1.7");
    ExpectSound("b.pdf", "saved");
    // The outline is object 7, which can be had from nowhere but stream 5.
    EXPECT_TRUE(Open(Path("b.pdf"))->GetRoot()->FindObjWithPath("Outlines/Test"));
  }
}

TEST_F(SavingTest, AnUnchangedDocumentIsCopied) {
  SaveToPath(*Open(Path("a.pdf")), Path("b.pdf"), 0, "%PDF-1.7");
  EXPECT_EQ(Contents("a.pdf"), Contents("b.pdf"));

  const RefPtr<Document> doc = Open(Path("a.pdf"));
  // An incremental copy of an unchanged document, whose result isn't used. It must not disturb the
  // update that follows.
  SaveToBuffer(*doc, e_incremental, "");
  SetTitle(*doc, "changed");
  const auto saved = SaveToBuffer(*doc, e_incremental, "");
  std::ofstream(m_folder / "b.pdf", std::ios::binary).write(reinterpret_cast<const char*>(saved.data()), saved.size());
  ExpectSound("b.pdf", "changed");
}

TEST_F(SavingTest, TheOwnFileByAnyName) {
  std::filesystem::create_symlink("a.pdf", m_folder / "link.pdf");
  // Both titles go through the same open document, so the second save writes over the file that
  // the first one has just changed.
  for (const char* name : {"a.pdf", "./a.pdf", "link.pdf"}) {
    for (uint32_t flags : {uint32_t{e_incremental}, uint32_t{e_prune_unreachable}}) {
      const RefPtr<Document> doc = Open(Path("a.pdf"));
      for (const char* title : {"one", "two"}) {
        SetTitle(*doc, title);
        SaveToPath(*doc, Path(name), flags, "%PDF-1.7");
        ExpectSound("a.pdf", title);
      }
    }
  }
  // The save must go through the link to its target and not put a file in the link's place.
  EXPECT_TRUE(std::filesystem::is_symlink(m_folder / "link.pdf"));

  // Another name of the same file: it may get a file of its own, but none loses what it had.
  for (uint32_t flags : {uint32_t{e_incremental}, uint32_t{e_prune_unreachable}}) {
    std::filesystem::create_hard_link(m_folder / "a.pdf", m_folder / "hard.pdf");
    const RefPtr<Document> doc = Open(Path("a.pdf"));
    const std::string before = Title(*doc);
    SetTitle(*doc, "hard");
    SaveToPath(*doc, Path("hard.pdf"), flags, "%PDF-1.7");
    ExpectSound("hard.pdf", "hard");
    // An update is appended to the file that both names share, so it shows under both. A full save
    // gives the one name a new file, and the other keeps the old title.
    ExpectSound("a.pdf", flags == e_incremental ? "hard" : before);
    std::filesystem::remove(m_folder / "hard.pdf");
  }
}

// The parts of a file that is kept in two make a sound one, and the document goes on with both.
TEST_F(SavingTest, UpdatesOfTheirOwn) {
  const RefPtr<Document> doc = Open(Path("a.pdf"));
  Document& impl = *doc;
  // Nothing has changed yet, so there is nothing to save.
  EXPECT_FALSE(SaveIncrementalData(impl, Path("updates")));
  for (const char* title : {"one", "two"}) {
    SetTitle(*doc, title);
    EXPECT_TRUE(SaveIncrementalData(impl, Path("updates")));
    // Joined with the original, the file of updates must give a complete document, in the second
    // round as well.
    EXPECT_EQ(Shell("cat a.pdf updates/a.pdf.qox_incr | tee b.pdf"), 0);
    ExpectSound("b.pdf", title);
  }
  SetTitle(*doc, "three");
  // The document's own file can't be the place for its updates, even when spelled differently.
  EXPECT_THROW(SaveIncrementalData(impl, Path("./a.pdf")), Common::Exception);
  // Gives just the bytes of the update. They continue the file joined above, so they are appended
  // to b.pdf and not to a.pdf.
  const auto section = SaveToBuffer(impl, e_incremental_data_only, "");
  std::ofstream(m_folder / "c.pdf", std::ios::binary)
      .write(reinterpret_cast<const char*>(section.data()), static_cast<std::streamsize>(section.size()));
  EXPECT_EQ(Shell("cat b.pdf c.pdf | tee d.pdf"), 0);
  ExpectSound("d.pdf", "three");
  SetTitle(*doc, "four");
  // Back to a single file: the update goes into a.pdf itself and must carry what had been kept
  // beside it.
  SaveToPath(impl, Path("a.pdf"), e_incremental, "");
  ExpectSound("a.pdf", "four");
}

// The document itself goes on with the file that it has.
TEST_F(SavingTest, PipesGetACopy) {
  ASSERT_EQ(Shell("mkfifo pipe"), 0);
  const RefPtr<Document> doc = Open(Path("a.pdf"));
  for (uint32_t flags : {0u, uint32_t{e_incremental}, uint32_t{e_linear_layout}}) {
    for (const char* title : {"first", "piped"}) {
      SetTitle(*doc, title);
      // The reader has to be started first, because opening a pipe for writing waits until
      // somebody reads from it.
      FILE* reader = popen(("cat " + (m_folder / "pipe").string() + " >" + (m_folder / "b.pdf").string()).c_str(), "r");
      SaveToPath(*doc, Path("pipe"), flags, "%PDF-1.7");
      // Waits for the reader to end. Before that b.pdf may not be complete.
      EXPECT_EQ(pclose(reader), 0);
      ExpectSound("b.pdf", title);
    }
  }
  // What went into the pipe doesn't count as saved, since the document can't read it back from
  // there.
  EXPECT_TRUE(IsModified(*doc));
  SaveToPath(*doc, Path("a.pdf"), e_incremental, "");
  ExpectSound("a.pdf", "piped");

  // The reader takes one byte and leaves. With this much still to write the save can't get by on
  // the pipe's buffer and must report the failure.
  SetTitle(*doc, std::string(200000, 'x'));  // more than the pipe holds
  FILE* reader = popen(("head -c 1 " + (m_folder / "pipe").string()).c_str(), "r");
  EXPECT_THROW(SaveToPath(*doc, Path("pipe"), 0, "%PDF-1.7"), Common::Exception);
  pclose(reader);
}

TEST_F(SavingTest, StreamsOfTheCaller) {
  for (uint32_t flags : {uint32_t{e_incremental}, 0u, uint32_t{e_linear_layout}}) {
    const RefPtr<Document> doc = Open(Path("a.pdf"));
    for (const char* title : {"one", "two"}) {
      SetTitle(*doc, title);
      // This file is still open when the result is checked, so the save has to pass on its last
      // bytes itself and can't leave that to the closing.
      Filters::StdFile file(Path("b.pdf"), Filters::StdFile::e_write_mode);
      SaveToFilter(*doc, file, flags);
      ExpectSound("b.pdf", title);
    }
  }
}

TEST_F(SavingTest, LinearizedFilesAreKnown) {
  SaveToPath(*Open(Path("a.pdf")), Path("b.pdf"), e_linear_layout, "%PDF-1.7");
  const RefPtr<Document> doc = Open(Path("b.pdf"));
  ASSERT_TRUE(doc->GetLinearizationDict());
  ASSERT_TRUE(doc->GetHintStream());
  EXPECT_TRUE(doc->GetHintStream()->IsStream());
  SetTitle(*doc, "changed");
  SaveToPath(*doc, Path("b.pdf"), e_incremental, "");
  // Once something is appended, the dictionary and the hints no longer describe the file as it is,
  // so the document must stop offering them.
  EXPECT_FALSE(doc->GetLinearizationDict());
  EXPECT_FALSE(doc->GetHintStream());
}

TEST_F(SavingTest, WhereItCanSave) {
  EXPECT_TRUE(CanSaveToPath(Path("a.pdf")));
  EXPECT_TRUE(CanSaveToPath(Path("new.pdf")));
  EXPECT_FALSE(CanSaveToPath(Path("no/folder.pdf")));
  EXPECT_FALSE(CanSaveToPath(Path("")));
  EXPECT_FALSE(CanSaveToPath(UString()));
  // Asking about new.pdf must not leave such a file behind: a.pdf is still alone in the folder.
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(m_folder), {}), 1);

  const RefPtr<Document> doc = Open(Path("a.pdf"));
  EXPECT_TRUE(CheckIntegrity(*doc));
  // Afterwards no descriptor of the process leads to the file, and yet the title can be read, for
  // which the document has to open it again.
  doc->ReleaseFileHandles();
  for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd")) {
    std::error_code error;
    EXPECT_NE(std::filesystem::read_symlink(entry, error), m_folder / "a.pdf");
  }
  EXPECT_EQ(Title(*doc), "first");
}

TEST_F(SavingTest, AFailureChangesNothing) {
  // By default this signal ends the process when a file outgrows the limit. Ignored, it lets the
  // write fail with an error that the save can report.
  signal(SIGXFSZ, SIG_IGN);
  rlimit limit, small;
  getrlimit(RLIMIT_FSIZE, &limit);
  for (uint32_t flags : {uint32_t{e_incremental}, 0u, uint32_t{e_linear_layout}}) {
    const std::string before = Contents("a.pdf");
    const RefPtr<Document> doc = Open(Path("a.pdf"));
    SetTitle(*doc, "kept");
    // With 100000 bytes this stream doesn't fit under the limit of 30000 set below. It hangs on
    // the Info dictionary, so no form of saving may leave it out.
    const std::string data(100000, 'x');
    Obj* stream = doc->CreateIndirectStream(data.data(), data.size(), nullptr);
    (*doc->xref.GetEntry(0))->FindObj(N::Info)->PutCopy("Extra", *stream);
    small = limit;
    // Lowers the soft limit alone, since an ordinary user couldn't raise the hard one again.
    small.rlim_cur = 30000;
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_THROW(SaveToPath(*doc, Path("a.pdf"), flags, "%PDF-1.7"), Common::Exception);
    EXPECT_THROW(SaveText(Path("a.pdf"), data), Common::Exception);
    // Has to be undone before the last save, which must succeed with the same document.
    setrlimit(RLIMIT_FSIZE, &limit);
    // Holds for the update too: bytes that were appended before the limit was reached must be gone
    // again.
    EXPECT_EQ(Contents("a.pdf"), before);
    SaveToPath(*doc, Path("a.pdf"), flags, "%PDF-1.7");
    ExpectSound("a.pdf", "kept");
  }
  // Nothing but a.pdf and the log, so failed saves leave no half-written files.
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(m_folder), {}), 2);  // with the log
}

TEST_F(SavingTest, WriteProtectedFilesStay) {
  namespace fs = std::filesystem;
  // Anyone may create and rename files here, so a save could get round the protection by putting a
  // new file in the old one's place. It must respect the file's own permissions.
  fs::permissions(m_folder, fs::perms::all);
  fs::permissions(m_folder / "a.pdf", fs::perms(0444));
  const std::string before = Contents("a.pdf");
  const RefPtr<Document> doc = Open(Path("a.pdf"));
  SetTitle(*doc, "new");
  constexpr uid_t kNobody = 65534;
  const uid_t user = geteuid();
  // The administrator becomes another user for the one save; anybody else stays who he is.
  ASSERT_EQ(seteuid(user ? user : kNobody), 0);  // nothing is protected from the administrator
  EXPECT_THROW(SaveToPath(*doc, Path("a.pdf"), 0, "%PDF-1.7"), Common::Exception);
  // Comes before the test ends, so that the folder is removed with the old rights.
  ASSERT_EQ(seteuid(user), 0);
  EXPECT_EQ(Contents("a.pdf"), before);
}

TEST_F(SavingTest, KeepsWhatAnotherProgramAppended) {
  const RefPtr<Document> doc = Open(Path("a.pdf"));
  const RefPtr<Document> other = Open(Path("a.pdf"));
  SetTitle(*other, "theirs");
  SaveToPath(*other, Path("a.pdf"), e_incremental, "");
  SetTitle(*doc, "ours");
  // The update would refer to an end of the file that is no longer the end. Refusing keeps what
  // the other document has added.
  EXPECT_THROW(SaveToPath(*doc, Path("a.pdf"), e_incremental, ""), Common::Exception);
  ExpectSound("a.pdf", "theirs");

  // Another file in the old one's place, though it has the same bytes
  const RefPtr<Document> replaced = Open(Path("a.pdf"));
  // Copying and moving gives the name to a different file, so equal content alone isn't enough for
  // an update to be accepted.
  ASSERT_EQ(Shell("cp a.pdf new.pdf && mv new.pdf a.pdf"), 0);
  SetTitle(*replaced, "ours");
  EXPECT_THROW(SaveToPath(*replaced, Path("a.pdf"), e_incremental, ""), Common::Exception);
  ExpectSound("a.pdf", "theirs");
}

TEST_F(SavingTest, CopiesOfLockedDocumentsChangeNothing) {
  // Here and below, u is the password of the user and o that of the owner.
  ASSERT_EQ(Shell("qpdf --object-streams=generate --encrypt u o 256 -- a.pdf e.pdf"), 0) << Contents("log");
  const RefPtr<Document> doc = Open(Path("e.pdf"));
  // No password has been given, so the content can't be arranged anew. The copy has the bytes of
  // the file, although a linear layout was asked for.
  const auto copy = SaveToBuffer(*doc, e_linear_layout, "%PDF-1.7");
  EXPECT_TRUE(std::string(copy.begin(), copy.end()) == Contents("e.pdf"));
  ASSERT_TRUE(InitStdSecurityHandler(*doc, StringRef("u")));
  // Neither the copy nor the unlocking counts as a change.
  EXPECT_FALSE(IsModified(*doc));
}

TEST_F(SavingTest, EncryptionStaysAndGoes) {
  const std::string kinds[] = {"--allow-weak-crypto --encrypt u o 40 --",
                               "--allow-weak-crypto --encrypt u o 128 --use-aes=n --",
                               "--encrypt u o 128 --use-aes=y --cleartext-metadata --", "--encrypt u o 256 --"};
  for (const std::string& kind : kinds) {
    ASSERT_EQ(Shell("qpdf " + kind + " a.pdf e.pdf"), 0) << Contents("log");
    const RefPtr<Document> locked = Open(Path("e.pdf"));
    // A change, so that copying the bytes of the file is no longer enough. Without the password
    // the save must fail, and it must leave no file at its target.
    locked->CreateIndirectDict();
    EXPECT_THROW(SaveToPath(*locked, Path("lost.pdf"), 0, "%PDF-1.7"), Common::Exception);
    EXPECT_FALSE(std::filesystem::exists(m_folder / "lost.pdf"));

    for (uint32_t flags : {uint32_t{e_incremental}, uint32_t{e_prune_unreachable}, uint32_t{e_linear_layout}}) {
      const RefPtr<Document> doc = Open(Path("e.pdf"));
      ASSERT_TRUE(InitStdSecurityHandler(*doc, StringRef("u")));
      SetTitle(*doc, "secret");
      SaveToPath(*doc, Path("f.pdf"), flags, "%PDF-1.7");
      // The document was opened with the user's password, yet the owner's still fits, so the save
      // has kept the encryption as it was.
      EXPECT_EQ(Shell("qpdf --password=o --decrypt f.pdf g.pdf"), 0) << kind << Contents("log");
      ExpectSound("g.pdf", "secret");
      // The title must not stand in the file as plain text, which it would if the new string had
      // been written without encryption.
      EXPECT_EQ(Contents("f.pdf").find("secret"), std::string::npos);

      // Without a handler the same document is written in plain form, and the check below needs no
      // password.
      SetSecurityHandler(*doc, nullptr);
      SaveToPath(*doc, Path("f.pdf"), flags, "%PDF-1.7");
      ExpectSound("f.pdf", "secret");
    }
  }
}

// Readers need all of it before they can decrypt anything.
TEST_F(SavingTest, WhatTheEncryptionDictionaryRefersToIsInTheOpen) {
  ASSERT_EQ(Shell("qpdf --encrypt u o 128 --use-aes=y -- a.pdf e.pdf"), 0) << Contents("log");
  for (uint32_t flags : {uint32_t{e_prune_unreachable}, uint32_t{e_linear_layout}}) {
    const RefPtr<Document> doc = Open(Path("e.pdf"));
    ASSERT_TRUE(InitStdSecurityHandler(*doc, StringRef("u")));
    Obj* encrypt = (*doc->xref.GetEntry(0))->FindObj(N::Encrypt);
    // The crypt filters move to an object of their own, to which the encryption dictionary then
    // refers. If a save encrypted that object or packed it into an encrypted stream, the other
    // program couldn't find out how to decrypt.
    Obj* filters = doc->CreateIndirectDict();
    for (auto [name, filter] : encrypt->FindObj("CF")->Entries()) filters->PutCopy(*name, *filter);
    encrypt->Put("CF", filters);
    SaveToPath(*doc, Path("f.pdf"), flags, "%PDF-1.7");
    EXPECT_EQ(Shell("qpdf --password=u --decrypt f.pdf g.pdf"), 0) << Contents("log");
    ExpectSound("g.pdf", "first");
  }
}

TEST_F(SavingTest, AnUnchangedDocumentIsCopiedToMemoryByteByByte) {
  const RefPtr<Document> doc = Open(Path("a.pdf"));
  // The header that is passed doesn't matter for an unchanged document. The bytes of its file are
  // taken over as they are.
  const std::span<const unsigned char> saved = SaveToBuffer(*doc, 0, "%PDF-1.7");
  EXPECT_EQ(std::string(saved.begin(), saved.end()), Contents("a.pdf"));
}

TEST_F(SavingTest, WithoutATableTheTrailerStays) {
  const RefPtr<Document> doc = Open(Path("a.pdf"));
  // The older syntax has a trailer dictionary apart from the table, so Root can still be written
  // when the table and startxref are left out.
  SaveToPath(*doc, Path("b.pdf"), e_no_xref_section | e_legacy_syntax, "%PDF-1.5");
  const std::string saved = Contents("b.pdf");
  EXPECT_EQ(saved.find("startxref"), std::string::npos);
  EXPECT_NE(saved.find("/Root"), std::string::npos);
  // The document takes over the header that it was saved with.
  EXPECT_EQ(doc->header, "%PDF-1.5");
}

}  // namespace qox::SDF

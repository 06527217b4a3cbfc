// Reading PDF syntax and files, whole and damaged.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "io/codecs/Codecs.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/MappedFile.h"
#include "io/streams/MemoryFilter.h"
#include "sdf/doc/Document.h"
#include "sdf/doc/PageTree.h"
#include "sdf/objects/Lookup.h"
#include "sdf/read/ObjParser.h"
#include "sdf/save/Save.h"
#include "sdf/save/SaveFlags.h"
#include "sdf/write/SaveState.h"

namespace qox::SDF {
namespace {

// The flush has to come before the buffer is looked at, so that whatever the writer still holds is
// counted. The returned string is a copy by pointer and length, so it may hold zero bytes and
// outlives the filter.
std::string Written(const Obj& object) {
  Filters::MemoryFilter memory(64, false);
  Filters::FilterWriter writer(memory);
  object.Write(writer);
  writer.Flush();
  return {reinterpret_cast<const char*>(memory.GetBuffer()), memory.Count()};
}

// Writes the text through a writer into a memory filter, then turns that filter round for reading
// and hands it to the document. The order matters: the writer works on the filter, so it must be
// flushed before SetAsInputFilter, and nothing may touch the filter once it has been moved away.
RefPtr<Document> Open(const std::string& text) {
  auto file = std::make_unique<Filters::MemoryFilter>(text.size(), false);
  Filters::FilterWriter writer(*file);
  writer.WriteString(StringRef(text));
  writer.Flush();
  file->SetAsInputFilter();
  return MakeRef<Document>(std::move(file), true);
}

// A document of one page, with the title in object 4.
std::string MakeFile(const std::string& before = "", const std::string& title = "(Title)") {
  // Whatever stands in front goes before the header, and its length is taken off the positions
  // below.
  std::string file = before + "%PDF-1.7\n";
  const std::string objects[] = {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R]/Count 1>>",
                                 "<</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]>>", title};
  // The head of a table for the numbers 0 to 4. Number 0 is the free one that such a table begins
  // with, so the four objects start at 1.
  std::string table = "xref\n0 5\n0000000000 65535 f\r\n";
  for (size_t i = 0; i < std::size(objects); ++i) {
    char entry[24];
    // Positions count from the header: object 1 is at 0000000009 whatever stands before, since the
    // header line has nine bytes. An entry is exactly 20 bytes long, ten digits, five digits, a
    // letter and the line end, so 24 leaves room for the closing zero.
    std::snprintf(entry, sizeof entry, "%010zu 00000 n\r\n", file.size() - before.size());
    table += entry;
    file += std::to_string(i + 1) + " 0 obj\n" + objects[i] + "\nendobj\n";
  }
  // Taken when the last object is in and the table is not, so this is where "xref" will stand.
  // With the default arguments object 4 is at 166 and the table at 189.
  const std::string start = std::to_string(file.size() - before.size());
  return file + table + "trailer\n<</Size 5/Root 1 0 R/Title 4 0 R>>\nstartxref\n" + start + "\n%%EOF\n";
}

// Gives the title in PDF syntax, so the expected values in the tests have their parentheses.
std::string Title(Document& doc) { return Written(*doc.GetObj(4)->GetDirect()); }

// Changes the last occurrence, which matters for texts such as "4 0 obj" or "startxref" that may
// occur more than once. If there is none, rfind gives npos and replace throws std::out_of_range,
// so a case that no longer fits MakeFile fails instead of testing an undamaged file.
std::string Replaced(std::string text, const std::string& from, const std::string& to) {
  return text.replace(text.rfind(from), from.size(), to);
}

}  // namespace

TEST(Parser, ReadsValues) {
  // Some of the rules behind the pairs: a repeated key keeps its first place and takes the last
  // value. In "/A#42#2" the 42 is the code of B, while the second # has too few digits, stands for
  // itself and is written as #23. In a hexadecimal string a comment is skipped and a missing last
  // digit counts as 0, so 41 and 4 give "A@". A second value behind a key and a key without a
  // value are dropped.
  const struct {
    const char *text, *written;
  } cases[] = {
      {"<</A 1/B[true null(x)]/A 2>>", "<</A 2/B[true null (x)]>>"},
      {"--5", "-5"},
      {"[12 1.2.3 -.5x]", "[12 1.2 -0.5]"},  // what damage left of a number
      {"/A#42#2", "/AB#232"},
      {"(a(b)\\)\\053\\\r\nc\r\n)", "(a\\(b\\)\\)+c\\n)"},
      {"<4 1%c\n4>", "(A@)"},
      {"[1 2", "[1 2]"},
      {"<</A 1 7 /B 2 /C>>", "<</A 1/B 2>>"},
      {"<</A<4X1>/B[foo 3]>>", "<</A(A)/B[3]>>"},
      {"<</A[1 <</B 2]/C 3>>", "<</A[1 <</B 2>>]/C 3>>"},        // its end is missing
      {"<</A<</B <x /C>] >>/D 4>>", "<</A<</B(\\300)>>/D 4>>"},  // a bracket too many
  };
  for (const auto& c : cases) {
    Filters::ExtBufInputFilter input(reinterpret_cast<const unsigned char*>(c.text), strlen(c.text));
    Parser parser(nullptr, input);
    parser.GetObj();
    // One value and nothing else may be left on the stack, or parts of damaged input would turn up
    // as operands of what follows. The assertion also protects the access to element 0 below.
    ASSERT_EQ(parser.m_operand_stack.Size(), 1u) << c.text;
    EXPECT_EQ(Written(*parser.m_operand_stack.GetObjAt(0)), c.written) << c.text;
  }
}

TEST(Parser, LimitsNesting) {
  // 999 levels are the most that the parser takes, and 1000 are refused. The 100000 show that the
  // refusal comes before the recursion can use up the call stack.
  for (size_t depth : {999, 1000, 100000}) {
    // The brackets stay open, yet a missing end is no error, as the 999 levels show. So the
    // exception for the larger depths comes from the depth alone.
    const std::string text(depth, '[');
    Filters::ExtBufInputFilter input(reinterpret_cast<const unsigned char*>(text.data()), depth);
    Parser parser(nullptr, input);
    if (depth < 1000)
      EXPECT_NO_THROW(parser.GetObj());
    else
      EXPECT_THROW(parser.GetObj(), Common::Exception);
  }
}

TEST(Reading, FindsObjectsInWholeAndDamagedFiles) {
  const std::string file = MakeFile();
  // The flag tells two ways of coping apart: the table is given up and rebuilt, or it is kept and
  // single wrong entries are worked around. For example, "166 00000" turned into "009 00000" sends
  // object 4 to the place of object 1, and the table still stays. A 9 put before the start 189
  // makes 9189, far behind the end, and forces a repair. In the last case the literal is split
  // after \x1e because the 4 would otherwise count as another digit of the escape.
  const struct {
    const char* what;
    std::string file;
    bool repaired;
  } cases[] = {
      {"whole", file, false},
      {"something before the header", MakeFile("junk\n\n"), false},
      {"wrong start", Replaced(file, "startxref\n", "startxref\n9"), true},
      {"no end", file.substr(0, file.find("xref")), true},
      {"moved by a byte", "\n" + file.substr(0, 8) + " " + file.substr(8), false},
      {"a table that starts one too high", Replaced(file, "0 5\n", "1 5\n"), false},
      {"one wrong position", Replaced(file, std::to_string(file.find("4 0 obj")) + " 00000", "009 00000"), false},
      {"a damaged number", Replaced(file, "4 0 obj", "x 0 obj"), false},
      {"a damaged generation", Replaced(file, "4 0 obj", "4 x obj"), false},
      {"no header", file.substr(9), true},
      {"no trailer, and a catalog without its type", Replaced(Replaced(file, "trailer", ""), "/Type/Catalog", ""),
       true},
      {"a table with a damaged number", Replaced(file, " 00000 n\r\ntrailer", "x 00000 n\r\ntrailer"), true},
      {"a generation that is too high", Replaced(file, " 00000 n\r\ntrailer", " 65536 n\r\ntrailer"), true},
      {"the same for a free number", Replaced(file, " 65535 f", " 65536 f"), false},
      {"a stream without an end before it",
       Replaced(file.substr(0, file.find("xref")), "4 0 obj", "5 0 obj<</Length 9>>stream\nq Q\n4 0 obj"), true},
      {"a number cut by damage behind it",
       file.substr(0, file.find("xref")) + "\x1e"
                                           "4 0 obj(Other)endobj",
       true},
  };
  for (const auto& c : cases) {
    const RefPtr<Document> doc = Open(c.file);
    EXPECT_EQ(Title(*doc), "(Title)") << c.what;
    // Looked at after the title has been read, so a repair that starts with reading object 4 would
    // show here as well.
    EXPECT_EQ(doc->has_repaired_xref, c.repaired) << c.what;
    EXPECT_EQ(doc->GetRoot()->FindObjWithPath("Pages/Count")->GetNumber(), 1) << c.what;
  }
}

// Two pages, whatever the damage has left of the way to them.
TEST(Reading, FindsPagesThatTheCatalogHasLost) {
  // Page 3 has a box of its own and page 4 has none, so page 4 must get [0 0 8 8] from object 2,
  // its parent, even where the catalog or the Kids array no longer leads there.
  const std::string pages =
      "3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 9 9]>>endobj\n4 0 obj<</Type/Page/Parent 2 0 R>>endobj\n";
  // None of these has a table, so the objects have to be found by a search. The damage varies: a
  // trailer that names a catalog with an empty array for Pages, a node without Kids, a catalog
  // without Pages, no catalog at all, and a missing Count.
  const std::string cases[] = {
      "1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj 2 0 obj<</Kids[3 0 R 4 0 R]/MediaBox[0 0 8 8]/Count 2>>endobj "
      "8 0 obj<</Type/Catalog/Pages[]>>endobj trailer<</Root 8 0 R>>",
      "1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj 2 0 obj<</Type/Pages/MediaBox[0 0 8 8]>>endobj",
      "1 0 obj<</Type/Catalog>>endobj 2 0 obj<</MediaBox[0 0 8 8]>>endobj",
      "2 0 obj<</MediaBox[0 0 8 8]>>endobj",
      "1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj 2 0 obj<</Kids[3 0 R 4 0 R]/MediaBox[0 0 8 8]>>endobj",
      // An encryption that tells nothing keeps nobody from reading what is plain.
      "1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj 2 0 obj<</Kids[3 0 R 4 0 R]/MediaBox[0 0 8 8]/Count 2>>endobj "
      "trailer<</Root 1 0 R/Encrypt<<>>>>",
      "1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj 2 0 obj<</Kids[3 0 R 4 0 R]/MediaBox[0 0 8 8]/Count 2>>endobj "
      "9 0 obj(x)endobj trailer<</Root 1 0 R/Encrypt 9 0 R>>",
  };
  for (const std::string& text : cases) {
    const RefPtr<Document> doc = Open("%PDF-1.7\n" + pages + text);
    Document& impl = *doc;
    EXPECT_FALSE(impl.IsLocked()) << text;
    const std::vector<Indirect*> found = ListPages(impl);
    ASSERT_EQ(found.size(), 2u) << text;
    EXPECT_EQ(GetPageCount(*impl.GetRoot()->FindObj(N::Pages)), 2u) << text;
    // The order counts too: object 3 has to come before object 4.
    EXPECT_EQ(found[0]->GetNumber(), 3u);
    // The box may have been copied to the page or may still be inherited. Both are right, so the
    // parent is asked when the page itself has none.
    const Obj* box = found[1]->FindObj(N::MediaBox);
    if (!box) box = found[1]->FindObjWithPath("Parent/MediaBox");
    EXPECT_EQ(Written(*box), "[0 0 8 8]") << text;
  }
}

// Others find the objects of such a file by a search, but not once something is appended.
TEST(Reading, FilesWithMovedObjectsAreNotAppendedTo) {
  // Without the line end before it, object 4 starts at 165, while its entry still says 166.
  const std::string file = Replaced(MakeFile(), "\n4 0 obj", "4 0 obj");
  // The two line ends move the table to 190, while startxref still says 189 and so points at white
  // space just before it.
  const RefPtr<Document> doc = Open(Replaced(file, "xref\n0", "\n\nxref\n0"));
  Document& impl = *doc;
  // Such small faults are neither a reason to rebuild the table nor a change to the document.
  EXPECT_FALSE(impl.has_repaired_xref || IsModified(impl));
  // Gives the save something to write.
  impl.GetRoot()->PutNumber("New", 1);
  const auto saved = SaveToBuffer(impl, e_incremental, "%PDF-1.7");
  // "%%EOF" and its line end are six bytes, so the first end mark is also the last. An appended
  // update would have left the old mark further up. The file was therefore written anew, although
  // an incremental save was asked for.
  EXPECT_EQ(StringRef(saved.data(), saved.size()).Find("%%EOF"), saved.size() - 6);
}

// Others stop at a page that isn't there, pass over one that is called a node, and take a node without kids for one.
TEST(Reading, FilesWrittenAnewHaveASoundPageTree) {
  for (const bool is_direct : {false, true}) {
    const RefPtr<Document> doc = Open(MakeFile());
    Obj* pages = doc->GetObj(2);
    // The copy in the catalog takes the place of the reference to object 2. The pointer has to
    // follow it, or the damage below would go to an object that the catalog no longer names.
    if (is_direct) pages = doc->GetRoot()->Put("Pages", pages->GetDirect()->Clone()).Value();
    // Together these make the faults: a null in front of the page, a dictionary called a node that
    // has no Kids, a root without its Type, and a real page that calls itself a node.
    pages->FindObj("Kids")->InsertNull(0);
    pages->FindObj("Kids")->PushBackDict()->PutName("Type", "Pages");
    pages->Erase("Type");
    Obj& page = *doc->GetObj(3);
    page.PutName("Type", "Pages");
    page.PutArray("Contents");
    const auto saved = SaveToBuffer(*doc, 0, "%PDF-1.7");
    const RefPtr<Document> again = Open({saved.data(), saved.data() + saved.size()});
    const Obj& tree = *again->GetRoot()->FindObj("Pages");
    EXPECT_TRUE(HasName(&tree, "Type", "Pages"));
    // Of the three kids the null is left out. The node without kids and the misnamed page remain,
    // both as pages.
    EXPECT_EQ(tree.FindObj("Count")->GetNumber(), 2);
    for (size_t i = 0; i < 2; ++i) EXPECT_TRUE(HasName(tree.FindObj("Kids")->GetAt(i), "Type", "Page"));
  }
}

// An update would build on the faults of the copy.
TEST(Reading, ACopyInMemoryIsNoSounderThanItsFile) {
  const std::string file = Replaced(MakeFile(), "\n4 0 obj", "4 0 obj");
  const RefPtr<Document> doc = Open(Replaced(file, "xref\n0", "\n\nxref\n0"));
  Document& impl = *doc;
  // This save writes the whole document to memory, but the document still reads from the faulty
  // file. If it took the copy's good positions for those of its file, the next save would append.
  SaveToBuffer(impl, 0, "%PDF-1.7");
  impl.GetRoot()->PutNumber("New", 1);
  const auto saved = SaveToBuffer(impl, e_incremental, "%PDF-1.7");
  EXPECT_EQ(StringRef(saved.data(), saved.size()).Find("%%EOF"), saved.size() - 6);
}

// An update puts a faulty table right, also for what nobody has read. The objects stay where they are: a signature
// holds only there.
TEST(Reading, UpdatesNameThePlacesThatTheTableHadWrong) {
  // The table of this file is right. It serves to find the entries that are to be spoiled.
  const std::string file = MakeFile();
  std::string misplaced = file;
  for (const char* const object : {"3 0 obj", "4 0 obj"})
    misplaced = Replaced(misplaced, std::to_string(file.find(object)) + " 00000", "009 00000");
  // Three kinds of fault: the entries of objects 3 and 4 point to 9, where object 1 is; the
  // section says that it starts at 1 instead of 0; or it announces six entries where five follow.
  for (const std::string& faulty : {misplaced, Replaced(file, "0 5\n", "1 5\n"), Replaced(file, "0 5\n", "0 6\n")}) {
    const RefPtr<Document> doc = Open(faulty);
    // Changes the catalog alone. Object 4 isn't asked for before the save, so its wrong entry has
    // to be noticed without that.
    doc->GetRoot()->PutNumber("New", 1);
    const auto saved = SaveToBuffer(*doc, e_incremental, "%PDF-1.7");
    const std::string text(saved.data(), saved.data() + saved.size());
    EXPECT_TRUE(text.starts_with(faulty));
    // The update may correct the entry of object 4 but must not hold a second copy of the object.
    EXPECT_EQ(text.find("4 0 obj", faulty.size()), text.npos);
    const RefPtr<Document> again = Open(text);
    EXPECT_EQ((*again->xref.GetEntry(4))->GetLocation(), faulty.find("4 0 obj"));
    EXPECT_EQ(Title(*again), "(Title)");
    // The new table is right for the file as it now stands, so opening it again finds nothing out
    // of place.
    EXPECT_TRUE(again->misplaced.empty());
  }
}

TEST(Reading, TheNewestVersionHolds) {
  const std::string file = MakeFile();
  const std::string update = "4 0 obj\n(New)\nendobj\n";
  // An update made by hand: one section for one object, number 4, whose position is the length of
  // the old file, filled up with zeros to ten digits. Prev leads to the old table for the other
  // objects.
  const std::string xref = "xref\n4 1\n" + std::string(10 - std::to_string(file.size()).size(), '0') +
                           std::to_string(file.size()) + " 00000 n\r\ntrailer\n<</Size 5/Root 1 0 R/Prev " +
                           std::to_string(file.find("xref")) + ">>\nstartxref\n" +
                           std::to_string(file.size() + update.size()) + "\n%%EOF\n";
  EXPECT_EQ(Title(*Open(file + update + xref)), "(New)");
  // With its keyword damaged the last table can't be reached, so the older startxref holds and
  // with it the old title.
  EXPECT_EQ(Title(*Open(Replaced(file + update + xref, "startxref", "startxerf"))), "(Title)");
  EXPECT_EQ(Title(*Open(file + update)), "(Title)");  // the update was never finished
  // Here no startxref is left. The objects are found by a search, and of two with the same number
  // the later one counts.
  EXPECT_EQ(Title(*Open(Replaced(file, "startxref", "") + update)), "(New)");
}

// The table leaves out what only newer readers shall see, and names a stream that has it.
TEST(Reading, HybridFilesHaveASecondTable) {
  const std::string file = MakeFile();
  const size_t table = file.find("xref"), title = file.find("4 0 obj");
  // The position in two bytes, high byte first, as the second field of W[1 2 0] wants it. 166
  // becomes 0 and 166.
  const std::string position = {static_cast<char>(title >> 8), static_cast<char>(title)};
  // Lays out the objects, the stream and the table in this order. The stream therefore starts at
  // the length of the objects, which goes into XRefStm, and the table behind both, which goes into
  // startxref.
  const auto open = [&](const std::string& objects, const std::string& index, const std::string& entries) {
    const std::string stream = "5 0 obj<</Type/XRef/Size 9/W[1 2 0]/Index[" + index + "]/Length " +
                               std::to_string(entries.size()) + ">>stream\n" + entries + "\nendstream endobj\n";
    // Nine bytes of "xref" and section head are skipped and four entries of 20 bytes taken, for
    // the numbers 0 to 3. Object 4 is left to the stream.
    return Open(objects + stream + "xref\n0 4\n" + file.substr(table + 9, 80) + "trailer<</Size 5/Root 1 0 R/XRefStm " +
                std::to_string(objects.size()) + ">>startxref " + std::to_string(objects.size() + stream.size()) +
                " %%EOF");
  };
  // One entry for object 4: type 1, which is an object in the file itself, and its position. The
  // third field has no width and takes no byte.
  const RefPtr<Document> doc = open(file.substr(0, table), "4 1", '\1' + position);
  EXPECT_FALSE(doc->has_repaired_xref);
  EXPECT_EQ(Title(*doc), "(Title)");

  // An object that lies in another object stream than it should
  const std::string packed =
      file.substr(0, title) + "8 0 obj<</Type/ObjStm/N 1/First 4/Length 12>>stream\n4 0 (Packed)\nendstream endobj\n";
  // Object 4 is said to be in object stream 7, which doesn't exist, while it really lies in stream
  // 8, placed where object 4 was. The length 4 is given because the literal has a zero byte in it.
  EXPECT_EQ(Title(*open(packed, "4 1 8 1", std::string("\2\0\7\1", 4) + position)), "(Packed)");
}

// A file whose catalog and pages are in object streams, without a table.
TEST(Reading, FindsCompressedObjects) {
  // The offsets are pairs of an object number and a place in the items, counted from First. "1 0 2
  // 30 4 76 " has 14 bytes, so First is 14, and object 2 begins 30 bytes after that, behind the 29
  // of the catalog and a space.
  const auto stream = [](int number, const std::string& offsets, const std::string& items, int count) {
    return std::to_string(number) + " 0 obj\n<</Type/ObjStm/N " + std::to_string(count) + "/First " +
           std::to_string(offsets.size()) + "/Length " + std::to_string(offsets.size() + items.size()) +
           ">>stream\r\n" + offsets + items + "\nendstream\nendobj\n";
  };
  // Object 5 in the second stream is a lone parenthesis. Object 3 beside it starts at its own
  // offset, 2, and must still be read.
  const std::string file =
      "%PDF-1.7\n" +
      stream(7, "1 0 2 30 4 76 ",
             "<</Type/Catalog/Pages 2 0 R>> <</Type/Pages/Kids[9 0 R 3 0 R]/Count 1>>     (Packed)", 3) +
      stream(8, "5 0 3 2 ", ") <</Type/Page/Parent 2 0 R>>", 2);
  // Has no entries and serves merely to name the catalog, as a trailer would. Without it the
  // catalog has to be found by its type.
  const std::string trailer = "9 0 obj<</Type/XRef/Root 1 0 R/Size 9>>stream\nendstream endobj";
  // One of the two sizes is enough.
  const std::string cases[] = {file, file + trailer, Replaced(file, "/N 3", "/N 0"), Replaced(file, "/First 14", "")};
  // With "/N 0" the number of pairs has to follow from First, and without First the place of the
  // items has to follow from the three pairs.
  for (const std::string& text : cases) {
    const RefPtr<Document> doc = Open(text);
    EXPECT_EQ(Title(*doc), "(Packed)");
    Obj* kids = doc->GetRoot()->FindObjWithPath("Pages/Kids");
    EXPECT_TRUE(kids->GetAt(1)->IsDict());  // though its neighbour is damaged
  }
}

TEST(Reading, HostileFilesCostLittle) {
  const std::string file = MakeFile();
  std::string empty_sections;
  for (int i = 0; i < 300000; ++i) empty_sections += "9000000 0\n";
  // The sizes are claims that the few bytes of the file can't back up, so memory and time must not
  // follow them. The Prev that points to its own table would go round for ever if nobody noticed,
  // and the title nests far deeper than the parser allows.
  const std::string cases[] = {
      Replaced(file, "0 5\n", "0 2000000000\n"),
      Replaced(file, "/Size 5", "/Size 500000000"),
      Replaced(file, "trailer", empty_sections + "trailer"),
      Replaced(file, "/Root 1", "/Root 2000000000"),
      Replaced(file, "/Size 5", "/Size 5/Prev " + std::to_string(file.find("xref"))),
      Replaced(file, "(Title)", std::string(100000, '[')),
      "%PDF-1.5\n1 0 obj<</Type/XRef/Size 500000000/W[1 9 9]/Index[0 2000000000]/Length 3>>stream\n\1\1\1\nendstream "
      "endobj startxref 9 %%EOF",
  };
  for (const std::string& text : cases) {
    try {
      const RefPtr<Document> doc = Open(text);
      // Far below the 500 million and two billion that the files claim. A refusal with the
      // library's own exception is just as good; another kind of exception fails the test.
      EXPECT_LT(doc->xref.GetSize(), 2000000u);
    } catch (const Common::Exception&) {
    }
  }
}

// Every file of the collection opens or fails with an error of ours, and most have pages.
TEST(Reading, OpensTheCorpus) {
  // The collection isn't part of the tests. Without the variable that names its folder the test is
  // skipped.
  const char* corpus = std::getenv("LUMOSA_CORPUS");
  if (!corpus) GTEST_SKIP();
  size_t files = 0, opened = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(std::string(corpus) + "/pdf")) {
    if (entry.path().extension() != ".pdf") continue;
    ++files;
    try {
      auto file = std::make_unique<Filters::MappedFile>(UString(StringRef(entry.path().string())));
      const auto doc = MakeRef<Document>(std::move(file), true);
      // Entry 0 holds the trailer. A file that opens without a Root there doesn't count as opened.
      opened += (*doc->xref.GetEntry(0))->FindObj(N::Root) != nullptr;
    } catch (const Common::Exception&) {
    }
  }
  // Of 100 files at least 98 must open. The comparison is strict, so a folder without files fails
  // too, as 0 is not greater than 0.
  EXPECT_GT(opened, files * 97 / 100);
}

}  // namespace qox::SDF

/*
 * Tests packages from the outside: archives are built in memory, opened as packages, changed,
 * saved and opened again. Archive writes entries under any name, even odd ones, while SaveAndOpen
 * sends a package through its own writer and reader. The tests cover finding parts, keeping
 * relationships right when parts move or are copied, writing trees back, making parts on demand,
 * deep nesting and wrong checksums.
 */
#include "io/opc/OfficePackage.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "base/core/Exception.h"
#include "io/opc/test/SavedPackage.h"
#include "io/packages/ZIPEncode.h"
#include "io/packages/ZipFile.h"
#include "io/schema/office/w.h"
#include "io/schema/office/x.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/ReadAllBytes.h"

namespace qox::opc {
namespace {

ByteSpan Bytes(const std::string& text) { return ByteSpan({text.begin(), text.end()}); }

// A missing part gives a text of its own, so a failed search shows up as a mismatch instead of a
// crash.
std::string Text(const Part* part) { return part ? part->Data().AsText().ToStdString() : "no part"; }

std::vector<std::string> Names(const Package& package) {
  std::vector<std::string> names;
  for (const Part* part : package.GetParts()) names.push_back(part->Name().ToStdString());
  return names;
}

// An archive in memory
class Archive {
public:
  Archive() : m_bytes(4096, false), m_zip(&m_bytes) {}
  Archive& Add(const std::string& name, const std::string& data) {
    m_zip.BeginEntry(name);
    Filters::FilterWriter writer(m_zip);
    writer.WriteString(StringRef(data));
    writer.Flush();
    return *this;
  }
  std::unique_ptr<Package> Open() {
    // Finishes the archive before it is read, so Open comes after the last Add.
    m_zip.Finish();
    return std::make_unique<Package>(std::make_shared<Filters::zip::ZipFile>(m_bytes.CreateInputIterator()));
  }

private:
  // Must be declared before m_zip, which gets its address in the constructor.
  Filters::MemoryFilter m_bytes;
  Filters::zipencode::ZIPEncode m_zip;
};

// Checks made on the result see what was really written, not what the first package still has in
// memory.
std::unique_ptr<Package> SaveAndOpen(const Package& package) {
  return std::make_unique<Package>(std::make_shared<Filters::zip::ZipFile>(SaveToMemory(package)));
}

constexpr const char* kRelationships =
    "<Relationships xmlns='http://schemas.openxmlformats.org/package/2006/relationships'>%</Relationships>";

std::string Relations(const std::string& rows) {
  std::string xml = kRelationships;
  // The rows take the place of the '%' in kRelationships.
  return xml.replace(xml.find('%'), 1, rows);
}

// The archive mixes what readers have to cope with: a backslash in a name, two names that differ
// in case, a prefixed namespace, escaped targets, a part in pieces, and relationships that aren't
// well-formed.
TEST(OfficePackage, FindsPartsAsOfficeDoes) {
  const auto package =
      Archive()
          .Add("[Content_Types].xml",
               "<t:Types xmlns:t='http://schemas.openxmlformats.org/package/2006/content-types'><t:Default "
               "t:Extension='xml' ContentType='main'/><t:Override PartName='/Word/Styles.xml' "
               "ContentType='styles'/></t:Types>")
          .Add("_rels/.rels",
               Relations("<Relationship Id='r1' Type='http://any/officeDocument' Target='./word/doc.xml'/>"))
          .Add("word\\doc.xml", "document")
          .Add("word/DOC.xml", "second of that name")
          .Add("word/_rels/doc.xml.rels",
               Relations("<Relationship Id='rId10' Type='x/image' Target='media/a%20b.png'/>"
                         "<Relationship Id='rId2' Type='x/styles' Target='STYLES.XML'/>"
                         "<Relationship Id='rId4' Type='x/part' Target='/c%20d'/>"
                         "<Relationship Id='rId3' Type='x/link' Target='http://a/' TargetMode='External'/>"))
          .Add("word/styles.xml", "styles")
          .Add("word/media/a%20b.png", "picture")
          .Add("a", "gives way")
          .Add("a/image10.PNG", "10")
          .Add("a/image2.png", "2")
          .Add("c d/[0].piece", "one ")
          .Add("c d/[1].last.piece", "two")
          .Add("broken.xml", "stays")
          .Add("_rels/broken.xml.rels", "<Relationships")
          .Open();
  // "/a" is absent because other parts lie inside it, the second "doc.xml" gives way to the first,
  // and the pieces appear as one part, "/c d". image2 comes before image10 by value.
  EXPECT_EQ(Names(*package), (std::vector<std::string>{"/a/image2.png", "/a/image10.PNG", "/broken.xml", "/c d",
                                                       "/word/doc.xml", "/word/media/a%20b.png", "/word/styles.xml"}));
  Part* document = package->Related("/officeDocument");
  ASSERT_EQ(Text(document), "document");
  EXPECT_EQ(document->ContentType(), "main");
  EXPECT_EQ(Text(document->Related("rId2")), "styles");
  EXPECT_EQ(document->Related("/styles")->ContentType(), "styles");
  // The escaped name is found as it stands in the archive, while the target "/c%20d" below finds
  // the part "/c d".
  EXPECT_EQ(Text(document->Related("rId10")), "picture");
  EXPECT_EQ(Text(document->Related("rId4")), "one two");
  // An external relationship has no part; its target is had through Link.
  EXPECT_EQ(document->Related("rId3"), nullptr);
  EXPECT_EQ(document->Link("rId3"), "http://a/");
  // The content types name no default for png, so the type follows from the extension, in large or
  // small letters.
  EXPECT_EQ(package->Find("/a/image10.png")->ContentType(), "image/png");
  EXPECT_EQ(package->Find("/a/image2.png")->ContentType(), "image/png");
  EXPECT_THROW(package->Find("/broken.xml")->Content(), Common::Exception);
  // Asked a second time, because the first failure must not leave a tree behind that would then be
  // handed out.
  EXPECT_THROW(package->Find("/broken.xml")->Content(), Common::Exception);
}

TEST(OfficePackage, KeepsWhatPointsToAPartThatMoves) {
  Package package;
  Part& document = package.AddRelatedPart(package.GetRelationships(), "t/officeDocument", "word/document.xml", "main",
                                          PartConflict::fail);
  document.SetData(Bytes("first"));
  std::string id;
  Part& image =
      package.AddRelatedPart(document.GetRelationships(), "t/image", "media/image7.png", "", PartConflict::fail, &id);
  image.SetData(Bytes("picture"));
  // Closes a circle from the document to the image and back, which copying has to survive.
  image.GetRelationships().Add("/word/document.xml", "t/back", false);
  EXPECT_EQ(id, "rId1");

  Part& second = package.AddPart("/word/media/IMAGE1.jpeg", "", PartConflict::fail);
  // The name is taken by "IMAGE1.jpeg", as case doesn't count. The new number follows the greatest
  // one in use, 7, although image7 has another extension.
  Part& third = package.AddPart("/word/media/image1.jpeg", "", PartConflict::number_new);
  EXPECT_EQ(second.Name(), "/word/media/IMAGE1.jpeg");
  EXPECT_EQ(third.Name(), "/word/media/image8.jpeg");
  // In turn: brackets, a dot at the end, a name inside an existing part, a name that is a folder
  // of parts, and an existing name in other letters.
  for (const char* wrong : {"/a[1].xml", "/a.", "/word/document.xml/inside", "/word/media", "/WORD/document.xml"})
    EXPECT_THROW(package.AddPart(wrong, "", PartConflict::fail), Common::Exception) << wrong;

  // number_existing gives the name to the new part and moves the old one to "/word/document1.xml".
  // The relationships of the package and of the image must follow the old part.
  Part& other = package.AddPart("/word/document.xml", "new", PartConflict::number_existing);
  other.SetData(Bytes("second"));
  const auto saved = SaveAndOpen(package);
  EXPECT_EQ(Text(saved->Related("/officeDocument")), "first");
  EXPECT_EQ(saved->Related("/officeDocument")->Name(), "/word/document1.xml");
  EXPECT_EQ(saved->Related("/officeDocument")->ContentType(), "main");
  EXPECT_EQ(saved->Find("/word/media/image7.png")->Related("/back")->Name(), "/word/document1.xml");

  Package copy;
  copy.CopyPart("/a.xml", *saved->Related("/officeDocument"), PartConflict::fail);
  // The document becomes "/a.xml" and brings its image, whose way back leads to
  // "/word/document1.xml". That is a name the copy doesn't have yet, so the document comes a
  // second time; its image is there already, and the copying ends.
  EXPECT_EQ(Names(copy), (std::vector<std::string>{"/a.xml", "/word/document1.xml", "/word/media/image7.png"}));

  const Package twin(*saved);
  const auto is_same = [&](const Package& other) {
    const Relationships &mine = saved->Related("/officeDocument")->GetRelationships(),
                        &its = other.Related("/officeDocument")->GetRelationships();
    return saved->IsSameTarget(mine, mine.All().front(), other, its, its.All().front());
  };
  EXPECT_TRUE(is_same(twin));
  // Changes the twin's image alone. The names still agree, so the difference must come from
  // comparing content.
  twin.Find("/word/media/image7.png")->SetData(Bytes("another"));
  EXPECT_FALSE(is_same(twin));

  saved->RemovePart(*saved->Find("/word/media/image7.png"));
  // Removing the image also took away the document's relationship to it.
  EXPECT_TRUE(saved->Related("/officeDocument")->GetRelationships().IsEmpty());
  saved->RemoveUnreachableParts();
  // Nothing points to "/word/document.xml", the part added second, so it goes.
  EXPECT_EQ(Names(*saved), std::vector<std::string>{"/word/document1.xml"});
}

TEST(OfficePackage, SavesTreesOnlyWhenTheyWereEdited) {
  const std::string xml =
      "<?xml version='1.0'?><!-- stays --><x:p "
      "xmlns:x='http://schemas.openxmlformats.org/wordprocessingml/2006/main'/>";
  Package package;
  Part& part = package.AddPart("/a.xml", "", PartConflict::fail);
  part.SetData(Bytes(xml));
  // Reading builds a tree but doesn't count as editing: the saved text keeps its comment and its
  // single quotes.
  part.Content();
  EXPECT_EQ(Text(SaveAndOpen(package)->Find("/a.xml")), xml);
  XML::Tree& tree = part.Edit();
  tree.Insert(*tree.Root().First(), XML::w::el::r);
  // Releasing an edited part must not lose the edit, which the saved package has to show.
  part.Release();
  const auto saved = SaveAndOpen(package);
  EXPECT_NE(saved->Find("/a.xml")->Content().Root().First()->Child(XML::w::el::r), nullptr);
}

TEST(OfficePackage, MakesPartsWhenTheyAreAskedFor) {
  namespace x = XML::x;
  int made = 0;
  Package package;
  Part& sheet = package.AddPart("/sheet.xml", "", PartConflict::fail);
  // The maker builds the sheet without its rows; SetElements supplies those one at a time.
  sheet.SetMaker([&made] {
    ++made;
    XML::Tree tree;
    const XML::Node& top = tree.Insert(tree.Root(), x::el::worksheet);
    tree.Insert(top, x::el::sheetData);
    tree.Insert(top, x::el::mergeCells);
    return tree;
  });
  sheet.SetElements(x::el::sheetData, x::el::row, [](const Part::Take& take) {
    XML::Tree tree;
    for (uint32_t number = 1; number <= 3; ++number) {
      // One tree serves for all rows, so a row is valid only until take returns. Each comes with
      // its parents, worksheet and sheetData.
      tree.Clear();
      const XML::Node& row =
          tree.Insert(tree.Insert(tree.Insert(tree.Root(), x::el::worksheet), x::el::sheetData), x::el::row);
      tree.Set(row, x::Row::r, number);
      tree.Insert(row, x::el::c);
      take(row);
    }
  });
  const auto read = [](const Part& part) {
    std::string rows;
    // Rows go to the callback one by one, and the returned tree holds the rest: mergeCells is
    // there, and sheetData is empty.
    const XML::Tree rest = part.Read(x::el::row, [&](const XML::Node& row) {
      rows += std::to_string(row.Get(x::Row::r).value_or(0)) + (row.First() ? "c" : "");
    });
    EXPECT_NE(rest.Root().First()->Child(x::el::mergeCells), nullptr);
    EXPECT_EQ(rest.Root().First()->Child(x::el::sheetData)->First(), nullptr);
    return rows;
  };
  // Setting the maker and the elements must not run the maker yet.
  EXPECT_EQ(made, 0);
  EXPECT_EQ(read(sheet), "1c2c3c");
  // The copy has to work on its own, as the sheet is removed from the first package before the
  // copy is read.
  const Package copy(package);
  package.RemovePart(sheet);
  Part& copied = *copy.Find("/sheet.xml");
  // Within a round the second call uses the tree of the first, so the maker runs once. After
  // Release the next round has to make it again.
  for (int i = 0; i < 2; ++i) {
    made = 0;
    for (int j = 0; j < 2; ++j) EXPECT_EQ(copied.Content().Root().First()->First()->First()->Get(x::Row::r), 1U);
    EXPECT_EQ(made, 1);
    copied.Release();
  }
  const auto saved = SaveAndOpen(copy);
  EXPECT_EQ(read(*saved->Find("/sheet.xml")), "1c2c3c");
  XML::Tree& edited = copied.Edit();
  // Once edited, the tree counts and not the maker: the removed row must stay away both when
  // reading and after saving.
  edited.Remove(*edited.Root().First()->First()->First());
  EXPECT_EQ(read(copied), "2c3c");
  EXPECT_EQ(read(*SaveAndOpen(copy)->Find("/sheet.xml")), "2c3c");
}

TEST(OfficePackage, NeverLosesWhatLiesTooDeep) {
  std::string deep = "text";
  for (int i = 0; i < 2000; ++i) deep = "<a>" + deep + "</a>";
  Package package;
  Part& part = package.AddPart("/a.xml", "", PartConflict::fail);
  part.SetData(Bytes(deep));
  // Edit refuses 2000 nested elements by throwing, and the part must then still save its text
  // unchanged.
  EXPECT_THROW(part.Edit(), Common::Exception);
  EXPECT_EQ(Text(SaveAndOpen(package)->Find("/a.xml")), deep);
}

TEST(OfficePackage, TellsWhenAPartIsDamaged) {
  Package package;
  package.AddPart("/a.xml", "", PartConflict::fail).SetData(Bytes("<a/>"));
  std::vector<unsigned char> bytes = Filters::ReadAll(*SaveToMemory(package));
  // The undamaged round has to come first, since the flipped bit stays in bytes.
  for (const bool is_damaged : {false, true}) {
    constexpr char kDirectoryEntry[] = "PK\1\2";
    constexpr size_t kChecksum = 16;
    // In a ZIP directory entry the CRC-32 stands 16 bytes after the start of the signature. The
    // last entry is changed, so the test relies on that being "/a.xml".
    if (is_damaged) std::ranges::find_end(bytes, std::string_view(kDirectoryEntry)).begin()[kChecksum] ^= 1;
    const Package opened(std::make_shared<Filters::zip::ZipFile>(
        Filters::ExtSharedBufInputFilter::CreateFromCopy(bytes.data(), bytes.size())));
    // The content is read before the question is asked, and a wrong checksum doesn't make reading
    // throw; IsDamaged reports it.
    opened.Find("/a.xml")->Content();
    EXPECT_EQ(opened.Find("/a.xml")->IsDamaged(), is_damaged);
  }
}

}  // namespace
}  // namespace qox::opc

/*
 * Tests the ZIP writer and reader, the joining of parts from pieces, and the XML parser. Archives
 * are written to a folder of the test's own in an inner block, so that the file is flushed and
 * closed before ZipFile opens it. Python's zipfile module serves as the second opinion on the
 * format, so python3 and a Unix shell have to be there. The parser tests work on texts in memory,
 * which must outlive the chain of source, reader and parser.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "base/core/Exception.h"
#include "base/text/UString.h"
#include "io/packages/PartsMergerFilter.h"
#include "io/packages/XMLParser.h"
#include "io/packages/ZIPEncode.h"
#include "io/packages/ZipFile.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/MemoryFilter.h"
#include "io/streams/StdFile.h"

namespace qox::Filters {
namespace {

// The string takes a copy, as the buffer goes away with `memory`.
std::string ReadAll(Filter& filter) {
  MemoryFilter memory(64, false);
  const size_t size = CopyToFilter(filter, memory);
  return {reinterpret_cast<const char*>(memory.GetBuffer()), size};
}

// "(missing)" keeps an absent entry apart from an empty one, which gives "".
std::string ReadEntry(zip::ZipFile& archive, const char* name) {
  const std::unique_ptr<Filter> stream = archive.OpenEntry(name);
  return stream ? ReadAll(*stream) : "(missing)";
}

// The writer ends with this call, so its data must reach the archive before the next entry begins.
void Write(zipencode::ZIPEncode& archive, const std::string& name, const std::string& data) {
  archive.BeginEntry(name);
  FilterWriter writer(archive);
  writer.WriteString(StringRef(data));
  writer.Flush();
}

// The process number in the folder's name keeps test programs that run at the same time apart.
// Within one program the tests share the name, but each starts with a fresh folder because
// TearDown removes it.
class ZipTest : public testing::Test {
protected:
  void SetUp() override {
    m_folder = std::filesystem::temp_directory_path() / ("zip_test" + std::to_string(getpid()));
    std::filesystem::create_directories(m_folder);
  }
  void TearDown() override { std::filesystem::remove_all(m_folder); }
  std::string Path(const char* name) const { return m_folder / name; }
  // The inner parentheses make the redirection cover a whole chain of commands. True means that
  // the last status was 0.
  bool Shell(const std::string& command) const {
    return std::system(("cd " + m_folder.string() + " && (" + command + ") >/dev/null 2>&1").c_str()) == 0;
  }

  std::filesystem::path m_folder;
};

}  // namespace

TEST_F(ZipTest, WritesWhatOthersRead) {
  const std::string text(100000, 'x');
  {
    StdFile file(UString(Path("a.zip"), UString::e_src_utf8), StdFile::e_write_mode);
    zipencode::ZIPEncode archive(&file);
    Write(archive, "word/document.xml", text);
    Write(archive, "wrong", std::string(5000, 'y'));
    // Takes "wrong" out again; the entries after it must still be found, by Python as well as by
    // ZipFile.
    archive.RemoveLastEntry();
    archive.m_method = 0;
    Write(archive, "stored", "as it is");
    Write(archive, "empty", "");
    // A length other than 0 says where the archive ends, and whatever the file holds beyond that
    // is cut off.
    if (const uint64_t length = archive.Finish()) file.Truncate(length);
    file.Flush();
  }
  // The listing has a heading and a line for each of the three entries, which makes 4.
  EXPECT_TRUE(Shell("python3 -m zipfile -t a.zip && python3 -m zipfile -l a.zip | wc -l | grep -qx 4"));
  zip::ZipFile archive(Path("a.zip"));
  EXPECT_EQ(ReadEntry(archive, "/WORD\\Document.xml"), text);
  EXPECT_EQ(ReadEntry(archive, "stored"), "as it is");
  EXPECT_EQ(ReadEntry(archive, "empty"), "");
  EXPECT_EQ(ReadEntry(archive, "wrong"), "(missing)");
}

TEST_F(ZipTest, ReadsMoreEntriesThanTheEndRecordCounts) {
  ASSERT_TRUE(
      Shell("python3 -c \"\n"
            "import zipfile\n"
            "with zipfile.ZipFile('many.zip', 'w') as z:\n"
            "  for i in range(70000): z.writestr(str(i), str(i))\""));
  zip::ZipFile archive(Path("many.zip"));
  // The end record has 16 bits for the count, at most 65535, so 70000 can come only from the Zip64
  // record.
  EXPECT_EQ(archive.GetEntries().size(), 70000u);
  EXPECT_EQ(ReadEntry(archive, "69999"), "69999");
}

TEST_F(ZipTest, RefusesWhatIsNone) {
  // An end record starts at most 22 + 65535 = 65557 bytes before the end of a file; 70000 bytes
  // exceed that.
  std::ofstream(Path("none")) << std::string(70000, 'a');
  // One byte, then an end record that promises one entry in a directory at offset 0, where only
  // the "a" lies. The length 23 is given because the text contains zeros.
  std::ofstream(Path("cut")) << std::string("aPK\5\6\0\0\0\0\1\0\1\0\0\0\0\0\0\0\0\0\0\0", 23);
  EXPECT_THROW(zip::ZipFile(Path("none")), Common::Exception);
  EXPECT_THROW(zip::ZipFile(Path("cut")), Common::Exception);
}

TEST_F(ZipTest, EncryptsEntries) {
  {
    StdFile file(UString(Path("secret.zip"), UString::e_src_utf8), StdFile::e_write_mode);
    zipencode::ZIPEncode archive(&file);
    archive.m_method = 0;
    archive.m_password = "0123456789abcdef";
    Write(archive, "n", "sixteen bytes...and some more");
    archive.Finish();
    file.Flush();
  }
  zip::ZipFile archive(Path("secret.zip"));
  const std::string data = ReadEntry(archive, "n");
  // 16 bytes of initialization vector, then 29 bytes of text padded to 32. Each of the 3 bytes of
  // padding holds the number 3.
  ASSERT_EQ(data.size(), 48u);
  // The last byte of the key is 'f' | 'n'.
  AesKeySchedule key;
  AesExpandDecryptKey128(reinterpret_cast<const uint8_t*>("0123456789abcden"), &key);
  uint8_t iv[16], plain[32];
  std::copy_n(data.data(), 16, iv);
  AesCbcDecrypt(&key, reinterpret_cast<const uint8_t*>(data.data()) + 16, plain, 32, iv);
  EXPECT_EQ(std::string(plain, plain + 32), "sixteen bytes...and some more\3\3\3");
}

TEST_F(ZipTest, JoinsPieces) {
  {
    StdFile file(UString(Path("pieces.zip"), UString::e_src_utf8), StdFile::e_write_mode);
    zipencode::ZIPEncode archive(&file);
    Write(archive, "part/[0].piece", "one ");
    // An empty piece in the middle must not end the part.
    Write(archive, "part/[1].piece", "");
    Write(archive, "part/[2].last.piece", "two");
    // No piece of "torn" is marked as the last, so reading it has to fail rather than return
    // "one".
    Write(archive, "torn/[0].piece", "one");
    archive.Finish();
    file.Flush();
  }
  zip::ZipFile archive(Path("pieces.zip"));
  opc::PartsMergerFilter part(archive, "part"), torn(archive, "torn");
  EXPECT_EQ(ReadAll(part), "one two");
  EXPECT_THROW(ReadAll(torn), Common::Exception);
}

TEST(XMLParser, WalksLevelByLevel) {
  const std::string text = "<a xmlns='urn:x'><b/>t<c x='1'>u</c></a>";
  ExtBufInputFilter source(reinterpret_cast<const unsigned char*>(text.data()), text.size());
  FilterReader reader(source);
  XML::XMLParser parser(reader, true);
  ASSERT_TRUE(parser.Advance());
  EXPECT_EQ(parser.m_element_name, "urn:x@a");
  // Advance stays on the level that m_target_depth names and returns false at its end. One level
  // down it gives b, "t" and c; the "u" inside c is passed over because the depth isn't raised
  // again.
  ++parser.m_target_depth;
  ASSERT_TRUE(parser.Advance());
  EXPECT_EQ(parser.m_element_name, "urn:x@b");
  EXPECT_TRUE(parser.IsEmptyElement());
  ASSERT_TRUE(parser.Advance());
  EXPECT_EQ(parser.m_text, "t");
  ASSERT_TRUE(parser.Advance());
  EXPECT_EQ(parser.m_element_name, "urn:x@c");
  EXPECT_STREQ(parser.FindAttribute("x"), "1");
  EXPECT_FALSE(parser.Advance());
  --parser.m_target_depth;
  EXPECT_FALSE(parser.Advance());
}

// expat hands out long texts of other encodings in pieces that belong to one token.
TEST(XMLParser, KeepsLongTextsWhole) {
  const std::string text = "<?xml version='1.0' encoding='ISO-8859-1'?><a>" + std::string(30000, '\xE9') + "</a>";
  ExtBufInputFilter source(reinterpret_cast<const unsigned char*>(text.data()), text.size());
  FilterReader reader(source);
  XML::XMLParser parser(reader, true);
  ASSERT_TRUE(parser.Advance());
  ++parser.m_target_depth;
  size_t size = 0;
  while (parser.Advance()) size += parser.m_text.size();
  // Each of the 30000 characters takes two bytes in UTF-8.
  EXPECT_EQ(size, 60000u);
}

TEST(XMLParser, FailuresOfCallbacksComeThrough) {
  struct Thrower : XML::XMLParser {
    using XMLParser::XMLParser;
    void OnEndElement(const char*) override { throw std::runtime_error("mine"); }
  };
  // The first text fails in the callback at </b>. The others fail as XML: one element is never
  // closed, and the empty text has no root.
  for (const char* text : {"<a><b></b></a>", "<a>", ""}) {
    ExtBufInputFilter source(reinterpret_cast<const unsigned char*>(text), strlen(text));
    FilterReader reader(source);
    Thrower parser(reader, false);
    EXPECT_THROW(parser.ParseAll(), std::exception) << text;
  }
}

}  // namespace qox::Filters

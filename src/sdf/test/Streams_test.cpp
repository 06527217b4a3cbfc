// Streams: where their data lies, how long it is, how it is decoded, written and encrypted.
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "base/format/JsonSerializer.h"
#include "io/codecs/test/Run.h"
#include "io/images/ImageCodecs.h"
#include "io/streams/CountFilter.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/test/TempFolder.h"
#include "sdf/doc/Document.h"
#include "sdf/read/Serialize.h"
#include "sdf/security/DocSecurity.h"
#include "sdf/security/StdSecurityHandler.h"
#include "sdf/streams/FileStream.h"
#include "sdf/streams/SaveJournal.h"
#include "sdf/test/TestDocument.h"

namespace qox::SDF {
namespace {

using Filters::ReadAll;
using Filters::Sample;

// Exercises streams through a Document: they are created in memory or laid over a buffer, then
// read back through GetDecodedStream and compared with the bytes that went in. The longest test
// also saves a document ten times in each caching mode, has qpdf check the output and then goes on
// reading from that output. Expected failures are turned into text by ErrorOf, so they are
// compared like results. Further tests cover replacing data, a scratch file that is flushed
// midway, object streams shown as JSON and the raw bytes of strings.
const unsigned char* Bytes(const std::string& text) { return reinterpret_cast<const unsigned char*>(text.data()); }

// An action that throws nothing gives the empty text, so comparing with a message also fails when
// the error doesn't come. Exceptions of other types pass through to the test framework.
template <class Action>
std::string ErrorOf(Action&& action) {
  try {
    action();
  } catch (const Common::Exception& e) {
    return e.GetMessage();
  }
  return "";
}

// One document is saved again and again, each time with another encryption, and read from the last output. Before each
// save another one fails half-way.
TEST(Streams, SurviveEverySaveAndAnotherProgramReadsThem) {
  const Filters::TempFolder folder;
  const std::string path = folder.Path("").ConvertToUtf8();
  for (bool disk_caching : {false, true}) {
    Document doc;
    Document& impl = doc;
    impl.disk_caching = disk_caching;
    // Entry 0 of the cross-reference table holds the trailer, which is why WriteDocument starts
    // its objects at 1.
    Obj* trailer = impl.GetObj(0);
    Obj* root = trailer->PutCopy("Root", *doc.CreateIndirectDict());
    root->PutName("Type", "Catalog");
    Obj* pages = root->PutCopy("Pages", *doc.CreateIndirectDict());
    pages->PutName("Type", "Pages");
    pages->PutNumber("Count", 1);
    Obj* page = pages->PutArray("Kids")->PushBackCopy(*doc.CreateIndirectDict());
    page->PutName("Type", "Page");
    page->PutCopy("Parent", *pages);
    page->PutRect("MediaBox", 0, 0, 100, 100);
    page->PutString("Secret", "a string that is encrypted");
    std::map<Obj*, std::string> streams;
    for (size_t length : {0, 15, 16, 991, 992, 993, 1008, 1024, 5000, 200000}) {
      // The length in front makes each content unique: 15 gives "15:" and 15 more bytes, 18 in
      // all, and even 0 gives the two bytes "0:". A search for one of them in the output can't be
      // satisfied by another.
      const std::string data = std::to_string(length) + ':' + Sample(length);
      Obj* stream = doc.CreateIndirectStream(data.data(), data.size(), nullptr);
      // The same data once more, deflated, so encryption is tried on top of another filter as
      // well.
      Obj* packed = doc.CreateIndirectStream(data.data(), data.size(), std::make_unique<Filters::FlateEncode>(nullptr));
      root->PutCopy("S" + std::to_string(length), *stream);
      root->PutCopy("P" + std::to_string(length), *packed);
      streams[stream] = streams[packed] = data;
    }
    const std::string plain_data = "never encrypted, where the version allows it";
    Obj* plain_stream = doc.CreateIndirectStream(plain_data.data(), plain_data.size(), nullptr);
    root->PutCopy("Plain", *plain_stream);
    // A Crypt filter named Identity exempts a single stream from the encryption of its document.
    plain_stream->PutArray("Filter")->PushBackName("Crypt");
    plain_stream->PutArray("DecodeParms")->PushBackDict()->PutName("Name", "Identity");
    streams[plain_stream] = plain_data;

    int before = 0, saves = 0;
    // The order matters: it starts plain, changes the kind of encryption, keeps 3 and 4 for a
    // second save each, drops encryption and takes it up again. Each save reads its streams from
    // the output of the one before, so data under the old encryption has to come out under the
    // new.
    for (int version : {0, 1, 2, 3, 3, 4, 4, 0, 3, 1}) {
      SCOPED_TRACE("encryption " + std::to_string(before) + " to " + std::to_string(version));
      // With an unchanged version the handler and its Encrypt dictionary stay, so 3 and 4 are also
      // saved a second time with what the document already has.
      if (version != before) {
        trailer->Erase("Encrypt");
        const auto algorithm = static_cast<StdSecurityHandler::Algorithm>(version);
        SetSecurityHandler(impl, version ? std::make_unique<StdSecurityHandler>(algorithm) : nullptr);
      }
      // On Linux every write to this device fails for lack of space. The journal of this save is
      // never committed, and the document must still save and read correctly afterwards.
      Filters::StdFile full_disk("/dev/full", Filters::StdFile::e_write_mode);
      SaveJournal dropped;
      EXPECT_EQ(ErrorOf([&] { WriteDocument(doc, full_disk, &dropped); }), "Error writing to the file");

      const std::string next = path + (++saves % 2 ? "odd" : "even");  // the other one is being read
      for (const auto& [stream, data] : streams) {
        Filters::CountFilter counter;
        Filters::FilterWriter writer(counter);
        const auto& value = static_cast<const FileStream&>(*stream->GetDirect());
        value.Write(writer, nullptr);
        // The size is predicted without writing, so it has to match the count of a real write,
        // whatever source and encryption the stream has at this moment.
        EXPECT_EQ(value.MeasureWrite(nullptr).size, writer.Count());
      }
      SaveJournal journal;
      Filters::StdFile file(next.c_str(), Filters::StdFile::e_write_mode);
      WriteDocument(doc, file, &journal);
      // qpdf returns a status other than 0 for mere warnings too, so the file has to be free of
      // both. It can read the whole file although ours is still open, since WriteDocument ends
      // with a flush.
      ASSERT_EQ(std::system(("qpdf --check " + next + " > " + path + "log 2>&1").c_str()), 0) << folder.Contents("log");
      // Without encryption, object streams and compression, the contents can be found by a plain
      // text search.
      ASSERT_EQ(std::system(
                    ("qpdf --decrypt --object-streams=disable --stream-data=uncompress " + next + " " + path + "plain")
                        .c_str()),
                0);
      const std::string plain = folder.Contents("plain");
      // This looks into the encrypted file itself, not into qpdf's output. Versions 1 and 2
      // encrypt the exempted stream like the others, so its text must not show there.
      EXPECT_EQ(folder.Contents(saves % 2 ? "odd" : "even").find(plain_data) != std::string::npos,
                version == 0 || version >= 3);
      EXPECT_NE(plain.find("a string that is encrypted"), std::string::npos);
      for (const auto& [stream, data] : streams) EXPECT_NE(plain.find("stream\n" + data), std::string::npos);

      // From here on the document lives on the new file. The source, the journal and the security
      // handler have to change together before the next read: old positions or old keys don't fit
      // the new file.
      impl.source = std::make_unique<Filters::StdFile>(next.c_str(), Filters::StdFile::e_read_mode);
      journal.Commit();
      CommitSecurityHandler(impl);
      for (const auto& [stream, data] : streams) {
        EXPECT_FALSE(stream->IsNewStream());
        EXPECT_EQ(ReadAll(*stream->GetDecodedStream()), data);
      }
      before = version;
    }
  }
}

TEST(Streams, LengthIsMeasuredWhereTheDictionaryIsWrong) {
  // The length is given because of the two zero bytes at the end. The keyword occurs twice within
  // these 31 bytes, but never with endobj behind it, which is how the real end is told from it.
  const std::string data("q 1 endstream 2\nendstream x Q\0\0", 31);
  // A /Length that doesn't lead to the end is replaced by a search for endstream with endobj
  // behind it. The line end after the keyword tells which one before it is not data:
  // "\r\nendstream\r\n" loses both bytes, while "\r\nendstream\n" loses the "\n" and leaves "\r"
  // to the data. Without any such pair the first keyword ends the data, which leaves "q 1 ".
  const struct {
    const char* name;
    std::string rest;  // behind the data
    double length;     // /Length; negative: none
    std::string expected;
  } cases[] = {
      {"right", "\r\nendstream\rendobj", 31, data},
      {"right, and a comment", "% note\nendstream endobj", 31, data},
      {"right, without the keyword", " 5 0 obj", 31, data},
      {"too short", "\nendstream\nendobj", 7, data},
      {"lines that end with both", "\r\nendstream\r\nendobj", 7, data},
      {"a last byte that looks like a line end", "\r\nendstream\nendobj", 7, data + "\r"},
      {"no line end after such a byte", "\rendstream\nendobj", 7, data + "\r"},
      {"too long", "\nendstream % note\n\n endobj endstream endobj", 40, data},
      {"beyond the file", "\rendstream\rendobj", 1e18, data},
      {"none", "\n\nendstream\nendobj", -1, data + "\n"},
      {"no line end", "endstream endobj", 0, data},
      {"the end of the file is lost", "\nendstr", 0, "q 1 "},
  };
  const auto check = [](const char* name, const std::string& content, double length, const std::string& expected) {
    // With 65496 bytes in front, the 31 bytes of data end at 65527. After "\r\n" the keyword then
    // starts at 65529 and runs across 65536.
    for (size_t before : {9, 65536 - 40}) {  // the keyword lies across blocks, too
      Document doc;
      const std::string file = std::string(before, 'x') + content;
      doc.source = std::make_unique<Filters::ExtBufInputFilter>(Bytes(file), file.size());
      auto dict = std::make_unique<Dict>();
      if (length >= 0) dict->PutNumber(N::Length, length);
      Obj* stream = doc.AddObj(new FileStream(std::move(dict), before, 1, 0));
      EXPECT_EQ(ReadAll(*stream->GetDecodedStream()), expected) << name;
      // There is no filter, so the raw length must equal the decoded one, whatever the dictionary
      // said.
      EXPECT_EQ(stream->GetRawStreamLength(), expected.size()) << name;
    }
  };
  for (const auto& c : cases) check(c.name, data + c.rest, c.length, c.expected);
  check("no data", "\r\nendstream\rendobj", 0, "");
}

TEST(Streams, AreDecodedByTheNamesOfTheirFilters) {
  // The literal is split because a hex escape takes in every hex digit that follows, and a, b and
  // c are such digits. Tag 2 adds the row above: "abc" stays as it is over an empty row, and 1, 1,
  // 1 added to it gives "bcd".
  const std::string rows =
      "\x02"
      "abc"
      "\x02\x01\x01\x01";  // PNG rows of three bytes, the second as a difference
  const std::string flate = Filters::Encode<Filters::FlateEncode>(rows, 4096);
  // Short and long filter names both work, but their case counts. A predictor of 12.9 is taken as
  // 12. Parameters in a lone dictionary beside an array of filters are ignored, so the rows come
  // out with their tags, and an array of parameters may be shorter than that of the filters.
  const struct {
    std::string data;
    const char* dictionary;
    const char* expected;  // or the error
  } cases[] = {
      {"616263>", "{'Filter': '|N|AHx'}", "abc"},
      {flate, "{'Filter': '|N|Fl', 'DecodeParms': {'Predictor': 12.9, 'Columns': 3}}", "abcbcd"},
      {flate, "{'Filter': ['|N|FlateDecode'], 'DecodeParms': [{'Predictor': 15, 'Columns': 3}]}", "abcbcd"},
      {flate, "{'Filter': ['|N|FlateDecode'], 'DecodeParms': {'Predictor': 15}}", rows.c_str()},
      {flate, "{'Filter': '|N|FlateDecode', 'DecodeParms': {'Predictor': 3}}", "Unknown predictor function."},
      {flate, "{'Filter': '|N|Fl', 'DecodeParms': {'Predictor': 12, 'Columns': 1e300}}",
       "A parameter of a stream filter is out of range"},
      {"616263>", "{'Filter': ['|N|Crypt', '|N|ASCIIHexDecode'], 'DecodeParms': [null]}", "abc"},
      {"abc", "{'Filter': '|N|flatedecode'}", "Unknown filter"},
      {"abc", "{'Filter': '|N|CCF', 'DecodeParms': {'Columns': -1}}", "CCITTFaxDecode Columns is negative"},
  };
  Document doc;
  for (const auto& c : cases) {
    std::string json = c.dictionary;
    // Single quotes keep the table readable. JSON needs double ones.
    std::replace(json.begin(), json.end(), '\'', '"');
    std::unique_ptr<Dict> dict(static_cast<Dict*>(CreateFromJSON(UString(StringRef(json)))));
    ASSERT_TRUE(dict) << json;
    Obj* stream = doc.CreateIndirectStream(c.data.data(), c.data.size(), nullptr);
    // The stream was created without an encoder, so its bytes are stored as they are, and the
    // entries added here merely say how to decode them.
    for (auto [key, value] : *dict) stream->PutCopy(*key, *value);
    std::string result;
    std::string error = ErrorOf([&] { result = ReadAll(*stream->GetDecodedStream()); });
    // The result is assigned after the last byte was read without an error, so at least one of the
    // two texts is empty and the sum is the other.
    EXPECT_EQ(result + error, c.expected) << json;
  }
}

// The colour space tells which components are delivered: its own, or those of the data when it isn't theirs.
TEST(Streams, JPEG2000InTheColoursOfTheImage) {
  Filters::SmallSource samples(Sample(8 * 8 * 4), 100);
  Filters::FilterReader reader(samples);
  auto encoded = Filters::JPX::JPXEncode(reader, 8, 8, 8 * 4, Filters::JPX::e_cmyk, 4, true);
  encoded->SetAsInputFilter();
  const std::string data = ReadAll(*encoded);
  Document doc;
  Obj* stream = doc.CreateIndirectStream(data.data(), data.size(), nullptr);
  stream->PutName("Filter", "JPXDecode");
  // The content is no real ICC profile. The N entry is enough to say that there are four
  // components.
  Obj* profile = doc.CreateIndirectStream("profile", 7, nullptr);
  profile->PutNumber("N", 4);
  Obj* space = stream->PutArray("ColorSpace");
  space->PushBackName("ICCBased");
  space->PushBackCopy(*profile);
  EXPECT_EQ(ReadAll(*stream->GetDecodedStream()).size(), 8u * 8 * 4);
  // Grey would be one component, 64 bytes for 8 by 8 pixels. As the data has four, it is delivered
  // whole, with 256.
  stream->PutName("ColorSpace", "DeviceGray");
  EXPECT_EQ(ReadAll(*stream->GetDecodedStream()).size(), 8u * 8 * 4);
  stream->Erase("ColorSpace");
  EXPECT_EQ(ReadAll(*stream->GetDecodedStream()).size(), 8u * 8 * 4);
}

TEST(Streams, GlobalsThatAreTheImageItself) {
  Document doc;
  Obj* stream = doc.CreateIndirectStream("data", 4, nullptr);
  stream->PutName("Filter", "JBIG2Decode");
  // Decoding the image needs its globals, and these are the same image, so without a check this
  // would never end. The error comes when the decoder is set up, before a byte is read.
  stream->PutDict("DecodeParms")->PutCopy("JBIG2Globals", *stream);
  EXPECT_EQ(ErrorOf([&] { stream->GetDecodedStream(); }), "The globals of a JBIG2 image are an image themselves");
}

TEST(Streams, NewDataReplacesTheOldOnlyWhenItIsComplete) {
  for (bool disk_caching : {false, true}) {
    Document doc;
    doc.disk_caching = disk_caching;
    // The data is deflated first and then written as ASCII85. /Filter lists the names in the order
    // of decoding, so ASCII85Decode comes first.
    auto chain = std::make_unique<Filters::FlateEncode>(std::make_unique<Filters::ASCII85Encode>(nullptr));
    Obj* stream = doc.CreateIndirectStream("first", 5, std::move(chain));
    EXPECT_TRUE(stream->FindObj("Filter")->GetAt(0)->IsName("ASCII85Decode"));
    EXPECT_TRUE(stream->FindObj("Filter")->GetAt(1)->IsName("FlateDecode"));
    // The low four bits of the first zlib byte name the method, and 8 is deflate. So the ASCII85
    // layer is gone here and the deflated one is still there.
    EXPECT_EQ(ReadAll(*stream->GetDecodedStream(true))[0] & 15, 8);  // deflated data

    struct Failing : Filters::SmallSource {
      using SmallSource::SmallSource;
      // The error takes the place of the end of the data: the pieces of "second" are delivered
      // before it, so the new data is nearly complete when it fails.
      size_t Process() override {
        size_t n = SmallSource::Process();
        QOX_REQUIRE(n, "damaged source");
        return n;
      }
    } failing("second", 2);
    Filters::FilterReader reader(failing);
    EXPECT_EQ(ErrorOf([&] { FileStream::CreateIndirectHelper(doc, &reader, nullptr, 0, nullptr, nullptr, stream); }),
              "damaged source");
    EXPECT_EQ(ReadAll(*stream->GetDecodedStream()), "first");

    auto old_data = stream->GetDecodedStream();  // stays readable while its stream gets other data made of it
    Filters::FilterReader old_reader(*old_data);
    FileStream::CreateIndirectHelper(doc, &old_reader, nullptr, 0, nullptr, nullptr, stream);
    // The new data was stored without an encoder, so the /Filter of the old data must be gone, or
    // reading would decode it twice.
    EXPECT_EQ(stream->FindObj("Filter"), nullptr);
    EXPECT_EQ(ReadAll(*stream->GetDecodedStream()), "first");
  }
}

// The first flush moves to the file what waits in memory.
TEST(Streams, EncodersMayFlushAndGoOn) {
  ScratchFile file;
  const std::string parts[] = {Sample(100000), Sample(10)};
  {
    const std::unique_ptr<Filters::Filter> sink = file.Append();
    ASSERT_TRUE(sink);
    Filters::FilterWriter writer(*sink);
    for (const std::string& part : parts) {
      // The first part is flushed before the second is written, so the second has to continue at
      // byte 100000.
      writer.WriteString(StringRef(part));
      writer.Flush();
    }
  }
  const std::unique_ptr<Filters::Filter> data = file.ReadFrom(0);
  data->SetStreamLength(100010);
  // Compared within EXPECT_TRUE, so a failure doesn't print 100010 bytes.
  EXPECT_TRUE(ReadAll(*data) == parts[0] + parts[1]);
}

// What a parser without keys would find.
struct StoredObjects : iObjLoader {
  void GetObj(Indirect&) override {}
  // The dictionary has the same shape as the one in the test below, a string first in Kids, so the
  // place of the string leads to its stored counterpart.
  ObjHolder ReadStored(const Indirect&) override {
    ObjHolder dict(new Dict);
    dict->PutArray("Kids")->PushBackString("stored");
    return dict;
  }
};

TEST(Streams, ObjectStreamsShowTheirObjects) {
  Document doc;
  // The numbers are pairs of object number and offset, counted from First. The header takes 8
  // bytes, so object 7 is at 8 and object 9 at 8 + 3 = 11.
  const std::string data = "7 0 9 3 12 <</A 3>>";
  Obj* stream = doc.CreateIndirectStream(data.data(), data.size(), nullptr);
  stream->PutName("Type", "ObjStm");
  stream->PutNumber("N", 2);
  stream->PutNumber("First", 8);
  JsonSerializer json;
  SerializeObj(*stream->GetDirect(), json, "s");
  std::string text = json.GetText().ToStdString();
  // Layout is taken out, so the comparison depends on the structure alone.
  std::erase_if(text, [](char c) { return c == ' ' || c == '\n'; });
  EXPECT_EQ(
      text,
      R"({"s":{"stream_dict":{"First":8,"Length":19,"N":2,"Type":"ObjStm"},"objects":{"obj_7":12,"obj_9":{"A":3}}}})");
}

TEST(Str, RawBytesAreThoseOfTheFile) {
  Document doc;
  Obj* string = doc.CreateIndirectDict()->PutArray("Kids")->PushBackString("decrypted");
  // The loader comes after the objects are made. The string in memory stays "decrypted", and its
  // raw bytes are fetched through ReadStored.
  doc.loader = std::make_unique<StoredObjects>();
  const auto raw = string->GetRawBuffer();
  EXPECT_EQ(std::string(raw.begin(), raw.end()), "stored");
  // A string on its own belongs to no indirect object that could be read again.
  EXPECT_EQ(ErrorOf([] { Str("x").GetRawBuffer(); }), "The parent object is not indirect");
}

}  // namespace
}  // namespace qox::SDF

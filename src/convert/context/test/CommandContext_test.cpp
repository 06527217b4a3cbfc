/*
 * Runs the operations of a context from end to end: JSON instructions go into DoOperation, and the
 * tests check its answer, its error or the files that it leaves. The helpers at the top and in the
 * middle build small documents, read results back and put instructions together. Every test works
 * in a WorkFolder of its own, so output paths do not clash. Two of the tests also call qpdf and
 * unzip, which have to be installed.
 */
#include "convert/context/run/CommandContext.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "addons/run/SavedCopy.h"
#include "base/core/Exception.h"
#include "base/core/StringStream.h"
#include "graphics/image/ImageFile.h"
#include "io/streams/FilterRW.h"
#include "io/streams/StdFile.h"
#include "pdf/annot/Annot.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementWriter.h"
#include "sdf/doc/Document.h"
#include "sdf/save/Save.h"
#include "sdf/security/StdSecurityHandler.h"

namespace qox::PDF {
namespace {

namespace fs = std::filesystem;

// One page of 100 by 60 points, turned by the given degrees.
PDFDoc MakeDoc(int turn = 0) {
  PDFDoc doc;
  Page page = doc.PageCreate({0, 0, 100, 60});
  page.SetRotation(RotationFromDegrees(turn));
  ElementWriter writer;
  writer.Begin(page);
  // The sides of the red rectangle end at fractions (57.3 and 41.7), and the blue line runs from
  // corner to corner. Both give smoothed pixels across many tiles, where a seam would show.
  writer.WriteBuffer("1 0 0 rg 10 10 47.3 31.7 re f 0 0 1 RG 3 w 0 0 m 100 60 l S\n");
  writer.End();
  doc.PagePushBack(page);
  return doc;
}

// Gives the decoded pixels row by row without gaps and sets the width. Callers that reckon with 4
// bytes a pixel rely on the picture having that format.
std::string ReadPixels(const std::string& path, uint32_t& width) {
  const auto picture = Img::ImageFile::Create(
      std::make_unique<Filters::StdFile>(UString(StringRef(path)), Filters::StdFile::e_read_mode));
  std::string pixels(picture->GetRowSize() * picture->m_height, '\0');
  const auto data = picture->GetDecodedData();
  Filters::FilterReader(*data).Read(reinterpret_cast<unsigned char*>(pixels.data()), pixels.size());
  width = picture->m_width;
  return pixels;
}

// Returns "none" when nothing is thrown, so a case that is wrongly accepted shows up as a plain
// mismatch of texts.
std::string GetError(CommandContext& context, StringRef instructions) {
  try {
    context.DoOperation(instructions);
  } catch (const Common::Exception& error) {
    return error.GetMessage();
  }
  return "none";
}

// The arguments are the inside of a dictionary, without braces; an empty text gives an empty
// dictionary.
std::string Ask(const char* op, const std::string& args) {
  return std::string("{\"op\": \"") + op + "\", \"args\": {" + args + "}}";
}

// Renders the page once as a single tile and once in tiles of 64 pixels, then compares them byte
// by byte. The turned page checks that width and height change places.
TEST(CommandContext, TilesJoinWithoutSeams) {
  for (const int turn : {0, 90}) {
    WorkFolder folder;
    const RefPtr context = MakeRef<CommandContext>(MakeDoc(turn));
    const std::string root = "\"root\": \"" + folder.GetPath() + "\", \"dest\": \"" + folder.GetPath() + "/p.png\"",
                      area = ", \"png\": true, \"p\": 0, \"z\": 4, \"m\": 1, \"r\": [0, 0, 999, 999], \"size\": ";
    // At zoom 4 the page has 400 by 240 pixels, which fits into one tile of 1000. The area of 999
    // by 999 is larger than the page and is cut to it, as the size in the name shows.
    EXPECT_EQ(context->DoOperation(Ask("tiles", root + area + "1000")),
              turn ? R"({"tiles":["data//p.4_240_400_0_0_1.png"]})" : R"({"tiles":["data//p.4_400_240_0_0_1.png"]})");
    uint32_t whole_width, width;
    const std::string whole =
        ReadPixels(folder.GetPath() + (turn ? "/p.4_240_400_0_0_1.png" : "/p.4_400_240_0_0_1.png"), whole_width);
    const JSONValue tiles = JSONValue::ParseJSON(context->DoOperation(Ask("tiles", root + area + "64"))).Get("tiles");
    // 400 pixels need 7 tiles of 64 and 240 need 4, which makes 28; turned, it is 4 by 7.
    ASSERT_EQ(tiles.ArraySize(), 28u);
    for (uint32_t i = 0; i < tiles.ArraySize(); ++i) {
      // Cuts off "data/" and keeps the second slash, so the name can follow the folder's path
      // directly.
      const std::string name = tiles.GetAt(i).GetString().substr(5);
      int step, w, h, column, row;
      // The name tells zoom, width, height, column and row. Tiles at the edge are smaller: the
      // last column is 400 - 6 * 64 = 16 pixels wide, and the last row 240 - 3 * 64 = 48 high.
      ASSERT_EQ(std::sscanf(name.c_str(), "/p.%d_%d_%d_%d_%d", &step, &w, &h, &column, &row), 5);
      const std::string tile = ReadPixels(folder.GetPath() + name, width);
      // Row y of a tile is row * 64 + y of the whole picture, starting column * 64 pixels from the
      // left. Comparing whole rows keeps the message short when one differs.
      for (int y = 0; y < h; ++y)
        ASSERT_EQ(tile.substr(size_t(y) * w * 4, size_t(w) * 4),
                  whole.substr(((row * 64 + y) * size_t{whole_width} + column * 64) * 4, size_t(w) * 4))
            << name << " row " << y;
    }
  }
}

// Eight threads ask for the same picture at once, and all must get the usual answer although the
// file is made for one path only.
TEST(CommandContext, WhatIsThereIsNotMadeAgain) {
  WorkFolder folder;
  const std::string path = folder.GetPath() + "/1.jpg",
                    ask = Ask("image", "\"p\": 0, \"size\": 50, \"dest\": \"" + path + "\"");
  const RefPtr context = MakeRef<CommandContext>(MakeDoc());
  std::vector<std::thread> threads;
  for (int i = 0; i < 8; ++i) threads.emplace_back([&] { EXPECT_EQ(context->DoOperation(ask), "null"); });
  for (std::thread& thread : threads) thread.join();
  uint32_t width;
  ReadPixels(path, width);
  EXPECT_EQ(width, 50u);
  // Just the picture is left in the folder, so no temporary files of the other threads remain.
  EXPECT_EQ(std::distance(fs::directory_iterator(folder.GetPath()), {}), 1);
  const auto time = fs::last_write_time(path);
  // Asking again must leave the file alone, which its unchanged time shows.
  context->DoOperation(ask);
  EXPECT_EQ(fs::last_write_time(path), time);
}

// Each case pairs instructions with the exact error. One context serves them all, so a refusal
// must not spoil it for the next.
TEST(CommandContext, RefusesWhatMakesNoSense) {
  WorkFolder folder;
  fs::create_directory(folder.GetPath() + "/a");
  // "ab" starts with "a", so a check that only compares the beginnings of the texts would take it
  // for a place inside the root.
  fs::create_directory(folder.GetPath() + "/ab");
  // This link lies inside the root but leads out of it, so the path has to be resolved before it
  // is judged.
  fs::create_symlink(folder.GetPath() + "/ab", folder.GetPath() + "/a/link");
  // The root is the folder "a" for all of these; the destination is given relative to the folder
  // around it.
  const auto tiles = [&](const std::string& dest, const std::string& rest) {
    return Ask("tiles", "\"root\": \"" + folder.GetPath() + "/a\", \"dest\": \"" + folder.GetPath() + dest +
                            "\", \"m\": 1, \"r\": [0, 0, 9, 9], " + rest);
  };
  const RefPtr context = MakeRef<CommandContext>(MakeDoc());
  const std::pair<std::string, const char*> cases[] = {
      {"", "Empty input aruments"},
      {"[]", "Input to DoOperation must be a dictionary"},
      {Ask("unknown", ""), "unknown"},
      {tiles("/ab/x", "\"z\": 1, \"size\": 9"), "Output path is not within the expected root"},
      {tiles("/a/../ab/x", "\"z\": 1, \"size\": 9"), "Output path is not within the expected root"},
      {tiles("/a/link/x", "\"z\": 1, \"size\": 9"), "Output path is not within the expected root"},
      {tiles("/a/x", "\"z\": 1, \"size\": 2147483647"), "Invalid tile size"},
      {tiles("/a/x", "\"z\": 0, \"size\": 9"), "Invalid zoom"},
      {tiles("/a/x", "\"z\": 1, \"size\": 9, \"p\": 7"), "Invalid page number during tile generation"},
      {Ask("image", "\"size\": 2000000000, \"dest\": \"" + folder.GetPath() + "/x\""), "Invalid render page arguments"},
      {Ask("tilesetup", "\"m\": 0, \"zooms\": [1]"), "Missing valid \"m\" or \"zooms\" element"},
  };
  for (const auto& [instructions, error] : cases) EXPECT_EQ(GetError(*context, instructions), error) << instructions;
}

// A text file goes through the whole way: a document before the conversion, another one after it,
// and a file that can be opened by itself.
TEST(CommandContext, ConvertsItsSourceOnce) {
  WorkFolder folder;
  const UString text{StringRef(folder.Write(".txt", "Hello"))}, to{StringRef(folder.GetPath() + "/out.pdf")};
  const RefPtr context = MakeRef<CommandContext>(text, to, JSONValue());
  // Kept in order to see that "convert" puts another document in its place, the one mapped from
  // the finished file.
  const PDFDoc before = context->GetDoc();
  EXPECT_EQ(context->DoOperation(Ask("convert", "")), "null");
  EXPECT_EQ(context->GetDoc().GetPageCount(), 1u);
  EXPECT_FALSE(context->GetDoc().GetHandle() == before.GetHandle());
  EXPECT_EQ(PDFDoc::CreateFromMappedFile(to).GetPageCount(), 1u);
  // Converting again is no error, even though the first call has used up the prepared conversion.
  EXPECT_EQ(context->DoOperation(Ask("convert", "")), "null");
}

std::string ReadAll(const std::string& path) {
  std::ifstream file(path);
  return {std::istreambuf_iterator<char>(file), {}};
}

// Pages of text in a file, which may have a password
PDFDoc MakeTextFile(const std::string& path, bool is_locked) {
  PDFDoc doc;
  ElementBuilder builder;
  for (int i = 0; i < 3; ++i) {
    // The last page is wider than the other two, so that a listing which groups equal pages has
    // two groups to show.
    Page page = doc.PageCreate({0, 0, i == 2 ? 300.0 : 200.0, 100});
    ElementWriter writer;
    writer.Begin(page);
    writer.WriteElement(builder.CreateTextBegin(Font::Create(doc.GetDocument(), Font::e_helvetica), 20));
    // The words stand far apart on one line, at 10 and 110, so an area can cover one and leave the
    // other whole.
    for (const auto& [word, x] : {std::pair("secret", 10), std::pair("public", 110)}) {
      Element& run = builder.CreateTextRun(word);
      run.SetTextMatrix({1, 0, 0, 1, double(x), 50});
      writer.WriteElement(run);
    }
    writer.WriteElement(builder.CreateTextEnd());
    writer.End();
    doc.PagePushBack(page);
  }
  // The password is set before saving. The document that is returned has not been unlocked, so
  // whoever uses it must give "key".
  if (is_locked) {
    auto handler = std::make_unique<SDF::StdSecurityHandler>();
    handler->ChangeUserPassword(StringRef("key"));
    doc.SetSecurityHandler(std::move(handler));
  }
  SDF::SaveToPath(doc.GetDocument(), UString(StringRef(path)), 0, "%PDF-1.7");
  return PDFDoc::CreateFromMappedFile(UString(StringRef(path)));
}

TEST(CommandContext, ListsPagesAndText) {
  WorkFolder folder;
  const RefPtr context = MakeRef<CommandContext>(MakeTextFile(folder.GetPath() + "/a.pdf", false));
  const std::string to = "\"dest\": \"" + folder.GetPath() + "/out\"";
  context->DoOperation(Ask("pages", to));
  // Equal neighbours share an entry: "i" is the first page and "n" how many follow the same
  // pattern, here 2 of width 200 and 1 of width 300. The matrix turns the page upside down, taking
  // y to 100 - y.
  EXPECT_EQ(ReadAll(folder.GetPath() + "/out"),
            R"({"bookmarks":[],"pages":[{"h":100,"i":1,"mtx":[1,0,0,-1,0,100],"n":2,"w":200},)"
            R"({"h":100,"i":3,"mtx":[1,0,0,-1,0,100],"n":1,"w":300}],"tooLarge":false})");
  // Both operations write to the same path, so the list of pages has to go before the text is
  // asked for.
  fs::remove(folder.GetPath() + "/out");
  context->DoOperation(Ask("text", "\"p\": 0, " + to));
  const std::string text = ReadAll(folder.GetPath() + "/out");
  EXPECT_NE(text.find(R"("str":"secret\npublic\n","struct":[2,1,11,10,54.14,64.46,35.64,6,0,6,10,64.46,1,11,110,)"),
            text.npos)
      << text;
}

// Checks that redaction takes the words out of the file instead of just covering them, with and
// without a password.
TEST(CommandContext, RedactedWordsAreGone) {
  WorkFolder folder;
  for (const bool is_locked : {false, true}) {
    const RefPtr context = MakeRef<CommandContext>(MakeTextFile(folder.GetPath() + "/a.pdf", is_locked));
    // Each area spans 5 to 100 across and 40 to 80 upwards. That holds "secret", which starts at
    // 10, and ends before "public" at 110. Pages count from 0 here, and only the first area has a
    // colour.
    const std::string areas = folder.Write(".redact", R"(<?xml version="1.0"?>
<xfdf xmlns="http://ns.adobe.com/xfdf/"><annots>
<redact page="0" rect="5,40,100,80" coords="5,80,100,80,5,40,100,40" interior-color="#000000"/>
<redact page="1" rect="5,40,100,80" coords="5,80,100,80,5,40,100,40"/>
<redact page="2" rect="5,40,100,80" coords="5,80,100,80,5,40,100,40"/></annots></xfdf>)");
    const std::string out = folder.GetPath() + "/out.pdf";
    context->DoOperation(
        Ask("docmod", "\"password\": \"key\", \"merge\": [\"" + areas + "\"], \"dest\": \"" + out + "\""));
    PDFDoc result = PDFDoc::CreateFromMappedFile(UString(StringRef(out)));
    // The result is locked exactly when the source was; the password of the source still opens it.
    EXPECT_EQ(result.InitSecurityHandler(), !is_locked);
    EXPECT_TRUE(result.InitStdSecurityHandler(UString("key")));
    // Without a handler the copy is saved unencrypted, so qpdf can read it without the password.
    result.SetSecurityHandler(nullptr);
    SDF::SaveToPath(result.GetDocument(), UString(StringRef(out + "2")), 0, "%PDF-1.7");
    const std::string bytes = ReadAll(out);
    // In this form the streams are unpacked, so that words can be looked for as plain bytes.
    EXPECT_EQ(std::system(("qpdf --qdf " + out + "2 " + out + "3").c_str()), 0);
    EXPECT_EQ(ReadAll(out + "3").find("secret"), std::string::npos);
    // Finding the word that should stay also shows that text is readable in this form; otherwise
    // the missing word would prove nothing.
    EXPECT_NE(ReadAll(out + "3").find("public"), std::string::npos);
    // An update that is appended would bring a second end mark and keep the old bytes, with the
    // redacted word, in front of it.
    EXPECT_EQ(bytes.find("%%EOF"), bytes.rfind("%%EOF"));
  }
}

// Merges three kinds of files in one step: the level of the archive, a comment and an area to
// redact.
TEST(CommandContext, ArchivesAreWholeAndKeepComments) {
  WorkFolder folder;
  const RefPtr context = MakeRef<CommandContext>(MakeTextFile(folder.GetPath() + "/a.pdf", false));
  const std::string level = folder.Write(".pdfa", "2b\n"), out = folder.GetPath() + "/out.pdf";
  const std::string comment = folder.Write(".xfdf", R"(<?xml version="1.0"?>
<xfdf xmlns="http://ns.adobe.com/xfdf/"><annots><square page="0" rect="5,40,100,80"/></annots></xfdf>)");
  // This area begins at 105, right of the comment, which ends at 100, so redacting gives no reason
  // to remove the comment.
  const std::string area = folder.Write(".redact", R"(<?xml version="1.0"?>
<xfdf xmlns="http://ns.adobe.com/xfdf/"><annots>
<redact page="0" rect="105,40,199,80" coords="105,80,199,80,105,40,199,40"/></annots></xfdf>)");
  const std::string merged = "\"" + level + "\", \"" + comment + "\", \"" + area + "\"";
  context->DoOperation(Ask("docmod", "\"merge\": [" + merged + "], \"dest\": \"" + out + "\""));
  const PDFDoc result = PDFDoc::CreateFromMappedFile(UString(StringRef(out)));
  // The table of objects must fit the file as written; a reader that had to rebuild it would set
  // this flag.
  EXPECT_FALSE(result.GetDocument().has_repaired_xref);
  // Just the square is left: it has survived, and the redaction has not stayed behind as an
  // annotation.
  EXPECT_EQ(result.GetPage(1).GetNumAnnots(), 1u);
}

TEST(CommandContext, PackagesForViewers) {
  WorkFolder folder;
  PDFDoc doc = MakeDoc();
  // Makes four pages out of one.
  for (int i = 0; i < 3; ++i) doc.PagePushBack(doc.GetPage(1));
  // 450 stamps go to page 1 and 50 to page 3, which leaves pages 2 and 4 without any. Only the
  // first stamp, on page 1, gets an appearance of its own; 12 is the length of its content in
  // bytes.
  for (int i = 0; i < 500; ++i) {
    Annot stamp = Annot::Create(doc.GetDocument(), Annot::e_stamp, {10, 10, 30, 30});
    if (i == 0) stamp.SetAppearance(*doc.GetDocument().CreateIndirectStream("0 0 9 9 re f", 12, nullptr));
    doc.GetPage(i < 450 ? 1 : 3).AnnotInsert(0, stamp.GetSDFObj());
  }
  const std::string path = folder.GetPath() + "/a.pdf", root = "\"root\": \"" + folder.GetPath() + "\", \"dest\": \"";
  SDF::SaveToPath(doc.GetDocument(), UString(StringRef(path)), 0, "%PDF-1.7");
  const RefPtr context = MakeRef<CommandContext>(PDFDoc::CreateFromMappedFile(UString(StringRef(path))));
  const std::string chunks = Ask("cAnnots", root + folder.GetPath() + "\""),
                    package = Ask("wvp", root + folder.GetPath() + "/a.wvp\"");
  for (int i = 0; i < 2; ++i) {  // the second time, all is there
    // The ranges leave out their end: 1 to 2 is page 1 alone, and 3 to 5 is pages 3 and 4. The
    // crowded first page gets a chunk to itself, and only there "hasAppearance" is true.
    EXPECT_EQ(context->DoOperation(chunks),
              R"({"annots":[{"e":2,"hasAppearance":"true","s":1,"xfdf":"data//1_2.xfdf"},)"
              R"({"e":3,"hasAppearance":"false","s":2,"xfdf":"data//2_3.xfdf"},)"
              R"({"e":5,"hasAppearance":"false","s":3,"xfdf":"data//3_5.xfdf"}]})");
    EXPECT_EQ(context->DoOperation(package), R"({"flat":0,"uri":"data//a.wvp"})");
  }
  // Lets another program test the whole archive, quietly; it returns 0 when each entry can be
  // unpacked.
  EXPECT_EQ(std::system(("unzip -tq " + folder.GetPath() + "/a.wvp > /dev/null").c_str()), 0);
  const std::string look = folder.Write(".xml", "<DICT KEY=\"AP\"/>");
  // A height of 0 must be refused, with the name of the part and the faulty value in the message.
  EXPECT_EQ(GetError(*context, Ask("ApString2Wvp", root + folder.GetPath() + R"(/b.wvp", "ap_merge_paths": {"x": ")" +
                                                       look + R"("}, "parts_paths": {"x": "20;0"})")),
            "Part x should be the annotation size in '<w>;<h>' format (value: 20;0)");
}

// Fixed seeds make the random edits repeatable, so a failure can be run again with the seed from
// the answer.
TEST(CommandContext, UndoingAndEditingByChance) {
  WorkFolder folder;
  const auto before = fs::current_path();
  fs::current_path(folder.GetPath());  // for the log
  const RefPtr context = MakeRef<CommandContext>(MakeTextFile(folder.GetPath() + "/a.pdf", false));
  for (const char* const seed : {"1", "2", "3"}) {
    EXPECT_EQ(context->DoOperation(Ask("debug", std::string("\"type\": \"fuzz_test\", \"seed\": ") + seed)),
              std::string("{\"passed\":1,\"seed\":") + seed + "}");
  }
  // Goes back before the folder is cleared away at the end of the test, so later tests do not
  // stand in a missing directory.
  fs::current_path(before);
}

}  // namespace
}  // namespace qox::PDF

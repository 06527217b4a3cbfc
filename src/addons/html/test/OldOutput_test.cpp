/*
 * Checks how output of the older program is repaired and which arguments that program receives.
 * The first test builds a page with text across the edges of its clip and a picture with the wrong
 * colour space, then looks at what FixOldOutput left. The second puts a shell script in the
 * program's place, in a child process.
 */
#include "addons/html/OldOutput.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "addons/html/HtmlConverter.h"
#include "addons/html/HtmlModule.h"
#include "addons/run/WorkFolder.h"
#include "base/core/Exception.h"
#include "io/streams/ReadAllBytes.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

constexpr char kJpegStart[] = "\xFF\xD8\xFF\xC0\x00\x0B\x08\x00\x01\x00\x01\x01\x01\x11\x00";  // of a grey one

PDFDoc MakePage(StringRef content) {
  PDFDoc doc;
  const Page page = doc.PageCreate({0, 0, 100, 100});
  doc.PagePushBack(page);
  SDF::Document& objects = doc.GetDocument();
  page.GetSDFObj()->Put(SDF::N::Contents, objects.CreateIndirectStream(content.data(), content.size(), nullptr));
  SDF::Obj& font = *page.GetSDFObj()->PutDict(SDF::N::Resources)->PutDict(SDF::N::Font)->PutDict("F");
  font.PutName(SDF::N::Type, SDF::N::Font);
  font.PutName(SDF::N::Subtype, "Type1");
  font.PutName(SDF::N::BaseFont, "Helvetica");
  return doc;
}

TEST(OldOutput, CutLinesAreWholeAndThereOnce) {
  // The clip reaches from y 10 to 90. With 10-point text, the line at 5 crosses its lower edge and
  // the one at 86 its upper edge. The first is kept and becomes whole as the clip goes; the other
  // is dropped.
  PDFDoc doc = MakePage(
      "10 10 80 80 re W n BT /F 10 Tf 1 0 0 1 20 5 Tm (low) Tj 1 0 0 1 20 50 Tm (whole) Tj 1 0 0 1 20 86 Tm (high) Tj "
      "ET");
  // The length is given because the data has zero bytes; the 1 taken off is the literal's own
  // ending zero. No page uses this picture, so it can be found only among the document's objects.
  SDF::Obj& image = *doc.GetDocument().CreateIndirectStream(kJpegStart, sizeof kJpegStart - 1, nullptr);
  image.PutName(SDF::N::Subtype, SDF::N::Image);
  image.PutName(SDF::N::Filter, "DCTDecode");
  image.PutName(SDF::N::ColorSpace, "DeviceRGB");
  FixOldOutput(doc);
  EXPECT_TRUE(image.FindObj(SDF::N::ColorSpace)->IsName("DeviceGray"));
  const std::vector<unsigned char> bytes = Filters::ReadAll(*doc.GetPage(1).GetContents()->GetDecodedStream());
  const std::string content(bytes.begin(), bytes.end());
  EXPECT_NE(content.find("(low)"), content.npos);
  EXPECT_NE(content.find("(whole)"), content.npos);
  EXPECT_EQ(content.find("(high)"), content.npos) << content;
  EXPECT_EQ(content.find("10 10 80 80 re"), content.npos) << content;
}

// Which program there is holds for a whole process, so this one has its own.
void ConvertWithOldProgram() {
  WorkFolder folder;
  const std::string program = folder.GetPath() + "/html2pdf", seen = folder.GetPath() + "/seen";
  // The script notes its arguments with "|" after each, and copies a PDF to the path in the last
  // one. Exit code 3 shows that Convert accepts the output in spite of a failure code.
  std::ofstream(program) << "#!/bin/sh\nprintf '%s|' \"$@\" > " << seen
                         << "\nfor last; do :; done\ncp examples/garden.pdf \"$last\"\nexit 3\n";
  std::filesystem::permissions(program, std::filesystem::perms::owner_all);
  SetHtmlModulePath(program);
  HtmlConverter converter;
  WebPageSettings settings;
  WebProxy proxy;
  proxy.type = WebProxy::kSocks5;
  proxy.host = "host";
  proxy.port = 80;
  settings.SetProxy(proxy);
  settings.SetZoom(1 / 3.0);
  converter.SetMargins("1 cm", "2in", "3mm", "4px");
  converter.InsertFromUrl("http://a.b/c d", settings);
  converter.InsertContents({.style_sheet = "own.xsl"});
  EXPECT_THROW(converter.SetHeader("x"), Common::Exception);
  PDFDoc doc;
  converter.Convert(doc);
  std::string words;
  std::getline(std::ifstream(seen), words);
  // The output path comes last and isn't known here, so just the start is compared.
  const std::string expected =
      "--margin-top|1 cm|--margin-bottom|2in|--margin-left|3mm|--margin-right|4px|http://a.b/c d|--zoom|0.333333|"
      "--proxy|socks5://host:80|toc|--xsl-style-sheet|own.xsl|";
  std::exit(words.starts_with(expected) && doc.GetPageCount() > 0 ? 0 : 1);
}

TEST(OldHtmlModule, GetsSwitches) {
  // This style starts the test program anew for the child, so no module chosen by earlier tests is
  // inherited.
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_EXIT(ConvertWithOldProgram(), testing::ExitedWithCode(0), "");
}

}  // namespace
}  // namespace qox::PDF

/*
 * Turns small documents into books in a temporary folder and compares the bytes and markup that
 * come out with fixed pieces of text. One test packs the book into a single file and unpacks it
 * again with unzip, find, xargs and xmllint, which the machine must have; the other writes a plain
 * folder. The folder object has to live until the last check, since the checks read from it.
 */
#include "convert/html/book/EpubBook.h"

#include <gtest/gtest.h>

#include "convert/pages/test/PageSource.h"
#include "io/streams/test/TempFolder.h"
#include "sdf/doc/Document.h"

namespace qox::HTML {
namespace {

TEST(EpubBook, HasAllThatReadersWant) {
  PageSource source("BT /F 12 Tf 30 30 Td (A) Tj ET");
  // These become pages 2, 3 and 4, which the file names checked below count on.
  for (const double height : {300., 150., 900.})
    source.pdf.PagePushBack(source.pdf.PageCreate(Rect(0, 0, 300, height)));
  SDF::Obj* const root = source.pdf.GetRoot();
  root->PutString("Lang", "de-CH");
  // The second bookmark leads nowhere, and its child back to it.
  SDF::Obj* const outlines = source.Make("<</Type /Outlines>>");
  SDF::Obj* const first = source.Make("<</Title (A & B)>>");
  SDF::Obj* const second = source.Make("<</Title ( )>>");
  root->Put("Outlines", outlines);
  outlines->Put("First", first);
  first->Put("Next", second);
  first->PutArray("Dest")->PushBack(source.pdf.GetPage(2).GetSDFObj());
  first->FindObj("Dest")->PushBackName("Fit");
  second->Put("First", second);

  const Filters::TempFolder folder;
  WriteBook(source.pdf, folder.Path("book.zip"), {}, {});
  // The local header of a ZIP entry takes 30 bytes. The name, 8 letters, and the type, 20 letters,
  // follow it directly when the entry is the first, is stored without compression and has no extra
  // field.
  EXPECT_EQ(folder.Contents("book.epub").substr(30, 28), "mimetypeapplication/epub+zip");
  // The quiet switches leave output to errors, so an empty result means that the archive unpacks
  // and the XML files are well formed. xmllint reports on the error stream, hence 2>&1.
  EXPECT_EQ(folder.Run("unzip -tqq book.epub && mkdir x && cd x && unzip -qq ../book.epub && "
                       "find . -name '*.xml' -o -name '*.opf' -o -name '*.xhtml' | xargs xmllint --noout 2>&1"),
            "");
  const std::string package = folder.Contents("x/OEBPS/package.opf"), contents = folder.Contents("x/OEBPS/nav.xhtml");
  EXPECT_NE(package.find("<dc:title>book</dc:title>\n\t\t<dc:language>de-CH</dc:language>"), std::string::npos)
      << package;
  EXPECT_NE(package.find("<item id=\"page002\" href=\"page002.xhtml\" media-type=\"application/xhtml+xml\"/>"),
            std::string::npos);
  // The ampersand is escaped, the blank title becomes an underscore, and the bookmark without a
  // destination gets the page of the one before it.
  EXPECT_NE(contents.find("<li><a href=\"page002.xhtml\">A &amp; B</a></li>\n<li><a href=\"page002.xhtml\">_</a></li>"),
            std::string::npos)
      << contents;
  // All pages are 300 points high: lower ones stand at the bottom, higher ones shrink.
  EXPECT_NE(folder.Contents("x/OEBPS/page003.xhtml").find("position:absolute;width:100%;top:150px;height:150px;"),
            std::string::npos);
  // The page of 300 by 900 has to shrink to a third, while its file keeps the common size.
  EXPECT_NE(folder.Contents("x/OEBPS/page004.xhtml").find("content=\"width=300, height=300\""), std::string::npos);
}

// With a picture as cover, the first page refers to the image and has no text layer.
TEST(EpubBook, MayBeAFolderWithAPictureAsCover) {
  const PageSource source("BT /F 12 Tf 30 30 Td (A) Tj ET");
  const Filters::TempFolder folder;
  WriteBook(source.pdf, folder.Path("book"), {}, {.is_folder = true, .reuses_cover = true});
  EXPECT_EQ(folder.Contents("book/mimetype"), "application/epub+zip");
  const std::string page = folder.Contents("book/OEBPS/cover.xhtml");
  EXPECT_NE(page.find("src=\"images/cover.jpg\""), std::string::npos);
  EXPECT_EQ(page.find("TextContainer"), std::string::npos);
}

}  // namespace
}  // namespace qox::HTML

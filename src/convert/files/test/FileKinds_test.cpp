/*
 * Converts small files written to the temporary directory and checks the pages that arrive in a
 * document.
 */
#include "convert/files/FileKinds.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "base/core/Exception.h"

namespace qox::PDF {
namespace {

TEST(FileKinds, AFailedConversionLeavesNoPages) {
  // The process number keeps runs at the same time from sharing files.
  const std::string path = testing::TempDir() + "lumosa-" + std::to_string(getpid()) + ".pdf";
  // The page tree counts two pages but lists one, which must make the conversion throw.
  std::ofstream(path) << "%PDF-1.7\n1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj\n"
                         "2 0 obj <</Type /Pages /Count 2 /Kids [3 0 R]>> endobj\n"
                         "3 0 obj <</Type /Page /Parent 2 0 R /MediaBox [0 0 9 9]>> endobj\n"
                         "trailer <</Root 1 0 R /Size 4>>\n";
  PDFDoc doc;
  doc.PagePushBack(doc.PageCreate({0, 0, 9, 9}));
  EXPECT_THROW(Convert::ToPdf(doc, UString(path)), Common::Exception);
  // The page from before the call is still there, and the one page that the file does have wasn't
  // left behind it.
  EXPECT_EQ(doc.GetPageCount(), 1u);
  std::filesystem::remove(path);
}

// They hold pictures, too, but those aren't the pages.
TEST(FileKinds, PackagesForWebViewersHavePages) {
  const std::string path = testing::TempDir() + "lumosa-" + std::to_string(getpid());
  std::ofstream(path + ".txt") << "Hello";
  Convert::ToXps(UString(path + ".txt"), UString(path + ".wvp"), nullptr);
  const PDFDoc doc;
  Convert::ToPdf(doc, UString(path + ".wvp"));
  EXPECT_EQ(doc.GetPageCount(), 1u);
  for (const char* ending : {".txt", ".wvp"}) std::filesystem::remove(path + ending);
}

}  // namespace
}  // namespace qox::PDF

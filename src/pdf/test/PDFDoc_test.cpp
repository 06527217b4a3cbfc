// How documents are recognised and opened.
#include "pdf/doc/PDFDoc.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/streams/ExtBufInputFilter.h"

namespace qox::PDF {

TEST(PDFDoc, KnowsWhatIsAPDF) {
  // Fills start up with spaces to the given size, so that end begins at exactly that offset.
  const auto padded = [](const char* start, size_t size, const std::string& end) {
    std::string text = start;
    text.resize(size, ' ');
    return text + end;
  };
  struct Case {
    std::string data;
    bool is_pdf;
  };
  // A header at offset 1000 is enough, one at 1030 comes too late. Without a header, startxref
  // near the end makes junk a PDF, but not at the start of 5000 bytes, nor after the marks of
  // other formats.
  for (const Case& c : {Case{padded("", 1000, "%PDF-1.4"), true},
                        {padded("PK", 1030, "%PDF-1.4 startxref"), false},
                        {padded("......JFIF", 2000, "startxref"), false},
                        {padded("junk", 5000, "startxref 1 %%EOF"), true},
                        {padded("startxref", 5000, ""), false},
                        {"", false}}) {
    Filters::ExtBufInputFilter file(reinterpret_cast<const unsigned char*>(c.data.data()), c.data.size());
    EXPECT_EQ(PDFDoc::IsPDF(file), c.is_pdf) << c.data.substr(0, 10);
  }
}

TEST(PDFDoc, FindsTheCatalogThatTheTrailerDoesNotName) {
  // The text has no cross-reference table and its trailer lacks Root, so the catalog can be found
  // only by its Type among the objects.
  const std::string text =
      "%PDF-1.4\n1 0 obj <</Type /Catalog /Pages 2 0 R>> endobj\n2 0 obj <</Type /Pages /Kids [3 0 R] /Count 1>> "
      "endobj\n"
      "3 0 obj <</Type /Page /Parent 2 0 R>> endobj\ntrailer <</Size 4>>\n";
  const PDFDoc doc = PDFDoc::CreateFromBuffer(text.data(), text.size());
  EXPECT_TRUE(doc.GetPage(1).IsValid());
  EXPECT_THROW(doc.GetPage(2), Common::Exception);
}

}  // namespace qox::PDF

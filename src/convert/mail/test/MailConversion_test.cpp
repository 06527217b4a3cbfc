#include "convert/mail/MailConversion.h"

#include <gtest/gtest.h>

#include "io/streams/ExtBufInputFilter.h"
#include "layout/paginate/pages/test/PageReader.h"
#include "pdf/doc/FileSpec.h"
#include "sdf/doc/Document.h"
#include "sdf/trees/NameTree.h"

namespace qox::PDF {
namespace {

TEST(MailConversion, FilesOfSeveralMessagesAreKept) {
  if (FontSupport::GetInstalledFonts().empty()) GTEST_SKIP() << "no fonts are installed";
  const std::string file =
      "To: a\nSubject: s\nContent-Type: multipart/mixed; boundary=b\n\n--b\n\nhi\n--b\n"
      "Content-Type: image/png; name=ä\n\nP\n--b--\n";
  const PDFDoc doc;
  const auto convert = [&] {
    CreateMailConversion(doc, Filters::ExtSharedBufInputFilter::CreateFromCopy(file.data(), file.size()), nullptr)
        ->Convert();
  };
  convert();
  convert();
  EXPECT_EQ(doc.GetPageCount(), 2u);
  const auto files = SDF::NameTree::Find(doc.GetDocument(), SDF::N::EmbeddedFiles);
  for (const char* key : {"attachment_1", "attachment_2"}) {
    ASSERT_TRUE(files.GetValue(key));
    EXPECT_EQ(FileSpec::GetFilePath(files.GetValue(key)), UString("ä"));
  }
}

}  // namespace
}  // namespace qox::PDF

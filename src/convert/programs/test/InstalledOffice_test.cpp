/*
 * Converts a small table with the real LibreOffice, then a file that is missing, and checks that
 * neither run leaves a folder behind. It is skipped where the program isn't installed.
 */
#include "convert/programs/InstalledOffice.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "base/core/Exception.h"
#include "base/sys/Settings.h"
#include "io/streams/TempFile.h"

namespace qox::PDF {
namespace {

namespace fs = std::filesystem;

TEST(InstalledOffice, MakesPagesOrSaysWhyNot) {
  if (!HasInstalledOffice()) GTEST_SKIP() << "LibreOffice isn't installed";
  // The blank and the # here, and the leading dash and the %20 in the file's name, would break a
  // path that is taken for an option or a URL.
  const fs::path folder = fs::path(testing::TempDir()) / ("lumosa office #1 " + std::to_string(getpid()));
  fs::create_directory(folder);
  std::ofstream(folder / "-a b%20.csv") << "name,number\nAnn,7\n";
  PDFDoc doc;
  AppendInstalledOfficePages(doc, UString((folder / "-a b%20.csv").string()));
  EXPECT_EQ(doc.GetPageCount(), 1u);
  EXPECT_THROW(AppendInstalledOfficePages(doc, UString((folder / "missing.odt").string())), Common::Exception);
  fs::remove_all(folder);
  for (const fs::directory_entry& entry : fs::directory_iterator(Lumosa::GetTempFilesFolder()))
    EXPECT_FALSE(entry.is_directory() &&
                 entry.path().filename().string().starts_with(SDF::TempFile::GetProcessPrefix()))
        << entry.path();
}

}  // namespace
}  // namespace qox::PDF

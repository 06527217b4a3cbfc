/*
 * Runs FolderParts on real folders: which parts are deflated, what RemoveLast takes away, and that
 * failures reach the caller as exceptions.
 */
#include "convert/pages/PartWriter.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/codecs/Codecs.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/ReadAllBytes.h"
#include "io/streams/test/TempFolder.h"

namespace qox::PDF {
namespace {

TEST(FolderParts, WritesAFileForEachPart) {
  const Filters::TempFolder folder;
  FolderParts parts(folder.Path("new"));
  // Equal bytes deflate to far less than the 1000 that are allowed below, while a part written
  // plainly would keep its 100,000.
  const std::string text(100'000, 'x');
  parts.Write("Pages/1.fpage", text);
  parts.Write("Images/1.png", text);
  parts.Write("Images/2.png", text);
  parts.RemoveLast();
  parts.Finish();
  EXPECT_EQ(folder.Run("cd new; find . -type f | sort"), "./Images/1.png\n./Pages/1.fpage\n");
  EXPECT_EQ(folder.Contents("new/Images/1.png"), text);
  const std::string packed = folder.Contents("new/Pages/1.fpage");
  EXPECT_LT(packed.size(), 1000U);
  const auto* const data = reinterpret_cast<const unsigned char*>(packed.data());
  // The flag matches the one FolderParts deflates with: there is no zlib header to read.
  Filters::FlateDecode unpacked(std::make_unique<Filters::ExtBufInputFilter>(data, packed.size()), true);
  const std::vector<unsigned char> bytes = Filters::ReadAll(unpacked);
  EXPECT_EQ(std::string(bytes.begin(), bytes.end()), text);
}

TEST(FolderParts, TellsWhenAPartCannotBeWritten) {
  const Filters::TempFolder folder;
  folder.File("file", "");
  // A file stands where the folder should be.
  EXPECT_THROW(FolderParts(folder.Path("file")).Write("1.png", "x"), Common::Exception);
  // On Linux, /dev/full refuses whatever is written. The deflated text is so short that the error
  // may come only when End flushes.
  FolderParts full(UString("/dev"));
  EXPECT_THROW(full.Write("full", std::string(100'000, 'x')), Common::Exception);
}

}  // namespace
}  // namespace qox::PDF

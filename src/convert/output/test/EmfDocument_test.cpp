/*
 * Checks metafiles by the records they consist of, not by how they look. Pages made from short
 * pieces of content are written to a temporary folder, read back as bytes and split into records,
 * whose kinds are compared with what the content should paint. Other tests cover the count of
 * tools in the header and the names of files when a document has several pages.
 */
#include "convert/output/EmfDocument.h"

#include <gtest/gtest.h>

#include "base/values/ByteFields.h"
#include "convert/files/DrawingPages.h"
#include "convert/output/EmfRecorder.h"
#include "convert/pages/test/PageSource.h"
#include "io/streams/test/TempFolder.h"

namespace qox::PDF {
namespace {

// A record starts with its kind and its size in bytes, 32 bits each, and the size leads to the
// next one. A size under 8 could not even cover these two fields, and 0 would loop forever, so the
// walk stops there. The header's own totals, of bytes at 48 and of records at 52, must agree with
// what was found.
std::vector<uint32_t> ListRecords(const std::string& file) {
  const ByteFields fields({reinterpret_cast<const uint8_t*>(file.data()), file.size()});
  std::vector<uint32_t> kinds;
  for (size_t at = 0; at + 8 <= file.size(); at += fields.Get<uint32_t>(at + 4)) {
    kinds.push_back(fields.Get<uint32_t>(at));
    if (fields.Get<uint32_t>(at + 4) < 8) break;
  }
  EXPECT_EQ(fields.Get<uint32_t>(48), file.size());
  EXPECT_EQ(fields.Get<uint32_t>(52), kinds.size());
  return kinds;
}

// The kinds are compared in order, so a clip has to come before what it limits. Text counts as a
// filled path, and render mode 7 turns it into a clip.
TEST(EmfDocument, KeepsLinesAndTextAsOutlines) {
  constexpr uint32_t kEnd = 14, kFillPath = 62, kStrokePath = 64, kClipToPath = 67, kPixels = 81, kBlendedPixels = 114;
  const struct {
    const char* content;
    std::vector<uint32_t> painted;
  } kCases[] = {
      {"1 0 0 rg 9 9 99 99 re f", {kFillPath}},
      {"[9 5] 0 d 9 9 m 99 99 l 30 99 l S", {kStrokePath}},
      {"q 0 0 30 30 re W n 9 9 99 99 re B Q", {kClipToPath, kFillPath, kStrokePath}},
      {"BT /F 12 Tf 30 30 Td (A) Tj ET", {kFillPath}},
      {"BT /F 12 Tf 7 Tr 30 30 Td (A) Tj ET 0 0 99 99 re f", {kClipToPath, kFillPath}},
      {"30 0 0 30 9 9 cm BI /W 1 /H 1 /CS /G /BPC 8 ID \x7F EI", {kPixels}},
      {"/T gs 9 9 99 99 re f", {kBlendedPixels}},
  };
  for (const auto& c : kCases) {
    const PageSource source(c.content);
    const Filters::TempFolder folder;
    WriteEmf(source.pdf, folder.Path("a.emf"));
    const std::string file = folder.Contents("a.emf");
    std::vector<uint32_t> painted = ListRecords(file);
    EXPECT_EQ(painted.back(), kEnd);
    // Records that set up state or tools are dropped, which leaves the test independent of how
    // many there are.
    std::erase_if(painted, [](uint32_t kind) {
      return kind != kFillPath && kind != kStrokePath && kind != kClipToPath && kind != kPixels &&
             kind != kBlendedPixels;
    });
    painted.erase(painted.begin());  // the white page
    EXPECT_EQ(painted, c.painted) << c.content;
    PDFDoc again;
    // The file must also be readable by the importer, as exactly one page.
    AppendMetafilePage(again, folder.Path("a.emf"));
    EXPECT_EQ(again.GetPageCount(), 1u);
  }
}

// Readers drop what has a higher number than the header says, also after all were deleted once.
TEST(EmfRecorder, TellsOfAllItsTools) {
  constexpr uint32_t kMostTools = 60000;
  const uint8_t codes[] = {e_rect};
  const double numbers[] = {0, 0, 9, 9};
  EmfRecorder recorder(9, 9);
  // Each fill has a colour of its own, so none can share a tool with another.
  for (uint32_t color = 0; color < kMostTools; ++color) recorder.Fill({codes, numbers}, {}, false, color);
  const std::string file = recorder.Finish();
  const ByteFields fields({reinterpret_cast<const uint8_t*>(file.data()), file.size()});
  // The count is one higher than the number of tools, as metafiles reserve index 0.
  EXPECT_EQ(fields.Get<uint16_t>(56), kMostTools + 1);
}

TEST(EmfDocument, NumbersItsPages) {
  PageSource source("");
  // With the page that the source starts with, there are ten, so the numbers take two digits and
  // start at 01.
  for (int i = 0; i < 9; ++i) source.pdf.PagePushBack(source.pdf.PageCreate(Rect(0, 0, 9, 9)));
  const Filters::TempFolder folder;
  WriteEmf(source.pdf, folder.Path("a b.emf"));
  for (const char* const name : {"a b-01.emf", "a b-10.emf"}) EXPECT_FALSE(folder.Contents(name).empty()) << name;
}

}  // namespace
}  // namespace qox::PDF

/*
 * Checks that fonts registered with UnfinishedFonts are completed when their document is saved:
 * the codes in __toUnicodeSup are merged into the ToUnicode map, and the private entries are
 * removed.
 */
#include "pdf/font/UnfinishedFonts.h"

#include <gtest/gtest.h>

#include "io/streams/ReadAllBytes.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"
#include "sdf/import/Import.h"
#include "sdf/save/Save.h"

namespace qox::PDF {

// Character codes that came into use after a map was made.
TEST(UnfinishedFonts, LearnTheirNewCodes) {
  const std::string head = "1 begincodespacerange\n<0000> <FFFF>\nendcodespacerange\n";
  const std::string range = "1 beginbfrange\n<0100> <0101> <0041>\nendbfrange\n";
  const std::string more = "1 beginbfchar\n<0200> <0044>\nendbfchar\nendcmap\n";
  // In the first map the new codes join the existing bfchar block, sorted by code, and its count
  // grows from 1 to 3; the later block stays as it is. The second map has no such block, so one is
  // added before endcmap. U+1F600 is written as the surrogate pair D83D DE00.
  const struct {
    std::string before, after;
  } maps[] = {
      {head + range + " 1 beginbfchar\r\n <0041> <0041>\r\nendbfchar\n" + more,
       head + range + " 3 beginbfchar\n <0020> <0020>\n <0041> <0041>\n<0042> <D83DDE00>\nendbfchar\n" + more},
      {head + range + "endcmap\n",
       head + range + "2 beginbfchar\n<0020> <0020>\n<0042> <D83DDE00>\nendbfchar\nendcmap\n"},
  };
  const PDFDoc doc;
  for (const auto& [before, after] : maps) {
    SDF::Obj* font = doc.GetDocument().CreateIndirectDict();
    font->PutCopy(SDF::N::ToUnicode, *doc.GetDocument().CreateIndirectStream(before.data(), before.size(), nullptr));
    font->PutNumber("__qoxScaling", 2);
    SDF::Obj* supplement = font->PutDict("__toUnicodeSup");
    supplement->PutNumber("0042", 0x1F600);
    supplement->PutNumber("0020", 32);
    doc.GetDocument().Part<UnfinishedFonts>().Put("F", *font);
    // Saving does the work on the font itself, so the returned buffer is not needed.
    SDF::SaveToBuffer(doc.GetDocument(), 0, "%PDF-1.7");
    const std::vector<unsigned char> map = Filters::ReadAll(*font->FindObj(SDF::N::ToUnicode)->GetDecodedStream());
    EXPECT_EQ(std::string(map.begin(), map.end()), after);
    // Only ToUnicode is left.
    EXPECT_EQ(font->Size(), 1u);
  }
}

TEST(UnfinishedFonts, AreFinishedInTheDocumentsThatGetCopies) {
  const PDFDoc source, target;
  SDF::Obj* font = source.GetDocument().CreateIndirectDict();
  font->PutNumber("__qoxScaling", 2);
  source.GetDocument().Part<UnfinishedFonts>().Put("F", *font);
  // The copies are not registered by hand; importing has to see to it that saving the target
  // finishes both.
  SDF::Obj* const copies[] = {SDF::ImportObj(target.GetDocument(), font, true),
                              SDF::ImportObj(target.GetDocument(), font, true)};
  SDF::SaveToBuffer(target.GetDocument(), 0, "%PDF-1.7");
  for (const SDF::Obj* copy : copies) EXPECT_EQ(copy->Size(), 0u);
  // The source was not saved, so its font still has its private entry.
  EXPECT_EQ(font->Size(), 1u);
}

}  // namespace qox::PDF

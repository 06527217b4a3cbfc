/*
 * Builds a page with three fonts, of which its text uses one, and checks what EditFonts tells of
 * them: the order and faces of the fonts, the choice of a variant, and the codes of letters.
 */
#include "editor/fonts/EditFonts.h"

#include <gtest/gtest.h>

#include "pdf/doc/DocIndex.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF::Editor {
namespace {

TEST(EditFonts, KnowFacesByNameAndLettersByUse) {
  PDFDoc pdf;
  TextObjects objects{pdf.GetHandle()};
  SDF::Obj* const page = objects.Make(
      "<</Type /Page /MediaBox [0 0 9 9] /Resources <</Font <</B <</Type /Font /Subtype /Type1 /BaseFont /ArialMT>> "
      "/C <</Type /Font /Subtype /Type1 /BaseFont /Arial-BoldItalicMT>> >> >> >>");
  // Code 1 is Euro here, and the page's text shows just this code.
  SDF::Obj* const used = objects.Make(
      "<</Type /Font /Subtype /Type1 /BaseFont /ABCDEF+Britannic-Bold /Encoding <</Differences [1 /Euro]>> >>");
  page->FindObjWithPath("Resources/Font")->Put("A", used);
  page->Put("Contents", objects.MakeStream("", "BT /A 9 Tf <01> Tj ET"));
  pdf.PagePushBack(Page(page));

  const std::shared_ptr<EditFonts> fonts = UntilChanged<EditFonts>::Get(pdf);
  ASSERT_EQ(fonts->GetFonts().size(), 3u);
  // By name, Arial-BoldItalicMT and ArialMT come before Britannic-Bold, though the page names this
  // one A.
  const EditFont& britannic = fonts->GetFonts()[2];
  EXPECT_EQ(britannic.face.family, "Britannic");
  EXPECT_TRUE(britannic.IsBold());
  EXPECT_EQ(fonts->FindVariant("Arial-Italic", true, true)->name, "Arial-BoldItalicMT");
  // The sole italic Arial is bold as well, and a variant has to match in both.
  EXPECT_EQ(fonts->FindVariant("Arial-Italic", false, true), nullptr);
  EXPECT_EQ(fonts->FindCode(*britannic.object, U'\u20ac'), 1u);
  // No text shows this letter, so its code isn't sure.
  EXPECT_EQ(fonts->FindCode(*britannic.object, U'a'), std::nullopt);
}

}  // namespace
}  // namespace qox::PDF::Editor

/*
 * Tests what export does with annotations: whether an appearance has to be sent along, what a copy
 * contains, and how names are made. The objects are parsed from short PDF texts, and a second
 * document serves as scratch space or as the target of a copy.
 */
#include "forms/pages/AnnotExport.h"

#include <gtest/gtest.h>

#include "io/streams/ReadAllBytes.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

TEST(AnnotExport, OnlyAppearancesOfOthersHaveToGoAlong) {
  TextObjects objects, scratch;
  const auto make = [&](const char* entries) {
    return Annot(objects.Make(std::string("<</Rect [10 10 90 90] /C [1 0 0]") + entries + ">>"));
  };
  // Neither having no appearance nor having the library's own counts as custom. After the change
  // of colour, the stored appearance still shows red while the dictionary says blue, so the two no
  // longer match.
  for (const char* const entries :
       {"/Subtype /Square /BS <</W 3>>", "/Subtype /Line /L [20 20 80 70] /LE [/Butt /Circle]"}) {
    Annot annot = make(entries);
    EXPECT_FALSE(HasCustomAppearance(annot, *scratch.doc));
    RefreshAppearance(annot);
    EXPECT_FALSE(HasCustomAppearance(annot, *scratch.doc)) << entries;
    annot.SetColor(ColorPt(0, 0, 1));
    EXPECT_TRUE(HasCustomAppearance(annot, *scratch.doc)) << entries;
  }
  Annot area = make("/Subtype /Square /IC [1 1 0]");  // through which the text shows
  RefreshAppearance(area);
  SDF::Obj* const appearance = area.GetAppearance();
  const auto content = Filters::ReadAll(*appearance->GetDecodedStream());
  // The same drawing as before, but with a graphics state that multiplies it with what lies below.
  // That difference alone has to make it custom.
  SDF::Obj* const blended =
      objects.MakeStream("/Subtype /Form /BBox [10 10 90 90] /Resources <</ExtGState <</X <</BM /Multiply>>>>>>",
                         "/X gs " + std::string(content.begin(), content.end()));
  area.SetAppearance(*blended);
  EXPECT_TRUE(HasCustomAppearance(area, *scratch.doc));
  RefreshAppearance(area);
  EXPECT_TRUE(HasCustomAppearance(area, *scratch.doc)) << "a new look blends, too";
  Annot text = make("/Subtype /FreeText /Contents (x)");
  RefreshAppearance(text);
  // Free text counts as custom even right after the library has drawn it.
  EXPECT_TRUE(HasCustomAppearance(text, *scratch.doc));
}

TEST(AnnotExport, CopiesLeaveThePagesBehind) {
  TextObjects objects, target;
  Annot note(objects.Make("<</Subtype /Text /Popup <</Subtype /Popup>>>>"));
  SDF::Obj* const page = objects.Make("<</Type /Page /Contents (all of it)>>");
  note.SetPage(page);
  // Note and popup both refer to the page here. A copy that followed either P would take the page
  // and its contents into the target.
  note.GetSDFObj()->FindObj("Popup")->PutCopy("P", *page);
  const SDF::Obj* const copy = CopyAnnot(note, *target.doc);
  EXPECT_EQ(copy->GetDoc(), target.doc.get());
  EXPECT_TRUE(copy->FindObj("Popup"));
  EXPECT_EQ(copy->FindObj("P"), nullptr);
  EXPECT_EQ(copy->FindObj("Popup")->FindObj("P"), nullptr);
}

TEST(AnnotExport, EachAnnotationHasANameOfItsOwn) {
  TextObjects objects;
  SDF::Obj* const page = objects.Make("<</Annots [<</Subtype /Text>> <</Subtype /Text>>]>>");
  const SDF::Obj* const annots = page->FindObj("Annots");
  const std::string first = MakeAnnotName(Annot(annots->GetAt(0)));
  // Two groups of 16 characters and a hyphen between them.
  EXPECT_EQ(first.size(), 33u);
  EXPECT_EQ(first, MakeAnnotName(Annot(annots->GetAt(0))));
  EXPECT_NE(first, MakeAnnotName(Annot(annots->GetAt(1))));
  while (objects.Make("<<>>")->GetObjNum() < 11) continue;
  // The loop before has used up object numbers until one reached 11, so the number of this object
  // is known and its name can be written out. Asking twice for one object's name has to give the
  // same result, so a new way of making names shows up here.
  EXPECT_EQ(MakeAnnotName(Annot(objects.Make("<<>>"))), "55deab9603673f47-13b5a25f48e7ab15");
}

}  // namespace
}  // namespace qox::PDF

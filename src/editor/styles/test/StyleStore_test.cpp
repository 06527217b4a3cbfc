/*
 * Checks the lookup of inherited entries on loose dictionaries, then the way of styles through a
 * store: read from the catalog, found again, derived and saved.
 */
#include "editor/styles/StyleStore.h"

#include <gtest/gtest.h>

#include "editor/styles/StyleEntries.h"
#include "pdf/doc/PDFDoc.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF::Editor {
namespace {

struct StyleStoreTest : testing::Test, TextObjects {
  StyleStoreTest() { doc = PDFDoc().GetHandle(); }
};

TEST_F(StyleStoreTest, InheritsEntriesFromParentsAndTheirLists) {
  SDF::Obj* const parent = Make("<</FontSize 9 /ListStyle <</ListType /Disc /Leading 3>> >>");
  SDF::Obj* const style = Make("<</Leading 2>>");
  style->Put("Parent", parent);
  EXPECT_EQ(GetStyleNumber(style, "Leading"), 2);
  EXPECT_EQ(GetStyleNumber(style, "FontSize"), 9);
  EXPECT_EQ(GetStyleName(style, "ListType"), "Disc");
  EXPECT_EQ(FindStyleEntry(parent, "Leading"), nullptr);  // lists only say what lists are
  parent->Put("Parent", style);
  EXPECT_EQ(FindStyleEntry(style, "Missing"), nullptr);  // a circle ends
}

TEST_F(StyleStoreTest, KeepsStylesInUse) {
  // This must be in place before the store is made, as the constructor reads it.
  doc->GetRoot()->Put("Ulvex",
                      Make("<</NamedStyles <</Para [<</Name /Old /Font (address)>>] /Galley [<</ID 7>>]>> >>"));
  StyleStore store(*doc);
  SDF::Obj& style = store.GetParagraphStyle("Arial", 12);
  EXPECT_EQ(&store.GetParagraphStyle("Arial", 12), &style);
  EXPECT_NE(&store.GetParagraphStyle("Arial", 13), &style);
  // The frame in /Galley has number 7, so counting goes on from there.
  EXPECT_EQ(store.AddFrameId(), 8u);
  SDF::Obj& derived = store.Derive(style);
  EXPECT_EQ(GetStyleNumber(&derived, "FontSize"), 12);
  // Only the derived style is named as used. Its parent is kept through /Parent, while /Old and
  // the style of size 13 drop out. The derived one was never listed, so one entry remains.
  store.Save({&derived});
  const SDF::Obj* const kept = doc->GetRoot()->FindObjWithPath("Ulvex/NamedStyles/Para");
  ASSERT_EQ(kept->Size(), 1u);
  EXPECT_EQ(kept->GetAt(0)->GetDirect(), style.GetDirect());
}

}  // namespace
}  // namespace qox::PDF::Editor

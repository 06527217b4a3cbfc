/*
 * Writes one table row with two empty cells on each of two pages, then reads the structure tree
 * back to check the cells and their spans.
 */
#include <gtest/gtest.h>

#include "pdf/flow/FlowToPDFStream.h"
#include "pdf/structure/STree.h"

namespace qox::PDF {
namespace {

// A cell without content keeps its place in the row, also on the next page.
TEST(FlowStructure, KeepsEmptyCells) {
  PDFDoc doc;
  RunInfo info;
  FlowToPDFStream pages(doc, info);
  // Both pages use the numbers 1, 2 and 3 for their tags. The second page thus goes on with the
  // same elements, and the row ends with two kids, not four.
  for (int page = 0; page < 2; ++page) {
    pages.BeginPage({4000, 4000});
    pages.BeginTag({"TR", 1});
    pages.BeginTag({"TD", 2, {}, 2, 3});
    pages.EndTag();
    pages.BeginTag({"TD", 3});
    pages.EndTag();
    pages.EndTag();
    pages.EndPage();
  }
  const Struct::SElement row = Struct::STree(doc.GetStructTree()).GetKid(0).GetAsStructElem(0);
  ASSERT_EQ(row.GetNumKids(), 2u);
  const SDF::Obj* spans = row.GetAsStructElem(0).GetSDFObj()->FindObj("A");
  ASSERT_TRUE(spans);
  EXPECT_EQ(spans->FindObj("ColSpan")->GetNumber(), 2);
  EXPECT_EQ(spans->FindObj("RowSpan")->GetNumber(), 3);
  EXPECT_FALSE(row.GetAsStructElem(1).GetSDFObj()->FindObj("A"));
}

}  // namespace
}  // namespace qox::PDF

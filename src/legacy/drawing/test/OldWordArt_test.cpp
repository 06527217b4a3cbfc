/*
 * Writes one WordArt shape in two steps, its box with WriteLook and its letters with WriteWordArt,
 * and looks at which of the two nodes got a fill.
 */
#include "legacy/drawing/OldWordArt.h"

#include <gtest/gtest.h>

#include "io/schema/office/a.h"
#include "io/schema/office/p.h"

namespace qox::Legacy {
namespace {

namespace a = XML::a;
namespace p = XML::p;

// The letters have the fill, the box around them none. A picture can't fill letters: the colour beside it does.
TEST(OldWordArt, LettersHaveTheFill) {
  constexpr uint16_t kPlainText = 136;
  // UTF-16 with the lower byte first; the closing zero counts in the size.
  constexpr unsigned char kLetters[] = {'F', 0, 'i', 0, 'n', 0, 0, 0};
  ShapeOptions options;
  options.Set(192, sizeof kLetters, kLetters);
  options.Set(384, 2);  // a texture
  options.Set(385, 0x99CCFF);
  options.Set(390, 1);
  // Without this flag a box with no fill would prove little.
  options.SetFlag(443, true);
  // The colour's value is dropped, so the test tells only that a solid fill is there, not which
  // one.
  const LookSource source{.write_colour = [](XML::Tree& tree, const XML::Node& parent, uint32_t) -> const XML::Node& {
                            return tree.Insert(parent, a::el::srgbClr);
                          },
                          .link_picture = [](uint32_t) { return std::string("rId1"); },
                          .get_pattern = {}};
  XML::Tree tree;
  const XML::Node& shape = tree.Insert(tree.Root(), p::el::sp);
  const XML::Node& box = tree.Insert(shape, p::el::spPr);
  WriteLook(tree, box, kPlainText, options, source);
  WriteWordArt(tree, shape, p::el::txBody, kPlainText, options, source);
  EXPECT_TRUE(box.Child(a::el::noFill));
  EXPECT_FALSE(box.Child(a::el::blipFill));
  const XML::Node& run = *shape.Child(p::el::txBody)->Child(a::el::p)->Child(a::el::r);
  EXPECT_EQ(run.Child(a::el::t)->Text(), "Fin");
  EXPECT_TRUE(run.Child(a::el::rPr)->Child(a::el::solidFill));
}

}  // namespace
}  // namespace qox::Legacy

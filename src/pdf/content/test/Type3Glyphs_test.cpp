/*
 * Checks what the procedures of Type 3 glyphs tell about advance, box and colour, and when a font
 * counts as empty.
 */
#include "pdf/content/Type3Glyphs.h"

#include <gtest/gtest.h>

#include "sdf/test/TextObjects.h"

namespace qox::PDF {

TEST(Type3Glyphs, TellTheirMetrics) {
  TextObjects objects;
  // The procedures are named a, b, c in turn, so the first one belongs to code 65.
  const auto make = [&](std::initializer_list<const char*> procedures) {
    SDF::Obj* font = objects.Make("<</Subtype /Type3 /Encoding <</Differences [65 /a /b /c]>> /CharProcs <<>> >>");
    char name[] = "a";
    for (const char* procedure : procedures) {
      font->FindObj("CharProcs")->Put(name, objects.MakeStream("", procedure));
      ++name[0];
    }
    return Font(font);
  };
  // A glyph that sets its width but draws nothing leaves the font empty.
  EXPECT_TRUE(IsType3FontEmpty(make({"750 0 d0"})));
  const Font font = make({"750 0 d0", "750 0 -10 -20 700 680 d1 0 0 9 9 re f", "0 0 9 9 re f"});
  EXPECT_FALSE(IsType3FontEmpty(font));
  const auto colored = GetType3GlyphMetrics(font, 65), stencil = GetType3GlyphMetrics(font, 66);
  ASSERT_TRUE(colored && stencil);
  EXPECT_TRUE(colored->has_colors);
  EXPECT_EQ(colored->advance, Point({750, 0}));
  EXPECT_FALSE(stencil->has_colors);
  EXPECT_EQ(stencil->bbox.y2, 680);
  EXPECT_FALSE(GetType3GlyphMetrics(font, 67));  // tells nothing
  // The encoding has no name for this code.
  EXPECT_FALSE(GetType3GlyphMetrics(font, 68));
}

}  // namespace qox::PDF

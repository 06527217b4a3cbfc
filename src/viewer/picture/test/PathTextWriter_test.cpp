/*
 * Checks that PathTextWriter writes a look only where it changes, and points relative to where the
 * path stands.
 */
#include "viewer/picture/PathTextWriter.h"

#include <gtest/gtest.h>

namespace qox::View {
namespace {

TEST(PathTextWriter, WritesWhatChanges) {
  PathTextWriter text;
  text.SetLook({.fill = 0xFF0000FF});
  text.MoveTo({40, 80});
  text.LineTo({440, 80});
  text.LineTo({440, 480});
  text.Close();
  // Counted from the last corner, not from the start of the closed ring: 1440 - 440 = 1000.
  text.MoveTo({1440, 480});
  text.LineTo({1480, 480});
  text.SetLook({.fill = 0xFF0000FF, .width = 20, .cap = 'r'});
  text.LineTo({1480, 490});
  text.CubicTo({1480, 491}, {1481, 492}, {1480, 490});
  EXPECT_EQ(text.Finish(),
            "{h:0.025}{v:0.025}{f:ff0000ff}M40,80l400,0,0,400zm1000,0l40,0e{ec:r}{w:20}l0,10c0,1,1,2,0,0e");
  EXPECT_EQ(PathTextWriter().Finish(), "");
}

}  // namespace
}  // namespace qox::View

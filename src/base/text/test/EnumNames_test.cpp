/*
 * Checks lookups from name to number and from number to name, among them a name that is no
 * annotation type and the different answers for 9 and -1.
 */
#include "base/text/EnumNames.h"

#include <gtest/gtest.h>

namespace qox {

TEST(EnumNames, UnknownOnesSurvive) {
  EXPECT_EQ(kAnnotationTypes.GetType("Caret"), 13);
  EXPECT_EQ(kAnnotationTypes.GetType("Whatever"), 28);
  EXPECT_EQ(kActionTypes.GetType("GoToDp"), 19);
  EXPECT_STREQ(kLineEndingStyles.GetName(9), "None");
  EXPECT_STREQ(kLineEndingStyles.GetName(-1), "Unknown");
  EXPECT_STREQ(kRubberStampIcons.GetName(12), "ForPublicRelease");
}

}  // namespace qox

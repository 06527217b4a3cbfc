/*
 * Checks the tables that take ligatures and single presentation forms apart, and the way back from
 * letters to a ligature. The second test walks through the nonzero UTF-16 units and counts the
 * entries, so a lost or added one shows.
 */
#include "base/text/PresentationForms.h"

#include <gtest/gtest.h>

namespace qox::Uni {

TEST(PresentationForms, LettersAndBack) {
  struct Case {
    char16_t form;
    std::u16string letters;  // the form itself: it stays
    char16_t composed;
  };
  // Both lam-alef forms, 0xFEFB and 0xFEFC, have the same letters, so composing gives 0xFEFB for
  // either. A composed value of 0 means that the letters make no ligature.
  for (const Case& c : {
           Case{0xFB03, u"ffi", 0xFB03},
           {0x0133, u"ij", 0x0133},
           {0xFEFB, u"\u0644\u0627", 0xFEFB},
           {0xFEFC, u"\u0644\u0627", 0xFEFB},
           {0xFDF2, u"\u0627\u0644\u0644\u0647", 0xFDF2},
           {0xFE8E, u"\u0627", 0},
           {0xFE70, u" \u064B", 0},
           {0xA7F9, u"\u0153", 0},
           {0xFDFC, u"\u0631\u06CC\u0627\u0644", 0},
           {0xFB2A, u"\uFB2A", 0},
           {0xFE10, u"\uFE10", 0},
       }) {
    EXPECT_EQ(DecomposeString({&c.form, 1}), UString(UStringRef(c.letters))) << int{c.form};
    EXPECT_EQ(ComposeLigature(c.letters), c.composed) << int{c.form};
  }
  const char16_t fi = 0xFB01, alef = 0xFE8E;
  EXPECT_EQ(GetDecomposition(fi, e_single_forms).View(), u"\uFB01");
  EXPECT_EQ(GetDecomposition(alef, e_ligatures).View(), u"\uFE8E");
  EXPECT_EQ(ComposeLigature(u"fx"), 0);
}

TEST(PresentationForms, AllAreThere) {
  int num_ligatures = 0, num_single = 0, num_composed = 0;
  // The unit wraps from 0xFFFF to 0, which ends the loop.
  for (char16_t unit = 1; unit != 0; ++unit) {
    const UStringRef letters = GetDecomposition(unit, e_ligatures);
    // Without a decomposition the view points at the argument itself, so comparing addresses tells
    // the cases apart.
    num_ligatures += letters.data() != &unit;
    num_single += GetDecomposition(unit, e_single_forms).data() != &unit;
    num_composed += letters.size() > 1 && ComposeLigature(letters) == unit;
  }
  EXPECT_EQ(num_ligatures, 492);
  EXPECT_EQ(num_single, 257);
  EXPECT_EQ(num_composed, 297);
}

}  // namespace qox::Uni

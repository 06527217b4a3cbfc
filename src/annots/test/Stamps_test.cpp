// Stamps with texts of their own.
#include <gtest/gtest.h>

#include "annots/notes/RubberStamp.h"
#include "base/core/Exception.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/annot/AnnotKinds.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

// CreateCustom changes the box that it is given, so the checks compare x2 after the calls. The
// short text starts from a box without width, the long one from a box 490 wide.
TEST(Stamps, LongTextsAreSetSmaller) {
  TextObjects objects;
  Rect short_one(10, 20, 10, 20), long_one(10, 20, 500, 20);
  RubberStamp::CreateCustom(*objects.doc, short_one, objects.Make("<</TEXT (Paid)>>"));
  const RubberStamp stamp = RubberStamp::CreateCustom(
      *objects.doc, long_one, objects.Make("<</TEXT (Paid by the people who live upstairs) /POINTING_LEFT true>>"));
  EXPECT_LT(short_one.x2, long_one.x2);
  // The box begins at x = 10, so the stamp may be no wider than 192, whatever width was asked for.
  EXPECT_LE(long_one.x2, 10 + 192);
  EXPECT_EQ(stamp.GetRect().x2, long_one.x2);
  EXPECT_THROW(RubberStamp::CreateCustom(*objects.doc, long_one, objects.Make("<</TEXT /Paid>>")), Common::Exception);
}

TEST(Stamps, KnowTheNamesOfOtherPrograms) {
  TextObjects objects;
  std::vector<unsigned char> appearances[2];
  for (const bool is_other : {false, true}) {
    const Annot stamp(objects.Make(std::string("<</Subtype /Stamp /Rect [0 0 100 30] /Name /") +
                                   (is_other ? "SBNotApproved-ENU-0" : "NotApproved") + ">>"));
    RefreshAppearance(stamp);
    appearances[is_other] = Filters::ReadAll(*stamp.GetAppearance()->GetDecodedStream());
  }
  // The decoded bytes are compared, so both names have to lead to exactly the same drawing.
  EXPECT_EQ(appearances[0], appearances[1]);
}

TEST(Stamps, TheOpacityOfAAppearanceIsReplacedNotMultiplied) {
  TextObjects objects;
  RubberStamp stamp = RubberStamp::Create(*objects.doc, {0, 0, 100, 30});
  stamp.SetOpacity(0.5);
  EXPECT_FALSE(stamp.GetSDFObj()->FindObj("CA"));  // there is no appearance yet
  RefreshAppearance(stamp);
  // Fetches the appearance anew on each call, as SetOpacity can put another one in its place.
  const auto get_shown = [&] {
    const SDF::Obj* const forms = stamp.GetAppearance()->FindObj("Resources")->FindObj("XObject");
    return (*forms->Entries().begin()).value;
  };
  const SDF::Obj* const appearance = stamp.GetAppearance();
  stamp.SetOpacity(0.5);
  EXPECT_TRUE(get_shown()->IsEqual(appearance));
  EXPECT_TRUE(appearance->FindObj("Group"));  // or else its text, which has an opacity, would keep that
  // Were the form for 0.5 wrapped once more, the stamp would show at 0.5 * 0.2 = 0.1. The form
  // inside must still be the first drawing.
  stamp.SetOpacity(0.2);
  EXPECT_TRUE(get_shown()->IsEqual(appearance));
  RefreshAppearance(stamp);
  const SDF::Obj* const drawn_anew = get_shown();
  stamp.SetOpacity(0.7);
  EXPECT_TRUE(get_shown()->IsEqual(drawn_anew));
}

}  // namespace
}  // namespace qox::PDF

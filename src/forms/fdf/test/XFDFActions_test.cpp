/*
 * Compares the whole XML text that GetActionXFDF returns for PDF actions, so that tabs, attribute
 * order and escapes count too.
 */
#include "forms/fdf/xfdf/XFDFActions.h"

#include <gtest/gtest.h>

#include "pdf/doc/PDFDoc.h"
#include "sdf/doc/Document.h"
#include "sdf/test/TextObjects.h"

namespace qox::FDF {
namespace {

TEST(XFDFActions, SayWhatAnActionDoes) {
  PDF::PDFDoc pdf;
  TextObjects objects;
  objects.doc = pdf.GetHandle();
  pdf.PagePushBack(pdf.PageCreate(Rect(0, 0, 99, 99)));
  SDF::Obj* const leads = objects.Make("<</S /GoTo>>");
  SDF::Obj* const place = leads->PutArray("D");
  place->PushBack(pdf.GetPage(1).GetSDFObj());
  place->PushBackName("Fit");
  // An action under Next becomes a second Action element beside the first, not one inside it, and
  // the names in T are joined by a comma.
  leads->Put("Next", objects.Make("<</S /Hide /T [(a) (b.c)] /H false>>"));
  EXPECT_EQ(
      GetActionXFDF(*leads),
      "<Action>\n\t<GoTo>\n\t\t<Dest>\n\t\t\t<Fit Page=\"1\" />\n\t\t</Dest>\n\t</GoTo>\n</Action>\n<Action>\n\t<Hide "
      "Hide=\"false\" Fields=\"a,b.c\" />\n</Action>");

  const struct {
    const char *action, *element;
  } kCases[] = {
      {"<</S /URI /URI (http://x/?a&b)>>", "<URI Name=\"http://x/?a&amp;b\" />"},
      {"<</S /SubmitForm /F <</F (http://x)>> /Flags 4>>", "<SubmitForm URL=\"http://x\" Flags=\"4\" />"},
      {"<</S /ResetForm /Fields [(a)]>>", "<ResetForm Fields=\"a\" />"},
  };
  for (const auto& c : kCases)
    EXPECT_EQ(GetActionXFDF(*objects.Make(c.action)), std::string("<Action>\n\t") + c.element + "\n</Action>");
  // The document has no destination of that name, so the result is an empty text, not an Action
  // element without content.
  EXPECT_EQ(GetActionXFDF(*objects.Make("<</S /GoTo /D (nowhere)>>")), "");
}

}  // namespace
}  // namespace qox::FDF

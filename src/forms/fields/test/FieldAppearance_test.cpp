/*
 * Draws fields and other annotations and compares what was painted with what is expected. A test
 * makes an empty document, adds fields written as dictionary entries, calls one of the refresh
 * functions and then looks at the streams under /AP /N. Two kinds of check are used: the content
 * read back as a short text, and the identity of the stream, which tells an appearance that was
 * kept from one that was drawn anew. The switch for scripts is global and outlives a test, so the
 * tests that turn it on leave it off.
 */
#include "forms/fields/FieldAppearance.h"

#include <gtest/gtest.h>

#include "base/sys/Settings.h"
#include "forms/fields/ChangeField.h"
#include "forms/fields/FormRefresh.h"
#include "forms/widgets/ChoiceWidget.h"
#include "pdf/annot/AnnotKinds.h"
#include "pdf/content/ElementReader.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

// The document is a member here while `doc` comes from the base, which is constructed first. That
// is why `doc` is set in the body of the constructor, when `pdf` exists.
struct TestForm : TextObjects {
  TestForm() { doc = pdf.GetHandle(); }
  // The entries follow the default /T, /Subtype and /Rect, and the later of two equal keys counts,
  // so a case can replace any of these. Without a /Rect of its own a field is 100 wide and 20
  // high.
  SDF::Obj& Add(const std::string& entries) {
    SDF::Obj& form = SDF::GetOrCreateDict(*pdf.GetRoot(), "AcroForm");
    SDF::Obj* const field = Make("<</T (field) /Subtype /Widget /Rect [10 10 110 30] " + entries + ">>");
    SDF::GetOrCreateArray(form, "Fields").PushBack(field);
    return *field;
  }

  PDFDoc pdf;
};

// Each text as "text@x,y/size", with paths as "#" and other forms as "+".
std::string Describe(SDF::Obj& appearance) {
  std::string content;
  ElementReader reader;
  // Every item ends in a space, the last one too, so expected texts do as well. An appearance that
  // paints nothing gives an empty text.
  reader.Begin(appearance, nullptr, nullptr, true);
  while (const Element* const element = reader.Next()) {
    if (element->GetType() == Element::e_form) content += "+ ";
    if (element->GetType() == Element::e_path && !element->IsClippingPath()) content += "# ";
    if (element->GetType() != Element::e_text) continue;
    const Matrix2D& place = element->GetTextMatrix();
    // Places and sizes are rounded to whole units, so a shift of less than half a unit can go
    // unnoticed.
    content += element->GetTextString().ConvertToUtf8() + '@' + std::to_string(std::lround(place.m_h)) + ',' +
               std::to_string(std::lround(place.m_v)) + '/' +
               std::to_string(std::lround(element->GetGState().GetFontSize())) + ' ';
  }
  return content;
}

TEST(FieldAppearance, ShowsTheValueWhereItBelongs) {
  // The places follow from the box and the widths of the letters. In Helvetica at size 10, "ab" is
  // 11.12 wide: centred in 100 it starts at 44.44, and at the right without a border at 88.88.
  // With /MaxLen 5 each letter has a cell of 20 and is centred there: 7.22 and 27.22, or 67.22 and
  // 87.22 when two letters stand in the last two cells. For the field turned by 90 degrees, places
  // are those of the upright box, 20 wide and 100 high. Lists start with the first selected
  // option, and each "#" is the bar behind one.
  const struct {
    const char *field, *content;
  } kCases[] = {
      {"/FT /Tx /V (ab)", "ab@1,3/17 "},
      {"/FT /Tx /V (ab) /DA (/Helv 10 Tf)", "ab@1,6/10 "},
      {"/FT /Tx /V (ab) /DA (/Helv 10 Tf) /Q 1", "ab@44,6/10 "},
      {"/FT /Tx /V (ab) /DA (/Helv 10 Tf) /Q 2 /BS <</W 0>>", "ab@89,6/10 "},
      {"/FT /Tx /V (ab) /DA (/Helv 10 Tf) /Ff 8192", "**@1,6/10 "},
      {"/FT /Tx /V (ab) /DA (/Helv 10 Tf) /Ff 16777216 /MaxLen 5", "a@7,6/10 b@27,6/10 "},
      {"/FT /Tx /V (ab) /DA (/Helv 10 Tf) /Ff 16777216 /MaxLen 5 /Q 2", "a@67,6/10 b@87,6/10 "},
      {"/FT /Tx /V (ab) /DA (damaged", "ab@1,3/17 "},
      {"/FT /Tx /V (a\\nb)", "a b@1,3/17 "},
      {"/FT /Tx /V (a\\r\\nb) /Ff 4096 /Rect [0 0 50 60] /DA (/Helv 10 Tf)", "a@3,48/10 b@3,36/10 "},
      {"/FT /Tx /V (one) /MK <</R 90>> /DA (/Helv 10 Tf)", "one@1,46/10 "},
      {"/FT /Tx /V /name", ""},
      {"/FT /Ch /Ff 131072 /V (g) /Opt [[(g) (green)]] /DA (/Helv 10 Tf)", "green@1,6/10 "},
      {"/FT /Ch /V (c) /Opt [(a) (b) (c) (d)] /DA (/Helv 10 Tf)", "# c@3,7/10 d@3,-6/10 "},
      {"/FT /Ch /V [(d) (b)] /Opt [(a) (b) (c) (d)] /DA (/Helv 10 Tf) /Rect [0 0 50 50]",
       "# # b@3,37/10 c@3,25/10 d@3,13/10 "},
      {"/FT /Tx /V (1234.5) /DA (/Helv 10 Tf) /AA <</F <</JS (AFNumber_Format\\(2, 0, 0, 0, \"\\\\u20AC\", "
       "true\\))>>>>",
       "\u20AC1,234.50@1,6/10 "},
  };
  for (const auto& c : kCases) {
    // A new document for each case, so that no field meets another of the same name.
    TestForm form;
    SDF::Obj& field = form.Add(c.field);
    RefreshFieldAppearance(Field(&field));
    const SDF::Obj* const appearance = field.FindObjWithPath("AP/N");
    // Ends the whole test when there is no appearance, as the next line dereferences it.
    ASSERT_TRUE(appearance) << c.field;
    EXPECT_EQ(Describe(*field.FindObjWithPath("AP/N")), c.content) << c.field;
  }
}

// Goes through the annotation, not the field: without /T the dictionary is still a widget with a
// type and a value, which is enough to draw it.
TEST(FieldAppearance, FieldsWithoutANameShowTheirValuesToo) {
  TestForm form;
  SDF::Obj& field = form.Add("/FT /Tx /V (ab) /DA (/Helv 10 Tf)");
  field.Erase("T");
  RefreshAppearance(Annot(&field));
  ASSERT_TRUE(field.FindObjWithPath("AP/N"));
  EXPECT_EQ(Describe(*field.FindObjWithPath("AP/N")), "ab@1,6/10 ");
}

// The field has no value and no background, so the frame alone paints: the one stroked element is
// the line, and the two filled ones are the shades.
TEST(FieldAppearance, RaisedBordersHaveALineAndTwoShades) {
  TestForm form;
  SDF::Obj& field = form.Add("/FT /Tx /MK <</BC [0]>> /BS <</S /B /W 2>>");
  RefreshFieldAppearance(Field(&field));
  ElementReader reader;
  reader.Begin(*field.FindObjWithPath("AP/N"), nullptr);
  int lines = 0, shades = 0;
  while (const Element* const element = reader.Next()) {
    lines += element->IsStroked();
    shades += element->IsFilled();
  }
  EXPECT_EQ(lines, 1);
  EXPECT_EQ(shades, 2);
}

// The flag 32768 makes a button a radio button. Its border starts with a moveto, as a round path
// does, while that of a check box is a rectangle. Both have states, hence the path down to /Off,
// and /BC makes the border the first element.
TEST(FieldAppearance, OnlyRadioButtonsAreRound) {
  for (const auto& [flags, first_step] : {std::pair{"0", e_rect}, {"32768", e_moveto}}) {
    TestForm form;
    SDF::Obj& button = form.Add("/FT /Btn /MK <</BC [0] /CA (l)>> /Ff " + std::string(flags));
    RefreshAppearance(Annot(&button));
    ElementReader reader;
    reader.Begin(*button.FindObjWithPath("AP/N/Off"), nullptr);
    EXPECT_EQ(reader.Next()->GetPathTypes()[0], first_step) << flags;
  }
}

// The number of paths tells what happened to the old appearance. A new frame has only the border
// of /BC, one "#", so the old ones with two rectangles give "# # " when these are kept and "# "
// when all is drawn anew. In the last case the narrow clip ends with its Q before the text begins,
// so it doesn't count, and the clip that does apply leaves the text its room.
TEST(FieldAppearance, OnlyTheTextOfOtherProgramsIsReplaced) {
  const struct {
    const char *appearance, *content;
  } kCases[] = {
      {"1 0 0 rg 0 0 100 20 re f /Tx BMC q 1 1 98 18 re W n BT /F 9 Tf (old) Tj ET Q EMC 0 0 1 1 re f", "# ab@1,6/10 "},
      {"0 0 100 20 re f BT /F 9 Tf (old) Tj ET", "# ab@1,6/10 "},
      {"/Tx BMC 0 0 50 20 re f", "# ab@1,6/10 "},  // a border among the text is drawn anew
      // So is an appearance in which the text would be displaced or cut off.
      {"0 0 9 9 re f 0 0 9 9 re f 1 0 0 1 0 12 cm /Tx BMC q BT /F 9 Tf (old) Tj ET Q EMC", "# ab@1,6/10 "},
      {"0 0 9 9 re f 0 0 9 9 re f q 1 1 50 18 re W n /Tx BMC BT /F 9 Tf (old) Tj ET EMC Q", "# ab@1,6/10 "},
      {"0 0 9 9 re f 0 0 9 9 re f q 9 9 1 1 re W n Q q 1 1 98 18 re W n /Tx BMC BT (old) Tj ET EMC Q",
       "# # ab@1,6/10 "},
  };
  for (const auto& c : kCases) {
    TestForm form;
    SDF::Obj& field = form.Add("/FT /Tx /V (ab) /DA (/Helv 10 Tf) /MK <</BC [0]>>");
    SDF::Obj* const old = form.MakeStream("/Subtype /Form /BBox [0 0 100 20]", c.appearance);
    field.PutDict("AP")->PutCopy("N", *old);
    RefreshFieldAppearance(Field(&field));
    // Even when parts of the old appearance live on, they do so in another stream.
    EXPECT_NE(field.FindObjWithPath("AP/N"), old);
    EXPECT_EQ(Describe(*field.FindObjWithPath("AP/N")), c.content) << c.appearance;
  }
}

// The private letter U+E123 is in no font but that of the old appearance.
TEST(FieldAppearance, LettersThatNoFontHasStayUntilTheValueChanges) {
  // The old font gives code 65 the name /uniE123, so its (A) shows just the value of the field.
  // Drawing that anew would lose the letter, hence the same stream has to stay.
  TestForm form;
  SDF::Obj& field = form.Add("/FT /Tx /V <FEFFE123>");
  SDF::Obj* const old = form.MakeStream(
      "/Subtype /Form /BBox [0 0 100 50] /Resources <</Font <</F <</Subtype /Type3 /FontBBox [0 0 1 1] /FontMatrix [1 "
      "0 0 1 0 0] /CharProcs <<>> /FirstChar 65 /LastChar 65 /Widths [1] /Encoding <</Differences [65 "
      "/uniE123]>>>>>>>>",
      "/Tx BMC BT /F 12 Tf (A) Tj ET EMC");
  field.PutDict("AP")->PutCopy("N", *old);
  RefreshFieldAppearance(Field(&field));
  EXPECT_EQ(field.FindObjWithPath("AP/N"), old);
  // Now the value has two letters and the old appearance only one, so it no longer shows the value
  // and must go, even though no font has the letter.
  ChangeField(Field(&field), UString(u"\xE123\xE123"));
  RefreshFieldAppearance(Field(&field));
  EXPECT_NE(field.FindObjWithPath("AP/N"), old);
}

TEST(FieldAppearance, ScriptsMayWantNoText) {
  TestForm form;
  SDF::Obj& field = form.Add("/FT /Tx /V (0) /AA <</F <</S /JavaScript /JS (event.value = '')>>>>");
  // Both rounds use the same field: the second has to replace the empty appearance that the script
  // led to by one with the plain value. Ending with false also leaves scripts off for later tests.
  for (const bool runs_scripts : {true, false}) {
    Lumosa::GetSwitches().m_javascript = runs_scripts;
    RefreshFieldAppearance(Field(&field));
    EXPECT_EQ(Describe(*field.FindObjWithPath("AP/N")), runs_scripts ? "" : "0@1,3/17 ");
  }
}

TEST(FieldAppearance, CaptionsHaveLines) {
  // A line break, be it \n or \r\n, starts a new line in each of these. The drawn line lies at a
  // height of 10: with /CP /Top both lines of text stand above it, at 23 and 12, and it stays in
  // one piece; otherwise they stand at 13 and 2, across it, and it is drawn as two pieces.
  const struct {
    const char *annot, *content;
  } kCases[] = {
      {"/FT /Btn /Ff 65536 /MK <</CA (one\\nfour)>> /Rect [0 0 100 40]", "one@34,24/18 four@33,3/18 "},
      {"/Subtype /Line /L [0 10 100 10] /Cap true /CP /Top /C [0] /Contents (one\\r\\nfour)",
       "one@42,23/9 four@42,12/9 # "},
      {"/Subtype /Line /L [0 10 100 10] /Cap true /C [0] /Contents (one\\nfour)", "one@42,13/9 four@42,2/9 # # "},
  };
  for (const auto& c : kCases) {
    TestForm form;
    SDF::Obj& annot = form.Add(c.annot);
    RefreshAppearance(Annot(&annot));
    EXPECT_EQ(Describe(*annot.FindObjWithPath("AP/N")), c.content) << c.annot;
  }
}

TEST(FieldAppearance, CalculatedValuesShowAtOnce) {
  TestForm form;
  SDF::Obj& part = form.Add("/T (part) /FT /Tx");
  SDF::Obj& total = form.Add(
      "/T (total) /FT /Tx /DA (/Helv 10 Tf) /AA <</C <</S /JavaScript /JS (event.value = getField\\('part'\\).value * "
      "2)>>>>");
  // Being in /CO is what makes a field take part in calculations. Nothing below refreshes the
  // total by itself: ChangeField on the other field has to run the script, store 4 * 2 and draw
  // the result.
  SDF::FindDict(form.pdf.GetRoot(), "AcroForm")->PutArray("CO")->PushBack(&total);
  Lumosa::GetSwitches().m_javascript = true;
  ChangeField(Field(&part), UString(u"4"));
  Lumosa::GetSwitches().m_javascript = false;
  EXPECT_EQ(Describe(*total.FindObjWithPath("AP/N")), "8@1,6/10 ");
}

TEST(FieldAppearance, NewColoursShow) {
  TestForm form;
  SDF::Obj& field = form.Add("/FT /Tx /V (ab) /DA (/Helv 10 Tf)");
  RefreshFieldAppearance(Field(&field));
  EXPECT_EQ(Describe(*field.FindObjWithPath("AP/N")), "ab@1,6/10 ");
  // The appearance from the first refresh still shows the right value, but not the new background.
  // The second refresh must notice that, which the added "#" proves.
  Widget(&field).SetBackgroundColor(ColorPt(1, 1, 0), 3);
  RefreshFieldAppearance(Field(&field));
  EXPECT_EQ(Describe(*field.FindObjWithPath("AP/N")), "# ab@1,6/10 ");
}

// What these look like doesn't matter, only that drawing ends and leaves an appearance. Sizes
// reach from 0.001 to 1e30, and 2147483647 cells are the most that an int holds, so a loop over
// cells or a count plus one would show here.
TEST(FieldAppearance, HostileNumbersEnd) {
  const char* const kFields[] = {
      "/FT /Tx /Ff 4096 /V (a b) /Rect [0 0 1e30 1e30]",
      "/FT /Tx /Ff 4096 /V (a b) /Rect [0 0 0.001 0.001]",
      "/FT /Tx /V (a b) /DA (/Helv 1e30 Tf) /Ff 4096",
      "/FT /Tx /V (a b) /DA (/Helv -1 Tf) /Ff 16777216 /MaxLen 2147483647",
      "/FT /Ch /V (a) /Opt [(a) 5 [(b)]] /Rect [0 0 1e30 1e30] /BS <</W 1e30>>",
      "/FT /Btn /Ff 65536 /MK <</CA (x)>> /Rect [0 0 1.0001 1.0001]",
  };
  for (const char* const entries : kFields) {
    TestForm form;
    SDF::Obj& field = form.Add(entries);
    RefreshAppearance(Annot(&field));
    EXPECT_TRUE(field.FindObjWithPath("AP/N")) << entries;
  }
}

// The flags are 131072 + 262144, a combo box that takes typed text. Its value is none of the
// options, so removing one of them must leave it alone.
TEST(ChoiceWidget, TypedTextOutlivesOptions) {
  TestForm form;
  const Widget combo(&form.Add("/FT /Ch /Ff 393216 /V (typed) /Opt [(a) (b)]"));
  RemoveOption(combo, UString(u"a"));
  EXPECT_EQ(GetSelectedOption(combo).ConvertToUtf8(), "typed");
}

TEST(FormRefresh, ButtonsFollowTheirValue) {
  TestForm form;
  SDF::Obj& check = form.Add("/FT /Btn /V /On /AS /Off");
  SDF::Obj* const appearance = form.MakeStream("/Subtype /Form /BBox [0 0 1 1]", "");
  // The appearance may be empty, since only its key counts: /AS can become /On because there is a
  // state of that name.
  check.PutDict("AP")->PutDict("N")->PutCopy("On", *appearance);
  RefreshFieldAppearances(form.pdf);
  EXPECT_TRUE(check.FindObj("AS")->IsName("On"));
}

// RefreshNeedAppearances keeps an appearance that already shows what the field holds,
// RefreshFieldAppearances replaces it in any case. Spaces don't count in the comparison: (a) and
// (b), shown one after the other, pass for the value "a b". Missing borders and selection bars do
// count, but a push button keeps even an empty appearance.
TEST(FormRefresh, WhatShowsTheValueStaysUnlessAllIsToBeDrawnAnew) {
  const struct {
    const char *field, *text;
    bool stays;
  } kCases[] = {
      {"/FT /Tx /V (a b) /MK <</BC [0]>>", "BT /F 9 Tf 9 9 Td (a) Tj (b) Tj ET", true},
      {"/FT /Tx /V (new)", "BT /F 9 Tf 9 9 Td (old) Tj ET", false},
      {"/FT /Tx /MK <</BC [0]>>", "", false},
      {"/FT /Ch /V (a) /Opt [(a)]", "BT /F 9 Tf 9 9 Td (a) Tj ET", false},  // which needs a bar
      {"/FT /Btn /Ff 65536 /MK <</CA (Send)>>", "", true},
  };
  for (const auto& c : kCases) {
    TestForm form;
    SDF::Obj& field = form.Add(c.field);
    SDF::Obj* const old = form.MakeStream("/Subtype /Form /BBox [0 0 100 20]", c.text);
    field.PutDict("AP")->Put("N", old);
    form.pdf.GetAcroForm()->PutBool("NeedAppearances", true);
    RefreshNeedAppearances(form.pdf);
    EXPECT_EQ(field.FindObjWithPath("AP/N") == old, c.stays) << c.field;
    RefreshFieldAppearances(form.pdf);
    EXPECT_NE(field.FindObjWithPath("AP/N"), old) << c.field;
  }
}

// The common value is the first that there is: the first field has none, so "Ann" wins over "Bob".
// The button has the same name but another type and stays apart.
TEST(FormRefresh, FieldsOfOneNameAndTypeBecomeOne) {
  TestForm form;
  SDF::Obj& first = form.Add("/T (name) /FT /Tx");
  SDF::Obj& second = form.Add("/T (name) /FT /Tx /V (Ann)");
  SDF::Obj& third = form.Add("/T (name) /FT /Tx /V (Bob)");
  SDF::Obj& other = form.Add("/T (name) /FT /Btn /V /On");
  SDF::Obj& order = *form.pdf.GetAcroForm()->PutArray("CO");
  // The order holds first, other and third. The first and the third turn into the same parent,
  // which may be listed once only, so two entries remain and the parent takes the place of the
  // first.
  for (SDF::Obj* const field : {&first, &other, &third}) order.PushBack(field);
  RefreshFieldAppearances(form.pdf);
  for (SDF::Obj* const widget : {&first, &second, &third}) {
    EXPECT_EQ(widget->FindObjWithPath("Parent/V")->GetUTF8String(), "Ann");
    EXPECT_EQ(Describe(*widget->FindObjWithPath("AP/N")), "Ann@1,3/17 ");
  }
  EXPECT_EQ(first.FindObjWithPath("Parent/Kids")->Size(), 3u);
  EXPECT_TRUE(other.FindObj("V")->IsName("On"));
  ASSERT_EQ(order.Size(), 2u);
  EXPECT_EQ(order.GetAt(0), first.FindObj("Parent"));
}

TEST(FormRefresh, DirectFieldsJoinOthers) {
  TestForm form;
  SDF::Obj& field = form.Add("/FT /Tx /V (x)");
  SDF::Obj& direct = *form.pdf.GetAcroForm()->FindObj("Fields")->PushBackDict();
  // The copy includes /T, so both have the same name and type and are merged. The second one lies
  // directly in the array and has no object of its own until then.
  for (const SDF::DictEntry entry : field.Entries()) direct.PutCopy(*entry.key, *entry.value);
  RefreshFieldAppearances(form.pdf);
  const SDF::Obj* const widgets = field.FindObjWithPath("Parent/Kids");
  ASSERT_TRUE(widgets && widgets->Size() == 2);
  EXPECT_TRUE(widgets->GetAt(1)->FindObjWithPath("AP/N"));
}

// Drawing for display must not count as a change of the document, or a save would write more than
// the user changed. So the appearance is there, but no object and no table is marked.
TEST(FormRefresh, UpdatesKeepWhatWasSigned) {
  TestForm form;
  SDF::Obj& field = form.Add("/FT /Tx /V (new)");
  // The names are set afterwards to differ from "field", so that no fields are merged.
  form.Add("/FT /Btn /Kids [<</Subtype /Widget>>]").PutName("T", "button");  // with a widget that doesn't know it
  form.Add("/FT /Sig /V <</Contents (signature)>> /Kids [<</Subtype /Widget>>]").PutName("T", "signature");
  form.pdf.GetAcroForm()->PutBool("NeedAppearances", true);
  // Must come after all of the setup, which itself marks the document as modified.
  form.pdf.GetDocument().xref.ClearModified();  // as if just opened
  RefreshNeedAppearances(form.pdf);
  RefreshNeedAppearances(form.pdf);  // as when somebody gives the password twice
  EXPECT_EQ(Describe(*field.FindObjWithPath("AP/N")), "new@1,3/17 ");
  EXPECT_FALSE(field.IsDirty() || form.pdf.GetAcroForm()->IsDirty());
  EXPECT_FALSE(form.pdf.GetDocument().xref.IsModified()) << "a save would write the file anew";
  EXPECT_TRUE(form.pdf.GetAcroForm()->FindObj("NeedAppearances")->GetBool()) << "for other programs";
}

// The first field names a parent that doesn't list it among its kids. The sound one comes last, so
// it gets its appearance only if the trouble with those before it doesn't end the whole run.
TEST(FormRefresh, DamagedFieldsCostThemselvesOnly) {
  TestForm form;
  SDF::Obj& widget = form.Add("/V (x)");
  widget.Erase("T");
  widget.Put("Parent", form.Make("<</T (elsewhere) /FT /Tx>>"));  // which has no kids
  form.Add("/FT /Tx /V (x)").PutName("T", "name");
  SDF::Obj& sound = form.Add("/FT /Tx /V (x)");
  RefreshFieldAppearances(form.pdf);
  EXPECT_TRUE(sound.FindObjWithPath("AP/N"));
}

}  // namespace
}  // namespace qox::PDF

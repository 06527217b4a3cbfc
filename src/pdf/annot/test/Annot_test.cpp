#include "pdf/annot/Annot.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/streams/FilterRW.h"
#include "io/streams/MemoryFilter.h"
#include "pdf/annot/Markup.h"
#include "pdf/annot/Widget.h"
#include "pdf/doc/Page.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

std::string Entry(const Annot& annot, const char* path) {
  const SDF::Obj* const value = annot.GetSDFObj()->FindObjWithPath(path);
  if (!value) return "-";
  Filters::MemoryFilter text(256, false);
  Filters::FilterWriter out(text);
  value->GetDirect()->Write(out);
  out.ReturnWindow();
  return std::string(reinterpret_cast<const char*>(text.GetBuffer()), text.Count());
}

TEST(Annot, ANewOneHasWhatViewersAndEditorsNeed) {
  const TextObjects objects;
  const Annot note = Annot::Create(*objects.doc, Annot::e_redact, {100, 50, 10, 20});
  EXPECT_EQ(Entry(note, "Rect"), "[10 20 100 50]");
  EXPECT_EQ(note.GetType(), Annot::e_redact);
  EXPECT_TRUE(note.GetFlag(Annot::e_print));
  EXPECT_EQ(note.GetUniqueID()->Size(), 36u);
  EXPECT_TRUE(Markup(note).GetCreationDates().IsValid());
  EXPECT_EQ(Entry(Annot::Create(*objects.doc, Annot::e_watermark, {}), "CreationDate"), "-");
}

TEST(Annot, ReadsBordersOfBothKinds) {
  const struct {
    const char* entries;
    BorderStyle border;
  } kCases[] = {
      {"", {}},
      {"/Border [0 0 2 [3 -1 2]]", {.width = 2, .dash = {3, 2}}},
      {"/Border [0 0 2 [0 0]]", {.width = 0}},
      {"/Border [0 0 2 []]", {.width = 2}},
      {"/Border [0 0 2 5]", {.width = 0}},
      {"/Border [1 2 3] /BS <</W 5 /S /D /D [2 1]>>", {BorderStyle::e_dashed, 1, 2, 5, {2, 1}}},
  };
  TextObjects objects;
  for (const auto& c : kCases)
    EXPECT_EQ(Annot(objects.Make(std::string("<<") + c.entries + ">>")).GetBorderStyle(), c.border) << c.entries;
}

TEST(Annot, ARedactionsColourAndItsLayerShareAnEntry) {
  TextObjects objects;
  Annot redaction(objects.Make("<</Subtype /Redact>>"));
  redaction.SetColor(ColorPt(1, 0, 0));
  EXPECT_EQ(Entry(redaction, "OC"), "[1 0 0]");
  EXPECT_EQ(redaction.GetOptionalContent(), nullptr);
  redaction.SetOptionalContent(objects.Make("<</Type /OCG>>"));
  EXPECT_EQ(redaction.GetColor()[0], 1);
  redaction.SetColor(ColorPt(0, 1, 0));
  EXPECT_EQ(Entry(redaction, "OC/Type"), "/OCG");
  EXPECT_EQ(redaction.GetColorAsRGB()[1], 1);
}

TEST(Annot, ANewTextRemovesWhatStillShowsTheOldOne) {
  TextObjects objects;
  SDF::Obj* const note = objects.Make(
      "<</Subtype /FreeText /RC (<p>a &amp; b</p><p>c</p>) /QoxCustomData "
      "({\"qox-wrapped-text-lines\":\"x\",\"mine\":\"y\"})>>");
  Annot popup(objects.Make("<</Subtype /Popup>>"));
  popup.GetSDFObj()->PutCopy("Parent", *note);
  EXPECT_EQ(popup.GetContents(), UString(u"a & b\rc"));
  popup.SetContents(UString(u"a & b\rc"));
  EXPECT_NE(Entry(Annot(note), "RC"), "-");
  popup.SetContents(UString(u"c"));
  EXPECT_EQ(Entry(Annot(note), "RC"), "-");
  EXPECT_EQ(Entry(popup, "Contents"), "-");
  EXPECT_EQ(Annot(note).GetCustomData(u"mine"), UString(u"y"));
  EXPECT_TRUE(Annot(note).GetCustomData(kWrappedLines).Empty());
  note->PutCopy("Parent", *popup.GetSDFObj());  // each the other's parent
  note->PutName("Subtype", "Popup");
  popup.SetContents(UString(u"d"));
}

TEST(Annot, TheStateChoosesTheAppearance) {
  const struct {
    const char *entries, *wanted, *drawn;  // the keys of the forms, or "-"
  } kCases[] = {
      {"/AS /b", "b", "b"},
      {"/AS /c", "-", "-"},
      {"", "a", "-"},
      {"/Subtype /Widget /T (x) /FT /Btn /V /b /AS /a", "b", "a"},
      {"/Subtype /Widget /T (x) /FT /Btn /V /Off /AS /a", "-", "a"},
  };
  TextObjects objects;
  SDF::Obj *const a = objects.MakeStream("", "a"), *const b = objects.MakeStream("", "b");
  for (const auto& c : kCases) {
    Annot annot(objects.Make(std::string("<<") + c.entries + ">>"));
    annot.SetAppearance(*b, Annot::e_normal, "b");
    if (std::string_view(c.entries).find("/V") == std::string_view::npos)
      annot.SetAppearance(*a, Annot::e_normal, "a");
    else
      annot.SetAppearance(*a, Annot::e_normal, "off");
    const auto name = [&](const SDF::Obj* form) { return !form ? "-" : form->IsEqual(a) ? "a" : "b"; };
    EXPECT_STREQ(name(annot.GetAppearance()), c.wanted) << c.entries;
    if (std::string_view(c.entries).find("/V") == std::string_view::npos) {
      EXPECT_STREQ(name(annot.FindAppearance()), c.drawn) << c.entries;
    }
  }
}

TEST(Annot, KeepsItsAnchorWithinReach) {
  TextObjects objects;
  Annot note(objects.Make("<<>>"));
  EXPECT_EQ(note.GetAnchorPosition(), (Point{0, 1}));
  note.SetAnchorPosition({0.5, 0.25});
  EXPECT_EQ(note.GetAnchorPosition(), (Point{0.5, 0.25}));
  EXPECT_THROW(note.SetAnchorPosition({6, 0}), Common::Exception);
  note.SetCustomData(kAnchor, UString(u"{\"x\":6,\"y\":-5}"));
  EXPECT_EQ(note.GetAnchorPosition(), (Point{1, 0}));
  note.DeleteCustomData(kAnchor);
  EXPECT_EQ(Entry(note, "QoxCustomData"), "-");
}

TEST(Annot, IsFoundOnItsPageByItsObjectAndByItsValue) {
  TextObjects objects;
  Page page(objects.Make("<</Type /Page /Annots [<</Subtype /Link>>]>>"));
  const Annot note = Annot::Create(*objects.doc, Annot::e_square, {0, 0, 9, 9});
  EXPECT_EQ(page.FindAnnot(*note.GetSDFObj()), SIZE_MAX);
  page.AnnotInsert(1, note.GetSDFObj());
  EXPECT_EQ(page.FindAnnot(*page.GetAnnot(0)), 0u);
  EXPECT_EQ(page.FindAnnot(*note.GetSDFObj()), 1u);
  EXPECT_EQ(page.FindAnnot(*note.GetSDFObj()->GetDirect()), 1u);
}

TEST(Annot, GrowsWithItsPageInAllItsParts) {
  TextObjects objects;
  Page page(objects.Make("<</Type /Page /Annots [<</Subtype /Ink /Rect [0 0 9 9] /InkList [[1 2] [3 4]]>>]>>"));
  page.GetSDFObj()->PutCopy("Contents", *objects.MakeStream("", " "));
  page.Scale(2);
  EXPECT_EQ(Entry(Annot(page.GetAnnot(0)), "Rect") + Entry(Annot(page.GetAnnot(0)), "InkList"),
            "[0 0 18 18][[2 4] [6 8]]");
}

TEST(Widget, ReadingTheIconFitMovesNoIcon) {
  TextObjects objects;
  Widget widget(objects.Make("<<>>"));
  EXPECT_EQ(widget.GetIconFit().left, 0.5);
  EXPECT_EQ(Entry(widget, "MK"), "-");
  widget.SetVIconLeftOver(1);
  EXPECT_EQ(Entry(widget, "MK/IF/A"), "[0.5 1]");
}

TEST(Markup, TheContentKeepsItsPlace) {
  TextObjects objects;
  Markup square(objects.Make("<</Subtype /Square /Rect [0 0 100 100] /RD [10 10 10 10]>>"));
  ResizeMarkup(square, {0, 0, 200, 100});
  EXPECT_EQ(Entry(square, "RD"), "[20 10 20 10]");
  IncludeInRect(square, {-5, 0, 0, 0});
  EXPECT_EQ(Entry(square, "Rect") + Entry(square, "RD"), "[-5 0 200 100][25 10 20 10]");
  square.SetPadding({});
  square.SetRect({});
  ResizeMarkup(square, {10, 10, 20, 20});
  EXPECT_EQ(square.GetRect().x1, 10);
}

}  // namespace
}  // namespace qox::PDF

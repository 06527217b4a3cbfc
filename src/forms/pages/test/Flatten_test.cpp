/*
 * Tests flattening, which draws annotations into the page content and takes them out of the page's
 * list. Each test builds a small document with TestPage, flattens by annotation, field, page or
 * document, and then looks at what is left: the boxes of the forms drawn, the number of
 * annotations, and the entries of the form. Popups, shared lists, fields with several widgets and
 * layers have tests of their own.
 */
#include "forms/pages/Flatten.h"

#include <gtest/gtest.h>

#include "pdf/content/ElementReader.h"
#include "sdf/doc/Document.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF {
namespace {

// A page of 100 by 200 points, and the boxes on it where it shows forms.
struct TestPage : TextObjects {
  // Lets the inherited Make and MakeStream create their objects in the document of `pdf`, so that
  // annotations and page belong together. The members are ready by then, as they are initialized
  // before this body runs.
  TestPage() {
    doc = pdf.GetHandle();
    pdf.PagePushBack(page);
  }
  Annot Add(const std::string& entries) {
    SDF::Obj* const annot = Make("<</Rect [10 20 50 40]" + entries + ">>");
    page.AnnotInsert(page.GetNumAnnots(), annot, false);
    return Annot(annot);
  }
  // Lists the corners of the forms on the page in drawing order, rounded to whole points, with a
  // space after each number. An empty string means that no form was drawn.
  std::string Boxes() {
    std::string boxes;
    ElementReader reader;
    reader.Begin(page);
    while (const Element* const element = reader.Next()) {
      Rect box;
      if (element->GetType() != Element::e_form || !element->GetBBox(box)) continue;
      for (const double side : {box.x1, box.y1, box.x2, box.y2}) boxes += std::to_string(std::lround(side)) + ' ';
    }
    return boxes;
  }

  // Has to stay before `page`, whose initializer calls it.
  PDFDoc pdf;
  Page page = pdf.PageCreate({0, 0, 100, 200});
};

TEST(Flatten, AppearancesStayWhereViewersShowThem) {
  const struct {
    const char* entries;
    PageRotate rotation;
    const char* boxes;
  } kCases[] = {
      {"/Subtype /Stamp", PageRotate::none, "10 20 50 40 "},
      {"/Subtype /Stamp", PageRotate::quarter, "10 20 50 40 "},
      {"/Subtype /Stamp /F 16", PageRotate::quarter, "10 40 30 80 "},  // upright, from its upper left corner on
      {"/Subtype /Text /Name /Comment /F 28", PageRotate::none, "10 20 30 40 "},  // an icon of a fixed size
      {"/Subtype /Text /Name /Note /F 4", PageRotate::none, "10 20 50 40 "},
      {"/Subtype /Stamp /F 2", PageRotate::none, ""},
      {"/Subtype /Stamp /F 32", PageRotate::none, ""},  // neither on the screen nor in print
      {"/Subtype /Text /IRT 1 0 R", PageRotate::none, ""},
  };
  for (const auto& c : kCases) {
    TestPage page;
    page.page.SetRotation(c.rotation);
    Annot annot = page.Add(c.entries);
    // The matrix turns the form's unit box into one from 5 to 7 in both directions. The expected
    // boxes show that this result is fitted to the annotation's rectangle, whatever its own size
    // and place. In the upright case, the 40 by 20 rectangle hangs on its corner (10, 40) and
    // becomes 20 wide and 40 high.
    annot.SetAppearance(*page.MakeStream("/Subtype /Form /BBox [0 0 1 1] /Matrix [2 0 0 2 5 5]", "0 0 1 1 re f"));
    Flatten(annot, page.page);
    EXPECT_EQ(page.Boxes(), c.boxes) << c.entries;
    // Annotations that draw nothing leave the page as well.
    EXPECT_EQ(page.page.GetNumAnnots(), 0u) << c.entries;
  }
}

TEST(Flatten, APopupGoesWithTheLastNoteThatHasIt) {
  TestPage page;
  const Annot popup = page.Add("/Subtype /Popup");
  const Annot notes[] = {page.Add("/Subtype /Text"), page.Add("/Subtype /Square /C [0]")};
  for (const Annot& note : notes) note.GetSDFObj()->Put("Popup", popup.GetSDFObj());
  Flatten(notes[0], page.page);
  // The second note still refers to the popup, so both of them stay.
  EXPECT_EQ(page.page.GetNumAnnots(), 2u);
  Flatten(notes[1], page.page);
  EXPECT_EQ(page.page.GetNumAnnots(), 0u);
}

TEST(Flatten, TakesAllWidgetsOfAField) {
  TestPage page;
  SDF::Obj& field = *page.Make("<</FT /Tx /T (name)>>");
  SDF::Obj& kids = *field.PutArray("Kids");
  page.pdf.GetRoot()->PutDict("AcroForm")->PutArray("Fields")->PushBack(&field);
  for (const char* const appearance : {"0 0 1 1 re f", "0 0 2 2 re f"}) {
    Annot widget = page.Add("/Subtype /Widget");
    widget.SetAppearance(*page.MakeStream("/Subtype /Form /BBox [0 0 1 1]", appearance));
    // Field and widgets are linked both ways, by Parent and by Kids, as in a real form.
    widget.GetSDFObj()->Put("Parent", &field);
    kids.PushBack(widget.GetSDFObj());
  }
  Flatten(Field(&field), page.page);
  EXPECT_EQ(page.Boxes(), "10 20 50 40 10 20 50 40 ");
  EXPECT_EQ(page.page.GetNumAnnots(), 0u);
  // Once both widgets are gone, the field has to be out of the form's list, too.
  EXPECT_EQ(page.pdf.GetRoot()->FindObjWithPath("AcroForm/Fields")->Size(), 0u);
}

TEST(Flatten, TakesTheChosenKindsAndTheForm) {
  TestPage page;
  page.pdf.GetRoot()->PutDict("AcroForm");
  page.Add("/Subtype /Link");
  page.Add("/Subtype /Square /C [1 0 0]");
  page.Add("/Subtype /Widget");
  // A null entry in the list must not stop the flattening.
  page.page.GetAnnots()->PushBackNull();
  FlattenAnnotations(page.pdf, e_flatten_markups);
  EXPECT_EQ(page.Boxes(), "10 20 50 40 ");
  // The link and the widget are left; neither the square nor the null entry counts any more.
  EXPECT_EQ(page.page.GetNumAnnots(), 2u);
  EXPECT_TRUE(page.pdf.GetAcroForm());
  // Without any flag, the form and its widget still go, while the link stays.
  FlattenAnnotations(page.pdf, 0);
  EXPECT_EQ(page.page.GetNumAnnots(), 1u);
  EXPECT_FALSE(page.pdf.GetAcroForm());
}

TEST(Flatten, PagesMayShareTheirAnnotations) {
  TestPage page;
  page.Add("/Subtype /Square /C [1 0 0]");
  Page other = page.pdf.PageCreate({0, 0, 100, 100});
  // The other page uses the list of the first. Flattening the first page must not empty it, or the
  // square would vanish from a page that doesn't have it in its content.
  other.GetSDFObj()->Put("Annots", page.page.GetAnnots());
  FlattenPage(page.page, e_flatten_all);
  EXPECT_EQ(page.page.GetNumAnnots(), 0u);
  EXPECT_EQ(other.GetNumAnnots(), 1u);
}

TEST(Flatten, AFieldLeavesTheFormWithItsLastWidget) {
  TestPage page;
  SDF::Obj* const fields = page.pdf.GetRoot()->PutDict("AcroForm")->PutArray("Fields");
  SDF::Obj* const field = page.Make("<</T (name) /FT /Tx /V (secret)>>");
  fields->PushBack(field);
  SDF::Obj* const kids = field->PutArray("Kids");
  Annot widgets[] = {page.Add("/Subtype /Widget"), page.Add("/Subtype /Widget")};
  for (const Annot& widget : widgets) {
    widget.GetSDFObj()->Put("Parent", field);
    kids->PushBack(widget.GetSDFObj());
  }
  // The first widget leaves Kids, but the field stays in the form for the second. With the last
  // one, the field goes, too, and its value can no longer be reached through Fields.
  Flatten(widgets[0], page.page);
  EXPECT_EQ(kids->Size(), 1u);
  EXPECT_EQ(fields->Size(), 1u);
  Flatten(widgets[1], page.page);
  EXPECT_EQ(fields->Size(), 0u);
}

TEST(Flatten, WhatLiesOnALayerStaysOnIt) {
  TestPage page;
  SDF::Obj* const layer = page.Make("<</Type /OCG /Name (x)>>");
  Annot stamp = page.Add("/Subtype /Stamp");
  stamp.SetOptionalContent(layer);
  stamp.SetAppearance(*page.MakeStream("/Subtype /Form /BBox [0 0 1 1]", "0 0 1 1 re f"));
  Flatten(stamp, page.page);
  ElementReader reader;
  reader.Begin(page.page);
  const SDF::Obj* found = nullptr;
  while (const Element* const element = reader.Next())
    if (element->GetType() == Element::e_marked_content_begin) found = element->GetMCPropertyDict();
  ASSERT_TRUE(found);
  // The content drawn has to be marked with the stamp's layer, or hiding the layer would no longer
  // hide the stamp.
  EXPECT_TRUE(found->IsEqual(layer));
}

}  // namespace
}  // namespace qox::PDF

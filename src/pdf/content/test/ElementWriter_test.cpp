/*
 * Checks the content that the writer produces, mostly by passing on the elements of a reader and
 * comparing the text. A writer is begun on a document or on a page, takes elements, and finishes
 * with End; after that it can be begun again, and resources that it wrote before are used again.
 * On a page, the placement decides whether the old content is replaced or gets something above or
 * below it. The tests of CreatePageForm check how a whole page, with its annotations, becomes one
 * form.
 */
#include "pdf/content/ElementWriter.h"

#include <gtest/gtest.h>

#include "ContentTrace.h"
#include "pdf/annot/Annot.h"
#include "pdf/annot/PageForm.h"
#include "pdf/content/ElementBuilder.h"
#include "pdf/content/ElementReader.h"
#include "sdf/doc/Document.h"

namespace qox::PDF {
namespace {

// The content of a stream, or of an array of them. Lines end with "|".
std::string GetContent(const SDF::Obj& contents) {
  std::string text;
  if (contents.IsArray()) {
    for (size_t i = 0; i < contents.Size(); ++i) text += (i ? " + " : "") + GetContent(*contents.GetAt(i));
    return text;
  }
  const std::unique_ptr<Filters::Filter> data = contents.GetDecodedStream();
  Filters::FilterReader reader(*data);
  // Written lines end with a carriage return, which becomes the bar. Line feeds stay, so text
  // taken over from a page can be told from written lines.
  for (int c; (c = reader.Get()) >= 0;) text += c == '\r' ? '|' : static_cast<char>(c);
  return text;
}

// Begin gets no resources here, so the writer makes up names of its own, such as F0, G0 or Fm0.
std::string Copy(ContentDoc& doc, StringRef content) {
  ElementReaderImpl reader;
  reader.Begin(*doc.Stream(content), doc.resources);
  ElementWriter writer;
  writer.Begin(*doc.doc);
  while (Element* element = reader.Next()) writer.WriteElement(*element);
  return GetContent(*writer.End());
}

Page AddPage(PDFDoc& doc, SDF::Obj* contents) {
  const Page page = doc.PageCreate(Rect(0, 0, 612, 792));
  doc.PagePushBack(page);
  page.GetSDFObj()->Put("Contents", contents);
  return page;
}

TEST(ElementWriter, WritesWhatElementsChange) {
  ContentDoc doc;
  for (const char* name : {"Helv", "Cour"}) doc.AddFont(name);
  doc.Add("XObject", "Logo", doc.Form("0 0 1 1 re f"));
  doc.Add("ColorSpace", "Tint", new SDF::Array)->PushBackName("Pattern");
  SDF::Obj* half = doc.Add("ExtGState", "Half", doc.doc->CreateIndirectDict());
  half->PutNumber("ca", 0.5);
  half->PutName("BM", "Multiply");
  doc.Add("Properties", "Layer", doc.doc->CreateIndirectDict());
  const struct {
    // What is already in force isn't written again: the second 2 w is left out, and after Q the
    // old width needs no operator. Matrices are joined, so 5 5 moved inside a doubling becomes 10
    // 10. Strings in a row become one TJ: (a), (b) and (c) give (abc), and the 30 behind (d) goes
    // on to (e).
    const char *from, *to;
  } kCases[] = {
      {"2 w 0 0 9 9 re S 2 w 0 0 9 9 re S q 3 w 1 0 0 rg 0 0 m 1 1 l h B* Q 0 0 m 1 2 3 4 5 6 c W n",
       "2 w|0 0 9 9 re|S|0 0 9 9 re|S|q|1 0 0 rg|3 w|0 0 m|1 1 l|h|B*|Q|0 0 m|1 2 3 4 5 6 c|W|n|"},
      {"q 2 0 0 2 0 0 cm 1 0 0 1 5 5 cm /Logo Do Q /Logo Do", "q|2 0 0 2 10 10 cm|/Fm0 Do|Q|/Fm0 Do|"},
      {"/Half gs 0 0 1 1 re f q /Half gs 0 0 1 1 re f Q", "/G0 gs|0 0 1 1 re|f|q|0 0 1 1 re|f|Q|"},
      {"BT /Helv 12 Tf (a) Tj (b) Tj [(c) 120 (d) 30] TJ (e) Tj 14 TL T* 0 -12 Td /Cour 12 Tf (f) Tj /Helv 9 Tf (g) Tj "
       "ET",
       "BT|/F0 12 Tf|[(abc)120(d)30(e)] TJ|14 TL|T*|0 -12 Td|/F1 12 Tf|(f) Tj|/F0 9 Tf|(g) Tj|ET|"},
      {"BT 1 0 0 1 7 8 Tm /Helv 12 Tf (a) Tj ET", "BT|/F0 12 Tf|1 0 0 1 7 8 Tm|(a) Tj|ET|"},
      {"/P <</MCID 3>> BDC /OC /Layer BDC EMC /X MP EMC", "/P <</MCID 3>> BDC|/OC /Pr0 BDC|EMC|/X MP|EMC|"},
      {"[3 1] 2 d 0 0 1 1 re S [] 0 d 0 0 1 1 re S", "[3 1 ] 2 d|0 0 1 1 re|S|[] 0 d|0 0 1 1 re|S|"},
      {"BI /W 2 /H 1 /BPC 8 /CS /G /D [1 0] ID ab EI 0 0 1 1 re f",
       "BI|/W 2/H 1/BPC 8/CS /G|/D [1 0]|/Intent /RelativeColorimetric|ID|ab|EI|0 0 1 1 re|f|"},
  };
  for (const auto& c : kCases) EXPECT_EQ(Copy(doc, c.from), c.to) << c.from;
}

TEST(ElementWriter, EqualResourcesAreWrittenOnce) {
  PDFDoc doc;
  ElementBuilder builder;
  ElementWriter writer;
  SDF::Obj* used[2];
  for (SDF::Obj*& settings : used) {
    const Page page = AddPage(doc, doc.GetDocument().CreateIndirectStream("", 0, nullptr));
    writer.Begin(page, ContentPlacement::replacement);
    // Three rectangles but two opacities, so the page gets two entries. The builder carries the
    // opacity over to the rectangle that is created next, which is the one written.
    for (const double opacity : {0.5, 0.25, 0.5}) {
      builder.CreateRect(0, 0, 1, 1).GetGState().SetFillOpacity(opacity);
      writer.WriteElement(builder.CreateRect(0, 0, 1, 1));
    }
    writer.End();
    const SDF::Obj* names = page.GetResourceDict()->FindObj("ExtGState");
    EXPECT_EQ(names->Size(), 2u);
    settings = (*names->DictBegin()).value;
  }
  // Compares addresses: both pages must refer to the same object, not to equal ones.
  EXPECT_EQ(used[0], used[1]);
}

TEST(ElementWriter, NamesThatAreKeptStayReadable) {
  ContentDoc doc;
  doc.AddFont("My Font");
  ElementReaderImpl reader;
  reader.Begin(*doc.Stream("BT /My#20Font 12 Tf (a) Tj ET"), doc.resources);
  ElementWriter writer;
  // With resources given, their names are kept instead of F0. The space in the name must then be
  // written as #20, or the name would end at it.
  writer.Begin(*doc.doc, false, doc.resources);
  while (Element* element = reader.Next()) writer.WriteElement(*element);
  EXPECT_EQ(GetContent(*writer.End()), "BT|/My#20Font 12 Tf|(a) Tj|ET|");
}

TEST(ElementWriter, OverlaysLandWhereTheyBelong) {
  PDFDoc doc;
  SDF::Document& file = doc.GetDocument();
  // Content that leaves the state as it likes, shared by two pages
  const std::string old = "q 2 0 0 2 9 9 cm /Missing Do q /P BMC /OC /Hidden BDC EMC";
  // Both pages hold this very array. Wrapping the content of one page must therefore not add to
  // the array, or the sister would change too.
  SDF::Obj* shared = file.CreateIndirectArray();
  shared->PushBack(file.CreateIndirectStream(old.data(), old.size(), nullptr));
  Page page = AddPage(doc, shared);
  const Page sister = AddPage(doc, shared);
  page.SetRotation(PageRotate::quarter);
  ElementBuilder builder;
  ElementWriter writer;
  for (int i = 0; i < 2; ++i) {
    writer.Begin(page);
    // The place is meant on the page as it is seen. The matrix 0 1 -1 0 612 0 takes (10, 20) to
    // (592, 10) on the unturned page, 612 being its width.
    writer.WriteElement(builder.CreateRect(10, 20, 1, 1));
    writer.End();
  }
  writer.Begin(page, ContentPlacement::underlay, false);
  writer.End();
  const std::string stamp = " q|0 1 -1 0 612 0 cm|10 20 1 1 re|n| Q ";
  // The old content leaves two q and one mark open. One Q directly behind it and EMC, Q, Q before
  // the first stamp close these and the q put in front. The second overlay finds the page wrapped
  // and adds nothing but its stamp.
  EXPECT_EQ(GetContent(*page.GetContents()), " q| Q  +  q  + " + old + " +  Q  +  EMC| Q| Q|" + stamp + " + " + stamp);
  EXPECT_EQ(GetContent(*sister.GetContents()), old);

  // Content that nobody can read
  const Page damaged = AddPage(doc, file.CreateIndirectStream("q", 1, nullptr));
  damaged.GetContents()->PutName("Filter", "Unknown");
  writer.Begin(damaged);
  writer.End();
  // The four are q, the unreadable stream, Q and the new content.
  EXPECT_EQ(damaged.GetContents()->Size(), 4u);
}

// A "Q" too many does nothing on a page, and shall do nothing when more content is put around or behind it.
TEST(ElementWriter, WhatThePageRestoresTooOftenDisturbsNobody) {
  ContentDoc made;
  // The first Q of each stream and the last of the second have no q to go with, and become blanks.
  // The Q between ID and EI is a sample of the image and must stay.
  const char* const old[] = {"2 0 0 2 0 0 cm Q 0 0 1 1 re f q Q", "Q BI /W 1 /H 1 /BPC 8 /CS /G ID Q EI q Q Q"};
  SDF::Obj* streams = made.doc->CreateIndirectArray();
  for (const char* text : old) streams->PushBack(made.Stream(text));
  PDFDoc doc(made.doc);
  const Page page = AddPage(doc, streams);
  const std::string balanced = "2 0 0 2 0 0 cm   0 0 1 1 re f q Q\n  BI /W 1 /H 1 /BPC 8 /CS /G ID Q EI q Q  \n";
  EXPECT_TRUE(GetContent(CreatePageForm(page)).ends_with(balanced + "\nQ "));
  ElementWriter writer;
  writer.Begin(page);
  writer.End();
  EXPECT_EQ(GetContent(*page.GetContents()), " q  + " + balanced + " +  Q  +  q| Q ");
}

TEST(ElementWriter, FontsLearnTheCodesThatAreWritten) {
  ContentDoc doc;
  SDF::Obj* used = doc.AddFont("Helv")->PutArray("_Subst");
  Copy(doc, "BT /Helv 12 Tf (ba) Tj (b) Tj ET");
  // The codes are b and a; the second b adds nothing.
  EXPECT_EQ(used->Size(), 2u);
}

TEST(ElementWriter, ElementsThatAreLeftOutStillChangeTheState) {
  ContentDoc doc;
  ElementReaderImpl reader;
  reader.Begin(*doc.Stream("2 0 0 2 0 0 cm 3 w 0 0 1 1 re f 1 0 0 1 5 5 cm 0 0 2 2 re f 0 0 3 3 re f"), doc.resources);
  ElementWriter writer;
  writer.Begin(*doc.doc, false);
  // Nothing is written yet: the changes of both elements wait for the third. Its matrix joins the
  // two cm, and the width comes from the first.
  writer.QueueGStateChanges(*reader.Next());
  writer.QueueGStateChanges(*reader.Next());
  writer.WriteElement(*reader.Next());
  EXPECT_EQ(GetContent(*writer.End()), "2 0 0 2 10 10 cm|3 w|0 0 3 3 re|f|");

  // What was written of an element isn't written with it once more.
  ElementReader others;
  others.Begin(*doc.Stream("2 0 0 2 0 0 cm 3 w 0 0 1 1 re f 0 0 2 2 re f"), doc.resources);
  writer.Begin(*doc.doc, false);
  Element* element = others.Next();
  writer.WriteGStateChanges(*element);
  writer.WriteElement(*element);
  writer.WriteElement(*others.Next());
  EXPECT_EQ(GetContent(*writer.End()), "2 0 0 2 0 0 cm|3 w|0 0 1 1 re|f|0 0 2 2 re|f|");
}

TEST(PageForm, ClosesWhatThePageLeavesOpen) {
  PDFDoc doc;
  const std::string content = "q 2 0 0 2 0 0 cm /P BMC q % end";
  const Page page = AddPage(doc, doc.GetDocument().CreateIndirectStream(content.data(), content.size(), nullptr));
  // The content ends in a comment, so the closing operators need a new line. EMC ends the mark,
  // two Q belong to the page, and the third ends what the form itself began.
  EXPECT_TRUE(GetContent(CreatePageForm(page)).ends_with(content + "\nEMC Q Q Q "));
}

TEST(PageForm, LeavesOutDamagedAnnotations) {
  PDFDoc doc;
  Page page = AddPage(doc, doc.GetDocument().CreateIndirectStream("n", 1, nullptr));
  Annot damaged = Annot::Create(doc.GetDocument(), Annot::e_square, {10, 10, 50, 50});
  damaged.GetSDFObj()->PutArray("C")->PushBackName("red");
  page.AnnotInsert(0, damaged.GetSDFObj());
  page.AnnotInsert(1, Annot::Create(doc.GetDocument(), Annot::e_square, {10, 10, 50, 50}).GetSDFObj());
  const std::string content = GetContent(CreatePageForm(page));
  // Equal positions mean at most one Do, as both searches also agree when there is none. The next
  // check makes sure that there is one.
  EXPECT_EQ(content.find(" Do"), content.rfind(" Do"));
  EXPECT_TRUE(content.ends_with(" Do Q ")) << content;
}

// The copy of the page that the form is made of leaves nothing large behind.
TEST(PageForm, OfAnotherDocumentHasTheOnlyCopyOfTheContent) {
  ContentDoc made;
  SDF::Obj* shared = made.Stream("0 0 1 1 re f");
  // The same stream is content of the page and a form in its resources, so it must still have its
  // data after the page was copied.
  made.Add("XObject", "Again", shared)->PutName("Subtype", "Form");
  SDF::Obj* streams = made.doc->CreateIndirectArray();
  streams->PushBack(made.Stream("/Again Do"));
  streams->PushBack(shared);
  PDFDoc source(made.doc), target;
  const Page page = AddPage(source, streams);
  page.GetSDFObj()->Put("Resources", made.resources);
  const SDF::Obj& form = CreatePageForm(page, target);
  EXPECT_TRUE(GetContent(form).ends_with("/Again Do\n0 0 1 1 re f\n\nQ "));
  EXPECT_EQ(GetContent(*form.FindObjWithPath("Resources/XObject/Again")), "0 0 1 1 re f");
  int count = 0;
  for (const SDF::Indirect* object : target.GetDocument().xref)
    count += object && !object->IsFree() && object->GetDirect()->IsStream();
  // The new form and Again. The streams of the page itself are not left in the target.
  EXPECT_EQ(count, 2);
}

TEST(ElementWriter, FormsKeepTheResourcesOfTheirPage) {
  ContentDoc made;
  made.Add("XObject", "Form", made.Form("/Image Do"));
  made.Add("XObject", "Image", made.Stream(""))->PutName("Subtype", "Image");
  PDFDoc doc(made.doc);
  const Page page = AddPage(doc, made.Stream("/Form Do"));
  page.GetSDFObj()->Put("Resources", made.resources);
  ElementReaderImpl reader;
  ElementWriter writer;
  reader.Begin(page);
  writer.Begin(page, ContentPlacement::replacement);
  while (Element* element = reader.Next()) writer.WriteElement(*element);
  writer.End();
  reader.Begin(page);
  ASSERT_TRUE(reader.Next());
  reader.FormBegin();
  // The image is named just inside the form, not in the new content of the page, and must be found
  // all the same.
  EXPECT_EQ(ReadOn(reader), "image");
}

TEST(ElementWriter, LooksKeepWhatTheyUseOfTheirPage) {
  ContentDoc made;
  for (const char* const name : {"Used", "Use"}) made.Add("XObject", name, made.Stream(""));
  PDFDoc doc(made.doc);
  const Page page = AddPage(doc, made.Stream(""));
  page.GetSDFObj()->Put("Resources", made.resources);
  // #55 is the code of U, so both looks name Used. Use is merely the beginning of that name and
  // must not be taken for it.
  SDF::Obj *const pressed = made.Form("/Used Do"), *const off = made.Form("/#55sed Do");
  SDF::Obj& looks = *page.GetSDFObj()->PutArray("Annots")->PushBackDict()->PutDict("AP");
  looks.Put("D", pressed);
  looks.PutDict("N")->Put("Off", off);
  ElementWriter writer;
  writer.Begin(page, ContentPlacement::replacement);
  writer.End();
  for (const SDF::Obj* const look : {pressed, off}) {
    EXPECT_TRUE(look->FindObjWithPath("Resources/XObject/Used"));
    EXPECT_FALSE(look->FindObjWithPath("Resources/XObject/Use"));
  }
}

TEST(ElementWriter, Type3FontsKeepTheResourcesOfTheirPage) {
  for (const bool are_given : {false, true}) {
    ContentDoc made;
    SDF::Obj* font = made.AddFont("Drawn");
    font->PutName("Subtype", "Type3");
    font->PutDict("CharProcs");
    font->PutMatrix("FontMatrix", Matrix2D(0.001, 0, 0, 0.001));
    PDFDoc doc(made.doc);
    const Page page = AddPage(doc, made.Stream("BT /Drawn 12 Tf (a) Tj ET"));
    page.GetSDFObj()->PutDict("Resources")->PutDict("Font")->Put("Drawn", font);
    ElementReaderImpl reader;
    ElementWriter writer;
    reader.Begin(page);
    writer.Begin(page, ContentPlacement::replacement, false, false,
                 are_given ? made.doc->CreateIndirectDict() : nullptr);
    while (Element* element = reader.Next()) writer.WriteElement(*element);
    writer.End();
    // The glyphs of the font may need names from the old resources of the page, so the font gets
    // these itself, whether or not the writer was given a dictionary.
    EXPECT_TRUE(font->FindObjWithPath("Resources/Font/Drawn"));
    EXPECT_EQ(page.GetSDFObj()->FindObjWithPath("Resources/Font/F0"), font);
  }
}

// Glyphs with places of their own: what comes next doesn't depend on where the last one was.
TEST(ElementWriter, LinesBeginBelowEachOtherBehindPlacedGlyphs) {
  ContentDoc doc;
  doc.AddFont("Helv");
  // T* must go from (5, 5) to (5, -9), 14 below. The two placements have moved the line by (1, 0)
  // and (10, 2) to (16, 7), so the step written is -11 -16. The string \0f is the UTF-16 text of
  // the first glyph.
  EXPECT_EQ(Copy(doc, "BT /Helv 12 Tf 14 TL 5 5 Td [[1 0 (\\0f)] (a) [10 2] (b)] TJ T* (c) Tj ET"),
            "BT|14 TL|/F0 12 Tf|5 5 Td|/Span<</ActualText<FEFF0066>>> BDC|1 0 Td|(a) Tj|EMC|10 2 Td|(b) Tj|-11 -16 Td|"
            "(c) Tj|ET|");
}

TEST(ElementWriter, CurvesOfGlyphsBecomeCubic) {
  PDFDoc doc;
  ElementBuilder builder;
  ElementWriter writer;
  writer.Begin(doc.GetDocument(), false);
  const double points[] = {0, 0, 3, 3, 6, 0, 9, 9};
  const uint8_t codes[] = {e_moveto, e_conicto, e_lineto};
  // The control points lie two thirds of the way to (3, 3): (2, 2) from the start (0, 0) and (4,
  // 2) from the end (6, 0).
  writer.WriteElement(builder.CreatePath(points, codes));
  EXPECT_THROW(writer.WriteElement(builder.CreatePath({points, 5}, codes)), Common::Exception);
  // The codes need eight numbers and get five. The q written before the error is still followed by
  // its Q, which keeps the content balanced.
  EXPECT_THROW(writer.WritePlacedElement(builder.CreatePath({points, 5}, codes)), Common::Exception);
  EXPECT_EQ(GetContent(*writer.End()), "0 0 m|2 2 4 2 6 0 c|9 9 l|n|q|Q|");
}

}  // namespace
}  // namespace qox::PDF

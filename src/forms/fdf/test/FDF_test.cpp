// Form data and comments that leave a document and come into another one
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "forms/fdf/extract/FDFExtract.h"
#include "forms/fdf/merge/FDFMerge.h"
#include "io/streams/ExtBufInputFilter.h"
#include "pdf/colour/test/TextObjects.h"
#include "pdf/doc/Action.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldValue.h"

namespace qox::PDF {
namespace {

using SDF::Obj;

std::string ListFields(const FDF::FDFDoc& fdf) {
  std::string list;
  for (FDF::FDFFieldIterator field(fdf.FindFields()); !field.AtEnd(); field.Next()) {
    const Obj* const value = field.Current().GetValue();
    list += field.GetName().ConvertToUtf8() + "=";
    if (value) list += value->IsName() ? "/" + std::string(value->GetName()) : value->GetAsPDFText().ConvertToUtf8();
    list += " ";
  }
  return list;
}

FDF::FDFDoc Reopen(FDF::FDFDoc fdf) {
  const auto saved = fdf.SaveToBuffer();
  return FDF::FDFDoc(PDFDoc::CreateFromBuffer(saved.data(), saved.size()).GetHandle());
}

TEST(FDFDoc, KeepsFieldsInATree) {
  FDF::FDFDoc fdf;
  fdf.CreateField(u"a.b.c").SetText(Field::e_text, u"1");
  fdf.CreateField(u"a.b.d").SetText(Field::e_check, u"Yes");
  fdf.CreateField(u"x").SetText(Field::e_text, u"\u03b1");
  fdf.CreateField(u"x.y").SetText(Field::e_text, u"");  // a field with a value has none below itself
  fdf.SetPDFFileName(u"form.pdf");
  EXPECT_EQ(fdf.FindFields()->Size(), 3u);
  const FDF::FDFDoc again = Reopen(fdf);
  EXPECT_EQ(ListFields(again), "a.b.c=1 a.b.d=/Yes x=\u03b1 x.y= ");
  EXPECT_EQ(again.GetPDFFileName(), UString(u"form.pdf"));
  EXPECT_THROW(FDF::FDFDoc(PDFDoc().GetHandle()).GetFDF(), Common::Exception);
}

TEST(FDFDoc, OpensFilesWithoutATable) {
  const std::string text =
      "%FDF-1.2\n1 0 obj\n<</FDF <</Fields [<</T (a) /Kids [<</T (b) /V (1)>> 2 0 R]>>]>> >>\nendobj\n2 0 obj\n<</Kids "
      "[2 0 R <</T (c)>>]>>\nendobj\ntrailer <</Root 1 0 R>>\n%%EOF\n";
  const FDF::FDFDoc fdf(PDFDoc::CreateFromBuffer(text.data(), text.size()).GetHandle());
  EXPECT_EQ(ListFields(fdf), "a.b=1 a.c= ");  // a node that holds itself is left out there
}

// Two pages, a text, a check box whose states have names of its own, a comment with a reply, and a link
struct Form : TextObjects {
  Form() {
    doc = pdf.GetHandle();
    for (int i = 0; i < 2; ++i) pdf.PagePushBack(pdf.PageCreate(Rect(0, 0, 100, 100)));
    const std::string look = "/Type /Annot /Subtype /Widget /Rect [10 10 50 20]";
    Obj* text = Make("<</FT /Tx /T (name) /V (Ann) " + look + ">>");
    Obj* box = Make("<</FT /Btn /T (box) /V /Off /AS /Off " + look + ">>");
    box->PutDict("AP")->PutDict("N")->Put("S\xED", MakeStream("/Subtype /Form /BBox [0 0 9 9]", ""));
    Obj* fields = doc->CreateIndirectArray();
    pdf.GetRoot()->PutDict("AcroForm")->Put("Fields", fields);
    for (Obj* field : {text, box}) {
      fields->PushBack(field);
      pdf.GetPage(1).AnnotInsert(0, field);
    }
  }
  void AddComments() {
    Page page = pdf.GetPage(2);
    Obj* note = Make("<</Type /Annot /Subtype /Text /NM (a) /Contents (first) /Rect [1 1 9 9]>>");
    Obj* reply = Make("<</Type /Annot /Subtype /Text /NM (b) /Contents (second) /Rect [1 1 9 9]>>");
    reply->Put("IRT", note);
    Obj* link = Make("<</Type /Annot /Subtype /Link /NM (c) /Rect [1 1 9 9]>>");
    link->PutArray("Dest")->PushBack(page.GetSDFObj());
    link->FindObj("Dest")->PushBackName("Fit");
    for (Obj* annot : {note, reply, link}) page.AnnotInsert(page.GetNumAnnots(), annot);
  }
  PageSet AllPages() const {
    PageSet pages;
    pages.AddRange(1, 2);
    return pages;
  }
  Field Find(const char16_t* name) const { return FindField(pdf.GetAcroForm(), name).Current(); }

  PDFDoc pdf;
};

TEST(FDFMerge, FillsFields) {
  Form form;
  FDF::FDFDoc fdf;
  fdf.CreateField(u"name").SetText(Field::e_text, u"Bob");
  fdf.CreateField(u"box").field->PutText("V", u"S\u00ED");  // as other programs write it
  fdf.CreateField(u"unknown").SetText(Field::e_text, u"x");
  MergeFDF(form.pdf, Reopen(fdf));
  EXPECT_EQ(ListFields(ExtractFDF(form.pdf, form.AllPages(), FDFContent::fields)), "name=Bob box=/S\xED ");
}

TEST(FDFMerge, BringsCommentsOnce) {
  Form form, copy;
  form.AddComments();
  const FDF::FDFDoc fdf = Reopen(ExtractFDF(form.pdf, form.AllPages(), FDFContent::comments));
  MergeFDF(copy.pdf, fdf);
  MergeFDF(copy.pdf, fdf);
  const Page page = copy.pdf.GetPage(2);
  ASSERT_EQ(page.GetNumAnnots(), 3u);
  EXPECT_EQ(page.GetAnnot(1)->FindObj("IRT"), page.GetAnnot(0));
  EXPECT_EQ(Action(page.GetAnnot(2)->FindObj("A")).GetDest().GetTargetPageNumber(), 2);
  EXPECT_EQ(copy.pdf.GetPage(1).GetNumAnnots(), 2u);
}

TEST(FDFMerge, MakesMissingFields) {
  Form form;
  const FDF::FDFDoc fdf = ExtractFDF(form.pdf, form.AllPages(), FDFContent::all);
  PDFDoc empty;
  empty.PagePushBack(empty.PageCreate(Rect(0, 0, 100, 100)));
  MergeFDF(empty, fdf);
  EXPECT_EQ(empty.GetPage(1).GetNumAnnots(), 2u);
  const Field name = FindField(empty.GetAcroForm(), u"name").Current();
  ASSERT_TRUE(name.IsValid());
  EXPECT_EQ(GetValueText(name, GetFieldValue(name)), UString(u"Ann"));
}

}  // namespace
}  // namespace qox::PDF

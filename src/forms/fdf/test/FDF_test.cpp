// Form data and comments that leave a document and come into another one
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "base/sys/Settings.h"
#include "forms/fdf/extract/FDFExtract.h"
#include "forms/fdf/merge/FDFMerge.h"
#include "forms/fdf/merge/FDFUpdate.h"
#include "forms/fdf/merge/XFDFMerge.h"
#include "forms/fdf/xfdf/XFDF.h"
#include "io/streams/ExtBufInputFilter.h"
#include "io/streams/MemoryFilter.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/annot/Markup.h"
#include "pdf/doc/Action.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldValue.h"
#include "sdf/objects/Lookup.h"
#include "sdf/save/Save.h"
#include "sdf/test/TextObjects.h"
#include "sdf/write/SaveState.h"

namespace qox::PDF {
namespace {

using SDF::Obj;

// Writes the fields as "name=value " in their order. A slash marks a value that is a name and not
// a string, so the tests can tell the two apart. A field without a value gives "name= ".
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

// Goes through saved bytes, so a test sees what a file would hold and not the objects still in
// memory.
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
  fdf.CreateField(u"z").SetText(Field::e_check, u"\u03b1");
  fdf.SetPDFFileName(u"form.pdf");
  // The four are a, x, x.y and z. As x has a value, x.y becomes an entry of its own beside it,
  // with the period in its name.
  EXPECT_EQ(fdf.FindFields()->Size(), 4u);
  const FDF::FDFDoc again = Reopen(fdf);
  EXPECT_EQ(ListFields(again), "a.b.c=1 a.b.d=/Yes x=\u03b1 x.y= z=/\u03b1 ");
  EXPECT_EQ(again.GetPDFFileName(), UString(u"form.pdf"));
  // A plain PDF document can be wrapped, but asking it for its FDF dictionary throws.
  EXPECT_THROW(FDF::FDFDoc(PDFDoc().GetHandle()).GetFDF(), Common::Exception);
}

TEST(FDFDoc, MakesFieldsWhereOthersWereDeleted) {
  FDF::FDFDoc fdf;
  fdf.CreateField(u"a.b");
  // The node a goes behind the back of the FDFDoc, and c takes its place in the array. Creating
  // a.d must then make a new a and not use the old node or the one at its index.
  fdf.FindFields()->EraseAt(0);
  fdf.FindFields()->PushBackDict()->PutText("T", u"c");
  fdf.CreateField(u"a.d");
  EXPECT_EQ(ListFields(fdf), "c= a.d= ");
  EXPECT_TRUE(fdf.FindField(u"x").AtEnd());
  // The name is changed in the object itself, after a search for x has failed. The next search has
  // to look again to find it.
  fdf.FindFields()->GetAt(0)->FindObj("T")->SetString(UString(u"x"));
  EXPECT_FALSE(fdf.FindField(u"x").AtEnd());
}

// The text has no cross-reference table, so its objects must be found by reading through it.
// Object 2 has no /T, which puts its kid c directly below a, and it lists itself among its kids,
// which must not loop.
TEST(FDFDoc, OpensFilesWithoutATable) {
  const std::string text =
      "%FDF-1.2\n1 0 obj\n<</FDF <</Fields [<</T (a) /Kids [<</T (b) /V (1)>> 2 0 R]>>]>> >>\nendobj\n2 0 obj\n<</Kids "
      "[2 0 R <</T (c)>>]>>\nendobj\ntrailer <</Root 1 0 R>>\n%%EOF\n";
  const FDF::FDFDoc fdf(PDFDoc::CreateFromBuffer(text.data(), text.size()).GetHandle());
  EXPECT_EQ(ListFields(fdf), "a.b=1 a.c= ");  // a node that holds itself is left out there
}

// Two pages, a text, a check box whose states have names of its own, a comment with a reply, and a link
struct Form : TextObjects {
  // Builds the form for most tests below. Both widgets have the same place on page 1, and page 2
  // stays empty until AddComments.
  Form() {
    doc = pdf.GetHandle();
    for (int i = 0; i < 2; ++i) pdf.PagePushBack(pdf.PageCreate(Rect(0, 0, 100, 100)));
    const std::string appearance = "/Type /Annot /Subtype /Widget /Rect [10 10 50 20]";
    Obj* text = Make("<</FT /Tx /T (name) /V (Ann) " + appearance + ">>");
    Obj* box = Make("<</FT /Btn /T (box) /V /Off /AS /Off " + appearance + ">>");
    // The on state is a byte that isn't valid UTF-8, to try the comparison of names and texts.
    // There is deliberately one appearance and none for Off.
    box->PutDict("AP")->PutDict("N")->Put("S\xED", MakeStream("/Subtype /Form /BBox [0 0 9 9]", ""));
    Obj* fields = doc->CreateIndirectArray();
    pdf.GetRoot()->PutDict("AcroForm")->Put("Fields", fields);
    for (Obj* field : {text, box}) {
      fields->PushBack(field);
      // Each widget goes in at index 0, so the box ends up at 0 and the text at 1. Tests that use
      // indexes on page 1 depend on this.
      pdf.GetPage(1).AnnotInsert(0, field);
    }
  }
  // Puts the note a, its reply b and the link c on page 2, in this order. The link leads to that
  // same page.
  void AddComments() {
    Page page = pdf.GetPage(2);
    Obj* note = Make("<</Type /Annot /Subtype /Text /NM (a) /Contents (first) /Rect [1 1 9 9]>>");
    Obj* reply = Make("<</Type /Annot /Subtype /Text /NM (b) /Contents (second) /Rect [1 1 9 9]>>");
    reply->Put("IRT", note);
    Obj* link = Make("<</Type /Annot /Subtype /Link /NM (c) /Rect [1 1 9 9]>>");
    // The destination holds the page object itself and not a number, so taking it elsewhere needs
    // a translation.
    link->PutArray("Dest")->PushBack(page.GetSDFObj());
    link->FindObj("Dest")->PushBackName("Fit");
    for (Obj* annot : {note, reply, link}) page.AnnotInsert(page.GetNumAnnots(), annot);
  }
  // Page numbers start at 1 here, while the page attribute in XFDF starts at 0.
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
  // The form has no such field. It must be passed over and not made, as a field alone brings no
  // widget.
  fdf.CreateField(u"unknown").SetText(Field::e_text, u"x");
  MergeFDF(form.pdf, Reopen(fdf));
  // The string for the box has become a name, spelled as the state of its widget.
  EXPECT_EQ(ListFields(ExtractFDF(form.pdf, form.AllPages(), FDFContent::fields)), "name=Bob box=/S\xED ");
}

// Also where other programs have written it as a string, as forms with XFA data have it.
TEST(FDFMerge, SameStatesChangeNothing) {
  Form form;
  // The flag 32768 makes the button a radio button. Its value is the string (a), while the data
  // bring the name /a and the widget shows /a.
  Obj* const group = form.Make("<</FT /Btn /Ff 32768 /T (group) /V (a)>>");
  Obj* const button = form.Make("<</Type /Annot /Subtype /Widget /Rect [10 30 20 40] /AS /a>>");
  button->PutDict("AP")->PutDict("N")->Put("a", form.MakeStream("/Subtype /Form /BBox [0 0 9 9]", ""));
  button->Put("Parent", group);
  group->PutArray("Kids")->PushBack(button);
  form.pdf.GetAcroForm()->FindObj("Fields")->PushBack(group);
  form.pdf.GetPage(1).AnnotInsert(0, button);
  FDF::FDFDoc fdf;
  fdf.CreateField(u"group").SetText(Field::e_radio, u"a");
  // Saving clears the mark of modification that building the form has left, so the check below
  // sees the merge alone.
  SDF::SaveToBuffer(*form.doc, 0, "");
  MergeFDF(form.pdf, fdf);
  EXPECT_FALSE(SDF::IsModified(*form.doc));
}

// The library would draw plain marks.
TEST(FDFMerge, ButtonsKeepTheirAppearances) {
  Form form;
  Obj* const appearances = form.Find(u"box").GetSDFObj()->FindObjWithPath("AP/N");
  // The pointer is kept to see that the stream is the same object afterwards, not merely an equal
  // one.
  const Obj* const on = appearances->FindObj("S\xED");
  // Turns the box on and then off. /AS has to follow both times, and the size of 1 shows that no
  // appearance for Off was drawn.
  for (const char* const state : {"S\xED", "Off"}) {
    FDF::FDFDoc fdf;
    fdf.CreateField(u"box").field->PutName("V", state);
    MergeFDF(form.pdf, fdf);
    EXPECT_TRUE(form.Find(u"box").GetSDFObj()->FindObj("AS")->IsName(state));
    EXPECT_EQ(appearances->FindObj("S\xED"), on) << state;
    EXPECT_EQ(appearances->Size(), 1u) << state;
  }
}

// Formatted values may stand nowhere else.
TEST(FDFMerge, NewWidgetsKeepTheAppearancesThatTheyBring) {
  Form source, target;
  Obj& name = *source.Find(u"name").GetSDFObj();
  // The value is 12 but the appearance says 12 EUR, so drawing it from the value would lose the
  // currency.
  name.PutText("V", u"12");
  const std::string content = "/Tx BMC BT /F 9 Tf 9 9 Td (12 EUR) Tj ET EMC";
  name.PutDict("AP")->Put("N", source.MakeStream("/Subtype /Form /BBox [0 0 40 10]", content));
  // Index 1 is the text widget, as the box was inserted before it. Its field stays in the form,
  // and the merge has to bring the widget back.
  target.pdf.GetPage(1).AnnotRemove(1);
  MergeFDF(target.pdf, ExtractFDF(source.pdf, source.AllPages(), FDFContent::all));
  const Page page = target.pdf.GetPage(1);
  ASSERT_EQ(page.GetNumAnnots(), 2u);
  // The decoded content must be the very bytes that the source had.
  const std::vector<unsigned char> appearance =
      Filters::ReadAll(*Annot(page.GetAnnot(1)).GetAppearance()->GetDecodedStream());
  EXPECT_EQ(std::string(appearance.begin(), appearance.end()), content);
}

TEST(FDFMerge, CalculatesWhenAllValuesAreThere) {
  // A switch of the whole process. It is turned off again after the merge, so that other tests run
  // without scripts.
  Lumosa::GetSwitches().m_javascript = true;
  Form form;
  // The calculation appends an exclamation mark to the value of the field name.
  Obj* const sum = form.Make(
      "<</FT /Tx /T (sum) /Type /Annot /Subtype /Widget /Rect [10 40 50 50] /AA <</C <</S /JavaScript /JS (event.value "
      "= "
      "this.getField\\('name'\\).value + '!')>>>>>>");
  form.pdf.GetAcroForm()->FindObj("Fields")->PushBack(sum);
  // /CO lists the fields to calculate, in order. The script is found through it.
  form.pdf.GetAcroForm()->PutArray("CO")->PushBack(sum);
  form.pdf.GetPage(1).AnnotInsert(0, sum);
  FDF::FDFDoc fdf;
  // The data give sum a value and name a new one after it. The result Bob! shows that the script
  // ran with the new name and that its result replaced "old".
  fdf.CreateField(u"sum").SetText(Field::e_text, u"old");
  fdf.CreateField(u"name").SetText(Field::e_text, u"Bob");
  MergeFDF(form.pdf, fdf);
  Lumosa::GetSwitches().m_javascript = false;
  EXPECT_EQ(ListFields(ExtractFDF(form.pdf, form.AllPages(), FDFContent::fields)), "name=Bob box=/Off sum=Bob! ");
}

TEST(FDFMerge, FitsAppearancesToWidgets) {
  Form form;
  TextObjects data;
  FDF::FDFDoc fdf;
  data.doc = fdf.GetHandle();
  Obj* const field = fdf.CreateField(u"name").field;
  // The data bring an action and an appearance but no value, and both must still arrive at the
  // widget.
  field->Put("A", data.Make("<</S /Named /N /NextPage>>"));
  field->PutDict("AP")->Put("N", data.MakeStream("/Subtype /Form /BBox [100 100 200 150]", "100 100 99 49 re f"));
  MergeFDF(form.pdf, Reopen(fdf));
  const Annot widget(form.Find(u"name").GetWidgets()[0]);  // 40 by 10
  EXPECT_TRUE(widget.GetSDFObj()->FindObj("A"));
  const Obj& appearance = *widget.GetAppearance();
  EXPECT_TRUE(Rect(SDF::RectArray(appearance.FindObj("BBox"))).Equals(Rect(0, 0, 40, 10)));
  const std::vector<unsigned char> content = Filters::ReadAll(*appearance.GetDecodedStream());
  // The height of 50 becomes 8 with the factor 0.16. The corner 100, 100 lands at 16 - 5 = 11 and
  // 16 - 15 = 1, and 200, 150 at 27 and 9, all inside 40 by 10.
  EXPECT_NE(std::string(content.begin(), content.end()).find("0.16 0 0 0.16 -5 -15 cm"), std::string::npos)
      << std::string(content.begin(), content.end());
}

TEST(FDFMerge, BringsCommentsOnce) {
  Form form, copy;
  form.AddComments();
  const FDF::FDFDoc fdf = Reopen(ExtractFDF(form.pdf, form.AllPages(), FDFContent::comments));
  MergeFDF(copy.pdf, fdf);
  // The second merge must know the comments by their names and add none.
  MergeFDF(copy.pdf, fdf);
  const Page page = copy.pdf.GetPage(2);
  ASSERT_EQ(page.GetNumAnnots(), 3u);
  // The reply points at the note of the copy as an object, not at its name.
  EXPECT_EQ(page.GetAnnot(1)->FindObj("IRT"), page.GetAnnot(0));
  // The link had a /Dest and arrives with an action instead, which leads to page 2 of the new
  // document.
  EXPECT_EQ(Action(page.GetAnnot(2)->FindObj("A")).GetDest().GetTargetPageNumber(), 2);
  EXPECT_EQ(copy.pdf.GetPage(1).GetNumAnnots(), 2u);
}

// The destination is a name that the document doesn't define. Extraction must keep the name and
// not fail on it.
TEST(FDFMerge, LinksMayLeadToNamesThatAreMissing) {
  Form form;
  form.pdf.GetPage(2).AnnotInsert(
      0, form.Make("<</Type /Annot /Subtype /Link /Rect [1 1 9 9] /A <</S /GoTo /D (nowhere)>>>>"));
  const FDF::FDFDoc fdf = ExtractFDF(form.pdf, form.AllPages(), FDFContent::links);
  EXPECT_EQ(SDF::FindText(fdf.GetFDF().FindObjWithPath("Annots")->GetAt(0)->FindObj("A"), "D"), UString(u"nowhere"));
}

TEST(FDFMerge, MakesMissingFields) {
  Form form;
  // The second option has two texts, the value y and the Y that is shown. The field and its widget
  // are separate objects here, unlike those of Form.
  Obj* const list = form.Make("<</FT /Ch /T (list) /Opt [(x) [(y) (Y)]] /TU (tip)>>");
  Obj* const widget = form.Make("<</Type /Annot /Subtype /Widget /Rect [10 30 50 40]>>");
  widget->Put("Parent", list);
  list->PutArray("Kids")->PushBack(widget);
  form.pdf.GetAcroForm()->FindObj("Fields")->PushBack(list);
  form.pdf.GetPage(1).AnnotInsert(0, widget);
  const FDF::FDFDoc fdf = ExtractFDF(form.pdf, form.AllPages(), FDFContent::all);
  // This document has a page but no form, so the merge has to make the form, its fields and the
  // three widgets.
  PDFDoc empty;
  empty.PagePushBack(empty.PageCreate(Rect(0, 0, 100, 100)));
  MergeFDF(empty, fdf);
  EXPECT_EQ(empty.GetPage(1).GetNumAnnots(), 3u);
  const Field made = FindField(empty.GetAcroForm(), u"list").Current();
  ASSERT_TRUE(made.IsValid() && made.FindAttribute("Opt"));
  // The shown text of the second option shows that pairs in /Opt arrive whole.
  EXPECT_EQ(made.FindAttribute("Opt")->GetAt(1)->GetAt(1)->GetAsPDFText(), UString(u"Y"));
  const Field name = FindField(empty.GetAcroForm(), u"name").Current();
  ASSERT_TRUE(name.IsValid());
  EXPECT_EQ(GetValueText(name, GetFieldValue(name)), UString(u"Ann"));
}

// Writes the data as XFDF and returns the text. Count() gives its length, so nothing depends on a
// terminating zero.
std::string ToXFDF(const FDF::FDFDoc& fdf) {
  Filters::MemoryFilter text(1024, false);
  Filters::FilterWriter out(text);
  FDF::WriteXFDF(fdf, out);
  return {reinterpret_cast<const char*>(text.GetBuffer()), text.Count()};
}
// The text is opened as a UString, so it counts as decoded already. HasFields opens the bytes of a
// file as well.
FDF::FDFDoc FromXFDF(const std::string& text) { return FDF::ReadXFDF(FDF::OpenXFDF(UString(StringRef(text)))); }

TEST(FDFUpdate, DeletesOnlyWhatTheDataSpeakOf) {
  Form form;
  form.AddComments();
  const Page page = form.pdf.GetPage(2);
  // These data hold fields and no comments, so the update must not take the comments for deleted
  // ones.
  FDF::FDFDoc fdf = ExtractFDF(form.pdf, form.AllPages(), FDFContent::fields);
  UpdateFromFDF(form.pdf, fdf);
  EXPECT_EQ(page.GetNumAnnots(), 3u);
  fdf = ExtractFDF(form.pdf, form.AllPages(), FDFContent::only_comments);
  // Takes the reply out of the data. The update then deletes it from the page, but the link stays,
  // as data with only comments say nothing of links.
  fdf.GetFDF().FindObj("Annots")->EraseAt(1);
  UpdateFromFDF(form.pdf, fdf);
  ASSERT_EQ(page.GetNumAnnots(), 2u);
  EXPECT_EQ(Annot(page.GetAnnot(1)).GetType(), Annot::e_link);
  // Now no comment is left in the data. The note has to go too, which leaves the link.
  fdf.GetFDF().FindObj("Annots")->EraseAt(0);
  UpdateFromFDF(form.pdf, fdf);
  EXPECT_EQ(page.GetNumAnnots(), 1u);
  EXPECT_EQ(form.pdf.GetPage(1).GetNumAnnots(), 2u);
}

// Their names are made of their object numbers.
TEST(FDFUpdate, KnowsNamelessCommentsWithOtherNumbers) {
  struct Copy : Form {
    Copy(const char* first, const char* second) {
      Obj* const annots[] = {Make(first), Make(second)};
      // Inserting at index 0 turns the order round: what is made second stands first on the page.
      for (Obj* const annot : annots) pdf.GetPage(2).AnnotInsert(0, annot);
    }
  };
  constexpr char kMark[] = "<</Subtype /Highlight /Contents (a) /C [1 0 0] /Rect [1 1 9 9]>>",
                 kBlueMark[] = "<</Subtype /Highlight /Contents (a) /C [0 0 1] /Rect [1 1 9 9]>>",
                 kOtherMark[] = "<</Subtype /Highlight /Contents (b) /Rect [50 50 60 60]>>",
                 kSquare[] = "<</Subtype /Square /Contents (b) /Rect [50 50 60 60]>>";
  // `other` is made first in one document and second in the other, so the two annotations have
  // swapped object numbers. It is once of the same type as the mark and once of another, as a
  // match by number must fail in both cases.
  for (const char* const other : {kOtherMark, kSquare}) {
    Copy fresh(other, kBlueMark), old(kMark, other);
    const Page page = old.pdf.GetPage(2);
    Obj* const mark = page.GetAnnot(1);
    const FDF::FDFDoc fdf = ExtractFDF(fresh.pdf, fresh.AllPages(), FDFContent::only_comments);
    UpdateFromFDF(old.pdf, fdf);
    // The same data again, this time as XFDF. The mark must be known once more, and no third
    // annotation may appear.
    MergeXFDF(old.pdf, FDF::OpenXFDF(UString(StringRef(ToXFDF(fdf)))), {});
    ASSERT_EQ(page.GetNumAnnots(), 2u);
    // The mark is still the same object and has only turned blue, and `other` has kept its text
    // and place.
    EXPECT_EQ(page.GetAnnot(1), mark);
    EXPECT_EQ(mark->FindObj("C")->GetAt(2)->GetNumber(), 1);
    EXPECT_EQ(Annot(mark).GetContents(), UString(u"a"));
    EXPECT_EQ(Annot(page.GetAnnot(0)).GetContents(), UString(u"b"));
    EXPECT_EQ(Annot(page.GetAnnot(0)).GetRect().x1, 50);
  }
}

TEST(FDFUpdate, TakesNoNamelessCommentForItsNeighbour) {
  struct Copy : Form {
    explicit Copy(int objects_before) {
      // Empty objects move the object numbers of the marks that follow.
      for (int i = 0; i < objects_before; ++i) Make("<<>>");
      // The marks end up on the page in the opposite order: 40, 20, 1. The middle one has an empty
      // name, which must count as none.
      for (const char* const place : {"[1 1 9 9]", "[20 20 30 30] /NM ()", "[40 40 50 50]"})
        pdf.GetPage(2).AnnotInsert(0, Make(std::string("<</Subtype /Highlight /Rect ") + place + ">>"));
    }
  };
  // The fresh copy has one object before its marks, the old one 0, 1 or 2. With 0 or 2 the numbers
  // are off by one, so a mark has the number that its neighbour has in the other copy.
  for (const auto& [shift, is_xfdf] : {std::pair(0, false), {0, true}, {1, true}, {2, false}, {2, true}}) {
    Copy fresh(1), old(shift);
    Obj* const reply = fresh.Make("<</Subtype /Text /NM (reply) /Rect [1 1 9 9]>>");
    // The reply belongs to the middle mark, which has a neighbour on either side that could be
    // taken by mistake.
    reply->Put("IRT", fresh.pdf.GetPage(2).GetAnnot(1));
    fresh.pdf.GetPage(2).AnnotInsert(3, reply);
    const Page page = old.pdf.GetPage(2);
    const std::vector<Obj*> marks{page.GetAnnot(0), page.GetAnnot(1), page.GetAnnot(2)};
    const FDF::FDFDoc fdf = ExtractFDF(fresh.pdf, fresh.AllPages(), FDFContent::only_comments);
    if (is_xfdf)
      MergeXFDF(old.pdf, FDF::OpenXFDF(UString(StringRef(ToXFDF(fdf)))), {});
    else
      UpdateFromFDF(old.pdf, fdf);
    ASSERT_EQ(page.GetNumAnnots(), 4u) << shift;
    // The reply must hang on the old middle mark itself, and the three marks must be the same
    // objects at their old places.
    EXPECT_EQ(page.GetAnnot(3)->FindObj("IRT"), marks[1]) << shift;
    for (uint32_t i = 0; i < 3; ++i) {
      EXPECT_EQ(page.GetAnnot(i), marks[i]) << shift;
      EXPECT_EQ(Annot(marks[i]).GetRect().x1, i == 0 ? 40 : i == 1 ? 20 : 1) << shift;
    }
  }
}

TEST(FDFUpdate, LinksNothingToWhatItDeletes) {
  Form form;
  form.AddComments();
  // The data speak of one new comment that answers a. As a and b aren't among them, the update
  // deletes both, and the new one must not keep a deleted note alive through /IRT.
  UpdateFromFDF(form.pdf, FromXFDF("<xfdf><annots><text name='new' inreplyto='a' page='1' rect='1,1,9,9'/></annots>"
                                   "</xfdf>"));
  const Page page = form.pdf.GetPage(2);
  // What is left is the link and the new comment.
  ASSERT_EQ(page.GetNumAnnots(), 2u);
  const Obj* const other = page.GetAnnot(1)->FindObj("IRT");
  EXPECT_FALSE(other && other->IsDict());
}

TEST(XFDF, HasFields) {
  const FDF::FDFDoc fdf = FromXFDF(
      "<xfdf xmlns=\"http://ns.adobe.com/xfdf/\"><fields><field name=\"a.b\"><value>1 &lt; 2</value></field><field "
      "name=\"c\"><field name=\"d\"><value>x</value></field><field name=\"e\"/></field><field "
      "name=\"r\"><value-richtext><p>rich <b>text</b></p></value-richtext></field></fields><f href=\"a.pdf\"/></xfdf>");
  // A name with a period and nested elements give the same kind of full name, and rich text gives
  // its plain text as the value.
  EXPECT_EQ(ListFields(fdf), "a.b=1 < 2 c.d=x c.e= r=rich text ");
  EXPECT_EQ(fdf.GetPDFFileName(), UString(u"a.pdf"));
  EXPECT_EQ(ListFields(FromXFDF(ToXFDF(fdf))), ListFields(fdf));
  // A text has been decoded already, a file hasn't.
  const std::string rest = "'?><xfdf><fields><field name='a'><value>\xC3\xA9</value></field></fields></xfdf>";
  // The declared encoding is ignored for a text: the two bytes are one letter in UTF-8, whatever
  // the declaration says.
  for (const char* const encoding : {"ISO-8859-1", "UTF-16"})
    EXPECT_EQ(ListFields(FromXFDF(std::string("<?xml version='1.0' encoding='") + encoding + rest)), "a=\u00e9 ");
  const std::string file = "<?xml version='1.0' encoding='windows-1252" + rest;
  Filters::ExtBufInputFilter source(reinterpret_cast<const unsigned char*>(file.data()), file.size());
  // Read as a file, the declaration counts, and the same two bytes become two characters.
  EXPECT_EQ(ListFields(FDF::ReadXFDF(FDF::OpenXFDF(source))), "a=\u00c3\u00a9 ");
  // An element left open, a wrong root, and a string that is no XML each have to throw.
  EXPECT_THROW(FromXFDF("<xfdf><fields>"), Common::Exception);
  EXPECT_THROW(FromXFDF("<html/>"), Common::Exception);
  EXPECT_THROW(FromXFDF("no-such-file.xfdf"), Common::Exception);
}

// What is written is read as the same, for each kind of entry.
TEST(XFDF, HasAnnotations) {
  // Each entry is spelled as the writer spells it, since it is compared with its own output.
  // Hexadecimal data have two digits for a byte: FF has the length 1, 610A62 the length 3.
  const char* const kAnnots[] = {
      "<text page=\"0\" rect=\"1,2,3,4.5\" flags=\"print,noview\" name=\"a\" title=\"Ann\" color=\"#FF8000\" "
      "opacity=\"0.5\" icon=\"Note\" open=\"no\"><contents>1 &lt; 2</contents><popup page=\"0\" rect=\"5,5,9,9\" "
      "open=\"yes\" /></text>",
      "<line rect=\"0,0,9,9\" width=\"2\" style=\"dash\" dashes=\"3,1\" start=\"1,2\" end=\"3,4\" "
      "head=\"None\" tail=\"OpenArrow\" />",
      "<polygon width=\"1\" style=\"cloudy\" intensity=\"2\"><vertices>1,2;3,4;5,6</vertices></polygon>",
      "<ink><inklist><gesture>1,2;3,4</gesture><gesture>5,6</gesture></inklist></ink>",
      "<highlight coords=\"0,1,2,3,4,5,6,7\"><contents-richtext><p>a <b>b</b></p></contents-richtext></highlight>",
      "<link><OnActivation><Action Trigger=\"U\"><URI Name=\"http://a\" /></Action><Action Trigger=\"U\"><GoTo>"
      "<Dest><XYZ Page=\"2\" Left=\"10\" Top=\"20\" Zoom=\"0\" /></Dest></GoTo></Action></OnActivation></link>",
      "<link><OnActivation><Action Trigger=\"U\"><GoToE NewWindow=\"true\"><File OriginalName=\"a.pdf\" "
      "/><Target><Child "
      "FileName=\"b.pdf\" Page=\"2\" /></Target><Dest><Fit Page=\"1\" /></Dest></GoToE></Action><Action "
      "Trigger=\"U\"><Hide Fields=\"a,b.c\" Hide=\"false\" /></Action><Action Trigger=\"U\"><SubmitForm "
      "URL=\"http://x\" Fields=\"a\" Flags=\"4\" /></Action></OnActivation></link>",
      "<fileattachment file=\"a b.txt\" mimetype=\"text/plain\"><data MODE=\"raw\" encoding=\"hex\" "
      "length=\"3\">610A62</data></fileattachment>",
      "<fileattachment file=\"a\"><data MODE=\"raw\" encoding=\"hex\" length=\"3\" filter=\"ASCIIHexDecode\">36313E"
      "</data></fileattachment>",
      "<sound bits=\"8\" rate=\"8000\" encoding=\"signed\"><data MODE=\"raw\" encoding=\"hex\" "
      "length=\"1\">FF</data></sound>",
  };
  for (const char* const annot : kAnnots) {
    const std::string xfdf = ToXFDF(FromXFDF("<xfdf><annots>" + std::string(annot) + "</annots></xfdf>"));
    // Cuts the text into words at blanks, angle brackets and slashes, and sorts them. The
    // comparison finds missing or changed words but not a different nesting or order.
    const auto squeeze = [](std::string text) {
      std::erase_if(text, [](char c) { return c == '\n' || c == '\t'; });
      // The order of attributes doesn't matter.
      std::vector<std::string> words{""};
      for (const char c : text) c == ' ' || c == '<' || c == '>' || c == '/' ? words.emplace_back() : words.back() += c;
      std::ranges::sort(words);
      std::string sorted;
      for (const std::string& word : words) sorted += word + " ";
      return sorted;
    };
    // 8 is the length of "<annots>", so the part begins behind that tag.
    const size_t begin = xfdf.find("<annots>") + 8, end = xfdf.find("</annots>");
    EXPECT_EQ(squeeze(xfdf.substr(begin, end - begin)), squeeze(annot)) << xfdf;
  }
}

TEST(XFDF, ChangesAndDeletesComments) {
  Form form;
  form.AddComments();
  FDF::FDFDoc fdf = ExtractFDF(form.pdf, form.AllPages(), FDFContent::comments);
  std::string xfdf = ToXFDF(fdf);
  SDF::SaveToBuffer(*form.doc, 0, "");
  MergeXFDF(form.pdf, FDF::OpenXFDF(UString(StringRef(xfdf))), {});
  // Merging a document's own export must leave it unmodified.
  EXPECT_FALSE(SDF::IsModified(*form.doc));

  // Changes the text of the note and asks for the deletion of the link. The reply isn't touched.
  xfdf.replace(xfdf.find("first"), 5, "new");
  xfdf.insert(xfdf.find("</xfdf>"), "<delete><id>c</id></delete>");
  const Page page = form.pdf.GetPage(2);
  Obj* const note = page.GetAnnot(0);
  MergeXFDF(form.pdf, FDF::OpenXFDF(UString(StringRef(xfdf))), {});
  ASSERT_EQ(page.GetNumAnnots(), 2u);
  // The note was changed in place, so the reply still points at it.
  EXPECT_EQ(page.GetAnnot(0), note);
  EXPECT_EQ(Annot(note).GetContents(), UString(u"new"));
  EXPECT_EQ(page.GetAnnot(1)->FindObj("IRT"), note);
  // An entry for deletion that has no name can't be written as an id, so writing must throw.
  fdf.GetFDF().PutArray("Delete")->PushBackDict();  // nobody knows what
  EXPECT_THROW(ToXFDF(fdf), Common::Exception);
  // An annotation without a name is refused as long as Force isn't set.
  EXPECT_THROW(MergeXFDF(form.pdf, FDF::OpenXFDF(u"<xfdf><annots><text page=\"0\"/></annots></xfdf>"), {}),
               Common::Exception);
}

// The outline of a redaction has its colour in another entry than other annotations.
TEST(XFDF, ChangesOnlyWhatDiffers) {
  Form form;
  Obj* const area = form.Make("<</Subtype /Redact /NM (r) /OC [1 0 0] /IC [0 0 0] /Rect [1 1 9 9]>>");
  // The appearance is green, unlike the colours of the annotation, and goes along in the export.
  // Merging the export back must not count it as a change.
  area->PutDict("AP")->Put("N", form.MakeStream("/Subtype /Form /BBox [0 0 9 9]", "0 1 0 rg 0 0 3 3 re f"));
  form.pdf.GetPage(2).AnnotInsert(0, area);
  Filters::MemoryFilter text(1024, false);
  Filters::FilterWriter out(text);
  FDF::XFDFExportOptions options;
  options.with_appearances = true;
  FDF::WriteXFDF(ExtractFDF(form.pdf, form.AllPages(), FDFContent::comments), out, options);
  std::string xfdf(reinterpret_cast<const char*>(text.GetBuffer()), text.Count());
  SDF::SaveToBuffer(*form.doc, 0, "");
  MergeXFDF(form.pdf, FDF::OpenXFDF(UString(StringRef(xfdf))), {});
  EXPECT_FALSE(SDF::IsModified(*form.doc));
  // The outline is red in the data, and becomes blue here. The blue part of /OC must follow.
  xfdf.replace(xfdf.find("#FF0000"), 7, "#0000FF");
  MergeXFDF(form.pdf, FDF::OpenXFDF(UString(StringRef(xfdf))), {});
  EXPECT_EQ(area->FindObj("OC")->GetAt(2)->GetNumber(), 1);
}

// Attached texts may stand as they are.
TEST(XFDF, TakesTextsWithoutAnEncoding) {
  // Without attributes for mode and encoding the content is taken as it is, not as hexadecimal
  // digits.
  const FDF::FDFDoc fdf = FromXFDF(
      "<xfdf><annots><fileattachment file='a' mimetype='text/plain'><data>Hi!</data></fileattachment></annots></xfdf>");
  const Obj* const file = fdf.GetFDF().FindObj("Annots")->GetAt(0)->FindObjWithPath("FS/EF/F");
  EXPECT_EQ(Filters::ReadAll(*file->GetDecodedStream()), (std::vector<unsigned char>{'H', 'i', '!'}));
}

// Other programs show /Contents only.
TEST(XFDF, RichTextAloneIsAPlainTextToo) {
  Form form;
  // Merges one square named t with the given plain and rich text, and returns the plain text that
  // the document then has. The first call adds the square, later ones change it.
  const auto merge = [&form](const char* text, const char* rich_text) {
    MergeXFDF(
        form.pdf,
        FDF::OpenXFDF(UString(StringRef(
            std::string("<xfdf><annots><square fringe='0,0,0,0' name='t' page='1' rect='1,1,9,9'>") + text +
            "<contents-richtext><body><p>" + rich_text + "</p></body></contents-richtext></square></annots></xfdf>"))),
        {});
    return SDF::FindText(form.pdf.GetPage(2).GetAnnot(0), "Contents").ConvertToUtf8();
  };
  EXPECT_EQ(merge("", "Hello"), "Hello");
  EXPECT_EQ(merge("<contents>Hello</contents>", "Hello"), "Hello");
  SDF::SaveToBuffer(*form.doc, 0, "");
  // Rich text alone again, after the square got /Contents. The derived text is the same, so the
  // document must stay unmodified.
  EXPECT_EQ(merge("", "Hello"), "Hello");
  EXPECT_FALSE(SDF::IsModified(*form.doc));
  // When the rich text changes, the plain text made from it has to change as well.
  EXPECT_EQ(merge("", "Bye"), "Bye");
}

TEST(XFDF, AddsTheLastOfAName) {
  Form form;
  const FDF::XMLNode xfdf = FDF::OpenXFDF(
      u"<xfdf><annots><text page=\"1\" rect=\"1,1,9,9\" name=\"x\"/><text page=\"1\" rect=\"1,1,9,9\" name=\"x\">"
      u"<contents>last</contents></text></annots></xfdf>");
  MergeXFDFOptions options;
  // The failed merge must leave nothing behind: the count of 1 below would be wrong if it had
  // added a comment.
  EXPECT_THROW(MergeXFDF(form.pdf, xfdf, options), Common::Exception);
  options.force = true;
  MergeXFDF(form.pdf, xfdf, options);
  const Page page = form.pdf.GetPage(2);
  ASSERT_EQ(page.GetNumAnnots(), 1u);
  EXPECT_EQ(Annot(page.GetAnnot(0)).GetContents(), UString(u"last"));
}

TEST(XFDF, CommandsOfOneUser) {
  FDF::FDFDoc fdf = FromXFDF(
      "<xfdf><fields><field name=\"f\"/></fields><annots><text name=\"a\" title=\"Ann\"/><text name=\"b\" "
      "title=\"Bob\"/></annots></xfdf>");
  const FDF::XMLNode commands = FDF::OpenXFDF(
      u"<xfdf><add><text name=\"c\" title=\"Ann\"/></add><modify><text name=\"b\" title=\"Ann\"/></modify><delete>"
      u"<id>a</id><id>b</id></delete><fields><field name=\"f\"><value>1</value></field><field "
      u"name=\"g\"/></fields></xfdf>");
  // Ann may add c and delete her own a. The comment b is Bob's, so her change and her deletion of
  // it have no effect, and b and c remain. The field f takes its value, while g, which the data
  // lack, isn't made.
  FDF::ApplyXFDFCommands(fdf, commands, u"Ann");
  const Obj& annots = *fdf.GetFDF().FindObj("Annots");
  ASSERT_EQ(annots.Size(), 2u);
  EXPECT_EQ(Markup(annots.GetAt(0)).GetTitle(), UString(u"Bob"));
  EXPECT_EQ(ListFields(fdf), "f=1 ");
}

}  // namespace
}  // namespace qox::PDF

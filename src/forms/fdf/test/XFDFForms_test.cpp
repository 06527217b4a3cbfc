// Whole forms and the appearances of annotations, on their way through XFDF
#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "base/text/Base64Text.h"
#include "forms/fdf/appearances/AnnotPicture.h"
#include "forms/fdf/describe/ActionEntries.h"
#include "forms/fdf/extract/FDFExtract.h"
#include "forms/fdf/merge/FDFMerge.h"
#include "forms/fdf/merge/FDFUpdate.h"
#include "forms/fdf/merge/XFDFMerge.h"
#include "forms/fdf/xfdf/AppearanceXML.h"
#include "forms/fdf/xfdf/XFDF.h"
#include "io/streams/MemoryFilter.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/annot/Widget.h"
#include "pdf/field/FieldIterator.h"
#include "pdf/field/FieldValue.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"
#include "sdf/save/Save.h"
#include "sdf/test/TextObjects.h"
#include "sdf/trees/NameTree.h"
#include "sdf/trees/Scripts.h"

namespace qox::PDF {
namespace {

using SDF::N;
using SDF::Obj;

// Gives the page on which merged widgets and annotations land. Widgets in pdf-info count pages
// from one and the elements in annots from zero, so page='1' there and page='0' here both mean
// this page.
PDFDoc MakeEmpty() {
  PDFDoc pdf;
  pdf.PagePushBack(pdf.PageCreate(Rect(0, 0, 100, 100)));
  return pdf;
}

// Goes the whole way out: ExtractFDF collects page 1 as FDF, and WriteXFDF writes that as XML into
// memory. The string takes its length from Count(), so nothing depends on a null after the text.
std::string ToXFDF(const PDFDoc& pdf, FDFContent content) {
  PageSet pages;
  pages.AddRange(1, 1);
  Filters::MemoryFilter text(1024, false);
  Filters::FilterWriter out(text);
  FDF::WriteXFDF(ExtractFDF(pdf, pages, content), out);
  return {reinterpret_cast<const char*>(text.GetBuffer()), text.Count()};
}

void Merge(PDFDoc& pdf, const std::string& xfdf) { MergeXFDF(pdf, FDF::OpenXFDF(UString(StringRef(xfdf))), {}); }

Field Find(const PDFDoc& pdf, const char16_t* name) { return FindField(pdf.GetAcroForm(), name).Current(); }

// A text with scripts, a choice, and two buttons of a group
constexpr char kForm[] =
    "<xfdf><fields><field name='p'><field name='text'><value>Ann</value></field></field><field name='group'>"
    "<value>b</value></field></fields><pdf-info import-version='4'>"
    "<calculation-order><ffield name='p.text'/></calculation-order><ffield type='Tx' name='p.text' flags='Required "
    "Multiline' max-len='20' tooltip-name='tip'><actions><action "
    "trigger='K'><javascript>a &lt; b</javascript></action><action "
    "trigger='F'><JavaScript>f()</JavaScript></action></actions><default-value>d</default-value><font "
    "name='Courier' size='9'><fill-color r='255'/></font></ffield>"
    "<widget field='p.text' page='1' name='w1' rotation='90'><rect x1='10' y1='10' x2='50' y2='20'/><border "
    "style='Dashed' width='2'><color g='51'/></border><actions><action trigger='U'><hide><fields><ffield "
    "name='group'/></fields></hide><goto><dest page='1' fit='FitH' top='9'/></goto></action></actions></widget>"
    "<ffield type='Ch' name='list'><options><option value='x' display-value='X'/><option value='y'/></options></ffield>"
    "<widget field='list' page='1' name='w2' quadding='Left-justified'><rect x1='60' y1='10' x2='90' y2='20'/></widget>"
    "<ffield type='Btn' name='group' flags='Radio'/>"
    "<widget field='group' page='1' name='w3'><rect x1='10' y1='60' x2='20' y2='70'/><appearances><aappearance "
    "name='a'/></appearances></widget>"
    "<widget field='group' page='1' name='w4' index='1'><rect x1='30' y1='60' x2='40' y2='70'/><appearances>"
    "<aappearance name='b'/></appearances><captions Normal='l'/></widget></pdf-info></xfdf>";

TEST(XFDFForms, BringTheirActions) {
  PDFDoc first = MakeEmpty(), second = MakeEmpty();
  Merge(first, kForm);
  const auto add_action = [](Obj& owner, SDF::Key key, const char16_t* script) {
    Obj& action = *owner.PutDict(key);
    action.PutName(N::S, "JavaScript");
    action.PutText(N::JS, script);
  };
  Obj& root = *first.GetDocument().GetRoot();
  add_action(root, "OpenAction", u"open()");
  Obj& script = *first.GetHandle()->CreateIndirectDict();
  script.PutName(N::S, "JavaScript");
  script.PutText(N::JS, u"function open() {}");
  SDF::NameTree::Create(first.GetDocument(), "JavaScript").Put("a", &script);
  Obj& page = *first.GetPage(1).GetSDFObj();
  add_action(*page.PutDict(N::AA), "O", u"shown()");
  page.PutArray("VP")->PushBackDict()->PutRect("BBox", 1, 2, 3, 4);

  const std::string xfdf = ToXFDF(first, FDFContent::all);
  // The second round merges the same text into a document that already has it all. The scripts
  // still have to equal those of the first document, so a merge that added them again would fail
  // here.
  for (int i = 0; i < 2; ++i) {
    Merge(second, xfdf);
    EXPECT_EQ(SDF::FindText(SDF::FindDict(second.GetDocument().GetRoot(), "OpenAction"), N::JS), UString(u"open()"));
    EXPECT_EQ(SDF::GetDocumentJavaScripts(second.GetDocument()), SDF::GetDocumentJavaScripts(first.GetDocument()));
    const Obj& restored = *second.GetPage(1).GetSDFObj();
    EXPECT_EQ(SDF::FindText(SDF::FindDict(SDF::FindDict(&restored, N::AA), "O"), N::JS), UString(u"shown()"));
    EXPECT_EQ(SDF::FindArray(&restored, "VP")->GetAt(0)->FindObj("BBox")->GetAt(3)->GetNumber(), 4);
  }
}

TEST(XFDFForms, KeepLineEndsAndFieldsOfOneName) {
  // Builds two fields that share one name, so the name can't tell which value belongs to which.
  // Merging has to go by their order in Fields: the first value goes to index 0 and the second to
  // index 1.
  const auto make = [](const char16_t* first, const char16_t* second) {
    PDFDoc pdf = MakeEmpty();
    Obj& fields = *pdf.GetDocument().GetRoot()->PutDict(N::AcroForm)->PutArray(N::Fields);
    for (const char16_t* const value : {first, second}) {
      Obj& field = *pdf.GetHandle()->CreateIndirectDict();
      field.PutName(N::FT, "Tx");
      field.PutText(N::T, u"twice");
      field.PutText(N::V, value);
      fields.PushBack(&field);
    }
    return pdf;
  };
  PDFDoc changed = make(u"", u"old");
  // An XML parser turns a literal carriage return into a line feed, so the first value comes back
  // unchanged only if the writer stores it in another way.
  Merge(changed, ToXFDF(make(u"one\rtwo", u"three"), FDFContent::fields));
  const Obj& fields = *changed.GetAcroForm()->FindObj(N::Fields);
  EXPECT_EQ(SDF::FindText(fields.GetAt(0), N::V), UString(u"one\rtwo"));
  EXPECT_EQ(SDF::FindText(fields.GetAt(1), N::V), UString(u"three"));
}

TEST(XFDFForms, FindWidgetsWithoutNamesByTheirOrder) {
  PDFDoc pdf = MakeEmpty();
  Merge(pdf, kForm);
  // Ends inside the attribute y1, which each use below completes: 10 for the first widget, 30 for
  // the second.
  const std::string widget = "<widget field='group' page='1'><rect x1='70' y1='";
  const std::string changed = "<xfdf><pdf-info><ffield type='Btn' name='group' flags='Radio'/>" + widget +
                              "10' x2='80' y2='20'/></widget>" + widget +
                              "30' x2='80' y2='40'/></widget></pdf-info></xfdf>";
  // The default options refuse this change with an exception. With force, the first nameless
  // widget takes the place of w3 and the second that of w4, so the group still has two buttons and
  // not four.
  EXPECT_THROW(Merge(pdf, changed), Common::Exception);
  MergeXFDFOptions options;
  options.force = true;
  MergeXFDF(pdf, FDF::OpenXFDF(UString(StringRef(changed))), options);
  const std::vector<Obj*> buttons = Find(pdf, u"group").GetWidgets();
  ASSERT_EQ(buttons.size(), 2u);
  EXPECT_EQ(Annot(buttons[0]).GetRect().y1, 10);
  EXPECT_EQ(Annot(buttons[1]).GetRect().y1, 30);
}

TEST(XFDFForms, ShowButtonsThatAreOff) {
  PDFDoc pdf = MakeEmpty();
  const std::string form = kForm, value = "<value>b</value>";
  // Takes out the value of group alone, since that of p.text is Ann. Without it neither a nor b is
  // chosen, so both buttons need the state Off written out.
  Merge(pdf, std::string(form).erase(form.find(value), value.size()));
  for (const Obj* const button : Find(pdf, u"group").GetWidgets())
    EXPECT_TRUE(SDF::HasName(button, N::AS, "Off"));  // or else readers draw none of its appearances
}

TEST(XFDFForms, ComeBackWhole) {
  PDFDoc first = MakeEmpty(), second = MakeEmpty();
  Merge(first, kForm);
  const Field text = Find(first, u"p.text");
  ASSERT_TRUE(text.IsValid());
  EXPECT_TRUE(text.GetFlag(Field::e_required));
  EXPECT_EQ(text.GetMaxLen(), 20);
  // The red of 255 is scaled to 1, and the missing green and blue count as 0.
  EXPECT_EQ(text.FindAttribute("DA")->GetAsPDFText(), UString(u"/Courier 9 Tf 1 0 0 rg"));
  EXPECT_EQ(GetValueText(text, GetFieldValue(text)), UString(u"Ann"));
  EXPECT_FALSE(Find(first, u"list").FindAttribute("Q"));
  // The rectangle is 40 wide and 10 high, with its upper left corner at 10, 20. Turned by 90
  // degrees it is 40 high and hangs from that corner, so its lower edge is at 20 - 40 = -20.
  EXPECT_EQ(Annot(text.GetSDFObj()).GetRect().y1, -20);  // it was turned around its upper left corner
  const std::vector<Obj*> buttons = Find(first, u"group").GetWidgets();
  ASSERT_EQ(buttons.size(), 2u);
  // The value of the group is b, which is the appearance of the second button; the first has only
  // a and so stays Off.
  EXPECT_TRUE(SDF::HasName(buttons[0], "AS", "Off") && SDF::HasName(buttons[1], "AS", "b"));

  EXPECT_EQ(SDF::FindText(SDF::FindDict(SDF::FindDict(text.GetSDFObj(), N::AA), "F"), N::JS), UString(u"f()"));
  EXPECT_EQ(first.GetAcroForm()->FindObj("CO")->GetAt(0), text.GetSDFObj());
  text.GetSDFObj()->PutText(N::DV, u"a\rb");
  const std::string xfdf = ToXFDF(first, FDFContent::all);
  Merge(second, xfdf);
  EXPECT_EQ(ToXFDF(second, FDFContent::all), xfdf);
  // Merged into the document it came from, the XFDF has to update the field in place: the variable
  // text still refers to the old object and is read again right after.
  Merge(first, xfdf);
  EXPECT_EQ(SDF::FindText(text.GetSDFObj(), N::DV), UString(u"a\rb"));  // XML has other line ends
}

TEST(XFDFForms, ChangeWithoutTheirValues) {
  PDFDoc pdf = MakeEmpty();
  Merge(pdf, kForm);
  std::string xfdf = kForm;
  // Removes the outer fields element, which comes first; the hide action has one too. The 9 is the
  // length of the closing tag, so that goes as well.
  xfdf.erase(xfdf.find("<fields>"), xfdf.find("</fields>") + 9 - xfdf.find("<fields>"));
  xfdf.replace(xfdf.find("y1='60' x2='20'"), 15, "y1='50' x2='20'");
  xfdf.replace(xfdf.find("max-len='20'"), 12, "max-len='30'");
  Merge(pdf, xfdf);
  EXPECT_EQ(pdf.GetPage(1).GetNumAnnots(), 4u);
  EXPECT_EQ(Annot(Find(pdf, u"group").GetWidgets()[0]).GetRect().y1, 50);
  EXPECT_EQ(Find(pdf, u"p.text").GetMaxLen(), 30);
  // No value in the XFDF means that the old one is kept, not that it is emptied.
  EXPECT_EQ(GetFieldValue(Find(pdf, u"p.text"))->GetAsPDFText(), UString(u"Ann"));
  // A widget that can't belong to the field that is there changes nothing.
  EXPECT_THROW(Merge(pdf,
                     "<xfdf><annots><text page='0' rect='1,1,9,9' name='n'/></annots><pdf-info import-version='4'>"
                     "<ffield type='Btn' name='list'/><widget field='list' page='1' name='w9'/></pdf-info></xfdf>"),
               Common::Exception);
  // The note stands before the refused widget in the XFDF and yet must not be on the page: a merge
  // that fails may not leave a part of itself behind.
  EXPECT_EQ(pdf.GetPage(1).GetNumAnnots(), 4u);
}

// Annotations without a name are called otherwise in each file.
// Actions may lead to each other without an end, and damaged ones through thousands of others that do nothing.
TEST(XFDFForms, DescribeTangledActions) {
  FDF::FDFDoc fdf;
  SDF::Obj& first = *fdf.GetDocument().CreateIndirectDict();
  SDF::Obj* last = &first;
  // Makes a chain of 300001 dictionaries, of which only the last gets a type below. A walk that
  // called itself for each link could run out of stack here.
  for (int i = 0; i < 300000; ++i) {
    SDF::Obj* const next = fdf.GetDocument().CreateIndirectDict();
    last->PutArray("Next")->PushBack(next);
    last = next;
  }
  last->PutName("S", "Named");
  // Closes the circle, so the walk has to remember where it has been in order to end. Next is a
  // single dictionary here but an array in the links before.
  last->Put("Next", &first);
  SDF::Obj& list = *fdf.GetFDF().PutArray("List");
  FDF::DescribeActions(first, list);
  EXPECT_EQ(list.Size(), 1u);
}

TEST(XFDFForms, FindNamelessWidgetsAgain) {
  PDFDoc pdf = MakeEmpty();
  Merge(pdf, kForm);
  for (uint32_t i = 0; i < 4; ++i) pdf.GetPage(1).GetAnnot(i)->Erase("NM");
  const std::string xfdf = ToXFDF(pdf, FDFContent::all);
  PDFDoc other = MakeEmpty();
  other.GetHandle()->CreateIndirectDict();  // all numbers are different
  Merge(other, kForm);
  for (uint32_t i = 0; i < 4; ++i) other.GetPage(1).GetAnnot(i)->Erase("NM");
  // Neither names nor object numbers can lead to the widgets now, so they have to be recognised
  // without them. The same XFDF is then applied again through FDF, and neither way may add a fifth
  // annotation.
  Merge(other, xfdf);
  UpdateFromFDF(other, FDF::ReadXFDF(FDF::OpenXFDF(UString(StringRef(xfdf)))));
  EXPECT_EQ(other.GetPage(1).GetNumAnnots(), 4u);
}

TEST(XFDFAppearances, KeepBytesAndText) {
  TextObjects objects;
  // The strings hold a carriage return, a zero byte and a byte beyond ASCII, which XML would
  // change or can't carry as they are.
  Obj* const appearances = objects.Make("<</N <</On null>> /Old [1 0.5 (a\\rb) <00FF0D>]>>");
  const std::string data("q\n\n  1 0 0 rg\nQ");
  for (const char* const entries : {"/Subtype /Form /BBox [0 0 9 9]", "/Filter /ASCIIHexDecode"})
    appearances->PutArray(entries[1] == 'S' ? "Plain" : "Coded")->PushBack(objects.MakeStream(entries, "71 20 FF>"));
  appearances->Put("Text", objects.MakeStream("", data));
  const std::string text = FDF::WriteAppearances(*appearances);
  const SDF::ObjHolder copy = FDF::ReadAppearances(text, *objects.doc);
  ASSERT_TRUE(copy);
  SDF::EqualityOptions options;
  EXPECT_TRUE(copy->FindObj("Old")->IsEqualValue(appearances->FindObj("Old"), true, options));
  const std::vector<unsigned char> read = Filters::ReadAll(*copy->FindObj("Text")->GetDecodedStream());
  EXPECT_EQ(std::string(read.begin(), read.end()), data);
  EXPECT_EQ(Filters::ReadAll(*copy->FindObj("Coded")->GetAt(0)->GetDecodedStream()),
            Filters::ReadAll(*appearances->FindObj("Coded")->GetAt(0)->GetDecodedStream()));
  // Text without usable appearances gives an empty holder, not an exception.
  EXPECT_FALSE(FDF::ReadAppearances("PEI+", *objects.doc));
}

// A grey picture, two pixels wide and one high
constexpr char kPicture[] =
    "data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAIAAAABCAAAAADRSSBWAAAAC0lEQVR4nGNQaAAAAMMAoUn2EtEAAAAA"
    "SUVORK5CYII=";

TEST(XFDFAppearances, PicturesTurnWithTheirStamps) {
  constexpr struct {
    // The expected size of the appearance's box: a quarter turn swaps the sides, so 2 by 1 becomes
    // 1 by 2. A width of 0 marks an angle for which only the proportion is checked.
    double degrees, width, height;
  } kCases[] = {{0, 2, 1}, {90, 1, 2}, {180, 2, 1}, {-90, 1, 2}, {45, 0, 0}};
  for (const auto& c : kCases) {
    PDFDoc pdf;
    Annot stamp = Annot::Create(*pdf.GetHandle(), Annot::e_stamp, {10, 10, 70, 70});
    // With AP erased first, the appearance found below can only come from ShowPicture.
    stamp.GetSDFObj()->Erase("AP");
    if (c.degrees != 0) stamp.GetSDFObj()->PutNumber("Rotate", c.degrees);
    FDF::ShowPicture(stamp, kPicture);
    const Obj* const appearance = stamp.GetAppearance();
    ASSERT_TRUE(appearance) << c.degrees;
    const Rect box = SDF::RectArray(appearance->FindObj("BBox"));
    if (c.width) {
      EXPECT_TRUE(box.Equals(Rect(0, 0, c.width, c.height))) << c.degrees;
    } else {
      EXPECT_NEAR((box.x2 - box.x1) / (box.y2 - box.y1), 2, 0.01);
    }
    EXPECT_TRUE(Rect(stamp.GetRect()).Equals(Rect(10, 10, 70, 70))) << c.degrees;
    EXPECT_TRUE(StringRef(FDF::DrawPicture(stamp)).View().starts_with("data:image/png;base64,"));
  }
}

TEST(XFDFAppearances, ComeFromOtherDocuments) {
  PDFDoc pdf = MakeEmpty(), other = MakeEmpty();
  Annot stamp = Annot::Create(*other.GetHandle(), Annot::e_stamp, {10, 10, 70, 70});
  stamp.GetSDFObj()->Erase("AP");
  FDF::ShowPicture(stamp, kPicture);
  // The number is that of the stamp annotation in the other document, not of its appearance
  // stream, so the appearance has to be reached through the stamp.
  const std::string xfdf = "<xfdf><annots><stamp page='0' rect='10,10,70,70' name='s'><apref objnum='" +
                           std::to_string(stamp.GetSDFObj()->GetObjNum()) +
                           "' gennum='0' x='0' y='0' file-name='a.pdf'/></stamp></annots></xfdf>";
  AppearanceSources appearances;
  appearances.documents.emplace(u"a.pdf", other);
  UpdateFromFDF(pdf, FDF::ReadXFDF(FDF::OpenXFDF(UString(StringRef(xfdf)))), appearances);
  const Obj* const appearance = Annot(pdf.GetPage(1).GetAnnot(0)).GetAppearance();
  EXPECT_TRUE(Rect(SDF::RectArray(appearance->FindObj("BBox"))).Equals(Rect(0, 0, 2, 1)));
}

TEST(MergeXFDF, AddsWhatPagesShareOnce) {
  TextObjects objects;
  PDFDoc pdf = MakeEmpty();
  pdf.PagePushBack(pdf.PageCreate(Rect(0, 0, 100, 100)));
  objects.doc = pdf.GetHandle();
  Obj* const shared = objects.doc->CreateIndirectArray();
  for (const uint32_t page : {1, 2}) pdf.GetPage(page).GetSDFObj()->Put("Annots", shared);
  const auto note = [](const char* page, const char* text) {
    return std::string("<text name='n' rect='1,1,9,9' page='") + page + "'><contents>" + text +
           "</contents><popup rect='1,1,9,9'/></text>";
  };
  const auto merge = [&pdf](const std::string& annots) {
    const std::string xfdf = "<xfdf><annots>" + annots + "</annots></xfdf>";
    MergeXFDFOptions options;
    options.force = true;
    MergeXFDF(pdf, FDF::OpenXFDF(UString(StringRef(xfdf))), options);
  };
  // Two equal notes for pages that share their annotations count as one: the array gets 2 entries
  // instead of 4.
  merge(note("0", "a") + note("1", "a"));
  EXPECT_EQ(shared->Size(), 2u);  // with its pop-up
  shared->EraseAt(1);
  shared->EraseAt(0);
  // The contents differ, so these are two notes in spite of the same name: 2 notes with 2 pop-ups
  // make 4.
  merge(note("0", "a") + note("1", "b"));  // the names of other pages may be the same
  EXPECT_EQ(shared->Size(), 4u);
  // A direct dictionary has no object number to know it by. It makes 5 entries, and although its
  // name is listed twice and both pages show it, only that one entry may go, which leaves 4.
  Obj& direct = *shared->PushBackDict();
  direct.PutName("Subtype", "Text");
  direct.PutText("NM", u"d");
  Merge(pdf, "<xfdf><delete><id>d</id><id>d</id></delete></xfdf>");
  EXPECT_EQ(shared->Size(), 4u);
}

// Its field has it among its kids, but it doesn't lead there.
TEST(MergeXFDF, RestoresAWidgetWithoutAParent) {
  TextObjects objects;
  PDFDoc pdf = MakeEmpty();
  objects.doc = pdf.GetHandle();
  Obj* const field = objects.Make("<</FT /Btn /T (box) /V /Off>>");
  Obj* const widget = objects.Make("<</Type /Annot /Subtype /Widget /Rect [10 10 20 20] /AS /Off>>");
  widget->PutDict("AP")->PutDict("N")->Put("Yup", objects.MakeStream("/Subtype /Form /BBox [0 0 9 9]", ""));
  field->PutArray("Kids")->PushBack(widget);
  pdf.GetRoot()->PutDict("AcroForm")->PutArray("Fields")->PushBack(field);
  pdf.GetPage(1).AnnotInsert(0, widget);
  const std::string xfdf = ToXFDF(pdf, FDFContent::all);
  // Back in the same document, the widget has to be recognised although it doesn't lead to its
  // field, or the page would get a second one.
  Merge(pdf, xfdf);
  EXPECT_EQ(pdf.GetPage(1).GetNumAnnots(), 1u);
  PDFDoc other = MakeEmpty();
  Merge(other, xfdf);
  ASSERT_EQ(other.GetPage(1).GetNumAnnots(), 1u);
  EXPECT_EQ(Field(other.GetPage(1).GetAnnot(0)).GetName(), UString(u"box"));
}

}  // namespace
}  // namespace qox::PDF

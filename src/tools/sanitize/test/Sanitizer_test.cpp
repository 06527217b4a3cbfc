// What readers don't see goes, and all that they see stays.
#include "tools/sanitize/Sanitizer.h"

#include <gtest/gtest.h>

#include <cmath>

#include "base/text/Unicode.h"
#include "sdf/doc/Document.h"
#include "sdf/test/TextObjects.h"
#include "text/page/TextExtractor.h"
#include "tools/content/test/SavedContent.h"

namespace qox::PDF {
namespace {

// Tests look at a document in two ways: at the text that is extracted from its first page, and at
// the decoded bytes of the saved file.
struct Sanitizing : testing::Test, TextObjects {
  Sanitizing() {
    // The handle has to be set anew whenever pdf is replaced, as objects would otherwise be made
    // for the old document.
    doc = pdf.GetHandle();
    (*pdf.GetDocument().xref.GetEntry(0))->Erase("Info");
  }

  // The entries are further keys of the page in PDF syntax. Callers get the page as it is in the
  // document after the insertion, since many go on to change it.
  SDF::Obj* AddPage(const std::string& content, const std::string& entries = "") {
    SDF::Obj* const page =
        Make("<</Type /Page /MediaBox [0 0 200 200] /Resources <<" + kFonts + ">> " + entries + ">>");
    page->Put("Contents", MakeStream("", content));
    pdf.PagePushBack(Page(page));
    return pdf.GetPage(pdf.GetPageCount()).GetSDFObj();
  }
  std::string GetText() {
    // Line ends at the end are cut, so that expectations can do without them.
    Text::TextExtractor text;
    text.Begin(pdf.GetPage(1), nullptr, 0);
    std::string result = Uni::FromUTF16Native(text.GetAsText(false).Body());
    while (!result.empty() && result.back() == '\n') result.pop_back();
    return result;
  }
  // Streams are written decoded, so that a plain search finds a word wherever it is left.
  std::string Save() { return WriteDecoded(SaveAndOpen(pdf)); }

  inline static const std::string kFonts = "/Font <</F <</Type /Font /Subtype /Type1 /BaseFont /Helvetica>> >> ";
  PDFDoc pdf;
};

TEST_F(Sanitizing, KnowsTextThatNobodySees) {
  const auto show = [](const char* text, int x = 50) {
    return "BT /F 20 Tf " + std::to_string(x) + " 100 Td (" + text + ") Tj ET ";
  };
  // The box spans x from 40 to 160 and y from 90 to 120, around a text that begins at 50, 100.
  const std::string black = "0 0 0 rg ", white = "1 1 1 rg ", box = "40 90 120 30 re f ";
  constexpr uint32_t kHidden = e_hidden_text, kCovered = e_occluded_text;
  // "partly covered": at 20 points, the A of Helvetica is 13.34 wide and ends at 63.34, so the
  // area up to 64 covers it whole, but only a sliver of the B. "a cell with a frame": the two
  // areas are one path whose bounds contain the text, while what is painted, from 90 to 91 and
  // from 119 to 120, leaves it free.
  const struct {
    const char* about;
    // The first is what the page draws, the second what can still be extracted once it is
    // sanitized.
    std::string content, rest;
    uint32_t found;
  } kCases[] = {
      {"white on paper", white + show("Secret"), "", kHidden},
      {"in the colour of its area", "1 0 0 rg " + box + show("Secret"), "", kHidden},
      {"white on black", black + box + white + show("Shown"), "Shown", 0},
      {"under an area, which has a text of its own", show("Secret") + black + box + white + show("Gone"), "Gone",
       kCovered},
      {"partly covered", show("ABC") + black + "0 0 64 200 re f", "BC", kCovered},
      {"found, but not seen, under an area", "3 Tr " + show("Secret") + "0 Tr " + box, "", kCovered},
      {"found, but not seen, without one", "3 Tr " + show("Scanned"), "Scanned", 0},
      {"in a cell with a frame of two areas", show("Cell") + "40 90 120 1 re 40 119 120 1 re f", "Cell", 0},
      {"twice in the same place", white + "0 0 200 200 re f " + black + show("Bold") + show("Bold"), "Bold", 0},
      {"transparent", "/None gs " + show("Secret"), "", kHidden},
      {"beyond the edge", show("Secret", 300) + show("Shown"), "Shown", kCovered},
  };
  for (const auto& test : kCases) {
    SCOPED_TRACE(test.about);
    pdf = PDFDoc();
    doc = pdf.GetHandle();
    // The graphics state is there for the transparent case alone; the others don't name it.
    AddPage(test.content)->FindObj("Resources")->Put("ExtGState", Make("<</None <</ca 0>> >>"));
    // Other kinds that a new document may have don't matter here, so they are masked out.
    EXPECT_EQ(FindSanitizableContent(pdf) & (kHidden | kCovered), test.found);
    Sanitize(pdf);
    EXPECT_EQ(GetText(), test.rest);
    // Extraction may pass over a text that is still in the stream, so the bytes are searched as
    // well.
    EXPECT_EQ(Save().find("Secret"), std::string::npos);
  }
}

// Who divides by zero makes such pages.
TEST_F(Sanitizing, TakesPagesWhoseBoxIsNoNumber) {
  // NaN is neither smaller nor larger than anything, so no comparison with such a box holds.
  // Still, the search must come to an end without an exception and report nothing.
  pdf.PagePushBack(pdf.PageCreate({NAN, NAN, NAN, NAN}));
  EXPECT_EQ(FindSanitizableContent(pdf), 0u);
}

TEST_F(Sanitizing, RemovesLayersWithWhatTheyHide) {
  // The clip is set within the layer that is off, but marks don't save the graphics state, so it
  // holds for what follows the EMC as well.
  SDF::Obj* const page = AddPage(
      "/OC /Off BDC BT /F 20 Tf 50 100 Td (Secret) Tj ET 10 10 50 50 re W n EMC "
      "/OC /On BDC BT /F 20 Tf 50 50 Td (Shown) Tj ET EMC /OC /Not BDC BT /F 20 Tf 50 20 Td (Also) Tj ET EMC /Form Do");
  // Both layers have the same name, so they can only be told apart as objects.
  SDF::Obj *const on = Make("<</Type /OCG /Name (Same)>>"), *const off = Make("<</Type /OCG /Name (Same)>>");
  // With this base state, a layer is off unless /ON lists it. The second one is hidden without
  // being named as such.
  SDF::Obj* const properties = Make("<</OCGs [] /D <</BaseState /OFF /ON [] /Order []>> >>");
  for (SDF::Obj* const group : {on, off}) {
    properties->FindObj("OCGs")->PushBack(group);
    properties->FindObjWithPath("D/Order")->PushBack(group);
  }
  properties->FindObjWithPath("D/ON")->PushBack(on);
  pdf.GetRoot()->Put("OCProperties", properties);
  SDF::Obj* const names = page->FindObj("Resources")->PutDict("Properties");
  names->Put("On", on);
  names->Put("Off", off);
  // This membership is visible when its groups are off, so its text is seen just because the layer
  // is hidden.
  names->Put("Not", Make("<</Type /OCMD /P /AllOff>>")).Value()->Put("OCGs", off);
  SDF::Obj* const form = MakeStream("/Type /XObject /Subtype /Form /BBox [0 0 200 200]", "BT /F 20 Tf (Secret) Tj ET");
  // The form is hidden by its own entry, without a mark around the place that draws it.
  form->Put("OC", off);
  page->FindObj("Resources")->PutDict("XObject")->Put("Form", form);

  EXPECT_EQ(FindSanitizableContent(pdf), e_hidden_layers);
  Sanitize(pdf, e_hidden_layers);
  // Nothing is left to find after one run, neither content nor the layer itself.
  EXPECT_EQ(FindSanitizableContent(pdf), 0);
  EXPECT_EQ(GetText(), "Shown\nAlso");
  EXPECT_EQ(Save().find("Secret"), std::string::npos);
  // The one that stays is the layer that is on.
  EXPECT_EQ(pdf.GetOCGs()->Size(), 1);
}

// For readers that don't draw, some texts stand for what pages show.
TEST_F(Sanitizing, RemovesTextsThatStandForWhatWent) {
  // Content goes here in three ways: white text, a layer that is off, and a note. The text between
  // them stays and must keep its words in the mark and in the structure.
  SDF::Obj* const page = AddPage(
      "/P <</MCID 0 /ActualText (Secret)>> BDC 1 g BT /F 20 Tf 50 100 Td (Secret) Tj ET EMC "
      "/P <</MCID 1 /ActualText (Kept)>> BDC 0 g BT /F 20 Tf 50 50 Td (Shown) Tj ET EMC "
      "/P /Named BDC /OC /Off BDC BT /F 20 Tf 50 20 Td (Secret) Tj ET EMC EMC",
      "/StructParents 0 /Annots [<</Type /Annot /Subtype /Text /Rect [1 1 9 9] /Contents (Secret) /StructParent 1>>]");
  SDF::Obj* const layer = Make("<</Type /OCG /Name (Layer)>>");
  pdf.GetRoot()->Put("OCProperties", Make("<</OCGs [] /D <</OFF []>> >>"));
  for (const char* const path : {"OCProperties/OCGs", "OCProperties/D/OFF"})
    pdf.GetRoot()->FindObjWithPath(path)->PushBack(layer);
  // The third mark has its properties in the resources, where other marks could use them too,
  // unlike the first two with their own.
  page->FindObj("Resources")->Put("Properties", Make("<</Named <</MCID 2 /E (Secret)>> >>"));
  page->FindObjWithPath("Resources/Properties")->Put("Off", layer);
  // Key 0 is the page's, with an array that is indexed by MCID. Key 1 is the note's and gets its
  // value below.
  SDF::Obj* const root = Make("<</Type /StructTreeRoot /ParentTree <</Nums [0 [] 1]>> >>");
  // An element above also tells the secret in its own words, so removing only the lowest ones
  // would not do.
  SDF::Obj* const section = Make("<</S /Sect /Alt (A Secret and more)>>");
  SDF::Obj* const numbers = root->FindObjWithPath("ParentTree/Nums");
  // The first three elements fill the array of the page, for MCID 0 to 2. By then it has three
  // entries, so the fourth goes behind key 1.
  for (const char* const text : {"Secret", "Kept", "Secret", "Secret"}) {
    SDF::Obj* const element = Make("<</S /P /ActualText (" + std::string(text) + ")>>");
    if (std::string(text) == "Secret") element->Put("P", section);
    (numbers->GetAt(1)->Size() < 3 ? numbers->GetAt(1) : numbers)->PushBack(element);
  }
  pdf.GetRoot()->Put("StructTreeRoot", root);
  Sanitize(pdf, e_hidden_text | e_hidden_layers | e_markups);
  const std::string file = Save();
  EXPECT_EQ(file.find("Secret"), std::string::npos);
  // The mark and the element of the text that stays are found unchanged, with their words.
  EXPECT_NE(file.find("<</ActualText(Kept)/MCID 1>>"), std::string::npos);
  EXPECT_NE(file.find("<</ActualText(Kept)/S/P>>"), std::string::npos);
}

TEST_F(Sanitizing, TakesOnlyWhatItIsToldTo) {
  AddPage(
      "",
      "/AA <</O <</S /JavaScript /JS (Script)>> >> /Annots [<</Type /Annot /Subtype /Text /Rect [1 1 9 9] /Contents "
      "(Markup)>> <</Type /Annot /Subtype /Widget /FT /Tx /T (Field) /Rect [1 1 9 9]>>]");
  // No action of the document leads to this script, and yet it has to go with the others.
  pdf.GetRoot()->Put("Other", Make("<</S /JavaScript /JS (Script)>>"));
  // The form lists no fields, so the one on the page can only be found by its widget.
  pdf.GetRoot()->Put("AcroForm", Make("<</Fields []>>"));
  SDF::Obj* const notes = pdf.GetPage(1).GetAnnots();  // tagged documents have a second way to them
  pdf.GetRoot()->Put("StructTreeRoot", Make("<</Type /StructTreeRoot /K <</S /Annot /K <</Type /OBJR>> >> >>"));
  // As an object of its own, the note can be referred to by the page and by the structure. If it
  // were only taken off the page, the second way would keep it in the file.
  notes->Replace(0, pdf.GetDocument().AddObj(notes->GetAt(0)->Clone()));
  pdf.GetRoot()->FindObjWithPath("StructTreeRoot/K/K")->Put("Obj", notes->GetAt(0));
  pdf.GetRoot()->Put("PieceInfo", Make("<</SearchIndex <</Words (Index)>> >>"));
  pdf.GetRoot()->Put("Outlines", Make("<</First <</Title (Bookmark)>> >>"));
  // The word is in three places, the catalog, the page and the Info dictionary, and one call has
  // to clear them all.
  pdf.GetRoot()->Put("Metadata", MakeStream("/Type /Metadata", "Author"));
  pdf.GetPage(1).GetSDFObj()->Put("Metadata", MakeStream("/Type /Metadata", "Author of the page"));
  (*pdf.GetDocument().xref.GetEntry(0))->Put("Info", Make("<</Author (Author)>>"));
  SDF::Obj* const file = Make("<</Type /Filespec /F (x)>>");
  file->PutDict("EF")->Put("F", MakeStream("", "Attached"));
  // Names and values take turns in the array of a name tree, so the file follows its name.
  pdf.GetRoot()->PutDict("Names")->PutDict("EmbeddedFiles")->PutArray("Names")->PushBackString("x");
  pdf.GetRoot()->FindObjWithPath("Names/EmbeddedFiles/Names")->PushBack(file);
  SDF::Obj* const hidden = Make("<</Type /Template /MediaBox [0 0 9 9]>>");  // a page that only scripts can show
  hidden->Put("Contents", MakeStream("", "(Template) Tj"));
  SDF::Obj* const templates = pdf.GetRoot()->FindObj("Names")->PutDict("Templates")->PutArray("Names");
  templates->PushBackString("x");
  templates->PushBack(hidden);
  // This is a second way to the template, which would keep it in the file if only its name went.
  pdf.GetRoot()->FindObj("StructTreeRoot")->Put("Pg", hidden);
  const std::pair<uint32_t, const char*> kParts[] = {
      {e_metadata, "Author"}, {e_actions, "Script"}, {e_bookmarks, "Bookmark"},       {e_search_indices, "Index"},
      {e_form_data, "Field"}, {e_markups, "Markup"}, {e_embedded_content, "Attached"}};
  // The kinds that are still in the document
  uint32_t left = 0;
  for (const auto& [kind, word] : kParts) left |= kind;
  EXPECT_EQ(FindSanitizableContent(pdf), left);
  for (const auto& [kind, word] : kParts) {
    SCOPED_TRACE(word);
    EXPECT_NE(Save().find(word), std::string::npos);
    Sanitize(pdf, kind);
    EXPECT_EQ(Save().find(word), std::string::npos);
    // The template goes along with the actions. While metadata is taken, the first kind, it must
    // still be there; from e_actions on it must not. The second condition is needed as left loses
    // the kind only in the next line.
    EXPECT_EQ(Save().find("(Template)") == std::string::npos, !(left & e_actions) || kind == e_actions);
    // This also takes the kind out of left, once, since the macro evaluates its arguments a single
    // time.
    EXPECT_EQ(FindSanitizableContent(pdf), left &= ~kind);
  }
}

TEST_F(Sanitizing, DamagedTemplatesDontTakePagesAlong) {
  SDF::Obj* const page = AddPage("BT /F 20 Tf 50 100 Td (Shown) Tj ET");
  SDF::Obj* const templates = pdf.GetRoot()->PutDict("Names")->PutDict("Templates")->PutArray("Names");
  // The names lead to the catalog and to a page that is shown, neither of which is a template that
  // may be removed.
  for (SDF::Obj* const wrong : {pdf.GetRoot(), page}) {
    templates->PushBackString("x");
    templates->PushBack(wrong);
  }
  // Without a parent, the page itself no longer tells that it is part of the page tree.
  page->Erase("Parent");
  Sanitize(pdf, e_actions);
  EXPECT_EQ(GetText(), "Shown");
}

}  // namespace
}  // namespace qox::PDF

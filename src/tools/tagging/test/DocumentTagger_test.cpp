/*
 * Tags small pages from zone descriptions in JSON and compares the outcome as short strings.
 * AddPage builds a page, Tag runs DocumentTagger on the first one and describes the structure, and
 * ReadMarks condenses the content that was written. Tag has to come before ReadMarks, since it
 * rewrites the content. Several cases run twice, because a page that is tagged already must come
 * out the same. The last two tests leave the tagger aside and check how zones are read and moved
 * to a page.
 */
#include "tools/tagging/marks/DocumentTagger.h"

#include <gtest/gtest.h>

#include "base/core/Exception.h"
#include "io/streams/ReadAllBytes.h"
#include "pdf/structure/STree.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF::structure_zones {
namespace {

using SDF::Obj;

// A page of 200 x 200 with Helvetica as /F and a form as /X, which draws a box at the lower left corner and a word at
// the upper left one.
struct Tagging : testing::Test {
  PDFDoc doc;

  // The page goes to the end of the document, while Tag looks at page 1. Tests that go through
  // several cases therefore start each with a new document.
  Obj& AddPage(const std::string& content) {
    const Page page = doc.PageCreate(Rect(0, 0, 200, 200));
    Obj& dictionary = *page.GetSDFObj();
    Obj& resources = *dictionary.PutDict("Resources");
    Obj& font = *resources.PutDict("Font")->Put("F", doc.GetDocument().CreateIndirectDict()).Value();
    font.PutName("Type", "Font");
    font.PutName("Subtype", "Type1");
    font.PutName("BaseFont", "Helvetica");
    font.PutName("Encoding", "WinAnsiEncoding");
    Obj& form = *MakeStream("0 0 9 9 re f BT /F 10 Tf 10 180 Td (form) Tj ET");
    form.PutName("Subtype", "Form");
    form.PutRect("BBox", 0, 0, 200, 200);
    // Done before /X is put into the resources of the page, so the form gets the font but doesn't
    // contain itself.
    form.PutCopy("Resources", resources);
    resources.PutDict("XObject")->Put("X", &form);
    dictionary.Put("Contents", MakeStream(content));
    doc.PagePushBack(page);
    return dictionary;
  }

  Obj* MakeStream(const std::string& data) {
    return doc.GetDocument().CreateIndirectStream(data.data(), data.size(), nullptr);
  }

  Obj& AddAnnot(Obj& page, const char* kind, const Rect& place) {
    Obj& annot = *SDF::GetOrCreateArray(page, "Annots").PushBack(doc.GetDocument().CreateIndirectDict());
    annot.PutName("Subtype", kind);
    annot.PutRect("Rect", place);
    return annot;
  }

  // Of the first page
  std::string Tag(const std::string& elements) {
    // The size is that of the page from AddPage, so the numbers in zones and content have the same
    // scale.
    DocumentTagger tagger(doc,
                          "{\"pages\":[{\"properties\":{\"pageNumber\":1,\"width\":200,\"height\":200},"
                          "\"elements\":[" +
                              elements + "]}]}");
    tagger.MarkPage(doc.GetPage(1), 1);
    tagger.WriteStructure("");
    // Begins at the first child of the root's first child, which is the "Part" in the expected
    // strings. Without it, the result is empty.
    return Describe(Struct::STree(doc.GetStructTree()).GetKid(0).GetAsStructElem(0));
  }

  // As "P(0 Link(obj 1))": marks by their numbers, those of forms in brackets
  static std::string Describe(const Struct::SElement& element) {
    // An empty string stands for a page on which no zone got anything.
    if (!element.IsValid()) return "";
    std::string result = std::string(element.GetType()) + '(';
    for (uint32_t i = 0; i < element.GetNumKids(); ++i) {
      if (i > 0) result += ' ';
      if (!element.IsContentItem(i)) {
        result += Describe(element.GetAsStructElem(i));
        continue;
      }
      const Struct::ContentItem item = element.GetAsContentItem(i);
      const std::string number = std::to_string(item.GetMCID());
      // A reference to an object is asked for first, as it has no number worth showing.
      result += item.GetRefObj() ? "obj" : item.GetContainingStm() ? '[' + number + ']' : number;
    }
    return result + ')';
  }

  // Texts, boxes, forms and marks; "{3" begins that of the number, "{-" an artifact
  std::string ReadMarks(Obj& content) {
    const std::unique_ptr<Filters::Filter> stream = content.GetDecodedStream();
    const std::vector<unsigned char> bytes = Filters::ReadAll(*stream, 1 << 20);
    std::string result;
    std::string line;
    for (const unsigned char c : bytes) {
      // The content that was written ends its lines with a carriage return, and one operator
      // stands on each line that is looked for here. What follows the last return is not looked
      // at.
      if (c != '\r') {
        line += static_cast<char>(c);
        continue;
      }
      // The order matters: lines with an MCID or an artifact may end in BDC as well, and would
      // become "{?" if that was asked first. From "/P <</MCID 3>> BDC", this takes the 3.
      if (const size_t at = line.find("/MCID "); at != line.npos)
        result += '{' + line.substr(at + 6, line.find('>') - at - 6) + ' ';
      else if (line.starts_with("/Artifact"))
        result += line.find("Header") == line.npos ? "{- " : "{header ";
      else if (line.ends_with("BMC") || line.ends_with("BDC"))
        result += "{? ";
      else if (line == "EMC")
        result += "} ";
      else if (line == "BT" || line == "ET" || line == "f")
        result += line + ' ';
      else if (line.ends_with(" Tj"))
        result += line.substr(0, line.size() - 2);
      else if (line.ends_with(" Do"))
        result += "form ";
      // Lines that match nothing, such as those that set a font or a place, vanish here.
      line.clear();
    }
    return result;
  }
};

// Zones count from the top and content from the bottom: on a page 200 high, 0 to 50 means 150 to
// 200 in the content, which has the text at 180.
std::string Paragraph(int y1, int y2, const std::string& text) {
  return "{\"type\":\"paragraph\",\"rect\":[0," + std::to_string(y1) + ",200," + std::to_string(y2) +
         "],\"contents\":\"" + text + "\"}";
}

TEST_F(Tagging, MarksGoAroundWholeTextsAndForms) {
  // The zones take the upper half of the page. Text at 180 belongs to the first, text at 120 to
  // the second, and text at 20 or the box in the corner to neither. The structure keeps the order
  // of the zones, even if the content has "b" before "a".
  const std::string kParagraphs = Paragraph(0, 50, "a") + ',' + Paragraph(50, 100, "b");
  const struct {
    const char *content, *marks, *structure;
  } kCases[] = {
      {"BT /F 10 Tf 9 180 Td (a) Tj ET BT /F 10 Tf 9 170 Td (c) Tj ET", "{0 BT (a) ET BT (c) ET } ", "Part(P(0))"},
      {"BT /F 10 Tf 9 180 Td (a) Tj 0 -60 Td (b) Tj ET", "BT {0 (a) } {1 (b) } ET ", "Part(P(0) P(1))"},
      {"BT /F 10 Tf 9 120 Td (b) Tj 0 60 Td (a) Tj 0 -60 Td (b) Tj ET", "BT {0 (b) } {1 (a) } {2 (b) } ET ",
       "Part(P(1) P(0 2))"},
      {"BT /F 10 Tf 9 180 Td (a) Tj 0 -160 Td (x) Tj ET", "BT {0 (a) } {- (x) } ET ", "Part(P(0))"},
      // Marks of an older structure go, others stay.
      {"/P <</MCID 7>> BDC BT /F 10 Tf 9 180 Td (a) Tj ET EMC /Span <</Lang (en)>> BDC 0 0 9 9 re f EMC",
       "{0 BT (a) ET } {- {? f } } ", "Part(P(0))"},
      {"BT /F 10 Tf 9 180 Td (a) Tj ET /X Do", "{0 BT (a) ET } form ", "Part(P(0 [0]))"},
      {"0 0 9 9 re f", "{- f } ", ""},
  };
  for (const auto& c : kCases) {
    doc = PDFDoc();
    AddPage(c.content);
    // The second round finds the marks of the first, which have to be replaced and not nested.
    for (const char* const time : {"first", "again"}) {
      EXPECT_EQ(Tag(kParagraphs), c.structure) << c.content << time;
      EXPECT_EQ(ReadMarks(*doc.GetPage(1).GetContents()), c.marks) << c.content << time;
    }
  }
  // A text object that is never closed gets its ET when the page is written.
  doc = PDFDoc();
  AddPage("BT /F 10 Tf 9 180 Td (no end) Tj");
  Tag(kParagraphs);
  EXPECT_EQ(ReadMarks(*doc.GetPage(1).GetContents()), "BT {0 (no end) } ET ");
}

TEST_F(Tagging, FormsKeepTheirMarksToThemselves) {
  Obj& page = AddPage("/X Do");
  // The zone has the word at 180 but not the box at the bottom, so the marks have to go inside the
  // form. They are numbered there from 0.
  Tag(Paragraph(0, 50, "form"));
  // Fetched after tagging, through the resources of the page, as this is the form that the page
  // draws.
  Obj& drawn = *page.FindObjWithPath("Resources/XObject")->DictBegin().Value();
  EXPECT_EQ(ReadMarks(drawn), "{- f } {0 BT (form) ET } ");
  EXPECT_TRUE(drawn.FindObj("StructParents"));
  doc = PDFDoc();
  AddPage("/X Do");
  // The zone means 101 to 110 in the content, where the form draws nothing. With nothing inside to
  // tell apart, one artifact goes around the whole form.
  EXPECT_EQ(Tag(Paragraph(90, 99, "")), "");
  EXPECT_EQ(ReadMarks(*doc.GetPage(1).GetContents()), "{- form } ");
}

// The "g" reaches from 177.8 to 185.4 in a zone that ends at 180, the "y" below it from 174.9 to 182.2.
TEST_F(Tagging, LettersBelongToTheZoneThatHasMostOfThem) {
  // Of the 7.6 that the "g" is high, 5.4 lie above 180; of the 7.3 of the "y", just 2.2 do. So the
  // "y" becomes an artifact, though it reaches into the zone.
  AddPage("BT /F 10 Tf 9 180 Td (a) Tj 6 0 Td (g) Tj -6 -3 Td (y) Tj ET");
  EXPECT_EQ(Tag(Paragraph(0, 20, "ag")), "Part(P(0))");
  EXPECT_EQ(ReadMarks(*doc.GetPage(1).GetContents()), "BT {0 (a) (g) } {- (y) } ET ");
}

TEST_F(Tagging, LinksLieAroundWhatTheyCover) {
  const struct {
    Rect place;
    const char* structure;
  } kCases[] = {
      {{30, 170, 70, 195}, "Part(P(0 Link(obj 1) 2) P(3))"},  // in the middle of a line
      {{0, 100, 200, 200}, "Part(Link(obj P(0) P(1)))"},      // both paragraphs
      {{0, 0, 9, 9}, "Part(P(0) P(1) Link(obj))"},            // nothing
  };
  for (const auto& c : kCases) {
    doc = PDFDoc();
    // "a", "b" and "c" stand at 9, 39 and 89 in one line, and "d" stands 60 lower. The first link
    // reaches from 30 to 70 and so has just the "b".
    Obj& page = AddPage("BT /F 10 Tf 9 180 Td (a) Tj 30 0 Td (b) Tj 50 0 Td (c) Tj -80 -60 Td (d) Tj ET");
    Obj& link = AddAnnot(page, "Link", c.place);
    // A destination from which the description that is expected below can be made; AddAnnot gives
    // the link no Contents.
    Obj& place = *link.PutArray("Dest");
    place.PushBack(&page);
    place.PushBackName("Fit");
    EXPECT_EQ(Tag(Paragraph(0, 50, "a b c") + ',' + Paragraph(50, 100, "d")), c.structure);
    EXPECT_EQ(link.FindObj("Contents")->GetUTF8String(), "Goto Page: 1");
  }
}

TEST_F(Tagging, LinksCoverPartsOfALine) {
  // In Helvetica at size 10, the space before "here" has its centre at 17.5 and the comma behind
  // it at 40.3. Both are just outside the link, which reaches from 18 to 40.
  AddAnnot(AddPage("BT /F 10 Tf 0 180 Td (see here, please) Tj ET"), "Link", {18, 175, 40, 190});
  // In the second round the link is part of a structure already and has to be found again.
  for (int time = 0; time < 2; ++time) {
    EXPECT_EQ(Tag(Paragraph(0, 50, "see here, please")), "Part(P(0 Link(obj 1) 2))");
    EXPECT_EQ(ReadMarks(*doc.GetPage(1).GetContents()), "BT {0 (see ) } {1 (here) } {2 (, please) } ET ");
  }
}

TEST_F(Tagging, ZonesBecomeElements) {
  // Ends with the brace that closes the zone, so the cases give just the beginning of the object,
  // and what closes the zones around it.
  const std::string kWord = R"("rect":[0,0,200,50],"contents":[{"type":"span","rect":[0,0,200,50],"text":"a"}]})";
  const auto in = [&](const std::string& open, const std::string& close = "") { return open + kWord + close; };
  // A lone heading of level 3 is expected as H1, a header as no element at all, and an empty cell
  // as TD(), so that the row keeps its columns.
  const std::pair<std::string, const char*> kCases[] = {
      {in(R"({"type":"heading","level":3,)"), "Part(H1(0))"},
      {in(R"({"type":"group",)"), "Part(Group(0))"},
      {in(R"({"type":"header",)"), ""},
      {in(R"({"type":"list","level":0,"listId":0,"rect":[0,0,9,9],"items":[{"type":"listItem","rect":[0,0,9,9],"body":{)",
          "}]}"),
       "Part(L(LI(LBody(0))))"},
      {in(R"({"type":"toc","rect":[0,0,9,9],"items":[{"type":"tocItem",)", "]}"), "Part(TOC(TOCI(0)))"},
      {in(R"({"type":"table","rect":[0,0,9,9],"columnWidths":[],"trs":[{"rect":[0,0,9,9],"tds":[{"type":"th",)",
          R"(,{"type":"td","rect":[0,0,0,0],"contents":[]}]}]})"),
       "Part(Table(TR(TH(0) TD())))"},
  };
  for (const auto& [zone, structure] : kCases) {
    doc = PDFDoc();
    AddPage("BT /F 10 Tf 9 180 Td (a) Tj ET");
    EXPECT_EQ(Tag(zone), structure);
    // A zone without an element must still be seen in the content, as an artifact of the header
    // kind.
    if (!*structure) {
      EXPECT_EQ(ReadMarks(*doc.GetPage(1).GetContents()), "{header BT (a) ET } ");
    }
  }
}

TEST_F(Tagging, WordsOfASpanStayApart) {
  // "thr" and "ee" lie apart on the page just as words do, but the zone has them as one word. So
  // the text decides about spaces, not the distance.
  AddPage("BT /F 10 Tf 9 180 Td (one) Tj 0 -10 Td (two) Tj 30 0 Td (thr) Tj 20 0 Td (ee) Tj ET");
  const std::string zones = Paragraph(0, 50, "one two three");
  Tag(zones);
  EXPECT_EQ(ReadMarks(*doc.GetPage(1).GetContents()), "{0 BT (one) ( ) (two) ( ) (thr) (ee) ET } ");
  // Spaces from the first round have to be dropped before new ones are written, or they would
  // double.
  Tag(zones);
  EXPECT_EQ(ReadMarks(*doc.GetPage(1).GetContents()), "{0 BT (one) ( ) (two) ( ) (thr) (ee) ET } ");
}

TEST_F(Tagging, DamagedObjectsDontMatter) {
  // There is no cross-reference table, so the objects have to be found by reading through the
  // file. Object 5 has an array where a stream needs a dictionary, and nothing refers to it.
  const std::string file =
      "%PDF-1.7\n"
      "1 0 obj <</Type/Catalog/Pages 2 0 R>> endobj\n"
      "2 0 obj <</Type/Pages/Count 1/Kids[3 0 R]>> endobj\n"
      "3 0 obj <</Type/Page/Parent 2 0 R/MediaBox[0 0 200 200]/Contents 4 0 R>> endobj\n"
      "4 0 obj <</Length 13>> stream\n0 0 9 9 re f \nendstream endobj\n"
      "5 0 obj [1] stream\nendstream endobj\n"
      "trailer <</Root 1 0 R/Size 6>>\n%%EOF\n";
  doc = PDFDoc::CreateFromBuffer(file.data(), file.size());
  EXPECT_EQ(Tag(R"({"type":"graphic","rect":[0,0,200,200]})"), "Part(Graphic(0))");
}

TEST_F(Tagging, PlacesFollowTheRotationOfThePage) {
  for (const int turns : {0, 1, 2, 3}) {
    PageZones zones = std::move(ReadZones(R"({"pages":[{"properties":{"pageNumber":1,"width":100,"height":100},)"
                                          R"("elements":[{"type":"image","rect":[10,20,30,40]}]}]})")
                                    .front());
    // Each turn adds a page, so the page for a turn has the number one above it.
    AddPage("").PutNumber("Rotate", 90 * turns);
    MoveToPage(zones, doc.GetPage(static_cast<uint32_t>(turns) + 1));
    // The description is 100 wide and the page 200, so numbers double. Unturned, 10 to 30 from the
    // left becomes 20 to 60, and 20 to 40 from the top becomes 200 - 80 to 200 - 40, which is 120
    // to 160. After one turn, the distance from the top runs along x, giving 40 to 80.
    const Rect kExpected[] = {{20, 120, 60, 160}, {40, 20, 80, 60}, {140, 40, 180, 80}, {120, 140, 160, 180}};
    EXPECT_TRUE(zones.root->kids[0]->rect.Equals(kExpected[turns])) << turns;
  }
}

TEST_F(Tagging, TellsWhatIsWrongWithADescription) {
  const std::pair<const char*, const char*> kCases[] = {
      {"{}", "Expecting a pages array under root"},
      {R"({"rect":[0,0,1,1]})", "Expecting \"type\" for a zone"},
      {R"({"type":"image"})", "Expecting \"rect\" for a rect"},
      {R"({"type":"image","rect":[0,"a",1,1]})", "Expecting a number for \"y1\""},
      {R"({"type":"list","rect":[0,0,1,1],"level":1.5})", "Expecting a number for \"level\""},
      {R"({"type":"paragraph","rect":[0,0,1,1]})", "Expected JSON array or string for Paragraph \"contents\""},
  };
  for (const auto& [zone, message] : kCases) {
    // The first case is a whole description; the others are zones and get a page around them, so
    // that reading fails at the zone and not earlier.
    const std::string text = zone == std::string("{}")
                                 ? zone
                                 : R"({"pages":[{"properties":{"pageNumber":1,"width":1,"height":1},"elements":[)" +
                                       std::string(zone) + "]}]}";
    try {
      ReadZones(text);
      // Reached just if reading didn't throw, so a description that is accepted fails the test,
      // too.
      ADD_FAILURE() << zone;
    } catch (const Common::Exception& error) {
      EXPECT_EQ(error.GetMessage(), message);
    }
  }
}

}  // namespace
}  // namespace qox::PDF::structure_zones

/*
 * Feeds short content streams to the element reader and checks what comes out. Where the order of
 * elements matters, Read or ReadOn turns them into one line of text, with errors in angle brackets
 * where they were thrown; where the graphics state matters, a test calls Next step by step and
 * looks at the state in between. Begin takes a stream with its resources, or a page, and can be
 * called again on the same reader.
 */
#include <gtest/gtest.h>

#include <functional>

#include "ContentTrace.h"
#include "pdf/colour/Shading.h"
#include "pdf/ocg/Context.h"
#include "sdf/doc/Document.h"
#include "sdf/objects/Lookup.h"

namespace qox::PDF {
namespace {

TEST(ElementReader, OperatorsBecomeElements) {
  ContentDoc doc;
  doc.AddFont("F1");
  doc.Add("XObject", "Form", doc.Form("0 0 1 1 re f"));
  const struct {
    // Letters before the colon are the segments of a path, those behind it how it is painted. The
    // second h in a row is dropped, and a path that starts with l still gets an m. A number in a
    // TJ array goes with the string behind it, even one of a later operator: the 100 after (b) is
    // reported with (c), but the 100 after (d) is lost, as Tm sets a new position.
    const char *content, *elements;
  } kCases[] = {
      {"q 1 0 0 RG 0 0 m 10 10 l S Q", "q ml:S Q"},
      {"Q q q Q", "q q Q"},
      {"0 0 m 1 1 l 2 2 3 3 v h h b* 0 0 9 9 re W* n", "mlch:f*S r:W*"},
      {"0 0 m q 1 1 l S", "q ml:S"},  // a path goes on behind other elements
      {"1 l /a 1 l 1 2 l s", "mlh:S"},
      {"BT (a) Tj ET", "BT ET"},  // without a font
      {"BT /F1 12 Tf [(a) -250 (b) 100] TJ (c) Tj 10 20 Td [(d) 100] TJ 1 0 0 1 0 0 Tm (e) Tj ET",
       "BT (a) (b)-250 (c)100 Td10,20 (d) (e) ET"},
      {"BT /F1 9 Tf 7 TL 10 20 Td T* (x) ' 1 2 (y) \" ET", "BT Td10,20 Td0,-7 Td0,-7 (x) Td0,-7 (y) ET"},
      {"/P <</MCID 3>> BDC /X MP EMC BX nonsense EX endstream 0 0 1 1 re f", "/P /X! EMC r:f"},
      {"/Form Do /Missing Do /Form Do", "form <Missing resource> form"},
      {"/Missing gs /Missing cs 0 0 1 1 re f", "r:f"},
      // What is damaged costs itself, not what follows
      {"BT /F1 9 Tf [(a) 5 Tc 0 (b)] TJ [(c) 10 (d) TJ ET", "BT (a) (b) (c) (d)10 ET"},
      {"[1 2 0 d 0 0 1 1 re f", "r:f"},
      {"<< /A [ (x) q 0 0 1 1 re f", "q r:f"},
      {"0 0 1 1 re f [(a) 10", "r:f <Illegal content stream end>"},
  };
  for (const auto& c : kCases) EXPECT_EQ(Read(doc, c.content), c.elements) << c.content;
}

TEST(ElementReader, StatesFollowOperators) {
  ContentDoc doc;
  doc.AddFont("F1");
  SDF::Obj* settings = doc.Add("ExtGState", "G", doc.doc->CreateIndirectDict());
  settings->PutNumber("CA", 1.5);
  settings->PutBool("OP", true);
  settings->PutName("BM", "Multiply");
  settings->PutNumber("LW", 7);
  ElementReaderImpl reader;
  reader.Begin(*doc.Stream("2 0 0 2 5 5 cm /F1 12 Tf q 1.5 -0.2 0.5 rg 3 w [3 1] 2 d /G gs 1 0 0 1 1 0 cm 0 0 1 1 re f "
                           "Q 0 0 1 1 re f"),
               doc.resources);
  // Returns the q. Clearing the list here leaves the cm and the Tf before it out of the changes
  // that are checked below.
  reader.Next();
  reader.ClearChangeList();
  const GState& inner = reader.Next()->GetGState();
  // The new cm applies before the old matrix: (1, 0) doubled and moved by (5, 5) is (7, 5).
  EXPECT_EQ(inner.GetCTM(), Matrix2D(2, 0, 0, 2, 7, 5));
  EXPECT_EQ(inner.GetTransform(), Matrix2D(1, 0, 0, 1, 1, 0));
  // Components are held between 0 and 1, so 1.5 becomes 1 and -0.2 becomes 0.
  EXPECT_EQ(inner.GetFillColor()[0], 1);
  EXPECT_EQ(inner.GetFillColor()[1], 0);
  EXPECT_EQ(inner.GetFillColorSpace().GetType(), ColorSpace::e_device_rgb);
  EXPECT_EQ(inner.GetLineWidth(), 7);
  EXPECT_EQ(inner.GetDashes().size(), 2u);
  EXPECT_EQ(inner.GetPhase(), 2);
  EXPECT_EQ(inner.GetStrokeOpacity(), 1);
  EXPECT_TRUE(inner.GetFillOverprint());
  EXPECT_EQ(inner.GetBlendMode(), BlendMode::multiply);
  // The latest comes first.
  const std::vector<GState::Attribute> changes(reader.GetChanges().begin(), reader.GetChanges().end());
  EXPECT_EQ(changes.front(), GState::e_transform);
  EXPECT_EQ(changes.back(), GState::e_fill_cs);
  EXPECT_FALSE(reader.IsChanged(GState::e_font));

  reader.Next();
  const GState& outer = reader.Next()->GetGState();
  EXPECT_EQ(outer.GetCTM(), Matrix2D(2, 0, 0, 2, 5, 5));
  EXPECT_EQ(outer.GetFillColorSpace().GetType(), ColorSpace::e_device_gray);
  EXPECT_EQ(outer.GetLineWidth(), 1);
  EXPECT_TRUE(outer.GetDashes().empty());
  EXPECT_EQ(outer.GetFontSize(), 12);
  // Operators without an element count too. The 13 are cm, Tf, q, rg, w, d, gs, cm, re, f, Q, re
  // and f.
  EXPECT_EQ(reader.GetOperatorIndex(), 13);
}

// Streams of an array are one content, whatever lies between them. A damaged one costs itself.
TEST(ElementReader, PagesReadAllTheirStreams) {
  ContentDoc doc;
  doc.AddFont("F1");
  SDF::Obj* page = doc.doc->CreateIndirectDict();
  page->PutName("Type", "Page");
  page->Put("Resources", doc.resources);
  SDF::Obj* contents = page->PutArray("Contents");
  contents->PushBack(doc.Stream("BT /F1 9 Tf [(a) 10"));
  contents->PushBackNumber(5);
  // The 1 at the end of this stream and the 1 that begins the next stay two operands. Joined to 11
  // they would leave l with one operand too few, and the line would be lost.
  contents->PushBack(doc.Stream("(b)] TJ ET 0 0 m 1"));
  contents->PushBack(doc.Stream("1 l S q"));
  contents->PushBack(doc.Stream("x"))->PutName("Filter", "Nonsense");
  contents->PushBack(doc.Stream("Q"));
  ElementReaderImpl reader;
  reader.Begin(Page(page));
  EXPECT_EQ(ReadOn(reader), "BT (a) (b)10 ET ml:S q <Unknown filter> Q");
  EXPECT_TRUE(reader.End());

  // A page whose only stream can't be read is empty: what lies on it can still be drawn.
  page->Put("Contents", contents->GetAt(4));
  // Entry 4 is the stream with the unknown filter, since the number 5 takes a place in the array
  // too.
  reader.Begin(Page(page));
  EXPECT_EQ(ReadOn(reader), "<Unknown filter>");

  page->PutNumber("Contents", 3);
  EXPECT_THROW(reader.Begin(Page(page)), Common::Exception);
  page->Erase("Contents");
  reader.Begin(Page(page));
  EXPECT_EQ(ReadOn(reader), "");
  EXPECT_THROW(reader.Begin(Page()), Common::Exception);
}

// Reading never changes a document, not even for a font that it doesn't have.
TEST(ElementReader, MissingFonts) {
  ContentDoc doc;
  ElementReaderImpl reader;
  // The one more is the content stream that the next line creates. The font made up for F9 must
  // not add another object.
  const size_t objects = doc.doc->xref.GetSize() + 1;
  reader.Begin(*doc.Stream("BT /F9 12 Tf (a) Tj ET"), doc.resources);
  EXPECT_EQ(ReadOn(reader), "BT (a) ET");
  SDF::Obj* font = reader.GetCurrentGState()->GetFontObj();
  EXPECT_STREQ(font->FindObj("BaseFont")->GetName(), "Helvetica");
  EXPECT_EQ(doc.doc->xref.GetSize(), objects);
  // What is put into it may go before it does.
  EXPECT_THROW(font->Put("FontFile", doc.doc->CreateIndirectDict()), Common::Exception);

  // Now the font is stored under the name that the content uses, so this way of reading does
  // change the resources.
  reader.repairs_fonts = true;
  reader.Begin(*doc.Stream("BT /F9 12 Tf (a) Tj ET"), doc.resources);
  EXPECT_EQ(ReadOn(reader), "BT (a) ET");
  EXPECT_TRUE(doc.resources->FindObjWithPath("Font/F9"));
}

// A page may say what its device colours mean. Spaces that the document shares stay as they are for other pages.
TEST(ElementReader, DefaultColorSpaces) {
  ContentDoc doc;
  const auto array = [&](const char* name) {
    SDF::Obj* space = doc.Add("ColorSpace", name, doc.doc->CreateIndirectArray());
    return space;
  };
  SDF::Obj* calibrated = array("DefaultRGB");
  calibrated->PushBackName("CalRGB");
  SDF::Obj* white = calibrated->PushBackDict()->PutArray("WhitePoint");
  for (int i = 0; i < 3; ++i) white->PushBackNumber(1);
  // CalRGB has three components and grey needs one, so the entry is ignored and 0 G stays
  // DeviceGray.
  doc.Add("ColorSpace", "DefaultGray", calibrated);  // doesn't fit
  SDF::Obj* indexed = array("Indexed");
  indexed->PushBackName("Indexed");
  indexed->PushBackName("DeviceRGB");
  indexed->PushBackNumber(0);
  indexed->PushBackString("abc");

  ElementReaderImpl reader;
  reader.Begin(*doc.Stream("1 0 0 rg 0 G f /Indexed cs f"), doc.resources);
  const GState& state = reader.Next()->GetGState();
  EXPECT_EQ(state.GetFillColorSpace().GetType(), ColorSpace::e_cal_rgb);
  EXPECT_EQ(state.GetStrokeColorSpace().GetType(), ColorSpace::e_device_gray);
  // The reference from the first element stays in use: it follows the reader to its current state,
  // which now has the indexed space.
  reader.Next();
  EXPECT_EQ(state.GetFillColorSpace().GetBaseColorSpace().GetType(), ColorSpace::e_cal_rgb);
  // Made from the same array without a reader, the space still has its device base: the exchange
  // never reaches the array.
  EXPECT_EQ(ColorSpace(indexed).GetBaseColorSpace().GetType(), ColorSpace::e_device_rgb);

  // Shadings, also in patterns, have no other colours than the rest.
  SDF::Obj* shading = doc.Add("Shading", "S", doc.doc->CreateIndirectDict());
  shading->PutNumber("ShadingType", 2);
  shading->PutName("ColorSpace", "DeviceRGB");
  SDF::Obj* line = shading->PutArray("Coords");
  for (int i = 0; i < 4; ++i) line->PushBackNumber(i);
  SDF::Obj* function = shading->PutDict("Function");
  function->PutNumber("FunctionType", 2);
  function->PutNumber("N", 1);
  for (const char* key : {"Domain", "C0", "C1"})
    for (int i = 0; i < (*key == 'D' ? 2 : 3); ++i) SDF::GetOrCreateArray(*function, key).PushBackNumber(i);
  SDF::Obj* pattern = doc.Add("Pattern", "P", doc.doc->CreateIndirectDict());
  pattern->PutNumber("PatternType", 2);
  pattern->Put("Shading", shading);
  reader.Begin(*doc.Stream("/S sh /Pattern cs /P scn f"), doc.resources);
  EXPECT_EQ(reader.Next()->GetShading().GetColorSpace().GetType(), ColorSpace::e_cal_rgb);
  EXPECT_EQ(reader.Next()->GetGState().GetFillPattern().GetShading().GetColorSpace().GetType(), ColorSpace::e_cal_rgb);
  EXPECT_EQ(Shading(shading).GetColorSpace().GetType(), ColorSpace::e_device_rgb);

  // A form keeps the colour that it begins with.
  SDF::Obj* form = doc.Form("f");
  form->Put("Resources", doc.resources);
  SDF::Obj* page_resources = doc.doc->CreateIndirectDict();
  page_resources->PutDict("XObject")->Put("Fm", form);
  // The page has no DefaultRGB, so rg sets a device colour there. The form's own resources have
  // one, and the colour that it takes over is read by them: the space changes, the component 1
  // stays.
  reader.Begin(*doc.Stream("1 0 0 rg /Fm Do"), page_resources);
  reader.Next();
  reader.FormBegin();
  const GState& inner = reader.Next()->GetGState();
  EXPECT_EQ(inner.GetFillColorSpace().GetType(), ColorSpace::e_cal_rgb);
  EXPECT_EQ(inner.GetFillColor()[0], 1);
}

// Marks without their properties, ends without a mark and forms with open marks: none of them hides or shows what comes
// behind.
TEST(ElementReader, LayersHideWhatLiesOnThem) {
  ContentDoc doc;
  const OCG::Config config = OCG::Config::Create(*doc.doc, true);
  OCG::Group group = OCG::Group::Create(*doc.doc, UString(u"hidden"));
  group.SetInitialState(config, false);
  doc.Add("Properties", "Hidden", group.GetSDFObj());
  doc.Add("Properties", "Shown", OCG::Group::Create(*doc.doc, UString(u"shown")).GetSDFObj());
  doc.Add("XObject", "Open", doc.Form("/OC /Hidden BDC 0 0 1 1 re f"));
  doc.Add("XObject", "Closes", doc.Form("EMC EMC 0 0 1 1 re f"));
  doc.Add("XObject", "Hidden", doc.Form("0 0 1 1 re f"))->Put("OC", group.GetSDFObj());
  doc.Add("XObject", "Other", doc.Stream("x"))->PutName("Subtype", "Other");

  OCG::Context context(config);
  const struct {
    // One digit for each path, 1 if it is seen. The case with Open and Closes gives 01001: hidden
    // in Open; seen behind it, as the open mark ends with the form; hidden in Closes, whose EMC
    // can't end a mark of the page; hidden behind it; seen after the page's own EMC.
    const char *content, *visible;  // paths, in their order
    // If false, content that lies on no layer is hidden as well, which is why the last case begins
    // and ends with 0.
    bool draws_others = true;
  } kCases[] = {
      {"/OC /Hidden BDC f /Span BMC f EMC f EMC f", "0001"},
      {"/OC /Hidden BDC /OC /Missing BDC f EMC f EMC f", "001"},
      {"EMC f /OC /Hidden BDC f", "10"},
      {"/Open Do f /OC /Hidden BDC /Closes Do f EMC f",
       "010"
       "01"},
      {"/Hidden Do f /Other Do f", "011"},
      {"f /OC /Shown BDC f /OC /Hidden BDC /OC /Shown BDC f EMC EMC f EMC f", "01010", false},
  };
  for (const auto& c : kCases) {
    std::string visible;
    // Calls itself for forms. The try stands inside the loop, so that an error costs one step and
    // the reading goes on behind it.
    const std::function<void(IPDFElementReader&)> read = [&](IPDFElementReader& reader) {
      for (;;) {
        try {
          const Element* element = reader.Next();
          if (!element) return;
          if (element->GetType() == Element::e_path) visible += element->IsOCVisible() ? '1' : '0';
          if (element->GetType() != Element::e_form) continue;
          // Leaves the form when it goes out of scope, so the next step of the loop reads the
          // outer content again.
          const auto form = reader.ScopedFormBegin();
          read(reader);
        } catch (const Common::Exception&) {
        }
      }
    };
    ElementReaderImpl reader;
    context.SetNonOCDrawing(c.draws_others);
    reader.Begin(*doc.Stream(c.content), doc.resources, &context);
    read(reader);
    EXPECT_TRUE(reader.End());
    EXPECT_EQ(visible, c.visible) << c.content;
  }
}

// A little data must not become much memory.
TEST(ElementReader, NothingGrowsWithoutLimit) {
  ContentDoc doc;
  const auto repeat = [](int count, const char* text) {
    std::string all;
    for (int i = 0; i < count; ++i) all += text;
    return all;
  };
  ElementReaderImpl reader;
  reader.Begin(*doc.Stream(repeat(100000, "q 1 w ") + repeat(100000, "Q ") + "0 0 1 1 re f Q Q"), doc.resources);
  // Each q and each Q gives an element, w gives none. The two Q too many at the end of the content
  // give nothing either.
  for (int i = 0; i < 200000; ++i) ASSERT_TRUE(reader.Next());
  EXPECT_EQ(ReadOn(reader), "r:f");
  EXPECT_EQ(Read(doc, "[" + repeat(1100000, "1 ") + "] TJ 0 0 1 1 re f"), "<Too many operands> r:f");
}

}  // namespace
}  // namespace qox::PDF

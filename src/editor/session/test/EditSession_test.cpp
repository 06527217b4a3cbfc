/*
 * Runs edits through a session against small pages made from content strings, then reads the pages
 * back. Describe turns what is painted into lines of text, so an expected result shows order,
 * place and colour at once. The larger table covers moving, removing, colouring and restacking;
 * the tests after it deal with soft masks, tagged forms, failed commits, lost edits, damaged
 * content, the shape of items and their names. A page has to be complete before Items is called
 * for it, as that call reads it.
 */
#include "editor/session/EditSession.h"

#include <gtest/gtest.h>

#include <functional>

#include "editor/EditError.h"
#include "editor/page/edit/ItemEdits.h"
#include "editor/page/edit/Restacking.h"
#include "pdf/content/ElementReaderImpl.h"
#include "sdf/test/TextObjects.h"

namespace qox::PDF::Editor {
namespace {

// Puts a space before each rounded number, so callers append it directly to a word: a box from 10
// 10 to 20 20 becomes " 10 10 20 20".
std::string ToText(const Rect& r) {
  std::string text;
  for (const double number : {r.x1, r.y1, r.x2, r.y2}) text += ' ' + std::to_string(std::lround(number));
  return text;
}

// All that is painted, one after the other: its kind, its box, the first component of its fill
void Describe(ElementReaderImpl& reader, std::string& text) {
  // A form gets no line of its own. What it paints is listed in its place by the recursive call,
  // so two uses of one form show up as separate lines.
  while (const Element* element = reader.Next()) {
    const Element::Type type = element->GetType();
    Rect box;
    if (type == Element::e_form) {
      const IPDFElementReader::Scope form = reader.ScopedFormBegin();
      Describe(reader, text);
    } else if (type == Element::e_text) {
      // Text is described by the origin of its first character in page coordinates. The other two
      // numbers of the box are fixed at zero, hence results such as "text a 10 0 0 0".
      Matrix2D place = element->GetCTM() * element->GetTextMatrix();
      double x = element->GetCharIterator()->x, y = element->GetCharIterator()->y;
      place.Mult(&x, &y);
      text += "text " + element->GetTextData().ToStdString() + ToText({x, y, 0, 0}) + '\n';
    } else if (IsPaintingElement(*element) || element->IsClippingPath()) {
      element->GetBBox(box);
      text += element->IsClippingPath() ? "clip" : type == Element::e_path ? "path" : "image";
      text += ToText(box);
      // Content that sets no colour is in DeviceGray and gets no "red", which tells an untouched
      // path from a coloured one. The component is multiplied by ten before rounding, so full red
      // reads 10.
      if (element->GetGState().GetFillColorSpace().GetType() == ColorSpace::e_device_rgb)
        text += " red " + std::to_string(std::lround(10 * element->GetGState().GetFillColor()[0]));
      text += '\n';
    }
  }
}

struct EditSessionTest : testing::Test, TextObjects {
  EditSessionTest() { doc = pdf.GetHandle(); }

  // Each page gets its own form and image, so changes to them in one case don't reach the next.
  // The form paints a unit square at 0 and a red one at 2.
  Page AddPage(const std::string& content) {
    SDF::Obj* const dictionary = Make(
        "<</Type /Page /MediaBox [0 0 900 900] /Resources <</XObject <<>> /Font <</F <</Type /Font /Subtype /Type1 "
        "/BaseFont /Helvetica>> >> >> >>");
    SDF::Obj* const objects = dictionary->FindObjWithPath("Resources/XObject");
    objects->Put("Form",
                 MakeStream("/Type /XObject /Subtype /Form /BBox [0 0 900 900]", "0 0 1 1 re f 1 0 0 rg 2 0 1 1 re f"));
    objects->Put("Image", MakeStream("/Type /XObject /Subtype /Image /Width 1 /Height 1 /BitsPerComponent 8 "
                                     "/ColorSpace /DeviceGray",
                                     "x"));
    dictionary->Put("Contents", MakeStream("", content));
    pdf.PagePushBack(Page(dictionary));
    return pdf.GetPage(pdf.GetPageCount());
  }

  static std::string Describe(const Page& page) {
    ElementReaderImpl reader;
    const IPDFElementReader::Scope content = reader.ScopedBegin(page);
    std::string text;
    // Qualified, since the member of the same name hides the free function.
    Editor::Describe(reader, text);
    return text;
  }

  EditSession& Session() { return doc->Part<EditSession>(); }

  PDFDoc pdf;
};

// Only items that match in kind and group use up the skip, as the count comes last in the
// condition. Items within groups are in the order too: with two forms of two paths, skipping 2
// paths finds the first path of the second form.
PageItem* First(PageItems& page, ItemKind kind, GroupKind group = GroupKind::none, int skip = 0) {
  for (PageItem* const item : page.order)
    if (item->kind == kind && item->group == group && skip-- == 0) return item;
  return nullptr;
}

TEST_F(EditSessionTest, ChangesOnlyWhatWasChosen) {
  using Edit = std::function<void(PageItems&)>;
  const Matrix2D move(1, 0, 0, 1, 100, 0);
  const Paint red{ColorSpace::CreateDeviceRGB(), ColorPt(1, 0, 0)};
  // Puts off the search for the item until the edit runs, because the page doesn't exist yet when
  // the table is built.
  const auto on = [](ItemKind kind, GroupKind group, int skip, auto act) {
    return [=](PageItems& page) { act(page, First(page, kind, group, skip)); };
  };
  const auto moves = [=](PageItems& page, PageItem* item) { Transform(page, {item}, move); };
  const auto removes = [](PageItems& page, PageItem* item) { Remove(page, {item}); };
  const auto colours = [=](PageItems& page, PageItem* item) { SetFill(page, {item}, red); };
  const auto lifts = [](Step step) { return [=](PageItems& page, PageItem* item) { Restack(page, *item, step); }; };
  constexpr auto kPath = ItemKind::path, kGroup = ItemKind::group, kText = ItemKind::text;
  constexpr auto kNone = GroupKind::none;
  // Scaled by 2, the squares lie at 10 10 20 20 and 40 0 50 10. The moved one is expected at 110
  // and not at 210, which shows that moves count in page units, whatever the scale in the content.
  const std::string two_paths = "2 0 0 2 0 0 cm 5 5 5 5 re f 20 0 5 5 re f";
  // The second use is shifted by 10, so the squares start at 0, 2, 10 and 12, and the ones at 2
  // and 12 are red.
  const std::string two_forms = "/Form Do 1 0 0 1 10 0 cm /Form Do";
  // The image is a unit square scaled to 9, inside a clip of 50. The path at 60 lies after the
  // clip's end and has to stay as it is in the cases that change the picture.
  const std::string clipped = "q 0 0 50 50 re W n q 9 0 0 9 0 0 cm /Image Do Q Q 60 0 5 5 re f";
  // Td counts from the start of the line, so b is at 30. In Helvetica at size 10 it is 5.56 wide,
  // which puts c at 36, and c must stay there when b is removed or moved away.
  const std::string texts = "BT /F 10 Tf 10 0 Td (a) Tj 20 0 Td (b) Tj (c) Tj ET";
  // Two cases need a closer look. A clip on its own is a group that takes its picture along, while
  // an image lifted alone leaves the clip behind. In the case with the mark, BMC comes within q
  // and EMC after Q, so clip and mark overlap without nesting, and each has to be closed properly
  // in the new order.
  const struct {
    const char* what;
    std::string content;
    Edit edit;
    const char* result;
  } kCases[] = {
      {"a path goes", two_paths, on(kPath, kNone, 0, removes), "path 40 0 50 10\n"},
      {"a path moves", two_paths, on(kPath, kNone, 0, moves), "path 110 10 120 20\npath 40 0 50 10\n"},
      {"a path gets a colour, the next one keeps its own", two_paths, on(kPath, kNone, 0, colours),
       "path 10 10 20 20 red 10\npath 40 0 50 10\n"},
      {"a form moves, the same one elsewhere stays", two_forms, on(kGroup, GroupKind::form, 0, moves),
       "path 100 0 101 1\npath 102 0 103 1 red 10\npath 10 0 11 1\npath 12 0 13 1 red 10\n"},
      {"a path in a form goes, the same one elsewhere stays", two_forms, on(kPath, kNone, 2, removes),
       "path 0 0 1 1\npath 2 0 3 1 red 10\npath 12 0 13 1 red 10\n"},
      {"a path in a form that has moved moves on", two_forms,
       [&](PageItems& page) {
         // The form doubles in size, then its first path moves by 100 on the page: 0 to 1 becomes
         // 0 to 2, then 100 to 102. Were the move scaled with the form, it would end at 200. The
         // second path only grows, from 2 0 3 1 to 4 0 6 2.
         Transform(page, {First(page, kGroup, GroupKind::form)}, Matrix2D(2, 0, 0, 2, 0, 0));
         Transform(page, {First(page, kPath)}, move);
       },
       "path 100 0 102 2\npath 4 0 6 2 red 10\npath 10 0 11 1\npath 12 0 13 1 red 10\n"},
      {"a clip moves with its picture", clipped, on(kGroup, GroupKind::picture, 0, moves),
       "clip 100 0 150 50\nimage 100 0 109 9\npath 60 0 65 5\n"},
      {"a picture goes, its clip stays", clipped, on(ItemKind::image, kNone, 0, removes),
       "clip 0 0 50 50\npath 60 0 65 5\n"},
      {"text moves, the rest of its line stays", texts, on(kText, kNone, 0, moves),
       "text a 110 0 0 0\ntext bc 30 0 0 0\n"},
      {"text goes", texts, on(kText, kNone, 1, removes), "text a 10 0 0 0\ntext c 36 0 0 0\n"},
      {"a path comes to the front", two_paths, on(kPath, kNone, 0, lifts(Step::to_front)),
       "path 40 0 50 10\npath 10 10 20 20\n"},
      {"a path goes to the back", two_paths, on(kPath, kNone, 1, lifts(Step::to_back)),
       "path 40 0 50 10\npath 10 10 20 20\n"},
      {"a picture comes out of its clip", clipped, on(ItemKind::image, kNone, 0, lifts(Step::to_front)),
       "clip 0 0 50 50\npath 60 0 65 5\nimage 0 0 9 9\n"},
      {"a clip comes to the front with its picture", clipped, on(kGroup, GroupKind::clip, 0, lifts(Step::to_front)),
       "path 60 0 65 5\nclip 0 0 50 50\nimage 0 0 9 9\n"},
      {"text comes to the front", texts + " 1 1 1 1 re f", on(kText, kNone, 1, lifts(Step::to_front)),
       "text a 10 0 0 0\ntext c 36 0 0 0\npath 1 1 2 2\ntext b 30 0 0 0\n"},
      {"text comes behind the last text", texts, on(kText, kNone, 0, lifts(Step::to_front)),
       "text bc 30 0 0 0\ntext a 10 0 0 0\n"},
      {"a picture leaves its clip, which goes to the front", clipped,
       [](PageItems& page) {
         Restack(page, *First(page, kGroup, GroupKind::clip), Step::to_front);
         Restack(page, *First(page, ItemKind::image), Step::to_front);
       },
       "path 60 0 65 5\nclip 0 0 50 50\nimage 0 0 9 9\n"},
      {"a clip that begins outside of a mark comes to the front",
       "q 0 0 9 9 re W n /P BMC 1 1 1 1 re f Q 2 2 1 1 re f EMC 3 3 1 1 re f",
       on(kGroup, GroupKind::clip, 0, lifts(Step::to_front)),
       "path 2 2 3 3\npath 3 3 4 4\nclip 0 0 9 9\npath 1 1 2 2\n"},
      {"what is coloured and moved comes to the front", two_paths,
       [&](PageItems& page) {
         // The pointer is used for three edits in a row, so an item has to stay the same object
         // when it is restacked.
         PageItem* const path = First(page, kPath);
         Restack(page, *path, Step::to_front);
         SetFill(page, {path}, red);
         Transform(page, {path}, move);
       },
       "path 40 0 50 10\npath 110 10 120 20 red 10\n"},
  };
  // Pages pile up in one document, and the edit goes to the last. Commit drops what was read, so a
  // case starts without edits of the one before.
  for (const auto& test : kCases) {
    SCOPED_TRACE(test.what);
    const Page page = AddPage(test.content);
    test.edit(Session().Items(pdf.GetPageCount()));
    Session().Commit();
    EXPECT_EQ(Describe(page), test.result);
  }
}

TEST_F(EditSessionTest, LeavesOtherPagesAlone) {
  const Page first = AddPage("1 1 1 1 re f"), second = AddPage("1 1 1 1 re f");
  // Compared by address later: the first page is read but not edited, so its content must be the
  // same object and not an equal new one.
  const SDF::Obj* const content = first.GetContents();
  const size_t count = doc->xref.GetSize();
  Session().Items(1);
  Remove(Session().Items(2), {Session().Items(2).order[0]});
  EXPECT_EQ(doc->xref.GetSize(), count);  // nothing is written before the commit
  Session().Commit();
  EXPECT_EQ(first.GetContents(), content);
  EXPECT_EQ(Describe(second), "");
}

// By the PDF standard, a soft mask lies in the coordinates that were current when gs set it. Items
// that move need the mask moved by the same distance, or it would hide the wrong parts of them.
TEST_F(EditSessionTest, MovesSoftMasksWithWhatTheyHide) {
  const Page page = AddPage("/Mask gs 1 1 5 5 re f q 9 0 0 9 20 0 cm /Image Do Q 1 1 5 5 re f");
  SDF::Obj* const settings = Make("<</Mask <</SMask <</S /Alpha>> >> >>");
  SDF::Obj* const group = page.GetResourceDict()->FindObjWithPath("XObject/Form");
  // The form serves as the mask's group, and a mask requires a transparency group there, which
  // this entry makes of it.
  group->PutDict("Group");
  settings->FindObjWithPath("Mask/SMask")->Put("G", group);
  page.GetResourceDict()->Put("ExtGState", settings);
  PageItems& items = Session().Items(1);
  Transform(items, {items.order[0], items.order[1]}, Matrix2D(1, 0, 0, 1, 100, 0));
  Session().Commit();
  std::string masks;
  ElementReaderImpl reader;
  const IPDFElementReader::Scope content = reader.ScopedBegin(page);
  while (const Element* element = reader.Next())
    if (IsPaintingElement(*element))
      masks += std::to_string(std::lround(element->GetGState().GetSoftMaskTransform().m_h)) + ' ';
  // The mask's horizontal offset for each painted element: 100 for the two that were moved, 0 for
  // the last one, which is under the same mask but stays.
  EXPECT_EQ(masks, "100 100 0 ");
  EXPECT_EQ(Describe(page), "path 101 1 106 6\nimage 120 0 129 9\npath 1 1 6 6\n");
}

// Removing a path within a form makes a copy of the form. The structure element refers to the form
// through Stm, and the form leads back through key 7 of the parent tree, so both ways have to go
// by the copy afterwards.
TEST_F(EditSessionTest, KeepsTheStructureOfForms) {
  const Page page = AddPage("/Form Do");
  SDF::Obj* const form = page.GetSDFObj()->FindObjWithPath("Resources/XObject/Form");
  form->PutNumber("StructParents", 7);
  SDF::Obj* const element = Make("<</Type /StructElem /S /P /K [<</Type /MCR /MCID 0>>]>>");
  element->FindObjWithPath("K/0")->Put("Stm", form);
  SDF::Obj* const root = Make("<</Type /StructTreeRoot /ParentTree <</Nums [7 []]>> >>");
  root->FindObjWithPath("ParentTree/Nums/1")->PushBack(element);
  pdf.GetRoot()->Put("StructTreeRoot", root);
  PageItems& items = Session().Items(1);
  Remove(items, {First(items, ItemKind::path)});
  Session().Commit();
  const SDF::Obj* const copy = element->FindObjWithPath("K/0/Stm");
  EXPECT_NE(copy->GetDirect(), form->GetDirect());
  EXPECT_EQ(copy->FindObj("StructParents")->GetNumber(), 7);
  // The page has to paint the very object that the structure refers to, not another copy.
  EXPECT_EQ(copy->GetDirect(), page.GetResourceDict()->FindObj("XObject")->DictBegin().Value()->GetDirect());
}

// The content of both pages is spoilt in turn. Commit goes through pages by the address of their
// dictionaries, so whichever comes first, one round fails after the other page was already written
// and has to put that one back.
TEST_F(EditSessionTest, ChangesAllPagesOrNone) {
  const Page pages[] = {AddPage("1 1 1 1 re f"), AddPage("2 2 1 1 re f")};
  for (const uint32_t number : {1, 2}) Remove(Session().Items(number), {Session().Items(number).order[0]});
  // Pages 1 and 2 become 2 and 3, while their edits are found by dictionary.
  pdf.PagePushFront(pdf.PageCreate({0, 0, 9, 9}));  // the edits stay with their pages
  for (Page page : pages) {
    const SDF::ObjHolder content(page.GetContents()->Clone());
    page.GetSDFObj()->Put("Contents", MakeStream("", "somebody else has changed it"));
    EXPECT_THROW(Session().Commit(), EditError);
    // Leads back to the stream that was read, which the last commit depends on: it would refuse
    // another one.
    page.GetSDFObj()->PutCopy("Contents", *content);
    EXPECT_EQ(Describe(pages[0]) + Describe(pages[1]), "path 1 1 2 2\npath 2 2 3 3\n");
  }
  // Works without new edits, so the two failures have left the old ones in place.
  Session().Commit();
  EXPECT_EQ(Describe(pages[0]) + Describe(pages[1]), "");
}

TEST_F(EditSessionTest, TellsWhenASaveHasDroppedEdits) {
  const Page page = AddPage("1 1 1 1 re f");
  const auto edit = [this] { Remove(Session().Items(1), {Session().Items(1).order[0]}); };
  edit();
  Session().Reopened();
  // Tells of the loss and clears the flag with it, so the rest of the test starts afresh.
  EXPECT_THROW(Session().Commit(), EditError);
  edit();
  Session().Restored();  // whoever undoes changes wants them to go
  // Doesn't throw, since Restored leaves no flag, and writes nothing, so the square is still
  // there.
  Session().Commit();
  EXPECT_EQ(Describe(page), "path 1 1 2 2\n");
}

// Missing is in no resources. The two paths around it can still be read as items, but a change is
// refused, and it is refused before the item is marked as removed.
TEST_F(EditSessionTest, RefusesToChangeDamagedPages) {
  AddPage("1 1 1 1 re f /Missing Do 2 2 2 2 re f");
  PageItems& page = Session().Items(1);
  ASSERT_EQ(page.order.size(), 2u);
  EXPECT_THROW(Remove(page, {page.order[0]}), EditError);
  EXPECT_FALSE(page.order[0]->is_removed);
}

// The line runs 300 across and 400 up, so it is 500 long, and its quad is as wide as the pen, 2.
// An upright box would measure 300 by 400 and be hit far from the line.
TEST_F(EditSessionTest, LinesLieInNarrowQuads) {
  AddPage("2 w 100 100 m 400 500 l S");
  const Quad quad = Session().Items(1).order[0]->quad;
  EXPECT_NEAR(std::hypot(quad[1].x - quad[0].x, quad[1].y - quad[0].y), 500, 0.1);
  EXPECT_NEAR(std::hypot(quad[2].x - quad[1].x, quad[2].y - quad[1].y), 2, 0.1);
}

// The sh operator paints the whole clip and has no outline of its own, so the item takes the
// clip's box: 10 20 with a size of 30 40 ends at 40 60.
TEST_F(EditSessionTest, ShadingsAreAsLargeAsTheirClip) {
  const Page page = AddPage("q 10 20 30 40 re W n /S sh Q");
  page.GetSDFObj()
      ->FindObjWithPath("Resources")
      ->Put("Shading",
            Make("<</S <</ShadingType 2 /ColorSpace /DeviceGray /Coords [0 0 9 0] /Function <</FunctionType 2 "
                 "/Domain [0 1] /N 1>> >> >>"));
  const PageItem* const shading = First(Session().Items(1), ItemKind::shading);
  ASSERT_TRUE(shading);
  EXPECT_EQ(ToText(BoxOf(shading->quad)), " 10 20 40 60");
}

// Page and number are written in base 62, with A for 0 and 9 for 61, so 62 carries over to BA, and
// B9 is 1 * 62 + 61 = 123. Names with a missing half, no dash or a foreign character are refused.
TEST_F(EditSessionTest, NamesItemsByPageAndNumber) {
  EXPECT_EQ(EncodeItemId(0, 61), "A-9");
  EXPECT_EQ(EncodeItemId(62, 62), "BA-BA");
  EXPECT_EQ(DecodeItemId("BA-B9").id, 123u);
  for (const char* const text : {"", "-", "A-", "AB", "A-|", "A-\xC3\xA9"})
    EXPECT_THROW(DecodeItemId(text), EditError) << text;
}

}  // namespace
}  // namespace qox::PDF::Editor
